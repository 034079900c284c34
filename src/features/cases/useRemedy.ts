import { useRef } from 'react';
import { useAuth } from '~/features/session/AuthProvider';
import { authClient } from '~/features/session/authClient';
import { connectLocalGuest, connectOutcomeToast } from '~/features/session/guestPrompts';
import { LOCAL_ONLY_CONNECTING } from '~/i18n/accountCopy';
import { CASES_TRACKER_COPY as COPY } from '~/i18n/casesCopy';
import { type NavigationHandle, resetReportStackToRoute } from '~/navigation/reportNavigation';
import { useToast } from '~/ui';
import { useBusy } from '~/ui/actions/useBusy';
import { offlineSyncManager } from './offlineSyncManager';
import type { Remedy } from './state/reportState';
import { isSubmitOf } from './syncQueueItem';

/** Tries to send what waits. If it gives `false`, something is left. */
type Sync = () => Promise<unknown> | undefined;

/** Does what helps a report that was not sent. */
export function useRemedy(navigation: NavigationHandle) {
  const { connectWithoutAccount } = useAuth();
  const toasts = useToast();
  const [, connectOnce] = useBusy();
  const failure = useRef('');

  async function trySending(draftId: string, sync: Sync) {
    toasts.dismiss(failure.current);
    const isAnyLeft = (await sync()) === false;
    const { items = [], isPhoneFull } = offlineSyncManager.getSendingView() ?? {};
    // What is left may be another report. A phone that is too full can't even note that one waits.
    const isLeft = isAnyLeft && (isPhoneFull || items.some((item) => isSubmitOf(item, draftId)));
    if (isLeft) failure.current = toasts.show({ ...COPY.syncFailed, variant: 'error' });
  }

  /** What waits goes by itself once somebody is connected. */
  async function connect(draftId: string, sync: Sync) {
    // Another account would lead to none of their cases.
    if (await authClient.hasStoredSession().catch(() => true)) return void trySending(draftId, sync);
    const connecting = toasts.show({ title: LOCAL_ONLY_CONNECTING, variant: 'info' });
    const toast = connectOutcomeToast(await connectLocalGuest(connectWithoutAccount));
    toasts.dismiss(connecting);
    if (toast) toasts.show(toast);
  }

  return (remedy: Remedy | undefined, draftId: string, sync: Sync) => {
    if (remedy === 'review') resetReportStackToRoute(navigation, 'ConsentGate', { draftId, editCompleted: true });
    if (remedy === 'sign_in') navigation.navigate('Auth', { action: 'sign-in' });
    if (remedy === 'connect') void connectOnce(() => connect(draftId, sync));
    if (remedy === 'try_again') void trySending(draftId, sync);
  };
}
