// Adds to plain system dialogs that none is lost in the background and that a question always gets an answer.
import type { AlertButton, AlertOptions, Alerts, AppState, Stop } from '../contracts';

type Dialog = [title: string, message?: string, buttons?: AlertButton[], options?: AlertOptions];

/** `show` draws a dialog in place of the one on screen, which it then reports as dismissed. */
export function createAlerts(
  show: (...dialog: Dialog) => void,
  appState: Pick<AppState, 'current' | 'onChange'>,
): Alerts {
  let received = 0;
  let held: { dialog: Dialog; stopWaiting: Stop } | null = null;

  const alerts: Alerts = {
    alert(...dialog) {
      received += 1;
      if (appState.current() === 'active') show(...dialog);
      else hold(dialog);
    },
    ask(title, message, buttons, { dismissible = false } = {}) {
      return new Promise((resolve) => {
        const answering = buttons.map((button, index) => ({ ...button, onPress: () => resolve(index) }));
        const shown = offer([title, message, answering, { cancelable: dismissible, onDismiss: () => resolve(null) }]);
        if (!shown) resolve(null);
      });
    },
  };

  /** Whether a guard that stands in place of `alerts.alert` let the dialog through. */
  function offer(dialog: Dialog): boolean {
    const before = received;
    alerts.alert(...dialog);
    return received > before;
  }

  function hold(dialog: Dialog) {
    const earlier = held;
    const stopWaiting = appState.onChange((state) => {
      if (state !== 'active') return;
      stopWaiting();
      held = null;
      // Asked again, because by now the calculator may cover the app, and then nothing may show over it.
      if (!offer(dialog)) dialog[3]?.onDismiss?.();
    });
    held = { dialog, stopWaiting };
    earlier?.stopWaiting();
    earlier?.dialog[3]?.onDismiss?.();
  }

  return alerts;
}
