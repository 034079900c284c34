import { Accelerometer as Sensor } from 'expo-sensors';
import type { Accelerometer } from './contracts';

export const accelerometer: Accelerometer = {
  listen(everyMs, listener) {
    Sensor.setUpdateInterval(everyMs);
    const subscription = Sensor.addListener(({ x, y, z }) => listener({ x, y, z }));
    return () => subscription.remove();
  },
};
