// Computes the tab bar's height, so that labels of several lines are not cut off.
const LABEL_SIZE = 12;
const LABEL_LINE_HEIGHT = 16;
/** How wide a bold letter is at most, as a share of the type size. */
const LETTER_WIDTH = 0.62;
const MIN_CONTENT_HEIGHT = 48;
const ICON_HEIGHT = 32;
const LARGEST_SCALE = 1.5;
/** The width of a tab that its label can't use: its padding, and its share of the bar's edges. */
const SIDES = 18;

/** How far the labels may grow with the phone's type until the longest word fills its tab. */
export function largestLabelScale(width: number, labels: readonly string[]): number {
  const letters = Math.max(...labels.flatMap((label) => label.split(' ')).map(({ length }) => length));
  const room = width / labels.length - SIDES;
  return Math.min(LARGEST_SCALE, Math.max(1, room / (letters * LETTER_WIDTH * LABEL_SIZE)));
}

export function tabBarHeight({
  labelScale,
  bottomInset,
  labelLines,
}: {
  /** How much larger than usual the labels are. */
  labelScale: number;
  bottomInset: number;
  /** How many lines each label has; only those that were measured. */
  labelLines: readonly number[];
}): { contentHeight: number; height: number } {
  const lines = Math.max(1, ...labelLines);
  const contentHeight = Math.max(MIN_CONTENT_HEIGHT, ICON_HEIGHT + LABEL_LINE_HEIGHT * labelScale * lines + 2);
  return { contentHeight, height: bottomInset + 22 + contentHeight };
}
