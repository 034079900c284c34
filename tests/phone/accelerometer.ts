/*
 * Feeds readings into the pretend sensor, so that a test can move or shake the phone.
 */
import { sensor } from './sensors';

export { accelerometer } from '../../src/phone/accelerometer';

export const pretendAccelerometer = {
  move: sensor.onChanged,
  shake: () => sensor.onChanged({ x: 2, y: 1, z: 1 }),
  isListenedTo: sensor.hasListeners,
};
