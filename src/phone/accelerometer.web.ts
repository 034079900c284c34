/*
 * Gives samples only when `previewPhone.shake` is called: one reading of about 2.4 g to each
 * current listener, whatever interval was asked for.
 */
import type { Accelerometer } from './contracts';
import { previewPhone } from './preview/previewPhone';

const listeners = new Set<Parameters<Accelerometer['listen']>[1]>();

previewPhone.shake = () => {
  for (const listener of [...listeners]) listener({ x: 2, y: 1, z: 1 });
};

export const accelerometer: Accelerometer = {
  listen(_everyMs, listener) {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
};
