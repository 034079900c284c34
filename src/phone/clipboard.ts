import { getStringAsync, setStringAsync } from 'expo-clipboard';
import type { Clipboard } from './contracts';

export const clipboard: Clipboard = {
  read: () => getStringAsync(),
  async write(text) {
    // Or Android shows the text over whatever comes next, also over the calculator.
    await setStringAsync(text, { android: { isSensitive: true } });
  },
};
