import * as Linking from 'expo-linking';
import type { Links } from './contracts';

const listeners = new Set<(url: string) => void>();
/** Android repeats the link that opened the app for as long as its window lives. */
let found: string | null = null;
let used: string | null = null;
let timesForgotten = 0;
/** Came while nobody listened: Android closes the app's window and opens another in the same run. */
let missed: string | null = null;

Linking.addEventListener('url', ({ url }) => {
  if (listeners.size === 0) missed = url;
  for (const hear of [...listeners]) hear(url);
});

export const links: Links = {
  async initial() {
    if (missed !== null) return missed;
    const before = timesForgotten;
    found = await Linking.getInitialURL();
    if (timesForgotten !== before) used = found;
    return found === used ? null : found;
  },
  forgetInitial() {
    timesForgotten += 1;
    used = found;
    missed = null;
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
