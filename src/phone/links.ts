import * as Linking from 'expo-linking';
import type { Links } from './contracts';

const listeners = new Set<(url: string) => void>();
/** The link that opened the app comes again whenever Android makes its window anew. */
let found: string | null = null;
let used: string | null = null;
/** Came while nobody listened: Android closes the app's window and opens another in the same run. */
let missed: string | null = null;

Linking.addEventListener('url', ({ url }) => {
  if (listeners.size === 0) missed = url;
  else Linking.clearInitialURL();
  for (const hear of [...listeners]) hear(url);
});

export const links: Links = {
  async initial() {
    if (missed !== null) return missed;
    // React Native's own `getInitialURL` doesn't know a link that opens the app after Android has ended it.
    found = Linking.getLinkingURL();
    return found === used ? null : found;
  },
  forgetInitial() {
    used = found ?? used;
    missed = null;
    Linking.clearInitialURL();
  },
  onOpened(listener) {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
  async open(url) {
    await Linking.openURL(url);
  },
  canOpen: Linking.canOpenURL,
  openAppSettings: Linking.openSettings,
};
