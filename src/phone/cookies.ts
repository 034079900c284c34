import { Networking } from 'react-native';
import type { Cookies } from './contracts';

export const cookies: Cookies = {
  // A phone without a WebView never answers.
  clear: () => Networking.clearCookies(() => {}),
};
