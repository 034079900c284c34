import type { ReportDraft } from '../drafts/draftRecord';
import { draftStorage } from '../drafts/draftStorage';
import { joinSaves } from '../drafts/joinSaves';

/**
 * A report that has just been begun. Until its draft is open on the screen every answer is stored through here, however
 * quickly it follows the first: there is one draft, and it holds the latest answers. The draft comes into being with its
 * first pattern; before that there is nothing to store, and `save` gives `null`.
 */
export function beginReport(readAnswers: () => Partial<ReportDraft>) {
  const id = draftStorage.generateDraftId();
  let isStored = false;

  const save = joinSaves(async (): Promise<ReportDraft | null> => {
    const answers = { ...readAnswers(), id };
    if (isStored) return draftStorage.saveExistingDraft(answers);
    if (!answers.patterns?.length) return null;
    const now = new Date();
    const draft = await draftStorage.saveDraft({
      createdAt: now,
      updatedAt: now,
      autoSaveEnabled: true,
      currentStep: 'WhatHappened',
      completedSteps: [],
      ...answers,
    });
    isStored = true;
    return draft;
  });

  return { id, save };
}
