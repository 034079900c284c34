// How a statement writes sizes, times and lengths.
import { formatDraftLocalDate, formatDraftLocalTime } from '~/features/drafts/record/draftLocalTime';

const WORDS_A_MINUTE = 200;

/** Trimmed; `undefined` if nothing is left. */
export function filled(text: unknown): string | undefined {
  return (typeof text === 'string' && text.trim()) || undefined;
}

export function distinct(texts: readonly (string | undefined)[]): string[] {
  return [...new Set(texts.flatMap((text) => filled(text) ?? []))];
}

/** By the phone's own clock, as the person would tell it. */
export const formatMoment = (at: Date) => `${formatDraftLocalDate(at)} ${formatDraftLocalTime(at)}`;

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
