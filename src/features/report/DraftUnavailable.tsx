import { REPORT_STEP_COPY as COPY } from '~/i18n/reportCopy';
import { Alert, AlertDescription, AlertTitle } from '~/ui/states/Alert';

/** Shown instead of the questions if the draft can't be opened, because answers would be lost. */
export function DraftUnavailable({ reason }: { reason: string }) {
  return (
    <Alert variant="warning">
      <AlertTitle>{COPY.goneTitle}</AlertTitle>
      <AlertDescription>{reason}</AlertDescription>
      <AlertDescription>{COPY.goneMessage}</AlertDescription>
    </Alert>
  );
}
