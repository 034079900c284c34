import * as Linking from 'expo-linking';
import type { Links } from './contracts';

let initialForgotten = false;

export const links: Links = {
  async initial() {
    const url = initialForgotten ? null : await Linking.getInitialURL();
    return initialForgotten ? null : url;
  },
  // Android repeats the link for the life of the process, so the module itself remembers that it was used.
  forgetInitial() {
    initialForgotten = true;
  },
  onOpened(listener) {
    const subscription = Linking.addEventListener('url', ({ url }) => listener(url));
    return () => subscription.remove();
  },
  async open(url) {
    await Linking.openURL(url);
  },
  canOpen: Linking.canOpenURL,
  openAppSettings: Linking.openSettings,
};
