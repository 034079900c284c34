// Describes a draft's contents for the rows of the review.

import type { EvidenceMediaFile, IncidentDateTime, ReportDraft } from '~/features/drafts/record/draftRecord';
import { summarizeEvidencePrivacyForConsent } from '~/features/drafts/record/evidencePrivacy';
import { answerWords, fileWords, wordFor } from '~/features/drafts/record/reportWords';
import { formatEscalationTagLabel } from '~/features/support/packet/escalationPacket';
import { CONSENT_FACT_COPY as COPY } from '~/i18n/consentCopy';
import { STEALTH_RECORDING_COPY } from '~/i18n/safetyCopy';

/** The text of a row, and the lines that open below it. */
export type ConsentFact = { value?: string; details: string[] };

const LONGEST_NARRATIVE = 140;

/**
 * Drops '', false, 0, null and undefined, so that callers can write "condition && text" inside a
 * list. The type predicate makes the result string[] without a cast.
 */
export const present = (lines: readonly (string | false | 0 | null | undefined)[]): string[] =>
  lines.filter((line): line is string => Boolean(line));

/**
 * The result can be three characters longer than the given length: 141 letters cut at 140 become
 * 140 letters and "...". A text of exactly that length stays whole. Trimming keeps a space from
 * standing before the dots.
 */
export function cut(text: string, length: number): string {
  return text.length > length ? `${text.slice(0, length).trimEnd()}...` : text;
}

/**
 * Object.hasOwn keeps a stored key such as "constructor" from finding an inherited member in place
 * of a label. Keys that the table does not list go to the fallback, so they still show.
 */
function labelOf(table: Readonly<Record<string, string>>, key: string, fallback: (key: string) => string): string {
  return Object.hasOwn(table, key) ? (table[key] ?? key) : fallback(key);
}

export function whenFact({ datetime, duration, isOngoing }: ReportDraft): ConsentFact {
  const date = datetime?.date ? dateText(datetime.date) : '';
  const time = timeText(datetime);
  // Either part can stand alone. Undefined rather than '' lets the caller's ?? put its own words
  // in.
  const value = date && time ? COPY.dateAndTime(date, time) : date || time || undefined;
  const accuracy: string | undefined = datetime?.accuracy;
  // Accuracy is left out when there is no date or time for it to describe. The ongoing line is
  // left out when the duration says the same already.
  return {
    value,
    details: present([
      value && accuracy && labelOf(COPY.accuracy, accuracy, COPY.otherAccuracy),
      duration && COPY.duration(labelOf(COPY.durations, duration, (key) => key)),
      isOngoing && duration !== 'ongoing' && COPY.ongoing,
    ]),
  };
}

function dateText(stored: string): string {
  const [year, month, day] = stored.split('-').map((part) => part.trim());
  // An incomplete date such as "2024-03" has no day and is shown as it was stored.
  if (!year || !month || !day) return stored;
  // The month table starts at 0, so "03" reads entry 2, and Number turns "05" into 5. A month
  // outside the table stays as written: "2024-13-01" becomes "13 1, 2024".
  return `${COPY.months[Number(month) - 1] ?? month} ${Number(day)}, ${year}`;
}

function timeText(datetime: IncidentDateTime | undefined): string {
  const stored = datetime?.time;
  if (!stored || stored === '--:--') return '';
  const [hour, minute] = stored.split(':').map((part) => Number.parseInt(part, 10));
  // Words such as "noon" give no numbers and are shown as stored.
  if (hour === undefined || minute === undefined || Number.isNaN(hour) || Number.isNaN(minute)) return stored;
  // Hours 0 and 12 both leave 0 after % 12 and become 12: "00:30" reads 12:30 AM and "14:07" reads
  // 2:07 PM. Padding restores the zero that parseInt took from "07".
  return `${hour % 12 || 12}:${String(minute).padStart(2, '0')} ${hour < 12 ? 'AM' : 'PM'}`;
}

export function whereFact({ location }: ReportDraft): ConsentFact & { precision: string } {
  if (!location) return { details: [], precision: COPY.noLocation };
  const { description, address, type, coordinates } = location;
  // The address moves up to told when the description is empty, so second is filled only if both
  // exist.
  const [told, second] = present([description, address]);
  const kind = type && labelOf(COPY.locationTypes, type, formatEscalationTagLabel);
  const value = told ?? kind ?? (coordinates && STEALTH_RECORDING_COPY.locationCaptured);
  // What the value shows already is not repeated: an address equal to the description is dropped,
  // and so is a kind that became the value itself.
  return {
    value,
    details: present([
      second !== value && second,
      kind && kind !== value && COPY.context(kind),
      coordinates && COPY.coordinates(coordinates.latitude.toFixed(5), coordinates.longitude.toFixed(5)),
    ]),
    precision: coordinates ? COPY.coordinatesIncluded : COPY.textIncluded,
  };
}

export function narrativeFact(draft: ReportDraft): ConsentFact {
  const description = draft.incidentDescription?.trim();
  const impact = draft.impactSummary?.trim();
  const seen = draft.witnessDetails?.trim();
  const { impactLevel } = draft;
  // Witness details show only if witnesses is set. Without a text, a plain note that there were
  // witnesses takes their place.
  return {
    value: description ? cut(description, LONGEST_NARRATIVE) : undefined,
    details: present([
      impactLevel && COPY.impactLevel(wordFor('impact', impactLevel)),
      impact && COPY.impact(impact),
      draft.witnesses && (seen ? COPY.witnessDetails(seen) : COPY.witnesses),
      draft.immediateHelp && COPY.immediateHelp,
      ...answerWords(draft).map(([question, answer]) => `${question}: ${answer}`),
    ]),
  };
}

export function patternLabels({ patterns = [] }: ReportDraft): string[] {
  return patterns.map((pattern) => labelOf(COPY.patterns, pattern, formatEscalationTagLabel));
}

export function tagLabels({ acceptedSuggestions = [], selectedTags = [], customTags = [] }: ReportDraft): string[] {
  // Duplicates are removed after formatting, so two stored tags with the same label show once.
  return [...new Set([...acceptedSuggestions, ...selectedTags, ...customTags].map(formatEscalationTagLabel))];
}

/** As in "2 Photos, 1 Audio", with one line for each file. */
export function evidenceFact(
  { privacySettings, mediaFiles = [] }: ReportDraft,
  items: readonly EvidenceMediaFile[],
  { staysLocal, isSent }: { staysLocal: boolean; isSent: boolean },
): ConsentFact {
  const privacy = summarizeEvidencePrivacyForConsent(items, privacySettings, { uploadIncluded: isSent });
  const prefix = staysLocal ? COPY.localOnly : COPY.evidenceFile;
  const details = items.map((item, index) => {
    // Privacy lines are matched to files by index, so they must come in the order of items. The
    // part up to the first ": " is cut off, because the line below puts its own file words there.
    const told = privacy[index]?.replace(/^.*?: /, '');
    // The position is looked up in the whole draft, not in items, so it does not shift when items
    // holds only some of the files. The lookup is by identity, so items must hold the draft's own
    // objects; a copy would give -1.
    return `${prefix} - ${fileWords(item, mediaFiles.indexOf(item))}${told ? `: ${told}` : ''}`;
  });
  // Types are listed in the order in which they first occur, because a Map keeps the order of
  // insertion.
  const counts = new Map<string, number>();
  for (const { type } of items) counts.set(type, (counts.get(type) ?? 0) + 1);
  const value = [...counts]
    .map(([type, count]) => `${count} ${wordFor('file', type)}${count > 1 ? 's' : ''}`)
    .join(', ');
  return { value: value || undefined, details };
}
