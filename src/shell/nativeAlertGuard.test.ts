/*
 * Checks that system dialogs are swallowed while the decoy is held and pass through again after
 * its release.
 */
import { holdForDecoy, releaseDecoyHold } from '~/core/decoyHold';
import { installNativeAlertGuard } from './nativeAlertGuard';

test('no system dialog shows over the calculator, and whoever asked is told it was dismissed', () => {
  const alert = jest.fn();
  const prompt = jest.fn();
  const facility = { alert, prompt };
  const unwrapped = installNativeAlertGuard(facility);
  // A second call has to give back the first unwrapped function instead of wrapping the wrapper.
  expect(installNativeAlertGuard(facility)).toBe(unwrapped);
  const onDismiss = jest.fn();
  holdForDecoy();
  facility.alert('Report saved', undefined, undefined, { onDismiss });
  facility.prompt('Name');
  expect(alert).not.toHaveBeenCalled();
  expect(prompt).not.toHaveBeenCalled();
  // Once, from the alert alone: the prompt was given no callback.
  expect(onDismiss).toHaveBeenCalledTimes(1);
  releaseDecoyHold();
  facility.alert('Call 1195?');
  facility.prompt('Name');
  expect(alert).toHaveBeenCalledTimes(1);
  expect(prompt).toHaveBeenCalledTimes(1);
});
