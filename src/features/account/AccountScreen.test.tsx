import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { setNetwork } from 'tests/phone/network';
import { renderScreens } from 'tests/renderScreens';
import { standInForTests } from 'tests/server/inJest';
import { authClient } from '~/features/session/authClient';
import { changeIdentityMarks, markNamedIdentity } from '~/features/session/identityMarkers';
import { ACCOUNT_COPY, LOST_ANSWER_COPY } from '~/i18n/accountCopy';
import { AccountScreen } from './AccountScreen';

const server = standInForTests();
const amina = { email: 'amina@example.com', password: 'seven quiet lamps' };

const type = (label: string, text: string) => fireEvent.changeText(screen.getAllByLabelText(label)[0] as never, text);
const change = async () => {
  await waitFor(() => expect(screen.getByRole('button', { name: 'Change password' })).toBeEnabled());
  await fireEvent.press(screen.getByRole('button', { name: 'Change password' }));
};
const appears = (text: string) => waitFor(() => expect(screen.getByRole('alert')).toHaveTextContent(text));

test('without a signal no new password may be set, unless an earlier try has left the phone', async () => {
  server.current.mailbox.on = false;
  const { data } = await authClient.signUp(amina);
  await changeIdentityMarks(() => markNamedIdentity(data.session?.user.id ?? ''));
  await renderScreens({ Account: AccountScreen });
  await type('Current password', amina.password);
  for (const label of ['New password', 'Confirm new password']) await type(label, 'mango river 47');

  // The first try is made offline, so the plain error is enough. The delay keeps the second
  // request under way long enough for the signal to be cut before its answer is dropped.
  server.current.disturb({ path: '/auth/password', drop: true, delay: 50 });
  await act(() => setNetwork({ isConnected: false }));
  await change();
  await appears(ACCOUNT_COPY.genericError);

  await act(() => setNetwork({ isConnected: true }));
  await change();
  // The signal goes while the request is under way.
  await act(() => setNetwork({ isConnected: false }));
  await appears(LOST_ANSWER_COPY.newPassword);
  // A mismatch between two tries is an error of its own, but it must not wipe out the memory of
  // the unanswered request. That is why the last try, still offline, has to show the lost-answer
  // text again and not the plain error.
  await type('Confirm new password', 'mango');
  await change();
  await appears(ACCOUNT_COPY.passwordsDontMatch);
  await type('Confirm new password', 'mango river 47');
  await change();
  await appears(LOST_ANSWER_COPY.newPassword);
});
