/*
 * Checks that the shield ends by itself, and that a call to cover at the moment of its end gives
 * it one more full period, not an endless one.
 */
import { act, render, screen } from '@testing-library/react-native';
import { SECOND_TAP_MS, SecondTapShield, shieldForAMoment } from './SecondTapShield';

beforeEach(() => jest.useFakeTimers());

test('goes away again, also when something moves at the very moment of its end', async () => {
  await render(<SecondTapShield />);
  expect(screen.toJSON()).not.toBeNull();
  // Both happen in one act, so the end of the timer and the new cover meet before the result is
  // looked at.
  await act(() => {
    jest.advanceTimersByTime(SECOND_TAP_MS);
    shieldForAMoment();
  });
  expect(screen.toJSON()).not.toBeNull();
  await act(() => {
    jest.advanceTimersByTime(SECOND_TAP_MS);
  });
  expect(screen.toJSON()).toBeNull();
});
