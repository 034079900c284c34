import { type NavigationProp, useFocusEffect, useNavigation } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { resetToCalculatorDecoyIfUnlockable } from '~/navigation/resetToCalculator';
import type { RootStackParamList } from '~/navigation/routes';
import { QuickExitManager } from './QuickExitManager';

/** For a person who leaves now. */
export const canUnlockCalculator = () => DecoyPinManager.getInstance().canUnlockCalculator();
/** For the settings, where the answer has to be certain. */
export const isCalculatorReady = async () => (await DecoyPinManager.getInstance().readPinStatus()) === 'usable';

/**
 * Whether quick exit is offered: unless nobody could come back. While the PIN can't be read it stays, since each use asks
 * again, and a button that vanishes is no way out. Asked anew each time the screen comes back, or by whoever has a reason.
 */
export function useCanUnlockCalculator(): [isOffered: boolean, askAgain: () => Promise<void>] {
  const [isOffered, setOffered] = useState(isProbablyOffered);
  const askAgain = useCallback(async () => {
    setOffered((await DecoyPinManager.getInstance().readPinStatus()) !== 'none');
  }, []);
  useFocusEffect(useCallback(() => void askAgain(), [askAgain]));
  return [isOffered, askAgain];
}

/** What is known before the keystore answers. Nobody has the gesture without a PIN. */
function isProbablyOffered(): boolean {
  const status = DecoyPinManager.getInstance().lastPinStatus();
  return status ? status !== 'none' : QuickExitManager.getInstance().getConfig().enabled;
}

export function useQuickExit() {
  const navigation = useNavigation<NavigationProp<RootStackParamList>>();
  const [quickExitAvailable, askAgain] = useCanUnlockCalculator();
  return {
    quickExitAvailable,
    async quickExit() {
      if (!(await resetToCalculatorDecoyIfUnlockable(navigation, canUnlockCalculator))) await askAgain();
    },
  };
}
