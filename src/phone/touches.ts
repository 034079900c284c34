/*
 * Passes on the finger movements that the native side sends as `fingersMoved` events, until the
 * returned function ends the subscription.
 */
import { DeviceEventEmitter } from 'react-native';
import type { FingerMove, Touches } from './contracts';

/** The Android side is written by plugins/everyWindow.ts. */
export const touches: Touches = {
  onFingersMoved(listener) {
    const subscription = DeviceEventEmitter.addListener('fingersMoved', (move: FingerMove) => listener(move));
    return () => subscription.remove();
  },
};
