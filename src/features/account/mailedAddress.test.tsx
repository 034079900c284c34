/*
 * Follows an e-mail address through the real account screens: typed for a new account or a new
 * password, it should be waiting in the sign-in form once the mailed link has been used. The
 * helpers do the long way there, from the form through the server's mailbox to the link and back
 * to signing in. The tests then check where the address shows up, that it stays out of the
 * navigation state, and when it is forgotten.
 */
import { act, cleanup, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { renderScreens } from 'tests/renderScreens';
import { standInForTests } from 'tests/server/inJest';
import { runAppReset } from '~/core/appReset';
import { runQuickExitClear } from '~/core/quickExitClearers';
import { persistPrivacyNoticeAcceptance } from '~/features/onboarding/onboardingDocument';
import { PRIVACY_NOTICE_VERSION } from '~/features/onboarding/privacyPromise';
import { holdIncomingAuthLink } from '~/features/session/authLinks';
import { AuthScreen } from './AuthScreen';
import { ForgotPasswordScreen } from './ForgotPasswordScreen';
import { ResetPasswordScreen } from './ResetPasswordScreen';
import { VerifyEmailScreen } from './VerifyEmailScreen';

const server = standInForTests();
const EMAIL = 'amina@example.com';
const PASSWORD = 'seven quiet lamps';

/**
 * Screens lower in the stack stay mounted, so a label can match several fields. The last match
 * belongs to the screen on top.
 */
const last = <Found,>(found: Found[]) => found.at(-1) as Found;
/** Of two, the first is in the question. */
const press = (name: string) => fireEvent.press(screen.getAllByRole('button', { name })[0] as never);
const type = (label: string, text: string) => fireEvent.changeText(last(screen.getAllByLabelText(label)), text);
/**
 * Accepts several matches, because the same words may stand on more than one mounted screen; a
 * query for a single one would throw.
 */
const appears = (text: string) => waitFor(() => expect(screen.queryAllByText(text)).not.toHaveLength(0));
const typedEmail = () => last(screen.getAllByLabelText('Email')).props.value;

/**
 * Accepts the promise first, since the link screens would otherwise lead there. `Landing` lies
 * below the form so that a test can go back out of it.
 */
async function openForm() {
  await persistPrivacyNoticeAcceptance(PRIVACY_NOTICE_VERSION);
  const container = await renderScreens({
    Landing: null,
    Auth: AuthScreen,
    ForgotPassword: ForgotPasswordScreen,
    ResetPassword: ResetPasswordScreen,
    VerifyEmail: VerifyEmailScreen,
  });
  await act(() => container.navigate('Auth'));
  return container;
}
type Container = Awaited<ReturnType<typeof openForm>>;

/**
 * Takes the newest mail, so the caller has to be sure that the right one has arrived.
 */
async function openMailedLink(container: Container, name: 'VerifyEmail' | 'ResetPassword') {
  holdIncomingAuthLink(server.current.mailbox.mails.at(-1)?.link ?? '');
  await act(() => container.navigate(name));
}

/**
 * `meanwhile` runs after the mail was asked for and before its link is opened, the time in which a
 * person might leave the form or the app.
 */
async function confirmNewAccount(container: Container, email: string, meanwhile = async () => {}) {
  // The first press turns the sign-in form into the one for a new account; the second, after
  // typing, sends it.
  await press('Create account');
  // Typed with a leading space and in capitals, while the tests expect the plain lower-case
  // address back.
  await type('Email', ` ${email.toUpperCase()}`);
  await type('Password', PASSWORD);
  await type('Confirm password', PASSWORD);
  await press('Create account');
  await appears('Check your email');
  await meanwhile();
  await openMailedLink(container, 'VerifyEmail');
  await type('Password you chose', PASSWORD);
  await press('Confirm your email');
  await appears('Confirm this email address?');
  await press('Confirm your email');
  await appears('Email confirmed');
  await press('Sign in');
}

test('whoever confirmed their address, or chose a new password, only types the password', async () => {
  const container = await openForm();
  await confirmNewAccount(container, EMAIL);
  expect([typedEmail(), last(screen.getAllByLabelText('Password')).props.value]).toEqual([EMAIL, '']);

  // Emptied so that the address found at the end can only come from the form for a forgotten
  // password.
  await type('Email', '');
  await press('Forgot password?');
  await type('Email', EMAIL);
  await press('Send reset link');
  await appears('Reset your password');
  // Until the reset mail is there, the newest one is still the confirmation, and its link would be
  // opened on the wrong screen.
  await waitFor(() => expect(server.current.mailbox.mails.at(-1)?.link).toContain('reset'));
  await openMailedLink(container, 'ResetPassword');
  await type('New password', 'other brave birds');
  await type('Confirm new password', 'other brave birds');
  await press('Set new password');
  // This button belongs to the question that the press before has opened.
  await press('Change password');
  await appears('Password changed');
  await press('Sign in');
  expect([container.getCurrentRoute()?.name, typedEmail()]).toEqual(['Auth', EMAIL]);
  // The address reaches the form by another way than route parameters, so it can't be found in the
  // navigation state.
  expect(JSON.stringify(container.getRootState())).not.toContain(EMAIL);

  await type('Password', 'other brave birds');
  await press('Sign In');
  await appears('Signed in');
  // Unmounting doesn't clear what modules remember. An empty field in the newly opened form
  // therefore shows that signing in made the app forget the address.
  await cleanup();
  await openForm();
  expect(typedEmail()).toBe('');
});

test('whoever left the form while they waited for the mail has their address there, too', async () => {
  const container = await openForm();
  // Going back removes the form from the stack, so signing in after the link opens a new one,
  // which has to find the address as well.
  await confirmNewAccount(container, 'joy@example.com', () => act(() => container.goBack()));
  expect([container.getCurrentRoute()?.name, typedEmail()]).toEqual(['Auth', 'joy@example.com']);
});

test('the typed address goes along to a new password, and nobody else finds it in the form', async () => {
  const container = await openForm();
  await type('Email', EMAIL);
  await press('Forgot password?');
  expect(typedEmail()).toBe(EMAIL);
  // The field is filled on the second screen, yet the address didn't travel in the route's
  // parameters.
  expect(JSON.stringify(container.getRootState())).not.toContain(EMAIL);
  await cleanup();
  await openForm();
  expect(typedEmail()).toBe('');
});

test.each<[string, () => unknown]>([
  ['hides the app', runQuickExitClear],
  ['signs out', () => runAppReset('sign-out')],
])('the address is forgotten when its person %s', async (name, leave) => {
  const container = await openForm();
  // The name's length gives each case an address of its own: 13 for "hides the app", 9 for "signs
  // out".
  await confirmNewAccount(container, `${name.length}@example.com`, async () => {
    await act(async () => void (await leave()));
  });
  // The link still worked and led to signing in, but the address typed before the person left must
  // not come back.
  expect(typedEmail()).toBe('');
});
