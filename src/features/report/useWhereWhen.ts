import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect, useRef, useState } from 'react';
import { REPORT_STEP_COPY } from '../../i18n/reportCopy';
import { pushReportRoute } from '../../navigation/reportNavigation';
import type { ReportStackParamList } from '../../navigation/routes';
import { useToast } from '../../ui';
import { useBusy } from '../../ui/useBusy';
import { useCompletedReportRedirect } from '../drafts/useCompletedReportRedirect';
import { useDraftState } from '../drafts/useDraftState';
import { useReportDraftIdentity } from '../drafts/useReportDraftIdentity';
import { captureMeasurementEvent } from '../measurement/measurement';
import { WHERE_WHEN_PLACE_REASON, whereWhenContinueReason } from './continueReason';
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
  const [place, setPlace] = useState(EMPTY_PLACE);
  const [time, setTime] = useState(() => startingTime(new Date()));
  const [hasTime, setHasTime] = useState(false);
  /** What handlers and late answers read: newer than the last drawing. */
  const latest = useRef({ place, time });
  const [filledFrom, setFilledFrom] = useState<string | null>(null);
  const [isFinishing, run] = useBusy();

  useEffect(() => {
    if (!draftId || !draftData || draftData.id === filledFrom) return;
    setFilledFrom(draftData.id);
    if (draftData.id !== draftId) return;
    const storedTime = readTimeForm(draftData);
    latest.current = { place: readPlaceForm(draftData), time: storedTime ?? latest.current.time };
    setPlace(latest.current.place);
    setTime(latest.current.time);
    setHasTime(storedTime !== null);
    // The answer that stands on the screen from the start is a general area.
    if (!draftData.location) updateDraft(buildLocationPatch(latest.current.place), true);
  }, [draftId, draftData, filledFrom, updateDraft]);

  function changePlace(change: Partial<PlaceForm>) {
    latest.current.place = { ...latest.current.place, ...change };
    setPlace(latest.current.place);
    updateDraft(buildLocationPatch(latest.current.place), true);
  }

  function changeTime(change: Partial<TimeForm>) {
    latest.current.time = { ...latest.current.time, ...change };
    setTime(latest.current.time);
    setHasTime(true);
    updateDraft(buildTimePatch(latest.current.time), true);
  }

  const { request, locate, cancel } = useLocationRequest({
    draftId,
    onFound: ({ address, coordinates }) =>
      changePlace({ locationMode: 'current', customLocation: '', address, coordinates }),
    onDenied: () => changePlace({ locationMode: 'manual', address: '', coordinates: undefined }),
  });

  const stepParams = (id: string) => ({ draftId: id, ...(editCompleted && { editCompleted }) });
  const goToStepBefore = useReportWizardBack(
    navigation,
    draftId ? { route: 'WhatHappened', params: stepParams(draftId) } : undefined,
  );

  async function finish() {
    cancel();
    if (!draftId) {
      const message = identity.error ?? REPORT_STEP_COPY.waitMessage;
      return show({ title: REPORT_STEP_COPY.openingTitle, message, variant: 'warning' });
    }
    if (page === 'time') setHasTime(true);
    try {
      const saved = await draft.saveDraftPatch({
        ...buildLocationPatch(latest.current.place),
        ...(page === 'time' && buildTimePatch(latest.current.time)),
        completedSteps: [...new Set([...(draftData?.completedSteps ?? []), 'WhereWhen' as const])],
        currentStep: 'EvidenceDetail',
      });
      if (!saved) {
        return show({
          title: REPORT_STEP_COPY.loadingTitle,
          message: REPORT_STEP_COPY.waitMessage,
          variant: 'warning',
        });
      }
      captureMeasurementEvent({ ...STEP, name: 'step_complete', outcome: 'completed' });
      pushReportRoute(navigation, 'EvidenceDetail', stepParams(saved.id));
    } catch {
      captureMeasurementEvent({ ...STEP, name: 'error_outcome', outcome: 'failed', errorCode: 'storage_unavailable' });
      show({ title: REPORT_STEP_COPY.saveFailedTitle, message: REPORT_STEP_COPY.saveFailedMessage, variant: 'error' });
    }
  }

  const reason = whereWhenContinueReason({
    ...place,
    showTimeDetails: page === 'time',
    hasCoordinates: place.coordinates !== undefined,
    timeAccuracy: time.timeAccuracy,
  });

  return {
    page,
    place,
    time,
    hasTime,
    request,
    reason,
    isOpening: draftData?.id !== filledFrom && !identity.error,
    isResolving: identity.isResolving,
    isFinishing,
    locate,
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
    addTime() {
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
      else void run(finish);
    },
    progress: {
      draft: draftData,
      isSaving: draft.isSaving || isFinishing,
      lastSaved: draft.lastSaved,
      error: draft.error ?? identity.error,
    },
  };
}
