// Removes from a report's texts what could identify a person or a place. It looks for patterns, not for meaning: a
// single first name stays.

import type { IncidentLocation, RedactionLevel, ReportDraft } from '~/features/drafts/record/draftRecord';
import { knownAddress } from '~/features/drafts/record/knownAddress';
import { REDACTION_COPY as COPY } from '~/i18n/packetCopy';
import { REPORT_WORDS } from '~/i18n/reportWordsCopy';

const EMAIL = /[^\s@<>()[\],;:"]+@[^\s@<>()[\],;:".]+(?:\.[^\s@<>()[\],;:".]+)+/g;
const CAPITAL = 'A-ZÀ-ÖØ-ÞĨŨ';
const SMALL = 'a-zß-öø-ÿĩũ';
const WORD_START = `(?<![\\w${CAPITAL}${SMALL}])`;
const WORD_END = `(?![\\w${CAPITAL}${SMALL}])`;
const FOUR_LETTERS = new RegExp(`[${CAPITAL}${SMALL}]{4}`, 'i');
const NAME_WORD = `[${CAPITAL}][${SMALL}]+(?:['’][${SMALL}]+)*`;
/**
 * Two capitalised words or more, with initials between them. A name may hold an apostrophe, as "Ng'ang'a" does, or an accent, as
 * "Wanjikũ" does.
 */
const NAME = new RegExp(`${WORD_START}${NAME_WORD}(?:\\s+(?:[A-Z]\\.?\\s+|[A-Z]\\.)*${NAME_WORD})+${WORD_END}`, 'g');
/** Digits as numbers are written to be called; a date such as "2024-03-05" is none. */
const CONTACT = /\b(?!(?:19|20)\d\d-(?:0[1-9]|1[0-2])-(?:0[1-9]|[12]\d|3[01])\b(?!-))\+?\d[\d\s().-]{7,}\d\b/g;
const DAY_OF_MONTH = '(?:0?[1-9]|[12]\\d|3[01])';
const MONTH = '(?:0?[1-9]|1[0-2])';
const YEAR = '(?:19[5-9]|20[0-4])\\d';
const DAYS = ['-', '/', '\\.'].map((mark) => [DAY_OF_MONTH, MONTH, YEAR].join(mark));
const DAY = `(?:${[...DAYS, `${YEAR}-${MONTH}-${DAY_OF_MONTH}`].join('|')})`;
const HOUR = '(?:[01]?\\d|2[0-3])[.:][0-5]\\d';
const orSpan = (time: string) => `${time}(?:\\s*-\\s*${time})?`;
/** Nothing but a day, a year or an hour, or a span of them. Of "24 December 2026 10.30" only "2026 10.30" is looked at. */
const TIME = new RegExp(
  `^[^\\d+]*(?:${orSpan(DAY)}|${YEAR}\\s*-\\s*${YEAR}|(?:(?:${DAY}|${YEAR})\\s+)?${orSpan(HOUR)})\\D*$`,
);
/** Not a price. */
const PLATE = /\b(?!K(?:ES|SHS?)\s?\d)[A-Z]{2,}\s?\d{2,}[A-Z]?\b/g;
/** A Kenyan plate as people type it in a hurry: of a car, a motorcycle, a tuk-tuk or heavy machinery. Not "kes 200k". */
export const TYPED_PLATE = /\bk(?:(?!es)[a-e][a-z]|(?:m|t|hm)[a-z]{1,2})[\s.-]*\d{3}(?: *|\s)[a-z]\b/gi;
/** A position as maps and their links write it. */
const POSITION = /-?\d{1,3}\.\d{3,}(?:\s|%20|\+)*(?:,|%2C|!4d)(?:\s|%20|\+)*-?\d{1,3}\.\d{3,}/gi;
/** What follows that word as far as it can belong to a position, in whatever form. The sentence's own stop and space stay. */
const COORDINATES =
  /[ \t|]*\bcoordinates:(?:[-+\d.,:=°º'’′"”″ \t]|(?<![a-z])(?:lat|latitude|lon|long|lng|longitude|[nsew])(?![a-z]))+(?<![.,: \t])/gi;

/**
 * For `replace()`: hides what was found, unless it only says when something happened. What is written together with it counts
 * too, because it may be the rest of a longer number.
 */
export const unlessTime = (hidden: string) => (found: string, at: number, text: string) => {
  // The nearest signs are enough, or a long text takes too long. "BK140 2012" is one number, too.
  const before = text.slice(Math.max(0, at - 30), at).split(/(?<![a-z]\d+\s*)\s/i);
  const end = at + found.length;
  const [after] = text.slice(end, end + 30).split(/\s/, 1);
  return TIME.test(`${before.at(-1)}${found}${after}`) ? found : hidden;
};

export function redactEscalationText(text: string, level: RedactionLevel): string {
  if (level === 'none') return text;
  const light = text.replace(EMAIL, COPY.contact).replace(NAME, COPY.name).replace(CONTACT, unlessTime(COPY.contact));
  return level === 'heavy' ? light.replace(TYPED_PLATE, COPY.plate).replace(PLATE, unlessTime(COPY.plate)) : light;
}

export type Redactor = (text: string | undefined) => string;

/**
 * The redaction that all texts of a packet get. At level "heavy" the report's own place and number plate are removed in
 * any spelling.
 */
export function createRedactor(draft: ReportDraft, level: RedactionLevel, isForPartner: boolean): Redactor {
  const isHeavy = level === 'heavy';
  // A saved statement may name the place that the report told before.
  const told = [draft.location, ...(draft.compiledParts ?? []).map(({ location }) => location)];
  const places = isHeavy ? placesOf(told) : null;
  const plate = isHeavy ? plateIn(draft.escalationData?.vehiclePlate) : null;
  return (text = '') => {
    let result = text;
    // Places are removed before names, because half an address would still lead to the place.
    if (places) result = result.replace(places, COPY.location);
    if (isHeavy || isForPartner) result = withoutPosition(result);
    if (plate) result = result.replace(plate, COPY.plate);
    return redactEscalationText(result, level).trim();
  };
}

/** The kinds of place that people choose from are words like "other": they name no place. */
function placesOf(locations: readonly (IncidentLocation | undefined)[]): RegExp | null {
  const places = locations
    .flatMap((location) => {
      const type = location?.type?.trim() ?? '';
      const isKind = Object.hasOwn(REPORT_WORDS.place, type);
      return [location?.description, knownAddress(location), isKind ? '' : type];
    })
    .map((place) => place?.trim() ?? '')
    .filter(Boolean)
    .sort((a, b) => b.length - a.length);
  // An address is "Kencom, Moi Avenue, Nairobi", and people write "at Kencom".
  const parts = locations
    .flatMap((location) => knownAddress(location).split(','))
    .filter((part) => FOUR_LETTERS.test(part));
  const all = [...places.map(literally), ...parts.map((part) => `${WORD_START}${literally(part.trim())}${WORD_END}`)];
  return all.length > 0 ? new RegExp(all.join('|'), 'gi') : null;
}

const literally = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&').replace(/\s+/g, '\\s+');

/** A line that contains only a position is removed completely, with its stop. */
export function withoutPosition(text: string): string {
  const lines = text.split('\n').flatMap((line) => {
    const kept = line.replace(COORDINATES, (found) => (/\d/.test(found) ? '' : found));
    return kept === line || /[^\s.,;|]/.test(kept) ? [kept] : [];
  });
  return lines.join('\n').replace(POSITION, COPY.location);
}

/** The plate in any spelling; people also write "unknown" there. */
function plateIn(typed = ''): RegExp | null {
  const signs = typed.match(/[a-z0-9]/gi) ?? [];
  const isPlate = signs.length >= 4 && /\d/.test(typed);
  return isPlate ? new RegExp(String.raw`\b${signs.join('[\\s.-]*')}\b`, 'gi') : null;
}
