// Keeps what the phone draws around the app in step with the app's theme.
import type { ThemePreference } from '~/core/storage/appearancePreferences';
import { appearance } from '~/phone/appearance';
import type { ThemeMode } from './visualStyles';

export type ColorScheme = 'light' | 'dark';

/** For a moment after it follows its own setting again, a phone may still report the old colour scheme. */
export const PHONE_SCHEME_SETTLE_MS = 250;

/** A phone that reports none counts as light. */
export function toResolvedColorScheme(scheme: unknown): ColorScheme {
  return scheme === 'dark' ? 'dark' : 'light';
}

export function nativeColorSchemeFor(theme: ThemePreference, mode: ThemeMode): ColorScheme | 'unspecified' {
  return theme === 'system' ? 'unspecified' : toResolvedColorScheme(mode);
}

/** The clock and icons of the status bar are dark on a light background and light on a dark one. */
export function systemBarContentStyleFor(scheme: ColorScheme): ColorScheme {
  return scheme === 'dark' ? 'light' : 'dark';
}

/** The phone's own scheme, not one that the app has set before. */
export function readPhoneColorScheme(): ColorScheme {
  appearance.setScheme('unspecified');
  return toResolvedColorScheme(appearance.scheme());
}

export function applySystemChrome(look: {
  theme: ThemePreference;
  mode: ThemeMode;
  colorScheme: ColorScheme;
  canvas: string;
}): void {
  // While the app follows the phone, `readPhoneColorScheme` has already reset the scheme.
  if (look.theme !== 'system') appearance.setScheme(nativeColorSchemeFor(look.theme, look.mode));
  appearance.setBars(look.canvas, systemBarContentStyleFor(look.colorScheme));
}
