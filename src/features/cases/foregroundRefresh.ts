// Refreshes data from the server while somebody looks at it.
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffectEvent, useRef } from 'react';
import { appState } from '~/phone/appState';

const REFRESH_MS = 30_000;

export type ForegroundRefresh<Result> = {
  active(): boolean;
  fetch(): Promise<Result>;
  apply(result: Result): void;
  unavailable(): void;
  intervalMs?: number;
};

/** The first refresh starts after one interval. A result that comes too late is ignored. */
export function startForegroundCaseRefresh<Result>({
  active,
  fetch,
  apply,
  unavailable,
  intervalMs = REFRESH_MS,
}: ForegroundRefresh<Result>): { refresh(): Promise<void>; stop(): void } {
  let isStopped = false;
  let isRunning = false;
  const isWanted = () => !isStopped && active();

  async function refresh() {
    if (isRunning || !isWanted()) return;
    isRunning = true;
    try {
      const result = await fetch();
      if (isWanted()) apply(result);
    } catch {
      if (isWanted()) unavailable();
    } finally {
      isRunning = false;
    }
  }

  const timer = setInterval(refresh, intervalMs);
  return {
    refresh,
    stop() {
      isStopped = true;
      clearInterval(timer);
    },
  };
}

/**
 * While the screen has the focus, each time the app comes back to the front, and as soon as there is a network again. `key`
 * names what is refreshed; without one there is nothing to ask, or nobody who answers.
 */
export function useForegroundRefresh<Result>(
  key: string | null,
  options: Omit<ForegroundRefresh<Result>, 'intervalMs'>,
) {
  'use no memo';
  const hasWaited = useRef(false);
  const active = useEffectEvent(() => appState.current() === 'active' && options.active());
  const fetch = useEffectEvent(options.fetch);
  const apply = useEffectEvent(options.apply);
  const unavailable = useEffectEvent(options.unavailable);
  useFocusEffect(
    useCallback(() => {
      if (key === null) {
        hasWaited.current = true;
        return;
      }
      const { refresh, stop } = startForegroundCaseRefresh<Result>({
        active: () => active(),
        fetch: () => fetch(),
        apply: (result) => apply(result),
        unavailable: () => unavailable(),
      });
      if (hasWaited.current) void refresh();
      hasWaited.current = false;
      const stopListening = appState.onChange((state) => {
        if (state === 'active') void refresh();
      });
      return () => {
        stopListening();
        stop();
      };
    }, [key]),
  );
}
