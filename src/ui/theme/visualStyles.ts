// The two looks: "warm" uses the colours of tokens.ts, "classic" replaces some with lilac ones.
import type { VisualStyle } from '~/core/storage/appearancePreferences';
import { type ThemeColorSet, themeColors } from './tokens';

/**
 * Picks the colour set for a visual style and a theme mode. The modes are the keys of themeColors,
 * so a palette added there widens this type too. Each classic set is a copy of the matching warm
 * one with some colours replaced, built once when the module loads; getVisualStyleColors hands out
 * these shared objects and never builds a new one.
 */
export type ThemeMode = keyof typeof themeColors;

/**
 * The second spread wins over the first, so a colour it doesn't name, such as success, keeps its
 * value from themeColors.light.
 */
const classicLight: ThemeColorSet = {
  ...themeColors.light,
  ...{
    canvas: '#FCFAFF',
    background: '#FCFAFF',
    surface: '#F6EEFC',
    surfaceAlt: '#F5F1FC',
    parchment: '#FAF3E5',
    foreground: '#22251F',
    textPrimary: '#22251F',
    textSecondary: '#55554D',
    textTertiary: '#706D64',
    border: '#D9D6CE',
    divider: '#D9D6CE',
    input: '#8A857A',
    ring: '#7045A0',
    focusRing: '#7045A0',
    card: '#F6EEFC',
    cardForeground: '#22251F',
    popover: '#F6EEFC',
    popoverForeground: '#22251F',
    chipBorder: '#8A857A',
    chipSelectedBorder: '#7045A0',
    chipDisabledBorder: '#BBB8AE',
    chipDisabledBackground: '#F5F1FC',
    primary: '#7045A0',
    primaryMuted: '#F0E8FC',
    primaryDisabled: '#A58FB2',
    primaryGradientStart: '#7045A0',
    primaryGradientEnd: '#7045A0',
    secondary: '#F5F1FC',
    secondaryForeground: '#2E302A',
    muted: '#F5F1FC',
    mutedForeground: '#706D64',
    accent: '#F0E8FC',
    accentForeground: '#7045A0',
    privacy: '#714268',
    privacyMuted: '#F3E7F0',
  },
};

/**
 * Replaces primaryForeground, privacyForeground and textInverse as well, which the light set
 * leaves alone: primary is pale here (#CBB5DE), so what is drawn on it has to be dark (#2C1834).
 */
const classicDark: ThemeColorSet = {
  ...themeColors.dark,
  ...{
    canvas: '#121713',
    background: '#121713',
    surface: '#1B241F',
    surfaceAlt: '#25312A',
    parchment: '#3B3528',
    foreground: '#F4F7F5',
    textPrimary: '#F4F7F5',
    textSecondary: '#CBD5CE',
    textTertiary: '#A9B8AE',
    textInverse: '#12150F',
    border: '#536159',
    divider: '#3A493F',
    input: '#83958E',
    ring: '#CBB5DE',
    focusRing: '#CBB5DE',
    card: '#1B241F',
    cardForeground: '#F4F7F5',
    popover: '#1B241F',
    popoverForeground: '#F4F7F5',
    chipBorder: '#83958E',
    chipSelectedBorder: '#CBB5DE',
    chipDisabledBorder: '#3A493F',
    chipDisabledBackground: '#25312A',
    primary: '#CBB5DE',
    primaryForeground: '#2C1834',
    primaryMuted: '#35243F',
    primaryDisabled: '#776581',
    primaryGradientStart: '#CBB5DE',
    primaryGradientEnd: '#CBB5DE',
    secondary: '#25312A',
    secondaryForeground: '#F4F7F5',
    muted: '#25312A',
    mutedForeground: '#CBD5CE',
    accent: '#35243F',
    accentForeground: '#CBB5DE',
    privacy: '#DEB6D3',
    privacyForeground: '#2B1727',
    privacyMuted: '#3D2638',
  },
};

/** High contrast is the same in both looks. */
export function getVisualStyleColors(style: VisualStyle, mode: ThemeMode): ThemeColorSet {
  // Must come before the test for dark: classic with highContrast would otherwise fall through to
  // classicLight.
  if (mode === 'highContrast' || style === 'warm') return themeColors[mode];
  // Whatever isn't dark gets the light set, so a further mode in themeColors would need a case of
  // its own.
  return mode === 'dark' ? classicDark : classicLight;
}
