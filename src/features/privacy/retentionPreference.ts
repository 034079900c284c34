// How long the person wants their data kept on this phone. Nothing deletes by age yet: the policies that would wait for a
// legal approval.
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { absentIfKeyLost } from '~/core/storage/localDataKey';
import { createPersonalWriteQueue } from '~/core/storage/personalWriteQueue';
import { LEGACY_PRIVACY_RETENTION_PREFERENCE_KEY, PRIVACY_RETENTION_POLICY_KEY } from '~/core/storage/storageKeys';
import { keyValueStore } from '~/phone/keyValueStore';

export type PrivacyRetentionPolicyId = 'local-30-days-v1' | 'local-90-days-v1' | 'local-manual-v1';

export const MANUAL_RETENTION: PrivacyRetentionPolicyId = 'local-manual-v1';
/**
 * Typed as plain strings so that `includes` accepts whatever text was stored; `isPolicy` then
 * narrows it to the union.
 */
const POLICIES: readonly string[] = ['local-30-days-v1', 'local-90-days-v1', MANUAL_RETENTION];

const isPolicy = (value: string | null): value is PrivacyRetentionPolicyId => POLICIES.includes(value ?? '');

/**
 * Reading can write as well, when it takes over an old value, so reads and saves share this one
 * queue.
 */
const inTurn = createPersonalWriteQueue();

/** Also reads the number of days that earlier versions stored. */
export const getPrivacyRetentionPreference = () => inTurn(readPreference);

async function readPreference(): Promise<PrivacyRetentionPolicyId> {
  const stored = await encryptedKeyValueStore.getItem(PRIVACY_RETENTION_POLICY_KEY).catch(absentIfKeyLost);
  // A stored text that is no known policy counts as none and is overwritten below.
  if (isPolicy(stored)) return stored;
  const days = await keyValueStore.get(LEGACY_PRIVACY_RETENTION_PREFERENCE_KEY);
  // '30' becomes 'local-30-days-v1', while '7' or no value at all becomes the manual policy.
  const policy = days === '30' || days === '90' ? (`local-${days}-days-v1` as const) : MANUAL_RETENTION;
  await encryptedKeyValueStore.setItem(PRIVACY_RETENTION_POLICY_KEY, policy);
  // Removed only after the policy was stored: if that write fails, the days are still there for
  // the next read.
  if (days !== null) await keyValueStore.remove(LEGACY_PRIVACY_RETENTION_PREFERENCE_KEY);
  return policy;
}

export async function savePrivacyRetentionPreference(policy: PrivacyRetentionPolicyId): Promise<void> {
  // Reading may return a policy with days, so the type allows one here, but it is refused before
  // anything is written.
  if (policy !== MANUAL_RETENTION) {
    throw new Error('Automatic retention is unavailable until its legal policy is approved.');
  }
  await inTurn(() => encryptedKeyValueStore.setItem(PRIVACY_RETENTION_POLICY_KEY, policy));
}
