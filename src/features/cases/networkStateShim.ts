// A network state for callers that only need one to go on: it always says connected, and whether the server answers
// shows when it is asked.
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
