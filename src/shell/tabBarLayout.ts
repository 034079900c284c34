// How high the tab bar stands: a label that wraps under large type must not be cut.
const LABEL_LINE_HEIGHT = 16;
const MIN_CONTENT_HEIGHT = 48;
const ICON_HEIGHT = 32;

export function tabBarHeight({
  width,
  fontScale,
  bottomInset,
  labelLines,
}: {
  width: number;
  fontScale: number;
  bottomInset: number;
  /** Lines each label took, as far as they were laid out. */
  labelLines: readonly number[];
}): { contentHeight: number; height: number } {
  const expectedLines = fontScale >= 1.6 && width < 390 ? 2 : 1;
  const lines = Math.max(expectedLines, ...labelLines);
  const contentHeight = Math.max(MIN_CONTENT_HEIGHT, ICON_HEIGHT + LABEL_LINE_HEIGHT * fontScale * lines + 10);
  return { contentHeight, height: bottomInset + 21 + contentHeight };
}
