// How high notices stand, so that none covers the buttons at the foot of the screen in front.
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

/** Lasts until the returned function is called, or the next screen comes to the front with buttons of its own. */
export function keepToastsAbove(height: number): () => void {
  const own = { height };
  put(own);
  return () => {
    if (dock === own) put(null);
  };
}

export const useToastFloor = () => useSyncExternalStore(subscribe, () => dock?.height ?? 0);
