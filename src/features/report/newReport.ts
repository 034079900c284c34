import { beginDraft, editDraft, forgetEdits, storeEdits } from '~/features/drafts/open/unsavedEdits';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { joinSaves } from '~/features/drafts/store/joinSaves';

/**
 * A report that has just been begun. Until its draft is open on the screen every answer is stored through here, however
 * quickly it follows the first: there is one draft, and it holds the latest answers. It comes into being with its first
 * pattern; before that there is nothing to store, and `save` gives `null`. From then on it is stored as soon as the phone
 * takes it, also after the person has left.
 */
export function beginReport() {
  const id = draftStorage.generateDraftId();
  let isBegun = false;
  let answered: Partial<ReportDraft> = {};
  const store = joinSaves(() => storeEdits(id));

  return {
    async save(answers: Partial<ReportDraft>): Promise<ReportDraft | null> {
      answered = { ...answered, ...answers };
      if (!isBegun && !answered.patterns?.length) return null;
      if (!isBegun) {
        const now = new Date();
        const started = { createdAt: now, updatedAt: now, currentStep: 'WhatHappened', completedSteps: [] };
        beginDraft(id, { ...started, autoSaveEnabled: true });
        isBegun = true;
      }
      editDraft(id, answered);
      answered = {};
      return store();
    },
    /** Used after the person chose to lose what could not be stored. */
    discard: () => forgetEdits(id),
  };
}
