// Nothing in the app uses this at present.
import { useCallback, useRef } from 'react';

/** Calls the function at once and drops every further call until the delay has passed. */
export function useThrottle<Args extends unknown[]>(callback: (...args: Args) => unknown, delay: number) {
  const isResting = useRef(false);
  return useCallback(
    (...args: Args): void => {
      if (isResting.current) return;
      isResting.current = true;
      setTimeout(() => {
        isResting.current = false;
      }, delay);
      callback(...args);
    },
    [callback, delay],
  );
}
