import { confirm } from '~/core/dialogs/dialogs';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { CASE_ACTION_COPY as COPY } from '~/i18n/casesCopy';
import { offlineSyncManager } from './offlineSyncManager';
import { getReportState, isToGo } from './state/reportState';

export function askToClose(draft: ReportDraft | undefined): Promise<boolean> {
  const { title, message, sendingEnds, confirm: confirmLabel } = COPY.close;
  const sending = offlineSyncManager.getSendingView();
  const isWaiting = draft && sending && isToGo(getReportState(draft, sending));
  return confirm({
    title,
    message: isWaiting ? `${message} ${sendingEnds}` : message,
    confirmLabel,
    cancelLabel: COPY.cancel,
  });
}

export function askToDelete(
  question: { title: string; message: string },
  labels: { confirm: string; cancel: string } = { confirm: COPY.delete.confirm, cancel: COPY.cancel },
): Promise<boolean> {
  return confirm({ ...question, confirmLabel: labels.confirm, cancelLabel: labels.cancel, destructive: true });
}
