// How a statement writes ids, sizes, times and lengths.

const WORDS_A_MINUTE = 200;

/** Trimmed; `undefined` if nothing is left. */
export function filled(text: unknown): string | undefined {
  return (typeof text === 'string' && text.trim()) || undefined;
}

export function distinct(texts: readonly (string | undefined)[]): string[] {
  return [...new Set(texts.flatMap((text) => filled(text) ?? []))];
}

const capitalize = (text: string) => text.replace(/\b[a-z]/g, (letter) => letter.toUpperCase());

export function formatStatementTagLabel(id: string): string {
  return capitalize(id.replace(/[_-]/g, ' '));
}

/** Keys of answers are written in one word: "coreContext". */
export function formatAnswerLabel(key: string): string {
  return capitalize(key.replace(/([a-z])(?=[A-Z])/g, '$1 ').replace(/[_-]+/g, ' '));
}

export function countStatementWords(text: string): number {
  return text.match(/\S+/g)?.length ?? 0;
}

export function getStatementReadingTime(wordCount: number): number {
  return Math.max(1, Math.ceil(wordCount / WORDS_A_MINUTE));
}

export function formatSize(bytes: number): string {
  const oneDecimal = (size: number) => Math.round(size * 10) / 10;
  if (bytes < 1024) return `${bytes} B`;
  return bytes < 1024 ** 2 ? `${oneDecimal(bytes / 1024)} KB` : `${oneDecimal(bytes / 1024 ** 2)} MB`;
}

/** `null` if it is no valid time. */
export function toIsoText(time: unknown): string | null {
  const date = time instanceof Date ? time : new Date(typeof time === 'number' ? time : (filled(time) ?? Number.NaN));
  return Number.isNaN(date.getTime()) ? null : date.toISOString();
}
