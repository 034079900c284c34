// Simple questions, described like React Native's `Alert`. They wait until the dialog on screen is closed.
import { noteFailure } from '../diagnostics/noteFailure';
import { confirmCenter } from './confirmCenter';
import {
  type AlertButton,
  type AlertOptions,
  alertToDialogOptions,
  type DialogButton,
  type DialogRequest,
  getDialogButtons,
  toConfirmOptions,
} from './dialogRequest';

export const DIALOG_COPY = {
  en: {
    ok: 'OK',
    cancel: 'Cancel',
    destructiveHint: 'This action removes or discards something.',
  },
} as const;

export function getDialogCopy(_languageCode?: string) {
  return DIALOG_COPY.en;
}

confirmCenter.setActionErrorReporter((error) => noteFailure('dialog action failed', error));

/** Gives the chosen button, or null when the dialog ended in any other way. */
export async function showDialog(request: DialogRequest): Promise<DialogButton | null> {
  const { ok } = getDialogCopy();
  const { outcome, actionId } = await confirmCenter.show(toConfirmOptions(request, ok));
  if (outcome !== 'chosen') return null;
  return getDialogButtons(request, ok)[Number(actionId)] ?? null;
}

/** True only when the person chose the confirming button. */
export async function confirm(question: {
  title: string;
  message: string;
  /** False where leaving the question would be an answer of its own. */
  dismissible?: boolean;
  confirmLabel: string;
  cancelLabel?: string;
  destructive?: boolean;
}): Promise<boolean> {
  const { title, message, dismissible = true, confirmLabel, cancelLabel = getDialogCopy().cancel } = question;
  const chosen = await showDialog({
    title,
    message,
    dismissible,
    actions: [
      { label: cancelLabel, style: 'cancel' },
      { label: confirmLabel, style: question.destructive ? 'destructive' : 'default' },
    ],
  });
  return chosen !== null && chosen.style !== 'cancel';
}

/** Resolves when the dialog has gone, in whatever way. */
export async function notify(notice: { title: string; message: string; okLabel?: string }): Promise<void> {
  const { title, message, okLabel = getDialogCopy().ok } = notice;
  await showDialog({ title, message, actions: [{ label: okLabel, style: 'default' }] });
}

/** Never fails, and nobody waits: the buttons' own callbacks tell what was chosen. */
export function showAlert(title: string, message?: string, buttons?: AlertButton[], options?: AlertOptions): void {
  void showDialog(alertToDialogOptions(title, message, buttons, options, getDialogCopy().ok));
}
