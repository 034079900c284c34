import type { Accelerometer } from '~/phone/contracts';
import { operationNow } from './controls';
import { pretended, subscribe, tell } from './pretended';

type Sample = { x: number; y: number; z: number };
const state = pretended('accelerometer', () => ({ listeners: new Set<(g: Sample) => void>() }));

export const accelerometer: Accelerometer = {
  listen: (everyMs, listener) =>
    operationNow('accelerometer.listen', [everyMs, listener], () => subscribe(state.listeners, listener)),
};

export const pretendAccelerometer = {
  move: (g: Sample) => tell(state.listeners, g),
  shake: () => pretendAccelerometer.move({ x: 2, y: 1, z: 1 }),
  isListenedTo: () => state.listeners.size > 0,
};
