/*
 * Checks how a touch position becomes a slider value, and how single steps stop at the range's
 * ends.
 */
import { stepFrom, valueAt } from './sliderSteps';

test.each([
  [49, 0],
  [50, 1],
  [151, 2],
  [-10, 0],
  [900, 2],
])('on a track of 200 points, %d points from its start mean %d of 0 to 2', (distance, value) => {
  expect(valueAt(distance, 200, { min: 0, max: 2, step: 1 })).toBe(value);
});

test('steps end at the ends of the range', () => {
  // The range isn't a multiple of the step: 9 + 3 is cut to 10, and 1 - 3 to 0.
  const range = { min: 0, max: 10, step: 3 };
  expect([stepFrom(9, 1, range), stepFrom(10, 1, range), stepFrom(10, -1, range), stepFrom(1, -1, range)]).toEqual([
    10, 10, 7, 0,
  ]);
});
