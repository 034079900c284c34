// Whether the phone may vibrate: the saved choice, kept in memory so that every haptic can ask at once.
import { Storage } from './storage/settingsStore';

let enabled = true;

/** Only a clear "no" switches the cues off; a setting that was never saved leaves them on. */
export function setCachedVibrationCues(value?: unknown): void {
  enabled = value !== false;
}

export async function loadVibrationCues(): Promise<void> {
  setCachedVibrationCues((await Storage.getSettings()).stealthHapticsEnabled);
}

export function areVibrationCuesEnabled(): boolean {
  return enabled;
}
