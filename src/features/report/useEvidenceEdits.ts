import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useRef, useState } from 'react';
import type { EvidenceMediaFile, ReportDraft } from '../drafts/draftRecord';
import { draftStorage } from '../drafts/draftStorage';
import { reconcileEvidenceDraft } from '../drafts/evidenceFiles';

type Edit = Partial<Pick<EvidenceMediaFile, 'description' | 'transcript' | 'annotations'>>;
type Edits = Record<string, Edit>;

/**
 * The evidence of a draft, with what is changed on this screen. A change is laid over the stored items one by one, so that
 * a file that was added or removed meanwhile stays so; and it stays on screen however old a copy the store gives back.
 */
export function useEvidenceEdits(draftId: string | null, draft: ReportDraft | null) {
  const [edits, setEdits] = useState<Edits>({});
  const unsaved = useRef<Edits>({});
  const [hasFailed, setFailed] = useState(false);

  /** False when the draft is gone. Rejects when the phone cannot save now; the next call tries the same again. */
  const save = useCallback(async (): Promise<boolean> => {
    if (!draftId) return false;
    let isStored = false;
    let taken: Edits = {};
    try {
      await draftStorage.updateExistingDraft(draftId, ({ mediaFiles = [] }) => {
        isStored = true;
        // Only now: one write takes all that was typed while it waited for its turn.
        taken = unsaved.current;
        unsaved.current = {};
        if (Object.keys(taken).length === 0) return null;
        return { mediaFiles: mediaFiles.map((item) => ({ ...item, ...taken[item.id] })) };
      });
      setFailed(false);
      return isStored;
    } catch (error) {
      unsaved.current = merge(taken, unsaved.current);
      setEdits((shown) => merge(shown, unsaved.current));
      setFailed(true);
      throw error;
    }
  }, [draftId]);

  function edit(id: string, change: Edit): Promise<boolean> {
    unsaved.current = merge(unsaved.current, { [id]: change });
    setEdits((before) => merge(before, { [id]: change }));
    return save();
  }

  /** Whoever comes back sees what the store holds: the same item may have been changed on another screen. */
  const leave = useCallback(() => {
    if (Object.keys(unsaved.current).length > 0) void save().catch(toldAlready);
    else setEdits({});
  }, [save]);
  useFocusEffect(useCallback(() => leave, [leave]));

  return { items: reconcileEvidenceDraft(draft, { media: edits }).mediaFiles, edit, save, hasFailed };
}

/** The person was told when it failed the first time. */
function toldAlready() {}

export type EvidenceEdits = ReturnType<typeof useEvidenceEdits>;

function merge(before: Edits, after: Edits): Edits {
  const ids = new Set([...Object.keys(before), ...Object.keys(after)]);
  return Object.fromEntries([...ids].map((id) => [id, { ...before[id], ...after[id] }]));
}
