/*
 * Shows a warning about an earlier sending, or nothing. The state comes from useReportState, and
 * describeReportState puts it into words unless the report is merely on the phone or has arrived.
 */
import { describeReportState } from '~/features/cases/describeReportState';
import { useReportState } from '~/features/cases/useReportState';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { REPORT_STATE_COPY } from '~/i18n/reportStateCopy';
import { StatusBanner } from '~/ui';

/** What became of an earlier agreement, for somebody who reviews the report again. */
export function SendingSoFar({ draft }: { draft: ReportDraft }) {
  const state = useReportState(draft);
  if (!state) return null;
  // These two kinds need no banner by themselves. The exception is mayHaveArrived, where the
  // person should know that a copy may be out there.
  if (state.kind === 'on_phone' || state.kind === 'arrived') {
    return state.mayHaveArrived ? (
      <StatusBanner tone="warning" icon="time-outline" title={REPORT_STATE_COPY.mayHaveArrived} />
    ) : null;
  }
  const { label, sentence } = describeReportState(state);
  return <StatusBanner tone="warning" icon="time-outline" title={label} message={sentence} />;
}
