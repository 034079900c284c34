import type { Speech } from '../../src/phone/contracts';
import { onReset, operation, operationNow } from './controls';

let languages = ['en-US', 'sw-KE'];
onReset(() => {
  languages = ['en-US', 'sw-KE'];
});

export const speech: Speech = {
  speak: (text, options) => operationNow('speech.speak', [text, options], () => {}),
  languages: () => operation('speech.languages', [], () => languages),
};

export const pretendSpeech = {
  /** The phone has voices for these languages only. */
  voices(...next: string[]) {
    languages = next;
  },
};
