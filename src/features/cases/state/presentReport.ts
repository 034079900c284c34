// How do the list and a report's own page show it: which label, colour, sentence and next step?

import type { SyncStatus } from '~/core/onlineStatus';
import { chosenChannel } from '~/features/drafts/record/chosenChannel';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { describePartnerCaseEvent } from '~/features/support/partners/partnerTimeline';
import { REMEDY_COPY } from '~/i18n/casesCopy';
import { REPORT_STATE_COPY } from '~/i18n/reportStateCopy';
import type { CaseEvent, CaseRecord } from '../caseRecords';
import {
  type CaseDisplayState,
  type CasePresentation,
  deriveDraftDisplayState,
  deriveRemoteDisplayState,
  deriveStateOnPhone,
  getCasePresentation,
  takesInfo,
} from './caseDisplayState';
import { describeReportState, describeUnsentFiles } from './describeReportState';
import {
  type ArrivedCase,
  getReportState,
  type HeldBackReason,
  isBehindAnother,
  type ReportState,
  type SendingView,
} from './reportState';

/** It looks like this state, in words of its own. */
const LOOKS: { [Kind in Exclude<ReportState['kind'], 'on_phone' | 'arrived'>]: CaseDisplayState } = {
  not_sent: 'failed_sync',
  held_back: 'failed_sync',
  waiting: 'queued',
  on_its_way: 'queued',
};

/** Held back before anything was tried. */
const UNTRIED: readonly HeldBackReason[] = ['sending_off', 'changed', 'taken_back', 'declined'];

/** `sending` is `null` until the queue could be read: nothing is called unsent before. */
export function presentReport(
  draft: ReportDraft,
  sending: SendingView | null,
  syncStatus: SyncStatus = 'idle',
): CasePresentation {
  if (!sending) return getCasePresentation(deriveDraftDisplayState(draft, [], syncStatus));
  const state = getReportState(draft, sending);
  if (state.kind === 'on_phone') return presentOnPhone(draft, state.because);
  if (state.kind === 'arrived') {
    // It may have been closed since, or be written anew.
    const own = deriveDraftDisplayState(draft);
    return own === 'draft' || own === 'closed' ? getCasePresentation(own) : presentArrived(state.arrived);
  }

  if (state.onlyFiles && state.arrived) return withMissingFiles(presentArrived(state.arrived), state);

  const { label } = describeReportState(state);
  const looks = getCasePresentation(LOOKS[state.kind]);
  const isAsItLooks = state.kind === 'waiting' || (state.kind === 'held_back' && !UNTRIED.includes(state.why));
  return {
    ...looks,
    // "Queued offline" is wrong for somebody whose other report is being sent just now.
    ...(isBehindAnother(state) && { label }),
    ...(!isAsItLooks && { label, shortLabel: label }),
    ...adviseOn(state),
  };
}

/** What is wrong, and what the person can do about it. */
function adviseOn(state: ReportState): Partial<CasePresentation> {
  const { sentence: description, action } = describeReportState(state);
  const remedy = state.kind === 'not_sent' ? 'review' : state.kind === 'held_back' ? state.remedy : undefined;
  if (remedy === undefined) return { description };
  const nextActionDescription = REMEDY_COPY[remedy ? (state.onlyFiles ? 'onlyFiles' : remedy) : 'none'];
  return { description, remedy, nextActionLabel: action ?? REMEDY_COPY.noneLabel, nextActionDescription };
}

/** A case some of whose files are still on this phone, or on another, says so, unless it has more pressing things to say. */
export function withMissingFiles(shown: CasePresentation, state: ReportState | null | undefined): CasePresentation {
  const isPressing = shown.state === 'needs_attention' || shown.state === 'closed';
  const isMissing = state?.onlyFiles || (state?.kind === 'arrived' && state.arrived.files.missing);
  return state && isMissing && !isPressing ? { ...shown, ...adviseOn(state) } : shown;
}

/** Its partner did something with it, so it was received. */
export const isTakenUp = (events: readonly CaseEvent[]) =>
  events.some((event) => (describePartnerCaseEvent(event)?.partnerStatus ?? 'new') !== 'new');

/** A case of the server. "Escalated" stands over reports of this phone too, so it says where this one is. */
export function presentCase(
  record: CaseRecord,
  events: readonly CaseEvent[] = [],
  own?: ReportDraft | null,
): CasePresentation {
  const state = deriveRemoteDisplayState(record, events);
  // Nobody is left to answer a referral that only the partner got.
  const isStopped = state === 'provider_pending' && own?.partnerSharing?.withdrawnAt && !chosenChannel(own);
  const isReceived = state === 'provider_pending' && isTakenUp(events);
  const shown = getCasePresentation(isStopped || isReceived ? 'submitted' : state);
  if (!takesInfo(shown.state)) return shown;
  return { ...shown, description: `${REPORT_STATE_COPY.arrived.sentence} ${shown.description}` };
}

/** For a case of which the server has told nothing yet. */
export function presentArrived(arrived: ArrivedCase): CasePresentation {
  const { label, sentence } = describeReportState({ kind: 'arrived', arrived });
  return { ...getCasePresentation('submitted'), label, shortLabel: label, description: sentence };
}

/** `undefined` when all are there. */
export const describeMissingFiles = (arrived: ArrivedCase) => describeUnsentFiles(arrived).join(' ') || undefined;

function presentOnPhone(draft: ReportDraft, because: string): CasePresentation {
  const shown = getCasePresentation(deriveStateOnPhone(draft));
  if (because !== 'only_saving_agreed') return shown;
  const { label, sentence } = REPORT_STATE_COPY.onPhone;
  return { ...shown, label, shortLabel: label, description: `${sentence} ${shown.description}` };
}
