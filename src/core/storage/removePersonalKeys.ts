import { encryptedKeyValueStore } from './encryptedKeyValueStore';
import { PERSONAL_KEY_PREFIXES, PERSONAL_KEYS } from './storageKeys';

/** Rejects when something may still be there. */
export async function removePersonalKeys(): Promise<void> {
  const keys = await encryptedKeyValueStore.getAllKeys();
  const personal = keys.filter(
    (key) => PERSONAL_KEYS.includes(key) || PERSONAL_KEY_PREFIXES.some((prefix) => key.startsWith(prefix)),
  );
  if (personal.length > 0) await encryptedKeyValueStore.multiRemove(personal);
}
