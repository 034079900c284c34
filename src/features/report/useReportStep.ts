/*
 * Holds what the place and evidence steps share: opening the draft, keeping its id in the route,
 * and moving on. The screen brings its own save function and hands it to `finish`, which runs it,
 * explains a failure and pushes the next step. Reporting a completed step is left to the screen
 * through `noteComplete`.
 */
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect } from 'react';
import { isPhoneFull } from '~/core/storage/isPhoneFull';
import { useCompletedReportRedirect } from '~/features/drafts/open/useCompletedReportRedirect';
import { useReport } from '~/features/drafts/open/useReport';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { captureMeasurementEvent, type MeasurementEventInput } from '~/features/measurement/measurement';
import { DRAFT_COPY } from '~/i18n/draftsCopy';
import { REPORT_STEP_COPY as COPY } from '~/i18n/reportCopy';
import { pushReportRoute } from '~/navigation/reportNavigation';
import type { ReportStackParamList } from '~/navigation/routes';
import { useToast } from '~/ui';
import { useWayOn } from './useWayOn';

type Step = 'WhereWhen' | 'EvidenceDetail';
/**
 * The neighbours of the step: `before` is offered for going back, `next` is what `finish` opens.
 */
type StepOptions = {
  before: 'WhatHappened' | 'WhereWhen';
  next: 'EvidenceDetail' | 'ConsentGate';
  screenId: MeasurementEventInput['screenId'];
};

/** What the later report steps have in common: the draft they work on, and how they continue. */
export function useReportStep(name: Step, { before, next, screenId }: StepOptions) {
  const navigation = useNavigation<NativeStackNavigationProp<ReportStackParamList, Step>>();
  const { params } = useRoute<RouteProp<ReportStackParamList, Step>>();
  const { show } = useToast();
  const editCompleted = params?.editCompleted === true;
  // Spaces alone count as no id, and the draft is then found without one.
  const routeDraftId = params?.draftId?.trim() ? params.draftId : undefined;

  const wayOn = useWayOn();
  const report = useReport(routeDraftId, { initialStep: name });
  const { draftId, presence } = report;
  useCompletedReportRedirect(navigation, report.draftData, { enabled: !editCompleted });
  // Puts the id of a draft opened without one into the route, so that the params name it from then
  // on.
  useEffect(() => {
    if (draftId && !routeDraftId) navigation.setParams({ draftId });
  }, [draftId, routeDraftId, navigation]);

  const stepParams = (id: string) => ({ draftId: id, ...(editCompleted && { editCompleted }) });

  const warn = (title: string, message: string) => show({ title, message, variant: 'warning' });
  function tellUnavailable() {
    // Order matters: while the report loads, the person is asked to wait, even if `presence` says
    // 'gone'. An error text is used only in the last case.
    if (presence === 'unreadable' || report.isLoading) warn(COPY.loadingTitle, COPY.waitMessage);
    else if (presence === 'gone') warn(COPY.goneTitle, COPY.goneMessage);
    else warn(COPY.openingTitle, report.error ?? COPY.waitMessage);
  }
  const capture = (event: Pick<MeasurementEventInput, 'name' | 'outcome' | 'errorCode'>) =>
    captureMeasurementEvent({ ...event, screenId, taskId: 'report-flow' });

  /**
   * Opens the next step once this one is stored; otherwise tells why it can't. `save` gives `null` when the report is
   * gone.
   */
  async function finish(save: () => Promise<ReportDraft | null>): Promise<boolean> {
    if (!draftId) {
      tellUnavailable();
      return false;
    }
    // Taken before the save, so that it can tell afterwards whether the person still wants to move
    // on.
    const isWaiting = wayOn.setOut();
    let saved: ReportDraft | null;
    try {
      saved = await save();
    } catch (error) {
      capture({ name: 'error_outcome', outcome: 'failed', errorCode: 'storage_unavailable' });
      // A full phone gets its own text, since trying again won't help until there is room.
      const message = isPhoneFull(error) ? DRAFT_COPY.phoneFull : COPY.saveFailedMessage;
      show({ title: COPY.saveFailedTitle, message, variant: 'error' });
      return false;
    }
    // Stored, but no longer waited for: the next step stays closed and the result is still true.
    // True therefore means saved, not moved.
    if (saved && isWaiting()) pushReportRoute(navigation, next, stepParams(draftId));
    // `null` is no failure of the storage: it brings a warning and no error event.
    if (!saved) warn(COPY.goneTitle, COPY.goneMessage);
    return Boolean(saved);
  }

  return {
    navigation,
    report,
    stepBefore: draftId ? { route: before, params: stepParams(draftId) } : undefined,
    tellUnavailable,
    stay: wayOn.stay,
    finish,
    // `finish` does not send this itself, so a screen that leaves it out records no completion.
    noteComplete: () => capture({ name: 'step_complete', outcome: 'completed' }),
  };
}
