/*
 * Runs the step in which the person picks patterns and describes them, from the first tap to the
 * push of `WhereWhen`. While no draft is open, answers go through `newReport.save`; once one is
 * open, through `updateDraft`. The first successful save yields an id, `useReport` loads the draft
 * for it, the form's answers are handed over, and only then does that draft feed the form.
 * Background saves that fail raise a counter, which drives the toast, the retry timer and the
 * guard against leaving.
 */
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect, useEffectEvent, useState } from 'react';
import { isPhoneFull } from '~/core/storage/isPhoneFull';
import { useCompletedReportRedirect } from '~/features/drafts/open/useCompletedReportRedirect';
import { useReport } from '~/features/drafts/open/useReport';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { captureMeasurementEvent } from '~/features/measurement/measurement';
import { DRAFT_COPY } from '~/i18n/draftsCopy';
import { WHAT_HAPPENED_COPY as COPY, REPORT_STEP_COPY } from '~/i18n/reportCopy';
import type { RemoveEvent } from '~/navigation/leaveGuard';
import { exitCompletedReportToCases, pushReportRoute } from '~/navigation/reportNavigation';
import type { ReportStackParamList } from '~/navigation/routes';
import { useUnsavedWorkGuard } from '~/navigation/useUnsavedWorkGuard';
import { useToast } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { useCorrectionNotice } from '~/ui/states/useCorrectionNotice';
import { whatHappenedContinueReason } from './continueReason';
import { beginReport } from './newReport';
import { createPlaceholderDraft } from './placeholderDraft';
import { isReportUnavailable } from './ReportUnavailable';
import { useDraftAnswers } from './useDraftAnswers';
import { routeBelow } from './useReportWizardBack';
import { useWayOn } from './useWayOn';
import {
  buildWhatHappenedFields,
  buildWhatHappenedPatch,
  readWhatHappenedForm,
  type WhatHappenedForm,
} from './whatHappenedForm';

const FORM = { read: readWhatHappenedForm, write: buildWhatHappenedFields };
/** Answers that could not be stored are tried again even if nothing else is answered. */
const RETRY_MS = 3000;
const STEP = { screenId: 'what-happened', taskId: 'report-flow' } as const;

/**
 * The answers of the first step and the draft they live in. A new report has none until its first pattern is chosen; a
 * stored one is never written before its answers are on the screen.
 */
export function useWhatHappened() {
  const navigation = useNavigation<NativeStackNavigationProp<ReportStackParamList, 'WhatHappened'>>();
  const { params } = useRoute<RouteProp<ReportStackParamList, 'WhatHappened'>>();
  const { show } = useToast();
  const correction = useCorrectionNotice();
  const editCompleted = params?.editCompleted === true;
  // A blank id counts as none and starts a new report. An id with text is passed on as it came,
  // untrimmed.
  const routeDraftId = params?.draftId?.trim() ? params.draftId : undefined;

  const [createdId, setCreatedId] = useState<string | null>(null);
  // Stays true after the new id has come back through the route: with `createdId` 'd1' the param
  // goes from nothing to 'd1', and both give true. Without the second half the screen would take
  // its own draft for a stored one and skip the handover.
  const isOwn = !routeDraftId || routeDraftId === createdId;
  const report = useReport(routeDraftId ?? createdId ?? undefined, { useActiveDraftFallback: false });
  const { draftData, updateDraft } = report;
  useCompletedReportRedirect(navigation, draftData, { enabled: !editCompleted });

  // A draft that was created here is used once it holds the answers given while it was opened.
  const [isHandedOver, setHandedOver] = useState(false);
  // A stored draft is open as soon as it is loaded. One created here also waits for the handover,
  // because until then it may lack answers given after its first save began.
  const isOpen = draftData !== null && (!isOwn || isHandedOver);
  /** Stores an answer in the draft, or in the report that is being started. */
  const canAnswer = isOwn || isOpen;
  // Gets `null` until the draft is open, so a draft that is loaded but not handed over can't bring
  // its older answers into the form.
  const {
    answers: form,
    latest,
    change: changeForm,
  } = useDraftAnswers(isOpen ? draftData : null, readWhatHappenedForm, FORM);
  const [placeholder] = useState(() => createPlaceholderDraft(new Date()));
  const [isFinishing, run] = useBusy();
  const wayOn = useWayOn();

  // Writes the whole form over the freshly loaded draft, once. If the first save held one pattern
  // and a second was chosen while the draft loaded, `latest` has both. The flag keeps the write
  // from running again when `draftData` changes because of it.
  useEffect(() => {
    if (!isOwn || !draftData || isHandedOver) return;
    setHandedOver(true);
    updateDraft(buildWhatHappenedFields(latest.current, draftData), true);
  }, [isOwn, draftData, isHandedOver, latest, updateDraft]);

  // `beginReport` is passed, not called, so it runs on mount only and the saves of this screen
  // share one new report.
  const [newReport] = useState(beginReport);
  const [failures, setFailures] = useState(0);
  const [isFull, setFull] = useState(false);

  // Lets a failure through to the caller: in the background it is counted, on finishing it gets
  // its own toast. A `null` result also resets the count, since nothing was thrown, but sets no
  // id.
  async function saveNewReport(answers: Partial<ReportDraft>): Promise<ReportDraft | null> {
    const saved = await newReport.save(answers);
    setFailures(0);
    if (saved) setCreatedId(saved.id);
    return saved;
  }
  const saveInBackground = (answers: Partial<ReportDraft>) =>
    saveNewReport(answers).catch((error) => {
      // The count goes up with each failure, and that change is what starts the next timer below.
      // A flag would stay true after the second failure and the retries would end.
      setFull(isPhoneFull(error));
      setFailures((count) => count + 1);
    });

  // Brings no fields of its own, so it relies on `newReport` still holding the answers of the
  // calls that failed.
  const retry = useEffectEvent(() => void saveInBackground({}));
  // The open draft has newer answers than the ones that could not be saved before.
  const isUnsaved = failures > 0 && !isOpen;
  useUnsavedWorkGuard(navigation, { unsavedText: isUnsaved ? form.patterns.join() : '' }, newReport.discard);
  // Whoever edits a finished report came from the cases. The hub knows nothing of it.
  const turnBack = useEffectEvent((event: RemoveEvent) => {
    if (event.defaultPrevented || !['GO_BACK', 'POP'].includes(event.data.action.type)) return;
    // Only a back that would land on the hub is redirected. Elsewhere the screen below is the
    // right place to return to.
    if (!editCompleted || routeBelow(navigation) !== 'ReportHome') return;
    event.preventDefault();
    exitCompletedReportToCases(navigation);
  });
  useEffect(() => navigation.addListener('beforeRemove', turnBack), [navigation]);
  // The toast comes with the first failure only: counts 2 and 3 retry quietly, and after a success
  // the next failure is 1 again and shows. The cleanup drops the timer when another save changes
  // the count, when the draft opens or when the screen goes, so two timers don't run side by side.
  useEffect(() => {
    if (!isUnsaved) return;
    if (failures === 1) {
      const message = isFull ? DRAFT_COPY.phoneFull : COPY.saveUnavailableMessage;
      show({ title: COPY.saveUnavailableTitle, message, variant: 'error' });
    }
    const timer = setTimeout(retry, RETRY_MS);
    return () => clearTimeout(timer);
  }, [isUnsaved, failures, isFull, show]);

  useEffect(() => {
    if (createdId) navigation.setParams({ draftId: createdId });
  }, [createdId, navigation]);

  // The updater gets `latest.current`, not the `form` of this render, which wouldn't know of a tap
  // made since. For a stored draft that isn't loaded yet neither branch runs, so nothing is
  // written over answers nobody has seen.
  function change(makeChange: (form: WhatHappenedForm) => Partial<WhatHappenedForm>) {
    const fields = changeForm(makeChange(latest.current));
    correction.clear();
    if (isOpen) updateDraft(fields, true);
    else if (isOwn) void saveInBackground(fields);
  }

  // Writes the whole step in either case, not just the last change. With no draft loaded,
  // `completedSteps` starts as ['WhatHappened'].
  function saveStep(): Promise<ReportDraft | null> {
    const patch = buildWhatHappenedPatch(latest.current, draftData);
    return isOpen ? report.saveDraftPatch(patch) : saveNewReport(patch);
  }

  async function finishWhatHappened() {
    // `goOn` lets a draft that can't be answered through to here, so that the person is told why
    // instead of being asked for a pattern.
    if (!canAnswer) {
      const { goneTitle, loadingTitle, waitMessage } = REPORT_STEP_COPY;
      const texts =
        report.presence === 'unreadable'
          ? { title: loadingTitle, message: waitMessage }
          : { title: goneTitle, message: report.error ?? REPORT_STEP_COPY.goneMessage };
      return show({ ...texts, variant: 'warning' });
    }
    // Taken before the save. If the person goes back or the screen loses focus meanwhile, the
    // counter in `useWayOn` moves on and `isWaiting()` gives false: the step is stored, but
    // nothing is pushed.
    const isWaiting = wayOn.setOut();
    let saved: ReportDraft | null;
    try {
      saved = await saveStep();
    } catch (error) {
      captureMeasurementEvent({ ...STEP, name: 'error_outcome', outcome: 'failed', errorCode: 'storage_unavailable' });
      return show({
        title: REPORT_STEP_COPY.saveFailedTitle,
        message: isPhoneFull(error) ? DRAFT_COPY.phoneFull : REPORT_STEP_COPY.saveFailedMessage,
        variant: 'error',
      });
    }
    if (!saved) {
      return show({ title: COPY.saveUnavailableTitle, message: COPY.stepUnavailableMessage, variant: 'warning' });
    }
    // Counted even if the person no longer waits, because the step is stored by now.
    captureMeasurementEvent({ ...STEP, name: 'step_complete', outcome: 'completed' });
    if (isWaiting())
      pushReportRoute(navigation, 'WhereWhen', { draftId: saved.id, ...(editCompleted && { editCompleted }) });
  }

  return {
    form,
    change,
    reason: canAnswer ? whatHappenedContinueReason({ patternCount: form.patterns.length }) : null,
    canAnswer,
    report,
    isOpening: !canAnswer && !isReportUnavailable(report),
    isFinishing,
    goBack: () => navigation.goBack(),
    stay: wayOn.stay,
    goOn() {
      // Worked out anew from `latest`, since the `reason` of the last render may be older than the
      // last tap.
      const missing = whatHappenedContinueReason({ patternCount: latest.current.patterns.length });
      if (canAnswer && missing) correction.ask(missing);
      else void run(finishWhatHappened);
    },
    progress: {
      draft: draftData ?? (isOwn ? placeholder : null),
      isSaving: report.isSaving || isFinishing || (isOwn && !isOpen),
      lastSaved: report.lastSaved,
      error: report.error,
      showSaveStatus: isOwn ? createdId !== null : !isReportUnavailable(report),
    },
  };
}
