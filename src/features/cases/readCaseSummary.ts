// The report's summary inside a case. The server keeps it as it was sent; records of this phone already have the form
// that screens read, and are used unchanged.

import { z } from 'zod';
import type { EvidenceMediaFile, ReportDraft } from '~/features/drafts/record/draftRecord';
import { hasFileArrived } from '~/features/drafts/record/hasFileArrived';
import { CASE_STATUS_LABELS, CASE_TEXTS } from '~/i18n/casesCopy';
import { PACKET_COPY, PACKET_WITHOUT_DETAILS_COPY } from '~/i18n/packetCopy';
import { LOCATION_TYPE_COPY } from '~/i18n/reportCopy';
import type { CaseAttachment } from './caseRecords';

type Fields = Readonly<Record<string, unknown>>;
type Place = {
  description?: string;
  address?: string;
  type?: string;
  coordinates?: { latitude?: unknown; longitude?: unknown };
};
/**
 * `readMoment` fills this from a packet's text. Time that can't be parsed is kept whole in `date`,
 * so `date` need not be a calendar day.
 */
type When = { date?: string | undefined; time?: string; accuracy?: string | undefined };

/** Any of it may be missing, and records of other forms may hold more. */
export type NormalizedCaseSummary = {
  pathway?: string;
  selectedProvider?: string | null;
  selectedChannel?: string | null;
  supportBriefIncluded?: boolean;
  incidentDescription?: string;
  textEvidence?: string;
  location?: Place;
  datetime?: When;
  tags?: string[];
  patterns?: string[];
  impactSummary?: string | null;
  witnessDetails?: string | null;
  isOngoing?: boolean | null;
  mediaCount?: number;
} & { readonly [field: string]: unknown };

/**
 * `location` and `datetime` are checked to be objects and no further, so their inner fields are
 * still as stored.
 */
export type AnonymousMapSignal = {
  location: Place | null;
  locationPrecision: string | null;
  datetime: When | null;
  duration: string | null;
  isOngoing: boolean | null;
  categories: unknown[];
};

/**
 * What `buildCaseDetailSource` worked out from the summary, the draft on this phone and the
 * attachments. For a map record the draft's files are left out and the count is 0.
 */
export type CaseDetailSource = {
  isAnonymousMapRecord: boolean;
  /** Whether the report on this phone may add what the summary lacks. */
  localDraftFallbackAllowed: boolean;
  anonymousMapSignal: AnonymousMapSignal | null;
  anonymousMapCategories: string[];
  summaryLocation: Place | null;
  summaryDatetime: When | null;
  mediaCount: number;
  localMediaFiles: EvidenceMediaFile[];
  showAttachmentSyncNotice: boolean;
  /** A request for help takes no files along. KoraLune has them only if the report was escalated, too. */
  hasFilesNeverSent: boolean;
};

/** The only partner packet that this build can read. */
const READABLE_PARTNER_PACKET = 'partner-follow-up.ke-coast-dorva.v3';

/**
 * `typeof` also says "object" for null and for arrays, so both are ruled out here before any field
 * is read.
 */
const isFields = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
const fieldsOf = (value: unknown): Fields | null => (isFields(value) ? value : null);
const textOf = (value: unknown): string | null => (typeof value === 'string' ? value : null);
const booleanOf = (value: unknown): boolean | null => (typeof value === 'boolean' ? value : null);
/**
 * Drops entries that are not strings instead of refusing the list: `['a', 3, 'b']` gives `['a',
 * 'b']`, and anything that is no array gives an empty one.
 */
const textsOf = (value: unknown): string[] =>
  Array.isArray(value) ? value.filter((item): item is string => typeof item === 'string') : [];

/**
 * Sorts the payload by its form: without schema version 1.0 and a workflow object it is treated as
 * a record in the screens' own form; otherwise the workflow is translated. It doesn't throw on an
 * unknown shape, but returns an empty summary, so callers must expect each field to be absent.
 */
export function normalizeCaseSummaryPayload(summary: unknown): NormalizedCaseSummary {
  const stored = fieldsOf(summary);
  if (!stored) return {};
  const workflow = stored.schemaVersion === '1.0' ? fieldsOf(stored.workflow) : null;
  if (!workflow) return withoutOddFields(stored);

  const isReferral = workflow.workflowType === 'referral';
  const partnerPacket = isReferral ? readPartnerPacket(workflow) : null;
  const brief = fieldsOf(workflow.supportBrief);
  // The brief is the fallback for a referral whose partner packet is absent or has another consent
  // version. With a readable packet the code goes on, and the brief adds just its `included` flag.
  if (isReferral && brief && !partnerPacket) return readSupportBrief(workflow, brief);
  const submission = workflow.workflowType === 'submitted-case' ? fieldsOf(workflow.submission) : null;
  const packet = partnerPacket ?? fieldsOf(submission?.packet);
  const content = fieldsOf(packet?.content);
  // Reached with nothing to read by a referral that has neither brief nor readable packet, by an
  // unknown workflow type, and by a packet without content.
  if (!packet || !content) return {};
  return {
    pathway: partnerPacket ? 'referral' : 'escalate',
    ...(partnerPacket && { ...readContact(workflow), supportBriefIncluded: brief?.included === true }),
    ...readContent(content),
    mediaCount: Array.isArray(packet.evidenceManifest) ? packet.evidenceManifest.length : 0,
  };
}

const text = z.string().nullish();
/**
 * Lists the fields whose kind is checked. The object is loose, so other fields pass unchecked, and
 * `nullish` accepts null as well as a missing value.
 */
const ownFields = z.looseObject({
  pathway: text,
  selectedProvider: text,
  selectedChannel: text,
  incidentDescription: text,
  textEvidence: text,
  impactSummary: text,
  witnessDetails: text,
  mediaCount: z.number().nullish(),
});

/** One field of a wrong kind must not close the whole list. */
function withoutOddFields(stored: Fields): NormalizedCaseSummary {
  // The first step of an issue's path is the name of the top-level field. With `mediaCount: '3'`
  // this gives `['mediaCount']`, and that field alone is dropped below. If parsing succeeds there
  // is no error, and `odd` is undefined.
  const odd = ownFields.safeParse(stored).error?.issues.map(({ path }) => path[0]);
  if (!odd) return stored as NormalizedCaseSummary;
  return Object.fromEntries(Object.entries(stored).filter(([field]) => !odd.includes(field)));
}

/**
 * The version has to match exactly. On null the caller falls back to the support brief, so a
 * packet of another version is not read with the wrong expectations.
 */
function readPartnerPacket(workflow: Fields): Fields | null {
  const partnerPacket = fieldsOf(workflow.partnerPacket);
  return partnerPacket?.consentVersion === READABLE_PARTNER_PACKET ? fieldsOf(partnerPacket.packet) : null;
}

const readContact = (workflow: Fields) => ({
  selectedProvider: textOf(workflow.providerId),
  selectedChannel: textOf(workflow.channel),
});

function readSupportBrief(workflow: Fields, brief: Fields): NormalizedCaseSummary {
  const timeContext = fieldsOf(brief.timeContext);
  const date = textOf(timeContext?.date);
  const type = textOf(brief.locationType);
  return {
    pathway: 'referral',
    ...readContact(workflow),
    supportBriefIncluded: brief.included === true,
    tags: textsOf(brief.incidentCategories),
    ...(date !== null && { datetime: { date, time: '', accuracy: textOf(timeContext?.accuracy) ?? undefined } }),
    ...(type && { location: { type } }),
    isOngoing: booleanOf(brief.isOngoing),
    mediaCount: 0,
  };
}

/** "Kencom | stage_or_stop": the packet names the kind of place by its code. */
function readPlace(location: unknown): string | null {
  const text = textOf(location);
  // "Kencom | general_area" becomes just "Kencom", as that code adds nothing for a reader. Text
  // that is no string gives no parts.
  const parts = text?.split(' | ').filter((part) => part !== 'general_area') ?? [];
  // `hasOwn` keeps a place called "constructor" from matching something inherited from the object
  // prototype. Parts without a label stay as written.
  const read = (part: string) =>
    Object.hasOwn(LOCATION_TYPE_COPY, part) ? LOCATION_TYPE_COPY[part as keyof typeof LOCATION_TYPE_COPY] : part;
  // The join is empty if there were no parts or all were dropped. Then the original value is
  // returned, which is null when no text was stored.
  return parts.map(read).join(' | ') || text;
}

/** A packet fills its empty fields with these. */
const NOTHING_TOLD: readonly unknown[] = [PACKET_COPY.noDescription, PACKET_COPY.noStatement, PACKET_COPY.notProvided];

/** "2026-03-05 18:05 (approximate)"; what is written otherwise stays as it is. */
function readMoment(timeRange: string): When {
  // Each piece of the pattern is optional. "2026-03-05" gives a date and an empty time, "18:05" a
  // time without a date. Without a match the empty array leaves date and accuracy undefined.
  const [, date, time = '', accuracy] = /^(\d{4}-\d\d-\d\d)? ?(\d\d:\d\d)?(?: \((.+)\))?$/.exec(timeRange) ?? [];
  // "last March" matches nothing, so it comes back as `{ date: 'last March' }` and is still shown.
  return date || time ? { date, time, accuracy } : { date: timeRange };
}

function readContent(packed: Fields): NormalizedCaseSummary {
  // Fillers must go before anything is read, or a screen would take them for the person's own
  // words. They are compared as whole values, so a description that merely contains such a phrase
  // is kept.
  const content = Object.fromEntries(Object.entries(packed).filter(([, value]) => !NOTHING_TOLD.includes(value)));
  const incidentDescription = textOf(content.incidentDescription);
  const textEvidence = textOf(content.statement);
  const description = readPlace(content.location);
  const timeRange = textOf(content.timeRange);
  return {
    ...(timeRange && { datetime: readMoment(timeRange) }),
    ...(incidentDescription !== null && { incidentDescription }),
    ...(textEvidence !== null && { textEvidence }),
    ...(description !== null && { location: { description } }),
    tags: textsOf(content.tags),
    patterns: textsOf(content.patterns),
    impactSummary: textOf(content.impactSummary),
    witnessDetails: textOf(content.witnessDetails),
  };
}

/** What names the case for the person. That no details were shared is no name. */
export function titleWordsOf({ incidentDescription }: NormalizedCaseSummary): string | undefined {
  return incidentDescription === PACKET_WITHOUT_DETAILS_COPY.noDetails ? undefined : incidentDescription;
}

/**
 * Returns null if the summary has no signal object. Inside a signal, a field of the wrong kind
 * becomes null, and `categories` an empty list.
 */
export function getAnonymousMapSignal(summary: NormalizedCaseSummary | null | undefined): AnonymousMapSignal | null {
  const signal = fieldsOf(summary?.anonymousMapSignal);
  return (
    signal && {
      location: fieldsOf(signal.location),
      locationPrecision: textOf(signal.locationPrecision),
      datetime: fieldsOf(signal.datetime),
      duration: textOf(signal.duration),
      isOngoing: booleanOf(signal.isOngoing),
      categories: Array.isArray(signal.categories) ? signal.categories : [],
    }
  );
}

/**
 * Either source is enough, so a case is still recognised when its record or its summary lacks the
 * pathway.
 */
export function isAnonymousMapCaseRecord(
  casePathway: string | null | undefined,
  summary: NormalizedCaseSummary | null | undefined,
): boolean {
  return casePathway === 'anonymous-map' || summary?.pathway === 'anonymous-map';
}

export function getAnonymousMapCategoryLabels(summary: NormalizedCaseSummary | null | undefined): string[] {
  const categories = textsOf(getAnonymousMapSignal(summary)?.categories);
  // Blank entries go and repeats are merged in order of first appearance: `['x', ' ', 'x']` gives
  // `['x']`. Trimming is just for the test; the labels themselves keep their spaces.
  return [...new Set(categories.filter((category) => category.trim() !== ''))];
}

export function buildCaseDetailSource({
  casePathway,
  summary,
  localDraft,
  attachments,
}: {
  casePathway: string | null | undefined;
  summary: NormalizedCaseSummary;
  localDraft: ReportDraft | null;
  attachments: readonly CaseAttachment[];
}): CaseDetailSource {
  const isAnonymousMapRecord = isAnonymousMapCaseRecord(casePathway, summary);
  const localMediaFiles = isAnonymousMapRecord ? [] : (localDraft?.mediaFiles ?? []);
  const counted = typeof summary.mediaCount === 'number' ? summary.mediaCount : undefined;
  // A count in the summary wins even if it is 0, because of `??`. Without one, the attachments are
  // counted, and `||` moves on to the local files if there are none: no count, no attachments and
  // two local files give 2.
  const mediaCount = isAnonymousMapRecord ? 0 : (counted ?? (attachments.length || localMediaFiles.length));
  const anonymousMapSignal = getAnonymousMapSignal(summary);
  // The summary's pathway goes first; the case's own is asked only if the summary has none.
  const isForHelp = (summary.pathway ?? casePathway) === 'referral';
  // Local files can tell one by one whether they arrived, so a single missing one is enough.
  // Without local files the count has to do.
  const lacksFiles = localMediaFiles.length > 0 ? !localMediaFiles.every(hasFileArrived) : mediaCount > 0;
  return {
    isAnonymousMapRecord,
    localDraftFallbackAllowed: !isAnonymousMapRecord,
    anonymousMapSignal,
    anonymousMapCategories: getAnonymousMapCategoryLabels(summary),
    summaryLocation: isAnonymousMapRecord ? (anonymousMapSignal?.location ?? null) : fieldsOf(summary.location),
    summaryDatetime: isAnonymousMapRecord ? (anonymousMapSignal?.datetime ?? null) : fieldsOf(summary.datetime),
    mediaCount,
    localMediaFiles,
    showAttachmentSyncNotice: !isAnonymousMapRecord && attachments.length === 0 && mediaCount > 0,
    hasFilesNeverSent: isForHelp && attachments.length === 0 && lacksFiles,
  };
}

export function getStatusLabel(status: string | null | undefined): string {
  if (!status) return CASE_TEXTS.statusUnknown;
  // A status without a label is made readable: "on_hold" would become "on hold". `hasOwn` ignores
  // inherited names here too.
  return (Object.hasOwn(CASE_STATUS_LABELS, status) && CASE_STATUS_LABELS[status]) || status.replace(/[_-]/g, ' ');
}

export function describeStatusChange(payload: unknown, caseStatus: string | null | undefined) {
  // The status in the event comes before the case's present one, so an older entry keeps the
  // status it was about. A `new_status` that is no string falls back to the case's.
  const label = getStatusLabel(textOf(fieldsOf(payload)?.new_status) ?? caseStatus);
  return { label, body: CASE_TEXTS.statusChanged(label) };
}
