// A second copy of each data key. A keystore that does not answer for a moment makes Android's secure store delete what it
// was asked for, or lose every item of the keychain service that is written to. So each copy has a service of its own.
import { crypto } from '~/phone/crypto';
import { secureStore } from '~/phone/secureStore';
import { bytesToBase64 } from './base64';
import { KEYSTORE_TEST_NAME } from './storageKeys';

const spareService = (keyName: string) => `${keyName}_spare`;

/** Rejects while the keystore does not answer: nobody may then believe that it has no key, or go on asking. */
export async function assertKeystoreAnswers(): Promise<void> {
  // A full phone takes no new item, but its keystore opens the one of an earlier time.
  if ((await secureStore.get(KEYSTORE_TEST_NAME, KEYSTORE_TEST_NAME).catch(() => null)) !== null) return;
  const value = bytesToBase64(crypto.randomBytes(9));
  const [writing] = await Promise.allSettled([secureStore.set(KEYSTORE_TEST_NAME, value, KEYSTORE_TEST_NAME)]);
  if ((await secureStore.get(KEYSTORE_TEST_NAME, KEYSTORE_TEST_NAME)) === value) return;
  throw writing.status === 'rejected' ? writing.reason : new Error('The keystore does not answer.');
}

export async function readSpareKey(keyName: string): Promise<string | null> {
  await assertKeystoreAnswers();
  const text = await secureStore.get(keyName, spareService(keyName));
  if (text === null) await assertKeystoreAnswers();
  return text;
}

export function writeSpareKey(keyName: string, text: string): Promise<void> {
  return secureStore.set(keyName, text, spareService(keyName));
}

export async function removeSpareKeys(keyNames: readonly string[]): Promise<void> {
  for (const keyName of keyNames) await secureStore.remove(keyName, spareService(keyName));
  await secureStore.remove(KEYSTORE_TEST_NAME, KEYSTORE_TEST_NAME);
}
