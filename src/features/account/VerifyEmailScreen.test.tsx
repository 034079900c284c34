import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { renderScreens } from 'tests/renderScreens';
import { standInForTests } from 'tests/server/inJest';
import { persistPrivacyNoticeAcceptance } from '~/features/onboarding/onboardingDocument';
import { PRIVACY_NOTICE_VERSION } from '~/features/onboarding/privacyPromise';
import { clearHeldAuthLink, heldAuthLinkKind, holdAuthLink } from '~/features/session/authLinks';
import { VerifyEmailScreen } from './VerifyEmailScreen';

const server = standInForTests();

/**
 * While the question is open, its confirming button has the same name as the one in the form. The
 * first match is the question's, so pressing the name twice asks and then answers.
 */
const press = async (name: string) => {
  const buttons = screen.getAllByRole('button', { name });
  await fireEvent.press(buttons[0] as never);
};
const appears = (text: string) => waitFor(() => expect(screen.getByText(text)).toBeTruthy());

// The held link lives outside the components, so unmounting a screen doesn't clear it and it would
// leak into the next test.
beforeEach(clearHeldAuthLink);

test('before the promise is accepted the link waits', async () => {
  holdAuthLink('verify', 'token');
  const container = await renderScreens({ VerifyEmail: VerifyEmailScreen, PrivacyPromise: null });
  await press('Confirm your email');
  expect(container.getCurrentRoute()).toMatchObject({ name: 'PrivacyPromise', params: { intent: 'link' } });
  // Still held, because the screen leaves for the promise before it starts the flow that would use
  // the link up.
  expect(heldAuthLinkKind()).toBe('verify');
});

test('a question left unanswered drops the link; the next one brings back the form, with its own password', async () => {
  // Without this the button would lead to the promise and no question would appear.
  await persistPrivacyNoticeAcceptance(PRIVACY_NOTICE_VERSION);
  holdAuthLink('verify', 'token');
  await renderScreens({ VerifyEmail: VerifyEmailScreen });
  await press('Confirm your email');
  await press('Cancel');
  await waitFor(() => expect(heldAuthLinkKind()).toBeNull());
  // Cancelling left the form in place but no link behind it, so this press ends in the screen for
  // a missing link.
  await press('Confirm your email');
  await appears('Open the link from your email on this phone.');

  await act(() => holdAuthLink('confirm', 'another token'));
  await fireEvent.changeText(screen.getByLabelText('Password you chose'), 'seven quiet lamps');
  // Going from a link with a password to one without clears the typed text. Otherwise it would
  // show up again when the last link brings the field back.
  await act(() => holdAuthLink('verify', 'a third token'));
  expect(screen.queryByLabelText('Password you chose')).toBeNull();
  await act(() => holdAuthLink('confirm', 'the last token'));
  expect(screen.getByLabelText('Password you chose').props.value).toBe('');
});

test('once the address is confirmed, going back leads to signing in and not to the form that waits for it', async () => {
  await persistPrivacyNoticeAcceptance(PRIVACY_NOTICE_VERSION);
  const container = await renderScreens({ Auth: null, VerifyEmail: VerifyEmailScreen });
  await act(() => container.navigate('Auth', { action: 'sign-up' }));
  // The key identifies this one sign-up form in the stack, so that the end of the test can tell a
  // fresh form from the old one with changed parameters.
  const waiting = container.getCurrentRoute()?.key;
  const body = JSON.stringify({ email: 'amina@example.com', password: 'seven quiet lamps' });
  await fetch(`${server.current.url}/auth/signup`, { method: 'POST', body });
  // The token is what follows "#t=" in the mailed link.
  holdAuthLink('confirm', server.current.mailbox.mails[0]?.link?.split('#t=')?.[1] ?? '');
  await act(() => container.navigate('VerifyEmail'));
  await fireEvent.changeText(screen.getByLabelText('Password you chose'), 'seven quiet lamps');
  await press('Confirm your email');
  await appears('Confirm this email address?');
  await press('Confirm your email');
  await appears('Email confirmed');
  await act(() => container.goBack());
  expect(container.getCurrentRoute()).toMatchObject({ name: 'Auth', params: { action: 'sign-in' } });
  // Under a new key the navigator mounts a new form, so nothing typed into the old one survives.
  expect(container.getCurrentRoute()?.key).not.toBe(waiting);
});
