import type { Accelerometer } from '../../src/phone/contracts';
import { onReset, operationNow } from './controls';

type Sample = { x: number; y: number; z: number };
const listeners = new Set<(g: Sample) => void>();
onReset(() => listeners.clear());

export const accelerometer: Accelerometer = {
  listen: (everyMs, listener) =>
    operationNow('accelerometer.listen', [everyMs, listener], () => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    }),
};

export const pretendAccelerometer = {
  move(sample: Sample) {
    for (const listener of [...listeners]) listener(sample);
  },
  shake: () => pretendAccelerometer.move({ x: 2, y: 1, z: 1 }),
  isListenedTo: () => listeners.size > 0,
};
