// Takes the waiting reports through their sending, one after the other, and decides what a failure means for the next try.

import { createListeners } from '~/core/createListeners';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { getPrivacySafeErrorReason } from '~/core/diagnostics/privacyDiagnostics';
import { isPhoneFull } from '~/core/storage/isPhoneFull';
import { isReferralByPartner } from '~/features/drafts/record/chosenChannel';
import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { isSharingWanted } from '~/features/drafts/record/partnerSharing';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { areReportsRefused, isCaseSubmissionEnabled } from '../caseSubmission';
import {
  ConsentOutdatedError,
  ConsentWithdrawnError,
  kindOfFailure,
  PartnerRoutingConflictError,
  PrivacyDeleteSyncCancelledError,
  ReportGoneError,
  retryAfterOf,
  UnreachableError,
} from '../submissionErrors';
import { isSubmitOf, isTriedAgain, type SyncBlockedReason, type SyncQueueItem } from '../syncQueueItem';
import type { SendingWatch } from './draftOnTheWay';
import type { SendingQueue } from './sendingQueue';
import { submitCase } from './submitCase';
import { noteTakenBack } from './takeBack';

export type SyncRunStatus = 'syncing' | 'success' | 'error';
export type SyncListener = (status: SyncRunStatus, progress?: number) => void;
export type SendReport = (report: {
  draft: ReportDraft;
  pathway: ReportPathway;
  watch: SendingWatch;
}) => Promise<unknown>;

/** What holds sending back: a deletion or a restore, or the question what becomes of a guest's reports. One may outlast the other. */
export type SendingHold = 'privacy' | 'question';

/** The code behind it runs when the first report is sent. */
export const submit: SendReport = async (report) => submitCase(report);

/** Only the person can resolve these. Normal runs skip such reports. */
const NEEDS_PERSON: readonly (SyncBlockedReason | undefined)[] = [
  'max_retries',
  'needs_confirmation',
  'needs_consent',
  'too_large',
];
const FIRST_WAIT_MS = 2 * 60_000;
const LONGEST_WAIT_MS = 60 * 60_000;

/** What was never tried comes before everything else. */
const lastTry = ({ lastAttemptAt }: SyncQueueItem) => lastAttemptAt?.getTime() ?? 0;

export class SendingRun {
  isOnline = true;
  private readonly holds = new Set<SendingHold>();
  /** Until the next try. It grows as long as nothing else happens, since each try costs data. */
  private wait = FIRST_WAIT_MS;
  /** Increases whenever the reports go or are replaced, so that work that started before stops. */
  private generation = 0;
  private run: Promise<void> | null = null;
  /** True while a run still looks for reports; it then also finds new ones. */
  private isLooking = false;
  private later: ReturnType<typeof setTimeout> | undefined;
  private readonly listeners = createListeners<[status: SyncRunStatus, progress?: number]>();
  private readonly queue: SendingQueue;
  private readonly send: SendReport;

  constructor(queue: SendingQueue, send: SendReport) {
    this.queue = queue;
    this.send = send;
  }

  onStatus(listener: SyncListener): () => void {
    return this.listeners.add(listener);
  }

  tell(status: SyncRunStatus, progress?: number): void {
    if (progress === undefined) this.listeners.tell(status);
    else this.listeners.tell(status, progress);
  }

  get isPaused(): boolean {
    return this.holds.size > 0;
  }

  /** What is being sent stops before the next thing leaves. */
  pause(hold: SendingHold): void {
    this.holds.add(hold);
  }

  /** What has not stopped yet goes on, and what has stopped begins again, unless something else still holds it back. */
  resume(hold: SendingHold): void {
    this.holds.delete(hold);
    this.startAfterRun();
  }

  /** Not before the end of a run that is under way: it has passed some reports already. */
  startAfterRun(): void {
    void Promise.resolve(this.run?.catch(() => {})).then(() => this.startSoon());
  }

  /** What is being sent belongs to reports that were replaced: it doesn't go on. */
  breakOff(): void {
    this.generation += 1;
  }

  /** As when the app starts, but an open question stays open. */
  reset(): void {
    this.holds.delete('privacy');
    this.breakOff();
    clearTimeout(this.later);
  }

  /** Starts a run if that makes sense, without waiting for it. */
  startSoon(wait = FIRST_WAIT_MS): void {
    this.wait = wait;
    if (!this.isOnline || this.isPaused || this.isLooking || !isCaseSubmissionEnabled()) return;
    const lastRun = this.run?.catch(() => {});
    void Promise.all([lastRun, this.queue.load()])
      .then(() => (this.queue.items.length > 0 ? this.start() : undefined))
      .catch((error) => noteFailure('waiting reports could not be sent', error));
  }

  /** What waits says so as soon as the server takes no reports. That is nobody's failure, so no "error" is told. */
  async followServer(): Promise<void> {
    if (!areReportsRefused()) return;
    await this.queue.load();
    // While a restore replaces the stored list, nothing may be written over it.
    if (!this.isPaused && this.holdBack(this.queue.items)) await this.queue.save();
  }

  /** Newest first, but those that were cut off last. With `force` also those that wait for their person, or for the server. */
  async start(force = false): Promise<void> {
    if (force) this.wait = FIRST_WAIT_MS;
    while (this.run) {
      if (!force) return;
      await this.run.catch(() => {});
    }
    const run = this.work(force);
    this.run = run;
    try {
      await run;
    } finally {
      this.run = null;
    }
  }

  /**
   * A "no" to the partner answers what the report waited for. Stopped on its case's page, it goes without that partner like any
   * other; turned down on the review, it is confirmed there. With nobody else to go to, it no longer waits for a connection either.
   */
  async acceptRefusal(draftId: unknown): Promise<void> {
    const findWaiting = () =>
      this.queue.items.find((item) => item.blockedReason !== 'needs_consent' && isSubmitOf(item, draftId));
    if (!findWaiting()) return;
    const draft = await draftStorage.getDraft(String(draftId)).catch(() => null);
    const item = findWaiting();
    if (!draft?.partnerSharing || !item) return;
    if (isSharingWanted(draft.partnerSharing)) return;
    const isForNobody = isReferralByPartner({ ...draft, selectedPathway: item.data.pathway as ReportPathway });
    if (item.blockedReason !== 'needs_confirmation' && !isForNobody) return;
    const goes = draft.partnerSharing.withdrawnAt && !isForNobody;
    this.queue.update(item.id, {
      lastError: undefined,
      ...(goes ? { blockedReason: undefined, blockedAt: undefined } : { blockedReason: 'needs_consent' }),
    });
    await this.queue.save();
    if (goes) this.startAfterRun();
  }

  private async work(force: boolean): Promise<void> {
    await this.queue.load();
    if (this.isPaused) return this.tell('error');
    if (!this.isOnline) {
      this.tell('error');
      throw new Error('Cannot sync while offline');
    }
    if (!isCaseSubmissionEnabled()) {
      if (!this.holdBack(this.queue.items)) return;
      await this.queue.save();
      return this.tell('error');
    }
    this.tell('syncing');
    let isComplete = false;
    this.isLooking = true;
    try {
      isComplete = await this.sendAll(force);
    } finally {
      this.isLooking = false;
      this.queue.noteSending(null);
      await this.queue.save();
      this.tryAgainLater();
      this.tell(isComplete ? 'success' : 'error');
    }
  }

  /** Includes reports that are added meanwhile. Returns false if some are left. */
  private async sendAll(force: boolean): Promise<boolean> {
    const { generation } = this;
    const total = this.queue.items.length;
    const tried = new Set<string>();
    let sent = 0;
    let isComplete = true;
    for (;;) {
      // Newest first, but a long video that is cut off again and again keeps no other report here.
      const waiting = this.queue.items.filter(({ id }) => !tried.has(id)).reverse();
      const [item] = waiting.sort((one, other) => lastTry(one) - lastTry(other));
      if (!item) return isComplete;
      if (this.isPaused || generation !== this.generation) return false;
      tried.add(item.id);
      const early = (item.retryAt?.getTime() ?? 0) - Date.now();
      // The clock may have been set back since.
      const isTooEarly = early > 0 && early <= LONGEST_WAIT_MS;
      if (!force && (isTooEarly || NEEDS_PERSON.includes(item.blockedReason))) {
        isComplete = false;
        // The app may have been closed, or could not read the report, when its person said no to the partner.
        await this.acceptRefusal(item.data.draftId);
        continue;
      }
      if (!isCaseSubmissionEnabled()) {
        this.holdBack(this.queue.items.filter(({ id }) => id === item.id || !tried.has(id)));
        return false;
      }
      const outcome = await this.sendOne(item, generation);
      if (outcome === 'stop') return false;
      if (outcome === 'blocked') isComplete = false;
      if (outcome === 'sent') {
        sent += 1;
        this.tell('syncing', Math.min(sent / total, 1));
      }
    }
  }

  private async sendOne(item: SyncQueueItem, generation: number): Promise<'sent' | 'gone' | 'blocked' | 'stop'> {
    const { id } = item;
    this.queue.update(id, {
      lastAttemptAt: new Date(),
      lastError: undefined,
      blockedReason: undefined,
      blockedAt: undefined,
      retryAt: undefined,
    });
    // The phone may close the app in the middle of it, and the next start has to know.
    await this.queue.save();
    const isWanted = () => this.queue.items.some((other) => other.id === id);
    const check = () => {
      if (this.isPaused || generation !== this.generation) throw new PrivacyDeleteSyncCancelledError();
      if (!isWanted()) throw new ReportGoneError();
    };
    try {
      await this.process(item, { check, isWanted });
      check();
      await this.queue.drop(id);
      return 'sent';
    } catch (error) {
      if (error instanceof ReportGoneError || error instanceof ConsentWithdrawnError) {
        if (error instanceof ConsentWithdrawnError) await noteTakenBack(error.consentId).catch(() => {});
        await this.queue.drop(id);
        return 'gone';
      }
      if (error instanceof PrivacyDeleteSyncCancelledError) return 'stop';
      const outcome = await this.settleFailure(id, error);
      // Its person may have stopped the sharing while the partner's answer was on its way.
      await this.acceptRefusal(item.data.draftId);
      return outcome;
    }
  }

  private async process({ type, data }: SyncQueueItem, watch: SendingWatch): Promise<void> {
    watch.check();
    if (type !== 'submit') return;
    const { draftId } = data;
    if (typeof draftId !== 'string' || !draftId) throw new Error('Submit sync payload missing draftId');
    this.queue.noteSending(draftId);
    const draft = await draftStorage.getDraft(draftId).catch((error) => {
      throw new UnreachableError(error);
    });
    watch.check();
    if (!draft) {
      // A draft that can't be decrypted at the moment may become readable again, so it stays in the queue.
      await draftStorage.getAllDrafts();
      const mayComeBack = draftStorage.areDraftsOutOfReach() || draftStorage.getUnreadableDraftCount() > 0;
      throw mayComeBack ? new UnreachableError() : new ReportGoneError();
    }
    await this.send({ draft, pathway: data.pathway as ReportPathway, watch });
  }

  private async settleFailure(id: string, error: unknown): Promise<'blocked' | 'stop'> {
    const block = (blockedReason: SyncBlockedReason, change: Partial<SyncQueueItem> = {}) => {
      const now = new Date();
      this.queue.update(id, {
        lastAttemptAt: now,
        lastError: getPrivacySafeErrorReason(error),
        blockedReason,
        blockedAt: isTriedAgain({ blockedReason }) ? undefined : now,
        ...change,
      });
    };
    const kind = kindOfFailure(error);
    if (error instanceof PartnerRoutingConflictError) block('needs_confirmation', { partnerId: error.partnerId });
    else if (error instanceof ConsentOutdatedError) block('needs_consent');
    else if (kind === 'signed_out') {
      block('auth_required');
      return 'stop';
    } else if (kind === 'too_large') block('too_large');
    // What passes by itself doesn't count as a failed attempt.
    else if (kind === 'busy') {
      const wait = Math.min(retryAfterOf(error), LONGEST_WAIT_MS);
      block('server_busy', wait > 0 ? { retryAt: new Date(Date.now() + wait) } : {});
    } else if (kind === 'unreachable') {
      block(isPhoneFull(error) ? 'phone_full' : 'retry_pending');
      if (!this.isOnline) return 'stop';
    } else {
      const { retryCount = 0, maxRetries = 0 } = this.queue.items.find((item) => item.id === id) ?? {};
      block(retryCount + 1 >= maxRetries ? 'max_retries' : 'retry_pending', { retryCount: retryCount + 1 });
    }
    // Each result is stored at once, because the phone may close the app at any time.
    await this.queue.save();
    return 'blocked';
  }

  /** The network tells when it is back, but nobody tells when the server is. */
  private tryAgainLater(): void {
    clearTimeout(this.later);
    const waiting = this.queue.items.filter(isTriedAgain);
    if (waiting.length === 0) return;
    const next = Math.min(...waiting.map(({ retryAt }) => (retryAt ? retryAt.getTime() - Date.now() : 0)));
    const longer = Math.min(this.wait * 2, LONGEST_WAIT_MS);
    this.later = setTimeout(() => this.startSoon(longer), Math.min(Math.max(next, this.wait), LONGEST_WAIT_MS));
  }

  /** Only if the server takes no reports: one that can't be asked is no reason. Returns whether something changed. */
  private holdBack(items: readonly SyncQueueItem[]): boolean {
    if (!areReportsRefused()) return false;
    const paused = items.filter(
      ({ type, blockedReason }) =>
        type === 'submit' &&
        blockedReason !== 'auth_required' &&
        blockedReason !== 'sending_paused' &&
        !NEEDS_PERSON.includes(blockedReason),
    );
    for (const { id } of paused) this.queue.update(id, { blockedReason: 'sending_paused', blockedAt: new Date() });
    return paused.length > 0;
  }
}
