import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useRef } from 'react';

/** For a step that leads on once it is stored: whoever went back meanwhile isn't pulled forward. */
export function useWayOn() {
  const tries = useRef(0);
  const stay = useCallback(() => {
    tries.current += 1;
  }, []);
  useFocusEffect(useCallback(() => stay, [stay]));
  return {
    stay,
    /** Returns whether the person still waits to go on. */
    setOut() {
      stay();
      const own = tries.current;
      return () => own === tries.current;
    },
  };
}
