import { useEffect } from 'react';
import { useOnline } from '~/core/onlineStatus';
import { startAfterFirstScreen } from '~/core/startupTiming';
import { sendWaitingWithdrawals } from '~/features/consents/partnerConsents';
import { appState } from '~/phone/appState';

/**
 * A sharing that was stopped without a signal ends at the server as soon as it can be told: at the start, when the signal is
 * back, and whenever the person comes back to the app.
 */
export function useWaitingWithdrawals(userId: string | undefined): void {
  const { isOnline } = useOnline();
  useEffect(() => {
    if (!userId || !isOnline) return;
    return startAfterFirstScreen(() => {
      void sendWaitingWithdrawals();
      return appState.onChange((state) => {
        if (state === 'active') void sendWaitingWithdrawals();
      });
    });
  }, [userId, isOnline]);
}
