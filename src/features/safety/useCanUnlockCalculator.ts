import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { DecoyPinManager } from './DecoyPinManager';

export const canUnlockCalculator = () => DecoyPinManager.getInstance().canUnlockCalculator();

/**
 * Whether quick exit may be offered; asked again each time the screen comes back, since the PIN may have changed. Whoever
 * finds out in between sets it.
 */
export function useCanUnlockCalculator(): [canUnlock: boolean, setCanUnlock: (canUnlock: boolean) => void] {
  const [canUnlock, setCanUnlock] = useState(false);
  useFocusEffect(
    useCallback(() => {
      let isCurrent = true;
      const answer = (value: boolean) => isCurrent && setCanUnlock(value);
      canUnlockCalculator().then(answer, () => answer(false));
      return () => {
        isCurrent = false;
      };
    }, []),
  );
  return [canUnlock, setCanUnlock];
}
