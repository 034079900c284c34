// Nothing in the app uses this at present.
export type StepStatus = 'complete' | 'current' | 'upcoming' | 'error' | 'skipped';

export type ProgressStep = {
  id: string;
  label: string;
  description?: string;
  /** Overrides the status that results from the current step. */
  status?: StepStatus;
};

export function stepStatuses(steps: readonly ProgressStep[], currentStepId?: string): StepStatus[] {
  // If no current step is known, the first one is.
  const current = Math.max(
    0,
    steps.findIndex((step) => step.id === currentStepId),
  );
  return steps.map((step, index) => {
    if (step.status) return step.status;
    if (index === current) return 'current';
    return index < current ? 'complete' : 'upcoming';
  });
}
