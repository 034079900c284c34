// What the calculator, quick exit, hidden recording and their settings say.

import { KIT_COPY } from './kitCopy';

/** The calculator's keys as a screen reader names them: nothing of the app may show here. */
export const CALCULATOR_KEY_LABELS = {
  clear: 'clear',
  backspace: 'backspace',
  percent: 'percent',
  divide: 'divide',
  multiply: 'multiply',
  minus: 'minus',
  plus: 'plus',
  decimal: 'decimal point',
  equals: 'equals',
} as const;

/**
 * Kept apart from the key labels above: this wording names calculator mode openly, which the names
 * of the keys must not do.
 */
export const CALCULATOR_EXIT_COPY = { prompt: 'Exit calculator mode', cancel: 'Cancel' } as const;

/** Whether this phone can keep a PIN, and whether it can ask for its owner. */
export const DECOY_PIN_STATUS_COPY = {
  storage: {
    secure: 'Your decoy PIN is kept in secure storage on this phone.',
    unavailable: 'Secure storage is unavailable on this device.',
    unverified: 'Secure storage could not be verified on this device.',
  },
  exitAuth: {
    available: 'Device authentication can protect calculator exit on this device.',
    unavailable:
      'Device authentication is unavailable. Set up a device passcode or biometric unlock before requiring authentication to leave calculator mode.',
    unverified: 'Device authentication could not be verified on this device.',
  },
  wrongLength: 'Decoy PIN must be 4 to 8 digits.',
} as const;

/**
 * For a PIN that does not match while another try is still allowed. It gives no hint of the PIN's
 * length or of how many tries are left.
 */
export const CURRENT_PIN_WRONG_MESSAGE = 'That PIN is not right. Try again.';
/**
 * Takes the place of the message above once tries are paused. It names no waiting time, so it
 * holds however long the pause lasts.
 */
export const CURRENT_PIN_LOCKED_MESSAGE = 'Too many tries. Please wait a moment and try again.';
/**
 * Both ways out cost the user their reports, so the warning has to stay in the same text as the
 * instructions. The setting and its section are quoted as plain words, not taken from their own
 * copy: if either is renamed, this sentence must be changed by hand.
 */
export const FORGOT_PIN_NOTE =
  'Forgot your PIN? To reset it, sign out, or use "Delete supported local data" in Privacy & Data. Both remove your reports from this phone.';
/**
 * Names both effects before the user agrees, because quick exit depends on the Decoy PIN and stops
 * along with it. The cancel button says what stays as it is, so neither button needs the question
 * to be understood. If the removal fails, SAFETY_SETTINGS_COPY.pin.disableFailed says that the old
 * PIN still works.
 */
export const DISABLE_DECOY_CONFIRM = {
  title: 'Turn off the calculator decoy?',
  message: 'Your Decoy PIN will be deleted and quick exit will stop working until you set a new one.',
  cancelLabel: 'Keep it on',
  confirmLabel: 'Turn off',
} as const;

/**
 * Three steps, current, new and confirm, each have their own description and label, and share the
 * buttons and the general failure text at the end. The range of 4 to 8 digits is written out in
 * several of these texts and again in DECOY_PIN_STATUS_COPY.wrongLength. No constant ties them
 * together, so a change of the range has to reach each one.
 */
export const DECOY_PIN_SHEET_COPY = {
  current: { description: 'Enter your current Decoy PIN', label: 'Current Decoy PIN' },
  new: {
    description: 'Enter a 4-8 digit PIN',
    label: 'Enter a 4-8 digit PIN',
    // The 8 is the longest PIN allowed, not the length required: "4/8 digits" already describes a
    // PIN that is long enough. The count is shown as given, without a limit.
    digits: (count: number) => `${count}/8 digits`,
    ifForgotten: 'If you forget this PIN, what is saved in this app is lost.',
    tooObvious: 'Choose a less obvious 4-8 digit PIN.',
  },
  confirm: {
    description: 'Confirm PIN',
    label: 'Confirm PIN',
    different: "PINs don't match.",
    requireAuth: 'Require device authentication to leave calculator mode',
    checkingAuth: 'Checking device authentication support...',
    saveFailed: 'Could not save this PIN.',
  },
  failed: 'Something went wrong. Please try again.',
  cancel: 'Cancel',
  next: 'Next',
  back: 'Back',
  save: 'Save',
} as const;

/** TalkBack keeps the touches of two fingers to itself. */
export const QUICK_EXIT_WITH_TALKBACK = `With TalkBack, use the button “${KIT_COPY.quickExit.label}” at the top of the screen instead.`;

/**
 * Names the two ways in. "Foreground" matters: the gesture works only while KoraLune is open, as
 * the quick exit texts in SAFETY_SETTINGS_COPY also say.
 */
export const QUICK_EXIT_SUMMARY =
  'Quick exit can open the calculator decoy from the app and through the foreground two-finger gesture.';

/**
 * Every trigger has the same three fields, so one layout can show them all. Having an entry here
 * does not mean that a trigger works: volume and power say that they cannot start a recording, and
 * shakeOnWeb says the same of the browser. Show the limitation together with the label, or those
 * entries would promise too much.
 */
export const STEALTH_TRIGGER_COPY = {
  shake: {
    label: 'Shake device',
    description: 'Uses the device accelerometer while KoraLune is open.',
    limitation: 'This does not run from the lock screen or while the app is fully backgrounded.',
  },
  /** In a browser, where nothing can be shaken. */
  shakeOnWeb: {
    label: 'Shake device',
    description: 'Shake detection is not available in the web build.',
    limitation: 'Requires native sensor access.',
  },
  tap: {
    label: 'Secret tap pattern',
    description: 'Listens for repeated taps on the KoraLune wordmark while the app is open.',
    limitation: 'This requires KoraLune to be visible and cannot start from the lock screen.',
  },
  volume: {
    label: 'Volume buttons',
    description: 'Volume buttons cannot start recording in this version of KoraLune.',
    limitation: 'Not available yet.',
  },
  power: {
    label: 'Quick Settings tile',
    description: 'A hidden Quick Settings tile is not part of this version of KoraLune.',
    limitation: 'Not available yet.',
  },
} as const;

/**
 * The two file messages are for different failures: noFileMessage when the recorder handed over
 * nothing, emptyFileMessage when no completed file was found, which is why only the second
 * mentions storage. phoneNotice quotes the title of the notification, so the two must stay the
 * same. keptMessage promises another attempt at the next opening and fits only while the recording
 * is still on the phone. A new wording of note does not reach drafts already written.
 */
export const STEALTH_RECORDING_COPY = {
  /** Written into the draft that a hidden recording becomes. */
  note: 'Auto-recorded via stealth mode',
  locationCaptured: 'Location captured',
  locationMissing: 'Location not available',
  notSavedTitle: 'Recording was not saved',
  noFileMessage: 'KoraLune did not receive an audio file from the recorder. Check microphone permission and try again.',
  emptyFileMessage:
    'KoraLune could not find a completed audio file on this device. Check microphone permission and available storage, then test again.',
  behindCalculator: 'A recording can’t be stopped behind the calculator.',
  phoneNotice:
    'This phone shows a notice in its notifications while it records: “Recording audio”, with KoraLune’s name. Anybody who looks there can read it.',
  phoneDot:
    'While it records, a green dot shows in the top right corner of the screen, also over the calculator. Whoever swipes down from there can find KoraLune’s name.',
  keptMessage: 'The recording is still on this phone. KoraLune tries to save it again the next time it opens.',
} as const;

/** Beside the texts of phone setup itself, which belong to the product copy. */
export const PHONE_SETUP_FAILURE_COPY = {
  title: 'Your choices were not saved',
  message: 'Vibration and shake to record are as they were before. Please try again, or change them in Settings.',
  quickExitTitle: 'Quick exit stays off',
  quickExitMessage: 'KoraLune could not check that your PIN opens it again. You can turn this on later in Settings.',
} as const;

/**
 * Quick exit can be blocked for two reasons, and each has its own wording: the NoPin texts when no
 * Decoy PIN is set, the NoExitAuth texts when authentication for leaving the calculator is
 * unavailable. Both come once for the gesture and once for opening the calculator directly, so
 * change them in pairs. Five taps, 30 seconds and the two-finger swipe are plain words here and do
 * not follow the behaviour they describe: if that changes, these sentences must too.
 */
export const SAFETY_SETTINGS_COPY = {
  loading: 'Loading safety settings',
  loadFailed: 'Safety settings unavailable',
  notSavedTitle: 'Your choice was not saved',
  notSavedMessage: 'It is as it was before. Please try again.',
  header: {
    eyebrow: 'Safety controls',
    title: 'Safety Settings',
    description: 'Recording with a gesture, the calculator decoy and quick exit, in one place.',
    trigger: 'Trigger',
    pin: 'Decoy PIN',
    pinSet: 'Set',
    pinNeeded: 'Needed',
    quickExit: 'Quick-Exit',
    on: 'On',
    off: 'Off',
  },
  recording: {
    title: 'Record with a gesture',
    text: 'Start recording sound with a gesture while KoraLune is open. Once started, recording can continue when you leave the app, if your phone allows it. To record video, use the Evidence step of a report.',
    badge: 'Audio saves to draft',
    secretTaps:
      'Secret tap pattern: five taps on the name KoraLune, at the top of Home, start a recording. Five more stop it.',
    start: 'Start recording with the gesture',
    startLine: 'Off unless you turn it on. When off, KoraLune ignores the gesture.',
    microphone: {
      allowed: 'KoraLune may use the microphone.',
      unasked: 'When you turn this on, your phone asks whether KoraLune may use the microphone.',
      missing:
        'Nothing is recorded now, because KoraLune may not use the microphone. Allow it in your phone’s settings, or turn this off.',
    },
    vibration: 'Vibration cues',
    vibrationLine:
      'A short buzz when recording starts, twice every 30 seconds while it runs, and when quick exit opens.',
    test: 'Test vibration',
    testTitle: 'Vibration test',
    // The trigger opens the sentence, so pass a capitalised label such as those in
    // STEALTH_TRIGGER_COPY: 'Shake device' gives "Shake device works only while KoraLune is open."
    testMessage: (trigger: string) => `${trigger} works only while KoraLune is open.`,
  },
  pin: {
    title: 'Decoy PIN',
    text: 'Opens a calculator screen. Type your Decoy PIN in the calculator, then press = to return to KoraLune.',
    secure: 'Secure storage',
    unavailable: 'Unavailable',
    set: 'PIN set',
    quickExitUnavailable: 'Quick exit unavailable',
    create: 'Create Decoy PIN',
    change: 'Change PIN',
    disable: 'Disable',
    advice: 'Use a PIN that is different from your device PIN. KoraLune cannot recover it.',
    noStorage: 'Secure storage is not available on this platform.',
    setTitle: 'Set Decoy PIN',
    changeTitle: 'Change Decoy PIN',
    disableTitle: 'Turn off the decoy',
    savedToast: 'Decoy PIN set',
    disabledToast: 'Decoy disabled',
    disableFailed: 'The Decoy PIN could not be removed. It still works. Please try again.',
  },
  quickExit: {
    title: 'Quick-Exit gesture',
    text: 'Quick-Exit resets KoraLune to the calculator decoy after a Decoy PIN is set. It does not close the app, lock the phone, or remove KoraLune from your recent apps.',
    gesture: 'Two-finger swipe down',
    noExitAuth:
      'Calculator exit authentication is unavailable. Change the Decoy PIN or enable device authentication before using Quick-Exit.',
    noPin: 'Set a Decoy PIN first so the calculator can return to KoraLune.',
    open: 'Open Calculator Now',
    enabledTitle: 'Quick-Exit gesture enabled',
    enabledMessage: 'Use a two-finger swipe down while KoraLune is open.',
    disabledTitle: 'Quick-Exit gesture disabled',
    unlockUnavailableTitle: 'Calculator unlock unavailable',
    noPinTitle: 'Set a Decoy PIN first',
    gestureNoExitAuth:
      'Quick-Exit stays off until calculator exit authentication is available or the Decoy PIN is changed.',
    gestureNoPin: 'Quick-Exit stays off until the calculator can return to KoraLune.',
    openNoExitAuth:
      'The calculator decoy is disabled until exit authentication is available or the Decoy PIN is changed.',
    openNoPin: 'The calculator decoy is disabled until it has a return PIN.',
  },
  more: {
    title: 'More settings',
    privacy: 'Privacy & data settings',
    language: 'Language & accessibility',
  },
  footer: 'These settings stay on this phone.',
} as const;
