import { CommonActions, type NavigationProp } from '@react-navigation/native';
import { isDecoyHeld } from '~/core/decoyHold';
import type { RootStackParamList } from '~/navigation/routes';

/**
 * The forms that waited for a link from a mail are done with: going back leads to signing in, or past it for whoever is in
 * already.
 */
export function closeWaitingForms(
  navigation: Pick<NavigationProp<RootStackParamList>, 'dispatch'>,
  isIn: boolean,
): void {
  if (isDecoyHeld()) return;
  navigation.dispatch(({ routes: before, ...state }) => {
    const routes = before
      .filter(({ name }) => name !== 'ForgotPassword' && (name !== 'Auth' || !isIn))
      // Under another key nothing of the old one stays.
      .map((route) =>
        route.name === 'Auth' ? { ...route, key: `${route.key}-again`, params: { action: 'sign-in' } } : route,
      );
    return CommonActions.reset({ ...state, routes, index: routes.length - 1 });
  });
}
