// What became of a report: is it on the phone, waiting, held back, on its way, or with KoraLune? Whoever shows or tells it asks here.

import { isReferralByPartner } from '~/features/drafts/record/chosenChannel';
import { isCoveredByConsent } from '~/features/drafts/record/consentedReport';
import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { isClosedReport } from '~/features/drafts/record/isClosedReport';
import { isPartnerClosed, isSharingWanted } from '~/features/drafts/record/partnerSharing';
import { getCaseIdFor } from '~/features/drafts/record/reportCases';
import { isFinalReportDraftState } from '~/features/drafts/record/wizardSteps';
import { getAgreementToQueue } from '../sending/agreedReports';
import { isSubmitOf, type SyncBlockedReason, type SyncQueueItem } from '../syncQueueItem';
import { countArrivedFiles } from './arrivedFiles';

/** What KoraLune has of a report. */
export type ArrivedCase = {
  /** The number of the case. */
  caseId: string;
  pathway: ReportPathway;
  /** How many of its files have arrived, and how many belong to it. Files go along only when a report is escalated. */
  files: {
    arrived: number;
    all: number;
    /** What people call those that lie on another phone: nobody waits for them. */
    missing?: readonly string[];
  };
};

export type HeldBackReason =
  | 'signed_out'
  /** The same for somebody whose account has no name: nobody can sign in to it again. */
  | 'disconnected'
  /** KoraLune takes no reports at present. It goes by itself when that changes. */
  | 'sending_off'
  /** Sharing with the partner has to be confirmed again, or turned off. */
  | 'partner'
  /** The partner takes no reports at present: confirming again would change nothing. */
  | 'partner_closed'
  /** The same for a referral that nobody else can get. */
  | 'referral_closed'
  /** Changed or restored after its person agreed to send it. */
  | 'changed'
  | 'taken_back'
  /** Its person turned down the partner, and it goes to nobody else. */
  | 'declined'
  /** Another next step took its place before all its files had arrived. */
  | 'replaced'
  /** The server didn't take it for the moment. It is tried again by itself, too. */
  | 'server_busy'
  | 'too_large'
  /** There is no room to note how far it has got. It is tried again by itself, too. */
  | 'phone_full'
  | 'failed';

/** What the person can do: open the review, sign in, connect without an account, try again now, or nothing. */
export type Remedy = 'review' | 'sign_in' | 'connect' | 'try_again' | null;

export type ReportState = (
  | { kind: 'on_phone'; because: 'writing' | 'private' | 'only_saving_agreed' | 'closed' }
  /** Its person agreed to send it, but nothing waits, and it or some of its files did not arrive. The review sends them. */
  | { kind: 'not_sent' }
  /** For a connection, or until another report was sent. */
  | { kind: 'waiting'; isBehindAnother: boolean }
  | { kind: 'held_back'; why: HeldBackReason; remedy: Remedy; partnerId?: string | undefined }
  | { kind: 'on_its_way' }
  | { kind: 'arrived'; arrived: ArrivedCase }
) & {
  /** Also beside the other kinds: files may still wait, or another next step was chosen since. */
  arrived?: ArrivedCase;
  /** KoraLune has the case, and only files of it are missing. */
  onlyFiles?: true;
  /** A case was asked for, but the answer never came: this version of the report, or an earlier one, may be with KoraLune. */
  mayHaveArrived?: 'this' | 'earlier';
};

/** The sending queue as it is now. */
export type SendingView = {
  items: readonly SyncQueueItem[];
  /** The report that is being sent at this moment. */
  sendingDraftId: string | null;
  /** There was no room to note that a report waits. */
  isPhoneFull?: boolean;
  /** Whoever is here has no account to sign in to. */
  isGuest?: boolean;
};

/** Only what passes with the next connection has no words of its own. */
const HELD_BACK: {
  [Reason in SyncBlockedReason]: Reason extends 'retry_pending' ? undefined : readonly [HeldBackReason, Remedy];
} = {
  auth_required: ['signed_out', 'sign_in'],
  sending_paused: ['sending_off', null],
  needs_confirmation: ['partner', 'review'],
  needs_consent: ['changed', 'review'],
  max_retries: ['failed', 'try_again'],
  retry_pending: undefined,
  server_busy: ['server_busy', 'try_again'],
  too_large: ['too_large', 'review'],
  phone_full: ['phone_full', 'try_again'],
};

export function getReportState(
  draft: ReportDraft,
  { items, sendingDraftId, isPhoneFull, isGuest }: SendingView,
): ReportState {
  const { id, pathwayConsent, unansweredConsentId } = draft;
  const isClosed = isClosedReport(draft);
  const own = isClosed ? undefined : items.find((item) => isSubmitOf(item, id));
  const isFinal = isFinalReportDraftState(draft);
  const agreed = !isClosed && isFinal && pathwayConsent?.agreedTo === 'send' ? pathwayConsent : undefined;
  const arrived = arrivedCaseOf(draft, agreed?.pathway);
  const isSame = unansweredConsentId === pathwayConsent?.recordId && isCoveredByConsent(draft);
  const hasCase = arrived && (!agreed || arrived.pathway === agreed.pathway);
  const hasAll = hasCase && arrived.files.arrived >= arrived.files.all;
  const extra = {
    ...(arrived && { arrived }),
    ...(hasCase && !hasAll && { onlyFiles: true as const }),
    ...(unansweredConsentId && { mayHaveArrived: isSame ? ('this' as const) : ('earlier' as const) }),
  };
  const waiting = { kind: 'waiting', isBehindAnother: sendingDraftId !== null, ...extra } as const;

  if (agreed?.withdrawnAt && !hasAll) {
    return { kind: 'held_back', why: 'taken_back', remedy: null, ...extra };
  }
  if (own && sendingDraftId === id) return { kind: 'on_its_way', ...extra };
  // It may still stand in the queue because of a file that was removed since.
  if (agreed && hasAll) return { kind: 'arrived', ...extra, arrived };
  if ((own || agreed) && goesToNobody(draft)) return { kind: 'held_back', why: 'declined', remedy: 'review', ...extra };
  if (own) {
    const held = heldBackBy(own, draft, Boolean(hasCase && !hasAll));
    const [why, remedy] = held?.[0] === 'signed_out' && isGuest ? (['disconnected', 'connect'] as const) : (held ?? []);
    return why ? { kind: 'held_back', why, remedy: remedy ?? null, partnerId: own.partnerId, ...extra } : waiting;
  }
  if (hasCase && !agreed) return { kind: 'arrived', ...extra, arrived };
  if (getAgreementToQueue(draft)) {
    const [why, remedy] = HELD_BACK.phone_full;
    return isPhoneFull ? { kind: 'held_back', why, remedy, ...extra } : waiting;
  }
  if (agreed) return { kind: 'not_sent', ...extra };
  return { kind: 'on_phone', because: isClosed ? 'closed' : whyOnPhone(draft), ...extra };
}

/** Nothing of it has left, and nothing will before its person agrees to that. Without the queue, each agreement counts. */
export function staysOnPhone(draft: ReportDraft, sending?: SendingView | null): boolean {
  const state = getReportState(draft, sending ?? { items: [], sendingDraftId: null });
  const isKept = sending ? !isToGo(state) : state.kind === 'on_phone';
  return isKept && !state.arrived && !state.mayHaveArrived;
}

/** The agreement to send it still counts, though its partner or its size may have to be decided about first. */
export function isToGo(state: ReportState): boolean {
  if (state.kind === 'held_back') return !['changed', 'taken_back', 'declined', 'replaced'].includes(state.why);
  return state.kind === 'waiting' || state.kind === 'on_its_way';
}

/** Its person agreed to send it and may think that it has left. */
export function isUnsent(state: ReportState): boolean {
  if (state.kind === 'held_back') return state.why !== 'taken_back' && state.why !== 'declined';
  return state.kind === 'not_sent';
}

/** It follows as soon as that one was sent, without waiting for a connection. */
export const isBehindAnother = (state: ReportState) => state.kind === 'waiting' && state.isBehindAnother;

function heldBackBy(
  item: SyncQueueItem,
  draft: ReportDraft,
  lacksFiles: boolean,
): readonly [HeldBackReason, Remedy] | undefined {
  // Sending ends at once when another next step takes its place, even if its entry is still there.
  const isEnded = draft.pathwayConsent?.agreedTo === 'save';
  const { selectedPathway: next } = draft;
  if (isEnded && lacksFiles && next !== 'escalate' && next !== 'save-private') return ['replaced', 'review'];
  if (isEnded || !isCoveredByConsent(draft)) return HELD_BACK.needs_consent;
  const { blockedReason, retryCount } = item;
  if (blockedReason === 'needs_confirmation' && isPartnerClosed(draft.partnerSharing))
    return [isReferralByPartner(draft) ? 'referral_closed' : 'partner_closed', 'review'];
  // An upload may be cut off on a good line, and the next try may be an hour away.
  if (blockedReason === 'retry_pending' && (retryCount > 0 || lacksFiles)) return HELD_BACK.server_busy;
  return blockedReason && HELD_BACK[blockedReason];
}

/** Agreed to for a partner alone, who was turned down since. */
function goesToNobody(draft: ReportDraft): boolean {
  const { partnerSharing: sharing, pathwayConsent: last } = draft;
  const isForReferral = last?.pathway === 'referral' && last.agreedTo !== 'save' && isReferralByPartner(draft);
  return sharing !== undefined && !isSharingWanted(sharing) && isForReferral && !getCaseIdFor(draft, 'referral');
}

function whyOnPhone(draft: ReportDraft): 'writing' | 'private' | 'only_saving_agreed' {
  if (!isFinalReportDraftState(draft)) return 'writing';
  const { selectedPathway } = draft;
  return selectedPathway === 'referral' || selectedPathway === 'escalate' ? 'only_saving_agreed' : 'private';
}

/** The case of the next step that was agreed to last; otherwise the one that was used last. */
function arrivedCaseOf(draft: ReportDraft, agreed: ReportPathway | undefined): ArrivedCase | undefined {
  const last = draft.casePathway ?? agreed ?? draft.selectedPathway ?? 'escalate';
  const pathway = agreed && getCaseIdFor(draft, agreed) ? agreed : last;
  const caseId = getCaseIdFor(draft, pathway);
  if (!caseId) return undefined;
  const files = pathway === 'escalate' ? countArrivedFiles(draft) : { arrived: 0, all: 0 };
  return { caseId, pathway, files };
}
