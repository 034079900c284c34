import { useEffect, useState } from 'react';
import { useBusy } from '~/ui/actions/useBusy';
import { useCorrectionNotice } from '~/ui/states/useCorrectionNotice';
import { WHERE_WHEN_PLACE_REASON, whereWhenContinueReason } from './continueReason';
import { useDraftAnswers } from './useDraftAnswers';
import { useLocationRequest } from './useLocationRequest';
import { useReportStep } from './useReportStep';
import { useReportWizardBack } from './useReportWizardBack';
import {
  buildLocationPatch,
  buildTimePatch,
  EMPTY_PLACE,
  type PlaceForm,
  readPlaceForm,
  readTimeForm,
  startingTime,
  type TimeForm,
} from './whereWhenForm';

const PLACE = { read: readPlaceForm, write: buildLocationPatch };
const TIME = { read: readTimeForm, write: buildTimePatch };

/** The answers of the second step. The place is stored as it is told, the time once the person says something about it. */
export function useWhereWhen() {
  const step = useReportStep('WhereWhen', { before: 'WhatHappened', next: 'EvidenceDetail', screenId: 'where-when' });
  const { identity, draftId, draft } = step;
  const { draftData, updateDraft } = draft;
  const correction = useCorrectionNotice();

  const [page, setPage] = useState<'place' | 'time'>('place');
  const place = useDraftAnswers(draftData, EMPTY_PLACE, PLACE);
  const time = useDraftAnswers(draftData, () => startingTime(new Date()), TIME);
  const [isFinishing, run] = useBusy();

  // The answer that is preselected is "general area".
  useEffect(() => {
    if (draftId && draftData && !draftData.location) updateDraft(buildLocationPatch(EMPTY_PLACE), true);
  }, [draftId, draftData, updateDraft]);

  function changePlace(change: Partial<PlaceForm>) {
    correction.clear();
    updateDraft(place.change(change), true);
  }
  const changeTime = (change: Partial<TimeForm>) => updateDraft(time.change(change), true);

  const { request, getCurrentLocation, cancel } = useLocationRequest({
    onFound: ({ address, coordinates }) =>
      changePlace({ locationMode: 'current', customLocation: '', address, coordinates }),
    onDenied: () => changePlace({ locationMode: 'manual', address: '', coordinates: undefined }),
  });

  const goToStepBefore = useReportWizardBack(step.navigation, step.stepBefore);

  async function finishWhereWhen() {
    cancel();
    const isStored = await step.finish(() =>
      draft.saveDraftPatch({
        ...buildLocationPatch(place.latest.current),
        ...(page === 'time' && buildTimePatch(time.latest.current)),
        completedSteps: [...new Set([...(draftData?.completedSteps ?? []), 'WhereWhen' as const])],
        currentStep: 'EvidenceDetail',
      }),
    );
    if (isStored) step.noteComplete();
  }

  const unavailable = draftData ? null : (identity.error ?? draft.error);
  const reason = whereWhenContinueReason({
    ...place.answers,
    showTimeDetails: page === 'time',
    hasCoordinates: place.answers.coordinates !== undefined,
    timeAccuracy: time.answers.timeAccuracy,
  });

  return {
    page,
    place: place.answers,
    time: time.answers,
    hasTime: draftData !== null && readTimeForm(draftData) !== null,
    request,
    reason,
    canAnswer: draftData !== null,
    unavailable,
    isResolving: identity.isResolving,
    isFinishing,
    getCurrentLocation,
    changePlace,
    changeTime,
    chooseGeneralArea() {
      cancel();
      changePlace({ locationMode: 'general', customLocation: '', address: '', coordinates: undefined });
    },
    chooseManualPlace() {
      cancel();
      changePlace({ locationMode: 'manual', address: '', coordinates: undefined });
    },
    typeExactPlace(customLocation: string) {
      // A position that is still being found would replace this text.
      cancel();
      changePlace({ locationMode: 'manual', customLocation, address: '', coordinates: undefined });
    },
    handleAddTimeDetails() {
      if (reason) return correction.ask(WHERE_WHEN_PLACE_REASON);
      cancel();
      setPage('time');
    },
    goBack() {
      cancel();
      if (page === 'time') setPage('place');
      else goToStepBefore();
    },
    goOn() {
      if (reason) correction.ask(reason);
      else void run(finishWhereWhen);
    },
    progress: {
      draft: draftData,
      isSaving: draft.hasUnsavedChanges || draft.isSaving || isFinishing,
      lastSaved: draft.lastSaved,
      error: draft.error ?? identity.error,
      showSaveStatus: unavailable === null,
    },
  };
}
