import { confirm } from '~/core/dialogs/dialogs';
import { CASE_ACTION_COPY as COPY } from '~/i18n/casesCopy';

export function askToClose(): Promise<boolean> {
  const { title, message, confirm: confirmLabel } = COPY.close;
  return confirm({ title, message, confirmLabel, cancelLabel: COPY.cancel });
}

export function askToDelete(
  question: { title: string; message: string },
  labels: { confirm: string; cancel: string } = { confirm: COPY.delete.confirm, cancel: COPY.cancel },
): Promise<boolean> {
  return confirm({ ...question, confirmLabel: labels.confirm, cancelLabel: labels.cancel, destructive: true });
}
