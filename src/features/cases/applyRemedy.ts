import { type NavigationHandle, resetReportStackToRoute } from '~/navigation/reportNavigation';
import type { Remedy } from './reportState';

/** Does what helps a report that was not sent. `sync` tries to send what waits. */
export function applyRemedy(
  remedy: Remedy | undefined,
  draftId: string,
  navigation: NavigationHandle,
  sync: () => void,
) {
  if (remedy === 'review') resetReportStackToRoute(navigation, 'ConsentGate', { draftId, editCompleted: true });
  if (remedy === 'sign_in') navigation.navigate('Auth', { action: 'sign-in' });
  if (remedy === 'try_again') sync();
}
