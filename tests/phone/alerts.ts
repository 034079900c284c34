/*
 * Takes native alerts without showing them: the action is empty, so no button is pressed from
 * here.
 */
import type { NativeAlerts } from '~/phone/contracts';
import { operationNow } from './controls';

export const alerts: NativeAlerts = {
  alert: (...dialog) => operationNow('alerts.alert', dialog, () => {}),
};
