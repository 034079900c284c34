import { useEffect } from 'react';
import { useOnline } from '~/core/onlineStatus';
import { startAfterFirstScreen } from '~/core/startupTiming';
import { sendWaitingWithdrawals } from '~/features/consents/partnerConsents';
import { appState } from '~/phone/appState';

/** Nobody tells when a server is there again that gave no answer. */
const TRY_AGAIN_MS = 2 * 60_000;

/**
 * A sharing that was stopped without a signal ends at the server as soon as it can be told: at the start, when the signal is
 * back, whenever the person comes back to the app, and now and then while they are here.
 */
export function useWaitingWithdrawals(userId: string | undefined): void {
  const { isOnline } = useOnline();
  useEffect(() => {
    if (!userId || !isOnline) return;
    return startAfterFirstScreen(() => {
      void sendWaitingWithdrawals();
      const timer = setInterval(() => void sendWaitingWithdrawals(), TRY_AGAIN_MS);
      const stopListening = appState.onChange((state) => {
        if (state === 'active') void sendWaitingWithdrawals();
      });
      return () => {
        clearInterval(timer);
        stopListening();
      };
    });
  }, [userId, isOnline]);
}
