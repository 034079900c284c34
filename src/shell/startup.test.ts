import { waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { noteFirstScreen } from '~/core/startupTiming';
import { RETIRED_STORAGE_KEYS } from '~/core/storage/removeRetiredRecords';
import { DRAFT_MIGRATION_V1_FLAG_KEY } from '~/core/storage/storageKeys';
import { runStartupMaintenance } from './startup';

test('what earlier runs left is tidied up once the first screen is drawn', async () => {
  const [retired = ''] = RETIRED_STORAGE_KEYS;
  phone.keyValues.set(retired, 'old');
  phone.keyValues.set(DRAFT_MIGRATION_V1_FLAG_KEY, 'true');
  const photo = `${phone.cache}ImagePicker/left.jpg`;
  phone.files.set(photo, new Uint8Array([1]));

  await runStartupMaintenance();
  expect(phone.files.has(photo)).toBe(true);
  noteFirstScreen();
  await waitFor(() => expect([phone.files.has(photo), phone.keyValues.has(retired)]).toEqual([false, false]));
});

test('storage that never answers keeps nobody from the numbers to call', async () => {
  const release = phone.hold('keyValueStore.get');
  await runStartupMaintenance();
  release();
});
