import { confirm } from '~/core/dialogs/dialogs';

/** True when the person confirms; leaving the question in any other way counts as cancelling. */
export function confirmSettingsAction(
  title: string,
  message: string,
  cancelLabel: string,
  confirmLabel: string,
  destructive = false,
): Promise<boolean> {
  return confirm({ title, message, cancelLabel, confirmLabel, destructive });
}
