/*
 * Pins down the behaviour of small list, timing and callback hooks by rendering each one alone and
 * reading `result.current`. The clock is fake and moves only through `pass`, so the timing tests
 * are exact and do not wait. Hooks that depend on an earlier render are drawn again with new props
 * before they are checked.
 */
import { act, renderHook } from '@testing-library/react-native';
import { useBatchedUpdates } from './useBatchedUpdates';
import { useMemoizedFilter } from './useMemoizedFilter';
import { useMemoryOptimization } from './useMemoryOptimization';
import { usePrevious } from './usePrevious';
import { useStableCallback } from './useStableCallback';
import { useThrottle } from './useThrottle';
import { useVirtualization } from './useVirtualization';

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());
/**
 * `act` lets React apply the state changes that the timers cause before the test goes on.
 * `pass(0)` runs what is already due.
 */
const pass = (ms: number) => act(() => jest.advanceTimersByTime(ms));

// The calls come at 0, 50 and 120 ms with a rest of 100. The one at 50 is lost, not postponed, or
// it would show up among the calls.
test('a throttled function rests between two calls', async () => {
  const call = jest.fn();
  const { result } = await renderHook(() => useThrottle(call, 100));
  result.current('first');
  await pass(50);
  result.current('dropped');
  await pass(70);
  result.current('second');
  expect(call.mock.calls).toEqual([['first'], ['second']]);
});

// `first` is taken before the second render, yet must return that render's value.
test('a stable callback stays the same and calls the latest function', async () => {
  const { result, rerender } = await renderHook(({ value }: { value: number }) => useStableCallback(() => value), {
    initialProps: { value: 1 },
  });
  const first = result.current;
  await rerender({ value: 2 });
  expect(result.current).toBe(first);
  expect(first()).toBe(2);
});

test('the previous value is the one drawn before', async () => {
  const { result, rerender } = await renderHook(({ value }: { value: string }) => usePrevious(value), {
    initialProps: { value: 'a' },
  });
  expect(result.current).toBeUndefined();
  await rerender({ value: 'b' });
  expect(result.current).toBe('a');
});

// Case is ignored, array fields are searched by entry, and a query of spaces counts as none. The
// number 1 in `open` is not found as text. A filter of 0 still applies while an undefined one is
// skipped, a list accepts any of its values, and query and filters must both match.
test('a list is filtered by words and by exact fields', async () => {
  const items = [
    { id: 1, title: 'Police station', tags: ['report'], open: 0 },
    { id: 2, title: 'Clinic', tags: ['Medical', 'police surgeon'], open: 1 },
    { id: 3, title: 'Shelter', tags: [], open: 1 },
  ];
  const ids = async (query: string, filters?: Record<string, unknown>) => {
    const { result } = await renderHook(() => useMemoizedFilter(items, query, ['title', 'tags', 'open'], filters));
    return result.current.map(({ id }) => id);
  };
  expect(await ids('POLICE')).toEqual([1, 2]);
  expect(await ids('  ')).toEqual([1, 2, 3]);
  expect(await ids('1')).toEqual([]);
  expect(await ids('', { open: 0, title: undefined })).toEqual([1]);
  expect(await ids('police', { id: [2, 3] })).toEqual([2]);
});

// At 1000 the first row in view is 1000 / 50 = 20, and 400 / 50 = 8 rows further is 28. Three
// spare rows on each side give 17 to 31, both included, hence 15 items and an offset of 17 * 50 =
// 850.
test('a long list shows what is near the screen', async () => {
  const items = Array.from({ length: 100 }, (_, index) => index);
  const { result } = await renderHook(() => useVirtualization(items, 50, 400));
  await act(() => result.current.setScrollTop(1000));
  expect(result.current).toMatchObject({
    visibleRange: { startIndex: 17, endIndex: 31 },
    offsetY: 850,
    totalHeight: 5000,
  });
  expect(result.current.visibleItems).toHaveLength(15);
  const empty = await renderHook(() => useVirtualization([], 50, 400));
  expect(empty.result.current.visibleItems).toEqual([]);
});

test('only the end of an endless list stays', async () => {
  const { result } = await renderHook(() => useMemoryOptimization([1, 2, 3, 4], 3));
  expect(result.current).toEqual([2, 3, 4]);
});

test('updates of one turn run together, in order, unless the component has left', async () => {
  const ran: number[] = [];
  const { result, unmount } = await renderHook(() => useBatchedUpdates());
  for (const number of [1, 2, 3]) result.current(() => ran.push(number));
  expect(ran).toEqual([]);
  await pass(0);
  expect(ran).toEqual([1, 2, 3]);
  // Queued before the unmount but not yet due, so it must never run.
  result.current(() => ran.push(4));
  await unmount();
  await pass(0);
  expect(ran).toEqual([1, 2, 3]);
});
