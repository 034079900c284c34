/*
 * Checks the tab bar's arithmetic with fixed numbers: its height for given labels, and how far
 * labels may grow.
 */
import { largestLabelScale, tabBarHeight } from './tabBarLayout';

// Three lines need 32 + 16 × 3 + 2 = 82. With none measured, one line is assumed: 32 + 24 + 2 =
// 58. The third row's 46.8 is raised to the minimum, 48.
test.each([
  [{ labelScale: 1, labelLines: [1, 1] }, 50],
  [{ labelScale: 1.5, labelLines: [] }, 58],
  [{ labelScale: 0.8, labelLines: [1] }, 48],
  [{ labelScale: 1, labelLines: [1, 3] }, 82],
])('%j gives room for every label, and no more', (labels, expected) => {
  const { contentHeight, height } = tabBarHeight({ ...labels, bottomInset: 10 });
  expect(contentHeight).toBeCloseTo(expected);
  expect(height).toBeCloseTo(expected + 32);
});

test('a label grows only as far as its longest word fits beside the others', () => {
  const labels = ['Home', 'Report', 'Support', 'Learn'];
  // 320 / 4 - 18 leaves 62, and seven letters take 7 × 0.62 × 12 = 52.08, which gives 1.19. At 412
  // it would be 1.63, so the limit of 1.5 holds.
  expect(largestLabelScale(320, labels)).toBeCloseTo(1.19);
  expect(largestLabelScale(412, labels)).toBe(1.5);
  expect(largestLabelScale(320, ['Nyumbani', 'Ripoti', 'Msaada', 'Jifunze na uone'])).toBeCloseTo(1.04);
});
