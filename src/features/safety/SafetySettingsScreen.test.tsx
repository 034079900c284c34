/*
 * Opens the safety settings in a navigator, works them by the names and labels that a screen
 * reader gets, and then compares what is shown with what the managers and the storage hold. The
 * first tests take the decoy PIN and quick exit through setting, refusing and removing; the later
 * ones deal with recording and its microphone. Many of them make the pretended phone fail or
 * answer late at one chosen step, so the order of opening, failing and pressing matters. The two
 * managers are shared by all tests, which therefore set the state they start from.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { DeviceEventEmitter } from 'react-native';
import { phone } from 'tests/phone';
import { pretendAppState } from 'tests/phone/appState';
import { pretendAudioRecorder } from 'tests/phone/audioRecorder';
import { pretendOwnerAuthentication } from 'tests/phone/ownerAuthentication';
import { renderScreens } from 'tests/renderScreens';
import { APP_EVENT_STEALTH_SETTINGS_CHANGED } from '~/core/appEvents';
import { releaseDecoyHold } from '~/core/decoyHold';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { Storage } from '~/core/storage/settingsStore';
import { DECOY_PIN_STORE_KEY, LEGACY_SETTINGS_KEY } from '~/core/storage/storageKeys';
import { device } from '~/phone/device';
import { QuickExitManager } from './QuickExitManager';
import { SafetySettings } from './SafetySettingsScreen';
import { STEALTH_SETTINGS_AT_START } from './stealthSettings';

beforeEach(() => {
  DeviceEventEmitter.emit(APP_EVENT_STEALTH_SETTINGS_CHANGED, STEALTH_SETTINGS_AT_START);
});
afterEach(releaseDecoyHold);

const pin = DecoyPinManager.getInstance();
const quickExit = QuickExitManager.getInstance();
/**
 * The `find` queries wait for the screen to finish reading its facts. `isOn` doesn't wait, so the
 * switch must already be there when it is called.
 */
const press = async (name: string) => fireEvent.press(await screen.findByRole('button', { name }));
const toggle = async (name: string) => fireEvent.press(await screen.findByRole('switch', { name }));
const isOn = (name: string) => screen.getByRole('switch', { name }).props.accessibilityState.checked;
/**
 * Replaces the whole text of the field instead of adding to it, so a second call corrects the
 * first.
 */
const type = async (label: string, text: string) => fireEvent.changeText(await screen.findByLabelText(label), text);
const sees = (text: string | RegExp) => screen.findByText(text);
/**
 * The calculator is needed here as a route, so that a test can see whether the app went there.
 */
const open = () => renderScreens({ SafetySettings, Calculator: null });

const RECORDING = 'Start recording with the gesture';
const SWIPE = 'Two-finger swipe down';

test('a first PIN opens the way to quick exit, and changes nothing by itself', async () => {
  // The manager outlives a test, so the gesture has to be off explicitly before the screen can
  // show that a PIN alone doesn't turn it on.
  await quickExit.setEnabled(false);
  await open();
  await press('Create Decoy PIN');
  await type('Enter a 4-8 digit PIN', '1234');
  await sees('Choose a less obvious 4-8 digit PIN.');
  await type('Enter a 4-8 digit PIN', '0482');
  await press('Next');
  await type('Confirm PIN', '0483');
  await sees("PINs don't match.");
  await press('Back');
  // Going back and forth keeps both entries, the wrong confirmation included, but takes the
  // complaint away until it is checked again.
  expect(screen.getByLabelText('Enter a 4-8 digit PIN').props.value).toBe('0482');
  await press('Next');
  expect(screen.queryByText("PINs don't match.")).toBeNull();
  expect(screen.getByLabelText('Confirm PIN').props.value).toBe('0483');
  await type('Confirm PIN', '0482');
  await press('Save');
  await sees('Decoy PIN set');
  expect(await pin.verifyPin('0482')).toBe(true);
  expect(isOn(SWIPE)).toBe(false);
  await toggle(SWIPE);
  await sees('Quick-Exit gesture enabled');
  expect(quickExit.getConfig().enabled).toBe(true);
});

describe('with a PIN', () => {
  beforeEach(async () => {
    await pin.setPinConfig('0482', false);
    await quickExit.setEnabled(true);
  });

  // Stops after the press on "Next", before the check has ended. The callers wait for the outcome
  // themselves, because it differs: the removal may fail, or the sheet may be closed first.
  async function turnOff() {
    await press('Disable Decoy PIN');
    await press('Turn off');
    await type('Current Decoy PIN', '0482');
    await press('Next');
  }

  // Neither backing out nor a wrong PIN may remove anything. When the PIN does go, the manager
  // hears of it and returns to its defaults, which is why quick exit ends up off without a call
  // from this test.
  test('turning the decoy off takes the PIN, and leaves quick exit off', async () => {
    await open();
    await press('Disable Decoy PIN');
    await press('Keep it on');
    await press('Disable Decoy PIN');
    await press('Turn off');
    await type('Current Decoy PIN', '9999');
    await press('Next');
    await sees('That PIN is not right. Try again.');
    expect(await pin.hasPinConfigured()).toBe(true);
    await type('Current Decoy PIN', '0482');
    await press('Next');
    await sees('Decoy disabled');
    expect(await pin.readPinStatus()).toBe('none');
    expect(quickExit.getConfig().enabled).toBe(false);
  });

  // Only the removal of this one key fails. The PIN still works afterwards, so quick exit has to
  // stay on too.
  test('a PIN that could not be removed is not called disabled', async () => {
    await open();
    phone.fail('secureStore.remove', new Error('keystore busy'), { when: (key) => key === DECOY_PIN_STORE_KEY });
    await turnOff();
    await sees(/It still works/);
    expect(screen.queryByText('Decoy disabled')).toBeNull();
    expect(await pin.verifyPin('0482')).toBe(true);
    expect(quickExit.getConfig().enabled).toBe(true);
  });

  // The delay of 100 ms keeps the check running while the sheet closes. Waiting 300 ms then gives
  // a late answer time to arrive; without that, the test would pass before the removal could have
  // happened.
  test('whoever closes the sheet while the PIN is checked has changed nothing', async () => {
    await open();
    phone.delay('crypto.pbkdf2Sha256', 100);
    await turnOff();
    await press('Close sheet');
    await act(() => new Promise((done) => setTimeout(done, 300)));
    expect(await pin.hasPinConfigured()).toBe(true);
  });

  // An unreadable keystore must not be taken for one without a PIN, or the stored choice would be
  // lost. The correct PIN is refused as well, with the same words as a wrong one, because there is
  // nothing to compare it with.
  test('a keystore that cannot be read switches nothing off for good and lets nobody change the PIN', async () => {
    phone.fail('secureStore.get', new Error('keystore busy'), { when: (key) => key === DECOY_PIN_STORE_KEY });
    await open();
    await sees('Quick exit unavailable');
    expect(quickExit.getConfig().enabled).toBe(true);
    await press('Change PIN');
    await type('Current Decoy PIN', '0482');
    await press('Next');
    await sees('That PIN is not right. Try again.');
  });

  test('a gesture that could not be saved as on is not called enabled', async () => {
    await quickExit.setEnabled(false);
    await open();
    await screen.findByRole('switch', { name: SWIPE });
    // Set after the switch has appeared, because `setEnabled(false)` above has to save first. The
    // manager takes a new choice into memory before writing it, so the switch going back to off
    // doesn't follow from the failed write alone.
    phone.fail('keyValueStore.set', new Error('disk full'));
    await toggle(SWIPE);
    await sees('Your choice was not saved');
    expect(screen.queryByText('Quick-Exit gesture enabled')).toBeNull();
    expect(isOn(SWIPE)).toBe(false);
  });

  // The gesture was switched on in `beforeEach`, yet its switch shows off: what counts is whether
  // somebody could come back from the calculator.
  test('without the screen lock that the PIN needs, quick exit is off and says why', async () => {
    await pin.setPinConfig('0482', true);
    pretendOwnerAuthentication.withoutLock();
    await open();
    await sees(/^Calculator exit authentication is unavailable/);
    expect(isOn(SWIPE)).toBe(false);
  });

  test('the calculator opens now, or tells that its PIN has gone', async () => {
    const container = await open();
    // Removed while the screen is already open, so what it read earlier is out of date. Pressing
    // the button has to look at the PIN again.
    await pin.clearPinConfig();
    await press('Open Calculator Now');
    await sees('The calculator decoy is disabled until it has a return PIN.');
    await act(() => pin.setPinConfig('0482', false));
    // Starts over with a fresh route, so that the screen reads the new PIN instead of keeping what
    // it showed before.
    await act(() => container.reset({ index: 0, routes: [{ name: 'SafetySettings' }] }));
    await press('Open Calculator Now');
    await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('Calculator'));
  });
});

// Each row names the text for its API level and a piece of the other one. The second must be
// absent, so nobody reads a promise that their phone doesn't keep. The level is set before
// opening, as the screen may read it when it first renders.
test.each([
  [30, /shows a notice in its notifications while it records/, /green dot/],
  [34, /can’t be stopped behind the calculator.*green dot shows in the top right corner/, /in its notifications/],
])('on Android with API %i people read before how the phone shows a recording', async (apiLevel, shown, other) => {
  const facts = jest.spyOn(device, 'facts').mockReturnValue({ apiLevel });
  await open();
  await sees(shown);
  expect(screen.queryByText(other)).toBeNull();
  facts.mockRestore();
});

// A refusal must leave the switch off. Asking a second time, once the microphone is allowed, both
// shows the choice and stores it.
test('the gesture records only with the microphone', async () => {
  pretendAudioRecorder.microphone.refuseWhenAsked();
  await open();
  await toggle(RECORDING);
  await sees(/The microphone was not allowed/);
  expect(isOn(RECORDING)).toBe(false);
  pretendAudioRecorder.microphone.allow();
  await toggle(RECORDING);
  await waitFor(() => expect(isOn(RECORDING)).toBe(true));
  expect((await Storage.getSettings()).stealthAutoRecordEnabled).toBe(true);
});

test('a gesture that lost its microphone shows as it is stored, and leads to the phone’s settings', async () => {
  pretendAudioRecorder.microphone.refuse({ forGood: true });
  await Storage.saveSettings({ stealthAutoRecordEnabled: true });
  // Sent after saving and without settings of its own, unlike the event in `beforeEach`, to
  // announce that the stored ones have changed.
  DeviceEventEmitter.emit(APP_EVENT_STEALTH_SETTINGS_CHANGED);
  await open();
  await sees(/^Nothing is recorded now/);
  // The switch shows the stored choice, not whether recording would work now. That is told by the
  // text above, so the choice survives a lost permission.
  expect(isOn(RECORDING)).toBe(true);
  await press('Open settings');
  expect(phone.calls('links.openAppSettings')).toHaveLength(1);

  // The permission changes while the app is away. Coming back has to prompt a new look, since
  // nothing on the screen is pressed in between.
  await act(() => pretendAppState.leave());
  pretendAudioRecorder.microphone.allow();
  await act(() => pretendAppState.comeBack());
  await sees('KoraLune may use the microphone.');
  await toggle(RECORDING);
  await waitFor(async () => expect((await Storage.getSettings()).stealthAutoRecordEnabled).toBe(false));
});

// The phone's answer takes 50 ms, and the second switch is pressed meanwhile. Saving a copy of the
// settings from before the question would undo one of the two choices, so both are checked in the
// storage.
test('a choice made while the phone asks for the microphone is kept', async () => {
  await open();
  phone.delay('audioRecorder.requestPermission', 50);
  await toggle(RECORDING);
  await toggle('Vibration cues');
  await waitFor(() => expect(isOn(RECORDING)).toBe(true));
  await waitFor(async () =>
    expect(await Storage.getSettings()).toMatchObject({ stealthAutoRecordEnabled: true, stealthHapticsEnabled: false }),
  );
});

test('a choice that could not be saved goes back, and says so', async () => {
  await open();
  await press('Secret tap pattern');
  // Waits until the first choice is really stored before saving begins to fail. That is the value
  // the label must return to.
  await waitFor(async () => expect((await Storage.getSettings()).stealthTrigger).toBe('tap'));
  phone.fail('secureStore.set', new Error('keystore busy'));
  await press('Shake device');
  await sees('Your choice was not saved');
  await screen.findByLabelText('Trigger: Secret tap pattern');
});

// While the settings can't be read, saving a full set would put defaults over the stored recording
// choice and tap trigger. The first press therefore has to be refused, and the second, once the
// keystore answers, changes the cues and keeps the other two.
test('a choice made while the keystore is busy changes nothing else', async () => {
  await Storage.saveSettings({ stealthAutoRecordEnabled: true, stealthTrigger: 'tap' });
  phone.fail('secureStore.get', new Error('keystore busy'), { when: (key) => key === LEGACY_SETTINGS_KEY });
  await open();
  await toggle('Vibration cues');
  await sees('Your choice was not saved');
  phone.heal();
  await toggle('Vibration cues');
  await waitFor(async () =>
    expect(await Storage.getSettings()).toMatchObject({
      stealthHapticsEnabled: false,
      stealthAutoRecordEnabled: true,
      stealthTrigger: 'tap',
    }),
  );
});
