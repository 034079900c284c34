/*
 * Plays the layout and keyboard events by hand and checks the padding that AboveKeyboard ends up
 * with.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { DeviceEventEmitter, StyleSheet, Text, View } from 'react-native';
import { AboveKeyboard } from './AboveKeyboard';

afterEach(() => jest.restoreAllMocks());

test('the keyboard covers nothing of a screen that begins below something else', async () => {
  // 72 points of the window lie above the screen, and the keyboard takes its last 240.
  const tellPlace = (tell: unknown) => (tell as (x: number, y: number) => void)(0, 72);
  jest.spyOn(View.prototype, 'measureInWindow').mockImplementation(tellPlace);
  await render(
    <AboveKeyboard>
      <Text>Your words</Text>
    </AboveKeyboard>,
  );
  const room = screen.getByText('Your words').parent;
  const layout = { nativeEvent: { layout: { x: 0, y: 0, width: 360, height: 568 } }, persist() {} };
  // The outer layout makes the frame measure its offset and the inner one gives the height, so
  // both must come before the keyboard.
  for (const view of [room?.parent, room]) if (view) await fireEvent(view, 'layout', layout);
  await act(() => DeviceEventEmitter.emit('keyboardDidShow', { endCoordinates: { screenY: 400, height: 240 } }));
  // Inside the screen the keyboard begins at 400 - 72 = 328, and 568 - 328 = 240. Without the
  // offset the padding would be 168.
  expect(StyleSheet.flatten(room?.props.style)).toMatchObject({ paddingBottom: 240 });
});
