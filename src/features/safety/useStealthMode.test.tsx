/*
 * Plays hidden recording and quick exit through rendered screens, from a movement or press to the
 * saved draft and the open route. The phone is simulated, and its failures are switched on with
 * `phone.fail` and ended with `phone.heal`. Gestures are timed by a mocked clock that moves when a
 * test moves it, while `wait` and `waitFor` let timers and promises run. Settings and PINs are
 * stored before the screens are rendered, as in an app that was set up earlier.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { DeviceEventEmitter } from 'react-native';
import { phone } from 'tests/phone';
import { pretendAccelerometer } from 'tests/phone/accelerometer';
import { pretendAppState } from 'tests/phone/appState';
import { pretendAudioRecorder } from 'tests/phone/audioRecorder';
import { renderScreens } from 'tests/renderScreens';
import { restart } from 'tests/restart';
import { APP_EVENT_STEALTH_SETTINGS_CHANGED } from '~/core/appEvents';
import { releaseDecoyHold } from '~/core/decoyHold';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { notify } from '~/core/dialogs/dialogs';
import { READ_AGAIN_MS } from '~/core/storage/readAgain';
import { Storage } from '~/core/storage/settingsStore';
import { DECOY_PIN_STORE_KEY, LEGACY_SETTINGS_KEY } from '~/core/storage/storageKeys';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { persistPhoneSetupComplete } from '~/features/onboarding/onboardingDocument';
import { Button } from '~/ui';
import { AppLogo } from './AppLogo';
import { CalculatorScreen } from './CalculatorScreen';
import { stealthRecorder } from './stealthRecorder';
import { stealthSettings } from './stealthSettings';
import { useQuickExit } from './useCanUnlockCalculator';
import { useStealthMode } from './useStealthMode';

/**
 * Never set back: each test starts 60 seconds after the last, so a gesture from an earlier test
 * can't fall into the pauses measured here.
 */
let now = Date.now();
beforeEach(async () => {
  now += 60_000;
  jest.spyOn(Date, 'now').mockImplementation(() => now);
  jest.spyOn(performance, 'now').mockImplementation(() => now);
  restart();
  pretendAudioRecorder.microphone.allow();
});
// A decoy hold that stayed would silence vibrations and messages in the next test, since the
// recorder asks for it before both.
afterEach(async () => {
  releaseDecoyHold();
  jest.restoreAllMocks();
});

/**
 * The smallest home screen that has the wordmark, the gestures and a way to leave. The button
 * disappears when quick exit is no longer offered.
 */
function Home() {
  const { quickExit, quickExitAvailable } = useQuickExit();
  useStealthMode();
  return (
    <>
      <AppLogo />
      {quickExitAvailable && <Button title="Leave" onPress={() => void quickExit()} />}
    </>
  );
}

async function openHome(trigger: 'shake' | 'tap' = 'shake') {
  await persistPhoneSetupComplete();
  await Storage.saveSettings({ stealthTrigger: trigger, stealthAutoRecordEnabled: true });
  // Without settings in the event, the store reads them again from storage. That takes a moment,
  // hence the wait below before any gesture is made.
  DeviceEventEmitter.emit(APP_EVENT_STEALTH_SETTINGS_CHANGED);
  const container = await renderScreens({ MainTabs: Home, SafetySettings: null, Calculator: CalculatorScreen });
  await waitFor(() => expect(stealthSettings.current()).toMatchObject({ trigger, enableAutoRecord: true }));
  return container;
}
/**
 * Moves the clock first, so `laterMs` is the time since the previous gesture or movement.
 */
const shake = (laterMs = 0) => {
  now += laterMs;
  return act(() => pretendAccelerometer.shake());
};
const move = (z: number) => {
  now += 100;
  return act(() => pretendAccelerometer.move({ x: 0, y: 0, z }));
};
/**
 * Gestures are handled in a queue, so the state may follow a little later. Expecting the state
 * that already holds passes at once.
 */
const records = (expected: boolean) => waitFor(() => expect(stealthRecorder.isRecording()).toBe(expected));
/**
 * Searches the whole route tree as text, so the report is also found inside a nested navigator.
 */
const hasOpenedReport = (container: Awaited<ReturnType<typeof openHome>>) =>
  JSON.stringify(container.getRootState()?.routes).includes('"WhatHappened"');
/**
 * Drafts without media files don't count, so the result is the number of recordings that became
 * reports.
 */
const drafts = async () => {
  let all = 0;
  await act(async () => {
    all = (await draftStorage.getAllDrafts()).filter((draft) => draft.mediaFiles?.length).length;
  });
  return all;
};
/**
 * Lets timers run without moving the mocked clock.
 */
const wait = (ms: number) => act(() => new Promise((done) => setTimeout(done, ms)));

test('shake, speak, leave, come back with the PIN, shake: it is a report, and the calculator showed nothing', async () => {
  await DecoyPinManager.getInstance().setPinConfig('0482', false);
  const container = await openHome();
  await shake();
  await records(true);

  await fireEvent.press(await screen.findByRole('button', { name: 'Leave' }));
  await waitFor(() => expect(container.getRootState()?.routes.map(({ name }) => name)).toEqual(['Calculator']));
  expect(stealthRecorder.isRecording()).toBe(true);
  // Compares every text on the screen: the display's 0 and then the keys. One added word about the
  // recording would make this fail.
  expect(
    screen
      .getAllByText(/./)
      .map((text) => text.props.children)
      .join(''),
  ).toBe('0C⌫%÷789×456-123+0.=');

  for (const key of ['0', '4', '8', '2', 'equals']) await fireEvent.press(screen.getByLabelText(key));
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('MainTabs'));
  await shake(5000);
  await records(false);
  // Saving goes on after the recording has stopped, so the draft has to be waited for separately.
  await waitFor(async () => expect(await drafts()).toBe(1));
  await waitFor(() => expect(hasOpenedReport(container)).toBe(true));
});

test.each<[string, (container: Awaited<ReturnType<typeof openHome>>) => unknown]>([
  ['a question', () => void notify({ title: 'Not sent', message: 'Try again' })],
  ['another screen', (container) => container.navigate('SafetySettings')],
  ['another app', () => pretendAppState.leave()],
])('the report of a recording opens over Home alone, and not over %s', async (_name, cover) => {
  const container = await openHome();
  await shake();
  await records(true);
  await shake(5000);
  await waitFor(async () => expect(await drafts()).toBe(1));
  await act(() => void cover(container));
  // That nothing opens can be seen only after giving it time to open.
  await wait(1200);
  expect(hasOpenedReport(container)).toBe(false);
});

test('settings that could not be read are asked for again when home comes back', async () => {
  await Storage.saveSettings({ stealthTrigger: 'shake', stealthAutoRecordEnabled: true });
  phone.fail('secureStore.get', new Error('keystore busy'), { when: (key) => key === LEGACY_SETTINGS_KEY });
  const off = { trigger: 'shake', enableVibration: true, enableAutoRecord: false };
  // An event with settings is applied without reading. Recording is therefore off in memory while
  // storage says on, and the read that would correct it fails.
  DeviceEventEmitter.emit(APP_EVENT_STEALTH_SETTINGS_CHANGED, off);
  const container = await renderScreens({ MainTabs: Home, SafetySettings: null });
  await wait(50);
  expect(stealthSettings.current().enableAutoRecord).toBe(false);
  phone.heal();
  // Leaving and returning gives Home the focus again, now that the keystore answers.
  await act(() => container.navigate('SafetySettings'));
  await act(() => container.goBack());
  await waitFor(() => expect(stealthSettings.current().enableAutoRecord).toBe(true));
  await shake();
  await records(true);
  await shake(5000);
  await records(false);
});

test('a shake records as soon as the settings can be read, also if nobody opens another screen', async () => {
  await Storage.saveSettings({ stealthTrigger: 'shake', stealthAutoRecordEnabled: true });
  phone.fail('secureStore.get', new Error('keystore busy'), { when: (key) => key === LEGACY_SETTINGS_KEY });
  const off = { trigger: 'shake', enableVibration: true, enableAutoRecord: false };
  DeviceEventEmitter.emit(APP_EVENT_STEALTH_SETTINGS_CHANGED, off);
  await renderScreens({ MainTabs: Home });
  // Waits past a first repeated look while the keystore still fails, so the looking has to survive
  // more than one failure.
  await wait(READ_AGAIN_MS + 100);
  phone.heal();
  await wait(2500);
  await shake();
  await records(true);
  await shake(5000);
  await records(false);
});

test('only a real shake counts, three seconds apart, with the app open', async () => {
  await openHome();
  // Just below the threshold of 1.8, which starts the recording further down. The shake in between
  // is strong enough but comes while the app is away.
  await move(1.79);
  await act(() => pretendAppState.leave());
  await shake(100);
  await act(() => pretendAppState.comeBack());
  expect(phone.calls('audioRecorder.start')).toEqual([]);
  await move(1.8);
  await records(true);
  // One millisecond short of three seconds after the start. The next shake comes 3799 ms after it
  // and counts.
  await shake(2999);
  expect(stealthRecorder.isRecording()).toBe(true);
  await shake(800);
  await records(false);
});

test('whoever shakes the phone and runs is recorded all the way', async () => {
  await openHome();
  await shake();
  await records(true);
  // Fifty shakes 400 ms apart last 20 seconds, far more than the three that protect the start.
  // They still don't stop the recording, because a stop also needs a pause of 800 ms since the
  // last shake.
  for (let steps = 0; steps < 50; steps += 1) await shake(400);
  await records(true);
  expect(phone.calls('audioRecorder.start')).toHaveLength(1);
  // Too early by one millisecond, and it begins the pause anew: the next shake counts 800 ms after
  // this one.
  await shake(799);
  await records(true);
  await shake(800);
  await records(false);
});

test('five presses on the wordmark are one sign; a pause begins them anew', async () => {
  await openHome('tap');
  await shake();
  const press = async (times: number) => {
    for (let count = 0; count < times; count += 1) await fireEvent.press(screen.getByLabelText('KoraLune logo'));
  };
  await press(4);
  // Drops the first four presses. Eight presses have then been made without a start, and the
  // single one after them is the fifth of the new series.
  now += 2501;
  await press(4);
  expect(phone.calls('audioRecorder.start')).toEqual([]);
  await press(1);
  await records(true);
  // The clock hasn't moved since the recording began, so presses need no three seconds before they
  // can stop it.
  await press(5);
  await records(false);
});

test('for everybody else the wordmark is a picture', async () => {
  await openHome('shake');
  expect(screen.getByLabelText('KoraLune logo').props.accessibilityState?.disabled).toBe(true);
});

test('quick exit leaves at once while the keystore fails, and the PIN leads back afterwards', async () => {
  await DecoyPinManager.getInstance().setPinConfig('0482', false);
  phone.fail('secureStore.get', new Error('keystore busy'), { when: (key) => key === DECOY_PIN_STORE_KEY });
  const container = await openHome();
  await fireEvent.press(await screen.findByRole('button', { name: 'Leave' }));
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('Calculator'));
  // The keystore has to answer again before the PIN is typed, as the way back depends on the
  // stored PIN.
  phone.heal();
  for (const key of ['0', '4', '8', '2', 'equals']) await fireEvent.press(screen.getByLabelText(key));
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('MainTabs'));
});

test('a PIN that was removed meanwhile takes quick exit away instead of locking somebody out', async () => {
  const pin = DecoyPinManager.getInstance();
  await pin.setPinConfig('0482', false);
  const container = await openHome();
  const leave = await screen.findByRole('button', { name: 'Leave' });
  // Home isn't told and keeps the focus, so its button is out of date. Pressing it finds that the
  // calculator can't be unlocked, asks for the PIN status again and takes the button away.
  await pin.clearPinConfig();
  await fireEvent.press(leave);
  await waitFor(() => expect(screen.queryByRole('button', { name: 'Leave' })).toBeNull());
  expect(container.getCurrentRoute()?.name).toBe('MainTabs');
});
