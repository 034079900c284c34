// Nothing in the app uses this at present.
// The phone's own dialogs, which the app doesn't show: it has dialogs that the calculator can take away (core/dialogs).
import { isDecoyHeld } from '~/core/decoyHold';

type Alert = (title: string, message?: string, buttons?: object[], options?: { onDismiss?: () => void }) => void;

const MARK = Symbol.for('koralune.nativeAlertGuard');
type Guarded = { alert: Alert; [MARK]?: Alert };

/** While the calculator holds the screen, a system dialog counts as dismissed and never shows. Gives the unwrapped function. */
export function installNativeAlertGuard(facility: Guarded): Alert {
  const installed = facility[MARK];
  if (installed) return installed;
  const alert = facility.alert.bind(facility);
  facility[MARK] = alert;
  facility.alert = (title, message, buttons, options) => {
    if (isDecoyHeld()) options?.onDismiss?.();
    else alert(title, message, buttons, options);
  };
  return alert;
}
