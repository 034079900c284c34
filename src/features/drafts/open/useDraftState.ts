import { type NavigationProp, type ParamListBase, useFocusEffect, useNavigation } from '@react-navigation/native';
import { useCallback, useEffect, useRef, useState } from 'react';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { appState } from '~/phone/appState';
import { staysAgreedTo } from '../record/consentedReport';
import type { IncidentStep, ReportDraft } from '../record/draftRecord';
import type { DraftPatch } from '../record/mergeDraft';
import { type DraftProgress, draftStorage } from '../store/draftStorage';
import { keptForLater, NOTHING_OPEN, type OpenDraft, type OpenDraftState, openDraft } from './openDraft';

const AUTO_SAVE_INTERVAL_MS = 30_000;

export type DraftState = OpenDraftState & {
  progress: DraftProgress | null;
  /** Changes the draft in memory; with `persist` it is also saved in the background. */
  updateDraft: (patch: DraftPatch, persist?: boolean) => void;
  saveDraftPatch: (patch: DraftPatch) => Promise<ReportDraft | null>;
  saveDraft: () => Promise<void>;
  deleteDraft: () => Promise<void>;
  /** Looks at once for a draft that can't be read. */
  readAgain: () => void;
  /** Shows what somebody else has just stored. */
  hold: (stored: ReportDraft) => void;
  completeStep: (step: IncidentStep) => void;
};

type DraftOptions = {
  autoSave?: boolean;
  autoSaveInterval?: number;
  createIfMissing?: boolean;
  initialStep?: IncidentStep;
  /** Whoever leaves learns that the last words were stored. */
  tellsSaving?: boolean;
};

/** The draft that a report screen works on. Typed text is stored whenever the person leaves the screen or the app. */
export function useDraftState(
  draftId: string | null,
  {
    autoSave = true,
    autoSaveInterval = AUTO_SAVE_INTERVAL_MS,
    createIfMissing = false,
    initialStep = 'WhatHappened',
    tellsSaving = true,
  }: DraftOptions = {},
): DraftState {
  const navigation = useNavigation<NavigationProp<ParamListBase>>();
  const [state, setState] = useState<OpenDraftState>({ ...NOTHING_OPEN, isLoading: draftId !== null });
  const open = useRef<OpenDraft | null>(null);
  const shown = useRef<ReportDraft | null>(null);

  useEffect(() => {
    if (!draftId) {
      shown.current = null;
      setState(NOTHING_OPEN);
      return;
    }
    const session = openDraft({
      draftId,
      autoSave,
      autoSaveInterval,
      createIfMissing,
      initialStep,
      // Under the id of another report its answers would be taken for this one's.
      shownBefore: shown.current?.id === draftId ? shown.current : null,
      onChange(next) {
        shown.current = next.draftData;
        setState(next);
      },
      ask: (question) => confirmCenter.request(question),
      onReplaced: (id) => void pointRouteAtReplacementDraft(navigation, id),
    });
    open.current = session;
    const stopListening = appState.onChange((now) => {
      if (now !== 'active') void session.flush();
    });
    return () => {
      stopListening();
      session.end();
      open.current = null;
    };
  }, [draftId, autoSave, autoSaveInterval, createIfMissing, initialStep, navigation]);

  useFocusEffect(
    useCallback(() => {
      void open.current?.refresh();
      // The draft may have been loaded after the screen opened.
      return () => void open.current?.flush({ tell: tellsSaving, silent: true });
    }, [tellsSaving]),
  );

  return {
    ...state,
    progress: state.draftData && draftStorage.getDraftProgress(state.draftData),
    // Arrow functions stay the same between renders; methods would not.
    updateDraft: (patch, persist = false) => {
      open.current?.update(patch);
      if (persist) open.current?.save().catch(keptForLater);
    },
    saveDraftPatch: async (patch) => {
      // Whoever only looked through a report that waits to be sent stores no step in it, and it goes as it was agreed to.
      const agreed = shown.current && staysAgreedTo(shown.current, patch) ? shown.current : null;
      if (agreed) {
        // A word that was typed and taken back may still be on its way.
        await open.current?.flush({ silent: true });
        return agreed;
      }
      open.current?.update(patch);
      return (await open.current?.save()) ?? null;
    },
    saveDraft: async () => {
      await open.current?.save();
    },
    deleteDraft: async () => {
      await open.current?.delete();
    },
    readAgain: () => void open.current?.refresh(),
    hold: (stored) => open.current?.hold(stored),
    completeStep: (step) => open.current?.completeStep(step),
  };
}

export function pointRouteAtReplacementDraft(
  navigation: { setParams?: (params: object) => void } | null | undefined,
  draftId: string,
): boolean {
  if (!navigation?.setParams) return false;
  try {
    navigation.setParams({ draftId });
    return true;
  } catch {
    return false;
  }
}
