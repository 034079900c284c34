import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect } from 'react';
import { useOnline } from '~/core/onlineStatus';
import { renewCaseSubmissionDecision } from '~/features/cases/caseSubmission';
import { useReport } from '~/features/drafts/open/useReport';
import type { IncidentStep } from '~/features/drafts/record/draftRecord';
import { shieldForAMoment } from '~/ui/actions/SecondTapShield';
import { usePartnersNow } from './usePartnersNow';

/**
 * The report in the last steps. Something else may have been decided on a later page: whenever a step comes back to the front,
 * there is nothing to change or to agree to until the report was read again.
 */
export function useStoredReport(routeDraftId: string | undefined, initialStep: IncidentStep) {
  const { draftData, draftId, presence, error, stale, readAgain, hold } = useReport(routeDraftId, {
    initialStep,
    // What stands in a form counts only once it is saved there.
    tellsSaving: false,
  });
  useEffect(() => {
    // Without an answer nothing could be sent or shared.
    void renewCaseSubmissionDecision();
  }, []);
  const partners = usePartnersNow();
  const brought = useOnline().caseSubmissionEnabled && partners;
  useFocusEffect(
    useCallback(() => {
      // What an answer brings moves what stands below, also the late one to the question at the start.
      if (brought) shieldForAMoment();
    }, [brought]),
  );
  const isMissing = presence === 'gone' || presence === 'none';
  const hasFailed = presence === 'unreadable' || stale === 'unreadable';
  return {
    draft: hasFailed ? null : draftData,
    /** Also while it can't be read. */
    draftId: isMissing ? null : (draftId ?? routeDraftId ?? null),
    isReading: presence === 'opening' || stale === 'reading',
    hasFailed,
    /** Why there is no report to change. */
    missing: isMissing ? error : null,
    readAgain,
    hold,
  };
}
