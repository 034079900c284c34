import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { registerAppResetHandler } from '~/core/appReset';
import { reconcileEvidenceDraft } from '~/features/drafts/files/evidenceFiles';
import type { EvidenceMediaFile, ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { useUnchanged } from '~/ui/hooks/useUnchanged';

type Edit = Partial<Pick<EvidenceMediaFile, 'description' | 'transcript' | 'annotations'>>;
type Edits = Record<string, Edit>;

/**
 * Changes that are not stored yet, by item. They are kept when the screen closes, so that the person finds them again.
 */
const unsaved = new Map<string, Edit>();
registerAppResetHandler(() => unsaved.clear());

const RETRY_MS = 3000;
/** By report. Whoever has left the screen, or had to hide the app, can't try again. */
const nextTries = new Map<string, ReturnType<typeof setTimeout>>();

const keepUnsaved = (id: string, change: Edit) => unsaved.set(id, { ...unsaved.get(id), ...change });

/**
 * Returns false if the draft is gone. Rejects if the phone can't save now, and then tries again by itself; `tell` hears of each try.
 * It stands outside the hook, because the React Compiler leaves a hook alone in which a function names itself.
 */
async function store(draftId: string, tell: (hasFailed: boolean) => void): Promise<boolean> {
  let isStored = false;
  const taken: Edits = {};
  try {
    await draftStorage.updateExistingDraft(draftId, ({ mediaFiles = [] }) => {
      isStored = true;
      // Collected only now, so that one write holds everything typed while it waited.
      for (const { id } of mediaFiles) {
        const edit = unsaved.get(id);
        if (edit) taken[id] = edit;
        unsaved.delete(id);
      }
      if (Object.keys(taken).length === 0) return null;
      return { mediaFiles: mediaFiles.map((item) => ({ ...item, ...taken[item.id] })) };
    });
    tell(false);
    return isStored;
  } catch (error) {
    for (const [id, edit] of Object.entries(taken)) keepUnsaved(id, { ...edit, ...unsaved.get(id) });
    tell(true);
    clearTimeout(nextTries.get(draftId));
    nextTries.set(
      draftId,
      setTimeout(() => store(draftId, tell).catch(toldAlready), RETRY_MS),
    );
    throw error;
  }
}

/**
 * The evidence of a draft, with what is changed on this screen. A change is laid over the stored items one by one, so that
 * a file that was added or removed meanwhile stays so; and it stays on screen however old a copy the store gives back.
 */
export function useEvidenceEdits(draftId: string | null, draft: ReportDraft | null) {
  const [edits, setEdits] = useState<Edits>(() => Object.fromEntries(unsaved));
  const [hasFailed, setFailed] = useState(false);

  /** Returns false if the draft is gone. Rejects if the phone can't save now; the next call tries the same again. */
  const save = useCallback(async (): Promise<boolean> => {
    if (!draftId) return false;
    return store(draftId, (isUnsaved) => {
      if (isUnsaved) setEdits((shown) => ({ ...shown, ...Object.fromEntries(unsaved) }));
      setFailed(isUnsaved);
    });
  }, [draftId]);

  function edit(id: string, change: Edit): Promise<boolean> {
    keepUnsaved(id, change);
    setEdits((before) => ({ ...before, [id]: { ...before[id], ...change } }));
    return save();
  }

  /** After coming back, the stored text is shown, because it may have been changed on another screen. */
  const leave = useCallback(() => {
    if (unsaved.size > 0) void save().catch(toldAlready);
    else setEdits({});
  }, [save]);
  useFocusEffect(useCallback(() => leave, [leave]));

  // Every letter that is typed beside them brings a new draft.
  const items = useUnchanged(reconcileEvidenceDraft(draft, { media: edits }).mediaFiles);
  return { items, edit, save, hasFailed };
}

/** The person already saw the message when it first failed. */
function toldAlready() {}

export type EvidenceEdits = ReturnType<typeof useEvidenceEdits>;
