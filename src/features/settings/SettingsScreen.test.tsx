import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { renderScreens } from 'tests/renderScreens';
import { restart } from 'tests/restart';
import { DRAFT_UNREADABLE_FALLBACK_KEY } from '../../core/storage/storageKeys';
import { grantOnlineAssistantConsent } from '../chat/online/onlineAssistantSettings';
import { draftStorage } from '../drafts/draftStorage';
import { persistLocalGuestSession } from '../session/identityMarkers';
import { SettingsScreen } from './SettingsScreen';

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
const appears = (text: string | RegExp) => waitFor(() => expect(screen.getByText(text)).toBeTruthy());
const count = async () => (await draftStorage.getAllDrafts()).length;

beforeEach(restart);

test('signing out asks before it takes reports along', async () => {
  await persistLocalGuestSession();
  await draftStorage.saveDraft({ id: 'report' });
  phone.keyValues.set('NAVIGATION_STATE', 'the last place');
  await renderScreens({ Settings: SettingsScreen });

  await press('Sign out');
  await appears('Sign out and remove your reports?');
  await press('Cancel');
  expect(await count()).toBe(1);
  expect(phone.keyValues.has('NAVIGATION_STATE')).toBe(true);

  await press('Sign out');
  await appears('Sign out and remove your reports?');
  await press('Sign out and remove');
  await appears('Signed out');
  expect(await count()).toBe(0);
  expect(phone.keyValues.has('NAVIGATION_STATE')).toBe(false);
});

test('it asks also about reports that cannot be opened now', async () => {
  await persistLocalGuestSession();
  phone.keyValues.set(DRAFT_UNREADABLE_FALLBACK_KEY, '["sealed under a lost key"]');
  await renderScreens({ Settings: SettingsScreen });
  await press('Sign out');
  await appears('Sign out and remove your reports?');
});

test('without reports it signs out at once', async () => {
  await persistLocalGuestSession();
  await renderScreens({ Settings: SettingsScreen });
  await press('Sign out');
  await appears('Signed out');
});

test('online replies can be stopped, and a phone that cannot keep that says so', async () => {
  await grantOnlineAssistantConsent('online-assistant.v1', 'online');
  await renderScreens({ Settings: SettingsScreen });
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
