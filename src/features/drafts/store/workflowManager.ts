// Only the start of the app and a restore call this file.
// Stores tasks that have several steps, encrypted on the phone, so that a restored backup can continue them.
import { registerAppResetHandler } from '~/core/appReset';
import { ErrorCategory, ErrorSeverity, errorHandler } from '~/core/diagnostics/errorHandler';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { WORKFLOW_KEY_PREFIX } from '~/core/storage/storageKeys';
import { createWriteQueue } from '~/core/storage/writeQueue';
import { randomText } from '../files/randomText';
import {
  advanceFrom,
  validateStepData,
  type WorkflowConfig,
  type WorkflowData,
  type WorkflowRecord,
  type WorkflowStep,
  type WorkflowStepDefinition,
  withCurrentStep,
  withProgress,
  withStep,
} from '../record/workflowRecord';

type Listener = (workflow: WorkflowRecord) => void;

/**
 * The map in memory is the working copy and storage follows it. A change builds a new record from
 * the old one and passes it to `update` or `put`, which replace it in the map, store it and tell
 * the listeners. Records are never altered in place here, so a listener can compare an old one
 * with a new one.
 */
export class WorkflowStateManager {
  private workflows = new Map<string, WorkflowRecord>();
  /**
   * Kept apart from the workflows, so that listeners survive a restore and can be added before
   * their workflow is loaded.
   */
  private readonly listeners = new Map<string, Set<Listener>>();
  /** Writes run one after the other, so that the last state is the one that is stored. */
  private readonly write = createWriteQueue();

  constructor() {
    // Nobody waits for this, so a new manager may seem empty at first. Workflows created in the
    // meantime are kept, as `replace` is false.
    this.load({ replace: false }).catch(startEmpty);
    registerAppResetHandler((reason) => {
      // A save that is still queued finds no record afterwards and writes nothing. Other reasons
      // for a reset leave the workflows in memory.
      if (reason === 'privacy-delete') this.workflows.clear();
    });
  }

  async createWorkflow(
    type: string,
    steps: WorkflowStepDefinition[],
    config: Partial<WorkflowConfig> = {},
  ): Promise<string> {
    const now = new Date();
    // Type, milliseconds and random text, as in `onboarding_1767225600000_` and the random part,
    // which keeps two workflows of the same millisecond apart.
    const id = `${type}_${now.getTime()}_${randomText(6)}`;
    const workflow: WorkflowRecord = {
      id,
      type,
      status: 'not_started',
      steps: Object.fromEntries(steps.map((step) => [step.id, { ...step, status: 'pending', errors: [] }])),
      stepOrder: steps.map((step) => step.id),
      data: {},
      metadata: { createdAt: now, updatedAt: now, progress: 0, version: '1.0' },
      config: { allowSkipping: false, saveOnEachStep: true, autoAdvance: true, ...config },
    };
    // Must come before the save, which takes the record from the map. This first save happens even
    // if `saveOnEachStep` is off.
    this.workflows.set(id, workflow);
    await this.save(id);
    return id;
  }

  async startWorkflow(id: string): Promise<boolean> {
    const workflow = this.require(id);
    if (workflow.status !== 'not_started' && workflow.status !== 'paused') {
      throw new Error(`Cannot start workflow in status: ${workflow.status}`);
    }
    const now = new Date();
    const started: WorkflowRecord = {
      ...workflow,
      status: 'in_progress',
      metadata: { ...workflow.metadata, startedAt: now },
    };
    // A paused workflow goes on at the step where it stopped. One without steps has no first step
    // and is merely marked as started.
    const first = started.currentStepId === undefined ? started.stepOrder[0] : undefined;
    return this.update(first === undefined ? started : withCurrentStep(started, first, now));
  }

  pauseWorkflow(id: string): Promise<boolean> {
    return this.update({ ...this.require(id), status: 'paused' });
  }

  cancelWorkflow(id: string): Promise<boolean> {
    return this.update({ ...this.require(id), status: 'cancelled' });
  }

  /** Returns false if the data breaks the step's rules; its errors then say why. */
  async completeStep(id: string, stepId: string, data?: WorkflowData): Promise<boolean> {
    const workflow = this.require(id);
    const step = this.requireStep(workflow, stepId);
    // Without data there is nothing to check, and the step counts as valid.
    const { isValid, errors } = data ? validateStepData(step, data, workflow) : { isValid: true, errors: [] };
    if (!isValid) {
      // Goes to `put` directly, so the errors are stored and told but `updatedAt` stays as it was.
      await this.put(withStep(workflow, stepId, { errors }));
      return false;
    }
    const now = new Date();
    const completed = withStep(workflow, stepId, {
      status: 'completed',
      completedAt: now,
      errors: [],
      ...(data && { data: { ...step.data, ...data } }),
    });
    // The data is kept twice, with the step and for the whole workflow. New fields win over old
    // ones of the same name: `{ name: 'Al' }` followed by `{ name: 'Alice' }` leaves Alice.
    const told = { ...completed, data: { ...workflow.data, ...data } };
    const moved = workflow.config.autoAdvance ? advanceFrom(told, stepId, now, 'completed') : told;
    // Progress comes last, because it must count the step that was just completed.
    return this.update(withProgress(moved));
  }

  async skipStep(id: string, stepId: string): Promise<boolean> {
    const workflow = this.workflows.get(id);
    const step = workflow?.steps[stepId];
    // An unknown workflow or step gives false here, where `completeStep` would throw.
    if (!workflow?.config.allowSkipping || !step || step.required) return false;
    const skipped = withStep(workflow, stepId, { status: 'skipped' });
    const moved = workflow.config.autoAdvance ? advanceFrom(skipped, stepId, new Date()) : skipped;
    return this.update(withProgress(moved));
  }

  failStep(id: string, stepId: string, error: string): Promise<boolean> {
    const workflow = this.require(id);
    const { errors } = this.requireStep(workflow, stepId);
    // Errors add up with each failure until the step is completed, which empties them. The
    // workflow's own status does not change.
    return this.update(withStep(workflow, stepId, { status: 'failed', errors: [...errors, error] }));
  }

  async goToStep(id: string, stepId: string): Promise<boolean> {
    const workflow = this.require(id);
    const { dependencies = [] } = this.requireStep(workflow, stepId);
    // A dependency that was skipped, or that is not among the steps, also blocks the way.
    if (dependencies.some((needed) => workflow.steps[needed]?.status !== 'completed')) return false;
    const { currentStepId } = workflow;
    const left = currentStepId !== undefined && currentStepId !== stepId ? workflow.steps[currentStepId] : undefined;
    // The step that is left goes back to pending, so that it does not stay in progress beside the
    // new one. If it was completed, skipped or failed, it keeps that status.
    const freed = left?.status === 'in_progress' ? withStep(workflow, left.id, { status: 'pending' }) : workflow;
    return this.update(withCurrentStep(freed, stepId, new Date()));
  }

  updateWorkflowData(id: string, data: WorkflowData): Promise<boolean> {
    const workflow = this.require(id);
    // Merges only the top level: a nested object replaces the earlier one. The map is updated
    // before anything is awaited, so `{ a: 1 }` and `{ b: 2 }` sent together both remain.
    return this.update({ ...workflow, data: { ...workflow.data, ...data } });
  }

  getWorkflowData = (id: string): WorkflowData | null => this.workflows.get(id)?.data ?? null;

  getStepData(id: string, stepId: string): WorkflowData | null {
    const step = this.workflows.get(id)?.steps[stepId];
    // An empty object means that the step has no data yet, null that there is no such step or
    // workflow.
    return step ? (step.data ?? {}) : null;
  }

  getWorkflow = (id: string): WorkflowRecord | null => this.workflows.get(id) ?? null;
  getWorkflowsByType = (type: string) => [...this.workflows.values()].filter((workflow) => workflow.type === type);
  getWorkflowsByStatus = (status: string) =>
    [...this.workflows.values()].filter((workflow) => workflow.status === status);

  getCurrentStep(id: string): WorkflowStep | null {
    const workflow = this.workflows.get(id);
    return workflow?.steps[workflow.currentStepId ?? ''] ?? null;
  }

  getProgress = (id: string): number => this.workflows.get(id)?.metadata.progress ?? 0;

  addWorkflowListener(id: string, listener: Listener): () => void {
    const listeners = this.listeners.get(id) ?? new Set();
    // A set, so the same function added twice is called once, and one removal ends it.
    this.listeners.set(id, listeners.add(listener));
    return () => void listeners.delete(listener);
  }

  /** Replaces the tasks in memory with the stored ones. If one can't be read, nothing changes. */
  async rehydrateFromStorage(): Promise<void> {
    await this.load({ replace: true });
    // Listeners are told only when all workflows are in place. Those of a workflow that the
    // restore dropped hear nothing.
    for (const workflow of this.workflows.values()) this.tell(workflow);
  }

  async deleteWorkflow(id: string): Promise<boolean> {
    // Memory goes first, so that a save still waiting in the queue finds nothing to write. The
    // removal joins the same queue and therefore comes after a write that is already running. On
    // false the workflow is gone from memory, but its stored copy may remain.
    this.workflows.delete(id);
    this.listeners.delete(id);
    try {
      await this.write(() => encryptedKeyValueStore.removeItem(WORKFLOW_KEY_PREFIX + id));
      return true;
    } catch {
      return false;
    }
  }

  private require(id: string): WorkflowRecord {
    const workflow = this.workflows.get(id);
    if (!workflow) throw new Error(`Workflow ${id} not found`);
    return workflow;
  }

  private requireStep(workflow: WorkflowRecord, stepId: string): WorkflowStep {
    const step = workflow.steps[stepId];
    if (!step) throw new Error(`Step ${stepId} not found in workflow ${workflow.id}`);
    return step;
  }

  /**
   * The result is always true, so that callers can return it as their own success; failures show
   * as false or an exception before this point.
   */
  private async update(workflow: WorkflowRecord): Promise<true> {
    await this.put({ ...workflow, metadata: { ...workflow.metadata, updatedAt: new Date() } });
    return true;
  }

  private async put(workflow: WorkflowRecord): Promise<void> {
    this.workflows.set(workflow.id, workflow);
    // Listeners wait for the save, and are told even if it failed, since `save` does not throw.
    // With `saveOnEachStep` off, the change lives in memory only.
    if (workflow.config.saveOnEachStep) await this.save(workflow.id);
    this.tell(workflow);
  }

  private async save(id: string): Promise<void> {
    try {
      await this.write(async () => {
        // Looked up when its turn comes, not when it was asked for. Several queued saves thus all
        // write the newest state, and a deleted workflow is not written back.
        const workflow = this.workflows.get(id);
        if (workflow) await encryptedKeyValueStore.setItem(WORKFLOW_KEY_PREFIX + id, JSON.stringify(workflow));
      });
    } catch (error) {
      // The failure is reported without an alert and goes no further: the change stays in memory,
      // and the next save stores it along.
      await errorHandler.handleError(error, ErrorCategory.STORAGE, ErrorSeverity.MEDIUM, { showAlert: false });
    }
  }

  private tell(workflow: WorkflowRecord): void {
    for (const listener of this.listeners.get(workflow.id) ?? []) {
      try {
        listener(workflow);
      } catch {}
    }
  }

  /**
   * Collects everything in a map of its own first. One entry that can't be decrypted or parsed
   * ends the loading before the workflows in memory are touched.
   */
  private async load({ replace }: { replace: boolean }): Promise<void> {
    const keys = (await encryptedKeyValueStore.getAllKeys()).filter((key) => key.startsWith(WORKFLOW_KEY_PREFIX));
    const read = new Map<string, WorkflowRecord>();
    for (const key of keys) {
      const text = await encryptedKeyValueStore.getItem(key);
      // An entry may have been removed since the keys were listed.
      if (!text) continue;
      const workflow: WorkflowRecord = JSON.parse(text, reviveTimes);
      read.set(workflow.id, workflow);
    }
    // Later entries win, so a stored workflow replaces the one in memory with the same id. The map
    // is read only now, after all waiting, and so includes what was created during the loading.
    this.workflows = new Map([...(replace ? [] : this.workflows), ...read]);
  }
}

const TIMES = ['createdAt', 'updatedAt', 'startedAt', 'completedAt'];
/**
 * JSON turns dates into strings, and this turns them back. It goes by the field's name at any
 * depth, so a string called `createdAt` inside a workflow's data becomes a date as well.
 */
const reviveTimes = (key: string, value: unknown) =>
  TIMES.includes(key) && typeof value === 'string' ? new Date(value) : value;

/** Tasks that can't be read at the start are read again when a backup is restored. */
function startEmpty(): void {}

/**
 * Loading starts as soon as this module is imported.
 */
export const workflowManager = new WorkflowStateManager();
