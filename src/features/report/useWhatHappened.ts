import { type RouteProp, useFocusEffect, useNavigation, useRoute } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { WHAT_HAPPENED_COPY as COPY, REPORT_STEP_COPY } from '../../i18n/reportCopy';
import { pushReportRoute } from '../../navigation/reportNavigation';
import type { ReportStackParamList } from '../../navigation/routes';
import { appState } from '../../phone/appState';
import { useToast } from '../../ui';
import { useBusy } from '../../ui/useBusy';
import type { ReportDraft } from '../drafts/draftRecord';
import { useCompletedReportRedirect } from '../drafts/useCompletedReportRedirect';
import { useDraftState } from '../drafts/useDraftState';
import { useReportDraftIdentity } from '../drafts/useReportDraftIdentity';
import { captureMeasurementEvent } from '../measurement/measurement';
import { whatHappenedContinueReason } from './continueReason';
import { beginReport } from './newReport';
import { createPlaceholderDraft } from './placeholderDraft';
import { useDraftAnswers } from './useDraftAnswers';
import {
  buildWhatHappenedFields,
  buildWhatHappenedPatch,
  readWhatHappenedForm,
  type WhatHappenedForm,
} from './whatHappenedForm';

const FORM = { read: readWhatHappenedForm, write: buildWhatHappenedFields };
const STEP = { screenId: 'what-happened', taskId: 'report-flow' };

/**
 * The answers of the first step and the draft they live in. A new report has none until its first pattern is chosen; a
 * stored one is never written before its answers are on the screen.
 */
export function useWhatHappened() {
  const navigation = useNavigation<NativeStackNavigationProp<ReportStackParamList, 'WhatHappened'>>();
  const { params } = useRoute<RouteProp<ReportStackParamList, 'WhatHappened'>>();
  const { show } = useToast();
  const editCompleted = params?.editCompleted === true;
  const routeDraftId = params?.draftId?.trim() ? params.draftId : undefined;

  const [createdId, setCreatedId] = useState<string | null>(null);
  const isOwn = !routeDraftId || routeDraftId === createdId;
  const identity = useReportDraftIdentity(routeDraftId, { useActiveDraftFallback: false });
  const draftId = isOwn ? createdId : identity.draftId;
  const draft = useDraftState(draftId);
  const { draftData, updateDraft } = draft;
  useCompletedReportRedirect(navigation, draftData, { enabled: !editCompleted });

  // A draft that was made here takes over once it holds what was answered while it opened.
  const [isHandedOver, setHandedOver] = useState(false);
  const isOpen = draftData !== null && (!isOwn || isHandedOver);
  const {
    answers: form,
    latest,
    change: changeForm,
  } = useDraftAnswers(isOpen ? draftData : null, readWhatHappenedForm, FORM);
  const [placeholder] = useState(() => createPlaceholderDraft(new Date()));
  const [isFinishing, run] = useBusy();

  useEffect(() => {
    if (!isOwn || !draftData || isHandedOver) return;
    setHandedOver(true);
    updateDraft(buildWhatHappenedFields(latest.current, draftData), true);
  }, [isOwn, draftData, isHandedOver, latest, updateDraft]);

  const newReport = useRef<ReturnType<typeof beginReport> | null>(null);
  const isDone = useRef(false);
  const hasFailed = useRef(false);

  async function saveNewReport(): Promise<ReportDraft | null> {
    newReport.current ??= beginReport(() =>
      isDone.current ? buildWhatHappenedPatch(latest.current) : buildWhatHappenedFields(latest.current),
    );
    const saved = await newReport.current.save();
    hasFailed.current = false;
    if (saved) setCreatedId(saved.id);
    return saved;
  }

  useEffect(() => {
    if (createdId) navigation.setParams({ draftId: createdId });
  }, [createdId, navigation]);

  async function saveInBackground() {
    try {
      await saveNewReport();
    } catch {
      if (!hasFailed.current) {
        show({ title: COPY.saveUnavailableTitle, message: COPY.saveUnavailableMessage, variant: 'error' });
      }
      hasFailed.current = true;
    }
  }

  // What could not be stored is tried once more before the person is gone.
  const retry = useEffectEvent(() => {
    if (hasFailed.current) void saveInBackground();
  });
  useFocusEffect(useCallback(() => () => retry(), []));
  useEffect(() => appState.onChange((now) => now !== 'active' && retry()), []);

  function change(makeChange: (form: WhatHappenedForm) => Partial<WhatHappenedForm>) {
    const next = changeForm(makeChange(latest.current));
    if (isOpen) updateDraft(buildWhatHappenedFields(next, draftData), true);
    else if (isOwn) void saveInBackground();
  }

  async function saveStep(): Promise<ReportDraft | null> {
    if (isOpen) return draft.saveDraftPatch(buildWhatHappenedPatch(latest.current, draftData));
    isDone.current = true;
    return saveNewReport().finally(() => {
      isDone.current = false;
    });
  }

  async function finish() {
    if (!isOwn && !isOpen) {
      const message = identity.error ?? draft.error ?? COPY.draftGoneMessage;
      return show({ title: COPY.draftGoneTitle, message, variant: 'warning' });
    }
    try {
      const saved = await saveStep();
      if (!saved) {
        return show({ title: COPY.saveUnavailableTitle, message: COPY.stepUnavailableMessage, variant: 'warning' });
      }
      captureMeasurementEvent({ ...STEP, name: 'step_complete', outcome: 'completed' });
      pushReportRoute(navigation, 'WhereWhen', { draftId: saved.id, ...(editCompleted && { editCompleted }) });
    } catch {
      captureMeasurementEvent({ ...STEP, name: 'error_outcome', outcome: 'failed', errorCode: 'storage_unavailable' });
      show({ title: REPORT_STEP_COPY.saveFailedTitle, message: REPORT_STEP_COPY.saveFailedMessage, variant: 'error' });
    }
  }

  const reason = whatHappenedContinueReason({ patternCount: form.patterns.length });
  const unavailable = isOwn || isOpen ? null : (identity.error ?? draft.error);

  return {
    form,
    change,
    reason,
    /** Why the draft that was to be opened is not there. */
    unavailable,
    isOpening: !isOwn && !isOpen && !identity.error,
    isFinishing,
    goBack: () => navigation.goBack(),
    goOn() {
      const missing = whatHappenedContinueReason({ patternCount: latest.current.patterns.length });
      if (missing) show({ ...missing, variant: 'error' });
      else void run(finish);
    },
    progress: {
      draft: draftData ?? (isOwn ? placeholder : null),
      isSaving: draft.isSaving || isFinishing || (isOwn && !isOpen),
      lastSaved: draft.lastSaved,
      error: draft.error ?? (draftId ? identity.error : null),
      showSaveStatus: draftId !== null,
    },
  };
}
