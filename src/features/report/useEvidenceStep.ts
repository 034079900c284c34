/*
 * Joins the draft, its evidence edits, the selection lock and the capture into one object for the
 * evidence screen. The draft id comes from the route or from the identity hook, and the other
 * hooks build on it. Both ways forward, going on and skipping, pass through `finish`, which stores
 * the evidence edits first, then the completed steps, and only then opens the review. `save` is
 * the lighter way, for leaving a field, and moves nowhere.
 */
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect } from 'react';
import { EVIDENCE_STEP_COPY as COPY, REPORT_STEP_COPY, WHAT_HAPPENED_COPY } from '../../i18n/reportCopy';
import { pushReportRoute } from '../../navigation/reportNavigation';
import type { ReportStackParamList } from '../../navigation/routes';
import { useToast } from '../../ui';
import { useBusy } from '../../ui/useBusy';
import type { IncidentStep } from '../drafts/draftRecord';
import { useCompletedReportRedirect } from '../drafts/useCompletedReportRedirect';
import { type DraftState, useDraftState } from '../drafts/useDraftState';
import { useReportDraftIdentity } from '../drafts/useReportDraftIdentity';
import { getOptionalReportStepSkipTarget } from '../drafts/wizardSteps';
import { captureMeasurementEvent } from '../measurement/measurement';
import { useEvidenceCapture } from './useEvidenceCapture';
import { useEvidenceEdits } from './useEvidenceEdits';
import { useEvidenceSelection } from './useEvidenceSelection';
import { useRecordingLeaveGuard } from './useRecordingLeaveGuard';
import { useReportWizardBack } from './useReportWizardBack';

const STEP = { screenId: 'evidence-detail', taskId: 'report-flow' };
const FAILED = { ...STEP, name: 'error_outcome', outcome: 'failed', errorCode: 'storage_unavailable' };

/** The draft that the evidence step works on, and the ways on and back. */
export function useEvidenceStep() {
  const navigation = useNavigation<NativeStackNavigationProp<ReportStackParamList, 'EvidenceDetail'>>();
  const { params } = useRoute<RouteProp<ReportStackParamList, 'EvidenceDetail'>>();
  const { show } = useToast();
  const editCompleted = params?.editCompleted === true;
  // A blank id counts as none, but a usable one is passed on untrimmed: ' a ' stays ' a '.
  const routeDraftId = params?.draftId?.trim() ? params.draftId : undefined;

  const identity = useReportDraftIdentity(routeDraftId, { initialStep: 'EvidenceDetail' });
  const { draftId } = identity;
  const draft = useDraftState(draftId);
  const { draftData } = draft;
  useCompletedReportRedirect(navigation, draftData, { enabled: !editCompleted });
  // Writes an id that was not in the route back into its params. Once it is there the condition
  // fails, so this does not repeat.
  useEffect(() => {
    if (draftId && !routeDraftId) navigation.setParams({ draftId });
  }, [draftId, routeDraftId, navigation]);

  const warn = (title: string, message: string) => show({ title, message, variant: 'warning' });
  const tellOpening = () => warn(REPORT_STEP_COPY.openingTitle, identity.error ?? REPORT_STEP_COPY.waitMessage);

  const edits = useEvidenceEdits(draftId, draftData);
  // Gives the selection no id until the draft's data is there, so that an early tap leads to
  // `tellOpening` and not to work on a draft that isn't loaded.
  const [isSelecting, select] = useEvidenceSelection(draftData && draftId, tellOpening);
  const capture = useEvidenceCapture(select);
  const [isFinishing, run] = useBusy();
  const isBlocked = isSelecting || capture.recording !== null;

  // Carries `editCompleted` to the neighbouring steps only when it is true; spreading `false` adds
  // no key.
  const stepParams = (id: string) => ({ draftId: id, ...(editCompleted && { editCompleted }) });
  const stepBefore = draftId ? ({ route: 'WhereWhen', params: stepParams(draftId) } as const) : undefined;
  useRecordingLeaveGuard(navigation);
  const goBack = useReportWizardBack(navigation, stepBefore);

  /** What could not be saved stays in its field, and the next save takes it along. */
  async function save(change?: Parameters<DraftState['saveDraftPatch']>[0]) {
    // Errors end in a message here, so this resolves whether or not the save worked. `finish`
    // needs to know the outcome and calls `edits.save` itself.
    try {
      // A report that was deleted meanwhile is not brought back by leaving a field.
      if (!(await edits.save())) return;
      // The edits were stored just before. An empty patch is sent when there is no new change but
      // the draft still reports unsaved ones.
      if (change || draft.hasUnsavedChanges) await draft.saveDraftPatch(change ?? {});
    } catch {
      show({ title: COPY.saveIncompleteTitle, message: COPY.tryAgainMessage, variant: 'error' });
    }
  }

  /** Keeps everything, marks the steps as done and opens the review. False, and the person knows why, if it can't. */
  async function finish(steps: readonly IncidentStep[]): Promise<boolean> {
    if (!draftId) {
      tellOpening();
      return false;
    }
    try {
      // False means the draft is gone, which gets its own warning; a failed write rejects and
      // lands in the `catch`.
      if (!(await edits.save())) {
        warn(WHAT_HAPPENED_COPY.draftGoneTitle, WHAT_HAPPENED_COPY.draftGoneMessage);
        return false;
      }
      // The set drops repeats and keeps the order: ['WhereWhen', 'EvidenceDetail'] plus
      // 'EvidenceDetail' stays at two entries, so finishing a step twice changes nothing.
      const completedSteps = [...new Set([...(draftData?.completedSteps ?? []), ...steps])];
      // A falsy result is no exception: the person is asked to wait, no failure is measured, and
      // the review stays closed.
      if (!(await draft.saveDraftPatch({ completedSteps, currentStep: 'ConsentGate' }))) {
        warn(REPORT_STEP_COPY.loadingTitle, REPORT_STEP_COPY.waitMessage);
        return false;
      }
    } catch {
      captureMeasurementEvent(FAILED);
      show({ title: REPORT_STEP_COPY.saveFailedTitle, message: REPORT_STEP_COPY.saveFailedMessage, variant: 'error' });
      return false;
    }
    // Reached only after both writes, so the review does not open on a step that was not stored.
    pushReportRoute(navigation, 'ConsentGate', stepParams(draftId));
    return true;
  }

  async function goOn() {
    // Completion is measured only if `finish` succeeded, and only on this way; `skip` sends no
    // such event.
    if (isBlocked || !(await finish(['EvidenceDetail']))) return;
    captureMeasurementEvent({ ...STEP, name: 'step_complete', outcome: 'completed' });
  }

  // An empty file list and text of nothing but spaces both count as no evidence. Typed edits that
  // are not in the draft's data yet are not looked at.
  const isEmpty = !draftData?.mediaFiles?.length && !draftData?.textEvidence?.trim();
  const skipTarget = isEmpty && !isBlocked ? getOptionalReportStepSkipTarget(draftData, 'EvidenceDetail') : undefined;

  async function skip() {
    // The target names the steps to mark, which may be others than this one.
    if (skipTarget && (await finish(skipTarget.stepsToComplete))) show({ title: COPY.skipped, variant: 'info' });
  }

  return {
    draft,
    edits,
    select,
    capture,
    save,
    /** A file is being picked, copied or removed. */
    isSelecting,
    isFinishing: isFinishing || identity.isResolving,
    isBlocked,
    goBack,
    // Goes through `run`, like the skip below, so that both ways share `isFinishing`.
    goOn: () => run(goOn),
    progress: {
      draft: draftData,
      isSaving: draft.isSaving || isFinishing,
      lastSaved: draft.lastSaved,
      error: draft.error ?? identity.error,
      ...(skipTarget && { onSkipOptionalSteps: () => void run(skip), skipOptionalDisabled: isFinishing }),
    },
  };
}
