// A task with ordered steps, and the rules for moving between them.
export const WorkflowType = {
  INCIDENT_REPORTING: 'incident_reporting',
  CASE_MANAGEMENT: 'case_management',
  SHARING_WORKFLOW: 'sharing_workflow',
  ONBOARDING: 'onboarding',
  SETTINGS_CONFIGURATION: 'settings_configuration',
} as const;

export const WorkflowStatus = {
  NOT_STARTED: 'not_started',
  IN_PROGRESS: 'in_progress',
  PAUSED: 'paused',
  COMPLETED: 'completed',
  FAILED: 'failed',
  CANCELLED: 'cancelled',
} as const;
type Status = (typeof WorkflowStatus)[keyof typeof WorkflowStatus];

export type WorkflowData = Record<string, unknown>;

export type StepValidationRule = {
  field: string;
  type: 'required' | 'minLength' | 'maxLength' | 'pattern' | 'custom';
  /**
   * The limit for the two length rules and the expression for `pattern`. The rules `required` and
   * `custom` don't read it.
   */
  value?: unknown;
  message: string;
  /** Functions can't be stored; a rule without one always passes. */
  validator?: (value: unknown, data: WorkflowData, workflow: WorkflowRecord) => boolean;
};

export type WorkflowStepDefinition = {
  id: string;
  required?: boolean;
  /** Steps that must be completed before a jump to this one. */
  dependencies?: string[];
  validationRules?: StepValidationRule[];
} & Record<string, unknown>;

export type WorkflowStep = WorkflowStepDefinition & {
  status: 'pending' | 'in_progress' | 'completed' | 'skipped' | 'failed';
  errors: string[];
  startedAt?: Date;
  completedAt?: Date;
  data?: WorkflowData;
};

export type WorkflowConfig = { allowSkipping: boolean; saveOnEachStep: boolean; autoAdvance: boolean };

export type WorkflowRecord = {
  id: string;
  type: string;
  status: Status;
  steps: Record<string, WorkflowStep>;
  /**
   * Decides what comes next; `steps` is only looked up by id. The length of this list is also what
   * progress is measured against.
   */
  stepOrder: string[];
  currentStepId?: string;
  data: WorkflowData;
  metadata: {
    createdAt: Date;
    updatedAt: Date;
    startedAt?: Date;
    completedAt?: Date;
    progress: number;
    version: '1.0';
  };
  config: WorkflowConfig;
};

/**
 * Checks every rule and gives the messages of all that failed, in the order of the rules. It only
 * reports: the `errors` of the step stay as they are until a caller stores them. A step without
 * rules is valid.
 */
export function validateStepData(step: WorkflowStep, data: WorkflowData, workflow: WorkflowRecord) {
  const errors = (step.validationRules ?? [])
    .filter((rule) => !passes(rule, data, workflow))
    .map(({ message }) => message);
  return { isValid: errors.length === 0, errors };
}

function passes(
  { type, field, value: limit, validator }: StepValidationRule,
  data: WorkflowData,
  workflow: WorkflowRecord,
) {
  const value = data[field];
  switch (type) {
    case 'required':
      // 0, `false` and a text of spaces count as filled in.
      return value !== undefined && value !== null && value !== '';
    case 'minLength':
      return typeof value === 'string' && value.length >= Number(limit);
    case 'maxLength':
      // Anything but a text fails, so a missing value doesn't pass as short enough.
      return typeof value === 'string' && value.length <= Number(limit);
    case 'pattern':
      // Building a new expression also drops the `lastIndex` of a stored one, which with a global
      // flag could make the same text pass and fail in turn. It matches anywhere in the text
      // unless it has anchors.
      return typeof value === 'string' && new RegExp(limit as string | RegExp).test(value);
    case 'custom':
      // Only `false` fails. Without a validator the result is `undefined`, which passes.
      return validator?.(value, data, workflow) !== false;
    default:
      return true;
  }
}

/** Moves to the next step. After the last one the workflow gets the status `atEnd`. */
export function advanceFrom(workflow: WorkflowRecord, stepId: string, now: Date, atEnd?: 'completed'): WorkflowRecord {
  const at = workflow.stepOrder.indexOf(stepId);
  // An unknown id gives -1, and without this check -1 + 1 would lead to the first step.
  const next = at >= 0 ? workflow.stepOrder[at + 1] : undefined;
  if (next !== undefined) return withCurrentStep(workflow, next, now);
  // Without `atEnd` the last step stays current and the same object is returned.
  if (!atEnd) return workflow;
  return { ...workflow, status: atEnd, metadata: { ...workflow.metadata, completedAt: now } };
}

/**
 * Going back to a step that was completed sets it to in progress again with a new `startedAt`.
 * Dependencies are not checked here.
 */
export function withCurrentStep(workflow: WorkflowRecord, stepId: string, now: Date): WorkflowRecord {
  const started = withStep(workflow, stepId, { status: 'in_progress', startedAt: now });
  return { ...started, currentStepId: stepId };
}

/**
 * Copies each level that changes, so the record passed in stays as it was. An unknown id gives
 * back the same record.
 */
export function withStep(workflow: WorkflowRecord, stepId: string, change: Partial<WorkflowStep>): WorkflowRecord {
  const step = workflow.steps[stepId];
  return step ? { ...workflow, steps: { ...workflow.steps, [stepId]: { ...step, ...change } } } : workflow;
}

/** Skipped steps don't count. */
export function withProgress(workflow: WorkflowRecord): WorkflowRecord {
  const { stepOrder, steps, metadata } = workflow;
  const done = Object.values(steps).filter(({ status }) => status === 'completed').length;
  // With four steps, two completed and one skipped, this is 50. A workflow without steps counts as
  // 100, which also avoids dividing by zero.
  const progress = stepOrder.length === 0 ? 100 : Math.round((done / stepOrder.length) * 100);
  return { ...workflow, metadata: { ...metadata, progress } };
}
