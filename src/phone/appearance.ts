/*
 * Reads and sets the colour scheme, colours the system bars and gives the window's size. Setting
 * never throws to the caller: `attempt` takes what is thrown at once, and the background colour,
 * which is set by a promise, has its own `catch`.
 */
import { NavigationBar } from 'expo-navigation-bar';
import { setStatusBarStyle } from 'expo-status-bar';
import { setBackgroundColorAsync } from 'expo-system-ui';
import { Appearance as NativeAppearance, useWindowDimensions } from 'react-native';
import type { Appearance } from './contracts';

/** It may fail: the app works without coloured system bars. */
function ignoreFailure() {}

function attempt(set: () => void) {
  try {
    set();
  } catch {
    ignoreFailure();
  }
}

export const appearance: Appearance = {
  scheme() {
    const scheme = NativeAppearance.getColorScheme();
    // Any other value becomes null, so callers have just three cases.
    return scheme === 'light' || scheme === 'dark' ? scheme : null;
  },
  onSchemeChange(listener) {
    const subscription = NativeAppearance.addChangeListener(() => listener());
    return () => subscription.remove();
  },
  setScheme: (scheme) => attempt(() => NativeAppearance.setColorScheme(scheme)),
  setBars(background, icons) {
    setBackgroundColorAsync(background).catch(ignoreFailure);
    // Each bar has its own attempt, so that a failure of one doesn't keep the other from being
    // set.
    attempt(() => setStatusBarStyle(icons));
    attempt(() => NavigationBar.setStyle(icons));
  },
  useWindow() {
    const { width, height, fontScale } = useWindowDimensions();
    return { width, height, fontScale };
  },
};
