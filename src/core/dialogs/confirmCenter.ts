// Every question the app puts to the person goes through here: one is on screen, the others wait their turn, and each
// ends exactly once. While the calculator holds the screen nothing is asked at all.
import { holdForDecoy, isDecoyHeld, releaseDecoyHold } from '../decoyHold';
import { registerQuickExitClearer } from '../quickExitClearers';
import {
  type ConfirmBackDecision,
  type ConfirmOptions,
  canDismiss,
  decideConfirmBack,
  getCancelActionId,
  getUnaskedActionId,
} from './confirmOptions';

export type { ConfirmAction, ConfirmBackDecision, ConfirmOptions } from './confirmOptions';

export type ConfirmResult = {
  /** The chosen action, or the cancel action when the dialog closed in another way. */
  actionId: string;
  outcome: 'chosen' | 'dismissed' | 'cleared' | 'replaced' | 'no-host' | 'not-shown';
};

/** What the component that draws the dialogs has to show. */
export type ActiveDialog = {
  key: number;
  options: ConfirmOptions;
  presentation: 'modal' | 'native';
  /** Grows when the host is asked to show the dialog once more. */
  attempt: number;
};

export type ConfirmHostConfig = {
  /** How long a dialog may take to appear; without a limit it always counts as shown. */
  showTimeoutMs?: number;
  onNotShown?: (dialog: ActiveDialog) => 'native' | 'retry' | 'drop';
  /** Runs what follows a choice once the dialog has left the screen. */
  scheduleAfterClose?: (step: () => void) => void;
};

type HostListener = (active: ActiveDialog | undefined) => void;
type Presenter = (options: ConfirmOptions, reply: (actionId: string) => void) => void;

/** "replace" takes the place of a dialog that was itself asked that way; "queue" always waits. */
type ConfirmMode = 'queue' | 'replace';

type ConfirmEntry = ActiveDialog & {
  mode: ConfirmMode;
  shown: boolean;
  settle(outcome: ConfirmResult['outcome'], actionId?: string): void;
};

const toActiveDialog = ({ key, options, presentation, attempt }: ConfirmEntry): ActiveDialog => ({
  key,
  options,
  presentation,
  attempt,
});

export class ConfirmCenter {
  private active: ConfirmEntry | undefined;
  private waiting: ConfirmEntry[] = [];
  private nextKey = 1;
  /** Increases each time the queue is cleared. A choice made before that has no effect any more. */
  private generation = 0;
  private readonly hosts = new Set<HostListener>();
  private presenter: Presenter | undefined;
  private config: ConfirmHostConfig = {};
  private watchdog: ReturnType<typeof setTimeout> | undefined;
  private readonly closing = new Set<() => void>();
  private reportActionError: ((error: unknown) => void) | undefined;

  constructor() {
    registerQuickExitClearer(() => this.clearAll());
  }

  setHandler(presenter: Presenter): void {
    this.presenter = presenter;
    this.present();
  }

  clearHandler(): void {
    this.presenter = undefined;
    this.settleIfHostless();
  }

  /** Tells the host at once what is on screen, and on every change. Returns the function that detaches it. */
  attachHost(listener: HostListener): () => void {
    this.hosts.add(listener);
    listener(this.getActive());
    this.armWatchdog();
    return () => {
      this.hosts.delete(listener);
      this.settleIfHostless();
    };
  }

  configureHost(config: ConfirmHostConfig): () => void {
    this.config = config;
    this.armWatchdog();
    return () => {
      if (this.config !== config) return;
      this.config = {};
      this.disarmWatchdog();
    };
  }

  markShown(key: number): void {
    if (this.active?.key !== key) return;
    this.active.shown = true;
    this.disarmWatchdog();
  }

  setActionErrorReporter(report: (error: unknown) => void): void {
    this.reportActionError = report;
  }

  getActive(): ActiveDialog | undefined {
    return this.active && toActiveDialog(this.active);
  }

  getQueueLength(): number {
    return this.waiting.length;
  }

  isHeld(): boolean {
    return isDecoyHeld();
  }

  /** Gives the id of the action taken, whatever way the dialog ended; never fails. */
  async request(options: ConfirmOptions): Promise<string> {
    return (await this.show(options, 'replace')).actionId;
  }

  async show(options: ConfirmOptions, mode: ConfirmMode = 'queue'): Promise<ConfirmResult> {
    if (isDecoyHeld()) return { actionId: getCancelActionId(options), outcome: 'cleared' };
    if (mode === 'replace' && !this.hasHost()) return { actionId: getUnaskedActionId(options), outcome: 'no-host' };
    return new Promise((resolve) => {
      const entry: ConfirmEntry = {
        key: this.nextKey++,
        options,
        mode,
        presentation: 'modal',
        attempt: 0,
        shown: false,
        settle: (outcome, actionId = getCancelActionId(options)) => resolve({ actionId, outcome }),
      };
      const current = this.active;
      if (current && (mode === 'queue' || current.mode === 'queue')) {
        this.waiting.push(entry);
        return;
      }
      this.active = entry;
      current?.settle('replaced');
      this.present();
    });
  }

  choose(key: number, actionId: string): boolean {
    const entry = this.active;
    const action = entry?.options.actions.find(({ id }) => id === actionId);
    if (entry?.key !== key || !action) return false;
    this.advance();
    this.afterClose(entry, () => {
      void this.run(action.onPress);
      entry.settle('chosen', actionId);
    });
    return true;
  }

  dismiss(key: number): boolean {
    const entry = this.active;
    if (entry?.key !== key || !canDismiss(entry.options)) return false;
    this.advance();
    this.afterClose(entry, () => {
      void this.run(entry.options.onDismiss);
      entry.settle('dismissed');
    });
    return true;
  }

  /** Handles the phone's back button. */
  back(key: number): ConfirmBackDecision {
    if (this.active?.key !== key) return { kind: 'ignore' };
    const decision = decideConfirmBack(this.active.options);
    if (decision.kind === 'dismiss') this.dismiss(key);
    if (decision.kind === 'choose') this.choose(key, decision.actionId);
    return decision;
  }

  /** Closes all dialogs, and drops the callback of a choice that was just made. */
  clearAll(): void {
    this.generation += 1;
    const entries = this.takeAll();
    this.emit();
    for (const entry of entries) entry.settle('cleared');
    for (const step of [...this.closing]) step();
  }

  hold(): void {
    holdForDecoy();
    this.clearAll();
  }

  release(): void {
    releaseDecoyHold();
  }

  private settleIfHostless() {
    if (this.hasHost()) return;
    for (const entry of this.takeAll()) entry.settle('no-host');
  }

  private hasHost(): boolean {
    return this.presenter !== undefined || this.hosts.size > 0;
  }

  private takeAll(): ConfirmEntry[] {
    const entries = this.active ? [this.active, ...this.waiting] : [];
    this.active = undefined;
    this.waiting = [];
    this.disarmWatchdog();
    return entries;
  }

  private advance() {
    this.active = this.waiting.shift();
    this.present();
  }

  private afterClose(entry: ConfirmEntry, finish: () => void) {
    const { generation } = this;
    const step = () => {
      if (!this.closing.delete(step)) return;
      if (generation === this.generation && !isDecoyHeld()) finish();
      else entry.settle('cleared');
    };
    this.closing.add(step);
    if (this.config.scheduleAfterClose) this.config.scheduleAfterClose(step);
    else step();
  }

  private emit() {
    const active = this.getActive();
    for (const tell of [...this.hosts]) tell(active);
  }

  private present() {
    this.disarmWatchdog();
    this.emit();
    const entry = this.active;
    if (entry) {
      this.presenter?.(entry.options, (actionId) => {
        if (this.active !== entry || this.choose(entry.key, actionId)) return;
        this.advance();
        entry.settle('chosen', actionId);
      });
    }
    this.armWatchdog();
  }

  private armWatchdog() {
    const entry = this.active;
    const { showTimeoutMs = 0, onNotShown } = this.config;
    if (!entry || entry.shown || this.watchdog !== undefined || showTimeoutMs <= 0 || this.hosts.size === 0) return;
    this.watchdog = setTimeout(() => {
      this.watchdog = undefined;
      const decision = onNotShown?.(toActiveDialog(entry)) ?? 'drop';
      if (decision === 'native') {
        entry.presentation = 'native';
        entry.shown = true;
        this.emit();
      } else if (decision === 'retry') {
        entry.attempt += 1;
        this.emit();
        this.armWatchdog();
      } else {
        this.advance();
        entry.settle('not-shown');
      }
    }, showTimeoutMs);
  }

  private disarmWatchdog() {
    clearTimeout(this.watchdog);
    this.watchdog = undefined;
  }

  /** Never fails: the callbacks of the answer report their own errors. */
  private async run(callback: (() => unknown) | undefined): Promise<void> {
    try {
      await callback?.();
    } catch (error) {
      this.reportActionError?.(error);
    }
  }
}

export const confirmCenter = new ConfirmCenter();
