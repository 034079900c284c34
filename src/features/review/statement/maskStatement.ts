// Changes of a statement's text that a person asks for: what is hidden while others look on, and how it is laid out.

const MASK = '***';
/** Two capitalised words, long numbers, and number plates. */
const TELLING = [/\b[A-Z][a-z]+\s+[A-Z][a-z]+\b/g, /\b\+?\d{9,}\b/g, /\b[A-Z]{2,}\s?\d+[A-Z]?\b/g];

/** Only for showing: what is saved, copied and exported stays whole. */
export function maskStatement(text: string): string {
  return TELLING.reduce((masked, pattern) => masked.replace(pattern, MASK), text);
}

/** On one line, each sentence with a space before it and a capital. */
export function cleanStatementFormat(text: string): string {
  return text
    .replace(/\s+/g, ' ')
    .replace(/([.!?])\s*([a-z])/g, (_, mark: string, letter: string) => `${mark} ${letter.toUpperCase()}`)
    .trim();
}
