import type { Speech } from '../../src/phone/contracts';
import { operation, operationNow } from './controls';
import { pretended } from './pretended';

const state = pretended('speech', () => ({ languages: ['en-US', 'sw-KE'] }));

export const speech: Speech = {
  speak: (text, options) => operationNow('speech.speak', [text, options], () => {}),
  languages: () => operation('speech.languages', [], () => state.languages),
};

export const pretendSpeech = {
  /** The phone has voices for these languages only. */
  voices(...languages: string[]) {
    state.languages = languages;
  },
};
