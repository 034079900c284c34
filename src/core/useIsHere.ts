import { useCallback, useEffect, useRef } from 'react';
import { isDecoyHeld } from './decoyHold';

/** For use after an `await`: whether the person still looks at the screen that began it. */
export function useIsHere(): () => boolean {
  const isMounted = useRef(false);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  return useCallback(() => isMounted.current && !isDecoyHeld(), []);
}
