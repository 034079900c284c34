// Quick exit: the calculator comes to the front, alone, and everything that could show above it is gone first.
import type { NavigationState, PartialState } from '@react-navigation/native';
import {
  createNavigationDecoyProbe,
  type DecoyNavigation,
  holdForDecoy,
  pickDecoyNavigation,
  watchNavigationState,
} from '~/core/decoyHold';
import { runQuickExitClear } from '~/core/quickExitClearers';
import type { RootStackParamList } from './routes';

export const QUICK_EXIT_RESET_STATE = { index: 0, routes: [{ name: 'Calculator' }] } satisfies PartialState<
  NavigationState<RootStackParamList>
>;

/** The app's navigation container, or the handle of a screen. */
type QuickExitNavigation = DecoyNavigation & {
  getParent?(): QuickExitNavigation | undefined;
  resetRoot?(state: typeof QUICK_EXIT_RESET_STATE): void;
  reset?(state: typeof QUICK_EXIT_RESET_STATE): void;
  dispatch?(action: ReturnType<typeof createQuickExitResetAction>): void;
};

export function createQuickExitResetAction() {
  return { type: 'RESET', payload: QUICK_EXIT_RESET_STATE } as const;
}

/** True when navigation was asked to show the calculator. */
export function resetToCalculatorDecoy(navigation: QuickExitNavigation | null | undefined): boolean {
  if (!navigation) return false;
  const target = rootOf(navigation);
  if (!target.resetRoot && !target.reset && !target.dispatch) return false;

  const watched = pickDecoyNavigation(target);
  holdForDecoy({
    probe: createNavigationDecoyProbe(watched, 'Calculator'),
    watch: watchNavigationState(watched),
  });
  runQuickExitClear();

  if (target.resetRoot) target.resetRoot(QUICK_EXIT_RESET_STATE);
  else if (target.reset) target.reset(QUICK_EXIT_RESET_STATE);
  else target.dispatch?.(createQuickExitResetAction());
  return true;
}

/** The calculator is a screen of the outermost navigator, which a screen's own handle can't reach. */
function rootOf(navigation: QuickExitNavigation): QuickExitNavigation {
  const parent = navigation.getParent?.();
  return parent ? rootOf(parent) : navigation;
}

/** Does nothing if the calculator could not be left again. */
export async function resetToCalculatorDecoyIfUnlockable(
  navigation: QuickExitNavigation | null | undefined,
  canUnlock: () => Promise<boolean>,
): Promise<boolean> {
  try {
    if (!(await canUnlock())) return false;
  } catch {
    return false;
  }
  return resetToCalculatorDecoy(navigation);
}
