/*
 * Stands in for the questions when no report is open: the check looks at the presence alone, and
 * the component uses it to render nothing or to choose a message.
 */
import type { OpenReport } from '~/features/drafts/open/useReport';
import { DRAFT_COPY } from '~/i18n/draftsCopy';
import { REPORT_STEP_COPY as COPY } from '~/i18n/reportCopy';
import { StatusBanner } from '~/ui';
import { DraftUnavailable } from './DraftUnavailable';

/**
 * 'opening' doesn't count as unavailable, so no fault flashes up while the report is still being
 * fetched.
 */
export const isReportUnavailable = ({ presence }: Pick<OpenReport, 'presence'>) =>
  presence !== 'open' && presence !== 'opening';

/** Shown instead of the questions while there is no report that could hold the answers. */
export function ReportUnavailable({ report }: { report: OpenReport }) {
  if (!isReportUnavailable(report)) return null;
  // Only an 'unreadable' report gets the button that reads it again.
  if (report.presence !== 'unreadable') return <DraftUnavailable reason={report.error ?? ''} />;
  return (
    <StatusBanner
      tone="destructive"
      icon="alert-circle-outline"
      title={DRAFT_COPY.loadFailed}
      message={COPY.unreadableMessage}
      actionLabel={COPY.readAgain}
      onAction={report.readAgain}
    />
  );
}
