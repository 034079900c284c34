import type { Accessibility } from '../../src/phone/contracts';
import { onReset, operation, operationNow } from './controls';

let reduceMotion = false;
let screenReader = false;
const listeners = new Set<(on: boolean) => void>();

onReset(() => {
  reduceMotion = false;
  screenReader = false;
  listeners.clear();
});

export const accessibility: Accessibility = {
  reduceMotion: () => operation('accessibility.reduceMotion', [], () => reduceMotion),
  onReduceMotionChange(listener) {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
  screenReader: () => operation('accessibility.screenReader', [], () => screenReader),
  announce: (text) => operationNow('accessibility.announce', [text], () => {}),
  focus: (element) => operationNow('accessibility.focus', [element], () => {}),
};

export const pretendAccessibility = {
  reduceMotion(on: boolean) {
    reduceMotion = on;
    for (const listener of [...listeners]) listener(on);
  },
  screenReader(on: boolean) {
    screenReader = on;
  },
};
