import type { ReportProgressSnapshot, ReportStepProgress } from '~/features/drafts/record/wizardSteps';

/** The step a report is at: the current one, else the first that is still open, else the last. */
export function focusStep({ steps }: ReportProgressSnapshot): ReportStepProgress | undefined {
  return (
    steps.find(({ status }) => status === 'current') ??
    steps.find(({ status }) => status === 'upcoming') ??
    steps.at(-1)
  );
}
