// How the app may look, and how a stored or handed-in choice is read.
export type ThemePreference = 'system' | 'light' | 'dark' | 'highContrast';
export type VisualStyle = 'warm' | 'classic';

/** Follow the phone. */
export const DEFAULT_THEME_PREFERENCE: ThemePreference = 'system';

export function normalizeThemePreference(
  value: unknown,
  fallback: ThemePreference = DEFAULT_THEME_PREFERENCE,
): ThemePreference {
  return value === 'system' || value === 'light' || value === 'dark' || value === 'highContrast' ? value : fallback;
}

export function normalizeVisualStyle(value: unknown): VisualStyle {
  return value === 'classic' ? 'classic' : 'warm';
}
