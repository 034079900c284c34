import { type ReactNode, useEffect, useState } from 'react';
import { NOTHING_TO_SEND, OnlineStatusContext } from '../core/onlineStatus';
import type { NetworkState } from '../phone/contracts';
import { network } from '../phone/network';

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
  return <OnlineStatusContext value={{ ...NOTHING_TO_SEND, isOnline }}>{children}</OnlineStatusContext>;
}
