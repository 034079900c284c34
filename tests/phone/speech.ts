import type { Speech } from '~/phone/contracts';
import { operation, operationNow } from './controls';
import { pretended } from './pretended';

const state = pretended('speech', () => ({ languages: ['en-US', 'sw-KE'], saying: null as string | null }));

export const speech: Speech = {
  speak: (text, options) =>
    operationNow('speech.speak', [text, options], () => {
      state.saying = text;
    }),
  stop: () =>
    operationNow('speech.stop', [], () => {
      state.saying = null;
    }),
  languages: () => operation('speech.languages', [], () => state.languages),
};

export const pretendSpeech = {
  /** What the phone is saying: it takes its time. */
  saying: () => state.saying,
  /** The phone has voices for these languages only. */
  voices(...languages: string[]) {
    state.languages = languages;
  },
};
