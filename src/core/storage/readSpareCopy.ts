import { encryptedKeyValueStore } from './encryptedKeyValueStore';
import { LocalEncryptionKeyMissingError } from './localDataKey';

/** The sealed copy of an item that the phone's keystore may lose. With the key lost for good, the copy is lost too. */
export function readSpareCopy(key: string): Promise<string | null> {
  return encryptedKeyValueStore.getItem(key).catch((error) => {
    if (error instanceof LocalEncryptionKeyMissingError) return null;
    throw error;
  });
}
