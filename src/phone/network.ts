import { addNetworkStateListener, getNetworkStateAsync } from 'expo-network';
import type { Network } from './contracts';

export const network: Network = {
  state: () => getNetworkStateAsync(),
  onChange(listener) {
    const subscription = addNetworkStateListener(listener);
    return () => subscription.remove();
  },
};
