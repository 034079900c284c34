// The queue of reports to send, and the runs that send them. Each report stays in the stored queue until it has
// arrived, was cancelled or was deleted.
import { createListeners } from '~/core/createListeners';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { getPrivacySafeErrorReason } from '~/core/diagnostics/privacyDiagnostics';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { SYNC_QUEUE_KEY } from '~/core/storage/storageKeys';
import { createWriteQueue } from '~/core/storage/writeQueue';
import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { authClient } from '~/features/session/authClient';
import { appState } from '~/phone/appState';
import { network } from '~/phone/network';
import { pauseCaseDetailCache, resumeCaseDetailCache } from './caseDetailCache';
import { isCaseSubmissionEnabled } from './caseSubmission';
import { OfflineRecords } from './offlineRecords';
import type { SendingView } from './reportState';
import {
  ConsentOutdatedError,
  isAuthMissingError,
  isUnreachable,
  PartnerRoutingConflictError,
  PrivacyDeleteSyncCancelledError,
  ReportGoneError,
  UnreachableError,
} from './submissionErrors';
import {
  buildSyncQueueRecoveryMessage,
  concernsDraft,
  hasTrouble,
  isObsoleteDraftSync,
  isSubmitOf,
  parseSyncQueue,
  type SyncBlockedReason,
  type SyncQueueItem,
} from './syncQueueItem';

export type SyncRunStatus = 'syncing' | 'success' | 'error';
export type SyncListener = (status: SyncRunStatus, progress?: number) => void;
export type NewSyncQueueItem = Omit<SyncQueueItem, 'retryCount' | 'timestamp'>;

/** Lets the sending code ask whether it may continue. */
export type SendingWatch = {
  /** Throws as soon as the report must not be sent any more. */
  check(): void;
  /** Whether the result may still be stored on this phone. */
  isWanted(): boolean;
};
export type SendReport = (report: {
  draft: ReportDraft;
  pathway: ReportPathway;
  watch: SendingWatch;
}) => Promise<unknown>;

/** Loaded when the first report is sent. */
const submit: SendReport = async (report) => {
  const { submitCase }: typeof import('./sending/submitCase') = require('./sending/submitCase');
  return submitCase(report);
};

/** The current token, and the next one after a renewal: the same if that is unknown, none if the session has ended. */
async function renewToken(): Promise<[refused: string | undefined, renewed: string | undefined]> {
  try {
    const refused = (await authClient.getSession()).data.session?.access_token;
    const session = refused ? await authClient.renewSession(refused) : null;
    return [refused, session?.access_token];
  } catch (error) {
    throw new UnreachableError(error);
  }
}

/** Failures that only the person can resolve. Normal runs skip these reports. */
const NEEDS_PERSON: readonly (SyncBlockedReason | undefined)[] = ['max_retries', 'needs_confirmation', 'needs_consent'];

export class OfflineSyncManager extends OfflineRecords {
  private held: SyncQueueItem[] = [];
  /** Until the stored queue was read it may hold more than this one, so it must not be overwritten. */
  private isRead = false;
  private sendingDraftId: string | null = null;
  private view: SendingView | null = null;
  private readonly followers = new Set<() => void>();
  private isOnline = true;
  private isPausedForDelete = false;
  /** Increases with every pause and reset, so that work that started before stops. */
  private generation = 0;
  private run: Promise<void> | null = null;
  /** True while a run still looks for reports; it then also finds new ones. */
  private isLooking = false;
  private readonly listeners = createListeners<[status: SyncRunStatus, progress?: number]>();
  private readonly inTurn = createWriteQueue();
  private readonly send: SendReport;

  constructor(send: SendReport = submit) {
    super();
    this.send = send;
    network.onChange(({ isConnected }) => {
      const wasOnline = this.isOnline;
      this.isOnline = isConnected ?? true;
      if (this.isOnline && !wasOnline) this.sendWaiting();
    });
    appState.onChange((state) => {
      if (state === 'active') this.sendWaiting();
    });
    void this.loadSyncQueue();
  }

  private get items(): SyncQueueItem[] {
    return this.held;
  }

  private set items(items: SyncQueueItem[]) {
    this.held = items;
    this.tell();
  }

  private tell(): void {
    this.view = this.isRead ? { items: this.held, sendingDraftId: this.sendingDraftId } : null;
    for (const follower of [...this.followers]) follower();
  }

  /** The listener is called whenever `getSendingView()` has changed. */
  followQueue(listener: () => void): () => void {
    this.followers.add(listener);
    return () => {
      this.followers.delete(listener);
    };
  }

  /** `null` until the stored queue was read. */
  getSendingView(): SendingView | null {
    return this.view;
  }

  isNetworkAvailable(): boolean {
    return this.isOnline;
  }

  getSyncQueueSize(): number {
    return this.items.length;
  }

  getSyncQueueItems(): SyncQueueItem[] {
    return [...this.items];
  }

  getSyncQueueRecoveryMessage(): string | undefined {
    return buildSyncQueueRecoveryMessage(this.items);
  }

  addSyncCallback(listener: SyncListener): () => void {
    return this.listeners.add(listener);
  }

  private notify(status: SyncRunStatus, progress?: number): void {
    this.listeners.tell(status, progress);
  }

  /** Reports that were added before the first read are kept. Without `throwOnFailure` an error is only noted. */
  loadSyncQueue(throwOnFailure = false): Promise<void> {
    return this.settle(
      this.inTurn(() => this.read()),
      'sync queue could not be read',
      throwOnFailure,
    );
  }

  saveSyncQueue(throwOnFailure = false): Promise<void> {
    return this.settle(
      this.inTurn(() => this.write()),
      'sync queue could not be saved',
      throwOnFailure,
    );
  }

  private async settle(work: Promise<void>, message: string, throwOnFailure: boolean): Promise<void> {
    try {
      await work;
    } catch (error) {
      noteFailure(message, error);
      if (throwOnFailure) throw error;
    }
  }

  private async read(): Promise<void> {
    if (this.isRead) return;
    const text = await encryptedKeyValueStore.getItem(SYNC_QUEUE_KEY);
    const stored = text ? parseSyncQueue(text) : [];
    // The queue was reset meanwhile.
    if (this.isRead) return;
    const current = stored.filter((item) => !isObsoleteDraftSync(item) && !this.isReplaced(item));
    this.isRead = true;
    this.items = [...current, ...this.items];
    if (current.length < stored.length) await this.write();
  }

  /** True if a newer entry, added before the stored queue was read, replaces this one. */
  private isReplaced(stored: SyncQueueItem): boolean {
    return this.items.some(({ id, data }) => id === stored.id || isSubmitOf(stored, data.draftId));
  }

  private async write(): Promise<void> {
    await this.read();
    // Removing needs no encryption key, so the queue can always be emptied.
    if (this.items.length === 0) await encryptedKeyValueStore.removeItem(SYNC_QUEUE_KEY);
    else await encryptedKeyValueStore.setItem(SYNC_QUEUE_KEY, JSON.stringify(this.items));
  }

  /** Call this after a restored backup has replaced the stored queue. */
  async rehydrateFromStorage(): Promise<void> {
    await this.inTurn(async () => {
      const before = this.items;
      this.items = [];
      this.isRead = false;
      try {
        await this.read();
      } catch (error) {
        this.items = before;
        throw error;
      }
    });
    this.notify('success');
  }

  /** Queues a draft once. The same request again changes nothing; another next step replaces the first. */
  async addToSyncQueue(item: NewSyncQueueItem): Promise<void> {
    if (isObsoleteDraftSync(item)) return;
    await this.loadSyncQueue();
    const waiting = this.items.find((other) => item.type === 'submit' && isSubmitOf(other, item.data.draftId));
    if (waiting && waiting.data.pathway === item.data.pathway) return this.saveSyncQueue();
    const added: SyncQueueItem = { ...item, retryCount: 0, timestamp: new Date() };
    this.items = [...this.items.filter((other) => other !== waiting), added];
    try {
      await this.saveSyncQueue(true);
    } catch (error) {
      this.items = [...(waiting ? [waiting] : []), ...this.items.filter(({ id }) => id !== added.id)];
      throw error;
    }
    this.sendWaiting();
  }

  removeSubmitQueueItemsForDraft(draftId: string): Promise<number> {
    return this.remove(draftId, (item) => item.type === 'submit' && concernsDraft(item, draftId.trim()));
  }

  removeQueueItemsForDraft(draftId: string): Promise<number> {
    return this.remove(draftId, (item) => concernsDraft(item, draftId.trim()));
  }

  /**
   * A running job stops at once. If the change can't be stored, the report returns to the queue so that the caller can
   * try again.
   */
  private async remove(draftId: string, isMeant: (item: SyncQueueItem) => boolean): Promise<number> {
    if (!draftId.trim()) return 0;
    await this.loadSyncQueue(true);
    const removed = this.items.filter(isMeant);
    if (removed.length === 0) return 0;
    this.items = this.items.filter((item) => !isMeant(item));
    try {
      await this.saveSyncQueue(true);
    } catch (error) {
      this.items = [...removed, ...this.items];
      throw error;
    }
    this.notify(this.items.some(hasTrouble) ? 'error' : 'success');
    return removed.length;
  }

  pauseForPrivacyDelete(): void {
    pauseCaseDetailCache();
    this.isPausedForDelete = true;
    this.generation += 1;
  }

  resumeAfterPrivacyDeleteCancel(): void {
    resumeCaseDetailCache();
    this.isPausedForDelete = false;
    this.sendWaiting();
  }

  isPrivacyDeleteSyncCancelled(error: unknown): boolean {
    return error instanceof PrivacyDeleteSyncCancelledError;
  }

  /** Empties the queue and all offline records, even if one of them fails. */
  async reset({ throwOnFailure = false } = {}): Promise<void> {
    this.isPausedForDelete = false;
    this.generation += 1;
    this.isRead = true;
    this.items = [];
    const failed: string[] = [];
    const attempt = async (part: string, work: Promise<void>) => {
      try {
        await work;
      } catch (error) {
        noteFailure(`${part} could not be cleared`, error);
        failed.push(part);
      }
    };
    await attempt(
      'sync queue',
      this.inTurn(() => this.write()),
    );
    await attempt('offline cache', this.clearAllOfflineData());
    if (throwOnFailure && failed.length > 0) {
      throw new Error(`Unable to clear all offline data (${failed.join(', ')}).`);
    }
  }

  getStorageInfo() {
    return this.measure(this.items.length);
  }

  /** Starts a run if that makes sense, without waiting for it. For moments when sending may work again. */
  sendWaiting(): void {
    if (!this.isOnline || this.isPausedForDelete || this.isLooking || !isCaseSubmissionEnabled()) return;
    const lastRun = this.run?.catch(() => {});
    void Promise.all([lastRun, this.loadSyncQueue()])
      .then(() => (this.items.length > 0 ? this.startSync() : undefined))
      .catch((error) => noteFailure('waiting reports could not be sent', error));
  }

  /** Sends the waiting reports, newest first. With `force` it also tries those that normal runs skip. */
  async startSync(force = false): Promise<void> {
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

  private async work(force: boolean): Promise<void> {
    await this.loadSyncQueue();
    if (this.isPausedForDelete) return this.notify('error');
    if (!this.isOnline) {
      this.notify('error');
      throw new Error('Cannot sync while offline');
    }
    if (!isCaseSubmissionEnabled()) {
      if (!this.pauseQueuedSubmissions(this.items)) return;
      await this.saveSyncQueue();
      return this.notify('error');
    }
    this.notify('syncing');
    let isComplete = false;
    this.isLooking = true;
    try {
      isComplete = await this.sendAll(force);
    } finally {
      this.isLooking = false;
      await this.saveSyncQueue();
      this.notify(isComplete ? 'success' : 'error');
    }
  }

  /** Includes reports that are added meanwhile. Returns false if some are left. */
  private async sendAll(force: boolean): Promise<boolean> {
    const { generation } = this;
    const total = this.items.length;
    const tried = new Set<string>();
    let sent = 0;
    let isComplete = true;
    for (;;) {
      const item = this.items.findLast(({ id }) => !tried.has(id));
      if (!item) return isComplete;
      if (this.isPausedForDelete || generation !== this.generation) return false;
      if (!force && NEEDS_PERSON.includes(item.blockedReason)) {
        tried.add(item.id);
        isComplete = false;
        continue;
      }
      if (!isCaseSubmissionEnabled()) {
        this.pauseQueuedSubmissions(this.items.filter(({ id }) => !tried.has(id)));
        return false;
      }
      tried.add(item.id);
      const outcome = await this.sendOne(item, generation);
      if (outcome === 'stop') return false;
      if (outcome === 'blocked') isComplete = false;
      if (outcome === 'sent') {
        sent += 1;
        this.notify('syncing', Math.min(sent / total, 1));
      }
    }
  }

  private async sendOne(item: SyncQueueItem, generation: number): Promise<'sent' | 'gone' | 'blocked' | 'stop'> {
    const { id } = item;
    this.update(id, {
      lastAttemptAt: new Date(),
      lastError: undefined,
      blockedReason: undefined,
      blockedAt: undefined,
    });
    const isWanted = () => this.items.some((other) => other.id === id);
    const check = () => {
      if (this.isPausedForDelete || generation !== this.generation) throw new PrivacyDeleteSyncCancelledError();
      if (!isWanted()) throw new ReportGoneError();
    };
    try {
      this.sendingDraftId = String(item.data.draftId);
      this.tell();
      await this.withValidSession(() => this.process(item, { check, isWanted }));
      check();
      await this.drop(id);
      return 'sent';
    } catch (error) {
      this.sendingDraftId = null;
      if (error instanceof ReportGoneError) {
        await this.drop(id);
        return 'gone';
      }
      if (this.isPrivacyDeleteSyncCancelled(error)) return 'stop';
      return await this.settleFailure(id, error);
    } finally {
      this.sendingDraftId = null;
      this.tell();
    }
  }

  private async settleFailure(id: string, error: unknown): Promise<'blocked' | 'stop'> {
    const block = (blockedReason: SyncBlockedReason, retryCount?: number) => {
      const now = new Date();
      this.update(id, {
        ...(retryCount !== undefined && { retryCount }),
        lastAttemptAt: now,
        lastError: getPrivacySafeErrorReason(error),
        blockedReason,
        blockedAt: blockedReason === 'retry_pending' ? undefined : now,
      });
    };
    if (error instanceof PartnerRoutingConflictError) {
      block('needs_confirmation');
      this.update(id, { partnerId: error.partnerId });
    } else if (error instanceof ConsentOutdatedError) block('needs_consent');
    else if (isAuthMissingError(error)) {
      block('auth_required');
      return 'stop';
    } else if (isUnreachable(error)) {
      // A missing network doesn't count as a failed attempt.
      block('retry_pending');
      if (!this.isOnline) return 'stop';
    } else {
      const { retryCount = 0, maxRetries = 0 } = this.items.find((item) => item.id === id) ?? {};
      block(retryCount + 1 >= maxRetries ? 'max_retries' : 'retry_pending', retryCount + 1);
    }
    // Each result is stored at once, because the phone may close the app at any time.
    await this.saveSyncQueue();
    return 'blocked';
  }

  /** A refused token is renewed once. The person is signed out only if the session has really ended. */
  private async withValidSession(work: () => Promise<void>): Promise<void> {
    try {
      await work();
    } catch (error) {
      if (!isAuthMissingError(error)) throw error;
      const [refused, renewed] = await renewToken();
      if (!renewed) {
        await authClient.signOut();
        throw error;
      }
      if (renewed === refused) throw new UnreachableError(error);
      await work();
    }
  }

  private async process({ type, data }: SyncQueueItem, watch: SendingWatch): Promise<void> {
    watch.check();
    if (type !== 'submit') return;
    if (typeof data.draftId !== 'string' || !data.draftId) throw new Error('Submit sync payload missing draftId');
    const draft = await draftStorage.getDraft(data.draftId);
    watch.check();
    if (!draft) {
      // A draft that can't be decrypted at the moment may become readable again, so it stays in the queue.
      await draftStorage.getAllDrafts();
      const mayComeBack = draftStorage.areDraftsOutOfReach() || draftStorage.getUnreadableDraftCount() > 0;
      throw mayComeBack ? new Error('Draft not found for submission') : new ReportGoneError();
    }
    await this.send({ draft, pathway: data.pathway as ReportPathway, watch });
  }

  private update(id: string, change: Partial<SyncQueueItem>): void {
    this.items = this.items.map((item) => (item.id === id ? { ...item, ...change } : item));
  }

  private async drop(id: string): Promise<void> {
    this.items = this.items.filter((item) => item.id !== id);
    await this.saveSyncQueue();
  }

  /** Returns whether something changed. */
  private pauseQueuedSubmissions(items: readonly SyncQueueItem[]): boolean {
    const paused = items.filter(
      ({ type, blockedReason }) =>
        type === 'submit' &&
        blockedReason !== 'auth_required' &&
        blockedReason !== 'sending_paused' &&
        !NEEDS_PERSON.includes(blockedReason),
    );
    for (const { id } of paused) this.update(id, { blockedReason: 'sending_paused', blockedAt: new Date() });
    return paused.length > 0;
  }
}

export const offlineSyncManager = new OfflineSyncManager();

/** The same functions for callers that need only one of them. */
export const storeOffline = offlineSyncManager.storeOfflineData.bind(offlineSyncManager);
export const getOffline = offlineSyncManager.getOfflineData.bind(offlineSyncManager);
export const deleteOffline = offlineSyncManager.deleteOfflineData.bind(offlineSyncManager);
export const syncNow = offlineSyncManager.startSync.bind(offlineSyncManager);
export const isOnline = offlineSyncManager.isNetworkAvailable.bind(offlineSyncManager);
export const addToQueue = offlineSyncManager.addToSyncQueue.bind(offlineSyncManager);
export const removeSubmitQueueForDraft = offlineSyncManager.removeSubmitQueueItemsForDraft.bind(offlineSyncManager);
export const removeQueueForDraft = offlineSyncManager.removeQueueItemsForDraft.bind(offlineSyncManager);
export const getSyncStatus = () => ({ queueSize: offlineSyncManager.getSyncQueueSize(), isOnline: isOnline() });
