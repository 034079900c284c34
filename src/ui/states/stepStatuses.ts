export type StepStatus = 'complete' | 'current' | 'upcoming' | 'error' | 'skipped';

export type ProgressStep = {
  id: string;
  label: string;
  description?: string;
  /** Wins over what follows from the current step. */
  status?: StepStatus;
};

export function stepStatuses(steps: readonly ProgressStep[], currentStepId?: string): StepStatus[] {
  // Without a known current step the first one is.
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
