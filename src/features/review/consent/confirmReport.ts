// The last act of a report: the agreement is recorded, the report is final, and it is queued when it was said to be sent.
// What is stored here is whole at every moment; what only shows or moves something stops once the person has gone.
import { isDecoyHeld } from '~/core/decoyHold';
import { noteFailure, warnOfFailure } from '~/core/diagnostics/noteFailure';
import { getPrivacySafeErrorReason } from '~/core/diagnostics/privacyDiagnostics';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import type { OnlineStatus } from '~/core/onlineStatus';
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import { isCaseSubmissionEnabled } from '~/features/cases/caseSubmission';
import { type ConsentRecord, recordPathwayConsent } from '~/features/consents/consentLedger';
import { fingerprintReport } from '~/features/drafts/record/consentedReport';
import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import type { PartnerSharing } from '~/features/drafts/record/partnerSharing';
import { getSubmittedReportSteps, REPORT_STEPS_BEFORE_CONSENT } from '~/features/drafts/record/wizardSteps';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { captureMeasurementEvent, captureReportCompletion } from '~/features/measurement/measurement';
import type { AccountActions } from '~/features/session/accountActions';
import {
  buildGuestSignInPrompt,
  CONNECT_ACTION,
  connectLocalGuest,
  connectOutcomeToast,
  SIGN_IN_ACTION,
} from '~/features/session/guestPrompts';
import { getOwnedApiToken } from '~/features/session/ownedApiToken';
import { LOCAL_ONLY_CONNECTING } from '~/i18n/accountCopy';
import { CONFIRMATION_COPY as COPY } from '~/i18n/consentCopy';
import {
  exitCompletedReportToCases,
  type NavigationHandle,
  navigateToMainTab,
  resetReportStackToRoute,
  resetReportToWorkspace,
} from '~/navigation/reportNavigation';
import type { ToastController, ToastRequest } from '~/ui/states/toastStack';
import { releaseReplacedConsents } from '../releaseReplacedConsents';
import { buildCaseSubmissionToast, type CaseSubmissionPlan, planCaseSubmission } from './caseSubmissionPlan';
import { hasArrived } from './consentSending';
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
  online: Pick<OnlineStatus, 'isOnline' | 'enqueueSubmit'>;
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
    if (!isHere()) return 'settled';
    if (stored && fingerprintReport(stored) !== fingerprintReport(draft)) return 'changed';
    await settle(confirmation, progress);
  } catch (error) {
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

export function getConsentSaveErrorToast(signalsAccepted: boolean): { title: string; message: string } {
  return signalsAccepted ? { ...COPY.saveFailed, title: COPY.signalAcceptedTitle } : COPY.saveFailed;
}

async function settle(confirmation: Confirmation, progress: { signalsAccepted: boolean }): Promise<void> {
  const { pathway, summary, isHere, toasts, isLocalGuest } = confirmation;
  const record = await recordPathwayConsent({ pathway });
  const sharesSignals = summary.sends === 'signals';
  let draft = await saveConsentCheckpoint(confirmation, record, !sharesSignals);
  if (!isHere()) return;

  let signals: number | null = null;
  if (sharesSignals) {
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
    draft = await saveConsentCheckpoint(confirmation, record);
    if (!isHere()) return;
  }

  let plan = await planSending(confirmation);
  if (!isHere()) return;
  let answer: string | undefined;
  if (plan === 'needs_sign_in') answer = await confirmCenter.request(buildGuestSignInPrompt(isLocalGuest));
  if (!isHere()) return;
  if (plan === 'queue') plan = await enqueue(confirmation);
  if (!isHere()) return;

  const notice = toasts.show(
    signals === null ? resultToast(confirmation, draft, plan) : { ...COPY.signalsShared(signals), variant: 'success' },
  );
  if (plan === 'queue' && pathway === 'escalate') endWhenSent(draft.id, () => toasts.dismiss(notice));
  captureReportCompletion();
  navigateAfterConsent(confirmation, draft, plan);
  followUp(confirmation, answer);
}

/** Makes the report final in one write. Sending that was queued under an earlier agreement is cancelled. */
async function saveConsentCheckpoint(
  { draft, pathway, summary, sharing, onCheckpoint }: Confirmation,
  { id, version, grantedAt }: ConsentRecord,
  isComplete = true,
): Promise<ReportDraft> {
  const saved = await draftStorage.saveExistingDraft({
    id: draft.id,
    ...(sharing && { partnerSharing: sharing }),
    status: hasArrived(draft) ? 'submitted' : 'draft',
    selectedPathway: pathway,
    completedSteps: isComplete ? getSubmittedReportSteps(pathway) : [...REPORT_STEPS_BEFORE_CONSENT],
    currentStep: isComplete ? 'completed' : 'ConsentGate',
    caseSubmissionError: undefined,
    pathwayConsent: {
      recordId: id,
      purpose: 'pathway_submission',
      version,
      pathway,
      grantedAt,
      agreedTo: summary.sends === 'report' || summary.sends === 'files' ? 'send' : 'save',
    },
    consentedReport: fingerprintReport(draft),
  });
  if (!saved) throw new Error('Draft not found after consent checkpoint');
  onCheckpoint(saved);
  releaseReplacedConsents(draft.partnerSharing, saved.partnerSharing);
  if (isComplete) {
    try {
      const { offlineSyncManager } = await import('~/features/cases/offlineSyncManager');
      await offlineSyncManager.removeSubmitQueueItemsForDraft(draft.id);
    } catch (error) {
      warnOfFailure('legacy submit queue cleanup failed', error);
    }
  }
  return saved;
}

/** Sends only what the person has read about. If sending was switched on since, it doesn't count. */
async function planSending({ pathway, summary }: Confirmation): Promise<CaseSubmissionPlan> {
  const submissionEnabled = (summary.sends === 'report' || summary.sends === 'files') && isCaseSubmissionEnabled();
  return planCaseSubmission({
    pathway,
    submissionEnabled,
    hasOwnedSession: submissionEnabled && (await hasOwnedApiSession()),
  });
}

/** A full phone may not be able to note that the report waits. */
async function enqueue({ draft, pathway, online }: Confirmation): Promise<CaseSubmissionPlan> {
  try {
    return (await online.enqueueSubmit({ draftId: draft.id, pathway })) === 'queued' ? 'queue' : 'stay_on_phone';
  } catch {
    return 'queue_failed';
  }
}

/** The notice "Queued to send" must not stand over the page that already says "Sent". */
function endWhenSent(draftId: string, end: () => void): void {
  const { offlineSyncManager: queue }: typeof import('~/features/cases/offlineSyncManager') =
    require('~/features/cases/offlineSyncManager');
  const look = () => {
    if (queue.getSyncQueueItems().some(({ data }) => data.draftId === draftId)) return;
    stop();
    end();
  };
  const stop = queue.addSyncCallback(look);
  look();
}

async function hasOwnedApiSession(): Promise<boolean> {
  try {
    return (await getOwnedApiToken()) !== null;
  } catch {
    return false;
  }
}

function resultToast(
  { pathway, online: { isOnline }, summary }: Confirmation,
  draft: ReportDraft,
  plan: CaseSubmissionPlan,
): ToastRequest {
  if (pathway === 'save-private') return { ...COPY.savedPrivately, variant: 'success' };
  if (pathway === 'anonymous-map') return { ...COPY.mapSaved, variant: 'success' };
  const { partnerSharing } = draft;
  const toast = buildCaseSubmissionToast({
    pathway,
    plan,
    isOnline,
    partnerSharingChosen: partnerSharing?.requested === true && !partnerSharing.withdrawnAt,
    partnerName: getPartnerSharingCopyFor(partnerSharing?.partnerStableId).partnerShortName,
  });
  if (hasArrived(draft) && summary.sends === 'nothing') return { ...COPY.changesSaved, variant: 'success' };
  if (pathway === 'escalate' || plan === 'queue_failed') return toast;
  const channel = draft.referralSelection?.selectedChannel ?? draft.selectedChannel;
  const { online, offline, noChannel } = COPY.referral;
  return { title: toast.title, message: channel ? (isOnline ? online : offline) : noChannel, variant: 'success' };
}

function navigateAfterConsent(
  { navigation, pathway, online }: Confirmation,
  { id: draftId, escalationData }: ReportDraft,
  plan: CaseSubmissionPlan,
): void {
  if (pathway === 'referral') {
    resetReportStackToRoute(navigation, 'ReferralPicker', { draftId, editCompleted: true, contactReady: true });
  } else if (pathway !== 'escalate') {
    resetReportToWorkspace(navigation);
    navigateToMainTab(navigation, 'Home');
  } else if (plan === 'queue') {
    const { alias, none } = COPY.contactMethods;
    resetReportToWorkspace(navigation);
    navigation.navigate('EscalationConfirmation', {
      isOffline: !online.isOnline,
      caseId: draftId,
      contactMethod: escalationData?.contactPreference === 'alias' ? alias : none,
      draftId,
    });
  } else exitCompletedReportToCases(navigation);
}

/** Carries out the person's choice when asked to sign in. Connecting takes time, and nobody waits for it. */
function followUp({ navigation, connectWithoutAccount, toasts }: Confirmation, answer: string | undefined): void {
  if (answer === SIGN_IN_ACTION) navigation.navigate('Auth', { action: 'sign-in' });
  if (answer !== CONNECT_ACTION) return;
  const connecting = toasts.show({ title: LOCAL_ONLY_CONNECTING, variant: 'info' });
  void connectLocalGuest(connectWithoutAccount).then((outcome) => {
    toasts.dismiss(connecting);
    const toast = connectOutcomeToast(outcome);
    if (toast && !isDecoyHeld()) toasts.show(toast);
  });
}
