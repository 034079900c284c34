import { REPORT_NOT_OPENED_COPY as COPY } from '~/i18n/consentCopy';
import { StatusBanner } from '~/ui';

/** Above a form whose report can't be read now. It opens by itself, too, as soon as that works. */
export function ReportNotOpened({ onAgain }: { onAgain: () => unknown }) {
  const { action, ...texts } = COPY;
  return (
    <StatusBanner
      tone="destructive"
      icon="alert-circle-outline"
      {...texts}
      actionLabel={action}
      onAction={() => void onAgain()}
    />
  );
}
