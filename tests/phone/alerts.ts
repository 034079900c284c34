import type { AlertButton, AlertOptions } from '../../src/phone/contracts';
import { createAlerts } from '../../src/phone/shared/createAlerts';
import { appState } from './appState';
import { onReset, operation, operationNow } from './controls';

type Dialog = { title: string; message?: string; buttons: AlertButton[]; options: AlertOptions };
let onScreen: Dialog | null = null;

function take(): Dialog {
  if (!onScreen) throw new Error('No alert is on screen');
  const dialog = onScreen;
  onScreen = null;
  return dialog;
}

export const alerts = createAlerts((title, message, buttons = [{ text: 'OK' }], options = {}) => {
  const earlier = onScreen;
  // Android has room for three.
  onScreen = { title, message, buttons: buttons.slice(0, 3), options };
  earlier?.options.onDismiss?.();
}, appState);

const { alert, ask } = alerts;

function reset() {
  onScreen = null;
  // A guard put there by an earlier test goes, with the mark it may have left.
  for (const mark of Object.getOwnPropertySymbols(alerts)) Reflect.deleteProperty(alerts, mark);
  alerts.alert = (...args) => operationNow('alerts.alert', args, () => alert(...args));
  alerts.ask = (...args) => operation('alerts.ask', args, () => ask(...args));
}
reset();
onReset(reset);

export const pretendAlerts = {
  /** The dialog the person sees, or `null`. */
  onScreen: () => onScreen,
  press(text: string) {
    const button = onScreen?.buttons.find((candidate) => candidate.text === text);
    if (!button) throw new Error(`No alert with a button "${text}" is on screen`);
    take();
    button.onPress?.();
  },
  /** The back button, or a tap beside the dialog. */
  dismiss() {
    if (!onScreen?.options.cancelable) throw new Error('No alert that can be dismissed is on screen');
    take().options.onDismiss?.();
  },
};
