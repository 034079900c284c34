import { getStringAsync, setStringAsync } from 'expo-clipboard';
import type { Clipboard } from './contracts';

export const clipboard: Clipboard = {
  read: () => getStringAsync(),
  async write(text) {
    await setStringAsync(text);
  },
};
