/*
 * Tests the chat screen's ties to navigation inside a real navigator, because route params, saved
 * state and focus decide the outcome. One test rebuilds the navigator from the state it left
 * behind; the other counts what the tap shield draws while a chat begins anew.
 */
import { createNavigationContainerRef, NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, render, screen, waitFor } from '@testing-library/react-native';
import { useState } from 'react';
import { View } from 'react-native';
import { SecondTapShield } from '~/ui/actions/SecondTapShield';
import { useChooserRequests } from './chatScreenHooks';
import { ChatLoading } from './views/ChatLoading';

const Stack = createNativeStackNavigator();
/**
 * Shared by both openings, so its count of one also proves that the second added nothing.
 */
const openSheet = jest.fn();

function Support() {
  useChooserRequests(openSheet, () => {}, { loaded: true, canChat: true });
  return null;
}

test('the chooser that another screen asked for does not open again when the app brings the person back', async () => {
  const container = createNavigationContainerRef();
  // Just the first opening gets the wish as a param; later it could come from the saved state
  // alone.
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
  // Taken after the wish was answered. The new mount remembers nothing, so the param must have
  // been cleared here.
  const place = container.getRootState();
  await unmount();
  await open(place);
  expect(openSheet).toHaveBeenCalledTimes(1);
});

let beginAnew = () => {};

function Chat() {
  const [times, setTimes] = useState(0);
  // Set again with each render, so it counts on from the current number; the new key mounts the
  // loading page afresh.
  beginAnew = () => setTimes(times + 1);
  return <ChatLoading key={times} title="" help={null} />;
}

test('a chat that begins anew by itself holds back taps on its own page, and on no other', async () => {
  const container = createNavigationContainerRef<{ Support: undefined; Home: undefined }>();
  await render(
    <>
      <View testID="taps">
        <SecondTapShield />
      </View>
      <NavigationContainer ref={container}>
        <Stack.Navigator>
          <Stack.Screen name="Support" component={Chat} />
          <Stack.Screen name="Home">{() => null}</Stack.Screen>
        </Stack.Navigator>
      </NavigationContainer>
    </>,
  );
  const heldBack = () => screen.getByTestId('taps').children.length;
  await waitFor(() => expect(heldBack()).toBe(0));
  await act(() => beginAnew());
  expect(heldBack()).toBe(1);

  // The stack keeps the chat mounted beneath this page, so it can still begin anew unseen.
  await act(() => container.navigate('Home'));
  await waitFor(() => expect(heldBack()).toBe(0));
  await act(() => beginAnew());
  expect(heldBack()).toBe(0);
});
