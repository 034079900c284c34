// The last act of a report: the agreement is recorded, the report is final, and it is queued when it was said to be sent.
// What is stored here is whole at every moment; what only shows or moves something stops once the person has gone.

import { noteFailure, warnOfFailure } from '~/core/diagnostics/noteFailure';
import { getPrivacySafeErrorReason } from '~/core/diagnostics/privacyDiagnostics';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import type { OnlineStatus } from '~/core/onlineStatus';
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import { mayReportsWait } from '~/features/cases/caseSubmission';
import { offlineSyncManager } from '~/features/cases/offlineSyncManager';
import { noteConnectionChosen, noteQueuingEnded } from '~/features/cases/sending/agreedReports';
import { staysOnPhone } from '~/features/cases/state/reportState';
import { isSubmitOf, needsAttention, type SyncBlockedReason } from '~/features/cases/syncQueueItem';
import { getConsentLedgerStatuses, recordPathwayConsent } from '~/features/consents/consentLedger';
import { chosenChannel } from '~/features/drafts/record/chosenChannel';
import { fingerprintReport } from '~/features/drafts/record/consentedReport';
import type { PathwayConsentCheckpoint, ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import {
  isCallWanted,
  isSharingWanted,
  mayBeWithPartner,
  type PartnerSharing,
} from '~/features/drafts/record/partnerSharing';
import { getSubmittedReportSteps, REPORT_STEPS_BEFORE_CONSENT } from '~/features/drafts/record/wizardSteps';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { captureMeasurementEvent, captureReportCompletion } from '~/features/measurement/measurement';
import type { AccountActions } from '~/features/session/accountActions';
import { authClient } from '~/features/session/authClient';
import {
  buildGuestSignInPrompt,
  CONNECT_ACTION,
  connectLocalGuest,
  connectOutcomeToast,
  SIGN_IN_ACTION,
} from '~/features/session/guestPrompts';
import { mayConnectLater } from '~/features/session/laterConnection';
import { LOCAL_ONLY_CONNECTING } from '~/i18n/accountCopy';
import { CONFIRMATION_COPY as COPY } from '~/i18n/consentCopy';
import { withPartnerName } from '~/i18n/partnerCopy';
import { REPORT_STATE_COPY } from '~/i18n/reportStateCopy';
import {
  exitCompletedReportToCases,
  type NavigationHandle,
  navigateToMainTab,
  resetReportStackToRoute,
  resetReportToWorkspace,
} from '~/navigation/reportNavigation';
import type { ToastController, ToastRequest } from '~/ui/states/toastStack';
import { refuseSharing } from '../refuseSharing';
import { releaseReplacedConsents } from '../releaseReplacedConsents';
import { buildCaseSubmissionToast, type CaseSubmissionPlan, planCaseSubmission } from './caseSubmissionPlan';
import { hasArrived, hasArrivedAs, isSharingSettled } from './consentSending';
import type { PathwayConsentSummary } from './consentSummary';
import { shareMapSignals } from './shareMapSignals';

export type Confirmation = {
  /** The report as the person read it. */
  draft: ReportDraft;
  pathway: ReportPathway;
  summary: PathwayConsentSummary;
  /** The value to store with the report; `null` keeps the stored one. */
  sharing: PartnerSharing | null;
  isLocalGuest: boolean;
  online: Pick<OnlineStatus, 'isOnline'>;
  connectWithoutAccount: AccountActions['connectWithoutAccount'];
  navigation: NavigationHandle;
  toasts: Pick<ToastController, 'show' | 'dismiss'>;
  /** False if the screen was closed or the calculator is in front. */
  isHere: () => boolean;
  onCheckpoint: (draft: ReportDraft) => void;
};

/**
 * Never fails, and tells the person the result unless they have left. "changed" means that nothing was done, because
 * the report is no longer the one that was read.
 */
export async function confirmReport(confirmation: Confirmation): Promise<'changed' | 'settled'> {
  const { draft, isHere, toasts } = confirmation;
  const progress = { signalsAccepted: false };
  try {
    const stored = await draftStorage.getDraft(draft.id);
    if (stored && !isAsRead(stored, confirmation)) return 'changed';
    await settle(confirmation, progress);
  } catch (error) {
    if (error instanceof ChangedMeanwhileError) return 'changed';
    captureMeasurementEvent({
      name: 'error_outcome',
      screenId: 'consent-gate',
      taskId: 'report-flow',
      outcome: 'failed',
      errorCode: 'submit_failed',
    });
    noteFailure('consent confirmation failed', error);
    if (isHere()) toasts.show({ ...getConsentSaveErrorToast(progress.signalsAccepted), variant: 'error' });
  }
  return 'settled';
}

/** The report or the decision about its partner changed just before the confirmation was stored. */
class ChangedMeanwhileError extends Error {
  override name = 'ChangedMeanwhileError';
}

/** Changes with the report, with the next step, and once the server has it: then something else is sent. */
export function whatIsAgreedTo(draft: ReportDraft, pathway: ReportPathway): string {
  return JSON.stringify([pathway, fingerprintReport(draft), hasArrivedAs(draft, pathway)]);
}

function isAsRead(stored: ReportDraft, { draft, pathway, sharing }: Confirmation): boolean {
  const decision = decisionOf(stored.partnerSharing);
  const { selectedPathway: chosen } = stored;
  return (
    (chosen === draft.selectedPathway || chosen === pathway) &&
    whatIsAgreedTo(stored, pathway) === whatIsAgreedTo(draft, pathway) &&
    (decision === decisionOf(draft.partnerSharing) || (sharing !== null && decision === decisionOf(sharing)))
  );
}

function decisionOf(sharing: PartnerSharing | undefined): string {
  return isSharingWanted(sharing) ? JSON.stringify([sharing?.partnerStableId, isCallWanted(sharing)]) : 'no';
}

export function getConsentSaveErrorToast(signalsAccepted: boolean): { title: string; message: string } {
  return signalsAccepted ? { ...COPY.saveFailed, title: COPY.signalAcceptedTitle } : COPY.saveFailed;
}

async function settle(confirmation: Confirmation, progress: { signalsAccepted: boolean }): Promise<void> {
  const { pathway, summary, isHere, toasts, isLocalGuest } = confirmation;
  const record = await getAgreement(confirmation);
  const sharesSignals = summary.sends === 'signals';
  const wish = await planSending(confirmation);
  const agreement = { ...record, isToBeQueued: wish === 'queue' };
  let draft = await saveConsentCheckpoint(confirmation, agreement, !sharesSignals);

  let signals: number | null = null;
  if (sharesSignals) {
    if (!isHere()) return;
    try {
      signals = await shareMapSignals(draft, isHere);
    } catch (error) {
      if (isHere()) {
        toasts.show({ title: COPY.signalNotShared, message: getPrivacySafeErrorReason(error), variant: 'warning' });
      }
      return;
    }
    if (signals === null) return;
    progress.signalsAccepted = true;
    draft = await saveConsentCheckpoint(confirmation, agreement);
  }

  // Whoever leaves now has agreed all the same.
  const plan = await carryOut(wish, draft.id, record);
  if (!isHere()) return;
  let answer: string | undefined;
  if (plan === 'needs_sign_in') answer = await confirmCenter.request(buildGuestSignInPrompt(isLocalGuest));
  if (!isHere()) return;

  const notice = toasts.show(
    signals === null ? resultToast(confirmation, draft, plan) : { ...COPY.signalsShared(signals), variant: 'success' },
  );
  if (plan === 'queue' && !isReachedByContact(pathway, draft)) endWhenSent(draft, () => toasts.dismiss(notice));
  captureReportCompletion();
  navigateAfterConsent(confirmation, draft, plan);
  followUp(confirmation, answer, draft, notice);
}

/**
 * A new consent, unless an unchanged report was asked for without an answer: repeated under the same consent it stays one case,
 * if there is one already.
 */
async function getAgreement({ draft, pathway, sharing }: Confirmation): Promise<PathwayConsentCheckpoint> {
  const { pathwayConsent: last, unansweredConsentId, consentedReport, partnerSharing } = draft;
  const isSame =
    last !== undefined &&
    last.recordId === unansweredConsentId &&
    last.pathway === pathway &&
    consentedReport === fingerprintReport(draft) &&
    !sharing?.requested &&
    !isSharingWanted(partnerSharing);
  if (isSame && (await getConsentLedgerStatuses([last.recordId])).get(last.recordId) === 'granted') return last;
  const { id: recordId, version, grantedAt } = await recordPathwayConsent({ pathway, draftId: draft.id });
  return { recordId, purpose: 'pathway_submission', version, pathway, grantedAt };
}

/** Makes the report final in one write. */
async function saveConsentCheckpoint(
  confirmation: Confirmation,
  pathwayConsent: PathwayConsentCheckpoint,
  isComplete = true,
): Promise<ReportDraft> {
  const { draft, pathway, summary, onCheckpoint } = confirmation;
  const hasCase = pathway === 'referral' || pathway === 'escalate' ? hasArrivedAs(draft, pathway) : hasArrived(draft);
  let before: PartnerSharing | undefined;
  const saved = await draftStorage.updateExistingDraft(draft.id, (stored) => {
    if (!isAsRead(stored, confirmation)) throw new ChangedMeanwhileError();
    before = stored.partnerSharing;
    const sharing = decideSharing(stored, confirmation);
    return {
      ...(sharing && { partnerSharing: sharing }),
      status: hasCase ? 'submitted' : 'draft',
      selectedPathway: pathway,
      completedSteps: isComplete ? getSubmittedReportSteps(pathway) : [...REPORT_STEPS_BEFORE_CONSENT],
      currentStep: isComplete ? 'completed' : 'ConsentGate',
      caseSubmissionError: undefined,
      pathwayConsent: { ...pathwayConsent, agreedTo: isToBeSent(summary) ? 'send' : 'save' },
      consentedReport: fingerprintReport(draft),
    };
  });
  if (!saved) throw new Error('Draft not found after consent checkpoint');
  onCheckpoint(saved);
  releaseReplacedConsents(before, saved);
  return saved;
}

/** `null` keeps what is stored. Who keeps a report to themselves doesn't share it, whatever was chosen before. */
function decideSharing(stored: ReportDraft, { pathway, sharing }: Confirmation): PartnerSharing | null {
  if (isSharingSettled(stored, pathway)) return null;
  const { partnerSharing: before } = stored;
  const staysHere = pathway === 'save-private' || pathway === 'anonymous-map';
  const choice =
    staysHere && before?.requested ? { partnerStableId: before.partnerStableId, requested: false } : sharing;
  return (choice && refuseSharing(stored, choice)) ?? null;
}

const isToBeSent = ({ sends }: PathwayConsentSummary) => sends === 'report' || sends === 'files';

/** Sends only what the person has read about. If sending was switched on since, it doesn't count. */
async function planSending({ pathway, summary }: Confirmation): Promise<CaseSubmissionPlan> {
  const submissionEnabled = isToBeSent(summary) && mayReportsWait();
  return planCaseSubmission({
    pathway,
    submissionEnabled,
    hasOwnedSession: submissionEnabled && (await isSignedIn()),
  });
}

/** What was queued under an earlier agreement ends. If the app is closed before this, the next start queues the report. */
async function carryOut(
  plan: CaseSubmissionPlan,
  draftId: string,
  { recordId: consentId, pathway }: PathwayConsentCheckpoint,
  blockedReason?: SyncBlockedReason,
): Promise<CaseSubmissionPlan> {
  if (plan !== 'queue') {
    await offlineSyncManager
      .removeSubmitQueueItemsForDraft(draftId)
      .catch((error) => warnOfFailure('earlier sending could not be cancelled', error));
    return plan;
  }
  try {
    await offlineSyncManager.sendReport({ draftId, pathway, consentId }, blockedReason);
    return plan;
  } catch {
    // A full phone may not be able to note that the report waits. If the report can't say so either, the next start sends it.
    return noteQueuingEnded(draftId, consentId).then(
      () => 'queue_failed',
      () => plan,
    );
  }
}

/** Asks only the phone: renewing the session may take long, and is part of the sending. */
async function isSignedIn(): Promise<boolean> {
  // A keystore that is busy has somebody's session.
  return authClient.hasStoredSession().catch(() => true);
}

/** The notice "Queued to send" must not stand over the page that already says "Sent", or "Not sent yet". */
function endWhenSent({ id, selectedPathway = 'escalate' }: ReportDraft, end: () => void): void {
  const finish = () => {
    for (const stop of stops) stop();
    end();
  };
  const look = () => {
    const waiting = offlineSyncManager.getSyncQueueItems().find((item) => isSubmitOf(item, id));
    if (!waiting || needsAttention(waiting)) finish();
  };
  /** It waits in the queue until its files have arrived, too. */
  const lookForCase = async () => {
    const stored = await draftStorage.getDraft(id).catch(() => null);
    if (stored && hasArrivedAs(stored, selectedPathway)) finish();
  };
  const stops = [
    offlineSyncManager.followQueue(look),
    draftStorage.subscribe((event) => event.type === 'save' && event.draftId === id && void lookForCase()),
  ];
  look();
}

function resultToast(
  { pathway, online: { isOnline }, summary }: Confirmation,
  draft: ReportDraft,
  plan: CaseSubmissionPlan,
): ToastRequest {
  if (pathway === 'save-private') return { ...savedToast(draft), variant: 'success' };
  if (pathway === 'anonymous-map') return { ...COPY.mapSaved, variant: 'success' };
  const { partnerSharing } = draft;
  const isShared = isSharingWanted(partnerSharing);
  const toast = buildCaseSubmissionToast({
    pathway,
    plan,
    isOnline,
    partnerSharingChosen: isShared,
    partnerName: getPartnerSharingCopyFor(partnerSharing?.partnerStableId).partnerShortName,
  });
  if (hasArrived(draft) && summary.sends === 'nothing') return { ...COPY.changesSaved, variant: 'success' };
  const isReachable = isReachedByContact(pathway, draft);
  if (pathway === 'referral' && !isReachable && !(isShared && plan === 'queue')) {
    return { ...toast, message: `${toast.message} ${COPY.referral.noChannel}` };
  }
  if (!isReachable || plan === 'queue_failed') return toast;
  return { title: toast.title, message: isOnline ? COPY.referral.online : COPY.referral.offline, variant: 'success' };
}

/** Whoever keeps a report to themselves may have sent it before. */
function savedToast(draft: ReportDraft): { title: string; message: string } {
  if (staysOnPhone(draft)) return COPY.savedPrivately;
  const { partnerSharing } = draft;
  const partner = getPartnerSharingCopyFor(partnerSharing?.partnerStableId).partnerShortName;
  if (!hasArrived(draft)) {
    const { mayHaveArrivedAtBoth, mayHaveArrived } = REPORT_STATE_COPY;
    const message = mayBeWithPartner(draft) ? withPartnerName(mayHaveArrivedAtBoth, partner) : mayHaveArrived;
    return { ...COPY.changesSaved, message };
  }
  if (partnerSharing?.outcome?.status !== 'routed' || partnerSharing.withdrawnAt) return COPY.changesSaved;
  return COPY.stillShared(partner);
}

/** The next thing is then to call or write to the provider. Any other report is followed in "Report status". */
function isReachedByContact(pathway: ReportPathway, draft: ReportDraft): boolean {
  return pathway === 'referral' && Boolean(chosenChannel(draft));
}

function navigateAfterConsent(
  { navigation, pathway, online }: Confirmation,
  draft: ReportDraft,
  plan: CaseSubmissionPlan,
): void {
  const { id: draftId, escalationData, partnerSharing } = draft;
  if (isReachedByContact(pathway, draft)) {
    resetReportStackToRoute(navigation, 'ReferralPicker', { draftId, editCompleted: true, contactReady: true });
  } else if (pathway === 'save-private' && draft.caseId && hasArrived(draft)) {
    exitCompletedReportToCases(navigation);
    // Sharing can be stopped there.
    navigation.navigate('CaseDetail', { caseId: draft.caseId });
  } else if (pathway === 'save-private' || pathway === 'anonymous-map') {
    resetReportToWorkspace(navigation);
    navigateToMainTab(navigation, 'Home');
  } else if (plan === 'queue') {
    const { alias, none } = COPY.contactMethods;
    const withoutAlias = isCallWanted(partnerSharing) ? undefined : none;
    resetReportToWorkspace(navigation);
    navigation.navigate('EscalationConfirmation', {
      isOffline: !online.isOnline,
      caseId: draftId,
      ...(pathway === 'escalate' && {
        contactMethod: escalationData?.contactPreference === 'alias' ? alias : withoutAlias,
      }),
      draftId,
    });
  } else exitCompletedReportToCases(navigation);
}

/** Carries out the person's choice when asked to sign in. */
function followUp(
  confirmation: Confirmation,
  answer: string | undefined,
  draft: ReportDraft,
  notSentNotice: string,
): void {
  const { pathwayConsent } = draft;
  if (answer === SIGN_IN_ACTION) confirmation.navigation.navigate('Auth', { action: 'sign-in' });
  if (answer === CONNECT_ACTION && pathwayConsent) {
    void connectAndQueue(confirmation, draft, pathwayConsent, notSentNotice);
  }
}

/** Takes time, and nobody waits for it. Never rejects. */
async function connectAndQueue(
  confirmation: Confirmation,
  draft: ReportDraft,
  agreement: PathwayConsentCheckpoint,
  notSentNotice: string,
): Promise<void> {
  const { toasts, connectWithoutAccount } = confirmation;
  const connecting = toasts.show({ title: LOCAL_ONLY_CONNECTING, variant: 'info' });
  const noteChoice = () => noteConnectionChosen(draft.id, agreement.recordId).catch(() => false);
  // Noted before connecting, since the phone may close the app meanwhile. The notice asked to confirm the report again.
  if (await noteChoice()) toasts.dismiss(notSentNotice);
  const outcome = await connectLocalGuest(connectWithoutAccount);
  const isOnline = outcome !== 'still-local';
  // Without a signal the report waits for one, and connects them then.
  const goesByItself = isOnline ? outcome !== 'unavailable' : await mayConnectLater().catch(() => false);
  const isQueued =
    outcome !== 'signed-in' &&
    (await noteChoice()) &&
    (await carryOut('queue', draft.id, agreement, goesByItself ? undefined : 'auth_required')) === 'queue';
  if (!isQueued) await noteQueuingEnded(draft.id, agreement.recordId).catch(() => {});
  toasts.dismiss(connecting);
  const isWaiting = isQueued && goesByItself;
  const toast = isWaiting
    ? resultToast({ ...confirmation, online: { isOnline } }, draft, 'queue')
    : connectOutcomeToast(outcome);
  if (!toast) return;
  const shown = toasts.show(toast);
  if (isWaiting) endWhenSent(draft, () => toasts.dismiss(shown));
}
