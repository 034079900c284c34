/*
 * Connects a button for starting without an account to the guest entry and turns its outcome into
 * navigation or a toast. `startGuest` wraps the inner `start`, so that errors from the entry end
 * in a toast as well, and the busy flag is cleared afterwards in both cases.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { AUTH_ERROR_COPY } from '~/i18n/accountCopy';
import { GUEST_START_COPY as copy } from '~/i18n/onboardingCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { useToast } from '~/ui';
import { useAuth } from './AuthProvider';
import { getAuthErrorMessage } from './authErrors';
import { runGuestEntry } from './guestPrompts';

/** Starts without an account and shows the result. `startGuest` never rejects. */
export function useGuestStart(): { startGuest: () => Promise<void>; isGuestStarting: boolean } {
  const { signInAnonymously, startLocalGuestOnly, isConnecting } = useAuth();
  const navigation = useNavigation<NavigationProp<RootStackParamList>>();
  const toast = useToast();
  const [isGuestStarting, setGuestStarting] = useState(false);

  async function start() {
    // Bound because the method is handed on by itself and would otherwise lose its `this`.
    const ask = confirmCenter.request.bind(confirmCenter);
    const outcome = await runGuestEntry({ signInAnonymously, startLocalGuestOnly, ask });
    // An outcome that none of these three conditions names shows nothing.
    if (outcome === 'sign-in-instead') navigation.navigate('Auth', { action: 'sign-in' });
    if (outcome === 'owned-auth') {
      toast.show({ title: copy.sessionTitle, message: copy.onlineMessage, variant: 'success' });
    }
    if (outcome === 'local-guest') {
      toast.show({ title: copy.sessionTitle, message: copy.localMessage, variant: 'warning', endsWithScreen: true });
    }
  }

  async function startGuest() {
    setGuestStarting(true);
    await start().catch((error) => {
      // An overtaken act is known only by its text, the one `refuseOvertaken` throws, so
      // `getAuthErrorMessage` has to let that text through unchanged.
      const message = error instanceof Error ? getAuthErrorMessage(error) : copy.failedMessage;
      // Nothing failed: they are in as they wished last.
      if (message === AUTH_ERROR_COPY.overtaken) toast.show({ title: message, variant: 'info' });
      else toast.show({ title: copy.failedTitle, message, variant: 'error' });
    });
    setGuestStarting(false);
  }

  // Also busy while `useAuth` reports connecting, even if this hook did not start it.
  return { startGuest, isGuestStarting: isGuestStarting || isConnecting };
}
