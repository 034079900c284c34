import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import { setNetwork } from 'tests/phone/network';
import { renderScreens } from 'tests/renderScreens';
import { standInForTests } from 'tests/server/inJest';
import { ACCOUNT_COPY, AUTH_ERROR_COPY } from '~/i18n/accountCopy';
import { ForgotPasswordScreen } from './ForgotPasswordScreen';

const server = standInForTests();

test.each([
  ['says that nobody has an account there', { status: 404, body: { code: 'user_not_found' } }, ACCOUNT_COPY.forgotSent],
  ['has been asked too often', { status: 429, body: { code: 'rate_limited' } }, ACCOUNT_COPY.tooManyAttempts],
  ['can’t be reached', { drop: true }, AUTH_ERROR_COPY.offlineChange],
  ['is out of reach without a signal', { drop: true }, AUTH_ERROR_COPY.offline, false],
])('a server that %s', async (_, disturbance, answer, isConnected = true) => {
  setNetwork({ isConnected });
  await renderScreens({ ForgotPassword: ForgotPasswordScreen });
  await fireEvent.changeText(screen.getByLabelText('Email'), 'nobody@example.com');
  server.current.disturb({ path: '/auth/recover', ...disturbance });
  await fireEvent.press(screen.getByRole('button', { name: 'Send reset link' }));
  await waitFor(() => expect(screen.getByText(answer)).toBeTruthy());
});
