import { isPhoneFull } from '~/core/storage/isPhoneFull';
import type { DraftState } from '~/features/drafts/open/useDraftState';
import type { IncidentStep } from '~/features/drafts/record/draftRecord';
import { getOptionalReportStepSkipTarget } from '~/features/drafts/record/wizardSteps';
import { DRAFT_COPY } from '~/i18n/draftsCopy';
import { EVIDENCE_STEP_COPY as COPY } from '~/i18n/reportCopy';
import { useToast } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { useReportStep } from '../useReportStep';
import { useReportWizardBack } from '../useReportWizardBack';
import { useEvidenceCapture } from './useEvidenceCapture';
import { useEvidenceEdits } from './useEvidenceEdits';
import { useEvidenceSelection } from './useEvidenceSelection';
import { useRecordingLeaveGuard } from './useRecordingLeaveGuard';

/** The draft that the evidence step works on, and the ways on and back. */
export function useEvidenceStep() {
  const step = useReportStep('EvidenceDetail', {
    before: 'WhereWhen',
    next: 'ConsentGate',
    screenId: 'evidence-detail',
  });
  const { identity, draftId, draft } = step;
  const { draftData } = draft;
  const { show } = useToast();

  const edits = useEvidenceEdits(draftId, draftData);
  const [isSelecting, select] = useEvidenceSelection(draftData && draftId, step.tellOpening);
  const capture = useEvidenceCapture(select, draftData && draftId);
  // The order matters: the listeners for going back run in this order, the question first.
  useRecordingLeaveGuard(step.navigation);
  const goBack = useReportWizardBack(step.navigation, step.stepBefore);
  const [isFinishing, run] = useBusy();
  const isBlocked = isSelecting || capture.recording !== null;

  type Change = Parameters<DraftState['saveDraftPatch']>[0];
  async function keep(change?: Change) {
    // If the report was deleted meanwhile, leaving a field must not bring it back.
    if (!(await edits.save())) return;
    if (change || draft.hasUnsavedChanges) await draft.saveDraftPatch(change ?? {});
  }
  /** Text that could not be saved stays in its field and is included in the next save. */
  const save = (change?: Change) =>
    keep(change).catch((error) => {
      const message = isPhoneFull(error) ? DRAFT_COPY.phoneFull : COPY.tryAgainMessage;
      show({ title: COPY.saveIncompleteTitle, message, variant: 'error' });
    });

  /** Keeps everything, marks the steps as done and opens the review. */
  const finish = (steps: readonly IncidentStep[]) =>
    step.finish(async () => {
      if (!(await edits.save())) return false;
      const completedSteps = [...new Set([...(draftData?.completedSteps ?? []), ...steps])];
      return draft.saveDraftPatch({ completedSteps, currentStep: 'ConsentGate' });
    });

  async function goOn() {
    if (!isBlocked && (await finish(['EvidenceDetail']))) step.noteComplete();
  }

  const isEmpty = !draftData?.mediaFiles?.length && !draftData?.textEvidence?.trim();
  const skipTarget = isEmpty && !isBlocked ? getOptionalReportStepSkipTarget(draftData, 'EvidenceDetail') : undefined;

  async function skip() {
    if (skipTarget && (await finish(skipTarget.stepsToComplete))) show({ title: COPY.skipped, variant: 'info' });
  }

  const unavailable = draftData ? null : (identity.error ?? draft.error);

  return {
    draft,
    /** Why the report is not there. */
    unavailable,
    edits,
    select,
    capture,
    save,
    /** A file is being picked, copied or removed. */
    isSelecting,
    isFinishing: isFinishing || identity.isResolving,
    isBlocked,
    goBack,
    goOn: () => run(goOn),
    progress: {
      draft: draftData,
      isSaving: draft.hasUnsavedChanges || draft.isSaving || isFinishing,
      lastSaved: draft.lastSaved,
      error: draft.error ?? identity.error,
      showSaveStatus: unavailable === null,
      ...(skipTarget && { onSkipOptionalSteps: () => void run(skip), skipOptionalDisabled: isFinishing }),
    },
  };
}
