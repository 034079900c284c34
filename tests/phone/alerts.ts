import type { AlertButton, AlertOptions } from '~/phone/contracts';
import { createAlerts } from '~/phone/shared/createAlerts';
import { appState } from './appState';
import { onReset, operation, operationNow } from './controls';
import { pretended } from './pretended';

type Dialog = { title: string; message?: string; buttons: AlertButton[]; options: AlertOptions };
const state = pretended('alerts', () => ({ onScreen: null as Dialog | null }));

export const alerts = createAlerts((title, message, buttons = [{ text: 'OK' }], options = {}) => {
  const earlier = state.onScreen;
  // Android shows at most three buttons.
  state.onScreen = { title, message, buttons: buttons.slice(0, 3), options };
  earlier?.options.onDismiss?.();
}, appState);

const { alert, ask } = alerts;

function startAfresh() {
  // A guard put there by an earlier test goes, with the mark it may have left.
  for (const mark of Object.getOwnPropertySymbols(alerts)) Reflect.deleteProperty(alerts, mark);
  alerts.alert = (...args) => operationNow('alerts.alert', args, () => alert(...args));
  alerts.ask = (...args) => operation('alerts.ask', args, () => ask(...args));
}
startAfresh();
onReset(startAfresh);

export const pretendAlerts = {
  /** The dialog the person sees, or `null`. */
  onScreen: () => state.onScreen,
  press(text: string) {
    const button = state.onScreen?.buttons.find((candidate) => candidate.text === text);
    if (!button) throw new Error(`No alert with a button "${text}" is on screen`);
    state.onScreen = null;
    button.onPress?.();
  },
  /** The back button, or a tap beside the dialog. */
  dismiss() {
    const options = state.onScreen?.options;
    if (!options?.cancelable) throw new Error('No alert that can be dismissed is on screen');
    state.onScreen = null;
    options.onDismiss?.();
  },
};
