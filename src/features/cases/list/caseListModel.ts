// The one list of all that a person has reported: drafts on this phone, and cases on the server.
import type { SyncStatus } from '~/core/onlineStatus';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { nameDraft } from '~/features/drafts/record/nameDraft';
import { reportFacts } from '~/features/drafts/record/reportFacts';
import { distinctWords, wordFor } from '~/features/drafts/record/reportWords';
import { getResumeProgress, isUntouchedReferral, type ReportStepStatus } from '~/features/drafts/record/wizardSteps';
import { CASE_TEXTS, PATHWAY_LABELS } from '~/i18n/casesCopy';
import { describePlace, formatCaseDateTime, hasWords, labelPathway, startOf } from '../caseFormats';
import type { CaseEvent, CaseRecord } from '../caseRecords';
import { buildLocalCaseRecordFromDraft, draftTimes } from '../localCase';
import { isAnonymousMapCaseRecord, normalizeCaseSummaryPayload, titleWordsOf } from '../readCaseSummary';
import { type CasePresentation, type CaseSection, getQueueItemsForDraft, priorityOf } from '../state/caseDisplayState';
import { presentArrived, presentCase, presentReport, withMissingFiles } from '../state/presentReport';
import { getReplacedEscalation } from '../state/replacedEscalation';
import { type ArrivedCase, getReportState, type ReportState, type SendingView } from '../state/reportState';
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
  /**
   * The prefix keeps a draft and a case apart in the list even if both had the same id.
   */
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
  /** Her own words, for the search. */
  words: string;
  source: 'local_draft' | 'local_submission' | 'remote_case';
  summary?: unknown;
  mediaCount: number;
  presentation: CasePresentation;
  reportProgress?: CaseReportProgress | undefined;
  queueItems: SyncQueueItem[];
};

/**
 * Each item is in `all` and in the list of its own section; the objects are shared, not copied.
 */
export type CaseCollection = Record<'all' | CaseSection, CaseListItem[]>;

const LONGEST_TITLE = 90;

export const normalizePathway = (pathway: string | null | undefined) => labelPathway(pathway, PATHWAY_LABELS.list);

/**
 * Without words the title is the fallback and the date. A text of 90 characters stays whole; for
 * one of 91, startOf is asked for 87, which leaves room for the three dots.
 */
function titleOf(description: unknown, fallback: string, createdAt: Date): string {
  if (!hasWords(description)) return `${fallback} - ${createdAt.toLocaleDateString()}`;
  const title = description.trim().replace(/\s+/g, ' ');
  return title.length > LONGEST_TITLE ? `${startOf(title, LONGEST_TITLE - 3)}...` : title;
}

/**
 * Tags come from stored or received data, so entries without words are dropped before they are
 * translated, and doubles after it.
 */
const inWords = (tags: readonly unknown[]) => distinctWords(tags.filter(hasWords).map((tag) => wordFor('tag', tag)));
const tagsOf = ({ selectedTags, acceptedSuggestions }: ReportDraft) =>
  inWords([selectedTags, acceptedSuggestions].flat());
const wordsOf = (draft: ReportDraft) => {
  const { incidentDescription, textEvidence, location } = reportFacts(draft);
  const words = [incidentDescription, textEvidence, location?.description, location?.address, ...tagsOf(draft)];
  return words.filter(hasWords).join(' ');
};

/**
 * Callers that pass only a queue get a sending view made from it. An explicit null stays null,
 * which isn't the same as an empty queue.
 */
export function buildDraftCaseListItem(
  draft: ReportDraft,
  queue: readonly SyncQueueItem[] = [],
  syncStatus: SyncStatus = 'idle',
  sending: SendingView | null = { items: queue, sendingDraftId: null },
): CaseListItem {
  // Made at once, unlike the title, because sorting and the split into sections need it for each
  // item.
  const presentation = presentReport(draft, sending, syncStatus);
  const isDraft = presentation.state === 'draft';
  const { createdAt, updatedAt } = draftTimes(draft);
  return {
    id: `draft:${draft.id}`,
    detailId: draft.id,
    draftId: draft.id,
    // A getter computes anew at each reading. Spreading an item into a new object would run all
    // its getters at once and lose the saving.
    get title() {
      return titleOf(draft.incidentDescription, nameDraft(draft) ?? presentation.shortLabel, createdAt);
    },
    createdAt,
    updatedAt,
    get lastUpdate() {
      return formatCaseDateTime(updatedAt);
    },
    location: describePlace(reportFacts(draft).location),
    pathway: normalizePathway(draft.selectedPathway),
    tags: tagsOf(draft),
    get words() {
      return wordsOf(draft);
    },
    source: isDraft ? 'local_draft' : 'local_submission',
    mediaCount: draft.mediaFiles?.length ?? 0,
    presentation,
    // A report that is no longer a draft has no progress, so its card leaves out the bar.
    get reportProgress() {
      return isDraft ? progressOf(draft) : undefined;
    },
    queueItems: getQueueItemsForDraft(queue, draft.id),
  };
}

function progressOf(draft: ReportDraft): CaseReportProgress {
  // The next label is that of the first upcoming step. If there is no next step, or no upcoming
  // one, the current step's label stands in.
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

/**
 * Shows what KoraLune received. By the report on this phone, its person also finds it with her own words. `arrived` stands for
 * a case that only this phone tells of, as long as the server's list has not come.
 */
export function buildRemoteCaseListItem(
  record: CaseRecord,
  events: readonly CaseEvent[] = [],
  own?: ReportDraft,
  became?: ReportState,
  arrived?: ArrivedCase,
): CaseListItem {
  const summary = normalizeCaseSummaryPayload(record.summary);
  const isMap = isAnonymousMapCaseRecord(record.pathway, summary);
  // For an anonymous map case the report on the phone is left out, so neither its place nor its
  // words show up on the case. The missing files below are still worked out from `own`.
  const draft = isMap ? undefined : own;
  // A replaced escalation goes before the state that the caller passes.
  const state = (own && getReplacedEscalation(own, record)) ?? became;
  return {
    id: `case:${record.id}`,
    detailId: record.id,
    draftId: state?.onlyFiles && own ? own.id : record.draftId,
    caseId: record.id,
    get title() {
      return titleOf(titleWordsOf(summary), CASE_TEXTS.caseTitle, record.createdAt);
    },
    createdAt: record.createdAt,
    updatedAt: record.updatedAt,
    get lastUpdate() {
      return formatCaseDateTime(record.updatedAt);
    },
    location: describePlace(summary.location ?? (draft && reportFacts(draft).location)),
    pathway: normalizePathway(record.pathway ?? summary.pathway),
    tags: Array.isArray(summary.tags) ? inWords(summary.tags) : [],
    get words() {
      return draft ? wordsOf(draft) : '';
    },
    source: 'remote_case',
    summary: record.summary,
    mediaCount: arrived?.files.all ?? (typeof summary.mediaCount === 'number' ? summary.mediaCount : 0),
    presentation: withMissingFiles(arrived ? presentArrived(arrived) : presentCase(record, events, draft), state),
    queueItems: [],
  };
}

/**
 * The record is built from the draft, then id and pathway are overwritten, since one draft can
 * stand for several cases.
 */
function buildArrivedCaseListItem(draft: ReportDraft, arrived: ArrivedCase, state?: ReportState): CaseListItem {
  const record = { ...buildLocalCaseRecordFromDraft(draft), id: arrived.caseId, pathway: arrived.pathway };
  return buildRemoteCaseListItem(record, [], draft, state, arrived);
}

/**
 * A report that was sent is listed once, as its case. What is still being written is listed too, and so is a report on its
 * way to a second case.
 */
export function buildCaseCollection(
  drafts: readonly ReportDraft[],
  cases: readonly CaseRecord[],
  queue: readonly SyncQueueItem[] = [],
  syncStatus: SyncStatus = 'idle',
  sending: SendingView | null = { items: queue, sendingDraftId: null },
): CaseCollection {
  // Grouped once in advance, so that the loop over the drafts needn't search the whole queue for
  // each of them.
  const ownQueues = new Map<unknown, SyncQueueItem[]>();
  for (const item of sending?.items ?? []) {
    ownQueues.set(item.data.draftId, [...(ownQueues.get(item.data.draftId) ?? []), item]);
  }
  const held = new Map(cases.map((record) => [record.id, record]));
  // A case can be found by its own id and by its draft's. If two cases name the same draft, the
  // later one in the list is found.
  for (const record of cases) if (record.draftId) held.set(record.draftId, record);
  /** By the id of the case. */
  const ownReports = new Map<string, { draft: ReportDraft; became?: ReportState }>();

  // Besides the local items this fills ownReports, which the server cases below read, so it has to
  // run first.
  const local = drafts.flatMap((draft) => {
    if (isUntouchedReferral(draft)) return [];
    const items = ownQueues.get(draft.id) ?? [];
    // Narrowed to the entries of this draft, while the id of the draft being sent is kept.
    const view = sending && { ...sending, items };
    const item = buildDraftCaseListItem(draft, items, syncStatus, view);
    const became = getReportState(draft, view ?? { items, sendingDraftId: null });
    const { kind, arrived } = became;
    const record = held.get(draft.id) ?? (arrived && held.get(arrived.caseId));
    if (record) ownReports.set(record.id, { draft, became });
    const { earlierCases = [], caseId: last, casePathway: pathway } = draft;
    // The latest case joins the earlier ones only if its pathway is known as well.
    const ownCases = last && pathway ? [...earlierCases, { caseId: last, pathway }] : earlierCases;
    const others = ownCases.filter(({ caseId }) => caseId !== arrived?.caseId);
    for (const { caseId } of others) ownReports.set(caseId, { draft });
    // Earlier cases that the server's list doesn't hold are listed from the phone, with a file
    // count of 0.
    const untold = others
      .filter(({ caseId }) => !held.has(caseId))
      .map((one) => buildArrivedCaseListItem(draft, { ...one, files: { arrived: 0, all: 0 } }));
    if (!record && !arrived) return [item, ...untold];

    const { state } = item.presentation;
    // The draft has a case but is on its way to another pathway than the one that received it. It
    // is then listed beside that case.
    const goesElsewhere = arrived && kind !== 'arrived' && arrived.pathway !== draft.pathwayConsent?.pathway;
    // A draft in writing whose case the server holds gives two items, its own and the case. Once
    // it has arrived there, only the case is left.
    const isListed = state === 'draft' || goesElsewhere || (!record && state === 'closed');
    // The phone tells of the case only until the server's list has it; then the item from `cases`
    // takes its place.
    const isTold = arrived && !record && state !== 'closed';
    return [
      ...(isListed ? [item] : []),
      ...(isTold ? [buildArrivedCaseListItem(draft, arrived, became)] : []),
      ...untold,
    ];
  });
  const remote = cases.map((record) => {
    const { draft, became } = ownReports.get(record.id) ?? {};
    return buildRemoteCaseListItem(record, [], draft, became);
  });
  // Sorted once here; filtering keeps the order, so the sections are sorted too.
  const all = sortCaseItems([...local, ...remote]);
  const within = (section: CaseSection) => all.filter(({ presentation }) => presentation.section === section);
  return { all, drafts: within('drafts'), active: within('active'), closed: within('closed') };
}

/**
 * Works on a copy, because sort changes its array. The lower priority number comes first, and
 * among equals the one updated last.
 */
export function sortCaseItems(items: readonly CaseListItem[]): CaseListItem[] {
  return [...items].sort(
    (a, b) =>
      priorityOf(a.presentation.state) - priorityOf(b.presentation.state) ||
      b.updatedAt.getTime() - a.updatedAt.getTime(),
  );
}
