// The values on a case's cards: what KoraLune received, then what only the report on this phone tells.

import type { EvidenceMediaFile, ReferralSelection, ReportDraft } from '~/features/drafts/record/draftRecord';
import { ownWordsOf } from '~/features/drafts/record/ownWords';
import { GENERAL_AREA, reportFacts } from '~/features/drafts/record/reportFacts';
import {
  answerWords,
  distinctWords,
  type ReportWordKind,
  tagWords,
  wordFor,
} from '~/features/drafts/record/reportWords';
import { getPartnerDisplayName } from '~/features/support/partners/partnerTimeline';
import { CASE_TEXTS, CASE_REPORT_COPY as COPY, PATHWAY_LABELS } from '~/i18n/casesCopy';
import { PACKET_COPY } from '~/i18n/packetCopy';
import { caseReference, describePlace, hasWords, labelPathway } from '../caseFormats';
import type { CaseAttachment, CaseRecord } from '../caseRecords';
import {
  buildCaseDetailSource,
  type CaseDetailSource,
  normalizeCaseSummaryPayload,
  titleWordsOf,
} from '../readCaseSummary';

type Fields = Readonly<Record<string, unknown>>;
type Draft = ReportDraft | null;

export type CaseValues = {
  source: CaseDetailSource;
  /** KoraLune has the case, but not these words: they are those of the report on this phone. */
  isOwnReport: boolean;
  mediaCount: number;
  localMediaFiles: EvidenceMediaFile[];
  title: string | null;
  pathway: string;
  captured: string;
  locationText: string;
  reference: string | null;
  /** For the summary card; the report card has its own. */
  labels: string[];
  description: string | null;
  impactSummary: string | null;
  impactLevel: string | null;
  tags: string[];
  /** What else is known of the place. */
  placeNotes: string[];
  accuracy: string | null;
  duration: string | null;
  isOngoing: boolean | null;
  /** It lasted for a time that the person chose, and wasn't said to happen again. */
  isSingle: boolean;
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
/** Records of older versions say "no" to what nobody was asked. */
const yesOf = (value: unknown) => (value === true ? value : null);
const textsOf = (value: unknown): string[] => (Array.isArray(value) ? value.filter(hasWords) : []);

/** A report on this phone stores codes, a case that was sent their words. */
const inWords = (kind: ReportWordKind, value: string | null) => value && wordFor(kind, value);

export function readCaseValues(record: CaseRecord, attachments: readonly CaseAttachment[], draft: Draft): CaseValues {
  const summary = normalizeCaseSummaryPayload(record.summary);
  // A report for the safety map that lies only on this phone was sent to nobody: it shows the usual details.
  const isOnPhone = record.id === draft?.id;
  const source = buildCaseDetailSource({
    casePathway: isOnPhone ? null : record.pathway,
    summary: isOnPhone ? { ...summary, pathway: '' } : summary,
    localDraft: draft,
    attachments,
  });
  const isMap = source.isAnonymousMapRecord;
  const signal = source.anonymousMapSignal;
  const own = (source.localDraftFallbackAllowed && draft ? reportFacts(draft) : null) as Fields | null;

  /** The value from the summary, or else from the draft. A map record has neither. */
  function find<Value>(field: keyof ReportDraft, read: (value: unknown) => Value | null): Value | null {
    return isMap ? null : (read(summary[field]) ?? read(own?.[field]));
  }

  const place = source.summaryLocation ?? fieldsOf(own?.location);
  const time = source.summaryDatetime ?? fieldsOf(own?.datetime);
  const accuracy = wordsOf(time?.accuracy);
  const shownAccuracy = accuracy === 'exact' ? null : inWords('accuracy', accuracy);
  const when = [time?.date, time?.time].filter(hasWords).join(' • ');
  const patterns = [summary.patterns, own?.patterns].find(Array.isArray);
  const referral = find('referralSelection', fieldsOf) as ReferralSelection | null;
  const type = wordsOf(place?.type);
  const placeType = type === GENERAL_AREA.type ? null : inWords('place', type);
  const [, ...otherWords] = distinctWords([place?.description, place?.address].filter(hasWords));
  const locationText = describePlace(place);

  const seen = find('witnessDetails', wordsOf);
  // Without a statement of its own, a sent report repeats there what happened.
  const written = find('textEvidence', wordsOf);
  const isRepeated = written === wordsOf(summary.incidentDescription);

  const answers = (find('followUpAnswers', fieldsOf) ?? {}) as Record<string, string>;
  const duration = find('duration', wordsOf);
  const isOngoing = isMap ? yesOf(signal?.isOngoing) : find('isOngoing', yesOf);
  const isAgain = isOngoing || String(answers.coreContext).includes('repeated_pattern');

  // Names in a person's own tags are left out of what is sent.
  const ownTags = own?.id === record.id ? own : { ...own, customTags: undefined };
  const tagWord = (tag: string) => wordFor('tag', tag);
  const categories = source.anonymousMapCategories.map(tagWord);

  return {
    source,
    mediaCount: source.mediaCount,
    localMediaFiles: source.localMediaFiles,
    isOwnReport: own !== null && own.id !== record.id && !hasWords(summary.incidentDescription),
    title: isMap ? null : wordsOf(titleWordsOf(summary)),
    pathway: labelPathway(summary.pathway ?? record.pathway, PATHWAY_LABELS.detail),
    captured: when ? `${when}${shownAccuracy ? ` (${shownAccuracy})` : ''}` : CASE_TEXTS.noTime,
    locationText,
    reference: record.id === record.draftId ? null : caseReference(record.id),
    labels: isMap ? categories : distinctWords([...textsOf(summary.tags).map(tagWord), ...tagWords(ownTags)]),
    description: find('incidentDescription', wordsOf),
    impactSummary: find('impactSummary', wordsOf),
    impactLevel: inWords('impact', find('impactLevel', wordsOf)),
    tags: isMap ? categories : distinctWords(textsOf(patterns).map((pattern) => wordFor('pattern', pattern))),
    placeNotes: [
      ...otherWords,
      ...(placeType && placeType !== locationText ? [COPY.context(placeType)] : []),
      ...coordinatesNote(place?.coordinates),
    ],
    accuracy: shownAccuracy,
    duration: inWords('duration', isMap ? (signal?.duration ?? null) : duration),
    isOngoing,
    isSingle: duration !== null && duration !== 'unsure' && duration !== 'ongoing' && !isAgain,
    // What was sent tells of witnesses in words alone.
    witnesses: find('witnesses', yesOf) ?? (seen ? true : null),
    witnessDetails: seen === PACKET_COPY.witnesses ? null : seen,
    statement: wordsOf(
      ownWordsOf({
        textEvidence: (!isRepeated && written) || undefined,
        incidentDescription: find('incidentDescription', wordsOf) ?? undefined,
        compiledParts: draft?.compiledParts,
      }),
    ),
    answers: answerWords({ followUpAnswers: answers }),
    immediateHelp: find('immediateHelp', yesOf),
    referral,
    // Without the listing only the id is known, which says nothing to anybody.
    providerName: wordsOf(referral?.providerName) ?? getPartnerDisplayName(find('selectedProvider', wordsOf)),
    channel: inWords('channel', wordsOf(referral?.selectedChannel) ?? find('selectedChannel', wordsOf)),
  };
}

function coordinatesNote(coordinates: unknown): string[] {
  const { latitude, longitude } = fieldsOf(coordinates) ?? {};
  if (typeof latitude !== 'number' || typeof longitude !== 'number') return [];
  return [COPY.coordinates(`${latitude.toFixed(4)}, ${longitude.toFixed(4)}`)];
}
