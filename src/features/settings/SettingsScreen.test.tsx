import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { setNetwork } from 'tests/phone/network';
import { renderScreens } from 'tests/renderScreens';
import { restart } from 'tests/restart';
import { applyServerConfiguration, standInForTests } from 'tests/server/inJest';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { Storage } from '~/core/storage/settingsStore';
import { DRAFT_UNREADABLE_FALLBACK_KEY } from '~/core/storage/storageKeys';
import { grantOnlineAssistantConsent } from '~/features/chat/online/onlineAssistantSettings';
import { recordServerConsent, withdrawConsent } from '~/features/consents/consentLedger';
import { createServerConsent } from '~/features/consents/serverConsents';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { authClient } from '~/features/session/authClient';
import { changeIdentityMarks, markNamedIdentity, persistLocalGuestSession } from '~/features/session/identityMarkers';
import { speakFor } from '~/features/session/ownedApiToken';
import { SettingsScreen } from './SettingsScreen';

const server = standInForTests();
/**
 * Waits until the button is enabled, because the sign-out rows are disabled while a sign-out runs
 * and a press on a disabled button does nothing. The button is looked up again for the press, as
 * it may have been rendered anew.
 */
const press = async (name: string) => {
  await waitFor(() => expect(screen.getByRole('button', { name })).toBeEnabled());
  await fireEvent.press(screen.getByRole('button', { name }));
};
const appears = (text: string | RegExp) => waitFor(() => expect(screen.getByText(text)).toBeTruthy());
const count = async () => (await draftStorage.getAllDrafts()).length;

beforeEach(restart);

/**
 * The mailbox is off for the sign-up call only. The identity marked as named is the user of the
 * session which that call returns.
 */
async function signUp(email: string) {
  server.current.mailbox.on = false;
  const { data } = await authClient.signUp({ email, password: 'seven quiet lamps' });
  server.current.mailbox.on = true;
  await changeIdentityMarks(() => markNamedIdentity(data.session?.user.id ?? ''));
}

test('signing out asks before it takes reports along', async () => {
  await persistLocalGuestSession();
  await draftStorage.saveDraft({ id: 'report' });
  // A trace other than a report: it has to outlive "Cancel" and go with the confirmed sign-out.
  phone.keyValues.set('NAVIGATION_STATE', 'the last place');
  await renderScreens({ Settings: SettingsScreen });

  await press('Sign out');
  await appears('Sign out and remove your reports and chats?');
  await press('Cancel');
  expect(await count()).toBe(1);
  expect(phone.keyValues.has('NAVIGATION_STATE')).toBe(true);

  await press('Sign out');
  await appears('Sign out and remove your reports and chats?');
  await press('Sign out and remove');
  await appears('Signed out');
  expect(await count()).toBe(0);
  expect(phone.keyValues.has('NAVIGATION_STATE')).toBe(false);
});

test('it asks also about reports that cannot be opened now', async () => {
  await persistLocalGuestSession();
  // No readable draft is saved here, only an entry under the fallback key. A question that
  // depended on readable drafts alone would not appear.
  phone.keyValues.set(DRAFT_UNREADABLE_FALLBACK_KEY, '["sealed under a lost key"]');
  await renderScreens({ Settings: SettingsScreen });
  await press('Sign out');
  await appears('Sign out and remove your reports and chats?');
});

// The first two cases have something besides reports that signing out ends. In the other two the
// phone fails or stays silent, and the question must still come, because no answer is not the same
// as nothing to lose.
test.each([
  ['has a Decoy PIN', () => DecoyPinManager.getInstance().setPinConfig('0482', false)],
  ['records with a gesture', () => Storage.saveSettings({ stealthAutoRecordEnabled: true })],
  ['has a phone that refuses to tell', async () => phone.fail('secureStore.get', new Error('busy'))],
  ['has a phone that does not tell', async () => phone.hold('secureStore.get')],
])('it asks also somebody without reports who %s', async (_, prepare) => {
  await persistLocalGuestSession();
  await renderScreens({ Settings: SettingsScreen });
  // Runs after rendering, so that a failing or held read meets the sign-out rather than the first
  // render.
  const tell = await prepare();
  await press('Sign out');
  await appears(/Recording with a gesture is off, too\./);
  // For the held read, this lets it finish. It is called only once the question is on the screen,
  // which proves that the question doesn't wait for the phone.
  tell?.();
  await press('Sign out and remove');
  await appears('Signed out');
});

test('without reports it signs out at once', async () => {
  await persistLocalGuestSession();
  await renderScreens({ Settings: SettingsScreen });
  await press('Sign out');
  await appears('Signed out');
});

test('the server hears of a withdrawn consent before somebody signs out, or they are told that it did not', async () => {
  // The consent belongs to an anonymous account, whose session is handed to speakFor before the
  // server is asked to create anything.
  speakFor((await authClient.signInAnonymously()).data.session);
  const version = 'partner-follow-up.omvera.v1';
  const { id, grantedAt } = await createServerConsent('partner_follow_up', version);
  await recordServerConsent({ id, purpose: 'partner_follow_up', version, grantedAt });
  await withdrawConsent(id);
  await renderScreens({ Settings: SettingsScreen });
  // Set between the withdrawal and the sign-out, so the sign-out can't deliver the withdrawal and
  // has to say so.
  server.current.disturb({ path: '/api/privacy/consents', status: 503 });
  await press('Sign out');
  // Nobody can sign in to an account without a name again.
  await appears(/you cannot reach the cases you have sent again/);
  await press('Sign out and remove');
  await appears('A withdrawal has not arrived');
  await press('Stay signed in');
  server.current.calm();
  // The row stays disabled until the first attempt has ended, and only then can a second one
  // start.
  await waitFor(() => screen.getByRole('button', { name: 'Sign out', disabled: false }));
  await press('Sign out');
  await appears('Sign out for good?');
  await press('Sign out and remove');
  // toEqual also checks the length, so the server must hold exactly one consent, and it must be
  // withdrawn.
  await waitFor(() => expect(server.current.consents.map(({ status }) => status)).toEqual(['withdrawn']));
  await appears('Signed out');
});

test('a phone that the account no longer knows leads to signing in, before all devices can be signed out', async () => {
  await signUp('amina@example.com');
  const container = await renderScreens({ Settings: SettingsScreen, Auth: null });
  // Ends the sessions on the server only. The phone still holds its own, so the row for all
  // devices still shows.
  for (const account of server.current.accounts.all.values()) server.current.accounts.endSessionsOf(account);
  // The accessible name of a row joins title and meta with a full stop: "Sign out of all devices"
  // and "Ends every session of this account".
  await press('Sign out of all devices. Ends every session of this account');
  await press('Sign out everywhere');
  await appears('Sign in again first');
  await press('Sign in');
  await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('Auth'));
});

test('"Assistant replies" goes back to the chat below, and lays no other over it', async () => {
  const switchedOn = { features: { onlineAssistant: true }, onlineAssistantConsentVersion: 'online-assistant.v1' };
  await applyServerConfiguration(server.current, switchedOn);
  const container = await renderScreens({ MainTabs: null, Settings: SettingsScreen });
  // Puts Settings above MainTabs, so there is a chat below to go back to.
  await act(() => container.navigate('Settings'));
  await fireEvent.press(await screen.findByRole('button', { name: /^Assistant replies/ }));
  // Exactly one route may remain: a second MainTabs, or Settings left in the stack, would fail
  // here.
  expect(container.getRootState()?.routes).toMatchObject([{ name: 'MainTabs', params: { screen: 'Support' } }]);
});

test('without a signal no device may already be signed out', async () => {
  await signUp('grace@example.com');
  await renderScreens({ Settings: SettingsScreen });
  // Requests are dropped and the phone also reports no connection, so the two signs of being
  // offline agree.
  server.current.disturb({ path: '/auth', drop: true });
  await act(() => setNetwork({ isConnected: false }));
  await press('Sign out of all devices. Ends every session of this account');
  await press('Sign out everywhere');
  await appears('Something went wrong. Check your connection and try again.');
});

test('online replies can be stopped, and a phone that cannot keep that says so', async () => {
  await grantOnlineAssistantConsent('online-assistant.v1', 'online');
  await renderScreens({ Settings: SettingsScreen });
  // This element serves both attempts, since the row must still be there after the one that could
  // not be saved.
  const row = await screen.findByRole('button', { name: /^Stop online replies/ });

  phone.fail('keyValueStore.set', new Error('full'));
  await fireEvent.press(row);
  await press('Stop');
  await appears(/could not save that you stopped them/);

  phone.heal();
  await fireEvent.press(row);
  await press('Stop');
  await waitFor(() => expect(screen.queryByRole('button', { name: /^Stop online replies/ })).toBeNull());
});
