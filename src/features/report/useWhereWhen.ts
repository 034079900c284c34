/*
 * Holds the two pages of one step, first the place, then the time, over the same draft. A change
 * goes into the form through `useDraftAnswers`, and the fields that come back go straight to
 * `updateDraft`; finishing stores the place again, with the time if its page is open, in one
 * patch. A position the phone finds enters as a change of the place like any other, so the
 * handlers that choose another place or leave the page cancel the request first.
 */
import { useEffect, useRef, useState } from 'react';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { reportFacts } from '~/features/drafts/record/reportFacts';
import { isFinalReportDraftState } from '~/features/drafts/record/wizardSteps';
import { WHERE_WHEN_COPY as COPY, STILL_TO_COME } from '~/i18n/reportCopy';
import { accessibility } from '~/phone/accessibility';
import { useBusy } from '~/ui/actions/useBusy';
import { useCorrectionNotice } from '~/ui/states/useCorrectionNotice';
import { WHERE_WHEN_PLACE_REASON, whereWhenContinueReason } from './continueReason';
import { isReportUnavailable } from './ReportUnavailable';
import { useDraftAnswers } from './useDraftAnswers';
import { useLocationRequest } from './useLocationRequest';
import { useReportStep } from './useReportStep';
import { useReportWizardBack } from './useReportWizardBack';
import {
  buildLocationPatch,
  buildTimePatch,
  EMPTY_PLACE,
  isStillToCome,
  momentOf,
  NOTHING_GIVEN,
  type PlaceForm,
  readPlaceForm,
  readTimeForm,
  startingTime,
  type TimeForm,
} from './whereWhenForm';

const PLACE = { read: readPlaceForm, write: buildLocationPatch };
const TIME = {
  read: readTimeForm,
  write: buildTimePatch,
};

/** The answers of the second step. The place is stored as it is told, the time once the person says something about it. */
export function useWhereWhen() {
  const step = useReportStep('WhereWhen', { before: 'WhatHappened', next: 'EvidenceDetail', screenId: 'where-when' });
  const { report } = step;
  const { draftData, updateDraft } = report;
  const correction = useCorrectionNotice();
  // A count, not a flag, so that a second refusal for the same reason is still a change.
  const [timesRefused, setTimesRefused] = useState(0);

  const [page, setPage] = useState<'place' | 'time'>('place');
  function show(next: typeof page) {
    setPage(next);
    // Nothing else tells whoever can't see it that the page has changed.
    accessibility.announce(next === 'time' ? COPY.whenTitle : COPY.whereTitle);
  }
  const place = useDraftAnswers(draftData, EMPTY_PLACE, PLACE);
  const time = useDraftAnswers(draftData, () => startingTime(new Date()), TIME);
  const [isFinishing, run] = useBusy();

  // The answer that is preselected is "general area". In a finished report nobody gave it.
  useEffect(() => {
    // Runs its course after one write: the patch holds a `location`, so the condition no longer
    // applies once the draft has it.
    if (draftData && !draftData.location && !isFinalReportDraftState(draftData))
      updateDraft(buildLocationPatch(EMPTY_PLACE), true);
  }, [draftData, updateDraft]);

  function changePlace(change: Partial<PlaceForm>) {
    correction.clear();
    updateDraft(place.change(change), true);
  }
  const changeTime = (change: Partial<TimeForm>) => {
    correction.clear();
    updateDraft(time.change(change), true);
  };
  // What stood before "now" was chosen. It begins without a `datetime` and with nothing given,
  // which is the right state to return to if nothing was stored.
  const timeBefore = useRef<Pick<TimeForm, 'given'> & Pick<ReportDraft, 'datetime'>>({
    given: NOTHING_GIVEN,
  });
  /** One stray tap must not cost the time that somebody remembered: taken back, it leaves what was stored. */
  function chooseNow(isNow: boolean) {
    if (isNow) {
      // Must be read before `changeTime`, which replaces both the stored moment and `given`.
      timeBefore.current = { datetime: draftData?.datetime, given: time.latest.current.given };
      return changeTime({
        useCurrentTime: true,
        ...momentOf(new Date()),
        given: { ...time.latest.current.given, date: true, time: true },
      });
    }
    const { datetime: stored, given } = timeBefore.current;
    // Without a stored moment this is `undefined` and spreads to nothing, so the form goes on
    // showing the date and time it has.
    const moment = stored && { incidentDate: stored.date, incidentTime: stored.time };
    changeTime({ useCurrentTime: false, ...moment, given });
    // Has to come second. `changeTime` has just written the form's moment, and without an earlier
    // one that is still the moment of the tap. With 21:07 stored before, this puts back 21:07 and
    // its accuracy; with nothing stored, it takes the moment out again.
    updateDraft({ datetime: stored }, true);
  }

  // A refusal leads to typing the place by hand. Words already in `customLocation` stay, while the
  // position and its address are emptied.
  const { request, getCurrentLocation, cancel } = useLocationRequest({
    onFound: ({ address, coordinates }) => changePlace({ locationMode: 'current', address, coordinates }),
    onDenied: () => changePlace({ locationMode: 'manual', address: '', coordinates: undefined }),
  });

  const goToStepBefore = useReportWizardBack(step.navigation, step.stepBefore);

  async function finishWhereWhen() {
    // A position found during the save would otherwise change the place after it was read for the
    // patch.
    cancel();
    // From the place page the time part is `false`, which spreads to nothing: the present moment
    // the form begins with isn't stored as if it had been told. The `Set` keeps 'WhereWhen' from
    // being listed twice when the step is finished again.
    const isStored = await step.finish(() =>
      report.saveDraftPatch({
        ...buildLocationPatch(place.latest.current),
        ...(page === 'time' && TIME.write(time.latest.current, draftData)),
        completedSteps: [...new Set([...(draftData?.completedSteps ?? []), 'WhereWhen' as const])],
        currentStep: 'EvidenceDetail',
      }),
    );
    if (isStored) step.noteComplete();
  }

  const reason = whereWhenContinueReason({
    ...place.answers,
    showTimeDetails: page === 'time',
    hasCoordinates: place.answers.coordinates !== undefined,
    timeAccuracy: time.answers.timeAccuracy,
  });
  // Only shown as a hint. `goOn` looks at `reason` alone, so a time still to come doesn't stop
  // anyone.
  const doubt = page === 'time' && isStillToCome(time.answers, new Date()) ? STILL_TO_COME : null;

  return {
    page,
    place: place.answers,
    time: time.answers,
    hasTime: draftData !== null && reportFacts(draftData).datetime !== undefined,
    request,
    hint: reason ?? doubt,
    timesRefused,
    canAnswer: draftData !== null,
    report,
    isFinishing,
    getCurrentLocation,
    changePlace,
    changeTime,
    chooseNow,
    // The request is cancelled first, because a late `onFound` would set the mode back to
    // 'current'.
    chooseGeneralArea() {
      cancel();
      changePlace({ locationMode: 'general', address: '', coordinates: undefined });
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
      show('time');
    },
    // From the time page, back leads to the place page and leaves the navigation alone. Only from
    // the place page does it go to the step before.
    goBack() {
      cancel();
      step.stay();
      if (page === 'time') show('place');
      else goToStepBefore();
    },
    goOn() {
      // `reason` covers the page that is open, so from the place page the step can be finished
      // without any time.
      if (!reason) return void run(finishWhereWhen);
      correction.ask(reason);
      setTimesRefused((times) => times + 1);
    },
    progress: {
      draft: draftData,
      isSaving: report.hasUnsavedChanges || report.isSaving || isFinishing,
      lastSaved: report.lastSaved,
      error: report.error,
      showSaveStatus: !isReportUnavailable(report),
    },
  };
}
