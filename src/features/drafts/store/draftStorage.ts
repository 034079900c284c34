// The only way to read and write the reports on this phone. Everything runs one after the other, reads too, so that no
// write ever meets a half-read list or another writer's copy.
import { createListeners } from '~/core/createListeners';
import { noteFailure, passOn } from '~/core/diagnostics/noteFailure';
import { deleteDraft as deleteLegacyDraft } from '~/core/storage/legacyDrafts';
import { isSomeDataKeyOutOfReach } from '~/core/storage/localDataKey';
import { assertLocalEncryptionWorks } from '~/core/storage/localEncryption';
import {
  ACTIVE_DRAFT_ID_KEY,
  DRAFT_STORAGE_KEY,
  DRAFT_UNREADABLE_FALLBACK_KEY,
  LEGACY_DRAFTS_KEY,
} from '~/core/storage/storageKeys';
import { createWriteQueue } from '~/core/storage/writeQueue';
import { files } from '~/phone/files';
import { keyValueStore } from '~/phone/keyValueStore';
import { secureStore } from '~/phone/secureStore';
import { belongsTo, removeCapturesThat } from '../files/captureNames';
import { managedEvidenceFolder, removeUnusedEvidence } from '../files/managedEvidence';
import { randomText } from '../files/randomText';
import { applyDraftWrite, type DraftWrite, isIdleAutoSave } from '../record/applyDraftWrite';
import type { ReportDraft } from '../record/draftRecord';
import { type DraftKey, type DraftPatch, getDraftUpdateKeys } from '../record/mergeDraft';
import {
  compareDraftsByUpdatedAtDesc,
  getEditableReportDrafts,
  getReportWizardProgress,
  isEditableReportDraft,
  type ReportWizardRoute,
} from '../record/wizardSteps';
import { type DraftBackend, DraftBackends } from './draftBackend';
import { LocalDraftDatabase, localDraftDatabase } from './localDraftDatabase';

const AUTO_SAVE_INTERVAL_MS = 30_000;

export type DraftChangeEvent = { type: 'save' | 'delete'; draftId: string } | { type: 'replace' } | { type: 'clear' };
type DraftChangeListener = (event: DraftChangeEvent) => void;

export type DraftProgress = {
  completedSteps: number;
  totalSteps: number;
  percentage: number;
  nextStep?: ReportWizardRoute;
};

/** Changes that still have to be stored in a draft; used by `unsavedEdits.ts`. */
export type UnsavedEdits = {
  changes: DraftPatch;
  /** When each field was last changed. */
  numbers: Map<DraftKey, number>;
  /** The first content of a draft that was never stored. */
  beginning: DraftPatch | null;
};

type WriteOptions = {
  /** Fields that are stored even if they are empty. By default all fields in the write. */
  explicitKeys?: ReadonlySet<DraftKey>;
};

export class DraftWritesPausedError extends Error {
  override name = 'DraftWritesPausedError';

  constructor() {
    super('Draft writes are paused while local data is being deleted.');
  }
}

/** The stored copy may become readable again, so it must not be overwritten. */
export class DraftUnreadableError extends Error {
  override name = 'DraftUnreadableError';
  readonly draftId: string;

  constructor(draftId: string) {
    super('This draft could not be opened, so it was not overwritten.');
    this.draftId = draftId;
  }
}

/** Listeners stay for the whole run of the app. */
const listeners = createListeners<[event: DraftChangeEvent]>();

export class DraftStorageManager {
  /** By draft, for this run of the app only. */
  readonly unsaved = new Map<string, UnsavedEdits>();
  private readonly inTurn = createWriteQueue();
  private readonly autoSaveTimers = new Map<string, ReturnType<typeof setInterval>>();
  private readonly leftEvidence = new Set<string>();
  private leftEvidenceRemoval: Promise<void> | null = null;
  private privacyDeletes = 0;
  private wasNoticeConsumed = false;
  private readonly database: LocalDraftDatabase;
  private backends: DraftBackends;

  constructor(database = localDraftDatabase) {
    this.database = database;
    this.backends = new DraftBackends(database);
  }

  generateDraftId(): string {
    return `draft_${Date.now()}_${randomText(9)}`;
  }

  subscribe(listener: DraftChangeListener): () => void {
    return listeners.add(listener);
  }

  async waitForPendingWrites(): Promise<void> {
    await this.inTurn(async () => {});
  }

  /** Every write fails until `endPrivacyDelete` was called as often as this. */
  beginPrivacyDelete(): void {
    this.privacyDeletes += 1;
    this.stopAllAutoSaves();
  }

  endPrivacyDelete(): void {
    this.privacyDeletes = Math.max(this.privacyDeletes - 1, 0);
  }

  isPrivacyDeleteInProgress(): boolean {
    return this.privacyDeletes > 0;
  }

  /** From the last read. */
  getUnreadableDraftCount(): number {
    return this.backends.unreadableCount;
  }

  /** Returns the number of unreadable drafts once per run of the app, and counts only those that can be removed. */
  consumeUnreadableDraftNotice(): number {
    if (this.wasNoticeConsumed || this.areDraftsOutOfReach()) return 0;
    const count = this.getUnreadableDraftCount();
    this.wasNoticeConsumed = count > 0;
    return count;
  }

  /**
   * Gives how many were removed. Nothing is while a key is out of reach: they may only seem unreadable. Nor while the
   * database is: the evidence of the drafts in it would look like nobody's.
   */
  removeUnreadableDrafts(): Promise<number> {
    return this.write(async (backend) => {
      const { quarantine } = this.backends;
      await this.readAll(backend);
      if (this.getUnreadableDraftCount() === 0) return 0;
      this.assertDraftsInReach();
      await assertLocalEncryptionWorks();
      await backend.setUnreadableAside();
      const wasSomeRestored = await quarantine.restoreInto(backend);
      this.assertDraftsInReach();
      const removed = await quarantine.clear();
      if (removed > 0 || wasSomeRestored) this.emit({ type: 'replace' });
      if (removed > 0) await this.removeForgottenEvidence(backend);
      return removed;
    });
  }

  /** Deletes files that no draft uses: a deletion failed or was interrupted, or they were never attached. */
  sweepEvidence(): Promise<void> {
    return this.write((backend) => this.removeForgottenEvidence(backend));
  }

  /** Errors are ignored, because the drafts that used these files are already deleted. */
  private async removeForgottenEvidence(backend: DraftBackend): Promise<void> {
    try {
      const folder = managedEvidenceFolder();
      const names = folder ? await files.list(folder) : [];
      await this.removeEvidence(
        names.map((name) => folder + name),
        await this.readAll(backend),
      );
    } catch (error) {
      noteFailure('evidence of removed drafts could not be deleted', error);
    }
  }

  /**
   * Deletes the app's own files that no draft uses. Errors are ignored: a later start tries again. Whoever asks while
   * others wait shares their look through all drafts.
   */
  async removeUnusedEvidence(uris: readonly string[]): Promise<void> {
    if (uris.length === 0) return;
    for (const uri of uris) this.leftEvidence.add(uri);
    this.leftEvidenceRemoval ??= this.write(async (backend) => {
      this.leftEvidenceRemoval = null;
      const left = [...this.leftEvidence];
      this.leftEvidence.clear();
      await this.removeEvidence(left, await this.readAll(backend));
    }).catch((error) => {
      this.leftEvidenceRemoval = null;
      noteLeftFiles(error);
    });
    await this.leftEvidenceRemoval;
  }

  /**
   * Only files that none of the drafts uses. If a draft could not be read, nothing is deleted, because it may use any
   * file.
   */
  private async removeEvidence(uris: readonly string[], drafts: readonly ReportDraft[]): Promise<void> {
    if (this.getUnreadableDraftCount() === 0 && !this.areDraftsOutOfReach()) await removeUnusedEvidence(uris, drafts);
  }

  /**
   * Some drafts exist but can't be shown now, because the database doesn't open or the phone doesn't give their key.
   */
  areDraftsOutOfReach(): boolean {
    return this.backends.isDatabaseClosed || (this.getUnreadableDraftCount() > 0 && isSomeDataKeyOutOfReach());
  }

  private assertDraftsInReach(): void {
    if (this.areDraftsOutOfReach()) throw new Error('Some drafts are out of reach.');
  }

  /** Includes drafts that can't be reached now, because they may come back. */
  hasDrafts(): Promise<boolean> {
    return this.read(async (backend) => {
      const drafts = await this.readAll(backend);
      return drafts.length > 0 || this.getUnreadableDraftCount() > 0 || this.areDraftsOutOfReach();
    });
  }

  /** Newest first. */
  getAllDrafts(): Promise<ReportDraft[]> {
    return this.read(async (backend) => (await this.readAll(backend)).sort(compareDraftsByUpdatedAtDesc));
  }

  /** `null` only if there is no such draft. Rejects while it can't be read: it is on the phone all the same. */
  getDraft(id: string): Promise<ReportDraft | null> {
    return this.read(async (backend) => {
      const draft = await backend.read(id);
      if (!draft && (backend.isUnreadable(id) || this.areDraftsOutOfReach())) throw new DraftUnreadableError(id);
      return draft;
    }).catch(passOn('draft storage load-one failed'));
  }

  /** The editable draft that was changed last. If several were changed at the same time, the remembered one. */
  getActiveDraftId(): Promise<string | null> {
    return this.inTurn(async () => {
      const { pointer } = this.backends;
      const backend = await this.ready();
      const editable = getEditableReportDrafts(await backend.readAll());
      const newest = editable.filter(({ updatedAt }) => updatedAt.getTime() === editable[0]?.updatedAt.getTime());
      const isNewest = (remembered: string | null) => newest.some(({ id }) => id === remembered);
      if (!isNewest(pointer.cachedId) && !isNewest(await pointer.read(backend.values))) {
        await pointer.write(backend.values, newest[0]?.id ?? null);
      }
      return pointer.cachedId;
    }).catch(passOn('draft storage active-id load failed'));
  }

  getCachedActiveDraftId(): string | null {
    return this.backends.pointer.cachedId;
  }

  setActiveDraftId(id: string | null): Promise<void> {
    return this.write((backend) => this.backends.pointer.write(backend.values, id));
  }

  /** Writes the fields into the stored draft, or creates the draft. */
  async saveDraft(draft: DraftWrite, options?: WriteOptions): Promise<ReportDraft> {
    const saved = await this.save(draft, options, true);
    if (!saved) throw new Error('Draft save did not complete.');
    return saved;
  }

  /** The same, but `null` when there is no such draft. */
  saveExistingDraft(draft: DraftWrite, options?: WriteOptions): Promise<ReportDraft | null> {
    return this.save(draft, options, false);
  }

  private save(
    draft: DraftWrite,
    { explicitKeys = getDraftUpdateKeys(draft) }: WriteOptions = {},
    mayCreate: boolean,
  ): Promise<ReportDraft | null> {
    return this.write((backend) =>
      this.backends.keyFailures.withKeyRotationRetry(async () => {
        const stored = await backend.read(draft.id);
        if (!stored) this.assertIsGone(backend, draft.id, mayCreate);
        if (!stored && !mayCreate) return null;
        const next = applyDraftWrite(stored, draft, explicitKeys, new Date());
        return stored && isIdleAutoSave(stored, next, draft) ? stored : this.store(backend, next);
      }),
    ).catch(passOn('draft storage save failed'));
  }

  /** A draft that can't be opened for a moment must not be taken for a deleted one. */
  private assertIsGone(backend: DraftBackend, id: string, mayCreate: boolean): void {
    const isOutOfSight = backend.isUnreadable(id) || (!mayCreate && this.backends.isDatabaseClosed);
    if (isOutOfSight) throw new DraftUnreadableError(id);
  }

  /**
   * Changes the stored draft with the result of `update`. Returns `null` if there is no draft or `update` returns
   * nothing.
   */
  updateExistingDraft(
    id: string,
    update: (stored: ReportDraft) => Partial<ReportDraft> | null | undefined,
  ): Promise<ReportDraft | null> {
    return this.change(id, (stored) => stored && update(stored), false);
  }

  /** The same, but `update` may also create the draft. */
  updateDraft(
    id: string,
    update: (stored: ReportDraft | null) => Partial<ReportDraft> | null | undefined,
  ): Promise<ReportDraft | null> {
    return this.change(id, update, true);
  }

  private change(
    id: string,
    update: (stored: ReportDraft | null) => Partial<ReportDraft> | null | undefined,
    mayCreate: boolean,
  ): Promise<ReportDraft | null> {
    return this.write((backend) =>
      this.backends.keyFailures.withKeyRotationRetry(async () => {
        const stored = await backend.read(id);
        if (!stored) this.assertIsGone(backend, id, mayCreate);
        const patch = update(stored);
        if (!patch) return null;
        return this.store(backend, applyDraftWrite(stored, { ...patch, id }, getDraftUpdateKeys(patch), new Date()));
      }),
    );
  }

  private async store(backend: DraftBackend, draft: ReportDraft): Promise<ReportDraft> {
    const { pointer } = this.backends;
    await backend.write(draft);
    const isActive = pointer.cachedId === draft.id;
    // The draft is stored: whoever hears of a failure would think that it isn't.
    if (isEditableReportDraft(draft) !== isActive) {
      await pointer.write(backend.values, isActive ? null : draft.id).catch(notePointer);
    }
    this.emit({ type: 'save', draftId: draft.id });
    return draft;
  }

  /** Deletes the draft with its evidence files, except those that another draft uses. */
  async deleteDraft(id: string): Promise<void> {
    const evidence = await this.write(async (backend) => {
      const { pointer } = this.backends;
      const draft = await backend.read(id);
      // Otherwise it would return when the database opens again.
      if (!draft) this.assertDraftsInReach();
      // Otherwise it would return from the list of an early version.
      await forgetOldCopy(id);
      await removeCapturesThat(belongsTo(id));
      await backend.remove(id);
      this.stopAutoSave(id);
      this.emit({ type: 'delete', draftId: id });
      if (pointer.cachedId === id) await pointer.write(backend.values, null).catch(notePointer);
      return draft?.mediaFiles ?? [];
    }).catch(passOn('draft storage delete failed'));
    // Deleted last: a report without its photos would be worse than photos that a later start removes.
    await this.removeUnusedEvidence(evidence.map(({ uri }) => uri));
  }

  /** Replaces all readable drafts with these, unchanged. */
  setDrafts(drafts: readonly ReportDraft[]): Promise<void> {
    return this.replaceDrafts(() => drafts);
  }

  /** The same, but `change` sees what is stored, and nothing is saved in between. */
  replaceDrafts(change: (now: readonly ReportDraft[]) => readonly ReportDraft[]): Promise<void> {
    return this.write(async (backend) => {
      await backend.replaceAll(change(await this.readAll(backend)));
      this.emit({ type: 'replace' });
    }).catch(passOn('draft storage replace-all failed'));
  }

  startAutoSave(id: string, getFields: () => Partial<ReportDraft>): void {
    this.stopAutoSave(id);
    const save = async () => {
      try {
        await this.saveDraft({ ...getFields(), id, lastAutoSave: new Date() });
      } catch (error) {
        noteFailure('draft autosave failed', error);
      }
    };
    this.autoSaveTimers.set(id, setInterval(save, AUTO_SAVE_INTERVAL_MS));
  }

  stopAutoSave(id: string): void {
    clearInterval(this.autoSaveTimers.get(id));
    this.autoSaveTimers.delete(id);
  }

  private stopAllAutoSaves(): void {
    for (const id of [...this.autoSaveTimers.keys()]) this.stopAutoSave(id);
  }

  /**
   * Every place that ever held reports is tried, whatever happens in the others. A purge leaves no remnants in the
   * database file either.
   */
  clearAll({ purgeSqliteRemnants = false } = {}): Promise<void> {
    return this.inTurn(async () => {
      this.stopAllAutoSaves();
      this.backends = new DraftBackends(this.database);
      this.wasNoticeConsumed = false;
      const [captures] = await Promise.allSettled([removeCapturesThat(() => true)]);
      const outcomes = await Promise.allSettled([
        purgeSqliteRemnants ? this.database.purgeAllDraftData() : this.database.clearAllDraftData(),
        keyValueStore.removeMany([DRAFT_STORAGE_KEY, ACTIVE_DRAFT_ID_KEY, DRAFT_UNREADABLE_FALLBACK_KEY]),
        secureStore.remove(LEGACY_DRAFTS_KEY),
      ]);
      // Sent even if something could not be deleted, so that no open screen stores a deleted draft again.
      this.emit({ type: 'clear' });
      const failure = [captures, ...outcomes].find((outcome) => outcome.status === 'rejected');
      if (failure?.reason instanceof Error) throw failure.reason;
      if (failure) throw new Error('One or more draft stores could not be cleared.');
    }).catch(passOn('draft storage clear failed'));
  }

  getDraftProgress(draft: ReportDraft): DraftProgress {
    const { completedSteps, totalSteps, percentage, nextStep } = getReportWizardProgress(draft);
    return { completedSteps, totalSteps, percentage, nextStep: nextStep?.route };
  }

  private write<T>(work: (backend: DraftBackend) => Promise<T>): Promise<T> {
    return this.inTurn(async () => {
      if (this.isPrivacyDeleteInProgress()) throw new DraftWritesPausedError();
      return work(await this.ready());
    });
  }

  private read<T>(work: (backend: DraftBackend) => Promise<T>): Promise<T> {
    return this.inTurn(async () => {
      const backend = await this.ready();
      if (!this.isPrivacyDeleteInProgress()) await this.retryQuarantine(backend);
      return work(backend);
    });
  }

  private async ready(): Promise<DraftBackend> {
    const wasClosed = this.backends.isDatabaseClosed;
    const backend = await this.backends.ensureReady();
    if (wasClosed && !this.backends.isDatabaseClosed) this.emit({ type: 'replace' });
    return backend;
  }

  /** Errors are ignored: reading continues, and the next read tries again. */
  private async retryQuarantine(backend: DraftBackend): Promise<void> {
    const { quarantine } = this.backends;
    if (!quarantine.isWorthARetry) return;
    try {
      if (await quarantine.restoreInto(backend)) this.emit({ type: 'replace' });
    } catch (error) {
      noteFailure('set-aside drafts could not be retried', error);
    }
  }

  /** Also updates the number of unreadable drafts. */
  private async readAll(backend: DraftBackend): Promise<ReportDraft[]> {
    await this.backends.quarantine.read();
    return backend.readAll();
  }

  /** Called before the next write starts, so that a listener can prevent it. */
  private emit(event: DraftChangeEvent): void {
    listeners.tell(event);
  }
}

const noteLeftFiles = (error: unknown) => noteFailure('evidence files wait for a later start to be removed', error);
const notePointer = (error: unknown) => noteFailure('active draft pointer could not be changed', error);

async function forgetOldCopy(id: string): Promise<void> {
  try {
    await deleteLegacyDraft(id);
  } catch (error) {
    // Nothing can be recovered from a damaged list.
    if (!(error instanceof SyntaxError || error instanceof TypeError)) throw error;
  }
}

export const draftStorage = new DraftStorageManager();

/** Resets everything, as a restart of the app does. */
export function __resetDraftStorageForTests(): void {
  Object.assign(draftStorage, new DraftStorageManager(new LocalDraftDatabase()));
}
