import type { OpenReport } from '~/features/drafts/open/useReport';
import { REPORT_STEP_COPY as COPY } from '~/i18n/reportCopy';
import { Button } from '~/ui';
import { Alert, AlertDescription, AlertTitle } from '~/ui/states/Alert';
import { DraftUnavailable } from './DraftUnavailable';

export const isReportUnavailable = ({ presence }: Pick<OpenReport, 'presence'>) =>
  presence !== 'open' && presence !== 'opening';

/** Shown instead of the questions while there is no report that could hold the answers. */
export function ReportUnavailable({ report }: { report: OpenReport }) {
  if (!isReportUnavailable(report)) return null;
  if (report.presence !== 'unreadable') return <DraftUnavailable reason={report.error ?? ''} />;
  return (
    <Alert variant="warning">
      <AlertTitle>{COPY.unreadableTitle}</AlertTitle>
      <AlertDescription>{COPY.unreadableMessage}</AlertDescription>
      <Button title={COPY.readAgain} variant="outline" onPress={report.readAgain} />
    </Alert>
  );
}
