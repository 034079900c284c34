// The app's colours in the roles of Material Design 3.
import type { MD3Theme } from 'react-native-paper';
// Only the themes: the whole library would add half a megabyte of code and an icon font that nothing shows.
import { MD3DarkTheme, MD3LightTheme } from 'react-native-paper/src/styles/themes';
import type { VisualStyle } from '~/core/storage/appearancePreferences';
import { radii } from './tokens';
import { getVisualStyleColors, type ThemeMode } from './visualStyles';

/**
 * Lays the app's colours over one of the library's own themes, so a role that is not listed here
 * keeps the library's value. Without a second argument the style is 'warm'.
 */
export function buildMaterialTheme(mode: ThemeMode, visualStyle: VisualStyle = 'warm'): MD3Theme {
  const colors = getVisualStyleColors(visualStyle, mode);
  // Only 'dark' counts as dark. 'highContrast' therefore gets the light base theme, `dark: false`
  // and the lighter shadow colour.
  const isDark = mode === 'dark';
  const base = isDark ? MD3DarkTheme : MD3LightTheme;
  // Each spread has to stand before the app's entries, because the later key wins. `colors` and
  // `elevation` spread their base again since the outer spread does not merge nested objects:
  // without that, the roles not named here would be missing instead of inherited.
  return {
    ...base,
    dark: isDark,
    roundness: radii.md,
    colors: {
      ...base.colors,
      primary: colors.primary,
      onPrimary: colors.primaryForeground,
      primaryContainer: colors.primaryMuted,
      onPrimaryContainer: colors.primary,
      secondary: colors.evidence,
      onSecondary: colors.evidenceForeground,
      secondaryContainer: colors.evidenceMuted,
      onSecondaryContainer: colors.evidence,
      tertiary: colors.privacy,
      onTertiary: colors.privacyForeground,
      tertiaryContainer: colors.privacyMuted,
      onTertiaryContainer: colors.privacy,
      error: colors.destructive,
      onError: colors.destructiveForeground,
      errorContainer: colors.dangerMuted,
      onErrorContainer: colors.destructive,
      background: colors.background,
      onBackground: colors.foreground,
      surface: colors.surface,
      onSurface: colors.foreground,
      surfaceVariant: colors.surfaceAlt,
      onSurfaceVariant: colors.textSecondary,
      outline: colors.border,
      outlineVariant: colors.divider,
      shadow: isDark ? 'rgba(0,0,0,0.64)' : 'rgba(17,24,39,0.24)',
      scrim: colors.scrim,
      inverseSurface: colors.foreground,
      inverseOnSurface: colors.textInverse,
      inversePrimary: colors.primaryForeground,
      backdrop: colors.scrim,
      elevation: {
        ...base.colors.elevation,
        level0: 'transparent',
        level1: colors.surface,
        level2: colors.surfaceAlt,
        level3: colors.surfaceAlt,
        level4: colors.surfaceAlt,
        level5: colors.surfaceAlt,
      },
    },
  };
}

/**
 * Built once when the module loads, with no style given, so all three are 'warm'. Another style
 * needs its own call of buildMaterialTheme.
 */
export const koraLuneMaterialThemes = {
  light: buildMaterialTheme('light'),
  dark: buildMaterialTheme('dark'),
  highContrast: buildMaterialTheme('highContrast'),
};
