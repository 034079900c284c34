import { createNavigationContainerRef, NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { render, waitFor } from '@testing-library/react-native';
import { useChooserRequests } from './chatScreenHooks';

const Stack = createNativeStackNavigator();
const openSheet = jest.fn();

function Support() {
  useChooserRequests(openSheet, () => {}, { loaded: true, canChat: true });
  return null;
}

test('the chooser that another screen asked for does not open again when the app brings the person back', async () => {
  const container = createNavigationContainerRef();
  const open = (initialState?: ReturnType<typeof container.getRootState>) =>
    render(
      <NavigationContainer ref={container} initialState={initialState}>
        <Stack.Navigator>
          <Stack.Screen
            name="Support"
            component={Support}
            initialParams={initialState ? undefined : { openModelChooser: 1 }}
          />
        </Stack.Navigator>
      </NavigationContainer>,
    );
  const { unmount } = await open();
  await waitFor(() => expect(openSheet).toHaveBeenCalledTimes(1));
  const place = container.getRootState();
  await unmount();
  await open(place);
  expect(openSheet).toHaveBeenCalledTimes(1);
});
