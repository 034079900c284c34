// A draft while a screen has it open. Several screens may hold the same draft at once, the lower ones with old copies,
// so each remembers what was changed on it and lays only that over the stored draft.
import { noteFailure } from '../../core/diagnostics/noteFailure';
import type { ConfirmOptions } from '../../core/dialogs/confirmCenter';
import { notificationCenter } from '../../core/notices/notificationCenter';
import { DRAFT_COPY } from '../../i18n/draftsCopy';
import { REPORT_OFFLINE_COPY } from '../../i18n/productCopy';
import type { IncidentStep, ReportDraft } from './draftRecord';
import { type DraftChangeEvent, DraftUnreadableError, draftStorage } from './draftStorage';
import { joinSaves } from './joinSaves';
import { type DraftKey, mergeDraftForLocalPersistence } from './mergeDraft';

export const SAVE_AS_NEW_DRAFT_ACTION = 'save-as-new-draft';
export const NOT_NOW_ACTION = 'not-now';

export type DraftPatch = Partial<Omit<ReportDraft, 'id'>>;
type Ask = (options: ConfirmOptions) => Promise<string>;

export type OpenDraftState = {
  draftData: ReportDraft | null;
  isLoading: boolean;
  isSaving: boolean;
  lastSaved: Date | null;
  error: string | null;
  savedCopyUnreadable: boolean;
  hasUnsavedChanges: boolean;
};

export const NOTHING_OPEN: OpenDraftState = {
  draftData: null,
  isLoading: false,
  isSaving: false,
  lastSaved: null,
  error: null,
  savedCopyUnreadable: false,
  hasUnsavedChanges: false,
};

type OpenDraftOptions = {
  draftId: string;
  createIfMissing: boolean;
  initialStep: IncidentStep;
  autoSave: boolean;
  /** Quiet time after the last change before it is written. */
  autoSaveInterval: number;
  /** What the screen shows until the draft is loaded. */
  shownBefore?: ReportDraft | null;
  onChange: (state: OpenDraftState) => void;
  ask: Ask;
  /** The draft went on under another id, because its stored copy can't be opened. */
  onReplaced: (draftId: string) => void;
};

/** Creates the draft when the store has none. */
export function persistDraftLocally(draft: Partial<ReportDraft> & { id: string }): Promise<ReportDraft> {
  return draftStorage.saveDraft(draft);
}

/** Lays changed fields over the stored draft, as they are, even when they are empty. It never creates one. */
export function flushDraftSnapshotLocally(draftId: string, changes: DraftPatch): Promise<ReportDraft | null> {
  return draftStorage.saveExistingDraft({ ...changes, id: draftId }, { explicitKeys: keysOf(changes) });
}

export function saveOpenDraftAsNewDraft(draft: ReportDraft): Promise<ReportDraft> {
  const now = new Date();
  return persistDraftLocally({
    ...draft,
    id: draftStorage.generateDraftId(),
    createdAt: now,
    updatedAt: now,
    status: 'draft',
  });
}

export async function offerSaveOpenDraftAsNew({
  ask,
  saveAsNew,
  copy = REPORT_OFFLINE_COPY,
}: {
  ask: Ask;
  saveAsNew: () => Promise<ReportDraft | null>;
  copy?: typeof REPORT_OFFLINE_COPY;
}): Promise<ReportDraft | null> {
  const answer = await ask({
    title: copy.openDraftUnreadableTitle,
    message: copy.openDraftUnreadableBody,
    actions: [
      { id: NOT_NOW_ACTION, label: copy.notNow, role: 'cancel' },
      { id: SAVE_AS_NEW_DRAFT_ACTION, label: copy.saveAsNewDraft, role: 'primary' },
    ],
  });
  return answer === SAVE_AS_NEW_DRAFT_ACTION ? saveAsNew() : null;
}

const keysOf = (changes: DraftPatch) => new Set(Object.keys(changes) as DraftKey[]);

/** By draft, what its last screen could not store any more. Whoever opens the draft next has it again. */
const leftOver = new Map<string, DraftPatch>();

export type OpenDraft = ReturnType<typeof openDraft>;

export function openDraft({ draftId, shownBefore = null, ...options }: OpenDraftOptions) {
  let state: OpenDraftState = { ...NOTHING_OPEN, draftData: shownBefore, isLoading: true };
  /** The draft with every change made here; null until it is loaded and after all reports were cleared. */
  let draft: ReportDraft | null = null;
  /** Changed here and not stored yet, each with the number of its latest edit. */
  const edits = new Map<DraftKey, number>();
  let editCount = 0;
  let savesRunning = 0;
  let writesRunning = 0;
  let wasNewDraftOffered = false;
  let isEnded = false;
  let autoSaveTimer: ReturnType<typeof setTimeout> | undefined;

  function show(change: Partial<OpenDraftState> = {}) {
    state = { ...state, ...change, draftData: state.isLoading ? state.draftData : draft };
    state.hasUnsavedChanges = draft !== null && (edits.size > 0 || state.lastSaved === null);
    if (!isEnded) options.onChange(state);
  }

  const unsaved = (): DraftPatch => Object.fromEntries([...edits.keys()].map((key) => [key, draft?.[key]]));

  /** Takes over what is stored, under the changes that are not yet. */
  function adopt(stored: ReportDraft) {
    const changes = unsaved();
    draft = mergeDraftForLocalPersistence(stored, { ...stored, ...changes }, keysOf(changes));
  }

  async function load() {
    try {
      let stored = await draftStorage.getDraft(draftId);
      if (!stored && options.createIfMissing) {
        stored = await persistDraftLocally({
          id: draftId,
          autoSaveEnabled: options.autoSave,
          currentStep: options.initialStep,
          completedSteps: [],
        });
      }
      draft = stored;
      state.isLoading = false;
      const missing = draftStorage.areDraftsOutOfReach() ? DRAFT_COPY.notOpened : DRAFT_COPY.notFound;
      show({ lastSaved: stored?.updatedAt ?? null, error: stored ? null : missing });
      takeLeftOver();
    } catch (error) {
      noteFailure('draft load failed', error);
      // What was shown before stays on screen, but nothing can be written over the copy that could not be read.
      state = { ...state, isLoading: false, error: DRAFT_COPY.loadFailed };
      if (!isEnded) options.onChange(state);
    }
  }

  function takeLeftOver() {
    const changes = leftOver.get(draftId);
    if (!changes) return;
    leftOver.delete(draftId);
    edit(changes);
    save().catch(keptForLater);
  }

  function edit(patch: DraftPatch) {
    if (!draft) return;
    editCount += 1;
    for (const key of keysOf(patch)) edits.set(key, editCount);
    draft = { ...draft, ...patch, updatedAt: new Date() };
    show();
    clearTimeout(autoSaveTimer);
    if (options.autoSave) autoSaveTimer = setTimeout(() => void autoSave(), options.autoSaveInterval);
  }

  /** Stores the changes made so far; ones made while it runs stay for the next time. */
  async function store(
    write: (draftId: string, changes: DraftPatch) => Promise<ReportDraft | null>,
  ): Promise<ReportDraft | null> {
    if (!draft) return null;
    const upTo = editCount;
    writesRunning += 1;
    const stored = await write(draft.id, unsaved()).finally(() => {
      writesRunning -= 1;
    });
    if (!stored || !draft) return null;
    for (const [key, number] of edits) if (number <= upTo) edits.delete(key);
    if (isEnded) leftOver.delete(stored.id);
    adopt(stored);
    show({ lastSaved: stored.updatedAt, error: null });
    return stored;
  }

  /** A draft deleted elsewhere while it is written here is stored again, whole. */
  const saveWhole = async (id: string, changes: DraftPatch) => {
    const saved = await flushDraftSnapshotLocally(id, changes);
    return saved ?? (draft ? persistDraftLocally(draft) : null);
  };
  const storeWhole = joinSaves(() => store(saveWhole));

  async function save(): Promise<ReportDraft | null> {
    savesRunning += 1;
    show({ isSaving: true, error: null });
    try {
      return await storeWhole();
    } catch (error) {
      fail(error, DRAFT_COPY.saveFailed);
      throw error;
    } finally {
      savesRunning -= 1;
      show({ isSaving: savesRunning > 0 });
    }
  }

  async function flush({ tell = false, silent = false } = {}): Promise<void> {
    if (edits.size === 0) return;
    try {
      const stored = await store(flushDraftSnapshotLocally);
      if (stored && tell) {
        notificationCenter.notify({
          title: DRAFT_COPY.savedTitle,
          message: DRAFT_COPY.savedMessage,
          variant: 'success',
        });
      }
    } catch (error) {
      if (isEnded && draft) leftOver.set(draft.id, unsaved());
      fail(error, silent ? undefined : DRAFT_COPY.saveFailed);
    }
  }

  async function autoSave() {
    if (edits.size === 0) return;
    try {
      await store((id, changes) => flushDraftSnapshotLocally(id, { ...changes, lastAutoSave: new Date() }));
    } catch (error) {
      fail(error);
    }
  }

  function fail(error: unknown, text?: string) {
    noteFailure('draft save failed', error);
    if (text) show({ error: text });
    if (error instanceof DraftUnreadableError) void offerNewDraft();
  }

  /** Once: the words on the screen can go on under a new id. */
  async function offerNewDraft() {
    show({ savedCopyUnreadable: true });
    if (wasNewDraftOffered || !draft) return;
    wasNewDraftOffered = true;
    try {
      const saved = await offerSaveOpenDraftAsNew({
        ask: options.ask,
        // All reports may have been cleared while the question was open.
        saveAsNew: async () => draft && saveOpenDraftAsNewDraft(draft),
      });
      if (!saved) return;
      draft = { ...(draft ?? saved), id: saved.id, createdAt: saved.createdAt };
      show({ lastSaved: saved.updatedAt, savedCopyUnreadable: false, error: null });
      notificationCenter.notify({ title: REPORT_OFFLINE_COPY.savedAsNewDraftTitle, variant: 'success' });
      // What was typed while the question was open follows, before the screen opens the new draft by itself.
      await flush();
      options.onReplaced(saved.id);
    } catch (error) {
      noteFailure('draft save as new failed', error);
    }
  }

  async function refresh() {
    const id = draft?.id ?? draftId;
    const stored = await draftStorage.getDraft(id).catch(() => null);
    if (!stored || state.isLoading || isEnded || (draft && draft.id !== stored.id)) return;
    adopt(stored);
    show({ lastSaved: stored.updatedAt, error: null });
  }

  function follow(event: DraftChangeEvent) {
    if (event.type === 'clear') {
      draft = null;
      edits.clear();
      clearTimeout(autoSaveTimer);
      show({ lastSaved: null, error: DRAFT_COPY.notFound });
    } else if (event.type === 'replace' || (event.draftId === (draft?.id ?? draftId) && writesRunning === 0)) {
      // A write from here brings back what is stored by itself.
      void refresh();
    }
  }

  const stopFollowing = draftStorage.subscribe(follow);
  options.onChange(state);
  void load();

  return {
    update: edit,
    save,
    flush,
    refresh,
    /** Stores what is left, without a word to the screen. */
    end() {
      isEnded = true;
      clearTimeout(autoSaveTimer);
      stopFollowing();
      void flush({ silent: true });
    },
    completeStep(step: IncidentStep) {
      const completed = draft?.completedSteps ?? [];
      if (!draft || completed.includes(step)) return;
      edit({ completedSteps: [...completed, step], currentStep: step });
      save().catch(keptForLater);
    },
    async delete() {
      try {
        await draftStorage.deleteDraft(draft?.id ?? draftId);
        draft = null;
        edits.clear();
        show();
      } catch (error) {
        noteFailure('draft delete failed', error);
        show({ error: DRAFT_COPY.deleteFailed });
        throw error;
      }
    },
  };
}

/** The changes stay in memory; the next save tries again. */
export function keptForLater(): void {}
