import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { setNetwork } from 'tests/phone/network';
import { renderScreens } from 'tests/renderScreens';
import { standInForTests } from 'tests/server/inJest';
import { persistPrivacyNoticeAcceptance } from '~/features/onboarding/onboardingDocument';
import { PRIVACY_NOTICE_VERSION } from '~/features/onboarding/privacyPromise';
import { holdAuthLink } from '~/features/session/authLinks';
import { ACCOUNT_COPY, AUTH_ERROR_COPY } from '~/i18n/accountCopy';
import { ForgotPasswordScreen } from './ForgotPasswordScreen';
import { ResetPasswordScreen } from './ResetPasswordScreen';

const server = standInForTests();

// A row may end with isConnected; the first three leave it out and get true. The 404 row expects
// the text of a sent mail, so the screen doesn't tell who has an account.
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

test.each<['ForgotPassword' | 'ResetPassword', Record<string, string>, string[]]>([
  ['ForgotPassword', { Email: 'amina@example.com' }, ['Send reset link']],
  [
    'ResetPassword',
    { 'New password': 'seven quiet lamps', 'Confirm new password': 'seven quiet lamps' },
    ['Set new password', 'Change password'],
  ],
])('%s: what may have worked still may after a try without a signal', async (name, fields, buttons) => {
  await persistPrivacyNoticeAcceptance(PRIVACY_NOTICE_VERSION);
  holdAuthLink('reset', 'token');
  const container = await renderScreens({
    Auth: null,
    ForgotPassword: ForgotPasswordScreen,
    ResetPassword: ResetPasswordScreen,
  });
  await act(() => container.navigate(name));
  for (const [label, text] of Object.entries(fields)) await fireEvent.changeText(screen.getByLabelText(label), text);
  server.current.disturb({ path: '/auth', drop: true });
  // The order matters. Without a signal nothing can have left the phone, so the plain offline text
  // comes. With a signal the dropped request may have arrived, so the text changes. The third try
  // has no signal again, but must keep that text because the second one may still have worked.
  for (const [isConnected, answer] of [
    [false, AUTH_ERROR_COPY.offline],
    [true, AUTH_ERROR_COPY.offlineChange],
    [false, AUTH_ERROR_COPY.offlineChange],
  ] as const) {
    await act(() => setNetwork({ isConnected }));
    for (const button of buttons) await fireEvent.press(screen.getAllByRole('button', { name: button })[0] as never);
    // The next round may start only when this try has ended; otherwise its press would meet a busy
    // button.
    await waitFor(() => expect(screen.getByRole('button', { name: buttons[0] })).not.toBeBusy());
    expect(screen.getByText(answer)).toBeTruthy();
  }
});
