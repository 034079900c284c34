import { getAvailableVoicesAsync, speak, stop } from 'expo-speech';
import type { Speech } from './contracts';

export const speech: Speech = {
  speak: (text, options) => speak(text, options),
  // A phone without speech has nothing to end.
  stop: () => void stop().catch(() => {}),
  async languages() {
    const voices = await getAvailableVoicesAsync();
    return [...new Set(voices.map((voice) => voice.language))];
  },
};
