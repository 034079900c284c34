// The actions on the review: choose a next step, go back to change something, agree.
import { type RouteProp, useFocusEffect, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useCallback, useEffectEvent, useRef, useState } from 'react';
import { noteFailure, warnOfFailure } from '~/core/diagnostics/noteFailure';
import { confirm } from '~/core/dialogs/dialogs';
import { useOnline } from '~/core/onlineStatus';
import { useIsHere } from '~/core/useIsHere';
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import { useCompletedReportRedirect } from '~/features/drafts/open/useCompletedReportRedirect';
import { isReferralByPartner } from '~/features/drafts/record/chosenChannel';
import { staysAgreedTo } from '~/features/drafts/record/consentedReport';
import type { IncidentStep, ReportPathway } from '~/features/drafts/record/draftRecord';
import {
  getLatestEditableReportDraft,
  getReportWizardResumeTarget,
  isFinalReportDraftState,
  REPORT_STEPS_BEFORE_CONSENT,
} from '~/features/drafts/record/wizardSteps';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { captureMeasurementEvent } from '~/features/measurement/measurement';
import { useReportWizardBack } from '~/features/report/useReportWizardBack';
import { useAuth } from '~/features/session/AuthProvider';
import { STOP_SHARING_COPY } from '~/i18n/casesCopy';
import { CONFIRMATION_COPY, CONSENT_GATE_COPY as COPY } from '~/i18n/consentCopy';
import { withPartnerName } from '~/i18n/partnerCopy';
import {
  navigateToMainTab,
  navigateToReportRoute,
  resetReportStackToRoute,
  resetReportToWorkspace,
} from '~/navigation/reportNavigation';
import type { ReportStackParamList } from '~/navigation/routes';
import { useToast } from '~/ui';
import { shieldForAMoment } from '~/ui/actions/SecondTapShield';
import { useBusy } from '~/ui/actions/useBusy';
import type { ToastRequest } from '~/ui/states/toastStack';
import { useRuntimeConfigHydrated } from '../useRuntimeConfigHydrated';
import { useStoredReport } from '../useStoredReport';
import { getConfirmObstacle } from './confirmObstacle';
import { confirmReport, whatIsAgreedTo } from './confirmReport';
import { declineSharing } from './declineSharing';
import { askToReplace, replaceWaiting } from './replaceWaiting';
import { resolvePartnerSharingAtConfirm } from './reviewPathway';
import { useConsentReview } from './useConsentReview';

type GateNavigation = NativeStackNavigationProp<ReportStackParamList, 'ConsentGate'>;

/**
 * Holds together the stored report, what the review says of it and the tick, and hands the screen
 * its actions. The refs below answer for taps that come before the next render; the state is for
 * what is drawn.
 */
export function useConsentGate() {
  const navigation = useNavigation<GateNavigation>();
  const { params } = useRoute<RouteProp<ReportStackParamList, 'ConsentGate'>>();
  const toasts = useToast();
  const { show } = toasts;
  const online = useOnline();
  const { isLocalGuest, connectWithoutAccount } = useAuth();
  const isHere = useIsHere();

  // A finished report was opened on purpose to be changed. That turns off the notice and the
  // redirect for finished reports, and the flag travels along to the other steps.
  const editCompleted = params?.editCompleted === true;
  // An id of nothing but spaces counts as none.
  const report = useStoredReport(params?.draftId?.trim() ? params.draftId : undefined, 'ConsentGate');
  const { draft, draftId, isReading, missing } = report;
  const review = useConsentReview(draft, params?.pathway);
  const { pathway, partner } = review;
  const { requested, availability, sharesWith, callbackNumber } = partner;
  const arePartnersKnown = useRuntimeConfigHydrated();
  /** Until the server says who takes reports. Confirmed before, the report would go without the partner. */
  const waitsForPartner = !arePartnersKnown && requested !== null && !sharesWith;
  const [isSaving, run] = useBusy();
  /** The next step that was tapped and is not stored yet: until then nothing is confirmed. */
  const choosing = useRef<ReportPathway | null>(null);
  /** The person is being asked whether that step may replace what is waiting. */
  const isAsking = useRef(false);
  /** A "no" to the partner that is not stored yet. */
  const isRefusing = useRef(false);
  // Its busy flag is left out on purpose of isSaving: a refusal does not block choosing a step or
  // bring the redirect to a halt.
  const [, refuse] = useBusy();

  /** There is nothing to agree to. */
  const isFinal = draft !== null && isFinalReportDraftState(draft) && !editCompleted && !isSaving;
  // Without a summary handleConfirm can't go through, so a finished report is not confirmed a
  // second time from here.
  const summary = isFinal ? null : review.summary;
  useFocusEffect(
    useCallback(() => {
      if (isFinal) show({ ...COPY.toasts.completed, variant: 'info' });
    }, [isFinal, show]),
  );
  useCompletedReportRedirect(navigation, draft, { enabled: !editCompleted && !isSaving });
  useFocusEffect(
    useCallback(() => {
      // What stands below the partner's card, or the words in its place, moves when they come or go.
      if (waitsForPartner || !sharesWith) shieldForAMoment();
    }, [sharesWith, waitsForPartner]),
  );

  // The checkbox counts only for what was read, and only for this visit.
  const agreement = JSON.stringify([
    summary?.consentStatement,
    sharesWith,
    callbackNumber,
    draft && pathway && whatIsAgreedTo(draft, pathway),
  ]);
  // Keeps the very text that was ticked instead of a yes or no. If a partner's name appears after
  // the tick, the two strings differ and the box is empty again, with no effect needed to clear
  // it.
  const [tickedAgreement, setTickedAgreement] = useState<string | null>(null);
  const isTicked = tickedAgreement === agreement;
  // A tick from before the wait doesn't count after it, even if the same words stand there again.
  const [wasWaiting, setWasWaiting] = useState(waitsForPartner);
  // Set while rendering, so React renders again before anything is shown and the old tick never
  // appears beside the new words.
  if (wasWaiting !== waitsForPartner) {
    setWasWaiting(waitsForPartner);
    setTickedAgreement(null);
  }

  // An effect event reads the current "missing" without being a dependency. As a plain dependency,
  // a change of it would count as a new arrival and clear the tick.
  const arrive = useEffectEvent(() => {
    captureMeasurementEvent({
      name: 'consent_review',
      screenId: 'consent-gate',
      taskId: 'consent-review',
      outcome: 'started',
    });
    setTickedAgreement(null);
    // It was deleted while another page stood in front.
    if (missing) void openAnother().catch((error) => noteFailure('no other report could be opened', error));
  });
  // The empty list is needed: this runs once for each time the screen gains focus, not whenever
  // the report changes.
  useFocusEffect(useCallback(() => arrive(), []));

  async function openAnother() {
    const other = getLatestEditableReportDraft(await draftStorage.getAllDrafts());
    // Reading all drafts takes time. Whoever has moved on meanwhile is not pulled to another
    // report.
    if (!navigation.isFocused()) return;
    if (!other) {
      show({ ...COPY.toasts.noDraft, variant: 'warning' });
      return;
    }
    show({ ...COPY.toasts.openedOther, variant: 'info' });
    const { route, params: next } = getReportWizardResumeTarget(other);
    // A report whose place is the overview has no single step to resume, so the report home opens;
    // otherwise the stack is rebuilt on the step itself.
    if (route === 'DraftOverview') navigateToReportRoute(navigation, 'ReportHome');
    else resetReportStackToRoute(navigation, route, { ...next, ...(editCompleted && { editCompleted }) });
  }

  // The tick goes first, because the report that comes back may say something else.
  function readAnew() {
    setTickedAgreement(null);
    report.readAgain();
  }

  const stepParams = (id: string) => ({ draftId: id, ...(editCompleted && { editCompleted }) });
  const back = useReportWizardBack(
    navigation,
    draftId ? { route: 'EvidenceDetail', params: stepParams(draftId) } : undefined,
  );

  async function handleSelectPathway(next: ReportPathway) {
    // Compared with the step being stored, if there is one, and else with the one shown. With
    // "referral" shown and "escalate" on its way to storage, a second tap on "escalate" is
    // ignored, but a tap back on "referral" counts.
    if (!draft || isReading || isSaving || isAsking.current || next === (choosing.current ?? pathway)) return;
    // Set before the first await, so that the next tap and isChoosing see it at once.
    choosing.current = next;
    isAsking.current = true;
    try {
      // Released however the question ends; a rejection would otherwise block every later choice.
      // It is also released before the storing, so the person can still change their mind during
      // that.
      const answer = await askToReplace(draft, next).finally(() => {
        isAsking.current = false;
      });
      // Nothing has been stored or unticked yet, and the finally below still forgets the tapped
      // step.
      if (answer === 'wait') return;
      setTickedAgreement(null);
      const choice = {
        selectedPathway: next,
        completedSteps: [...REPORT_STEPS_BEFORE_CONSENT],
        currentStep: 'ConsentGate',
      };
      // Where something waits, the new choice and the end of the old agreement go into one update.
      // In two, the old step could still be sent in between.
      const saved =
        answer === 'go_on'
          ? await replaceWaiting(draft.id, choice)
          : await draftStorage.saveExistingDraft({ id: draft.id, ...choice });
      // No draft comes back when the report is gone. Thrown, it ends in the same message as a
      // failed write.
      if (!saved) throw new Error('Local draft missing after pathway save');
      report.hold(saved);
      // Comes after the storing, so a failure leaves the earlier step on the screen.
      review.choose(next);
    } catch (error) {
      noteFailure('pathway persist failed', error);
      show({ ...COPY.toasts.choiceFailed, variant: 'error' });
    } finally {
      // A later tap may have put its own step here while this one was being stored; that one has
      // to stay.
      if (choosing.current === next) choosing.current = null;
    }
  }

  // Without a report there is no step to open. A link to the review itself means reading the
  // report again, as the person is already here.
  function navigateToEditRoute(route: IncidentStep) {
    if (!draft) resetReportToWorkspace(navigation);
    else if (route === 'ConsentGate') readAnew();
    else navigateToReportRoute(navigation, route, stepParams(draft.id));
  }

  function readStatement() {
    if (draft) navigateToReportRoute(navigation, 'StatementReview', { draftId: draft.id });
  }

  async function handleStartFreshDraft() {
    const id = draftStorage.generateDraftId();
    try {
      // Stored before the screen changes, so the first step finds a report under this id.
      await draftStorage.saveDraft({ id, currentStep: 'WhatHappened', completedSteps: [] });
      if (isHere()) resetReportStackToRoute(navigation, 'WhatHappened', stepParams(id));
    } catch (error) {
      warnOfFailure('missing draft recovery creation failed', error);
      show({ ...COPY.toasts.reopenFailed, variant: 'error' });
    }
  }

  /** Counts from the tap: until it is stored, nothing can be agreed to. */
  async function handleDeclinePartnerSharing() {
    if (!draft || !requested) return;
    // Stays true if the storing fails. The next press on confirm then tries the "no" again instead
    // of sharing against it.
    isRefusing.current = true;
    setTickedAgreement(null);
    try {
      // With no step known, the refusal is made as for "escalate".
      const outcome = await declineSharing(draft, pathway ?? 'escalate');
      // Cleared before the report is read again: from here on storage holds the "no".
      isRefusing.current = false;
      show(describeDecline(outcome, requested.partnerStableId, isReferralByPartner(draft)));
      readAnew();
    } catch (error) {
      noteFailure('partner sharing opt-out save failed', error);
      show({ ...COPY.toasts.choiceFailed, variant: 'error' });
    }
  }

  async function handleCancel() {
    // What was agreed to and not changed since is no draft, and doesn't stay open.
    if (draft && staysAgreedTo(draft)) {
      // The report stack is emptied before leaving, so that coming back doesn't land on this
      // review.
      resetReportToWorkspace(navigation);
      return navigateToMainTab(navigation, 'Home');
    }
    const { title, message, stay, leave } = COPY.cancelQuestion;
    const wantsToLeave = await confirm({
      title,
      message,
      cancelLabel: stay,
      confirmLabel: leave,
      dismissible: true,
    });
    // The question can outlast the visit, so the place is checked once more.
    if (wantsToLeave && isHere()) navigateToMainTab(navigation, 'Home');
  }

  async function handleConfirm() {
    if (isSaving) return;
    // An unsaved "no" comes before any agreement. This press does nothing but store it, and even
    // when that works the person has to tick and confirm again.
    if (isRefusing.current && requested) {
      await refuse(handleDeclinePartnerSharing);
      return;
    }
    // Worked out at the press from what is offered at that moment. A partner that is no longer
    // shown gives requested: false, and an unusable number gives ok: false. The "save-private"
    // fallback never gets confirmed, since a missing step ends below.
    const resolution = resolvePartnerSharingAtConfirm({
      requested,
      reviewActive: sharesWith !== null,
      availability,
      pathway: pathway ?? 'save-private',
    });
    const subject = { draft, pathway, summary, isTicked, requested, resolution };
    const obstacle = getConfirmObstacle({ ...subject, identityError: missing });
    // The other conditions also narrow the types for confirmReport. Should one fail without an
    // obstacle, nothing is shown and nothing happens.
    if (obstacle || !draft || !pathway || !summary || !resolution.ok) {
      if (obstacle) show(obstacle);
      return;
    }
    await run(async () => {
      const outcome = await confirmReport({
        draft,
        pathway,
        summary,
        sharing: resolution.sharing,
        isLocalGuest,
        online,
        connectWithoutAccount,
        navigation,
        toasts,
        isHere,
        onCheckpoint: report.hold,
      });
      // Of the outcomes only "changed" is dealt with here: the report is no longer the one that
      // was read, so it is loaded again and needs a new tick.
      if (outcome !== 'changed' || !isHere()) return;
      show({ ...CONFIRMATION_COPY.changed, variant: 'warning' });
      readAnew();
    });
  }

  return {
    draft,
    missing,
    pathway,
    summary,
    isReading,
    hasFailed: report.hasFailed,
    isSaving,
    isTicked,
    // Ticks what is on the screen in this render. If the words change, the stored text no longer
    // matches.
    setTicked: (ticked: boolean) => setTickedAgreement(ticked ? agreement : null),
    partner,
    waitsForPartner,
    // The same path that handleConfirm takes for a "no" that failed.
    declineSharing: () => refuse(handleDeclinePartnerSharing),
    checkAgain: readAnew,
    handleReturnToReportWorkspace: () => resetReportToWorkspace(navigation),
    back,
    handleSelectPathway,
    // A function, because changing a ref draws nothing: it has to be asked at the moment of the
    // tap.
    isChoosing: () => choosing.current !== null,
    navigateToEditRoute,
    readStatement,
    handleStartFreshDraft,
    handleCancel,
    handleConfirm,
  };
}

/**
 * Three endings: "off" means sharing was turned off, "stopped" that it has ended, and anything
 * else that the request to stop is still open, which is why that one is a warning.
 */
function describeDecline(
  outcome: Awaited<ReturnType<typeof declineSharing>>,
  partnerId: string,
  isForPartner: boolean,
): ToastRequest {
  const { review, caseDetail, partnerShortName } = getPartnerSharingCopyFor(partnerId);
  if (outcome === 'off') {
    // For a referral by the partner itself other words are needed than for a report that was
    // merely shared along.
    const notForPartner = withPartnerName(STOP_SHARING_COPY.waitingDone, partnerShortName);
    const message = isForPartner ? notForPartner : review.turnedOffToastBody;
    return { title: review.turnedOffToastTitle, message, variant: 'info' };
  }
  if (outcome === 'stopped')
    return { title: caseDetail.stopDoneTitle, message: caseDetail.stopDoneBody, variant: 'info' };
  const { asked, goesByItself } = STOP_SHARING_COPY;
  const message = withPartnerName(`${asked} ${goesByItself}`, partnerShortName);
  return { title: caseDetail.stopPendingTitle, message, variant: 'warning' };
}

export type ConsentGate = ReturnType<typeof useConsentGate>;
