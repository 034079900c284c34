// What src/phone/accelerometer.ts gets in place of the library. It lets samples pass by the wall clock, as that does on
// Android, and keeps the time of the last one also when nobody listens.
import { pretended, subscribe, tell } from './pretended';

type Sample = { x: number; y: number; z: number };
const state = pretended('sensors', () => ({
  listeners: new Set<(g: Sample) => void>(),
  updateInterval: 100,
  lastUpdate: 0,
}));

export const Accelerometer = {
  setUpdateInterval(ms: number) {
    state.updateInterval = ms;
  },
  addListener: (listener: (g: Sample) => void) => ({ remove: subscribe(state.listeners, listener) }),
};

export const sensor = {
  hasListeners: () => state.listeners.size > 0,
  onChanged(g: Sample) {
    const now = Date.now();
    if (!sensor.hasListeners() || now - state.lastUpdate <= state.updateInterval) return;
    tell(state.listeners, g);
    state.lastUpdate = now;
  },
};
