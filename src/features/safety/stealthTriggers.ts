// The gestures that start or end a hidden recording.
import { STEALTH_TRIGGER_COPY as COPY } from '~/i18n/safetyCopy';
import type { Permission } from '~/phone/contracts';

const TRIGGERS = ['shake', 'tap', 'volume', 'power'] as const;
export type StealthTrigger = (typeof TRIGGERS)[number];
type Platform = 'android' | 'web';

export type StealthTriggerCapability = {
  trigger: StealthTrigger;
  label: string;
  supported: boolean;
  /** Says that it works only while the app is open, or not at all. */
  level: 'foreground' | 'unavailable';
  description: string;
  limitation: string;
};

export function getStealthTriggerCapabilities(
  platform: Platform = 'android',
): Record<StealthTrigger, StealthTriggerCapability> {
  const offered = { supported: true, level: 'foreground' } as const;
  const missing = { supported: false, level: 'unavailable' } as const;
  return {
    shake:
      platform === 'web'
        ? { trigger: 'shake', ...missing, ...COPY.shakeOnWeb }
        : { trigger: 'shake', ...offered, ...COPY.shake },
    tap: { trigger: 'tap', ...offered, ...COPY.tap },
    volume: { trigger: 'volume', ...missing, ...COPY.volume },
    power: { trigger: 'power', ...missing, ...COPY.power },
  };
}

export function getStealthTriggerCapability(trigger: StealthTrigger, platform?: Platform): StealthTriggerCapability {
  return getStealthTriggerCapabilities(platform)[trigger];
}

export function getSupportedStealthTriggers(platform?: Platform): StealthTrigger[] {
  return TRIGGERS.filter((trigger) => isStealthTriggerSupported(trigger, platform));
}

export function isStealthTriggerSupported(trigger: StealthTrigger, platform?: Platform): boolean {
  return getStealthTriggerCapability(trigger, platform).supported;
}

/** Turns any stored or received value into a trigger that works. */
export function resolveStealthTrigger(requested?: string | null, platform?: Platform): StealthTrigger {
  const supported = getSupportedStealthTriggers(platform);
  return supported.find((trigger) => trigger === requested) ?? supported[0] ?? 'tap';
}

/** A running recording can always be stopped, even if the microphone permission was removed meanwhile. */
export function decideStealthTrigger(facts: {
  autoRecordEnabled: boolean;
  isRecording: boolean;
  microphoneGranted: boolean;
}): 'start' | 'stop' | 'ignore' {
  if (!facts.autoRecordEnabled) return 'ignore';
  if (facts.isRecording) return 'stop';
  return facts.microphoneGranted ? 'start' : 'ignore';
}

export function isPermissionGranted(permission?: Pick<Permission, 'granted' | 'status'> | null): boolean {
  return permission?.granted === true || permission?.status === 'granted';
}

/** Never shows a permission question, which would reveal the recording. */
export async function checkMicrophoneSilently(read: () => Promise<Permission>): Promise<boolean> {
  try {
    return isPermissionGranted(await read());
  } catch {
    return false;
  }
}
