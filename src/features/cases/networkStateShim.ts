// A network state that always says "connected". Whether the server can be reached shows when it is called.
const CONNECTED = { isConnected: true };

export type ShimNetworkState = { isConnected: boolean; isInternetReachable?: boolean };

export const NetworkStateShim = {
  fetch: async (): Promise<ShimNetworkState> => CONNECTED,
  /** Calls the listener once, after the current work, unless it was removed before. */
  addEventListener(listener: (state: ShimNetworkState) => void): () => void {
    const timer = setTimeout(() => listener(CONNECTED), 0);
    return () => clearTimeout(timer);
  },
};
