import { useEffect, useState, useSyncExternalStore } from 'react';
import { createListeners } from '~/core/createListeners';

/** The layers over the screen, the newest last. */
let layers: readonly object[] = [];
const listeners = createListeners();

function change(next: readonly object[]) {
  layers = next;
  listeners.tell();
}

/** For a layer over the screen: whether it is the uppermost now. */
export function useIsTopLayer(): boolean {
  const [layer] = useState(() => ({}));
  useEffect(() => {
    change([...layers, layer]);
    return () => change(layers.filter((other) => other !== layer));
  }, [layer]);
  return useSyncExternalStore(listeners.add, () => layers.at(-1) === layer);
}

export const isScreenOnTop = () => layers.length === 0;
/** For the screen itself. */
export const useIsScreenOnTop = () => useSyncExternalStore(listeners.add, isScreenOnTop);
