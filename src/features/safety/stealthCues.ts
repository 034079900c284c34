// Vibrations that tell the owner about a hidden recording; there is no other sign of it. One player for the whole app.
import { devPrivacyWarn, getPrivacySafeErrorReason } from '~/core/diagnostics/privacyDiagnostics';
import { haptics } from '~/phone/haptics';

export const ANDROID_HEARTBEAT_PATTERN = [0, 80, 120, 80];
export const ANDROID_TRIGGER_MS = 150;
export const ANDROID_STOP_MS = 200;
export const PREVIEW_HEARTBEAT_DELAY_MS = 1000;
export const PREVIEW_STOP_DELAY_MS = 2500;

const HEARTBEAT_MS = ANDROID_HEARTBEAT_PATTERN.reduce((total, part) => total + part, 0);

let heartbeatEndsAt = 0;
let previewTimers: ReturnType<typeof setTimeout>[] = [];

function recordingHeartbeat(isOn: boolean): void {
  if (isOn && attempt('heartbeat', () => haptics.vibrate(ANDROID_HEARTBEAT_PATTERN))) {
    heartbeatEndsAt = Date.now() + HEARTBEAT_MS;
  }
}

function triggerConfirm(isOn: boolean): void {
  if (isOn && attempt('trigger', () => haptics.vibrate(ANDROID_TRIGGER_MS))) heartbeatEndsAt = 0;
}

function stopConfirm(isOn: boolean): void {
  if (isOn && attempt('stop', () => haptics.vibrate(ANDROID_STOP_MS))) heartbeatEndsAt = 0;
}

/** Plays all three one after the other. The setting is read before each, so that switching it off stops the rest. */
function previewCues(readSetting: () => boolean): void {
  dropPreview();
  const isOn = () => {
    let setting = false;
    attempt('setting', () => {
      setting = readSetting() === true;
    });
    return setting;
  };
  if (!isOn()) return;
  previewTimers = [
    setTimeout(() => recordingHeartbeat(isOn()), PREVIEW_HEARTBEAT_DELAY_MS),
    setTimeout(() => stopConfirm(isOn()), PREVIEW_STOP_DELAY_MS),
  ];
  triggerConfirm(true);
}

/** Stops a heartbeat; a single vibration ends by itself. */
function cancel(): void {
  dropPreview();
  if (heartbeatEndsAt > Date.now()) attempt('cancel', haptics.cancel);
  heartbeatEndsAt = 0;
}

function dropPreview() {
  previewTimers.forEach(clearTimeout);
  previewTimers = [];
}

/** A phone that cannot vibrate still records. */
function attempt(cue: string, work: () => void): boolean {
  try {
    work();
    return true;
  } catch (error) {
    devPrivacyWarn('stealth haptic cue failed', { cue, reason: getPrivacySafeErrorReason(error) });
    return false;
  }
}

export const stealthCues = { recordingHeartbeat, triggerConfirm, stopConfirm, previewCues, cancel };
