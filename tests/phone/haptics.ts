/*
 * Does nothing but pass each call through the controls, where a test can count it or make it fail;
 * `vibrate` and `cancel` answer at once, the others by promise.
 */
import type { Haptics } from '~/phone/contracts';
import { operation, operationNow } from './controls';

export const haptics: Haptics = {
  selection: () => operation('haptics.selection', [], () => {}),
  impact: (strength) => operation('haptics.impact', [strength], () => {}),
  notify: (kind) => operation('haptics.notify', [kind], () => {}),
  vibrate: (pattern) => operationNow('haptics.vibrate', [pattern], () => {}),
  cancel: () => operationNow('haptics.cancel', [], () => {}),
};
