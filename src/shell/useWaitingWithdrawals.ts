import { useEffect } from 'react';
import { useOnline } from '~/core/onlineStatus';
import { startAfterFirstScreen } from '~/core/startupTiming';
import { appState } from '~/phone/appState';

async function sendWithdrawals() {
  const {
    sendWaitingWithdrawals,
  }: typeof import('~/features/consents/partnerConsents') = require('~/features/consents/partnerConsents');
  await sendWaitingWithdrawals();
}

/**
 * A sharing that was stopped without a signal ends at the server as soon as it can be told: at the start, when the signal is
 * back, and whenever the person comes back to the app.
 */
export function useWaitingWithdrawals(userId: string | undefined): void {
  const { isOnline } = useOnline();
  useEffect(() => {
    if (!userId || !isOnline) return;
    return startAfterFirstScreen(() => {
      void sendWithdrawals();
      return appState.onChange((state) => {
        if (state === 'active') void sendWithdrawals();
      });
    });
  }, [userId, isOnline]);
}
