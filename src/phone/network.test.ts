/*
 * Feeds six states to the listener that `network.onChange` registers, and expects only the three
 * that differ from the one before.
 */
import { network } from './network';

/**
 * Jest lifts `jest.mock` above the other code and lets its factory use outside variables only if
 * their names begin with `mock`.
 */
const mockListeners: ((state: object) => void)[] = [];
jest.mock('expo-network', () => ({
  addNetworkStateListener: (listener: (state: object) => void) => {
    mockListeners.push(listener);
    return { remove() {} };
  },
}));

test('a signal that only grows stronger or weaker is no change: reports would be sent again each time', () => {
  const told: unknown[] = [];
  network.onChange(({ isConnected }) => told.push(isConnected));
  for (const isConnected of [true, true, true, false, false, true]) {
    for (const tell of mockListeners) tell({ type: 'WIFI', isInternetReachable: isConnected, isConnected });
  }
  expect(told).toEqual([true, false, true]);
});
