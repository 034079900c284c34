// Turns the person's two choices, display mode and look, into the colours every screen draws with.
import { createContext, type ReactNode, use, useEffect, useRef, useState } from 'react';
import type { MD3Theme } from 'react-native-paper';
import { ThemeProvider as MaterialThemeProvider } from 'react-native-paper/src/core/theming';
import {
  DEFAULT_THEME_PREFERENCE,
  normalizeVisualStyle,
  type ThemePreference,
  type VisualStyle,
} from '~/core/storage/appearancePreferences';
import { Storage } from '~/core/storage/settingsStore';
import { buildMaterialTheme, koraLuneMaterialThemes } from './materialTheme';
import { applySystemChrome, type ColorScheme, toResolvedColorScheme } from './systemChrome';
import { koraLuneTokens, semanticStates, type ThemeColorSet, themeColors } from './tokens';
import { usePhoneColorScheme } from './usePhoneColorScheme';
import { getVisualStyleColors, type ThemeMode } from './visualStyles';

/** Start-up waits no longer than this for the stored appearance. */
export const THEME_HYDRATION_BUDGET_MS = 600;

export type ThemeContextValue = {
  /** What the person chose. */
  theme: ThemePreference;
  /** The look that results from it on this phone. */
  mode: ThemeMode;
  colorScheme: ColorScheme;
  colors: ThemeColorSet;
  tokens: typeof koraLuneTokens;
  semanticStates: typeof semanticStates;
  /** For components of the Material kit. */
  materialTheme: MD3Theme;
  isHighContrast: boolean;
  /** True when the stored appearance was read, or took too long. */
  isThemeHydrated: boolean;
  visualStyle: VisualStyle;
  /** Both setters save first: if saving fails they reject and the look stays as it was. */
  setVisualStyle: (style: VisualStyle) => Promise<void>;
  setTheme: (theme: ThemePreference) => Promise<void>;
};

const ThemeContext = createContext<ThemeContextValue>({
  theme: DEFAULT_THEME_PREFERENCE,
  mode: 'light',
  colorScheme: 'light',
  colors: themeColors.light,
  tokens: koraLuneTokens,
  semanticStates,
  materialTheme: koraLuneMaterialThemes.light,
  isHighContrast: false,
  isThemeHydrated: false,
  visualStyle: 'warm',
  setVisualStyle: async () => {},
  setTheme: async () => {},
});

export const useTheme = () => use(ThemeContext);

export function SimpleThemeProvider({
  children,
  initialTheme = DEFAULT_THEME_PREFERENCE,
  initialVisualStyle = 'warm',
}: {
  children?: ReactNode;
  initialTheme?: ThemePreference;
  initialVisualStyle?: VisualStyle;
}) {
  const [theme, applyTheme] = useState(initialTheme);
  const [visualStyle, applyVisualStyle] = useState(initialVisualStyle);
  const [isThemeHydrated, setThemeHydrated] = useState(false);
  // A stored value that is read late must not undo what the person chose meanwhile.
  const chosen = useRef({ theme: false, visualStyle: false });

  useEffect(() => {
    let mounted = true;
    const budget = setTimeout(() => setThemeHydrated(true), THEME_HYDRATION_BUDGET_MS);
    const hydrate = async () => {
      const stored = await Storage.getAppearance().catch(() => null);
      clearTimeout(budget);
      if (!mounted) return;
      if (stored && !chosen.current.theme) applyTheme(stored.theme);
      if (stored && !chosen.current.visualStyle) applyVisualStyle(normalizeVisualStyle(stored.visualStyle));
      setThemeHydrated(true);
    };
    void hydrate();
    return () => {
      mounted = false;
      clearTimeout(budget);
    };
  }, []);

  const phoneScheme = usePhoneColorScheme(theme === 'system');
  const mode = theme === 'system' ? phoneScheme : theme;
  const colorScheme = toResolvedColorScheme(mode);
  const colors = getVisualStyleColors(visualStyle, mode);
  const { canvas } = colors;
  useEffect(() => applySystemChrome({ theme, mode, colorScheme, canvas }), [theme, mode, colorScheme, canvas]);

  const [setters] = useState(() => ({
    setTheme: async (next: ThemePreference) => {
      await Storage.saveAppearance({ theme: next, themeChosenByUser: true });
      chosen.current.theme = true;
      applyTheme(next);
    },
    setVisualStyle: async (next: VisualStyle) => {
      await Storage.saveAppearance({ visualStyle: next });
      chosen.current.visualStyle = true;
      applyVisualStyle(next);
    },
  }));
  const materialTheme = buildMaterialTheme(mode, visualStyle);
  const value: ThemeContextValue = {
    theme,
    mode,
    colorScheme,
    colors,
    tokens: koraLuneTokens,
    semanticStates,
    materialTheme,
    isHighContrast: mode === 'highContrast',
    isThemeHydrated,
    visualStyle,
    ...setters,
  };
  return (
    <ThemeContext value={value}>
      <MaterialThemeProvider theme={materialTheme}>{children}</MaterialThemeProvider>
    </ThemeContext>
  );
}
