/*
 * Checks quick exit on a mounted navigator first, then on plain objects posing as handles.
 * `openApp` gives the mounted tests a stack with Settings in front, and the results are read from
 * the container's state and from `isDecoyHeld`. The hold is shared by all tests, so it is released
 * after each one.
 */
import { createNavigationContainerRef, NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, render } from '@testing-library/react-native';
import { isDecoyHeld, releaseDecoyHold } from '~/core/decoyHold';
import { registerQuickExitClearer } from '~/core/quickExitClearers';
import { resetToCalculatorDecoy, resetToCalculatorDecoyIfUnlockable } from './resetToCalculator';

afterEach(releaseDecoyHold);

const Stack = createNativeStackNavigator<{ MainTabs: undefined; Settings: undefined; Calculator: undefined }>();
const Nothing = () => null;

async function openApp() {
  const container = createNavigationContainerRef<{ MainTabs: undefined; Settings: undefined; Calculator: undefined }>();
  await render(
    <NavigationContainer ref={container}>
      <Stack.Navigator>
        <Stack.Screen name="MainTabs" component={Nothing} />
        <Stack.Screen name="Settings" component={Nothing} />
        <Stack.Screen name="Calculator" component={Nothing} />
      </Stack.Navigator>
    </NavigationContainer>,
  );
  // Two routes now lie on the stack, so a reset has something to remove, and an unchanged app can
  // be told from a freshly opened one.
  await act(() => container.navigate('Settings'));
  return container;
}

test('quick exit leaves the calculator alone, and holds until it is left', async () => {
  const container = await openApp();
  await act(async () => {
    expect(await resetToCalculatorDecoyIfUnlockable(container, async () => true)).toBe(true);
  });
  expect(container.getRootState()?.routes.map(({ name }) => name)).toEqual(['Calculator']);
  expect(isDecoyHeld()).toBe(true);
  // Nobody releases the hold by hand here: it ends because the navigation state no longer shows
  // the calculator.
  await act(() => container.resetRoot({ index: 0, routes: [{ name: 'MainTabs' }] }));
  expect(isDecoyHeld()).toBe(false);
});

test.each([
  ['no', async () => false],
  [
    'a failure',
    async () => {
      // A rejected check counts as a no, so the caller gets false and not the error.
      throw new Error('keystore busy');
    },
  ],
])('%s from the unlock check changes nothing', async (_, canUnlock) => {
  const container = await openApp();
  expect(await resetToCalculatorDecoyIfUnlockable(container, canUnlock)).toBe(false);
  expect(container.getCurrentRoute()?.name).toBe('Settings');
  expect(isDecoyHeld()).toBe(false);
});

test('the hold is on before anything is cleared, and a failing clearer stops neither the next nor the reset', () => {
  const order: string[] = [];
  const stops = [
    registerQuickExitClearer(() => {
      order.push(`first, held ${isDecoyHeld()}`);
      throw new Error('x');
    }),
    registerQuickExitClearer(() => order.push('second')),
  ];
  const root = { dispatch: ({ type }: { type: string }) => order.push(type) };
  // Both inner handles could reset too, but the climb through `getParent` goes on to the root, so
  // neither "tabs" nor "report" may turn up in the order.
  const tabs = { getParent: () => root, reset: () => order.push('tabs') };
  expect(resetToCalculatorDecoy({ getParent: () => tabs, reset: () => order.push('report') })).toBe(true);
  expect(order).toEqual(['first, held true', 'second', 'RESET']);
  // Takes the clearers out again, so that they don't run in a later quick exit.
  for (const stop of stops) stop();
});

test('a handle that can reset nothing holds nothing', () => {
  // The array is evaluated from left to right, so the hold is read after both calls.
  expect([resetToCalculatorDecoy({}), resetToCalculatorDecoy(undefined), isDecoyHeld()]).toEqual([false, false, false]);
});
