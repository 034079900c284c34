import { Accelerometer as Sensor } from 'expo-sensors';
import type { Accelerometer } from './contracts';

const AT_ONCE = -(2 ** 31);
const LONGEST_SILENCE_MS = 1000;

/**
 * The library counts the time between two samples by the phone's clock. If that is set back, none comes until it is as late again:
 * so after a silence the next one may come at once.
 */
export const accelerometer: Accelerometer = {
  listen(everyMs, listener) {
    let isSilent = true;
    const endSilence = () => {
      if (isSilent) Sensor.setUpdateInterval(AT_ONCE);
      isSilent = true;
    };
    endSilence();
    const timer = setInterval(endSilence, LONGEST_SILENCE_MS);
    const subscription = Sensor.addListener(({ x, y, z }) => {
      if (isSilent) Sensor.setUpdateInterval(everyMs);
      isSilent = false;
      listener({ x, y, z });
    });
    return () => {
      clearInterval(timer);
      subscription.remove();
    };
  },
};
