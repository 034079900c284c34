// The key-value store for whatever nobody else may read. Each value is sealed under its own key, so that it opens in no
// other place; plain values of older versions are sealed when they are first read.
import { keyValueStore } from '~/phone/keyValueStore';
import { registerAppResetHandler } from '../appReset';
import { assertDeviceBoundLocalEncryptionAvailable } from './localDataKey';
import {
  decryptLocalDataString,
  encryptLocalDataString,
  isEncryptedActivePersistenceKey,
  isEncryptedKeyValueStoreEnvelope,
} from './localEncryption';
import { readAgain } from './readAgain';

/** How many writes and removals have begun: sealing an old value in place must not undo one of them. */
let changes = 0;

async function getItem(key: string): Promise<string | null> {
  await assertUsable(key);
  const stored = await readAgain(() => keyValueStore.get(key));
  if (!stored) return null;
  const text = await decryptLocalDataString(key, stored);
  // Only what was not sealed comes back as it is.
  return text === stored ? sealInPlace(key, stored) : text;
}

async function sealInPlace(key: string, plain: string): Promise<string | null> {
  const sealed = await encryptLocalDataString(key, plain);
  const changesBefore = changes;
  const isCurrent = (await keyValueStore.get(key)) === plain && changes === changesBefore;
  if (!isCurrent) return getItem(key);
  await keyValueStore.set(key, sealed);
  if (!isEncryptedKeyValueStoreEnvelope(await keyValueStore.get(key))) {
    throw new Error('Encrypted storage migration could not be verified.');
  }
  return plain;
}

const writing = new Set<Promise<void>>();

/** For whoever removes records: what is being written now would land afterwards. */
async function whenWritten(): Promise<void> {
  await Promise.allSettled(writing);
}
registerAppResetHandler(whenWritten);

function setItem(key: string, value: string): Promise<void> {
  const write = sealAndSet(key, value).finally(() => writing.delete(write));
  writing.add(write);
  return write;
}

async function sealAndSet(key: string, value: string): Promise<void> {
  await assertUsable(key);
  const sealed = await encryptLocalDataString(key, value);
  changes += 1;
  await keyValueStore.set(key, sealed);
}

/** Removing needs no key, so it works whatever the keystore does. */
async function removeItem(key: string): Promise<void> {
  changes += 1;
  await keyValueStore.remove(key);
}

async function multiRemove(keys: readonly string[]): Promise<void> {
  changes += 1;
  await keyValueStore.removeMany([...keys]);
}

function multiGet(keys: readonly string[]): Promise<[key: string, value: string | null][]> {
  return Promise.all(keys.map(async (key): Promise<[string, string | null]> => [key, await getItem(key)]));
}

async function assertUsable(key: string): Promise<void> {
  if (isEncryptedActivePersistenceKey(key)) await assertDeviceBoundLocalEncryptionAvailable();
}

export const encryptedKeyValueStore = {
  getItem,
  setItem,
  removeItem,
  multiGet,
  multiRemove,
  whenWritten,
  /** Every key of the phone's key-value store, sealed or not. */
  getAllKeys: () => keyValueStore.keys(),
};
