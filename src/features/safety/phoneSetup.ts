// What "Finish" does in phone setup: plans steps from the choices and runs them. If one fails, the next still runs.
import type { StealthSettings } from '~/features/onboarding/onboardingDocument';

export type SetupChoices = { vibration: boolean; location: boolean; quickExit: boolean; shake: boolean };
export type SetupMode = 'first-run' | 'edit';
export type Answer = 'granted' | 'denied';

type SetupAction =
  | { type: 'requestLocation' | 'enableQuickExit' | 'disableQuickExit' | 'requestMicrophone' | 'markSetupComplete' }
  | { type: 'saveStealth'; settings: StealthSettings };

/**
 * True only when shaking is the trigger and recording is on. No settings, or the trigger 'tap'
 * with recording on, give false.
 */
export function isShakeRecordingOn(settings: StealthSettings | null): boolean {
  return settings?.trigger === 'shake' && settings.enableAutoRecord;
}

/** The initial position of the switches; `stealth` is `null` until somebody has chosen. */
export function initialSetupChoices(stored: {
  stealth: StealthSettings | null;
  locationGranted: boolean;
  quickExitEnabled: boolean;
}): SetupChoices {
  // Only vibration is on by default; without stored settings shake starts as off.
  return {
    vibration: stored.stealth?.enableVibration ?? true,
    location: stored.locationGranted,
    quickExit: stored.quickExitEnabled,
    shake: isShakeRecordingOn(stored.stealth),
  };
}

/**
 * Compares the choices with the initial switches and plans only the requests that follow from a
 * change. Saving the settings and marking setup complete are planned each time. The order counts,
 * because runSetupActions uses the microphone's answer when it saves.
 */
export function planSetupActions({
  mode,
  choices,
  initial,
  currentStealth,
  stealthSaved,
  quickExitPinSaved,
}: {
  mode: SetupMode;
  choices: SetupChoices;
  initial: SetupChoices;
  currentStealth: StealthSettings;
  stealthSaved: boolean;
  quickExitPinSaved: boolean;
}): SetupAction[] {
  const actions: SetupAction[] = [];
  // Only switching location on makes a step; switching it off plans nothing.
  if (choices.location && !initial.location) actions.push({ type: 'requestLocation' });
  // Without a saved PIN the wish is dropped here, and the result later says 'unchanged'.
  if (choices.quickExit && !initial.quickExit && quickExitPinSaved) actions.push({ type: 'enableQuickExit' });
  if (!choices.quickExit && initial.quickExit) actions.push({ type: 'disableQuickExit' });

  // In a first run with nothing saved, even an untouched switch counts as a decision. In edit mode
  // an untouched one does not: someone who records by 'tap' sees shake as off, leaves it so, and
  // keeps both trigger and recording.
  const stealthChanged = (mode === 'first-run' && !stealthSaved) || choices.shake !== initial.shake;
  // Has to come before saveStealth, which looks at the answer.
  if (choices.shake && stealthChanged) actions.push({ type: 'requestMicrophone' });
  // A copy, so that the assignments below do not change the caller's object.
  const settings = { ...currentStealth, enableVibration: choices.vibration };
  if (stealthChanged) {
    settings.enableAutoRecord = choices.shake;
    // Switching shake off leaves the stored trigger as it was; only enableAutoRecord becomes
    // false.
    if (choices.shake) settings.trigger = 'shake';
  }
  actions.push({ type: 'saveStealth', settings }, { type: 'markSetupComplete' });
  return actions;
}

export type SetupEffects = {
  requestLocationPermission: () => Promise<Answer>;
  requestMicrophonePermission: () => Promise<Answer>;
  recordPermission: (kind: 'location' | 'audio', status: Answer) => Promise<void>;
  canUnlockCalculator: () => Promise<boolean>;
  setQuickExitEnabled: (enabled: boolean) => Promise<void>;
  saveStealthSettings: (settings: StealthSettings) => Promise<void>;
  markSetupComplete: () => Promise<void>;
};

export type SetupRunResult = {
  location: 'not-asked' | Answer;
  microphone: 'not-asked' | Answer;
  /**
   * 'unchanged' means that no quick exit step was planned.
   */
  quickExitEnabled: 'unchanged' | boolean;
  shakeEnabled: boolean;
  /**
   * What was really saved, which can differ from the plan when the microphone was denied; `null`
   * if saving failed.
   */
  savedStealth: StealthSettings | null;
  /** The steps that failed. */
  failures: string[];
};

/**
 * Runs the steps strictly one after the other. An effect that fails does not reject the whole run:
 * its step is named in `failures` and a fallback value takes the place of its answer.
 */
export async function runSetupActions(actions: readonly SetupAction[], effects: SetupEffects): Promise<SetupRunResult> {
  const result: SetupRunResult = {
    location: 'not-asked',
    microphone: 'not-asked',
    quickExitEnabled: 'unchanged',
    shakeEnabled: false,
    savedStealth: null,
    failures: [],
  };
  async function attempt<T>(step: string, work: () => Promise<T>, otherwise: T): Promise<T> {
    try {
      return await work();
    } catch {
      result.failures.push(step);
      return otherwise;
    }
  }
  // Turns a promise without a value into `true`, so that success can be told from the fallback
  // `false`.
  const done = (work: () => Promise<void>) => () => work().then(() => true);

  for (const action of actions) {
    switch (action.type) {
      case 'requestLocation': {
        // A request that fails counts as 'denied' and is also recorded as such: `failures` gets
        // 'location', and recordPermission still runs with 'denied'.
        const answer = await attempt('location', effects.requestLocationPermission, 'denied');
        result.location = answer;
        await attempt('location-status', () => effects.recordPermission('location', answer), undefined);
        break;
      }
      case 'requestMicrophone': {
        const answer = await attempt('microphone', effects.requestMicrophonePermission, 'denied');
        result.microphone = answer;
        await attempt('microphone-status', () => effects.recordPermission('audio', answer), undefined);
        break;
      }
      case 'enableQuickExit': {
        // Asked again at this moment, although the plan already required a saved PIN. If the
        // answer is no, quick exit is not enabled and the result is `false`, without an entry in
        // `failures`.
        const canReturn = await attempt('quick-exit-check', effects.canUnlockCalculator, false);
        const enable = done(() => effects.setQuickExitEnabled(true));
        result.quickExitEnabled = canReturn && (await attempt('quick-exit', enable, false));
        break;
      }
      case 'disableQuickExit':
        await attempt('quick-exit', () => effects.setQuickExitEnabled(false), undefined);
        result.quickExitEnabled = false;
        break;
      case 'saveStealth': {
        // The person must not believe that a gesture records if it can't.
        const isDeaf = isShakeRecordingOn(action.settings) && result.microphone === 'denied';
        // Only a refusal in this run switches recording off. If shake was already on and stays on
        // in edit mode, the microphone is 'not-asked' and the settings are saved as planned.
        const settings = isDeaf ? { ...action.settings, enableAutoRecord: false } : action.settings;
        const isSaved = await attempt(
          'stealth',
          done(() => effects.saveStealthSettings(settings)),
          false,
        );
        result.savedStealth = isSaved ? settings : null;
        result.shakeEnabled = isSaved && isShakeRecordingOn(settings);
        break;
      }
      case 'markSetupComplete':
        await attempt('complete', effects.markSetupComplete, undefined);
    }
  }
  return result;
}
