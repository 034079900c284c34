/*
 * Shows a warning about an earlier sending of the report, or nothing while draft or sending is
 * unknown. The state worked out from both decides the banner, and `onShown` hears of it only when
 * the full one is displayed.
 */
import { View } from 'react-native';
import { describeReportState } from '~/features/cases/state/describeReportState';
import { getReportState, type ReportState } from '~/features/cases/state/reportState';
import { useWithSending } from '~/features/cases/useWithSending';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { REPORT_STATE_COPY } from '~/i18n/reportStateCopy';
import { StatusBanner } from '~/ui';

/** What became of an earlier agreement, for somebody who changes the report or reviews it again. */
export function SendingSoFar({ draftId, onShown }: { draftId: string; onShown?: (state: ReportState) => void }) {
  const { reports: draft, sending } = useWithSending(draftId, () => draftStorage.getDraft(draftId)) ?? {};
  if (!draft || !sending) return null;
  const state = getReportState(draft, sending);
  // For these two kinds only the doubt whether it arrived is worth a banner, and `onShown` isn't
  // called.
  if (state.kind === 'on_phone' || state.kind === 'arrived') {
    return state.mayHaveArrived ? (
      <StatusBanner tone="warning" icon="time-outline" title={REPORT_STATE_COPY.mayHaveArrived} />
    ) : null;
  }
  const { label, sentence } = describeReportState(state);
  // Reported on layout, not on render, so the banner has its place by then. A later change of
  // layout calls `onShown` again.
  return (
    <View onLayout={() => onShown?.(state)}>
      <StatusBanner tone="warning" icon="time-outline" title={label} message={sentence} />
    </View>
  );
}
