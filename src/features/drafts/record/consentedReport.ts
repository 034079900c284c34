// A consent is valid only for the report as the person read it. If the report changes afterwards, the person is asked
// again before it is sent.
import { crypto } from '~/phone/crypto';
import type { ReportDraft } from './draftRecord';
import type { DraftPatch } from './mergeDraft';
import { reportFacts } from './reportFacts';
import { isFinalReportDraftState } from './wizardSteps';

/**
 * The fields that a consent covers: the person's answers and how the report is sent. Results of sending are not
 * included.
 */
const SAID = [
  'patterns',
  'incidentDescription',
  'impactSummary',
  'impactLevel',
  'witnesses',
  'witnessDetails',
  'immediateHelp',
  'followUpAnswers',
  'location',
  'datetime',
  'duration',
  'isOngoing',
  'textEvidence',
  'privacySettings',
  'selectedProvider',
  'selectedChannel',
  'includeBrief',
  'referralSelection',
  'escalationData',
  'selectedTags',
  'acceptedSuggestions',
  'customTags',
] as const satisfies readonly (keyof ReportDraft)[];

/**
 * The other fields from when these lists were made. They never join: reports that wait would be held back until their people
 * agree again.
 */
type LeftOut =
  | 'id'
  | 'createdAt'
  | 'updatedAt'
  | 'lastAutoSave'
  | 'status'
  | 'currentStep'
  | 'completedSteps'
  | 'autoSaveEnabled'
  | 'addingFiles'
  | 'compiledParts'
  | 'unsavedStatement'
  | 'unsavedCompiledParts'
  | 'selectedPathway'
  | 'pathwayConsent'
  | 'consentedReport'
  | 'anonymousAggregateConsent'
  | 'fallbackNumber'
  | 'unsavedEscalation'
  | 'partnerSharing'
  | 'caseId'
  | 'casePathway'
  | 'earlierCases'
  | 'unansweredConsentId'
  | 'caseSubmissionError';
/** These count in their own way. */
type CountedBelow = 'answered' | 'mediaFiles';
type AddedField = Exclude<keyof ReportDraft, (typeof SAID)[number] | LeftOut | CountedBelow>;

/** What each field holds that was added since: an answer of the person, which the consent covers too, or a note of the app. */
export const ADDED_FIELDS: { [Field in AddedField]: 'answer' | 'note' } = {};

export function fingerprintReport(draft: ReportDraft): string {
  // An emptied field counts like a missing one.
  const said: unknown[] = SAID.map((field) => (isEmpty(draft[field]) ? null : draft[field]));
  // Left out where it is missing: what older reports agreed to stays agreed to.
  if (draft.answered?.length) said.push(draft.answered);
  const added = Object.entries<'answer' | 'note'>(ADDED_FIELDS).flatMap(([field, kind]) => {
    const value = draft[field as keyof ReportDraft];
    return kind === 'answer' && isGiven(value) ? [[field, value]] : [];
  });
  if (added.length > 0) said.push(Object.fromEntries(added));
  const files = (draft.mediaFiles ?? []).map(({ id, uri, fileName, description, transcript }) => [
    id,
    uri,
    fileName,
    description ?? null,
    transcript ?? null,
  ]);
  return crypto.sha256(JSON.stringify([said, files], sortKeys));
}

/** The report as it is, but its person is asked again before it is sent. */
export function withoutValidConsent(draft: ReportDraft): ReportDraft {
  return { ...draft, consentedReport: 'none' };
}

const isEmpty = (value: unknown) => !value || (typeof value === 'object' && Object.keys(value).length === 0);

/** A "No" is an answer too, and so is a time. */
const isGiven = (value: unknown) => value === false || value === 0 || value instanceof Date || !isEmpty(value);

const sortKeys = (_key: string, value: unknown) =>
  value && typeof value === 'object' && !Array.isArray(value)
    ? Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1)))
    : value;

/** Also false while the report is edited again. Reports of older versions have no fingerprint. */
export function isCoveredByConsent(draft: ReportDraft): boolean {
  const { consentedReport, selectedPathway, pathwayConsent } = draft;
  // "Save privately" counts from the tap. What was agreed to before may seem final after a failed try.
  if (selectedPathway === 'save-private' && pathwayConsent && pathwayConsent.pathway !== selectedPathway) return false;
  return isFinalReportDraftState(draft) && (!consentedReport || consentedReport === fingerprintReport(draft));
}

/**
 * True if the change leaves the report as its person agreed to it. Steps store what they begin with, too, such as a time that nobody
 * chose: that says nothing.
 */
export function staysAgreedTo(draft: ReportDraft, change: DraftPatch = {}): boolean {
  const { consentedReport, selectedPathway, pathwayConsent } = draft;
  const isAgreedTo = pathwayConsent?.pathway === selectedPathway && !pathwayConsent?.withdrawnAt;
  if (!isAgreedTo || !isFinalReportDraftState(draft) || consentedReport !== fingerprintReport(draft)) return false;
  const saidIn = (report: ReportDraft) => fingerprintReport({ ...reportFacts(report), answered: undefined });
  return saidIn({ ...draft, ...change }) === saidIn(draft);
}
