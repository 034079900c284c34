/*
 * Shows alerts as dialogs in the page, one at a time: each call closes the dialog before it, opens
 * its own and waits for the answer.
 */
import { appState } from './appState';
import { openDialog } from './preview/dialog';
import { createAlerts } from './shared/createAlerts';

let close = () => {};

export const alerts = createAlerts(async (title, message, buttons = [{ text: 'OK' }], options = {}) => {
  close();
  // Android shows at most three buttons.
  const shown = buttons.slice(0, 3);
  const dialog = openDialog({
    title,
    message,
    buttons: shown.map(({ text = 'OK' }) => text),
    dismissible: options.cancelable ?? false,
  });
  close = dialog.close;
  // The answer is an index into `shown`, or null when no button was pressed, so exactly one branch
  // below runs.
  const pressed = await dialog.answer;
  if (pressed === null) options.onDismiss?.();
  else shown[pressed]?.onPress?.();
}, appState);
