// Changes a statement's text when a person asks: hides names and numbers while others look on, or tidies the layout.

const MASK = '***';
/** Two capitalised words, long numbers, and number plates. */
const TELLING = [/\b[A-Z][a-z]+\s+[A-Z][a-z]+\b/g, /\b\+?\d{9,}\b/g, /\b[A-Z]{2,}\s?\d+[A-Z]?\b/g];

/** Only for the screen. Saving, copying and exporting use the whole text. */
export function maskStatement(text: string): string {
  return TELLING.reduce((masked, pattern) => masked.replace(pattern, MASK), text);
}

/**
 * Puts the text on one line, with a space and a capital letter for each sentence. Mail addresses stay whole: in parts, nobody
 * would hide them before the statement is sent.
 */
export function cleanStatementFormat(text: string): string {
  return text
    .replace(/\s+/g, ' ')
    .replace(/\S+@\S*\w|([.!?])\s*([a-z])/g, (found: string, mark?: string, letter = '') =>
      mark ? `${mark} ${letter.toUpperCase()}` : found,
    )
    .trim();
}
