/*
 * Bounds the wait for the server's configuration: its arrival or a timer, whichever comes first,
 * turns the flag to true, and nothing turns it back.
 */
import { useEffect, useState } from 'react';
import { isRuntimeConfigHydrated, subscribeToRuntimeConfigHydrated } from '~/core/config/runtimeConfig';

export const RUNTIME_CONFIG_WAIT_MS = 8000;

/** True once the server's configuration has arrived or has taken too long. */
export function useRuntimeConfigHydrated(waitMs = RUNTIME_CONFIG_WAIT_MS): boolean {
  const [isSettled, setSettled] = useState(isRuntimeConfigHydrated);
  useEffect(() => {
    if (isSettled) return;
    const settle = () => setSettled(true);
    const stop = subscribeToRuntimeConfigHydrated(settle);
    const timer = setTimeout(settle, waitMs);
    // Configuration may arrive between the first render and the subscription; without this second
    // look the hook would sit out the timer.
    if (isRuntimeConfigHydrated()) settle();
    return () => {
      stop();
      clearTimeout(timer);
    };
  }, [isSettled, waitMs]);
  return isSettled;
}
