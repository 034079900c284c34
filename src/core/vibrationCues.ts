// Whether the phone may vibrate: the saved choice, kept in memory so that every haptic can ask at once.

let enabled = true;

/** Only a clear "no" switches the cues off; a setting that was never saved leaves them on. */
export function setCachedVibrationCues(value?: unknown): void {
  enabled = value !== false;
}

export function areVibrationCuesEnabled(): boolean {
  return enabled;
}
