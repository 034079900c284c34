/*
 * Mounts real root, tab and stack navigators, nested three deep, and checks where the report's
 * navigation functions lead. Each rendered screen leaves its handle in `screens`, `on` picks one
 * as the starting point, and `place` turns the resulting state into a string to compare. Moves run
 * inside `act`, so that a newly shown screen has left its handle before the next step asks for it.
 * The last test uses a hand-made handle instead.
 */
import { createBottomTabNavigator } from '@react-navigation/bottom-tabs';
import { createNavigationContainerRef, NavigationContainer, type PartialState } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, render } from '@testing-library/react-native';
import { holdForDecoy, releaseDecoyHold } from '~/core/decoyHold';
import {
  exitCompletedReportToCases,
  type NavigationHandle,
  navigateToMainTab,
  navigateToReportRoute,
  pushReportRoute,
  resetReportStackToRoute,
  resetReportToWorkspace,
} from './reportNavigation';
import type { MainTabParamList, ReportStackParamList, RootStackParamList } from './routes';

const Root = createNativeStackNavigator<RootStackParamList>();
const Tabs = createBottomTabNavigator<MainTabParamList>();
const Report = createNativeStackNavigator<ReportStackParamList>();

/** The handle of every screen that is mounted, by route name. */
const screens: Record<string, NavigationHandle> = {};
function Screen({ navigation, route }: { navigation: unknown; route: { name: string } }) {
  // A later render under the same name replaces the earlier handle, so with two `WhereWhen`
  // screens on the stack the one rendered last is used.
  screens[route.name] = navigation as NavigationHandle;
  return null;
}

const ReportStack = () => (
  <Report.Navigator initialRouteName="ReportHome">
    {(['ReportHome', 'WhatHappened', 'WhereWhen', 'ConsentGate', 'ReferralPicker'] as const).map((name) => (
      <Report.Screen key={name} name={name} component={Screen} />
    ))}
  </Report.Navigator>
);

const MainTabs = () => (
  <Tabs.Navigator>
    <Tabs.Screen name="Home" component={Screen} />
    <Tabs.Screen name="Report" component={ReportStack} />
  </Tabs.Navigator>
);

const container = createNavigationContainerRef<RootStackParamList>();

// Each test starts on the Home tab. The report's stack is not mounted until its tab is first
// opened, so a call from Home has to carry the target in the tab's params.
beforeEach(async () => {
  await render(
    <NavigationContainer ref={container}>
      <Root.Navigator>
        <Root.Screen name="MainTabs" component={MainTabs} />
        <Root.Screen name="Cases" component={Screen} />
        <Root.Screen name="CaseDetail" component={Screen} />
      </Root.Navigator>
    </NavigationContainer>,
  );
});
// The hold lives outside the rendered tree; left on, it would keep the next test from moving at
// all.
afterEach(releaseDecoyHold);

/** "MainTabs[Report[ReportHome WhereWhen]] Cases": what lies on each stack, and the tab in front. */
function place(state: PartialState<never> | undefined = container.getRootState() as never): string {
  if (!state) return '';
  // A partial state may lack its index, and then the last route is the one in front.
  const {
    routes,
    index = routes.length - 1,
    type,
  } = state as unknown as {
    routes: { name: string; state?: never }[];
    index?: number;
    type?: string;
  };
  // A tab state lists all its tabs, visited or not, so just the focused one is kept: with Report
  // at index 1, `slice(1, 2)` drops Home. A stack shows everything that lies on it.
  const shown = type === 'tab' ? routes.slice(index, index + 1) : routes;
  return shown.map(({ name, state: inner }) => (inner ? `${name}[${place(inner)}]` : name)).join(' ');
}

const on = (name: string): NavigationHandle => {
  const screen = screens[name];
  if (!screen) throw new Error(`${name} was never shown`);
  return screen;
};
const draft = { draftId: 'd1' };

test('from home, the report opens above its hub, and steps are pushed or gone back to', async () => {
  await act(() => resetReportStackToRoute(on('Home'), 'WhatHappened', draft));
  expect(place()).toBe('MainTabs[Report[ReportHome WhatHappened]]');
  expect(container.getCurrentRoute()?.params).toEqual(draft);
  await act(() => pushReportRoute(on('WhatHappened'), 'WhereWhen', draft));
  // Pushed from the same handle again, although `WhereWhen` is already on top, to show that a push
  // adds a second copy.
  await act(() => pushReportRoute(on('WhatHappened'), 'WhereWhen', draft));
  expect(place()).toBe('MainTabs[Report[ReportHome WhatHappened WhereWhen WhereWhen]]');
  await act(() => resetReportStackToRoute(on('WhereWhen'), 'ReferralPicker', draft));
  expect(place()).toBe('MainTabs[Report[ReportHome ReferralPicker]]');
  await act(() => navigateToReportRoute(on('ReferralPicker'), 'ConsentGate', draft));
  expect(container.getCurrentRoute()?.name).toBe('ConsentGate');
});

test('from above the tabs, the way leads back through them', async () => {
  await act(() => container.navigate('CaseDetail', { caseId: 'c1' }));
  // No navigator from here upwards has `ReportHome`, so the walk through the parents ends without
  // a reset and the case stays in front.
  await act(() => resetReportToWorkspace(on('CaseDetail')));
  expect(container.getCurrentRoute()?.name).toBe('CaseDetail');
  await act(() => resetReportStackToRoute(on('CaseDetail'), 'ConsentGate', draft));
  expect(place()).toBe('MainTabs[Report[ReportHome ConsentGate]]');

  await act(() => container.navigate('CaseDetail', { caseId: 'c1' }));
  await act(() => navigateToMainTab(on('CaseDetail')));
  // `place` names just the tab in front, so this says nothing about what the Report tab still
  // holds.
  expect(place()).toBe('MainTabs[Home]');
});

test.each([navigateToReportRoute, pushReportRoute])('a step opens from another tab and from the root', async (open) => {
  await act(() => open(on('Home'), 'WhereWhen', draft));
  expect(container.getCurrentRoute()).toMatchObject({ name: 'WhereWhen', params: draft });
  await act(() => container.navigate('CaseDetail', { caseId: 'c1' }));
  await act(() => open(on('CaseDetail'), 'ConsentGate', draft));
  expect(container.getCurrentRoute()).toMatchObject({ name: 'ConsentGate', params: draft });
  // `CaseDetail` was taken off on the way back to the existing tabs. Without `pop: true` a second
  // `MainTabs` would lie above it.
  expect(container.getRootState()?.routes).toHaveLength(1);
});

test('a finished report leaves its hub behind and the cases in front', async () => {
  await act(() => resetReportStackToRoute(on('Home'), 'ConsentGate', draft));
  await act(() => exitCompletedReportToCases(on('ConsentGate')));
  expect(place()).toBe('MainTabs[Report[ReportHome]] Cases');
  await act(() => container.goBack());
  // Going back has uncovered the hub, whose parent is the tab navigator, so this switches tabs
  // there without going through the root.
  await act(() => navigateToMainTab(on('ReportHome')));
  expect(place()).toBe('MainTabs[Home]');
});

test('nothing moves while the calculator holds the screen', async () => {
  holdForDecoy();
  const before = container.getRootState();
  // All six exported functions are tried in one go; each has its own check of the hold, so one
  // that lost it would show up as a changed state.
  await act(() => {
    navigateToReportRoute(on('Home'), 'WhatHappened');
    pushReportRoute(on('Home'), 'WhatHappened');
    resetReportStackToRoute(on('Home'), 'WhatHappened');
    navigateToMainTab(on('Home'), 'Report');
    resetReportToWorkspace(on('Home'));
    exitCompletedReportToCases(on('Home'));
  });
  expect(container.getRootState()).toEqual(before);
});

test('a handle that can’t tell where it is still leads through the tabs', () => {
  const navigate = jest.fn();
  const lost = {
    navigate,
    // `ownsRoute` catches this and answers false, both for the step and for the Report tab, which
    // leaves the route through `MainTabs`.
    getState: () => {
      throw new Error('unmounted');
    },
  };
  pushReportRoute(lost, 'WhereWhen', draft);
  const params = { screen: 'Report', params: { screen: 'WhereWhen', params: draft } };
  expect(navigate.mock.calls).toEqual([['MainTabs', params, { pop: true }]]);
});
