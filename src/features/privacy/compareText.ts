/** Never the phone's language: two phones have to write the same records in the same order. */
const LOCALE = 'en';

export function compareText(a: string, b: string): number {
  return a.localeCompare(b, LOCALE);
}
