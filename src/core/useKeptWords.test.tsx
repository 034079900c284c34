/*
 * Types into a hook that saves words with a delay, and checks what has reached the pretend phone
 * when typing goes on, the app or screen is left, a write is refused or the person signs out. The
 * mock writer shares two variables with the tests: the text kept, and whether the phone is full.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native';
import { pretendAppState } from 'tests/phone/appState';
import { runAppReset } from './appReset';
import { runQuickExitClear } from './quickExitClearers';
import { useKeptWords } from './useKeptWords';

let onPhone: string;
let isFull: boolean;
const keep = jest.fn(async (words: string) => {
  if (isFull) throw new Error('full');
  onPhone = words;
});

/**
 * Starting with null stands for kept words that are still being read; the text that follows counts
 * as already on the phone.
 */
async function type(first: string | null = '') {
  const screen = await renderHook((words: string | null) => useKeptWords(words, keep), { initialProps: first });
  return { ...screen, type: (words: string | null) => screen.rerender(words) };
}

beforeEach(() => {
  onPhone = '';
  isFull = false;
  keep.mockClear();
});
afterEach(pretendAppState.comeBack);

test('whoever types on and on loses at most the last second', async () => {
  jest.useFakeTimers();
  const screen = await type();
  for (let letters = 1; letters <= 30; letters += 1) {
    await screen.type('a'.repeat(letters));
    await act(() => jest.advanceTimersByTimeAsync(100));
  }
  // Thirty letters at 100 ms each take 3 seconds; with 20 of them kept, at most the last 10, one
  // second's worth, are missing.
  expect(onPhone.length).toBeGreaterThanOrEqual(20);
  expect(keep.mock.calls.length).toBeLessThan(5);
  // The clock isn't moved after this, so emptying the words has to be written without the delay.
  await screen.type('');
  expect(onPhone).toBe('');
  jest.useRealTimers();
});

test.each<[string, (screen: Awaited<ReturnType<typeof type>>) => unknown]>([
  ['the app is hidden', () => runQuickExitClear()],
  ['the app is left', () => pretendAppState.leave()],
  ['the screen goes', (screen) => screen.unmount()],
])('nothing is lost when %s', async (_, leave) => {
  const screen = await type();
  await screen.type('half a sent');
  await leave(screen);
  expect(onPhone).toBe('half a sent');
});

test('what was read is not written again, and what a full phone refused is tried again', async () => {
  const screen = await type(null);
  await screen.type('from before');
  runQuickExitClear();
  expect(keep).not.toHaveBeenCalled();
  isFull = true;
  await screen.type('from before, and more');
  runQuickExitClear();
  // Room is made only after the refused attempt, which leaves the words for the unmount to write.
  await waitFor(() => expect(keep).toHaveBeenCalledTimes(1));
  isFull = false;
  await screen.unmount();
  expect(onPhone).toBe('from before, and more');
});

test('words that were given up, or whose person has gone, do not come back', async () => {
  const given = await type();
  await given.type('never mind');
  // The hook returns the function that gives the words up; unmounting then has nothing to write.
  given.result.current();
  await given.unmount();
  expect(onPhone).toBe('');
  const gone = await type();
  await gone.type('hers');
  await runAppReset('sign-out');
  await gone.unmount();
  expect(onPhone).toBe('');
});
