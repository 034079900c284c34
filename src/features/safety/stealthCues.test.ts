/*
 * Plays the vibration cues against a pretend phone and compares what it was asked to do. The cues
 * keep their preview timers and the heartbeat's end in module state, so each test cancels them
 * afterwards. The last test checks which trigger a stored name resolves to.
 */
import { phone } from 'tests/phone';
import { stealthCues } from './stealthCues';
import { resolveStealthTrigger } from './stealthTriggers';

const HEARTBEAT = [0, 80, 120, 80];
const felt = () => phone.calls('haptics.vibrate').map(([pattern]) => pattern);

// The fake clock also drives Date.now(), by which `cancel` judges whether a heartbeat still runs.
beforeEach(() => jest.useFakeTimers());
afterEach(() => {
  stealthCues.cancel();
  jest.useRealTimers();
});

test('the preview plays all cues, and anew when asked again', () => {
  stealthCues.previewCues(() => true);
  // 900 ms is before the first preview's heartbeat at 1000, so only its opening 150 is felt before
  // the second preview starts anew.
  jest.advanceTimersByTime(900);
  stealthCues.previewCues(() => true);
  jest.advanceTimersByTime(5000);
  expect(felt()).toEqual([150, 150, HEARTBEAT, 200]);
});

test('switched off during the preview, the rest stays away; so it does when nobody knows the setting', () => {
  let isOn = true;
  stealthCues.previewCues(() => isOn);
  jest.advanceTimersByTime(500);
  isOn = false;
  jest.advanceTimersByTime(5000);
  stealthCues.previewCues(() => {
    throw new Error('unmounted');
  });
  jest.advanceTimersByTime(5000);
  expect(felt()).toEqual([150]);
});

test('cancelling cuts only a heartbeat short', () => {
  stealthCues.triggerConfirm(true);
  stealthCues.cancel();
  expect(phone.calls('haptics.cancel')).toHaveLength(0);
  stealthCues.recordingHeartbeat(true);
  // The pattern lasts 0 + 80 + 120 + 80 = 280 ms: at 279 it is still running, at 280 it is over.
  jest.advanceTimersByTime(279);
  stealthCues.cancel();
  expect(phone.calls('haptics.cancel')).toHaveLength(1);
  stealthCues.recordingHeartbeat(true);
  jest.advanceTimersByTime(280);
  stealthCues.cancel();
  expect(phone.calls('haptics.cancel')).toHaveLength(1);
});

test('a phone that cannot vibrate disturbs nobody', () => {
  phone.fail('haptics.vibrate', new Error('no motor'));
  stealthCues.previewCues(() => true);
  jest.advanceTimersByTime(5000);
  // Failed calls are listed too: each of the three cues was tried.
  expect(felt()).toHaveLength(3);
});

test.each([
  ['shake', 'shake'],
  ['tap', 'tap'],
  ['volume', 'shake'],
  ['power', 'shake'],
  ['toString', 'shake'],
  [undefined, 'shake'],
])('the trigger %s becomes %s', (requested, resolved) => {
  expect(resolveStealthTrigger(requested)).toBe(resolved);
});
