/*
 * Checks that whichever comes first, the operation or the end of the budget, decides the result.
 * Fake timers drive the clock, except in the last test, which blocks the thread for real.
 */
import { withStartupFallback } from './startupTiming';

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

const after = (ms: number, finish: () => string) =>
  new Promise<string>((resolve, reject) => {
    setTimeout(() => {
      try {
        resolve(finish());
      } catch (error) {
        reject(error);
      }
    }, ms);
  });
const fail = () => {
  throw new Error('late');
};

test.each([
  ['in time', 10, () => 'value', 'value', 0],
  ['too late', 30, () => 'value', 'fallback', 1],
  ['failing too late', 30, fail, 'fallback', 1],
])('an operation %s', async (_, ms, finish, expected, expiries) => {
  const onExpiry = jest.fn();
  const result = withStartupFallback(after(ms, finish), 20, 'fallback', onExpiry);
  // Passes both the 20 ms budget and the 30 ms operation, so a late value or error arrives too and
  // must change nothing.
  await jest.advanceTimersByTimeAsync(50);
  await expect(result).resolves.toBe(expected);
  expect(onExpiry).toHaveBeenCalledTimes(expiries);
});

test('a failure within the budget is the result, and the timer is gone', async () => {
  const onExpiry = jest.fn();
  const result = withStartupFallback(Promise.reject(new Error('broken')), 20, 'fallback', onExpiry);
  await expect(result).rejects.toThrow('broken');
  expect(jest.getTimerCount()).toBe(0);
});

test('while the app itself is drawing, the budget stands still', async () => {
  jest.useRealTimers();
  const steps = async () => {
    for (let step = 0; step < 3; step += 1) await new Promise((resolve) => setTimeout(resolve, 0));
    return 'value';
  };
  const result = withStartupFallback(steps(), 200, 'fallback');
  const start = performance.now();
  // Blocks every timer beyond the 200 ms budget. One long timer would now be overdue, but only the
  // first 50 ms step is, and the short operation finishes within the remaining 150.
  while (performance.now() - start < 250);
  await expect(result).resolves.toBe('value');
});
