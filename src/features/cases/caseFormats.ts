// How the case screens write times, stored words and places.
import { GENERAL_AREA } from '~/features/drafts/record/reportFacts';
import { wordFor } from '~/features/drafts/record/reportWords';
import { CASE_TEXTS } from '~/i18n/casesCopy';
import { STEALTH_RECORDING_COPY } from '~/i18n/safetyCopy';

/** The end of the id that the server gave to a case, short enough to quote. Before a report has arrived there is none. */
export const caseReference = (caseId: string) => caseId.replaceAll('-', '').slice(-8).toUpperCase();

/** Spelled out: Hermes may not know the ready-made date styles. */
const DATE_AND_TIME = { year: 'numeric', month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' } as const;

export function formatCaseDateTime(date: Date): string {
  try {
    return date.toLocaleString(undefined, DATE_AND_TIME);
  } catch {
    return date.toLocaleString();
  }
}

/** A stored id such as "very_high" as words with capitals. */
export function toTitleWords(id: string): string {
  return id
    .split(/[_-]/)
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1))
    .join(' ');
}

/** The start of a text, without half an emoji at its end. */
export const startOf = (text: string, length: number) => text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '');

export function labelPathway(pathway: string | null | undefined, labels: Readonly<Record<string, string>>): string {
  if (!pathway) return labels.none ?? '';
  return (Object.hasOwn(labels, pathway) && labels[pathway]) || toTitleWords(pathway);
}

export const hasWords = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';

/** The person's own description of the place is used before an address, and the kind of place where nothing else is known. */
export function describePlace(place: unknown): string {
  if (hasWords(place)) return place.trim();
  const { description, address, type, coordinates } = (
    typeof place === 'object' && place !== null ? place : {}
  ) as Record<string, unknown>;
  const kind = hasWords(type) && type !== GENERAL_AREA.type ? wordFor('place', type) : undefined;
  const unnamed = coordinates ? STEALTH_RECORDING_COPY.locationCaptured : CASE_TEXTS.noLocation;
  return [description, address].find(hasWords)?.trim() ?? kind ?? unnamed;
}
