import { isDecoyHeld } from '~/core/decoyHold';
import type { Alerts } from '~/phone/contracts';

const MARK = Symbol.for('koralune.nativeAlertGuard');
type Guarded = Pick<Alerts, 'alert'> & { [MARK]?: Alerts['alert'] };

/** While the calculator holds the screen, a system dialog counts as dismissed and never shows. Gives the unwrapped function. */
export function installNativeAlertGuard(facility: Guarded): Alerts['alert'] {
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
