// Turns a report of this phone into a case, so that one screen can show both.
import type { SyncStatus } from '~/core/onlineStatus';
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { reportFacts } from '~/features/drafts/record/reportFacts';
import { DRAFT_TIMELINE_COPY, PATHWAY_LABELS } from '~/i18n/casesCopy';
import { withPartnerName } from '~/i18n/partnerCopy';
import { labelPathway } from './caseFormats';
import type { CaseRecord } from './caseRecords';
import { getCasePresentation, getQueueItemsForDraft } from './state/caseDisplayState';
import { presentReport } from './state/presentReport';
import { getReportState, isBehindAnother, type SendingView } from './state/reportState';
import type { SyncQueueItem } from './syncQueueItem';

/**
 * `as const` keeps the names as literals, from which `SummaryField` is made, and `satisfies`
 * rejects a name that `ReportDraft` does not have. A name added here reaches both the summary type
 * and the summary itself.
 */
const SUMMARY_FIELDS = [
  'incidentDescription',
  'location',
  'datetime',
  'witnesses',
  'witnessDetails',
  'impactLevel',
  'impactSummary',
  'isOngoing',
  'immediateHelp',
  'followUpAnswers',
  'duration',
  'textEvidence',
  'privacySettings',
  'escalationData',
  'selectedProvider',
  'selectedChannel',
  'fallbackNumber',
  'includeBrief',
  'referralSelection',
] as const satisfies (keyof ReportDraft)[];
type SummaryField = (typeof SUMMARY_FIELDS)[number];

export type LocalCaseSummary = { [Field in SummaryField]: NonNullable<ReportDraft[Field]> | null } & {
  pathway: string | null;
  tags: string[];
  patterns: string[];
  mediaCount: number;
  supportBriefIncluded: boolean | null;
  createdAt: string;
  updatedAt: string;
};

/**
 * Text that does not parse, such as 'abc', gives the fallback, as do null and undefined. A number
 * counts as milliseconds since 1970.
 */
function toDate(value: unknown, fallback: Date): Date {
  if (value instanceof Date) return value;
  const date = typeof value === 'string' || typeof value === 'number' ? new Date(value) : fallback;
  return Number.isNaN(date.getTime()) ? fallback : date;
}

/** A report without times counts as the oldest. */
export function draftTimes(draft: ReportDraft): { createdAt: Date; updatedAt: Date } {
  // Without `createdAt` this is the start of 1970 in UTC. A missing `updatedAt` takes over
  // `createdAt`, so a report with only a creation time counts as last changed then.
  const createdAt = toDate(draft.createdAt, new Date(0));
  return { createdAt, updatedAt: toDate(draft.updatedAt, createdAt) };
}

export function buildCaseSummaryFromDraft(draft: ReportDraft): LocalCaseSummary {
  const { createdAt, updatedAt } = draftTimes(draft);
  const told = reportFacts(draft);
  // `??` replaces only null and undefined, so an answer of false or 0 is kept and not taken for a
  // missing one.
  const fields = Object.fromEntries(SUMMARY_FIELDS.map((field) => [field, told[field] ?? null]));
  return {
    ...(fields as Pick<LocalCaseSummary, SummaryField>),
    pathway: draft.selectedPathway ?? null,
    tags: [...(draft.selectedTags ?? []), ...(draft.acceptedSuggestions ?? [])],
    patterns: draft.patterns ?? [],
    mediaCount: draft.mediaFiles?.length ?? 0,
    supportBriefIncluded: draft.referralSelection?.includeBrief ?? draft.includeBrief ?? null,
    createdAt: createdAt.toISOString(),
    updatedAt: updatedAt.toISOString(),
  };
}

/**
 * Any status but 'closed' becomes 'submitted', even that of a draft, so the record alone does not
 * tell whether the report was sent. The times stand in it twice: as `Date` on the record and as
 * ISO text in its summary.
 */
export function buildLocalCaseRecordFromDraft(draft: ReportDraft): CaseRecord {
  return {
    id: draft.id,
    draftId: draft.id,
    pathway: draft.selectedPathway,
    status: draft.status === 'closed' ? 'closed' : 'submitted',
    summary: buildCaseSummaryFromDraft(draft),
    ...draftTimes(draft),
  };
}

export type DraftTimelineItem = {
  id: string;
  type: string;
  title: string;
  body: string;
  at: Date;
  chips: string[];
  isKeyEvent?: boolean;
};

/** Newest first. */
export function buildDraftTimelineItems(
  draft: ReportDraft,
  queue: readonly SyncQueueItem[] = [],
  syncStatus: SyncStatus = 'idle',
  sending: SendingView = { items: queue, sendingDraftId: null },
): DraftTimelineItem[] {
  const { state, shortLabel, description, nextActionLabel } = presentReport(draft, sending, syncStatus);
  // `presentReport` supplies the words and the shown state, this the reasons behind them: `why`
  // the report is held back and whether it has `arrived`. Both get the same `sending`, so that
  // they judge the same queue.
  const became = getReportState(draft, sending);
  const { createdAt, updatedAt } = draftTimes(draft);
  const copy = DRAFT_TIMELINE_COPY;
  const isDraft = state === 'draft';
  const failed = getCasePresentation('failed_sync');
  const items: DraftTimelineItem[] = [
    {
      id: 'draft-created',
      type: 'created',
      title: isDraft ? copy.draftCreated : copy.caseCreated,
      body: isDraft ? copy.draftCreatedBody : copy.caseCreatedBody,
      at: createdAt,
      chips: [shortLabel, labelPathway(draft.selectedPathway, PATHWAY_LABELS.list)],
      isKeyEvent: true,
    },
  ];
  // Files marked as missing do not count: 3 files with 1 missing give 2, and at 0 the entry is
  // left out. `mediaCount` in the summary counts them all.
  const mediaCount = (draft.mediaFiles ?? []).filter(({ isMissing }) => !isMissing).length;
  if (mediaCount > 0) {
    items.push({
      id: 'draft-evidence',
      type: 'evidence',
      title: copy.evidence,
      body: copy.evidenceBody(mediaCount),
      at: updatedAt,
      chips: [copy.evidenceChip],
    });
  }
  if (state === 'queued' || state === 'failed_sync') {
    // Only the first queue item of this report is used. If there is none, `own` is undefined and
    // the entry takes its time from `updatedAt`.
    const [own] = getQueueItemsForDraft(queue, draft.id);
    const partner = getPartnerSharingCopyFor(draft.partnerSharing?.partnerStableId).partnerShortName;
    const hasFailed = own?.lastError && !isBehindAnother(became);
    // Neither a new confirmation nor turning its only recipient down would send it.
    const isForNobody = became.kind === 'held_back' && ['referral_closed', 'declined'].includes(became.why);
    const blocked = isForNobody ? description : copy.blocked[own?.blockedReason ?? ''];
    // The body prefers the reason for the block, then the last failure, then the description. A
    // failed report whose short label differs from the general one keeps its own label as the
    // title.
    items.push({
      id: 'draft-sync-state',
      type: state,
      title: state === 'queued' ? copy.queued : shortLabel === failed.shortLabel ? copy.failed : shortLabel,
      body: blocked ? withPartnerName(blocked, partner) : hasFailed ? copy.lastFailed : description,
      at: own?.timestamp ?? updatedAt,
      chips: [nextActionLabel],
      isKeyEvent: state === 'failed_sync',
    });
  }
  // Both are needed: a report marked as submitted that has not arrived gets no such entry.
  if (draft.status === 'submitted' && became.arrived) {
    items.push({
      id: 'draft-submitted',
      type: 'submission',
      title: copy.submitted,
      body: copy.submittedBody,
      at: updatedAt,
      chips: [shortLabel],
      isKeyEvent: true,
    });
  }
  // Entries of the same time stay in the order they were added. With a creation at 10:00 and a
  // last change at 11:00, the evidence comes first, then the submission, then the creation.
  return items.sort((a, b) => b.at.getTime() - a.at.getTime());
}
