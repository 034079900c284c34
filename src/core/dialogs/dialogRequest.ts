// Turns dialogs that are described like React Native's `Alert` into questions for the app's own queue.
import type { ConfirmAction, ConfirmOptions } from './confirmOptions';

export type DialogButton = {
  label: string;
  style?: 'default' | 'cancel' | 'destructive';
  /** The emphasised one among the default buttons; if none says so, the last one is. */
  preferred?: boolean;
  onPress?: () => unknown;
};

export type DialogRequest = {
  title: string;
  message?: string;
  actions?: DialogButton[];
  dismissible?: boolean;
  onDismiss?: () => unknown;
  critical?: boolean;
};

export type AlertButton = {
  text?: string;
  style?: DialogButton['style'];
  isPreferred?: boolean;
  onPress?: () => unknown;
};

export type AlertOptions = { cancelable?: boolean; onDismiss?: () => unknown; critical?: boolean };

/** The request's own buttons, or the one that every dialog needs. */
export function getDialogButtons(request: DialogRequest, okLabel: string): DialogButton[] {
  return request.actions?.length ? request.actions : [{ label: okLabel, style: 'default' }];
}

/** One role for each button. */
export function getActionEmphasis(buttons: readonly DialogButton[]): ConfirmAction['role'][] {
  const isDefault = ({ style = 'default' }: DialogButton) => style === 'default';
  const primary = buttons.find((button) => isDefault(button) && button.preferred) ?? buttons.filter(isDefault).at(-1);
  return buttons.map((button) => {
    if (button.style === 'cancel' || button.style === 'destructive') return button.style;
    return button === primary ? 'primary' : 'secondary';
  });
}

/** An action's id is the position of its button. */
export function toConfirmOptions(request: DialogRequest, okLabel: string): ConfirmOptions {
  const buttons = getDialogButtons(request, okLabel);
  const roles = getActionEmphasis(buttons);
  return {
    title: request.title,
    message: request.message,
    actions: buttons.map(({ label, onPress }, index) => ({
      id: String(index),
      label,
      role: roles[index] ?? 'secondary',
      onPress,
    })),
    dismissible: request.dismissible === true,
    onDismiss: request.onDismiss,
    ...(request.critical && { critical: true }),
  };
}

export function alertToDialogOptions(
  title: string,
  message: string | undefined,
  buttons: readonly AlertButton[] | undefined,
  options: AlertOptions | undefined,
  fallbackLabel: string,
): DialogRequest {
  return {
    title,
    message,
    actions: buttons?.map(({ text, style = 'default', isPreferred, onPress }) => ({
      label: text || fallbackLabel,
      style,
      preferred: isPreferred === true,
      onPress,
    })),
    dismissible: options?.cancelable === true,
    onDismiss: options?.onDismiss,
    critical: options?.critical,
  };
}
