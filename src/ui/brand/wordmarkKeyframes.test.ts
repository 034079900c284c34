/*
 * Checks the dimming curves at chosen moments, turned back from fractions of the sweep into
 * milliseconds.
 */
import { WORDMARK_CYCLE_MS, wordmarkHighlightKeyframes } from './wordmarkKeyframes';

/**
 * Rounds to a tenth of a millisecond, since dividing and multiplying by the cycle can leave tiny
 * errors.
 */
const curve = (letter: number) => {
  const { inputRange, outputRange } = wordmarkHighlightKeyframes(letter);
  return inputRange.map((time, index) => [Math.round(time * WORDMARK_CYCLE_MS * 10) / 10, outputRange[index]] as const);
};
/**
 * Finds exact sample points only; a time between two of them gives undefined.
 */
const at = (letter: number, time: number) => curve(letter).find(([point]) => point === time)?.[1];

test('each letter dims in its turn and comes back', () => {
  expect([0, 50, 400, 800, 1200, 1700, 2200, 12800].map((time) => at(0, time))).toEqual(
    [1, 0.994, 0.69, 0.38, 0.38, 0.69, 1, 1].map((opacity) => expect.closeTo(opacity, 3)),
  );
  expect([0, 4800, 5600, 6000, 7000].map((time) => at(3, time))).toEqual(
    [1, 1, 0.38, 0.38, 1].map((opacity) => expect.closeTo(opacity, 3)),
  );
});

test('the last letter wraps from the end of the sweep to its start', () => {
  // The last letter starts to rise at 12,400 ms, so the sweep ends 400 ms into a rise of 1000.
  // Both ends must have that opacity.
  expect(at(7, 0)).toBeCloseTo(0.5942, 4);
  expect(at(7, 12800)).toBeCloseTo(0.5942, 4);
  expect(at(7, 600)).toBeCloseTo(1, 6);
  expect(at(7, 11200)).toBe(1);
});

test('times only rise, as the animation driver demands', () => {
  const lengths = Array.from({ length: 8 }, (_, letter) => {
    const times = curve(letter).map(([time]) => time);
    expect(times).toEqual([...new Set(times)].sort((a, b) => a - b));
    return times.length;
  });
  // The first letter starts at 0 and loses one doubled point. The last has 13 opening points, 17
  // falling, 7 rising and the end: 38.
  expect(lengths).toEqual([35, 36, 36, 36, 36, 36, 36, 38]);
});
