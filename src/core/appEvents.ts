// What distant parts of the app tell each other through React Native's `DeviceEventEmitter`.

/** With the new stealth settings, or without anything when they have to be read again. */
export const APP_EVENT_STEALTH_SETTINGS_CHANGED = 'app:stealthSettingsChanged';
export const APP_EVENT_STEALTH_SECRET_TAP = 'app:stealthSecretTap';
export const APP_EVENT_ONBOARDING_STATE_RESTORED = 'app:onboardingStateRestored';
