import type { ReportDraft } from '../drafts/draftRecord';
import { draftStorage } from '../drafts/draftStorage';
import { joinSaves } from '../drafts/joinSaves';

/**
 * A report that has just been begun. Until its draft is open on the screen every answer is stored through here, however
 * quickly it follows the first: there is one draft, and it holds the latest answers. It comes into being with its first
 * pattern; before that there is nothing to store, and `save` gives `null`.
 */
export function beginReport() {
  const id = draftStorage.generateDraftId();
  let unsaved: Partial<ReportDraft> = {};
  let isStored = false;

  const store = joinSaves(async (): Promise<ReportDraft | null> => {
    if (!isStored && !unsaved.patterns?.length) return null;
    const answers = unsaved;
    unsaved = {};
    try {
      if (isStored) return await draftStorage.saveExistingDraft({ ...answers, id });
      const now = new Date();
      const started = { createdAt: now, updatedAt: now, currentStep: 'WhatHappened', completedSteps: [] };
      const draft = await draftStorage.saveDraft({ ...started, autoSaveEnabled: true, ...answers, id });
      isStored = true;
      return draft;
    } catch (error) {
      // The answers wait for the next time; that the step was done is for the person to say again.
      const { completedSteps: _, currentStep: __, ...words } = answers;
      unsaved = { ...words, ...unsaved };
      throw error;
    }
  });

  return {
    save(answers: Partial<ReportDraft>): Promise<ReportDraft | null> {
      unsaved = { ...unsaved, ...answers };
      return store();
    },
  };
}
