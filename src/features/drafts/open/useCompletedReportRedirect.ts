/*
 * Watches the draft a screen shows and, once its state is final while the screen has focus, hands
 * the navigation over to the exit towards Cases.
 */
import { useIsFocused } from '@react-navigation/native';
import { useEffect, useRef } from 'react';
import { exitCompletedReportToCases, type NavigationHandle } from '~/navigation/reportNavigation';
import type { ReportDraft } from '../record/draftRecord';
import { isFinalReportDraftState } from '../record/wizardSteps';

/** Leads from a finished report's screen to the list of cases, once for each draft. */
export function useCompletedReportRedirect(
  navigation: NavigationHandle,
  draft: ReportDraft | null,
  { enabled = true }: { enabled?: boolean } = {},
): void {
  const isFocused = useIsFocused();
  // Holds just the last id: coming back to the same finished report stays there, while going from
  // A to B and back to A leads away again.
  const leftFor = useRef<string | null>(null);
  const finishedId = draft && isFinalReportDraftState(draft) ? draft.id : null;
  useEffect(() => {
    if (!enabled || !isFocused || !finishedId || leftFor.current === finishedId) return;
    leftFor.current = finishedId;
    exitCompletedReportToCases(navigation);
  }, [enabled, isFocused, finishedId, navigation]);
}
