import { isDecoyHeld } from '~/core/decoyHold';
import { useAuth } from '~/features/session/AuthProvider';
import { authClient } from '~/features/session/authClient';
import { connectLocalGuest, connectOutcomeToast } from '~/features/session/guestPrompts';
import { LOCAL_ONLY_CONNECTING } from '~/i18n/accountCopy';
import { type NavigationHandle, resetReportStackToRoute } from '~/navigation/reportNavigation';
import { useToast } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import type { Remedy } from './state/reportState';

/** Does what helps a report that was not sent. `sync` tries to send what waits. */
export function useRemedy(navigation: NavigationHandle) {
  const { connectWithoutAccount } = useAuth();
  const toasts = useToast();
  const [, connectOnce] = useBusy();

  /** What waits goes by itself once somebody is connected. */
  async function connect(sync: () => void) {
    // Another account would lead to none of their cases.
    if (await authClient.hasStoredSession().catch(() => true)) return sync();
    const connecting = toasts.show({ title: LOCAL_ONLY_CONNECTING, variant: 'info' });
    const toast = connectOutcomeToast(await connectLocalGuest(connectWithoutAccount));
    toasts.dismiss(connecting);
    if (toast && !isDecoyHeld()) toasts.show(toast);
  }

  return (remedy: Remedy | undefined, draftId: string, sync: () => void) => {
    if (remedy === 'review') resetReportStackToRoute(navigation, 'ConsentGate', { draftId, editCompleted: true });
    if (remedy === 'sign_in') navigation.navigate('Auth', { action: 'sign-in' });
    if (remedy === 'connect') void connectOnce(() => connect(sync));
    if (remedy === 'try_again') sync();
  };
}
