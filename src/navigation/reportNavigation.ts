// Opens the report's screens from anywhere: inside their stack, on another tab, or above the tabs. While the
// calculator holds the screen nothing moves, so that a late timer can't uncover the app.
import { CommonActions, type NavigationAction, StackActions } from '@react-navigation/native';
import { isDecoyHeld } from '~/core/decoyHold';
import type { MainTabParamList, ReportStackParamList } from './routes';

type ReportRoute = keyof ReportStackParamList;
type StackState = { index: number; routes: { name: ReportRoute; params?: object }[] };

/** The part of any screen's navigation that is used here. */
export type NavigationHandle = {
  navigate(name: string, params?: object, options?: { pop?: boolean }): void;
  dispatch?(action: NavigationAction): void;
  getState?(): { routeNames?: readonly string[] } | undefined;
  getParent?(): NavigationHandle | undefined;
};

/** Params can be left out exactly where the route needs none. */
type RouteArguments<Name extends ReportRoute> = undefined extends ReportStackParamList[Name]
  ? [name: Name, params?: ReportStackParamList[Name]]
  : [name: Name, params: ReportStackParamList[Name]];

const WORKSPACE: StackState = { index: 0, routes: [{ name: 'ReportHome' }] };

/** Goes back to the screen if it is already in the stack. */
export function navigateToReportRoute<Name extends ReportRoute>(
  navigation: NavigationHandle,
  ...[screen, params]: RouteArguments<Name>
): void {
  if (isDecoyHeld()) return;
  if (ownsRoute(navigation, screen)) navigation.navigate(screen, params, { pop: true });
  else openReportTab(navigation, { screen, params });
}

/** Opens the screen once more even if it is already in the stack. */
export function pushReportRoute<Name extends ReportRoute>(
  navigation: NavigationHandle,
  ...[screen, params]: RouteArguments<Name>
): void {
  if (isDecoyHeld()) return;
  if (!ownsRoute(navigation, screen)) openReportTab(navigation, { screen, params });
  else if (navigation.dispatch) navigation.dispatch(StackActions.push(screen, params));
  else navigation.navigate(screen, params);
}

/** Afterwards the stack holds the hub and, above it, this screen. */
export function resetReportStackToRoute<Name extends ReportRoute>(
  navigation: NavigationHandle,
  ...[name, params]: RouteArguments<Name>
): void {
  if (isDecoyHeld()) return;
  const state: StackState = { index: 1, routes: [...WORKSPACE.routes, { name, params }] };
  if (!resetReportStack(navigation, state)) openReportTab(navigation, { state });
}

export function navigateToMainTab(navigation: NavigationHandle, tab: keyof MainTabParamList = 'Home'): void {
  if (isDecoyHeld()) return;
  const parent = navigation.getParent?.();
  if (parent && ownsRoute(parent, tab)) parent.navigate(tab);
  else navigation.navigate('MainTabs', { screen: tab }, { pop: true });
}

/** Afterwards the stack holds only the hub. Works from any screen inside the report. */
export function resetReportToWorkspace(navigation: NavigationHandle): void {
  if (isDecoyHeld()) return;
  const seen = new Set<NavigationHandle>();
  let handle: NavigationHandle | undefined = navigation;
  while (handle && !seen.has(handle)) {
    if (resetReportStack(handle, WORKSPACE)) return;
    seen.add(handle);
    handle = handle.getParent?.();
  }
}

/** After a finished report: resets the Report tab to its hub, and opens the list of cases. */
export function exitCompletedReportToCases(navigation: NavigationHandle): void {
  if (isDecoyHeld()) return;
  resetReportToWorkspace(navigation);
  navigation.navigate('Cases', undefined, { pop: true });
}

function resetReportStack(navigation: NavigationHandle, state: StackState): boolean {
  if (!navigation.dispatch || !ownsRoute(navigation, 'ReportHome')) return false;
  navigation.dispatch(CommonActions.reset(state));
  return true;
}

function openReportTab(navigation: NavigationHandle, params: object) {
  if (ownsRoute(navigation, 'Report')) navigation.navigate('Report', params);
  else navigation.navigate('MainTabs', { screen: 'Report', params }, { pop: true });
}

function ownsRoute(navigation: NavigationHandle, name: string): boolean {
  try {
    return navigation.getState?.()?.routeNames?.includes(name) === true;
  } catch {
    return false;
  }
}
