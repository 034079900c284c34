import type { Network, NetworkState } from './contracts';

/** A browser doesn't tell what kind of line it has. With Wi-Fi the preview can also download a model. */
const state = (): NetworkState => ({
  isConnected: navigator.onLine,
  isInternetReachable: navigator.onLine,
  type: navigator.onLine ? 'WIFI' : 'NONE',
});

export const network: Network = {
  state: async () => state(),
  onChange(listener) {
    const tell = () => listener(state());
    for (const event of ['online', 'offline']) addEventListener(event, tell);
    return () => {
      for (const event of ['online', 'offline']) removeEventListener(event, tell);
    };
  },
};
