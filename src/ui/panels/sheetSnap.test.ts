/*
 * Checks the two calculations behind the sheet: which offsets the snap points give, and where a
 * released sheet goes.
 */
import { settle, snapOffsets } from './sheetSnap';

test.each([
  ['before the content is measured', [0.3, 0.6, 0.9], 0, [0, 80, 320, 560]],
  ['for content of 500 points', [0.3, 0.6, 0.9], 500, [0, 20, 260]],
  ['for content shorter than its only part', [0.95], 500, [0]],
  ['for a part and an offset', [1, 300], 500, [0, 300]],
  ['for no points', [], 500, [0]],
  ['for points that are no positions', [Number.NaN, 5000, -2], 500, [0, 500, 800]],
])('a window of 800 points gives the positions %s', (_, points, contentHeight, offsets) => {
  // Rounded because shares of the window are not exact in floating point. In the last row NaN
  // becomes 0, 5000 is cut to 800, and -2 shows nothing of the 500 points.
  expect(snapOffsets(points, 800, contentHeight).map(Math.round)).toEqual(offsets);
});

test.each([
  ['closes after a long way down', 0, { distance: 151, speed: 0 }, 'close'],
  ['closes after a quick flick', 0, { distance: 120, speed: 0.9 }, 'close'],
  ['goes one further down when flicked a little', 0, { distance: 40, speed: 2 }, 2],
  ['goes one further up when flicked up', 2, { distance: -10, speed: -0.6 }, 1],
  ['stays on the last position', 2, { distance: 10, speed: 0.6 }, 2],
  ['rests at the nearest position, the more open one on a tie', 0, { distance: 10, speed: 0 }, 0],
] as const)('a sheet that is let go %s', (_, index, release, result) => {
  // On the tie the target is 10, equally far from 0 and 20, and the first index found wins.
  expect(settle([0, 20, 260], index, release)).toBe(result);
});
