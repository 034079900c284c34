import type { ReportDraft } from '~/features/drafts/record/draftRecord';

const PLACEHOLDER_ID = 'pending-step-one-draft';

/** Lets the header of a new report show the first step before anything was chosen. It is never stored. */
export function createPlaceholderDraft(now: Date): ReportDraft {
  return {
    id: PLACEHOLDER_ID,
    createdAt: now,
    updatedAt: now,
    currentStep: 'WhatHappened',
    completedSteps: [],
    autoSaveEnabled: true,
  };
}

export const isPlaceholderDraft = (draft: ReportDraft) => draft.id === PLACEHOLDER_ID;
