import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { renderScreens } from 'tests/renderScreens';
import { persistPrivacyNoticeAcceptance } from '../onboarding/onboardingDocument';
import { PRIVACY_NOTICE_VERSION } from '../onboarding/privacyPromise';
import { clearHeldAuthLink, heldAuthLinkKind, holdAuthLink } from '../session/authLinks';
import { VerifyEmailScreen } from './VerifyEmailScreen';

const press = async (name: string) => {
  const buttons = screen.getAllByRole('button', { name });
  await fireEvent.press(buttons[0] as never);
};
const appears = (text: string) => waitFor(() => expect(screen.getByText(text)).toBeTruthy());

beforeEach(clearHeldAuthLink);

test('before the promise is accepted the link waits', async () => {
  holdAuthLink('verify', 'token');
  const container = await renderScreens({ VerifyEmail: VerifyEmailScreen, PrivacyPromise: null });
  await press('Confirm your email');
  expect(container.getCurrentRoute()).toMatchObject({ name: 'PrivacyPromise', params: { intent: 'sign-in' } });
  expect(heldAuthLinkKind()).toBe('verify');
});

test('a question left unanswered drops the link; the next one brings back the form, with its own password', async () => {
  await persistPrivacyNoticeAcceptance(PRIVACY_NOTICE_VERSION);
  holdAuthLink('verify', 'token');
  await renderScreens({ VerifyEmail: VerifyEmailScreen });
  await press('Confirm your email');
  await press('Cancel');
  await waitFor(() => expect(heldAuthLinkKind()).toBeNull());
  await press('Confirm your email');
  await appears('Open the link from your email on this phone.');

  await act(() => holdAuthLink('confirm', 'another token'));
  await fireEvent.changeText(screen.getByLabelText('Password you chose'), 'seven quiet lamps');
  await act(() => holdAuthLink('verify', 'a third token'));
  expect(screen.queryByLabelText('Password you chose')).toBeNull();
  await act(() => holdAuthLink('confirm', 'the last token'));
  expect(screen.getByLabelText('Password you chose').props.value).toBe('');
});
