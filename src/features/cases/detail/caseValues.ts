// The values on a case's cards: from the summary first, then from the report on this phone.

import type { EvidenceMediaFile, ReferralSelection, ReportDraft } from '~/features/drafts/record/draftRecord';
import { CASE_TEXTS, PATHWAY_LABELS } from '~/i18n/casesCopy';
import { INCIDENT_PATTERN_COPY } from '~/i18n/reportCopy';
import { formatCaseDateTime, hasWords, labelPathway } from '../caseFormats';
import type { CaseAttachment, CaseRecord } from '../caseRecords';
import {
  buildCaseDetailSource,
  type CaseDetailSource,
  normalizeCaseSummaryPayload,
  titleWordsOf,
} from '../caseSummary';

type Fields = Readonly<Record<string, unknown>>;
type Draft = ReportDraft | null;

export type CaseValues = {
  source: CaseDetailSource;
  mediaCount: number;
  localMediaFiles: EvidenceMediaFile[];
  title: string | null;
  pathway: string;
  captured: string;
  locationText: string;
  reference: string;
  /** For the summary card; the report card has its own. */
  labels: string[];
  description: string | null;
  impactSummary: string | null;
  impactLevel: string | null;
  tags: string[];
  place: Fields | null;
  accuracy: string | null;
  duration: string | null;
  isOngoing: boolean | null;
  witnesses: boolean | null;
  witnessDetails: string | null;
  statement: string | null;
  answers: [key: string, answer: string][];
  immediateHelp: boolean | null;
  referral: ReferralSelection | null;
  providerName: string | null;
  channel: string | null;
};

const fieldsOf = (value: unknown): Fields | null =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Fields) : null;
const wordsOf = (value: unknown) => (hasWords(value) ? value.trim() : null);
const booleanOf = (value: unknown) => (typeof value === 'boolean' ? value : null);
const textsOf = (value: unknown): string[] => (Array.isArray(value) ? value.filter(hasWords) : []);

/** A report on this phone stores the pattern's id, a case that was sent its words. */
const labelPattern = (pattern: string) =>
  Object.hasOwn(INCIDENT_PATTERN_COPY, pattern)
    ? INCIDENT_PATTERN_COPY[pattern as keyof typeof INCIDENT_PATTERN_COPY].title
    : pattern;

export function readCaseValues(record: CaseRecord, attachments: readonly CaseAttachment[], draft: Draft): CaseValues {
  const summary = normalizeCaseSummaryPayload(record.summary);
  const source = buildCaseDetailSource({ casePathway: record.pathway, summary, localDraft: draft, attachments });
  const isMap = source.isAnonymousMapRecord;
  const signal = source.anonymousMapSignal;
  const own = (source.localDraftFallbackAllowed ? draft : null) as Fields | null;

  /** The value from the summary, or else from the draft. A map record has neither. */
  function find<Value>(field: string, read: (value: unknown) => Value | null): Value | null {
    return isMap ? null : (read(summary[field]) ?? read(own?.[field]));
  }

  const place = source.summaryLocation ?? fieldsOf(own?.location);
  const time = source.summaryDatetime ?? fieldsOf(own?.datetime);
  const accuracy = wordsOf(time?.accuracy);
  const shownAccuracy = accuracy === 'exact' ? null : accuracy;
  const when = [time?.date, time?.time].filter(hasWords).join(' • ');
  const patterns = [summary.patterns, own?.patterns].find(Array.isArray);
  const referral = find('referralSelection', fieldsOf) as ReferralSelection | null;
  const answers = Object.entries(find('followUpAnswers', fieldsOf) ?? {});

  return {
    source,
    mediaCount: source.mediaCount,
    localMediaFiles: source.localMediaFiles,
    title: isMap ? null : wordsOf(titleWordsOf(summary)),
    pathway: labelPathway(summary.pathway ?? record.pathway, PATHWAY_LABELS.detail),
    captured: when ? `${when}${shownAccuracy ? ` (${shownAccuracy})` : ''}` : formatCaseDateTime(record.createdAt),
    locationText: [place?.description, place?.address, place?.type].find(hasWords) ?? CASE_TEXTS.noLocation,
    reference: record.id.replaceAll('-', '').slice(-8).toUpperCase(),
    labels: isMap
      ? source.anonymousMapCategories
      : [...new Set([summary.tags, own?.selectedTags, own?.acceptedSuggestions].flatMap(textsOf))],
    description: find('incidentDescription', wordsOf),
    impactSummary: find('impactSummary', wordsOf),
    impactLevel: find('impactLevel', wordsOf),
    tags: isMap ? source.anonymousMapCategories : textsOf(patterns).map(labelPattern),
    place,
    accuracy: shownAccuracy,
    duration: isMap ? (signal?.duration ?? null) : find('duration', wordsOf),
    isOngoing: isMap ? (signal?.isOngoing ?? null) : find('isOngoing', booleanOf),
    witnesses: find('witnesses', booleanOf),
    witnessDetails: find('witnessDetails', wordsOf),
    statement: find('textEvidence', wordsOf),
    answers: answers.filter((entry): entry is [string, string] => hasWords(entry[1])),
    immediateHelp: find('immediateHelp', booleanOf),
    referral,
    providerName: wordsOf(referral?.providerName) ?? find('selectedProvider', wordsOf),
    channel: wordsOf(referral?.selectedChannel) ?? find('selectedChannel', wordsOf),
  };
}
