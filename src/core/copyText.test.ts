/*
 * Checks that copied text leaves the clipboard on quick exit and when its person goes, and that
 * text from elsewhere stays. The first test gives the ownership logic a clipboard of its own; the
 * others go through `copyText`, app state and the calculator's hold, whose state they share, so
 * each hold is released again.
 */
import { waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { pretendAppState } from 'tests/phone/appState';
import { clipboard } from '~/phone/clipboard';
import { runAppReset } from './appReset';
import { copyText, createClipboardOwnership } from './copyText';
import { holdForDecoy, releaseDecoyHold } from './decoyHold';
import { runQuickExitClear } from './quickExitClearers';

test('only what the app put on the clipboard is taken away', async () => {
  let held = '';
  const clipboard = createClipboardOwnership(
    async () => held,
    async (text) => {
      held = text;
    },
  );
  const leave = (mayPrompt = false) => clipboard.clearIfOwned({ mayPrompt });
  await clipboard.copy('A');
  expect([await leave(), held, await leave()]).toEqual(['cleared', '', 'nothing-tracked']);
  await clipboard.copy('A');
  // After this a read might prompt, so `leave()` gives up without reading and keeps tracking. Only
  // `leave(true)` looks, finds `B` instead of `A`, and leaves it there.
  clipboard.noteBackgrounded();
  held = 'B';
  expect([await leave(), held, clipboard.hasTrackedCopy()]).toEqual(['skipped-read', 'B', true]);
  expect([await leave(true), held]).toEqual(['not-ours', 'B']);
});

test.each([
  ['before quick exit', 0],
  ['while quick exit comes', 30],
])('nothing that was copied %s is left for whoever looks on', async (_when, delay) => {
  // With a delay, quick exit finds nothing tracked yet; `copyText` itself must clear once its
  // write is done.
  phone.delay('clipboard.write', delay);
  const copying = copyText('My report');
  if (delay === 0) await copying;
  holdForDecoy();
  runQuickExitClear();
  await copying;
  await expect(copyText('Another')).rejects.toThrow();
  phone.delay('clipboard.write', 0);
  // Quick exit doesn't wait for its clearing, so the write gets time to end.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(phone.calls('clipboard.read')).toEqual([]);
  expect(await clipboard.read()).toBe('');
  releaseDecoyHold();
});

test('what was copied goes with its person, but is never read while the calculator is in front', async () => {
  for (const reason of ['sign-out', 'user-switch', 'privacy-delete'] as const) {
    await copyText('My report');
    pretendAppState.leave();
    pretendAppState.comeBack();
    await runAppReset(reason);
    expect(await clipboard.read()).toBe('');
  }
  await copyText('My report');
  pretendAppState.leave();
  pretendAppState.comeBack();
  const reads = phone.calls('clipboard.read').length;
  holdForDecoy();
  await runAppReset('sign-out');
  expect(phone.calls('clipboard.read')).toHaveLength(reads);
  releaseDecoyHold();
  await new Promise((resolve) => setTimeout(resolve, 0));
  expect(await clipboard.read()).toBe('');
});

test('what was copied goes also when its person signs out and leaves the app before that is done', async () => {
  await copyText('My report');
  pretendAppState.leave();
  // Must resolve while the app is away: the clearing waits for the return, which comes only on the
  // next line.
  await runAppReset('sign-out');
  pretendAppState.comeBack();
  await waitFor(async () => expect(await clipboard.read()).toBe(''));
});
