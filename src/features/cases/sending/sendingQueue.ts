// The stored list of reports to send, newest last. Each stays until it has arrived, was cancelled or was deleted.
import { createListeners } from '~/core/createListeners';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { isPhoneFull } from '~/core/storage/isPhoneFull';
import { absentIfKeyLost } from '~/core/storage/localDataKey';
import { SYNC_QUEUE_KEY } from '~/core/storage/storageKeys';
import { createWriteQueue } from '~/core/storage/writeQueue';
import type { SendingView } from '../state/reportState';
import { isObsoleteDraftSync, isSubmitOf, parseSyncQueue, type SyncQueueItem } from '../syncQueueItem';

export type NewSyncQueueItem = Omit<SyncQueueItem, 'retryCount' | 'timestamp'>;

export class SendingQueue {
  private held: readonly SyncQueueItem[] = [];
  /** Until the stored list was read it may hold more than this one, so it must not be overwritten. */
  private isRead = false;
  private sendingDraftId: string | null = null;
  /** There was no room to store the report that was added last. */
  private isPhoneFull = false;
  private view: SendingView | null = null;
  private readonly followers = createListeners();
  private readonly inTurn = createWriteQueue();

  get items(): readonly SyncQueueItem[] {
    return this.held;
  }

  private hold(items: readonly SyncQueueItem[]): void {
    this.held = items;
    this.tell();
  }

  private tell(): void {
    const { held: items, sendingDraftId, isPhoneFull } = this;
    this.view = this.isRead ? { items, sendingDraftId, isPhoneFull } : null;
    this.followers.tell();
  }

  /** The listener is called whenever `getView()` has changed. */
  follow(listener: () => void): () => void {
    return this.followers.add(listener);
  }

  /** `null` until the stored list was read. */
  getView(): SendingView | null {
    return this.view;
  }

  noteSending(draftId: string | null): void {
    if (draftId === this.sendingDraftId) return;
    this.sendingDraftId = draftId;
    this.tell();
  }

  /** Reports that were added before the first read are kept. Without `throwOnFailure` an error is only noted. */
  load(throwOnFailure = false): Promise<void> {
    return settle(
      this.inTurn(() => this.read()),
      'sync queue could not be read',
      throwOnFailure,
    );
  }

  save(throwOnFailure = false): Promise<void> {
    return settle(
      this.inTurn(() => this.write()),
      'sync queue could not be saved',
      throwOnFailure,
    );
  }

  private async read(): Promise<void> {
    if (this.isRead) return;
    const text = await encryptedKeyValueStore.getItem(SYNC_QUEUE_KEY).catch(absentIfKeyLost);
    const stored = text ? parseSyncQueue(text) : [];
    // The list was emptied meanwhile.
    if (this.isRead) return;
    const current = stored.filter((item) => !isObsoleteDraftSync(item) && !this.isReplaced(item));
    this.isRead = true;
    this.hold([...current, ...this.held]);
    if (current.length < stored.length) await this.write();
  }

  /** True if a newer entry, added before the stored list was read, replaces this one. */
  private isReplaced(stored: SyncQueueItem): boolean {
    return this.held.some(({ id, data }) => id === stored.id || isSubmitOf(stored, data.draftId));
  }

  private async write(): Promise<void> {
    await this.read();
    // Removing needs no encryption key, so the list can always be emptied.
    if (this.held.length === 0) await encryptedKeyValueStore.removeItem(SYNC_QUEUE_KEY);
    else await encryptedKeyValueStore.setItem(SYNC_QUEUE_KEY, JSON.stringify(this.held));
  }

  /** After something else has replaced the stored list. */
  readAgain(): Promise<void> {
    return this.inTurn(async () => {
      const before = this.held;
      this.held = [];
      this.isRead = false;
      try {
        await this.read();
      } catch (error) {
        this.hold(before);
        throw error;
      }
    });
  }

  /**
   * Rejects if that can't be stored; then nothing has changed. A report waits once. Agreeing to it again frees it if it waited
   * for its person, and another agreement takes the place of the first.
   */
  async add(item: NewSyncQueueItem): Promise<void> {
    await this.load();
    const waiting = this.held.find((other) => other.type === 'submit' && isSubmitOf(other, item.data.draftId));
    const isSame = waiting?.data.pathway === item.data.pathway && waiting?.data.consentId === item.data.consentId;
    const added: SyncQueueItem = {
      ...item,
      // One that is being sent goes on.
      ...(waiting && isSame && { id: waiting.id }),
      retryCount: 0,
      timestamp: (isSame && waiting?.timestamp) || new Date(),
    };
    this.isPhoneFull = false;
    this.hold([...this.held.filter((other) => other !== waiting), added]);
    try {
      await this.save(true);
    } catch (error) {
      this.isPhoneFull = isPhoneFull(error);
      this.hold([...(waiting ? [waiting] : []), ...this.held.filter(({ id }) => id !== added.id)]);
      throw error;
    }
  }

  /** Rejects if that can't be stored; then they are back. Gives how many there were. */
  async remove(isMeant: (item: SyncQueueItem) => boolean): Promise<number> {
    await this.load(true);
    const removed = this.held.filter(isMeant);
    if (removed.length === 0) return 0;
    this.hold(this.held.filter((item) => !isMeant(item)));
    try {
      await this.save(true);
    } catch (error) {
      this.hold([...removed, ...this.held]);
      throw error;
    }
    return removed.length;
  }

  update(id: string, change: Partial<SyncQueueItem>): void {
    this.hold(this.held.map((item) => (item.id === id ? { ...item, ...change } : item)));
  }

  /** It has arrived, or is no longer there. */
  async drop(id: string): Promise<void> {
    this.hold(this.held.filter((item) => item.id !== id));
    await this.save();
  }

  /** Also when it can't be read. */
  async empty(): Promise<void> {
    this.isRead = true;
    this.hold([]);
    await this.inTurn(() => this.write());
  }
}

async function settle(work: Promise<void>, message: string, throwOnFailure: boolean): Promise<void> {
  try {
    await work;
  } catch (error) {
    noteFailure(message, error);
    if (throwOnFailure) throw error;
  }
}
