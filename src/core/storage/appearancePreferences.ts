// How the app may look, and how a stored or handed-in choice is read.
export type ThemePreference = 'system' | 'light' | 'dark' | 'highContrast';
export type VisualStyle = 'warm' | 'classic';

export type AppearancePrefs = {
  theme: ThemePreference;
  visualStyle: VisualStyle;
  /** Only there when the person picked the theme. */
  themeChosenByUser?: boolean;
};

/** Means "follow the phone's setting". */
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

/** A stored "light" may be an older version's default, so it only counts when the person chose it. */
export function migrateStoredThemePreference(theme: unknown, themeChosenByUser: unknown): ThemePreference {
  const preference = normalizeThemePreference(theme);
  return preference === 'light' && themeChosenByUser !== true ? DEFAULT_THEME_PREFERENCE : preference;
}

/** The appearance that a stored record tells, with defaults for what it lacks. */
export function readAppearance(record: Readonly<Record<string, unknown>>): AppearancePrefs {
  return {
    theme: migrateStoredThemePreference(record.theme, record.themeChosenByUser),
    visualStyle: normalizeVisualStyle(record.visualStyle),
    ...(record.themeChosenByUser === true && { themeChosenByUser: true }),
  };
}
