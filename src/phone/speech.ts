import { getAvailableVoicesAsync, speak } from 'expo-speech';
import type { Speech } from './contracts';

export const speech: Speech = {
  speak,
  async languages() {
    const voices = await getAvailableVoicesAsync();
    return [...new Set(voices.map((voice) => voice.language))];
  },
};
