// Decides how high short notices are shown, so that they cover no buttons at the bottom of the current screen.
import { useSyncExternalStore } from 'react';

let dock: { height: number } | null = null;
const listeners = new Set<() => void>();

function put(next: typeof dock) {
  dock = next;
  for (const tell of listeners) tell();
}

function subscribe(listener: () => void) {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Valid until the returned function is called or another screen with buttons is in front. */
export function keepToastsAbove(height: number): () => void {
  const own = { height };
  put(own);
  return () => {
    if (dock === own) put(null);
  };
}

export const useToastFloor = () => useSyncExternalStore(subscribe, () => dock?.height ?? 0);
