// Changes a statement's text when a person asks: hides names and numbers while others look on, or tidies the layout.
import { TYPED_PLATE, unlessTime } from '~/features/support/packet/redaction';

const MASK = '***';
const LONG_NUMBER = /\b\+?\d(?:[\s.-]*\d){8,}\b/g;
/** Two capitalised words, and number plates, also in small letters. */
const TELLING = [/\b[A-Z][a-z]+\s+[A-Z][a-z]+\b/g, TYPED_PLATE, /\b[A-Z]{2,}\s?\d+[A-Z]?\b/g];

/** Only for the screen. Saving, copying and exporting use the whole text. */
export function maskStatement(text: string): string {
  const withoutNumbers = text.replace(LONG_NUMBER, unlessTime(MASK));
  return TELLING.reduce((masked, pattern) => masked.replace(pattern, MASK), withoutNumbers);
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
