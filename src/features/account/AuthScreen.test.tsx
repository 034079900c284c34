import { act, cleanup, fireEvent, renderHook, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { pretendAppState } from 'tests/phone/appState';
import { setNetwork } from 'tests/phone/network';
import { renderScreens } from 'tests/renderScreens';
import { standInForTests } from 'tests/server/inJest';
import { persistPhoneSetupComplete } from '~/features/onboarding/onboardingDocument';
import { persistLocalGuestSession } from '~/features/session/identityMarkers';
import { AUTH_ERROR_COPY, LOST_ANSWER_COPY } from '~/i18n/accountCopy';
import { AuthScreen } from './AuthScreen';
import { useAuthPage } from './useAuthPage';

const server = standInForTests();
const amina = { email: 'amina@example.com', password: 'seven quiet lamps' };

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text);
/**
 * Counts by the start of the path, so '/auth' covers every account request while '/auth/token'
 * covers only those for signing in.
 */
const seen = (path: string) => server.current.seen.filter((request) => request.path.startsWith(path)).length;
/**
 * Accepts one match or several, since a getBy query would fail on a text that is on the screen
 * twice.
 */
const appears = (text: string) => waitFor(() => expect(screen.queryAllByText(text)).not.toHaveLength(0));

async function signIn({ email, password }: typeof amina) {
  await type('Email', email);
  await type('Password', password);
  await press('Sign In');
}

/** Amina has an account, made on another phone. */
async function signUpElsewhere() {
  // With the mailbox off the account needs no confirmation and can sign in right away. The request
  // goes straight to the server, so the phone under test keeps no trace of it, and the mailbox is
  // on again afterwards.
  server.current.mailbox.on = false;
  await fetch(`${server.current.url}/auth/signup`, { method: 'POST', body: JSON.stringify(amina) });
  server.current.mailbox.on = true;
}

test('asked twice it sends once, and a failure keeps every word that was typed', async () => {
  await renderScreens({ Auth: AuthScreen });
  // The delay keeps the first request open while the second press and the keyboard's submit key
  // arrive; without it they might come after the answer and count as new tries.
  server.current.disturb({ path: '/auth/token', delay: 50 });
  await signIn({ email: ' Amina@Example.com ', password: 'not the right one' });
  await press('Sign In');
  await fireEvent(screen.getByLabelText('Password'), 'submitEditing');
  await appears('Sign-in needs attention\nThe email or password is not right.');
  expect(seen('/auth/token')).toBe(1);
  // The spaces and capitals are still there: the address is tidied only in the copy that is sent,
  // never in the field.
  expect(screen.getByLabelText('Email').props.value).toBe(' Amina@Example.com ');
  expect(screen.getByLabelText('Password').props.value).toBe('not the right one');
});

test('whoever decided not to go on is not told of a failure', async () => {
  const { result } = await renderHook(() => useAuthPage());
  // These two messages must come through fail without the title. Other failures are shown as
  // title, line break and message, as the wrong password above is.
  for (const message of [AUTH_ERROR_COPY.reportsKept, AUTH_ERROR_COPY.withdrawalUnheard]) {
    await act(() => result.current.fail('Sign-in needs attention', message));
    expect(result.current.failure).toBe(message);
  }
});

test('an account that a full phone could not open is not called missing', async () => {
  await renderScreens({ Auth: AuthScreen });
  await press('Create account');
  for (const label of ['Password', 'Confirm password']) await type(label, amina.password);
  await type('Email', amina.email);
  server.current.mailbox.on = false;
  // The server accepts the sign-up, and it is the phone's own storage that fails afterwards. The
  // last expectation proves this with the 200 answer: the account exists, so the message must
  // speak of the full phone.
  phone.fail('keyValueStore.set', new Error('ENOSPC: no space left on device'));
  await press('Create account');
  await appears(AUTH_ERROR_COPY.phoneFull);
  expect(server.current.seen).toContainEqual({ method: 'POST', path: '/auth/signup', status: 200 });
});

test('without a signal no account may already exist, unless an earlier try has left the phone', async () => {
  await renderScreens({ Auth: AuthScreen });
  await press('Create account');
  for (const label of ['Password', 'Confirm password']) await type(label, amina.password);
  await type('Email', amina.email);
  // Three tries with the same form. Offline, nothing leaves the phone and the offline text is
  // right. Online, the answer is dropped, so the account may exist. Offline again, that doubt
  // remains and the lost-answer text has to stay.
  server.current.disturb({ path: '/auth/signup', drop: true });
  await act(() => setNetwork({ isConnected: false }));
  await press('Create account');
  await appears(`Account could not be created\n${AUTH_ERROR_COPY.offline}`);
  await act(() => setNetwork({ isConnected: true }));
  await press('Create account');
  await appears(LOST_ANSWER_COPY.signUp);
  await act(() => setNetwork({ isConnected: false }));
  await press('Create account');
  await appears(LOST_ANSWER_COPY.signUp);
});

test('a guest who signs in returns to the app, and an answer that comes too late closes no other screen', async () => {
  await signUpElsewhere();
  // In the first round the person waits and is taken back to MainTabs. In the second they leave
  // for Settings before the answer comes; a careless step back would then close Settings and end
  // on MainTabs.
  for (const [leavesFirst, end] of [
    [false, 'MainTabs'],
    [true, 'Settings'],
  ] as const) {
    // Both rounds run in one test, so the sign-in of the first must be wiped before the guest is
    // set up again.
    phone.reset();
    await persistLocalGuestSession();
    const container = await renderScreens({ MainTabs: null, Auth: AuthScreen, Settings: null });
    await act(() => container.navigate('Auth', { action: 'sign-in' }));
    // 100 ms leave time to navigate away while the request is still open.
    server.current.disturb({ path: '/auth/token', delay: 100, times: 1 });
    await signIn(amina);
    if (leavesFirst) await act(() => container.goBack());
    if (leavesFirst) await act(() => container.navigate('Settings'));
    await appears('Signed in');
    expect(container.getCurrentRoute()?.name).toBe(end);
    await cleanup();
  }
});

test('a guest finds the way back, also when a link opened the form; whoever is new has the numbers there', async () => {
  await persistPhoneSetupComplete();
  await persistLocalGuestSession();
  // Auth is the first screen here, as if a link had opened it, so there is nothing to go back to
  // and the button leads to Home. Further down Settings lies beneath it, and the button becomes a
  // real step back.
  const container = await renderScreens({ Auth: AuthScreen, MainTabs: null, Settings: null });
  await press('Go to Home');
  expect(container.getCurrentRoute()?.name).toBe('MainTabs');
  await act(() => container.navigate('Settings'));
  await act(() => container.navigate('Auth', { action: 'sign-in' }));
  await press('Go back');
  expect(container.getCurrentRoute()?.name).toBe('Settings');
  await cleanup();
  // The reset removes the guest, so the person counts as new and no button whose name starts with
  // "Go" may be shown.
  phone.reset();
  await renderScreens({ Auth: AuthScreen });
  expect(screen.queryByRole('button', { name: /^Go/ })).toBeNull();
});

test('the form follows what the app asks for, keeps the texts, and takes an unknown wish for none', async () => {
  const container = await renderScreens({ Auth: AuthScreen });
  // The cast lets the test pass words that the route's type may not allow, such as 'callback',
  // which must leave the sign-up form standing.
  const ask = (action: string) => act(() => container.navigate('Auth', { action: action as 'sign-in' }));
  await ask('sign-up');
  await type('Email', amina.email);
  await ask('callback');
  expect(screen.getByText('Create your account')).toBeTruthy();
  await ask('sign-in');
  expect(screen.queryByText('Create your account')).toBeNull();
  expect(screen.getByLabelText('Email').props.value).toBe(amina.email);
});

test('a password that is shown is hidden again once the phone was put away', async () => {
  await renderScreens({ Auth: AuthScreen });
  await press('Show password');
  expect(screen.getByLabelText('Password').props.secureTextEntry).toBe(false);
  // Leaving and returning are separate steps, each in its own act, so that effects of the first
  // have run before the second.
  await act(pretendAppState.leave);
  await act(pretendAppState.comeBack);
  expect(screen.getByLabelText('Password').props.secureTextEntry).toBe(true);
});

test('every fault shows at once and goes when its field is typed in; nothing is sent', async () => {
  await renderScreens({ Auth: AuthScreen });
  await press('Create account');
  // Three faults at once: the address has no ending after "example", "lamps" has 5 characters
  // where 8 are needed, and the confirmation is still empty. Correcting the address must clear
  // only its own fault.
  await type('Email', 'amina@example');
  await type('Password', 'lamps');
  await press('Create account');
  const faults = ['Enter a valid email address to continue.', 'Use at least 8 characters.', 'Passwords do not match.'];
  for (const fault of faults) expect(screen.getByText(fault)).toBeTruthy();
  await type('Email', 'amina@example.com');
  expect(screen.queryByText(faults[0] ?? '')).toBeNull();
  expect(screen.getByText(faults[2] ?? '')).toBeTruthy();
  expect(seen('/auth')).toBe(0);
});

test('an address that was never confirmed is no failure: another link can be asked for, in measure', async () => {
  // The mailbox stays on here, so this account waits for confirmation and signing in is refused
  // for that reason, not for a wrong password.
  const body = JSON.stringify({ ...amina, email: 'late@example.com' });
  await fetch(`${server.current.url}/auth/signup`, { method: 'POST', body });
  await renderScreens({ Auth: AuthScreen });
  await signIn({ ...amina, email: 'late@example.com' });
  await appears('Check your email to finish creating your account. You can ask for the link again.');
  expect(screen.queryByText(/not right/)).toBeNull();

  await press('Send the link again');
  await appears('If that address still needs confirming and email is switched on, a new link will arrive soon.');
  // The second press falls within the 60 seconds and must be stopped on the phone, which is why
  // the server has seen a single request.
  await press('Send the link again');
  await appears('You can ask again in 60 seconds.');
  expect(seen('/auth/verify/resend')).toBe(1);
});

test('no new link is promised when the server was never reached', async () => {
  const body = JSON.stringify({ ...amina, email: 'late@example.com' });
  await fetch(`${server.current.url}/auth/signup`, { method: 'POST', body });
  await renderScreens({ Auth: AuthScreen });
  await signIn({ ...amina, email: 'late@example.com' });
  await appears('Send the link again');
  // The line is cut only now, because the sign-in before it has to reach the server for the button
  // to appear. The spy replaces the global fetch and must be restored for later tests.
  const line = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
  await press('Send the link again');
  await appears(AUTH_ERROR_COPY.offlineChange);
  line.mockRestore();
});
