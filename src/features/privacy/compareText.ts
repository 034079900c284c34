/** Doesn't depend on the phone's language, because two phones have to write records in the same order. */
const LOCALE = 'en';

export function compareText(a: string, b: string): number {
  return a.localeCompare(b, LOCALE);
}
