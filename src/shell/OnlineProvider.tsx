/*
 * Joins what useSending reports with the phone's connection state into one context value for the
 * tree below. The connection comes from two sources, a subscription to changes and a single query
 * at mount.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { OnlineStatusContext } from '~/core/onlineStatus';
import { type StartFollowing, useSending } from '~/features/cases/useSending';
import type { NetworkState } from '~/phone/contracts';
import { network } from '~/phone/network';

/**
 * The default hands no delay to useSending: start runs in the same call.
 */
const atOnce: StartFollowing = (start) => start();
type OnlineProviderProps = { startFollowing?: StartFollowing; children: ReactNode };

/** Tells every screen of the connection and of what waits to be sent. */
export function OnlineProvider({ startFollowing = atOnce, children }: OnlineProviderProps) {
  const isOnline = useConnection();
  const sending = useSending(startFollowing);
  return <OnlineStatusContext value={{ ...sending, isOnline }}>{children}</OnlineStatusContext>;
}

/** An unknown state counts as online. */
function useConnection(): boolean {
  const [isOnline, setIsOnline] = useState(true);
  useEffect(() => {
    let isAnswerWanted = true;
    const follow = ({ isConnected }: NetworkState) => {
      // After one answer the query is no longer wanted. A change that comes in first is newer, and
      // the late query result would overwrite it.
      isAnswerWanted = false;
      setIsOnline(isConnected ?? true);
    };
    const stop = network.onChange(follow);
    network.state().then(
      (state) => isAnswerWanted && follow(state),
      () => {},
    );
    return () => {
      // Keeps a query that is still running from setting state after unmount.
      isAnswerWanted = false;
      stop();
    };
  }, []);
  return isOnline;
}
