/*
 * Runs the manager against a fake phone that records calls and can be told to fail.
 */
import { phone } from 'tests/phone';
import { setCachedVibrationCues } from '~/core/vibrationCues';
import { AccessibilityManager } from './AccessibilityManager';

test('a polite announcement waits for its turn', () => {
  jest.useFakeTimers();
  AccessibilityManager.announce('Saved', 'polite');
  AccessibilityManager.announce('Opened');
  expect(phone.calls('accessibility.announce')).toEqual([['Opened']]);
  // Exactly the manager's polite delay, so the waiting message is spoken now, after the later but
  // urgent one.
  jest.advanceTimersByTime(500);
  expect(phone.calls('accessibility.announce')).toEqual([['Opened'], ['Saved']]);
  jest.useRealTimers();
});

test('a phone that cannot tell has no screen reader', async () => {
  phone.fail('accessibility.screenReader', new Error('gone'));
  expect(await AccessibilityManager.isScreenReaderEnabled()).toBe(false);
});

test('the phone vibrates only while cues are on, and a failure harms nobody', () => {
  // The failed vibration must neither throw nor leave an unhandled rejection.
  phone.fail('haptics.notify', new Error('no motor'));
  AccessibilityManager.provideFeedback('success');
  AccessibilityManager.provideFeedback();
  setCachedVibrationCues(false);
  AccessibilityManager.provideFeedback('error');
  // The setting outlives this call, so it is turned on again for whatever runs next.
  setCachedVibrationCues(true);
  // `error` is missing because cues were off; the call without a kind went to `selection`.
  expect(phone.calls('haptics.notify')).toEqual([['success']]);
  expect(phone.calls('haptics.selection')).toHaveLength(1);
});
