import { addNetworkStateListener, getNetworkStateAsync } from 'expo-network';
import type { Network } from './contracts';

export const network: Network = {
  state: () => getNetworkStateAsync(),
  onChange(listener) {
    let last: string;
    const subscription = addNetworkStateListener((state) => {
      // Android also reports each change in the strength of the signal, every few seconds.
      const now = JSON.stringify(state);
      if (now !== last) listener(state);
      last = now;
    });
    return () => subscription.remove();
  },
};
