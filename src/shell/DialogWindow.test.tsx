/*
 * Opens a question on a small screen with type at twice its size and checks whether its answers
 * lie inside a scroll area, for two heights given by hand.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { pretendAppearance } from 'tests/phone/appearance';
import { renderScreens } from 'tests/renderScreens';
import { confirm } from '~/core/dialogs/dialogs';

/**
 * Climbs from the button towards the root. If no parent has the type, the climb ends at null and
 * the answer is false.
 */
function isIn(type: string, name: string) {
  let at = screen.getByRole('button', { name }).parent;
  while (at && at.type !== type) at = at.parent;
  return at !== null;
}

test('the answers to a question scroll with its text where they leave it less than half the height', async () => {
  pretendAppearance.resize({ width: 320, height: 640, fontScale: 2 });
  await renderScreens({ Calculator: null });
  await act(
    async () => void confirm({ title: 'Sign out?', message: '', cancelLabel: 'Cancel', confirmLabel: 'Sign out' }),
  );
  // Nothing is really laid out in a test, so the height goes to the nearest element from the
  // button upwards that listens for one.
  const grow = async (height: number) => {
    let buttons = screen.getByRole('button', { name: 'Cancel' });
    while (buttons.parent && !buttons.props.onLayout) buttons = buttons.parent;
    await fireEvent(buttons, 'layout', { nativeEvent: { layout: { height } } });
  };
  await grow(150);
  expect(isIn('RCTScrollView', 'Cancel')).toBe(false);
  await grow(250);
  expect(isIn('RCTScrollView', 'Cancel')).toBe(true);
});
