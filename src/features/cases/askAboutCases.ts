/*
 * Words the questions that come before closing or deleting a report, with an added sentence if the
 * report is still to be sent. Neither question changes the report: the caller gets the answer and
 * acts on it.
 */
import { confirm } from '~/core/dialogs/dialogs';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { CASE_ACTION_COPY as COPY } from '~/i18n/casesCopy';
import { offlineSyncManager } from './offlineSyncManager';
import { getReportState, isToGo } from './state/reportState';

/**
 * Without a draft or a sending view this is false, so the question leaves out the sentence about
 * sending.
 */
function isWaiting(draft: ReportDraft | undefined): boolean {
  const sending = offlineSyncManager.getSendingView();
  return Boolean(draft && sending && isToGo(getReportState(draft, sending)));
}

export function askToClose(draft: ReportDraft | undefined): Promise<boolean> {
  const { title, message, sendingEnds, confirm: confirmLabel } = COPY.close;
  return confirm({
    title,
    message: isWaiting(draft) ? `${message} ${sendingEnds}` : message,
    confirmLabel,
    cancelLabel: COPY.cancel,
  });
}

/**
 * The two labels fall back together, so whoever passes `labels` has to give both.
 */
export function askToDelete(
  { title, message, draft }: { title: string; message: string; draft?: ReportDraft | undefined },
  labels: { confirm: string; cancel: string } = { confirm: COPY.delete.confirm, cancel: COPY.cancel },
): Promise<boolean> {
  return confirm({
    title,
    message: isWaiting(draft) ? `${message} ${COPY.delete.sendingEnds}` : message,
    confirmLabel: labels.confirm,
    cancelLabel: labels.cancel,
    destructive: true,
  });
}
