import { type ReactNode, useEffect, useState } from 'react';
import { type OnlineStatus, OnlineStatusContext } from '../core/onlineStatus';
import type { NetworkState } from '../phone/contracts';
import { network } from '../phone/network';

/** Nothing is sent by this build, so there is never anything waiting. */
const NOTHING_WAITS = { queueSize: 0, syncStatus: 'idle', syncNow: async () => {} } as const;

/** Follows the network; what can't be told counts as online. */
export function OnlineProvider({ children }: { children: ReactNode }) {
  const [isOnline, setIsOnline] = useState(true);
  useEffect(() => {
    let isAnswerWanted = true;
    const follow = ({ isConnected }: NetworkState) => {
      isAnswerWanted = false;
      setIsOnline(isConnected ?? true);
    };
    const stop = network.onChange(follow);
    network.state().then(
      (state) => isAnswerWanted && follow(state),
      () => {},
    );
    return () => {
      isAnswerWanted = false;
      stop();
    };
  }, []);
  const status: OnlineStatus = { isOnline, ...NOTHING_WAITS };
  return <OnlineStatusContext value={status}>{children}</OnlineStatusContext>;
}
