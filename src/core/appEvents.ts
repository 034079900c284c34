// Names of events that parts of the app send each other through React Native's `DeviceEventEmitter`.

/** Carries the new stealth settings. Without them, listeners read the settings again. */
export const APP_EVENT_STEALTH_SETTINGS_CHANGED = 'app:stealthSettingsChanged';
export const APP_EVENT_STEALTH_SECRET_TAP = 'app:stealthSecretTap';
export const APP_EVENT_ONBOARDING_STATE_RESTORED = 'app:onboardingStateRestored';
