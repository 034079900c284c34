import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect, useState } from 'react';
import { REPORT_STEP_COPY } from '../../i18n/reportCopy';
import { pushReportRoute } from '../../navigation/reportNavigation';
import type { ReportStackParamList } from '../../navigation/routes';
import { useToast } from '../../ui';
import { useBusy } from '../../ui/useBusy';
import type { ReportDraft } from '../drafts/draftRecord';
import { useCompletedReportRedirect } from '../drafts/useCompletedReportRedirect';
import { useDraftState } from '../drafts/useDraftState';
import { useReportDraftIdentity } from '../drafts/useReportDraftIdentity';
import { captureMeasurementEvent } from '../measurement/measurement';
import { WHERE_WHEN_PLACE_REASON, whereWhenContinueReason } from './continueReason';
import { useDraftAnswers } from './useDraftAnswers';
import { useLocationRequest } from './useLocationRequest';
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
const STEP = { screenId: 'where-when', taskId: 'report-flow' };

/** The answers of the second step. The place is stored as it is told, the time once the person says something about it. */
export function useWhereWhen() {
  const navigation = useNavigation<NativeStackNavigationProp<ReportStackParamList, 'WhereWhen'>>();
  const { params } = useRoute<RouteProp<ReportStackParamList, 'WhereWhen'>>();
  const { show } = useToast();
  const editCompleted = params?.editCompleted === true;
  const routeDraftId = params?.draftId?.trim() ? params.draftId : undefined;

  const identity = useReportDraftIdentity(routeDraftId, { initialStep: 'WhereWhen' });
  const draftId = identity.isResolving ? null : identity.draftId;
  const draft = useDraftState(identity.draftId, { initialStep: 'WhereWhen' });
  const { draftData, updateDraft } = draft;
  useCompletedReportRedirect(navigation, draftData, { enabled: !editCompleted });
  useEffect(() => {
    if (draftId && !routeDraftId) navigation.setParams({ draftId });
  }, [draftId, routeDraftId, navigation]);

  const [page, setPage] = useState<'place' | 'time'>('place');
  const place = useDraftAnswers(draftData, EMPTY_PLACE, PLACE);
  const time = useDraftAnswers(draftData, () => startingTime(new Date()), TIME);
  const [isFinishing, run] = useBusy();

  // The answer that stands on the screen from the start is a general area.
  useEffect(() => {
    if (draftId && draftData && !draftData.location) updateDraft(buildLocationPatch(EMPTY_PLACE), true);
  }, [draftId, draftData, updateDraft]);

  const changePlace = (change: Partial<PlaceForm>) => updateDraft(place.change(change), true);
  const changeTime = (change: Partial<TimeForm>) => updateDraft(time.change(change), true);

  const { request, getCurrentLocation, cancel } = useLocationRequest({
    onFound: ({ address, coordinates }) =>
      changePlace({ locationMode: 'current', customLocation: '', address, coordinates }),
    onDenied: () => changePlace({ locationMode: 'manual', address: '', coordinates: undefined }),
  });

  const stepParams = (id: string) => ({ draftId: id, ...(editCompleted && { editCompleted }) });
  const goToStepBefore = useReportWizardBack(
    navigation,
    draftId ? { route: 'WhatHappened', params: stepParams(draftId) } : undefined,
  );

  async function finishWhereWhen() {
    cancel();
    if (!draftId) {
      const message = identity.error ?? REPORT_STEP_COPY.waitMessage;
      return show({ title: REPORT_STEP_COPY.openingTitle, message, variant: 'warning' });
    }
    const answers = {
      ...buildLocationPatch(place.latest.current),
      ...(page === 'time' && buildTimePatch(time.latest.current)),
      completedSteps: [...new Set([...(draftData?.completedSteps ?? []), 'WhereWhen' as const])],
      currentStep: 'EvidenceDetail',
    };
    let saved: ReportDraft | null;
    try {
      saved = await draft.saveDraftPatch(answers);
    } catch {
      captureMeasurementEvent({ ...STEP, name: 'error_outcome', outcome: 'failed', errorCode: 'storage_unavailable' });
      return show({
        title: REPORT_STEP_COPY.saveFailedTitle,
        message: REPORT_STEP_COPY.saveFailedMessage,
        variant: 'error',
      });
    }
    if (!saved) {
      return show({
        title: REPORT_STEP_COPY.loadingTitle,
        message: REPORT_STEP_COPY.waitMessage,
        variant: 'warning',
      });
    }
    captureMeasurementEvent({ ...STEP, name: 'step_complete', outcome: 'completed' });
    pushReportRoute(navigation, 'EvidenceDetail', stepParams(saved.id));
  }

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
    unavailable: draftData ? null : (identity.error ?? draft.error),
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
      // An answer that is still on its way would replace these words.
      cancel();
      changePlace({ locationMode: 'manual', customLocation, address: '', coordinates: undefined });
    },
    handleAddTimeDetails() {
      if (reason) return show({ ...WHERE_WHEN_PLACE_REASON, variant: 'error' });
      cancel();
      setPage('time');
    },
    goBack() {
      cancel();
      if (page === 'time') setPage('place');
      else goToStepBefore();
    },
    goOn() {
      if (reason) show({ ...reason, variant: 'error' });
      else void run(finishWhereWhen);
    },
    progress: {
      draft: draftData,
      isSaving: draft.isSaving || isFinishing,
      lastSaved: draft.lastSaved,
      error: draft.error ?? identity.error,
    },
  };
}
