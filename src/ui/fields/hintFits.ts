/** What a letter takes at usual size, and a capital or a digit. */
const LETTER = 7.3;
const WIDE_LETTER = 10;

/** Whether a field shows its hint whole on one line. `beside` is what else stands across the window. */
export function hintFits(hint = '', window: { width: number; fontScale: number }, beside: number): boolean {
  const wide = hint.match(/[A-Z0-9]/g)?.length ?? 0;
  const length = (hint.length - wide) * LETTER + wide * WIDE_LETTER;
  return length * window.fontScale <= window.width - beside;
}
