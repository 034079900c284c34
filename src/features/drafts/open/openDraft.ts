// A draft while a screen has it open. Several screens may hold the same draft at once, the lower ones with old copies,
// so each remembers what was changed on it and lays only that over the stored draft.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import type { ConfirmOptions } from '~/core/dialogs/confirmCenter';
import { notificationCenter } from '~/core/notices/notificationCenter';
import { isPhoneFull } from '~/core/storage/isPhoneFull';
import { lookUntilRead } from '~/core/storage/readAgain';
import { DRAFT_COPY } from '~/i18n/draftsCopy';
import { REPORT_OFFLINE_COPY } from '~/i18n/reportOfflineCopy';
import type { IncidentStep, ReportDraft } from '../record/draftRecord';
import { type DraftPatch, mergeDraftForLocalPersistence } from '../record/mergeDraft';
import { type DraftChangeEvent, DraftUnreadableError, draftStorage } from '../store/draftStorage';
import { joinSaves } from '../store/joinSaves';
import { editDraft, hasUnsavedEdits, keysOf, moveEdits, storeEdits, unsavedEdits } from './unsavedEdits';

export const SAVE_AS_NEW_DRAFT_ACTION = 'save-as-new-draft';
export const NOT_NOW_ACTION = 'not-now';

type Ask = (options: ConfirmOptions) => Promise<string>;

export type OpenDraftState = {
  draftData: ReportDraft | null;
  isLoading: boolean;
  isSaving: boolean;
  lastSaved: Date | null;
  error: string | null;
  /** It is on this phone and can't be read now. It opens as soon as it can. */
  isUnreadable: boolean;
  savedCopyUnreadable: boolean;
  hasUnsavedChanges: boolean;
  /** Somebody has come back to the screen, and what is stored may be newer than what it shows. */
  stale: 'reading' | 'unreadable' | null;
};

export const NOTHING_OPEN: OpenDraftState = {
  draftData: null,
  isLoading: false,
  isSaving: false,
  lastSaved: null,
  error: null,
  isUnreadable: false,
  savedCopyUnreadable: false,
  hasUnsavedChanges: false,
  stale: null,
};

type OpenDraftOptions = {
  draftId: string;
  createIfMissing: boolean;
  initialStep: IncidentStep;
  autoSave: boolean;
  /** The time without changes after which they are saved. */
  autoSaveInterval: number;
  /** Shown until the draft is loaded. */
  shownBefore?: ReportDraft | null;
  onChange: (state: OpenDraftState) => void;
  ask: Ask;
  /** The draft got a new id, because its stored copy can't be decrypted. */
  onReplaced: (draftId: string) => void;
};

/** Creates the draft if it isn't stored yet. */
export function persistDraftLocally(draft: Partial<ReportDraft> & { id: string }): Promise<ReportDraft> {
  return draftStorage.saveDraft(draft);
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

export type OpenDraft = ReturnType<typeof openDraft>;

export function openDraft({ draftId, shownBefore = null, ...options }: OpenDraftOptions) {
  let state: OpenDraftState = { ...NOTHING_OPEN, draftData: shownBefore, isLoading: true };
  /** The draft including changes that are not stored yet; `null` until it is loaded and after it was deleted. */
  let draft: ReportDraft | null = null;
  let savesRunning = 0;
  let writesRunning = 0;
  let wasNewDraftOffered = false;
  let isEnded = false;
  let stopLooking = () => {};
  let autoSaveTimer: ReturnType<typeof setTimeout> | undefined;

  function show(change: Partial<OpenDraftState> = {}) {
    state = { ...state, ...change };
    if (!state.isLoading && !state.isUnreadable) state.draftData = draft;
    state.hasUnsavedChanges = draft !== null && (hasUnsavedEdits(draft.id) || state.lastSaved === null);
    if (!isEnded) options.onChange(state);
  }

  /** Takes the stored draft and applies the unsaved changes to it. */
  function adopt(stored: ReportDraft) {
    const changes = unsavedEdits(stored.id);
    draft = mergeDraftForLocalPersistence(stored, { ...stored, ...changes }, keysOf(changes));
  }

  async function find(): Promise<ReportDraft | null> {
    const stored = await draftStorage.getDraft(draftId);
    if (stored || !options.createIfMissing) return stored;
    return persistDraftLocally({
      id: draftId,
      autoSaveEnabled: options.autoSave,
      currentStep: options.initialStep,
      completedSteps: [],
    });
  }

  async function load() {
    try {
      open(await find());
    } catch (error) {
      noteFailure('draft load failed', error);
      show({ isLoading: false, isUnreadable: true, error: DRAFT_COPY.loadFailed });
      if (!isEnded) stopLooking = lookUntilRead(find, open);
    }
  }

  function open(stored: ReportDraft | null) {
    stopLooking();
    draft = stored;
    const error = stored ? null : DRAFT_COPY.notFound;
    show({ isLoading: false, isUnreadable: false, lastSaved: stored?.updatedAt ?? null, error });
    if (!stored || !hasUnsavedEdits(stored.id)) return;
    adopt(stored);
    save().catch(keptForLater);
  }

  /** What is typed before the stored copy has been read is laid over it then. */
  function edit(patch: DraftPatch) {
    const shown = draft ?? state.draftData;
    if (!shown) return;
    const edited = { ...shown, ...patch, updatedAt: new Date() };
    editDraft(draft?.id ?? draftId, patch);
    if (draft) draft = edited;
    else state.draftData = edited;
    show();
    clearTimeout(autoSaveTimer);
    if (options.autoSave) autoSaveTimer = setTimeout(() => void autoSave(), options.autoSaveInterval);
  }

  /** Stores the current changes. Changes that are made meanwhile are stored next time. */
  async function store(also?: DraftPatch): Promise<ReportDraft | null> {
    if (!draft) return null;
    writesRunning += 1;
    const stored = await storeEdits(draft.id, also).finally(() => {
      writesRunning -= 1;
    });
    if (!draft) return null;
    if (stored) showStored(stored);
    else close();
    return stored;
  }
  const storeInTurn = joinSaves(() => store());

  function showStored(stored: ReportDraft) {
    adopt(stored);
    show({ lastSaved: stored.updatedAt, error: hasUnsavedEdits(stored.id) ? state.error : null, stale: null });
  }

  /** The draft was deleted. A screen that still shows it must not bring it back. */
  function close() {
    draft = null;
    clearTimeout(autoSaveTimer);
    stopLooking();
    show({ isUnreadable: false, lastSaved: null, error: DRAFT_COPY.notFound, stale: null });
  }

  async function save(): Promise<ReportDraft | null> {
    if (!draft) return null;
    savesRunning += 1;
    show({ isSaving: true, error: null });
    try {
      return await storeInTurn();
    } catch (error) {
      fail(error, DRAFT_COPY.saveFailed);
      throw error;
    } finally {
      savesRunning -= 1;
      show({ isSaving: savesRunning > 0 });
    }
  }

  async function flush({ tell = false, silent = false } = {}): Promise<void> {
    if (!draft || !hasUnsavedEdits(draft.id)) return;
    try {
      const stored = await store();
      if (stored && tell) {
        notificationCenter.notify({
          title: DRAFT_COPY.savedTitle,
          message: DRAFT_COPY.savedMessage,
          variant: 'success',
        });
      }
    } catch (error) {
      fail(error, silent ? undefined : DRAFT_COPY.saveFailed);
    }
  }

  async function autoSave() {
    if (!draft || !hasUnsavedEdits(draft.id)) return;
    try {
      await store({ lastAutoSave: new Date() });
    } catch (error) {
      fail(error);
    }
  }

  function fail(error: unknown, text?: string) {
    noteFailure('draft save failed', error);
    if (text) show({ error: isPhoneFull(error) ? DRAFT_COPY.phoneFull : text });
    if (error instanceof DraftUnreadableError) void offerNewDraft();
  }

  /** Offered once: the text on the screen can continue under a new id. */
  async function offerNewDraft() {
    show({ savedCopyUnreadable: true });
    if (wasNewDraftOffered || !draft) return;
    wasNewDraftOffered = true;
    try {
      const saved = await offerSaveOpenDraftAsNew({
        ask: options.ask,
        // All reports may have been deleted while the question was open.
        saveAsNew: async () => draft && saveOpenDraftAsNewDraft(draft),
      });
      if (!saved) return;
      if (draft) moveEdits(draft.id, saved.id);
      draft = { ...(draft ?? saved), id: saved.id, createdAt: saved.createdAt };
      show({ lastSaved: saved.updatedAt, savedCopyUnreadable: false, error: null });
      notificationCenter.notify({ title: REPORT_OFFLINE_COPY.savedAsNewDraftTitle, variant: 'success' });
      // Text that was typed while the question was open is moved too, before the screen opens the new draft.
      await flush();
      options.onReplaced(saved.id);
    } catch (error) {
      noteFailure('draft save as new failed', error);
    }
  }

  async function refresh() {
    const id = draft?.id ?? draftId;
    const read = () => draftStorage.getDraft(id);
    function take(stored: ReportDraft | null) {
      if (state.isLoading || isEnded || (draft && draft.id !== id)) return;
      if (!stored) show({ stale: null });
      else if (state.isUnreadable) open(stored);
      else showStored(stored);
    }
    try {
      take(await read());
    } catch {
      // Whoever only follows a change goes on with what is shown.
      if (!state.stale || isEnded) return;
      show({ stale: 'unreadable' });
      stopLooking();
      stopLooking = lookUntilRead(read, take);
    }
  }

  function follow(event: DraftChangeEvent) {
    const isThis = 'draftId' in event && event.draftId === (draft?.id ?? draftId);
    if (event.type === 'clear' || (event.type === 'delete' && isThis)) {
      close();
    } else if (event.type === 'replace' || (isThis && writesRunning === 0)) {
      // Writes from here already return the stored draft.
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
    /** Reads the stored draft again, unless that is being done. */
    async refresh() {
      if (state.isLoading) return;
      if (!state.isUnreadable) show({ stale: state.stale ?? 'reading' });
      await refresh();
    },
    /** Shows what somebody else has just stored. */
    hold(stored: ReportDraft) {
      if (draft?.id === stored.id) showStored(stored);
    },
    /** Stores the remaining changes without showing anything. */
    end() {
      isEnded = true;
      clearTimeout(autoSaveTimer);
      stopLooking();
      stopFollowing();
      if (draft) void flush({ silent: true });
      else if (hasUnsavedEdits(draftId)) storeEdits(draftId).catch(keptForLater);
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
        show({ isUnreadable: false, error: null });
      } catch (error) {
        noteFailure('draft delete failed', error);
        show({ error: DRAFT_COPY.deleteFailed });
        throw error;
      }
    },
  };
}

/** The changes are kept in memory, and the next save tries again. */
export function keptForLater(): void {}
