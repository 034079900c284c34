import { isDecoyHeld } from '~/core/decoyHold';
import type { NativeAlerts } from '~/phone/contracts';

const MARK = Symbol.for('koralune.nativeAlertGuard');
type Guarded = NativeAlerts & { [MARK]?: NativeAlerts['alert'] };

/** While the calculator holds the screen, a system dialog counts as dismissed and never shows. Gives the unwrapped function. */
export function installNativeAlertGuard(facility: Guarded): NativeAlerts['alert'] {
  const installed = facility[MARK];
  if (installed) return installed;
  const alert = facility.alert.bind(facility);
  facility[MARK] = alert;
  facility.alert = (title, message, buttons, options) => {
    if (isDecoyHeld()) options?.onDismiss?.();
    else alert(title, message, buttons, options);
  };
  const prompt = facility.prompt?.bind(facility);
  if (prompt) facility.prompt = (...dialog) => void (isDecoyHeld() || prompt(...dialog));
  return alert;
}
