// The one way to everything that waits to be sent: `SendingQueue` holds it, `SendingRun` sends it.
import { subscribeToRuntimeConfig } from '~/core/config/runtimeConfig';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { onConsentWithdrawn } from '~/features/consents/consentLedger';
import { randomText } from '~/features/drafts/files/randomText';
import type { ReportPathway } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { appState } from '~/phone/appState';
import { network } from '~/phone/network';
import { pauseCaseDetailCache, resumeCaseDetailCache } from './caseDetailCache';
import { OfflineRecords } from './offlineRecords';
import { getAgreementToQueue, noteQueuingEnded } from './sending/agreedReports';
import { type NewSyncQueueItem, SendingQueue } from './sending/sendingQueue';
import { type SendingHold, SendingRun, type SendReport, type SyncListener, submit } from './sending/sendingRun';
import { noteTakenBack } from './sending/takeBack';
import type { SendingView } from './state/reportState';
import { PrivacyDeleteSyncCancelledError } from './submissionErrors';
import {
  buildSyncQueueRecoveryMessage,
  concernsDraft,
  hasTrouble,
  isObsoleteDraftSync,
  isSubmitOf,
  type SyncBlockedReason,
  type SyncQueueItem,
} from './syncQueueItem';

export type { NewSyncQueueItem } from './sending/sendingQueue';
export type { SendReport, SyncListener, SyncRunStatus } from './sending/sendingRun';

const MAX_RETRIES = 3;
const LOOK_FOR_ROOM_MS = 2 * 60_000;

export class OfflineSyncManager extends OfflineRecords {
  private readonly queue = new SendingQueue();
  private readonly run: SendingRun;
  /** Queues what could not be queued when its person agreed to it. */
  private queuingRest: Promise<void> | null = null;
  private lookingForRoom: ReturnType<typeof setTimeout> | undefined;

  constructor(send: SendReport = submit) {
    super();
    this.run = new SendingRun(this.queue, send);
    let wasReachable = false;
    network.onChange(({ isConnected, isInternetReachable }) => {
      const wasOnline = this.run.isOnline;
      this.run.isOnline = isConnected ?? true;
      if (this.run.isOnline && !wasOnline) this.sendWaiting();
      // The phone may have told of a connection before data flowed. What was tried then may hang.
      else if (isInternetReachable && !wasReachable) this.run.startAfterRun();
      wasReachable = isInternetReachable === true;
    });
    subscribeToRuntimeConfig(() => void this.run.followServer());
    appState.onChange((state) => {
      if (state === 'active') this.sendWaiting();
    });
    onConsentWithdrawn((consentId) => {
      noteTakenBack(consentId)
        .then(() => this.remove(({ data }) => data.consentId === consentId))
        // Then the next run does it. The consent is looked up before anything leaves.
        .catch((error) => noteFailure('report without a consent still waits', error));
    });
    draftStorage.subscribe((event) => event.type === 'save' && void this.run.acceptRefusal(event.draftId));
    void this.loadSyncQueue();
  }

  isNetworkAvailable(): boolean {
    return this.run.isOnline;
  }

  getSyncQueueSize(): number {
    return this.queue.items.length;
  }

  getSyncQueueItems(): SyncQueueItem[] {
    return [...this.queue.items];
  }

  getSyncQueueRecoveryMessage(): string | undefined {
    return buildSyncQueueRecoveryMessage(this.queue.items);
  }

  /** The listener is called whenever `getSendingView()` has changed. */
  followQueue(listener: () => void): () => void {
    return this.queue.follow(listener);
  }

  /** `null` until the stored queue was read. */
  getSendingView(): SendingView | null {
    return this.queue.getView();
  }

  addSyncCallback(listener: SyncListener): () => void {
    return this.run.onStatus(listener);
  }

  loadSyncQueue(throwOnFailure = false): Promise<void> {
    return this.queue.load(throwOnFailure);
  }

  saveSyncQueue(throwOnFailure = false): Promise<void> {
    return this.queue.save(throwOnFailure);
  }

  /** Call this after a restored backup has replaced the stored queue. */
  async rehydrateFromStorage(): Promise<void> {
    this.run.breakOff();
    await this.queue.readAgain();
    this.run.tell('success');
  }

  /**
   * From now on the report is sent as soon as that is possible. `blockedReason` says what is known to be missing. Rejects if this
   * phone can't note that.
   */
  async sendReport(
    report: { draftId: string; pathway: ReportPathway; consentId?: string | undefined },
    blockedReason?: SyncBlockedReason,
  ): Promise<void> {
    const id = `submit_${Date.now()}_${randomText(6)}`;
    try {
      await this.addToSyncQueue({ id, type: 'submit', data: report, maxRetries: MAX_RETRIES, blockedReason });
    } catch (error) {
      // A phone that is too full for that has room again some time.
      this.queuingRest = null;
      clearTimeout(this.lookingForRoom);
      this.lookingForRoom = setTimeout(() => void this.queueRest(), LOOK_FOR_ROOM_MS);
      throw error;
    }
    // If that can't be noted, the next start finds that it waits already, or has arrived.
    await noteQueuingEnded(report.draftId, report.consentId ?? '').catch((error) =>
      noteFailure('a queued report still seems to need queuing', error),
    );
  }

  /** Once in a run of the app, as soon as the reports can be read, and again after one could not be queued. */
  private queueRest(): Promise<void> {
    this.queuingRest ??= this.findRest().catch((error) => {
      this.queuingRest = null;
      noteFailure('reports that were agreed to could not be queued', error);
    });
    return this.queuingRest;
  }

  private async findRest(): Promise<void> {
    const drafts = await draftStorage.getAllDrafts();
    if (draftStorage.areDraftsOutOfReach()) throw new Error('Some reports are out of reach.');
    await this.queue.load(true);
    for (const draft of drafts) {
      const agreement = getAgreementToQueue(draft);
      if (!agreement) continue;
      const { recordId: consentId, pathway } = agreement;
      // What waits there may come from an earlier agreement, which is refused now.
      const isQueued = this.queue.items.some((item) => isSubmitOf(item, draft.id) && item.data.consentId === consentId);
      if (isQueued) await noteQueuingEnded(draft.id, consentId);
      else await this.sendReport({ draftId: draft.id, pathway, consentId });
    }
  }

  async addToSyncQueue(item: NewSyncQueueItem): Promise<void> {
    if (isObsoleteDraftSync(item)) return;
    await this.queue.add(item);
    this.sendWaiting();
  }

  async removeSubmitQueueItemsForDraft(draftId: string): Promise<number> {
    const id = draftId.trim();
    return id ? this.remove((item) => item.type === 'submit' && concernsDraft(item, id)) : 0;
  }

  async removeQueueItemsForDraft(draftId: string): Promise<number> {
    const id = draftId.trim();
    return id ? this.remove((item) => concernsDraft(item, id)) : 0;
  }

  /** A report that is being sent stops at once. */
  private async remove(isMeant: (item: SyncQueueItem) => boolean): Promise<number> {
    const removed = await this.queue.remove(isMeant);
    if (removed > 0) this.run.tell(this.queue.items.some(hasTrouble) ? 'error' : 'success');
    return removed;
  }

  pauseForPrivacyDelete(): void {
    this.hold('privacy');
  }

  resumeAfterPrivacyDeleteCancel(): void {
    this.letGo('privacy');
  }

  /** Nothing is sent until the function that it returns is called. */
  holdForQuestion(): () => void {
    this.hold('question');
    return () => this.letGo('question');
  }

  /** Copies of cases that are on their way are dropped too, or a removed case would come back. */
  private hold(hold: SendingHold): void {
    pauseCaseDetailCache();
    this.run.pause(hold);
  }

  private letGo(hold: SendingHold): void {
    this.run.resume(hold);
    if (!this.run.isPaused) resumeCaseDetailCache();
  }

  isPrivacyDeleteSyncCancelled(error: unknown): boolean {
    return error instanceof PrivacyDeleteSyncCancelledError;
  }

  /** Empties the queue and all offline records, even if one of them fails. */
  async reset({ throwOnFailure = false } = {}): Promise<void> {
    this.run.reset();
    clearTimeout(this.lookingForRoom);
    const failed: string[] = [];
    const attempt = async (part: string, work: Promise<void>) => {
      try {
        await work;
      } catch (error) {
        noteFailure(`${part} could not be cleared`, error);
        failed.push(part);
      }
    };
    await attempt('sync queue', this.queue.empty());
    await attempt('offline cache', this.clearAllOfflineData());
    if (throwOnFailure && failed.length > 0) {
      throw new Error(`Unable to clear all offline data (${failed.join(', ')}).`);
    }
  }

  getStorageInfo() {
    return this.measure(this.queue.items.length);
  }

  /** For moments when sending may work again. */
  sendWaiting(): void {
    void this.queueRest();
    this.run.startSoon();
  }

  /** With `force` it also fails if something that was agreed to could not even be queued. */
  async startSync(force = false): Promise<void> {
    await this.queueRest();
    await this.run.start(force);
    if (force && !this.queuingRest) throw new Error('Some reports could not be queued.');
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
