/*
 * Puts the guard around a pretend alert function and calls it with the calculator's hold on, then
 * off.
 */
import { holdForDecoy, releaseDecoyHold } from '~/core/decoyHold';
import { installNativeAlertGuard } from './nativeAlertGuard';

test('no system dialog shows over the calculator, and whoever asked is told it was dismissed', () => {
  const alert = jest.fn();
  const facility = { alert };
  const unwrapped = installNativeAlertGuard(facility);
  // A second installation must not wrap the wrapper: it hands back the function kept from the
  // first.
  expect(installNativeAlertGuard(facility)).toBe(unwrapped);
  const onDismiss = jest.fn();
  holdForDecoy();
  facility.alert('Report saved', undefined, undefined, { onDismiss });
  expect(alert).not.toHaveBeenCalled();
  expect(onDismiss).toHaveBeenCalledTimes(1);
  releaseDecoyHold();
  facility.alert('Call 1195?');
  // One call in all, so the alert held back earlier was dropped and not shown late.
  expect(alert).toHaveBeenCalledTimes(1);
});
