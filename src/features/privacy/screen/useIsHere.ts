import { useEffect, useRef } from 'react';
import { isDecoyHeld } from '~/core/decoyHold';

/** For use after an `await`: whether the person still looks at this screen. */
export function useIsHere(): () => boolean {
  const isMounted = useRef(false);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  return () => isMounted.current && !isDecoyHeld();
}
