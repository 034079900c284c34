/*
 * Puts behindCalculator into a real stack navigator and checks the route names after each action.
 * The order matters: an ordinary navigation first, then the reset to the calculator with its hold,
 * and last the release.
 */
import { createNavigationContainerRef, NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, render } from '@testing-library/react-native';
import { releaseDecoyHold } from '~/core/decoyHold';
import { resetToCalculatorDecoy } from '~/navigation/resetToCalculator';
import { behindCalculator } from './behindCalculator';

type Routes = { MainTabs: undefined; Settings: undefined; Calculator: undefined };
const Stack = createNativeStackNavigator<Routes>();
const Nothing = () => null;

test('no screen opens over the calculator until the hold has ended', async () => {
  const container = createNavigationContainerRef<Routes>();
  await render(
    <NavigationContainer ref={container}>
      <Stack.Navigator UNSTABLE_router={behindCalculator}>
        <Stack.Screen name="MainTabs" component={Nothing} />
        <Stack.Screen name="Settings" component={Nothing} />
        <Stack.Screen name="Calculator" component={Nothing} />
      </Stack.Navigator>
    </NavigationContainer>,
  );
  // A function, so that each expectation reads the current state.
  const names = () => container.getRootState()?.routes.map(({ name }) => name);
  await act(() => container.navigate('Settings'));
  expect(names()).toEqual(['MainTabs', 'Settings']);

  await act(() => void resetToCalculatorDecoy(container));
  await act(() => container.navigate('Settings'));
  // Replacing the whole state is refused just like opening a screen, because it passes through the
  // router as well.
  await act(() => container.resetRoot({ index: 0, routes: [{ name: 'MainTabs' }] }));
  expect(names()).toEqual(['Calculator']);
  // The calculator is the only route left, so there is nothing to go back to.
  expect(container.canGoBack()).toBe(false);

  // The same navigation that was refused above now goes through and lands on top of the
  // calculator.
  releaseDecoyHold();
  await act(() => container.navigate('Settings'));
  expect(names()).toEqual(['Calculator', 'Settings']);
});
