/*
 * Maps the app's colours onto a navigation theme and keeps one theme per colour set and scheme.
 */
import { DarkTheme, DefaultTheme, type Theme } from '@react-navigation/native';
import type { ThemeColorSet } from '~/ui/theme/tokens';

/**
 * Keyed by the identity of the colour object: an equal copy gets a new theme, and a set no longer
 * used elsewhere can be collected with its themes.
 */
const themes = new WeakMap<ThemeColorSet, Partial<Record<'light' | 'dark', Theme>>>();

/** The same colours give the same theme object, so that navigators don't draw anew. */
export function buildNavigationTheme(scheme: 'light' | 'dark', colors: ThemeColorSet): Theme {
  const made = themes.get(colors) ?? {};
  themes.set(colors, made);
  made[scheme] ??= {
    ...(scheme === 'dark' ? DarkTheme : DefaultTheme),
    dark: scheme === 'dark',
    colors: {
      primary: colors.primary,
      background: colors.background,
      card: colors.surface,
      text: colors.foreground,
      border: colors.border,
      notification: colors.destructive,
    },
  };
  return made[scheme];
}
