// Nothing in the app uses this at present.
import { useEffect, useState } from 'react';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { DRAFT_COPY } from '~/i18n/draftsCopy';
import type { ReportDraft } from '../record/draftRecord';
import { compareDraftsByUpdatedAtDesc } from '../record/wizardSteps';
import { draftStorage } from '../store/draftStorage';

/** All drafts, newest first. The list updates itself. */
export function useDraftsList() {
  const [list, setList] = useState({ drafts: [] as ReportDraft[], isLoading: true, error: null as string | null });

  // The drafts already loaded stay in the list: only the flag and the message change, so a failed
  // reload does not empty it.
  const fail = (error: unknown, text: string) => {
    noteFailure('drafts list failed', error);
    setList((before) => ({ ...before, isLoading: false, error: text }));
  };
  async function loadDrafts() {
    // An earlier error is cleared here, while the old drafts remain until the new ones have been
    // read.
    setList((before) => ({ ...before, isLoading: true, error: null }));
    try {
      const drafts = (await draftStorage.getAllDrafts()).sort(compareDraftsByUpdatedAtDesc);
      setList({ drafts, isLoading: false, error: null });
    } catch (error) {
      fail(error, DRAFT_COPY.listFailed);
    }
  }
  // Sets the message and still rejects, so a caller must catch the error too and cannot take a
  // failed call for a finished one.
  async function orFail<Result>(work: Promise<Result>, text: string): Promise<Result> {
    try {
      return await work;
    } catch (error) {
      fail(error, text);
      throw error;
    }
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: it only uses what never changes
  useEffect(() => {
    void loadDrafts();
    // What subscribe returns is the effect's cleanup, so it has to stay a function that ends the
    // subscription. Each event reads the whole list again.
    return draftStorage.subscribe(() => void loadDrafts());
  }, []);

  return {
    ...list,
    loadDrafts,
    deleteDraft: (id: string) => orFail(draftStorage.deleteDraft(id), DRAFT_COPY.deleteFailed),
    async createNewDraft() {
      const id = draftStorage.generateDraftId();
      const draft = { id, currentStep: 'WhatHappened', completedSteps: [], autoSaveEnabled: true };
      // The id is returned only once the draft is stored. When saving fails, orFail throws and the
      // caller gets no id.
      await orFail(draftStorage.saveDraft(draft), DRAFT_COPY.createFailed);
      return id;
    },
  };
}
