// Somebody signs out and hands the phone on. Whoever has it next finds nothing of them: not in the app, not in the copy of "their"
// data, not in a file that was only passing through.
import { phone } from 'tests/phone';
import { standInForTests } from 'tests/server/inJest';
import { app, appears, close, connectTo, openApp, press, setUpPhone } from 'tests/wholeApp';
import { LEGACY_USER_DATA_KEY } from '~/core/storage/storageKeys';

const server = standInForTests();
const amina = { email: 'amina@example.com', password: 'seven quiet lamps' };

afterEach(close);

test('whoever comes after a sign-out finds nothing of the last person', async () => {
  await setUpPhone();
  await connectTo(server.current);
  server.current.mailbox.on = false;
  await app.authClient.signUp(amina);
  const { data } = await app.authClient.signInWithPassword(amina);
  const id = data.session?.user.id ?? '';
  expect(id).not.toBe('');
  await openApp();
  const stealthSettings = { trigger: 'shake', enableVibration: true, enableAutoRecord: true };
  await app.updatePersistedOnboardingState(id, (state) => ({ ...state, stealthSettings }));
  // From older versions.
  await app.Storage.saveSettings({ emergencyContacts: [{ name: 'Njeri' }], stealthHapticsEnabled: false });
  phone.secureItems.set(`default/${LEGACY_USER_DATA_KEY}`, '{"name":"Amina"}');
  const passing = ['Print/statement.pdf', 'DocumentPicker/1/letter.pdf', 'upload-1/photo.jpg'];
  for (const name of passing) phone.files.set(`${phone.cache}${name}`, new Uint8Array([1]));

  await app.act(() => require('tests/phone/links').pretendLinks.arrive('koralune://settings'));
  await appears('Sign out');
  await press('Sign out');
  await appears('Sign out and remove');
  await press('Sign out and remove');
  await appears('Start in private');

  // How the phone vibrates, and what each of its people has set up, stays.
  const { stealthHapticsEnabled, stealthAutoRecordEnabled } = await app.Storage.getSettings();
  expect([stealthHapticsEnabled, stealthAutoRecordEnabled]).toEqual([false, false]);
  expect(phone.keyValues.get('onboarding_state_v1')).toContain(id);
  const { createPrivacyDataExport } =
    require('~/features/privacy/createPrivacyDataExport') as typeof import('~/features/privacy/createPrivacyDataExport');
  const { filePath } = await createPrivacyDataExport();
  const copy = new TextDecoder().decode(phone.files.get(filePath));
  for (const trace of [id, 'Njeri', 'Amina', 'amina']) expect(copy).not.toContain(trace);
  expect([...phone.files.keys()].filter((uri) => passing.some((name) => uri.endsWith(name)))).toEqual([]);
});
