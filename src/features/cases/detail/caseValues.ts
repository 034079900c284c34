// The values on a case's cards. What the person wrote on this phone comes first: KoraLune may have been given less of it.

import type { EvidenceMediaFile, ReferralSelection, ReportDraft } from '~/features/drafts/record/draftRecord';
import { reportFacts } from '~/features/drafts/record/reportFacts';
import { CASE_TEXTS, PATHWAY_LABELS } from '~/i18n/casesCopy';
import { INCIDENT_PATTERN_COPY } from '~/i18n/reportCopy';
import { hasWords, labelPathway } from '../caseFormats';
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
  /** The words are those of the report on this phone, beside a case that KoraLune has. */
  isOwnReport: boolean;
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
  const own = (source.localDraftFallbackAllowed && draft ? reportFacts(draft) : null) as Fields | null;

  /** The value from the draft, or else from the summary. A map record has neither. */
  function find<Value>(field: string, read: (value: unknown) => Value | null): Value | null {
    return isMap ? null : (read(own?.[field]) ?? read(summary[field]));
  }

  const place = fieldsOf(own?.location) ?? source.summaryLocation;
  const time = fieldsOf(own?.datetime) ?? source.summaryDatetime;
  const accuracy = wordsOf(time?.accuracy);
  const shownAccuracy = accuracy === 'exact' ? null : accuracy;
  const when = [time?.date, time?.time].filter(hasWords).join(' • ');
  const patterns = [own?.patterns, summary.patterns].find(Array.isArray);
  const referral = find('referralSelection', fieldsOf) as ReferralSelection | null;
  const answers = Object.entries(find('followUpAnswers', fieldsOf) ?? {});

  return {
    source,
    mediaCount: source.mediaCount,
    localMediaFiles: source.localMediaFiles,
    isOwnReport: own !== null && own.id !== record.id,
    title: isMap ? null : (wordsOf(own?.incidentDescription) ?? wordsOf(titleWordsOf(summary))),
    pathway: labelPathway(summary.pathway ?? record.pathway, PATHWAY_LABELS.detail),
    captured: when ? `${when}${shownAccuracy ? ` (${shownAccuracy})` : ''}` : CASE_TEXTS.noTime,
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
