/*
 * Drives the setup screen by the names of its switches and buttons, on a pretend phone, and then
 * checks which questions the phone was asked and what was stored. `openFirstTime` renders with
 * whatever is stored at that moment; `openAgain` stores a completed setup first, which makes the
 * screen open for editing. Refusals, held answers and storage failures have to be arranged before
 * the step that meets them.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { pretendAudioRecorder } from 'tests/phone/audioRecorder';
import { pretendLocation } from 'tests/phone/location';
import { renderScreens } from 'tests/renderScreens';
import { holdForDecoy, releaseDecoyHold } from '~/core/decoyHold';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { wait } from '~/core/startupTiming';
import { READ_AGAIN_MS } from '~/core/storage/readAgain';
import { Storage } from '~/core/storage/settingsStore';
import { LEGACY_SETTINGS_KEY, ONBOARDING_STORAGE_KEY } from '~/core/storage/storageKeys';
import { readOnboardingDocument } from '~/features/onboarding/onboardingDocument';
import { PhoneSetupScreen } from './PhoneSetupScreen';
import { QuickExitManager } from './QuickExitManager';

const VIBRATION = 'Vibration cues';
const LOCATION = 'Use my location for reports';
const QUICK_EXIT = 'Quick exit to calculator';
const SHAKE = 'Shake to start recording';

const toggle = (name: string) => fireEvent.press(screen.getByRole('switch', { name }));
const isOn = (name: string) => screen.getByRole('switch', { name }).props.accessibilityState.checked;
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
const sees = (text: string) => screen.findByText(text);

/**
 * With `from`, that screen comes first in the stack, so there is somewhere to go back to. The wait
 * for a switch is needed because the screen shows only a spinner until the phone has been read.
 */
async function openFirstTime(from?: 'Settings') {
  const container = await renderScreens({ ...(from && { [from]: null }), PhoneSetup: PhoneSetupScreen });
  if (from) await act(() => container.navigate('PhoneSetup'));
  await screen.findByRole('switch', { name: VIBRATION });
  return container;
}

async function openAgain(trigger = 'tap', from?: 'Settings') {
  // The filled `phoneSetup` is what tells a later visit from a first run.
  const done = { version: 3, users: {}, phoneSetup: { completedAt: '2026-01-01T00:00:00Z' } };
  const stealthSettings = { trigger, enableVibration: true, enableAutoRecord: true };
  phone.keyValues.set(ONBOARDING_STORAGE_KEY, JSON.stringify({ ...done, users: { anonymous: { stealthSettings } } }));
  // The choices are kept in two places, the onboarding document and the settings, so both are
  // filled with matching values.
  await Storage.saveSettings({ stealthTrigger: trigger, stealthAutoRecordEnabled: true });
  return openFirstTime(from);
}

const finish = async () => {
  await press('Finish');
  // Only of use in a first run. After `openAgain` this is already filled and the wait would end at
  // once, so those tests wait for a notice or a route instead.
  await waitFor(async () => expect((await readOnboardingDocument()).phoneSetup).not.toBeNull());
};

test('whoever changes nothing is asked nothing, and starts safe', async () => {
  await openFirstTime();
  expect([VIBRATION, LOCATION, QUICK_EXIT, SHAKE].map(isOn)).toEqual([true, false, false, false]);
  await finish();
  expect(phone.calls('location.requestPermission')).toEqual([]);
  expect(phone.calls('audioRecorder.requestPermission')).toEqual([]);
  // The trigger is `shake` although the shake switch is off; it is `stealthAutoRecordEnabled` that
  // carries the "off".
  expect(await Storage.getSettings()).toMatchObject({
    stealthTrigger: 'shake',
    stealthHapticsEnabled: true,
    stealthAutoRecordEnabled: false,
  });
});

test('shake to record stays off without the microphone, and both refusals are remembered', async () => {
  pretendAudioRecorder.microphone.refuseWhenAsked();
  pretendLocation.permission.refuseWhenAsked();
  await openFirstTime();
  await toggle(SHAKE);
  await toggle(LOCATION);
  await finish();
  await sees('Shake to record stays off');
  await sees('Location not allowed');
  expect((await Storage.getSettings()).stealthAutoRecordEnabled).toBe(false);
  const { users } = await readOnboardingDocument();
  // Both answers have to be there: recording the second must not overwrite the first.
  expect(users.anonymous?.permissionStatus).toEqual({ location: 'denied', audio: 'denied' });
});

test('no second question of the phone comes over the calculator', async () => {
  await openFirstTime();
  await toggle(SHAKE);
  await toggle(LOCATION);
  // Holds back the first answer, so that Finish stands still between its two questions.
  const answer = phone.hold('location.requestPermission');
  await press('Finish');
  // The calculator may come only after the first question has been asked. Any earlier, that
  // question would be turned away too and the count would be 0.
  await waitFor(() => expect(phone.calls('location.requestPermission')).toHaveLength(1));
  holdForDecoy();
  answer();
  await waitFor(async () => expect((await readOnboardingDocument()).phoneSetup).not.toBeNull());
  // The hold lives outside the screen and does not end with it. The counts are checked after its
  // release.
  releaseDecoyHold();
  expect(phone.calls('location.requestPermission')).toHaveLength(1);
  expect(phone.calls('audioRecorder.requestPermission')).toEqual([]);
});

test('quick exit first needs a PIN, and turns on at the end', async () => {
  await openFirstTime();
  await toggle(QUICK_EXIT);
  await fireEvent.changeText(await screen.findByLabelText('Enter a 4-8 digit PIN'), '0482');
  await press('Next');
  await fireEvent.changeText(await screen.findByLabelText('Confirm PIN'), '0482');
  await press('Save');
  await sees('PIN saved. Quick exit turns on when you tap Finish.');
  // The phone closes the app, and setup begins again.
  await screen.unmount();
  // The sheet is not used this time. The stored PIN alone makes the screen choose quick exit when
  // it opens.
  await openFirstTime();
  await sees('PIN saved. Quick exit turns on when you tap Finish.');
  // Choosing is not enabling: until Finish, the manager still says off.
  expect(QuickExitManager.getInstance().getConfig().enabled).toBe(false);
  await finish();
  expect(QuickExitManager.getInstance().getConfig().enabled).toBe(true);
});

test('a PIN that is gone at the end leaves quick exit off, and says so', async () => {
  await DecoyPinManager.getInstance().setPinConfig('0482', false);
  // Explicitly off, so that the switch found on below can only come from the stored PIN.
  await QuickExitManager.getInstance().setEnabled(false);
  await openFirstTime();
  expect(isOn(QUICK_EXIT)).toBe(true);
  // Removed behind the screen's back. Its facts still say that the calculator can be unlocked, so
  // Finish has to ask again.
  await DecoyPinManager.getInstance().clearPinConfig();
  await finish();
  await sees('Quick exit stays off');
  expect(QuickExitManager.getInstance().getConfig().enabled).toBe(false);
});

test.each(['tap', 'shake'])('changing only the vibration asks nothing, and "%s" goes on recording', async (trigger) => {
  await openAgain(trigger);
  // Recording is on in both cases, but with `tap` the shake switch reads off. An untouched switch
  // that is off must therefore not turn recording off.
  expect(isOn(SHAKE)).toBe(trigger === 'shake');
  await toggle(VIBRATION);
  await press('Finish');
  await sees('Phone setup saved');
  expect(await Storage.getSettings()).toMatchObject({
    stealthTrigger: trigger,
    stealthHapticsEnabled: false,
    stealthAutoRecordEnabled: true,
  });
  expect(phone.calls('audioRecorder.requestPermission')).toEqual([]);
});

test('whoever goes back with something changed is told that it is not on; finishing asks nothing', async () => {
  const container = await openAgain('tap', 'Settings');
  const goBack = () => act(() => container.goBack());
  const route = () => container.getCurrentRoute()?.name;
  await toggle(VIBRATION);
  await goBack();
  await sees('Your changes here do not count yet. Tap “Finish” to keep them.');
  await press('Stay');
  // Back to the starting value, so nothing counts as changed and leaving needs no confirmation.
  await toggle(VIBRATION);
  await goBack();
  expect(route()).toBe('Settings');

  await act(() => container.navigate('PhoneSetup'));
  await screen.findByRole('switch', { name: VIBRATION });
  await toggle(VIBRATION);
  await press('Finish');
  // The vibration still differs from its starting value here, so this also shows that finishing
  // gets past the guard.
  await waitFor(() => expect(route()).toBe('Settings'));
});

test('a choice that could not be saved is never called saved', async () => {
  await openAgain();
  await toggle(SHAKE);
  phone.fail('secureStore.set', new Error('keystore busy'));
  await press('Finish');
  await sees('Your choices were not saved');
  // The screen stays open with the choices still made, which is why a second Finish is enough once
  // the phone works.
  expect(screen.queryByText('Phone setup saved')).toBeNull();
  phone.heal();
  await press('Finish');
  await sees('Phone setup saved');
  expect(await Storage.getSettings()).toMatchObject({ stealthTrigger: 'shake', stealthAutoRecordEnabled: true });
});

test('what was chosen before stays, although the phone could not read it at first', async () => {
  await openAgain('shake');
  await screen.unmount();
  // Only this key fails. The onboarding document can still be read, so the screen knows that there
  // are earlier choices and must not show starting values in their place.
  phone.fail('secureStore.get', new Error('keystore busy'), { when: (key) => key === LEGACY_SETTINGS_KEY });
  await renderScreens({ PhoneSetup: PhoneSetupScreen });
  // Outlasts one pause between readings, so the phone is still failing when the screen looks
  // again.
  await act(() => wait(READ_AGAIN_MS + 100));
  phone.heal();
  await screen.findByRole('switch', { name: SHAKE }, { timeout: 4000 });
  expect(isOn(SHAKE)).toBe(true);
  await press('Finish');
  await sees('Phone setup saved');
  expect((await Storage.getSettings()).stealthAutoRecordEnabled).toBe(true);
});

test('a first run goes on although what was chosen before can never be read, and leaves it alone', async () => {
  const users = {
    anonymous: { stealthSettings: { trigger: 'shake', enableVibration: false, enableAutoRecord: true } },
  };
  // Without `phoneSetup` this is a first run, yet there are stealth settings from before.
  phone.keyValues.set(ONBOARDING_STORAGE_KEY, JSON.stringify({ version: 3, users }));
  await Storage.saveSettings({ stealthHapticsEnabled: false, stealthAutoRecordEnabled: true });
  phone.fail('secureStore.get', new Error('keystore busy'), { when: (key) => key === LEGACY_SETTINGS_KEY });
  await renderScreens({ PhoneSetup: PhoneSetupScreen });
  // The screen gives up waiting after 5 seconds, so this has to wait longer than that.
  await screen.findByRole('switch', { name: SHAKE }, { timeout: 8000 });
  // Storage works again before Finish. That nothing is overwritten is therefore the screen's own
  // refusal, not a write that failed.
  phone.heal();
  await finish();
  await sees('Your choices were not saved');
  expect(await Storage.getSettings()).toMatchObject({ stealthHapticsEnabled: false, stealthAutoRecordEnabled: true });
});

test('location that was allowed is withdrawn only in the phone’s own settings', async () => {
  // Allowed before the screen opens, so the switch starts on. Turning it off brings up the note
  // with the button pressed below.
  pretendLocation.permission.allow();
  await openFirstTime();
  expect(isOn(LOCATION)).toBe(true);
  await toggle(LOCATION);
  await press('Open settings');
  expect(phone.calls('links.openAppSettings')).toHaveLength(1);
});
