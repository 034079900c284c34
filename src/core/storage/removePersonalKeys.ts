/*
 * Deletes a person's entries from the encrypted key-value store and then their secure items one by
 * one, stopping at the first deletion that rejects.
 */
import { encryptedKeyValueStore } from './encryptedKeyValueStore';
import { deleteEverywhere } from './resilientSecureStore';
import { isPersonal, personalItems } from './storageKeys';

/** Rejects when something may still be there. */
export async function removePersonalKeys(): Promise<void> {
  const personal = (await encryptedKeyValueStore.getAllKeys()).filter(isPersonal);
  if (personal.length > 0) await encryptedKeyValueStore.multiRemove(personal);
  for (const item of personalItems()) await deleteEverywhere(item);
}
