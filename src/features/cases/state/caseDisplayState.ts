// Under which of the few states is it listed in Cases, be it a draft on this phone or a case of the server?

import type { SyncStatus } from '~/core/onlineStatus';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { isClosedReport } from '~/features/drafts/record/isClosedReport';
import { CASE_STATE_COPY } from '~/i18n/casesCopy';
import type { CaseEvent, CaseRecord } from '../caseRecords';
import { hasTrouble, isSubmitOf, type SyncQueueItem } from '../syncQueueItem';
import type { Remedy } from './reportState';

export type CaseDisplayState = keyof typeof CASE_STATE_COPY;
export type CaseSection = 'drafts' | 'active' | 'closed';
export type CaseTone = 'muted' | 'success' | 'warning' | 'destructive' | 'info';
export type CasePresentation = {
  state: CaseDisplayState;
  section: CaseSection;
  tone: CaseTone;
  /** What the person can do about a report that was not sent; `null` when there is nothing. */
  remedy?: Remedy;
} & (typeof CASE_STATE_COPY)[CaseDisplayState];

/** The most pressing first. */
const TONES: Readonly<Record<CaseDisplayState, CaseTone>> = {
  needs_attention: 'destructive',
  failed_sync: 'destructive',
  queued: 'warning',
  escalated: 'warning',
  provider_pending: 'info',
  submitted: 'success',
  local_complete: 'success',
  draft: 'muted',
  closed: 'muted',
  unknown: 'muted',
};
const BY_PRIORITY = Object.keys(TONES);

export const priorityOf = (state: CaseDisplayState) => BY_PRIORITY.indexOf(state);

export function getCasePresentation(state: string): CasePresentation {
  const known = Object.hasOwn(TONES, state) ? (state as CaseDisplayState) : 'unknown';
  const section = known === 'draft' ? 'drafts' : known === 'closed' ? 'closed' : 'active';
  return { state: known, section, tone: TONES[known], ...CASE_STATE_COPY[known] };
}

export function getQueueItemsForDraft(queue: readonly SyncQueueItem[], draftId: string): SyncQueueItem[] {
  return queue.filter((item) => isSubmitOf(item, draftId));
}

export function deriveDraftDisplayState(
  draft: ReportDraft,
  queue: readonly SyncQueueItem[] = [],
  syncStatus: SyncStatus = 'idle',
): CaseDisplayState {
  const { id, status } = draft;
  if (isClosedReport(draft)) return 'closed';
  const own = getQueueItemsForDraft(queue, id);
  const isQueued = own.length > 0 || status === 'queued';
  if (own.some(hasTrouble) || (isQueued && syncStatus === 'error')) return 'failed_sync';
  if (isQueued) return 'queued';
  if (status === 'submitted') return 'submitted';
  return deriveStateOnPhone(draft);
}

/** For a report of which nothing waits and nothing has arrived, whatever an older version noted as its status. */
export function deriveStateOnPhone(draft: ReportDraft): CaseDisplayState {
  const { currentStep, selectedPathway } = draft;
  if (isClosedReport(draft)) return 'closed';
  if (currentStep !== 'completed') return 'draft';
  if (selectedPathway === 'referral') return 'provider_pending';
  return selectedPathway === 'escalate' ? 'escalated' : 'local_complete';
}

const ATTENTION_EVENTS = ['action_required', 'needs_attention'];

export function deriveRemoteDisplayState(
  { status, summary, pathway }: CaseRecord,
  events: readonly CaseEvent[] = [],
): CaseDisplayState {
  if (status === 'closed') return 'closed';
  const flags = (typeof summary === 'object' && summary !== null ? summary : {}) as Record<string, unknown>;
  const isAsking = flags.needsAttention === true || flags.actionRequired === true;
  if (isAsking || events.some(({ eventType }) => ATTENTION_EVENTS.includes(eventType))) return 'needs_attention';
  if (pathway === 'escalate') return 'escalated';
  if (status === 'referred' || status === 'in_review' || pathway === 'referral') return 'provider_pending';
  return status === 'submitted' ? 'submitted' : 'unknown';
}

const TAKES_INFO: readonly CaseDisplayState[] = ['submitted', 'provider_pending', 'escalated', 'needs_attention'];

/** Whether somebody still works on a case of the server. */
export const takesInfo = (state: CaseDisplayState) => TAKES_INFO.includes(state);

/** Only what nobody has finished yet. */
export function canDeleteLocalDraft(
  draft: ReportDraft | null | undefined,
  queue: readonly SyncQueueItem[] = [],
  syncStatus: SyncStatus = 'idle',
): boolean {
  return Boolean(draft) && deriveDraftDisplayState(draft as ReportDraft, queue, syncStatus) === 'draft';
}
