/*
 * Checks the reset registry with handlers that throw, reject, wait, repeat or belong to a
 * component. All of them go into one set that the module shares, so each test takes its handlers
 * out again; one left behind would also be called by the resets of later tests.
 */
import { renderHook } from '@testing-library/react-native';
import { registerAppResetHandler, runAppReset, useAppReset } from './appReset';

test('a reset reaches everyone in order, whoever fails, and waits for the last', async () => {
  const seen: string[] = [];
  const stops = [
    registerAppResetHandler(() => {
      seen.push('fails at once');
      // Thrown before any promise exists; the async wrapper in runAppReset turns it into a
      // rejection, so the next handlers are still called.
      throw new Error('x');
    }),
    registerAppResetHandler(async () => {
      await Promise.resolve();
      throw new Error('y');
    }),
    registerAppResetHandler(async (reason) => {
      seen.push(reason);
      await new Promise((resolve) => setTimeout(resolve, 5));
      seen.push('finished');
    }),
  ];
  await runAppReset('sign-out');
  expect(seen).toEqual(['fails at once', 'sign-out', 'finished']);
  for (const stop of stops) stop();
});

test('a handler registered twice is called once and is gone after the first unregistering', async () => {
  const handler = jest.fn();
  const stop = registerAppResetHandler(handler);
  registerAppResetHandler(handler);
  await runAppReset('user-switch');
  stop();
  await runAppReset('user-switch');
  expect(handler).toHaveBeenCalledTimes(1);
});

test('a component hears only its reasons, and nothing once it has closed', async () => {
  const one = jest.fn();
  const some = jest.fn();
  const all = jest.fn();
  const { unmount } = await renderHook(() => {
    useAppReset(one, 'privacy-delete');
    useAppReset(some, ['privacy-delete', 'sign-out']);
    useAppReset(all);
  });
  await runAppReset('sign-out');
  await runAppReset('user-switch');
  // Closing runs the effect's cleanup, so this last reset, which all three would accept, reaches
  // none.
  await unmount();
  await runAppReset('privacy-delete');
  expect([one, some, all].map((handler) => handler.mock.calls.flat())).toEqual([
    [],
    ['sign-out'],
    ['sign-out', 'user-switch'],
  ]);
});
