import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { DecoyPinManager } from '../features/safety/DecoyPinManager';

export const canUnlockCalculator = () => DecoyPinManager.getInstance().canUnlockCalculator();

/** Whether quick exit may be offered; asked again each time the screen comes back, since the PIN may have changed. */
export function useCanUnlockCalculator(): boolean {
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
  return canUnlock;
}
