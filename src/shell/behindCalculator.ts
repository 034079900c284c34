import type { NavigationAction, NavigationState, Router } from '@react-navigation/native';
import { isDecoyHeld } from '~/core/decoyHold';
import { isCalculatorInFront } from './navigationState';

/**
 * For the root's router. While the calculator hides the app, no screen opens over it, however late the answer that asks for
 * one. Whoever leaves the calculator has ended the hold before.
 */
export function behindCalculator<State extends NavigationState, Action extends NavigationAction>({
  getStateForAction,
}: Router<State, Action>): Pick<Router<State, Action>, 'getStateForAction'> {
  return {
    getStateForAction(state, action, options) {
      const next = getStateForAction(state, action, options);
      // The back button closes the app, as in any calculator.
      if (next === null || isCalculatorInFront(next)) return next;
      return isCalculatorInFront(state) && isDecoyHeld() ? state : next;
    },
  };
}
