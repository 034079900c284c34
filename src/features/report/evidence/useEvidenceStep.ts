import { isPhoneFull } from '~/core/storage/isPhoneFull';
import type { OpenReport } from '~/features/drafts/open/useReport';
import type { IncidentStep } from '~/features/drafts/record/draftRecord';
import { getOptionalReportStepSkipTarget } from '~/features/drafts/record/wizardSteps';
import { DRAFT_COPY } from '~/i18n/draftsCopy';
import { EVIDENCE_STEP_COPY as COPY } from '~/i18n/reportCopy';
import { useToast } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { isReportUnavailable } from '../ReportUnavailable';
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
  const { report } = step;
  const { draftId, draftData } = report;
  const { show } = useToast();

  const edits = useEvidenceEdits(draftId, draftData);
  const [isSelecting, select] = useEvidenceSelection(draftId, step.tellUnavailable);
  const capture = useEvidenceCapture(select, draftData && draftId);
  // The order matters: the listeners for going back run in this order, the question first.
  useRecordingLeaveGuard(step.navigation);
  const goBack = useReportWizardBack(step.navigation, step.stepBefore);
  const [isFinishing, run] = useBusy();
  const isBlocked = isSelecting || capture.recording !== null;

  type Change = Parameters<OpenReport['saveDraftPatch']>[0];
  async function keep(change?: Change) {
    // If the report was deleted meanwhile, leaving a field must not bring it back.
    if (!(await edits.save())) return;
    if (change || report.hasUnsavedChanges) await report.saveDraftPatch(change ?? {});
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
      if (!(await edits.save())) return null;
      const completedSteps = [...new Set([...(draftData?.completedSteps ?? []), ...steps])];
      return report.saveDraftPatch({ completedSteps, currentStep: 'ConsentGate' });
    });

  async function goOn() {
    if (!isBlocked && (await finish(['EvidenceDetail']))) step.noteComplete();
  }

  const isEmpty = !draftData?.mediaFiles?.length && !draftData?.textEvidence?.trim();
  const skipTarget = isEmpty && !isBlocked ? getOptionalReportStepSkipTarget(draftData, 'EvidenceDetail') : undefined;

  async function skip() {
    if (skipTarget && (await finish(skipTarget.stepsToComplete))) show({ title: COPY.skipped, variant: 'info' });
  }

  return {
    report,
    edits,
    select,
    capture,
    save,
    /** A file is being picked, copied or removed. */
    isSelecting,
    isFinishing: isFinishing || report.presence === 'opening',
    isBlocked,
    goBack,
    goOn: () => run(goOn),
    progress: {
      draft: draftData,
      isSaving: report.hasUnsavedChanges || report.isSaving || isFinishing,
      lastSaved: report.lastSaved,
      error: report.error,
      showSaveStatus: !isReportUnavailable(report),
      ...(skipTarget && { onSkipOptionalSteps: () => void run(skip), skipOptionalDisabled: isFinishing }),
    },
  };
}
