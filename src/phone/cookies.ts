import { Networking } from 'react-native';
import type { Cookies } from './contracts';

export const cookies: Cookies = {
  clear: () => new Promise((resolve) => Networking.clearCookies(() => resolve())),
};
