// What the headers and banners show of the connection. It stands apart from the sending itself, which fills it.
import { createContext, useContext } from 'react';

export type OnlineStatus = {
  /** True until the network says otherwise. */
  isOnline: boolean;
  /** Reports waiting to be sent. */
  queueSize: number;
  syncStatus: 'idle' | 'syncing' | 'success' | 'error';
  /** Sends what waits, now; never fails. */
  syncNow(): Promise<void>;
};

export const OnlineStatusContext = createContext<OnlineStatus | null>(null);

export function useOnline(): OnlineStatus {
  const status = useContext(OnlineStatusContext);
  if (!status) throw new Error('useOnline must be used within OnlineProvider');
  return status;
}
