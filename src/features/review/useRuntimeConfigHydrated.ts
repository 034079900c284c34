import { useEffect, useState, useSyncExternalStore } from 'react';
import { isRuntimeConfigUnanswered, subscribeToRuntimeConfig } from '~/core/config/runtimeConfig';
import { useOnline } from '~/core/onlineStatus';

export const RUNTIME_CONFIG_WAIT_MS = 8000;

/** False while the server may still say who takes reports: only with a signal, and only so long after that came. */
export function useRuntimeConfigHydrated(waitMs = RUNTIME_CONFIG_WAIT_MS): boolean {
  const { isOnline } = useOnline();
  const isUnanswered = useSyncExternalStore(subscribeToRuntimeConfig, isRuntimeConfigUnanswered);
  const [hasWaited, setWaited] = useState(false);
  useEffect(() => {
    if (!isOnline) return;
    const timer = setTimeout(() => setWaited(true), waitMs);
    return () => {
      clearTimeout(timer);
      setWaited(false);
    };
  }, [isOnline, waitMs]);
  return !isUnanswered || !isOnline || hasWaited;
}
