/*
 * Checks on a fake clock that `useDebounce` holds back a changing value until it has been still
 * for the delay.
 */
import { act, renderHook } from '@testing-library/react-native';
import { useDebounce } from './useDebounce';

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());
const pass = (ms: number) => act(() => jest.advanceTimersByTime(ms));

test('a debounced value waits until typing has rested', async () => {
  const { result, rerender } = await renderHook(({ text }: { text: string }) => useDebounce(text, 300), {
    initialProps: { text: 'p' },
  });
  expect(result.current).toBe('p');
  // Changes come 200 ms apart, less than the 300 ms delay, so each one starts the wait again.
  for (const text of ['po', 'pol', 'poli']) {
    await rerender({ text });
    await pass(200);
    expect(result.current).toBe('p');
  }
  // Together with the last 200 ms this makes 300 since `poli`.
  await pass(100);
  expect(result.current).toBe('poli');
});
