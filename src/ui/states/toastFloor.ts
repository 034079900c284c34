// Decides how high short notices are shown, so that they cover no buttons at the bottom of the current screen.

import { useSyncExternalStore } from 'react';
import { createListeners } from '~/core/createListeners';

let dock: { height: number } | null = null;
const listeners = createListeners();

function put(next: typeof dock) {
  dock = next;
  listeners.tell();
}

/** Valid until the returned function is called or another screen with buttons is in front. */
export function keepToastsAbove(height: number): () => void {
  const own = { height };
  put(own);
  return () => {
    if (dock === own) put(null);
  };
}

export const useToastFloor = () => useSyncExternalStore(listeners.add, () => dock?.height ?? 0);
