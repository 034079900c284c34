// The logic of the safety settings: the gesture that records, the calculator's PIN, and quick exit.
import { useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { resetSettingsPinAttempts } from '~/core/decoyPin/settingsPin';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { createWriteQueue } from '~/core/storage/writeQueue';
import { useOnboarding } from '~/features/onboarding/OnboardingProvider';
import type { StealthSettings } from '~/features/onboarding/onboardingDocument';
import { SAFETY_SETTINGS_COPY as COPY, DISABLE_DECOY_CONFIRM } from '~/i18n/safetyCopy';
import { resetToCalculatorDecoyIfUnlockable } from '~/navigation/resetToCalculator';
import type { RootStackParamList } from '~/navigation/routes';
import { appState } from '~/phone/appState';
import { audioRecorder } from '~/phone/audioRecorder';
import { useToast } from '~/ui';
import { type DecoyFacts, NOTHING_KNOWN, readDecoyFacts } from './decoyFacts';
import type { MicrophoneState } from './MicrophoneLine';
import { QuickExitManager } from './QuickExitManager';
import { stealthCues } from './stealthCues';
import { stealthSettings } from './stealthSettings';
import {
  checkMicrophoneSilently,
  getStealthTriggerCapability,
  isPermissionGranted,
  resolveStealthTrigger,
} from './stealthTriggers';
import { canUnlockCalculator, isCalculatorReady } from './useCanUnlockCalculator';

/**
 * Joins what the safety settings screen shows with the actions it offers. On mount it reads the
 * decoy facts, the microphone permission and the stealth settings side by side, and it asks for
 * the microphone again when the app becomes active. A changed stealth setting is shown at once
 * from `chosen`, then written in a queue, and afterwards the value in force shows through again.
 * Actions on the PIN and quick exit change their managers first and then call `refresh`, because
 * `decoy` is a copy that doesn't follow them by itself.
 */
export function useSafetySettings() {
  const navigation = useNavigation<NativeStackNavigationProp<RootStackParamList>>();
  const { saveStealthSettings, state: firstRun } = useOnboarding();
  const { show } = useToast();
  const saved = useSyncExternalStore(stealthSettings.subscribe, stealthSettings.current);
  /** Choices that are not saved yet but already shown. */
  const [chosen, setChosen] = useState<Partial<StealthSettings>>({});
  const [decoy, setDecoy] = useState<DecoyFacts | null>(null);
  const [sheet, setSheet] = useState<'closed' | 'change' | 'disable'>('closed');
  const [canHear, setCanHear] = useState(false);
  const [timesRefused, setTimesRefused] = useState(0);
  // The function itself is passed, so React calls it for the first render alone and the same queue
  // serves as long as the screen is mounted. A new queue per render would let saves overtake each
  // other.
  const [saveInTurn] = useState(createWriteQueue);

  useEffect(() => {
    let isCurrent = true;
    // The result of `stealthSettings.load` is ignored here, because the settings arrive through
    // the subscription above.
    const open = ([facts, mayRecord]: [DecoyFacts, boolean, ...unknown[]]) => {
      if (!isCurrent) return;
      setDecoy(facts);
      setCanHear(mayRecord);
    };
    const microphone = checkMicrophoneSilently(audioRecorder.permission);
    // A failed microphone check counts as false and a failed settings read is caught inside
    // `load`, so neither leads to the error branch. That branch still fills `decoy`, which would
    // otherwise stay `null`.
    Promise.all([readDecoyFacts(), microphone, stealthSettings.load()]).then(open, () => {
      open([NOTHING_KNOWN, false]);
      if (isCurrent) show({ title: COPY.loadFailed, variant: 'error' });
    });
    // The person may come back from the phone's settings.
    const stopLooking = appState.onChange((status) => {
      if (status !== 'active') return;
      void checkMicrophoneSilently(audioRecorder.permission).then((mayRecord) => isCurrent && setCanHear(mayRecord));
    });
    // Answers that arrive after unmounting are dropped through `isCurrent`. Cues are cancelled
    // too, since a vibration test could otherwise outlast the screen.
    return () => {
      isCurrent = false;
      stopLooking();
      stealthCues.cancel();
    };
  }, [show]);

  // The order matters: with `enableVibration` true in `saved` and false in `chosen`, the switch
  // shows false while the save is under way.
  const settings = { ...saved, ...chosen };
  // A stored gesture that isn't supported is replaced before its texts are looked up: 'volume'
  // becomes 'shake', the first supported one.
  const trigger = getStealthTriggerCapability(resolveStealthTrigger(settings.trigger));

  function microphone(): MicrophoneState {
    if (canHear) return 'allowed';
    // Android also takes the permission away from apps that were not used for months.
    if (settings.enableAutoRecord) return 'missing';
    // `timesRefused` starts at 0 with each mount, so a refusal during onboarding has to be taken
    // from `firstRun`.
    return timesRefused > 0 || firstRun.permissionStatus.audio === 'denied' ? 'refused' : 'unasked';
  }

  const tellNotSaved = () => show({ title: COPY.notSavedTitle, message: COPY.notSavedMessage, variant: 'error' });

  async function saveStealth<Key extends keyof StealthSettings>(key: Key, value: StealthSettings[Key]) {
    setChosen((before) => ({ ...before, [key]: value }));
    // Based on what is stored: while the keystore is busy, the settings in force may be those of a new phone.
    const save = async () => saveStealthSettings({ ...(await stealthSettings.read()), [key]: value });
    // The read happens inside the turn. If two switches are changed quickly, the second save
    // starts from what the first one stored and doesn't write the old value back. A failure ends
    // in a message, so the next line runs either way.
    await saveInTurn(save).catch(tellNotSaved);
    setChosen(({ [key]: _, ...others }) => others);
  }

  /** Is stored as on only with the microphone: it would begin to record once that is allowed for something else. */
  async function switchRecording(enableAutoRecord: boolean) {
    // Switching off skips the permission request. A request that rejects counts as refused, and
    // nothing is stored.
    if (enableAutoRecord && !isPermissionGranted(await audioRecorder.requestPermission().catch(() => null))) {
      setTimesRefused((times) => times + 1);
      return;
    }
    // Has to come before the save: the switch shows as on at once, and with `canHear` still false
    // `microphone` would answer 'missing'.
    if (enableAutoRecord) setCanHear(true);
    await saveStealth('enableAutoRecord', enableAutoRecord);
  }

  function switchVibration(enableVibration: boolean) {
    if (!enableVibration) stealthCues.cancel();
    return saveStealth('enableVibration', enableVibration);
  }

  function testVibration() {
    // Reads the setting in force at the moment of the call, not a choice that is still being
    // saved.
    stealthCues.previewCues(() => stealthSettings.current().enableVibration);
    show({ title: COPY.recording.testTitle, message: COPY.recording.testMessage(trigger.label), variant: 'info' });
  }

  // Also returns the facts, because `decoy` in a function that is already running keeps the value
  // of its own render.
  async function refresh() {
    const facts = await readDecoyFacts();
    setDecoy(facts);
    return facts;
  }

  async function switchQuickExit(enabled: boolean) {
    // Only switching on needs a calculator that can be unlocked; switching off has to work without
    // one.
    if (enabled && !(await isCalculatorReady())) {
      return warnOfLockedCalculator(COPY.quickExit.gestureNoExitAuth, COPY.quickExit.gestureNoPin);
    }
    const quickExit = QuickExitManager.getInstance();
    // `allSettled` turns a rejection into a value, so the stored state can be restored and the
    // facts refreshed before the person is told.
    const [saved] = await Promise.allSettled([quickExit.setEnabled(enabled)]);
    // What the phone refused doesn't hold until the app ends either.
    if (saved.status === 'rejected') await quickExit.rehydrateFromStorage();
    await refresh();
    if (saved.status === 'rejected') return tellNotSaved();
    const { enabledTitle, enabledMessage, disabledTitle } = COPY.quickExit;
    if (enabled) show({ title: enabledTitle, message: enabledMessage, variant: 'success' });
    else show({ title: disabledTitle, variant: 'info' });
  }

  async function openCalculator() {
    if (await resetToCalculatorDecoyIfUnlockable(navigation, canUnlockCalculator)) {
      QuickExitManager.getInstance().testQuickExit();
      return;
    }
    await warnOfLockedCalculator(COPY.quickExit.openNoExitAuth, COPY.quickExit.openNoPin);
  }

  async function warnOfLockedCalculator(noExitAuth: string, noPin: string) {
    const { unlockUnavailableTitle, noPinTitle } = COPY.quickExit;
    // The facts are read anew, since the PIN may have changed after the screen opened. With a PIN
    // the unlocking is what fails; without one the PIN is what is missing.
    if ((await refresh()).hasPin) show({ title: unlockUnavailableTitle, message: noExitAuth, variant: 'warning' });
    else show({ title: noPinTitle, message: noPin, variant: 'warning' });
  }

  async function savePin(pin: string, requireToExit: boolean) {
    // If this rejects, the attempts aren't reset, no success is shown and the caller gets the
    // error.
    await DecoyPinManager.getInstance().setPinConfig(pin, requireToExit);
    await resetSettingsPinAttempts();
    await refresh();
    show({ title: COPY.pin.savedToast, variant: 'success' });
  }

  async function askToDisableDecoy() {
    const { title, message, cancelLabel, confirmLabel } = DISABLE_DECOY_CONFIRM;
    const answer = await confirmCenter.request({
      title,
      message,
      actions: [
        { id: 'cancel', label: cancelLabel, role: 'cancel' },
        { id: 'disable', label: confirmLabel, role: 'destructive' },
      ],
    });
    // Agreeing removes nothing yet. It opens the sheet, and the PIN goes when `disableDecoy` is
    // called.
    if (answer === 'disable') setSheet('disable');
  }

  async function disableDecoy() {
    await DecoyPinManager.getInstance()
      .clearPinConfig()
      .catch((cause) => {
        // The caller gets a message from the copy texts, with the original error kept as its
        // cause. The attempts then stay as they were.
        throw new Error(COPY.pin.disableFailed, { cause });
      });
    await resetSettingsPinAttempts();
    await refresh();
    show({ title: COPY.pin.disabledToast, variant: 'warning' });
  }

  return {
    /** `null` until everything was read. */
    decoy,
    settings,
    microphone: microphone(),
    timesRefused,
    trigger,
    sheet,
    setSheet,
    saveStealth,
    switchRecording,
    switchVibration,
    testVibration,
    switchQuickExit,
    openCalculator,
    savePin,
    askToDisableDecoy,
    disableDecoy,
  };
}
