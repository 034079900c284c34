/*
 * Checks the ways out of the first screen: the three ways in, the call from a row and the call
 * from the details. Buttons are found by their spoken names, and what the phone was asked to open
 * is read from the record of links.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { pretendLinks } from 'tests/phone/links';
import { renderScreens } from 'tests/renderScreens';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { LandingScreen } from './LandingScreen';

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
/**
 * Flattens the arguments of all calls into one list, so an empty list means that nothing was
 * dialled.
 */
const dialled = () => phone.calls('links.open').flat();

test('before the promise is accepted every way in leads to it, and keeps its aim', async () => {
  const container = await renderScreens({ Landing: LandingScreen, PrivacyPromise: null });
  for (const [button, intent] of [
    ['Continue without an account', 'guest'],
    ['Sign in', 'sign-in'],
    ['Create account', 'sign-up'],
  ] as const) {
    await press(button);
    expect(container.getCurrentRoute()).toMatchObject({ name: 'PrivacyPromise', params: { intent } });
    // Back to the first screen, where the next round finds its button.
    await act(() => container.goBack());
  }
});

test('a number is dialled only after a yes, and "999 / 112" as 999', async () => {
  await renderScreens({ Landing: LandingScreen });
  await press('Call Emergency at 999 / 112');
  await press('Cancel');
  await press('Call Emergency at 999 / 112');
  // Leaving the question by going back must count as a no, just like Cancel. The 0 only stands in
  // if no question is open.
  await act(() => confirmCenter.back(confirmCenter.getActive()?.key ?? 0));
  expect(dialled()).toEqual([]);

  await press('Call Emergency at 999 / 112');
  await press('Open dialer');
  await waitFor(() => expect(dialled()).toEqual(['tel:999']));
});

test('the details lead to the same question and stay open behind it; a phone that cannot dial says so', async () => {
  // Has to come before the press, so that opening the dialler fails.
  pretendLinks.withoutAppFor('tel');
  await renderScreens({ Landing: LandingScreen });
  await press('Details for Child protection');
  await press('Call 116');
  await press('Open dialer');
  await waitFor(() => expect(screen.getByText('Dial failed')).toBeTruthy());
  // The contact's name is in the details, so finding it shows that they are still open after the
  // failure.
  expect(screen.getByText('National Child Helpline')).toBeTruthy();
});
