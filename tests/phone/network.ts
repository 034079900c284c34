/*
 * Holds the current connection, online at first, and tells listeners when a test changes it.
 */
import type { Network, NetworkState } from '~/phone/contracts';
import { onReset, operation, operationNow } from './controls';

const ONLINE: NetworkState = { isConnected: true, isInternetReachable: true, type: 'WIFI' };
let current = ONLINE;
const listeners = new Set<(state: NetworkState) => void>();

/** The connection changes, and the app hears of it. */
export function setNetwork(state: NetworkState) {
  // Set before anyone is told, so a listener that asks for `state` gets the new one. The loop runs
  // over a copy, so listeners may come or go meanwhile.
  current = state;
  for (const listener of [...listeners]) listener(state);
}

export const network: Network = {
  state: () => operation('network.state', [], () => current),
  onChange: (listener) =>
    operationNow('network.onChange', [listener], () => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    }),
};

onReset(() => {
  current = ONLINE;
  listeners.clear();
});
