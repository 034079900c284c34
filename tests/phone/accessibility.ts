/*
 * Plays the phone's accessibility settings: the app reads and watches them through one object, a
 * test changes them through the other, and both work on the same state. Announcing and focusing
 * have no effect of their own here; they only go through `operationNow` with their arguments.
 */
import type { Accessibility } from '~/phone/contracts';
import { operation, operationNow } from './controls';
import { pretended, subscribe, tell } from './pretended';

const state = pretended('accessibility', () => ({
  reduceMotion: false,
  screenReader: false,
  listeners: new Set<(on: boolean) => void>(),
}));

export const accessibility: Accessibility = {
  reduceMotion: () => operation('accessibility.reduceMotion', [], () => state.reduceMotion),
  onReduceMotionChange: (listener) => subscribe(state.listeners, listener),
  screenReader: () => operation('accessibility.screenReader', [], () => state.screenReader),
  announce: (text) => operationNow('accessibility.announce', [text], () => {}),
  focus: (element) => operationNow('accessibility.focus', [element], () => {}),
};

export const pretendAccessibility = {
  reduceMotion(on: boolean) {
    // Stored before anyone is told, so a listener that reads the setting again gets the new value.
    state.reduceMotion = on;
    tell(state.listeners, on);
  },
  screenReader(on: boolean) {
    // No listener hears of this; it shows at the next read.
    state.screenReader = on;
  },
};
