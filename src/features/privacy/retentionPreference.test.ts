/*
 * Checks how the retention policy is read, taken over from an older number of days, and saved.
 * Each row of the table puts an old value, a new one or neither into storage and reads twice.
 */
import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { getPrivacyRetentionPreference, savePrivacyRetentionPreference } from './retentionPreference';

/**
 * Spelled out rather than imported: if a key changed in the app, values stored on phones would no
 * longer be found, and the rows below would fail.
 */
const KEY = 'kora_lune_privacy_retention_policy';
const OLD_KEY = 'kora_lune_privacy_retention_preference';

beforeEach(restart);

test.each([
  [null, null, 'local-manual-v1'],
  ['30', null, 'local-30-days-v1'],
  ['7', 'nonsense', 'local-manual-v1'],
  ['30', 'local-90-days-v1', 'local-90-days-v1'],
])('"%s" days of old and "%s" stored read as %s', async (old, stored, policy) => {
  if (old) phone.keyValues.set(OLD_KEY, old);
  if (stored) await encryptedKeyValueStore.setItem(KEY, stored);
  expect(await getPrivacyRetentionPreference()).toBe(policy);
  // The first read must have stored its answer, so the second one finds a policy and no longer
  // needs the old value.
  expect(await encryptedKeyValueStore.getItem(KEY)).toBe(policy);
  expect(await getPrivacyRetentionPreference()).toBe(policy);
});

test('only the approved policy can be chosen', async () => {
  await savePrivacyRetentionPreference('local-manual-v1');
  await expect(savePrivacyRetentionPreference('local-30-days-v1')).rejects.toThrow(
    'Automatic retention is unavailable',
  );
  expect(await getPrivacyRetentionPreference()).toBe('local-manual-v1');
});
