import { tabBarHeight } from './tabBarLayout';

test.each([
  [{ width: 360, fontScale: 1, labelLines: [1, 1] }, 58],
  [{ width: 360, fontScale: 1.6, labelLines: [] }, 93.2],
  [{ width: 400, fontScale: 1.6, labelLines: [1] }, 67.6],
  [{ width: 400, fontScale: 0.8, labelLines: [1] }, 54.8],
  [{ width: 400, fontScale: 1, labelLines: [1, 3] }, 90],
])('%j gives room for every label', (window, expected) => {
  const { contentHeight, height } = tabBarHeight({ ...window, bottomInset: 10 });
  expect(contentHeight).toBeCloseTo(expected);
  expect(height).toBeCloseTo(expected + 31);
});
