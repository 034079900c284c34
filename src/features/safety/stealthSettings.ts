// The saved settings for hidden recording, shared by the recorder and all screens.

import { DeviceEventEmitter } from 'react-native';
import { APP_EVENT_STEALTH_SETTINGS_CHANGED } from '~/core/appEvents';
import { registerAppResetHandler } from '~/core/appReset';
import { createListeners } from '~/core/createListeners';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { lookUntilRead } from '~/core/storage/readAgain';
import { type AppSettings, Storage } from '~/core/storage/settingsStore';
import { setCachedVibrationCues } from '~/core/vibrationCues';
import type { StealthSettings } from '~/features/onboarding/onboardingDocument';
import { resolveStealthTrigger, type StealthTrigger } from './stealthTriggers';

export type ResolvedStealthSettings = StealthSettings & { trigger: StealthTrigger };

export const STEALTH_SETTINGS_AT_START: ResolvedStealthSettings = {
  trigger: 'shake',
  enableVibration: true,
  enableAutoRecord: false,
};

let current = STEALTH_SETTINGS_AT_START;
let changes = 0;
const listeners = createListeners();

function apply(settings: StealthSettings) {
  changes += 1;
  current = { ...settings, trigger: resolveStealthTrigger(settings.trigger) };
  listeners.tell();
}

const pick = (settings: AppSettings): ResolvedStealthSettings => ({
  trigger: resolveStealthTrigger(settings.stealthTrigger),
  enableVibration: settings.stealthHapticsEnabled,
  enableAutoRecord: settings.stealthAutoRecordEnabled,
});

/** Rejects while they can't be read. */
const read = async () => pick(await Storage.readSettings());

let stopLooking = () => {};

/** While they can't be read, those in force stay, and it goes on looking: somebody may need the gesture on this very screen. */
async function reload(): Promise<void> {
  stopLooking();
  const before = changes;
  const take = (settings: ResolvedStealthSettings) => {
    // A choice that was made during the read is newer.
    if (before !== changes) return;
    setCachedVibrationCues(settings.enableVibration);
    apply(settings);
  };
  try {
    take(await read());
  } catch (error) {
    noteFailure('stealth settings stay as they were', error);
    stopLooking();
    stopLooking = lookUntilRead(read, take);
  }
}

DeviceEventEmitter.addListener(APP_EVENT_STEALTH_SETTINGS_CHANGED, (settings?: StealthSettings) => {
  if (settings) apply(settings);
  else void reload();
});
registerAppResetHandler((reason) => {
  if (reason === 'privacy-delete') apply(STEALTH_SETTINGS_AT_START);
});

export const stealthSettings = {
  read,
  current: () => current,
  subscribe(listener: () => void): () => void {
    return listeners.add(listener);
  },
  /**
   * Until the settings can be read, recording is off. If it is known to be on, they are not read again, because it may
   * be recording.
   */
  async load(): Promise<void> {
    if (!current.enableAutoRecord) await reload();
  },
};
