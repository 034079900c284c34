// Recognises the gesture for quick exit: two fingers swiped down anywhere in the app. It only reports the gesture; its
// listeners open the calculator.

import { PanResponder } from 'react-native';
import { z } from 'zod';
import { createListeners } from '~/core/createListeners';
import { isDecoyHeld } from '~/core/decoyHold';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { parseStored } from '~/core/storage/parseStored';
import { lookUntilRead, readAgain } from '~/core/storage/readAgain';
import { QUICK_EXIT_CONFIG_KEY } from '~/core/storage/storageKeys';
import { areVibrationCuesEnabled } from '~/core/vibrationCues';
import { QUICK_EXIT_SUMMARY } from '~/i18n/safetyCopy';
import { haptics } from '~/phone/haptics';
import { keyValueStore } from '~/phone/keyValueStore';
import { touches } from '~/phone/touches';

const TRIGGER_SPACING_MS = 1000;

export type QuickExitConfig = {
  enabled: boolean;
  /** Only the swipe is recognised. "double-tap" may be stored by older versions and then does nothing. */
  gestureType: 'swipe-down' | 'double-tap';
  fingersRequired: number;
  /** How far the fingers have to move down, in points; sideways they may move half as far. */
  sensitivity: number;
  hapticFeedback: boolean;
};

export const DEFAULT_QUICK_EXIT_CONFIG: QuickExitConfig = {
  enabled: false,
  gestureType: 'swipe-down',
  fingersRequired: 2,
  sensitivity: 100,
  hapticFeedback: true,
};

const clamp = (value: number, lowest: number, highest: number) => Math.min(Math.max(value, lowest), highest);

const configSchema = z
  .object({
    enabled: z.boolean().catch(DEFAULT_QUICK_EXIT_CONFIG.enabled),
    gestureType: z.enum(['swipe-down', 'double-tap']).catch(DEFAULT_QUICK_EXIT_CONFIG.gestureType),
    fingersRequired: z
      .number()
      .catch(DEFAULT_QUICK_EXIT_CONFIG.fingersRequired)
      .transform((count) => clamp(Math.floor(count), 1, 5)),
    sensitivity: z
      .number()
      .catch(DEFAULT_QUICK_EXIT_CONFIG.sensitivity)
      .transform((points) => clamp(points, 40, 300)),
    hapticFeedback: z.boolean().catch(DEFAULT_QUICK_EXIT_CONFIG.hapticFeedback),
  })
  .catch(DEFAULT_QUICK_EXIT_CONFIG);

export function normalizeConfig(value: unknown): QuickExitConfig {
  return configSchema.parse(value);
}

export class QuickExitManager {
  private static instance?: QuickExitManager;
  private config = DEFAULT_QUICK_EXIT_CONFIG;
  /** For this run of the app, and only until the settings are read or changed. */
  private isResting = false;
  private stopLooking = () => {};
  private lastTriggeredAt = Number.NEGATIVE_INFINITY;
  private readonly listeners = createListeners();
  private readonly panResponder = this.createPanResponder();

  static getInstance(): QuickExitManager {
    QuickExitManager.instance ??= new QuickExitManager();
    return QuickExitManager.instance;
  }

  private constructor() {
    void this.rehydrateFromStorage();
    touches.onFingersMoved(({ fingers, dx, dy }) => {
      if (fingers >= this.config.fingersRequired) this.follow(dx, dy);
    });
    DecoyPinManager.getInstance().onGone(() => {
      this.config = DEFAULT_QUICK_EXIT_CONFIG;
    });
  }

  /** Never fails: while the settings can't be read, those in force stay, and it goes on looking. */
  async rehydrateFromStorage(): Promise<void> {
    this.stopLooking();
    this.isResting = false;
    const before = this.config;
    const read = () => keyValueStore.get(QUICK_EXIT_CONFIG_KEY);
    const take = (text: string | null) => {
      // A choice that was made meanwhile is newer.
      if (before === this.config) this.config = parseStored(configSchema, text ?? '{}') ?? DEFAULT_QUICK_EXIT_CONFIG;
    };
    try {
      take(await readAgain(read));
    } catch {
      this.stopLooking();
      this.stopLooking = lookUntilRead(read, take);
    }
  }

  getConfig(): QuickExitConfig {
    return { ...this.config };
  }

  /** Takes effect at once. Rejects if it could not be saved for the next start. */
  async setEnabled(enabled: boolean): Promise<void> {
    await this.setConfig({ enabled, ...(enabled && { gestureType: 'swipe-down' }) });
  }

  /** Like `setEnabled`, for any of the settings. */
  async setConfig(changes: Partial<QuickExitConfig>): Promise<void> {
    this.config = normalizeConfig({ ...this.config, ...changes });
    if (changes.enabled !== undefined) this.isResting = false;
    await keyValueStore.set(QUICK_EXIT_CONFIG_KEY, JSON.stringify(this.config));
  }

  /** Ends what `disable` began. */
  enable(): void {
    this.isResting = false;
  }

  /** The gesture does nothing for now. Nothing is saved. */
  disable(): void {
    this.isResting = true;
  }

  /** What its switch says: a stored "double-tap" does nothing. */
  isQuickExitEnabled(): boolean {
    return this.config.enabled && this.config.gestureType === 'swipe-down';
  }

  getPanResponder() {
    return this.panResponder;
  }

  addListener(listener: () => void): () => void {
    return this.listeners.add(listener);
  }

  /** Does what the gesture does. */
  requestQuickExit(): void {
    if (this.mayTrigger()) this.trigger();
  }

  /** Vibrates like the gesture, for when a button opened the calculator. */
  testQuickExit(): void {
    if (areVibrationCuesEnabled()) void buzz('light');
  }

  private trigger(): void {
    // Doesn't use the time of day, because somebody may change it.
    const now = performance.now();
    if (now - this.lastTriggeredAt < TRIGGER_SPACING_MS) return;
    this.lastTriggeredAt = now;
    if (this.config.hapticFeedback && areVibrationCuesEnabled()) void buzz('medium');
    this.listeners.tell();
  }

  private follow(dx: number, dy: number): void {
    const { sensitivity } = this.config;
    if (this.isListening() && dy > sensitivity && Math.abs(dx) <= sensitivity / 2) this.trigger();
  }

  /**
   * Never while the calculator is in front: a vibration would give it away, and a second exit would delete typed
   * digits. Nor without a PIN: whoever feels the swipe must find the calculator.
   */
  private mayTrigger(): boolean {
    return DecoyPinManager.getInstance().lastPinStatus() !== 'none' && !isDecoyHeld();
  }

  private isListening(): boolean {
    return this.isQuickExitEnabled() && !this.isResting && this.mayTrigger();
  }

  private createPanResponder() {
    const claim = (_event: unknown, { numberActiveTouches }: { numberActiveTouches: number }) =>
      this.isListening() && numberActiveTouches >= this.config.fingersRequired;
    return PanResponder.create({
      // Taken as soon as the second finger touches: a list that has started scrolling would keep the touches to itself.
      onStartShouldSetPanResponderCapture: claim,
      onMoveShouldSetPanResponderCapture: claim,
      onPanResponderMove: (_event, { dx, dy }) => this.follow(dx, dy),
    });
  }
}

/** Leaving never waits for the vibration, and works without it. */
async function buzz(strength: 'light' | 'medium') {
  await haptics.impact(strength).catch(() => undefined);
}

export const quickExitUtils = {
  getCapabilities: () => ({
    buttonAvailable: true,
    gestureAvailable: true,
    appSwitcherMaskingAvailable: false,
    platform: 'android',
    summary: QUICK_EXIT_SUMMARY,
  }),
  supportsMultitouch: () => true,
  getRecommendedSettings: () => ({ gestureType: 'swipe-down', fingersRequired: 2, sensitivity: 100 }),
};
