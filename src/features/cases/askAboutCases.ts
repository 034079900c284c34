import { confirmCenter } from '~/core/dialogs/confirmCenter';
import type { ConfirmAction } from '~/core/dialogs/confirmOptions';
import { CASE_ACTION_COPY as COPY } from '~/i18n/casesCopy';

type Question = { title: string; message: string };

/** True when the person chose the action itself, not "Cancel" or anything else. */
async function ask(question: Question, action: ConfirmAction, cancel: string): Promise<boolean> {
  const actions = [{ id: 'cancel', label: cancel, role: 'cancel' } as const, action];
  return (await confirmCenter.request({ ...question, actions })) === action.id;
}

export function askToClose(): Promise<boolean> {
  const { title, message, confirm } = COPY.close;
  return ask({ title, message }, { id: 'close', label: confirm, role: 'primary' }, COPY.cancel);
}

export function askToDelete(
  question: Question,
  labels: { confirm: string; cancel: string } = { confirm: COPY.delete.confirm, cancel: COPY.cancel },
): Promise<boolean> {
  return ask(question, { id: 'delete', label: labels.confirm, role: 'destructive' }, labels.cancel);
}
