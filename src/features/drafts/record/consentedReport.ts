// A consent is valid only for the report as the person read it. If the report changes afterwards, the person is asked
// again before it is sent.
import { crypto } from '~/phone/crypto';
import type { ReportDraft } from './draftRecord';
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

export function fingerprintReport(draft: ReportDraft): string {
  // An emptied field counts like a missing one.
  const said: unknown[] = SAID.map((field) => (isEmpty(draft[field]) ? null : draft[field]));
  // Left out where it is missing: what older reports agreed to stays agreed to.
  if (draft.answered?.length) said.push(draft.answered);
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

const sortKeys = (_key: string, value: unknown) =>
  value && typeof value === 'object' && !Array.isArray(value)
    ? Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1)))
    : value;

/** Also false while the report is edited again. Reports of older versions have no fingerprint. */
export function isCoveredByConsent(draft: ReportDraft): boolean {
  const { consentedReport } = draft;
  return isFinalReportDraftState(draft) && (!consentedReport || consentedReport === fingerprintReport(draft));
}
