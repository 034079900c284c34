// An agreement holds for the report as it was read. Whoever changes the report afterwards is asked again before it is sent.
import { crypto } from '../../phone/crypto';
import type { ReportDraft } from './draftRecord';
import { isFinalReportDraftState } from './wizardSteps';

/** What a person says in a report, and how it goes its way. What comes of sending it is left out. */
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
  // A field that was emptied says as much as one that was never there.
  const said = SAID.map((field) => (isEmpty(draft[field]) ? null : draft[field]));
  const files = (draft.mediaFiles ?? []).map(({ id, uri, fileName, description, transcript }) => [
    id,
    uri,
    fileName,
    description ?? null,
    transcript ?? null,
  ]);
  return crypto.sha256(JSON.stringify([said, files], sortKeys));
}

const isEmpty = (value: unknown) => !value || (typeof value === 'object' && Object.keys(value).length === 0);

const sortKeys = (_key: string, value: unknown) =>
  value && typeof value === 'object' && !Array.isArray(value)
    ? Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1)))
    : value;

/** Also false while the report is being edited again. Reports of older versions hold no fingerprint. */
export function isCoveredByConsent(draft: ReportDraft): boolean {
  const { consentedReport } = draft;
  return isFinalReportDraftState(draft) && (!consentedReport || consentedReport === fingerprintReport(draft));
}
