// The one list of all that a person has reported: drafts on this phone, and cases on the server.
import type { SyncStatus } from '~/core/onlineStatus';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { nameDraft } from '~/features/drafts/record/nameDraft';
import { getResumeProgress, isUntouchedReferral, type ReportStepStatus } from '~/features/drafts/record/wizardSteps';
import { CASE_TEXTS, PATHWAY_LABELS } from '~/i18n/casesCopy';
import {
  type CasePresentation,
  type CaseSection,
  deriveDraftDisplayState,
  deriveRemoteDisplayState,
  getCasePresentation,
  getQueueItemsForDraft,
  priorityOf,
} from '../caseDisplayState';
import { describePlace, formatCaseDateTime, hasWords, labelPathway, startOf } from '../caseFormats';
import type { CaseEvent, CaseRecord } from '../caseRecords';
import { normalizeCaseSummaryPayload, titleWordsOf } from '../caseSummary';
import { draftTimes } from '../localCase';
import type { SyncQueueItem } from '../syncQueueItem';

export type CaseReportProgress = {
  completedSteps: number;
  totalSteps: number;
  percentage: number;
  isComplete: boolean;
  steps: { id: string; label: string; status: ReportStepStatus }[];
  currentStepLabel?: string | undefined;
  nextStepLabel?: string | undefined;
};

/** Texts that take time are made only when they are shown, because a list may hold a thousand reports. */
export type CaseListItem = {
  id: string;
  /** The id that opens it: a draft's or a case's. */
  detailId: string;
  draftId?: string | undefined;
  caseId?: string;
  title: string;
  createdAt: Date;
  updatedAt: Date;
  lastUpdate: string;
  location: string;
  pathway: string;
  tags: string[];
  source: 'local_draft' | 'local_submission' | 'remote_case';
  summary?: unknown;
  mediaCount: number;
  presentation: CasePresentation;
  reportProgress?: CaseReportProgress | undefined;
  queueItems: SyncQueueItem[];
};

export type CaseCollection = Record<'all' | CaseSection, CaseListItem[]>;

const LONGEST_TITLE = 90;

export const normalizePathway = (pathway: string | null | undefined) => labelPathway(pathway, PATHWAY_LABELS.list);

function titleOf(description: unknown, fallback: string, createdAt: Date): string {
  if (!hasWords(description)) return `${fallback} - ${createdAt.toLocaleDateString()}`;
  const title = description.trim().replace(/\s+/g, ' ');
  return title.length > LONGEST_TITLE ? `${startOf(title, LONGEST_TITLE - 3)}...` : title;
}

export function buildDraftCaseListItem(
  draft: ReportDraft,
  queue: readonly SyncQueueItem[] = [],
  syncStatus: SyncStatus = 'idle',
): CaseListItem {
  const presentation = getCasePresentation(deriveDraftDisplayState(draft, queue, syncStatus));
  const isDraft = presentation.state === 'draft';
  const { createdAt, updatedAt } = draftTimes(draft);
  return {
    id: `draft:${draft.id}`,
    detailId: draft.id,
    draftId: draft.id,
    get title() {
      return titleOf(draft.incidentDescription, nameDraft(draft) ?? presentation.shortLabel, createdAt);
    },
    createdAt,
    updatedAt,
    get lastUpdate() {
      return formatCaseDateTime(updatedAt);
    },
    location: describePlace(draft.location),
    pathway: normalizePathway(draft.selectedPathway),
    tags: [draft.selectedTags, draft.acceptedSuggestions].flat().filter(hasWords),
    source: isDraft ? 'local_draft' : 'local_submission',
    mediaCount: draft.mediaFiles?.length ?? 0,
    presentation,
    get reportProgress() {
      return isDraft ? progressOf(draft) : undefined;
    },
    queueItems: getQueueItemsForDraft(queue, draft.id),
  };
}

function progressOf(draft: ReportDraft): CaseReportProgress {
  const { steps, completedSteps, totalSteps, percentage, isComplete, nextStep } = getResumeProgress(draft);
  const labelOf = (wanted: ReportStepStatus) => steps.find(({ status }) => status === wanted)?.label;
  const currentStepLabel = labelOf('current');
  return {
    completedSteps,
    totalSteps,
    percentage,
    isComplete,
    steps: steps.map(({ id, label, status }) => ({ id, label, status })),
    currentStepLabel,
    nextStepLabel: (nextStep && labelOf('upcoming')) ?? currentStepLabel,
  };
}

export function buildRemoteCaseListItem(record: CaseRecord, events: readonly CaseEvent[] = []): CaseListItem {
  const summary = normalizeCaseSummaryPayload(record.summary);
  return {
    id: `case:${record.id}`,
    detailId: record.id,
    draftId: record.draftId,
    caseId: record.id,
    get title() {
      return titleOf(titleWordsOf(summary), CASE_TEXTS.caseTitle, record.createdAt);
    },
    createdAt: record.createdAt,
    updatedAt: record.updatedAt,
    get lastUpdate() {
      return formatCaseDateTime(record.updatedAt);
    },
    location: describePlace(summary.location),
    pathway: normalizePathway(record.pathway ?? summary.pathway),
    tags: Array.isArray(summary.tags) ? summary.tags.filter(hasWords) : [],
    source: 'remote_case',
    summary: record.summary,
    mediaCount: typeof summary.mediaCount === 'number' ? summary.mediaCount : 0,
    presentation: getCasePresentation(deriveRemoteDisplayState(record, events)),
    queueItems: [],
  };
}

/** A report that was sent is listed once, as the server's case. Reports that are still being written are listed too. */
export function buildCaseCollection(
  drafts: readonly ReportDraft[],
  cases: readonly CaseRecord[],
  queue: readonly SyncQueueItem[] = [],
  syncStatus: SyncStatus = 'idle',
): CaseCollection {
  const ownQueues = new Map<unknown, SyncQueueItem[]>();
  for (const item of queue) ownQueues.set(item.data.draftId, [...(ownQueues.get(item.data.draftId) ?? []), item]);
  const sentDrafts = new Set(cases.map(({ draftId }) => draftId).filter(Boolean));
  const caseIds = new Set(cases.map(({ id }) => id));
  const isSent = ({ id, caseId }: ReportDraft) => sentDrafts.has(id) || (caseId !== undefined && caseIds.has(caseId));
  const local = drafts.flatMap((draft) => {
    if (isUntouchedReferral(draft)) return [];
    const item = buildDraftCaseListItem(draft, ownQueues.get(draft.id) ?? [], syncStatus);
    return isSent(draft) && item.presentation.state !== 'draft' ? [] : [item];
  });
  const all = sortCaseItems([...local, ...cases.map((record) => buildRemoteCaseListItem(record))]);
  const within = (section: CaseSection) => all.filter(({ presentation }) => presentation.section === section);
  return { all, drafts: within('drafts'), active: within('active'), closed: within('closed') };
}

export function sortCaseItems(items: readonly CaseListItem[]): CaseListItem[] {
  return [...items].sort(
    (a, b) =>
      priorityOf(a.presentation.state) - priorityOf(b.presentation.state) ||
      b.updatedAt.getTime() - a.updatedAt.getTime(),
  );
}
