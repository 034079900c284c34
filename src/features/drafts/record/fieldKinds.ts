// What kind of value each field of a report holds. A restored backup, or a version with a fault, may bring another kind: one
// odd field must not keep its person from the report, or from the whole list.
import type { ReportDraft } from './draftRecord';

type Fields = Readonly<Record<string, unknown>>;

const isRecord = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value);
const isText = (value: unknown) => typeof value === 'string';
const only = (isKind: (value: unknown) => boolean) => (value: unknown) => (isKind(value) ? value : undefined);
const each = (isKind: (value: unknown) => boolean) => (value: unknown) =>
  Array.isArray(value) ? value.filter(isKind) : undefined;

const text = only(isText);
const yesOrNo = only((value) => typeof value === 'boolean');
const record = only(isRecord);
const texts = each(isText);
const records = each(isRecord);
const compiledParts = each((part) => isRecord(part) && isText((part as Fields).text));
/** Checked where it is read. */
const time = (value: unknown) => value;

const READ: { [Field in keyof Required<ReportDraft>]: (value: unknown) => unknown } = {
  id: text,
  createdAt: time,
  updatedAt: time,
  lastAutoSave: time,
  status: text,
  currentStep: text,
  completedSteps: texts,
  autoSaveEnabled: yesOrNo,
  patterns: texts,
  incidentDescription: text,
  impactSummary: text,
  impactLevel: text,
  witnesses: yesOrNo,
  witnessDetails: text,
  immediateHelp: yesOrNo,
  followUpAnswers: record,
  location: record,
  datetime: record,
  answered: texts,
  duration: text,
  isOngoing: yesOrNo,
  mediaFiles: only(Array.isArray),
  addingFiles: record,
  textEvidence: text,
  compiledParts,
  unsavedStatement: text,
  unsavedCompiledParts: compiledParts,
  privacySettings: record,
  selectedPathway: text,
  pathwayConsent: record,
  consentedReport: text,
  anonymousAggregateConsent: record,
  selectedProvider: text,
  selectedChannel: text,
  includeBrief: yesOrNo,
  referralSelection: record,
  fallbackNumber: text,
  escalationData: record,
  unsavedEscalation: text,
  partnerSharing: record,
  selectedTags: texts,
  acceptedSuggestions: texts,
  customTags: texts,
  caseId: text,
  casePathway: text,
  earlierCases: records,
  unansweredConsentId: text,
  caseSubmissionError: text,
};

/** Leaves out what is of another kind. Fields of other versions stay as they are. */
export function withoutOddFields<Stored extends object>(stored: Stored): Stored {
  const read = Object.entries(stored as Fields).flatMap(([field, value]) => {
    if (!Object.hasOwn(READ, field)) return [[field, value]];
    const fitting = READ[field as keyof ReportDraft](value);
    return fitting === undefined ? [] : [[field, fitting]];
  });
  return Object.fromEntries(read);
}
