/** What a letter takes at usual size. */
const LETTER = 7.3;

/** Whether a field shows its hint whole on one line. `beside` is what else stands across the window. */
export function hintFits(hint = '', window: { width: number; fontScale: number }, beside: number): boolean {
  return hint.length * LETTER * window.fontScale <= window.width - beside;
}
