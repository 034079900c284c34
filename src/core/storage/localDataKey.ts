// The one random key of this install, under which everything sensitive is sealed. It lives in the phone's keystore in
// numbered generations: each sealed value names its own, so that a new key never makes older values unreadable.
import { toByteArray } from 'base64-js';
import { crypto } from '~/phone/crypto';
import { device } from '~/phone/device';
import { keyValueStore } from '~/phone/keyValueStore';
import { secureStore } from '~/phone/secureStore';
import { noteFailure } from '../diagnostics/noteFailure';
import { bytesToBase64 } from './base64';
import { failureText } from './failureText';
import { readAgain } from './readAgain';
import { resilientSecureStore } from './resilientSecureStore';
import { assertKeystoreAnswers, readSpareKey, removeSpareKeys, writeSpareKey } from './spareDataKey';
import { createWriteQueue } from './writeQueue';

export const DEVICE_BOUND_LOCAL_ENCRYPTION_KEY_NAME = 'koralune_local_data_aes_key_v1';
export const LOCAL_ENCRYPTION_KEY_GENERATION_POINTER_KEY = 'koralune_local_data_key_generation_v1';
const WEB_FALLBACK_SUFFIX = '_web_fallback';
export const WEB_FALLBACK_LOCAL_ENCRYPTION_KEY_NAME = DEVICE_BOUND_LOCAL_ENCRYPTION_KEY_NAME + WEB_FALLBACK_SUFFIX;

/** After a key's name: something may be sealed with it, so no other key ever gets this name. */
const USED_MARK_SUFFIX = '_used';
/** The same, and the spare copy is stored too. */
const SPARED = 'spared';

const KEY_LENGTH = 32;

const INVALIDATED_KEY_SIGNS = [
  'keypermanentlyinvalidated',
  'key permanently invalidated',
  'key has been permanently invalidated',
  'could not decrypt the value',
  'aeadbadtag',
  'bad_decrypt',
  'unrecoverablekey',
];

/** The key may come back: nothing sealed under it is lost yet. */
export class LocalEncryptionKeyUnavailableError extends Error {
  override name = 'LocalEncryptionKeyUnavailableError';
  readonly keyName: string;
  /** The phone says that the key will never work again. */
  readonly invalidated: boolean;

  constructor(cause: unknown, keyName = DEVICE_BOUND_LOCAL_ENCRYPTION_KEY_NAME) {
    super(cause instanceof Error ? cause.message : 'Local encryption key could not be read.', { cause });
    this.keyName = keyName;
    this.invalidated = isInvalidatedKeySignal(cause);
  }
}

/** The key is gone, and with it everything sealed under it. */
export class LocalEncryptionKeyMissingError extends Error {
  override name = 'LocalEncryptionKeyMissingError';

  constructor() {
    super('Local encryption key is missing; this stored value cannot be read.');
  }
}

/**
 * For good: the keystore answers, and doesn't have it. What a keystore says of a key that it can't read proves nothing, since
 * Android's store says the same of one that is only busy.
 */
export const isKeyLost = (error: unknown) => error instanceof LocalEncryptionKeyMissingError;

/** For the `catch` of a read: what was sealed under a lost key is gone. What only can't be read now is not. */
export function absentIfKeyLost(error: unknown): null {
  if (isKeyLost(error)) return null;
  throw error;
}

/** Whether a keystore says that a key will never work again. */
export function isInvalidatedKeySignal(failure: unknown): boolean {
  const text = failureText(failure);
  return INVALIDATED_KEY_SIGNS.some((sign) => text.includes(sign));
}

/** Rotation and destruction, one after the other. */
const changeKeys = createWriteQueue();
let activeGeneration: number | undefined;
let destruction: Promise<{ deviceBoundKeyDeleted: boolean; webFallbackKeyDeleted: boolean }> | undefined;
/** By key name, every key that was read or made in this run: the store may lose it at any moment. */
const held = new Map<string, Uint8Array>();
/** The names of keys that could not be read when they were last asked for. */
const outOfReach = new Set<string>();
/** By key name. Whoever asks for a key at the same moment shares one look into the slow keystore. */
const creations = new Map<string, Promise<Uint8Array | null>>();
const readings = new Map<string, Promise<Uint8Array | null>>();

export async function getActiveLocalEncryptionKeyName(): Promise<string> {
  return generationName(await getActiveGeneration());
}

/** From now on values are sealed under a new key; the older ones keep opening what they sealed. */
export function rotateLocalEncryptionKey(): Promise<string> {
  return changeKeys(rotate);
}

async function rotate(): Promise<string> {
  const next = (await getActiveGeneration()) + 1;
  await keyValueStore.set(LOCAL_ENCRYPTION_KEY_GENERATION_POINTER_KEY, String(next));
  activeGeneration = next;
  return generationName(next);
}

/** Makes everything sealed on this phone unreadable for good. Whoever asks meanwhile shares the run. */
export function destroyDeviceBoundLocalEncryptionKey() {
  destruction ??= changeKeys(destroyAllGenerations).finally(() => {
    destruction = undefined;
  });
  return destruction;
}

async function destroyAllGenerations() {
  await Promise.allSettled([...creations.values(), ...readings.values()]);
  held.clear();
  outOfReach.clear();
  const generations = (await getActiveGeneration()) + 1;
  const names = Array.from({ length: generations }, (_, generation) => generationName(generation));
  const marks = (await keyValueStore.keys()).filter((key) => key.endsWith(USED_MARK_SUFFIX));
  await keyValueStore.removeMany(marks.filter((key) => key.startsWith(DEVICE_BOUND_LOCAL_ENCRYPTION_KEY_NAME)));
  for (const name of names) {
    await keyValueStore.remove(name + WEB_FALLBACK_SUFFIX);
    if (await keyValueStore.get(name + WEB_FALLBACK_SUFFIX)) {
      throw new Error('Web fallback encryption key deletion could not be verified.');
    }
  }
  const isOnPhone = !device.isBrowserRuntime();
  if (isOnPhone) {
    await assertSecureStoreAvailable();
    await removeSpareKeys(names);
    for (const name of names) {
      await resilientSecureStore.deleteEverywhere(name);
      if (await resilientSecureStore.existsAnywhere(name)) {
        throw new Error('Device-bound encryption key deletion could not be verified.');
      }
    }
  }
  // Last, so that a run that failed half-way still knows every generation when it is tried again.
  await keyValueStore.remove(LOCAL_ENCRYPTION_KEY_GENERATION_POINTER_KEY);
  activeGeneration = 0;
  return { deviceBoundKeyDeleted: isOnPhone, webFallbackKeyDeleted: true };
}

function generationName(generation: number): string {
  return generation === 0
    ? DEVICE_BOUND_LOCAL_ENCRYPTION_KEY_NAME
    : `${DEVICE_BOUND_LOCAL_ENCRYPTION_KEY_NAME}_g${generation}`;
}

async function getActiveGeneration(): Promise<number> {
  if (activeGeneration === undefined) {
    const pointer = await readAgain(() => keyValueStore.get(LOCAL_ENCRYPTION_KEY_GENERATION_POINTER_KEY));
    // A change of keys may have set it while the pointer was read.
    activeGeneration ??= Math.max(Number.parseInt(pointer ?? '', 10) || 0, 0);
  }
  return activeGeneration;
}

/** The newest key, made when there has never been one. */
export async function getSealingKey(): Promise<{ keyName: string; key: Uint8Array }> {
  while (true) {
    // A name from before a destruction would bring back a key that nobody destroys any more.
    while (destruction) await destruction;
    const keyName = await getActiveLocalEncryptionKeyName();
    if (destruction) continue;
    const key = await shared(creations, keyName, findOrMakeKey);
    if (key) return { keyName, key };
    await changeKeys(async () => {
      if (keyName === (await getActiveLocalEncryptionKeyName())) await rotate();
    });
  }
}

/** What is sealed under such a key only seems lost: nobody may offer to remove it. */
export const isSomeDataKeyOutOfReach = () => outOfReach.size > 0;

/** The key that a sealed value names; never makes one. */
export async function getOpeningKey(keyName: string): Promise<Uint8Array> {
  await destruction;
  // A seal may be making it at this moment.
  const made = await creations.get(keyName)?.catch(() => null);
  const key = made ?? (await shared(readings, keyName, findKey));
  if (key) return key;
  throw new LocalEncryptionKeyMissingError();
}

function shared(
  running: Map<string, Promise<Uint8Array | null>>,
  keyName: string,
  find: (keyName: string) => Promise<Uint8Array | null>,
): Promise<Uint8Array | null> {
  let key = running.get(keyName);
  if (!key) {
    key = find(keyName).finally(() => running.delete(keyName));
    running.set(keyName, key);
  }
  return key;
}

/** `null` when the key was there once: it may come back, so another one needs another name. */
async function findOrMakeKey(keyName: string): Promise<Uint8Array | null> {
  const found = await findKey(keyName);
  if (found) return found;
  if (await isUsed(keyName)) return null;
  const key = crypto.randomBytes(KEY_LENGTH);
  const text = bytesToBase64(key);
  const place = await getKeyPlace();
  try {
    await place.setItem(keyName, text);
    if (place === resilientSecureStore) await keyValueStore.set(keyName + USED_MARK_SUFFIX, '1');
  } catch (error) {
    // It may be gone at the next start, so nothing may be sealed with it.
    await place.deleteItem(keyName).catch(() => undefined);
    throw error;
  }
  if (place === resilientSecureStore) await keepSpare(keyName, text);
  held.set(keyName, key);
  return key;
}

/** Rejects as long as there may be a key that only does not show. */
async function findKey(keyName: string): Promise<Uint8Array | null> {
  const known = held.get(keyName);
  if (known) return known;
  const look = () => lookForKey(keyName);
  try {
    // While the trouble lasts, each record that is read would wait for the further tries.
    const key = await (outOfReach.has(keyName) ? look() : readAgain(look));
    if (key) held.set(keyName, key);
    outOfReach.delete(keyName);
    return key;
  } catch (cause) {
    outOfReach.add(keyName);
    throw new LocalEncryptionKeyUnavailableError(cause, keyName);
  }
}

async function lookForKey(keyName: string): Promise<Uint8Array | null> {
  const place = await getKeyPlace();
  const [stored] = await Promise.allSettled([place.getItem(keyName)]);
  let text = stored.status === 'fulfilled' ? stored.value : null;
  if (place === resilientSecureStore) {
    if (text) await keepSpare(keyName, text);
    else if (await isUsed(keyName)) text = await bringBackSpare(keyName);
    else await assertKeystoreAnswers();
  }
  if (!text && stored.status === 'rejected') throw stored.reason;
  return text ? toByteArray(text) : null;
}

async function bringBackSpare(keyName: string): Promise<string | null> {
  const text = await readSpareKey(keyName);
  // It may fail in silence: the next start finds the spare copy again.
  if (text) {
    await resilientSecureStore
      .setItem(keyName, text)
      .catch((error) => noteFailure('data key could not be put back', error));
  }
  return text;
}

const isUsed = async (keyName: string) => (await keyValueStore.get(keyName + USED_MARK_SUFFIX)) !== null;

/** It may fail in silence: the next start tries again. */
async function keepSpare(keyName: string, text: string): Promise<void> {
  try {
    const name = keyName + USED_MARK_SUFFIX;
    if ((await keyValueStore.get(name)) === SPARED) return;
    await writeSpareKey(keyName, text);
    await keyValueStore.set(name, SPARED);
  } catch (error) {
    noteFailure('spare copy of the data key could not be stored', error);
  }
}

/** An ordinary web page may have no keystore; the phone always needs its own. */
const webFallback = {
  getItem: (keyName: string) => keyValueStore.get(keyName + WEB_FALLBACK_SUFFIX),
  setItem: (keyName: string, text: string) => keyValueStore.set(keyName + WEB_FALLBACK_SUFFIX, text),
  deleteItem: (keyName: string) => keyValueStore.remove(keyName + WEB_FALLBACK_SUFFIX),
};

async function getKeyPlace() {
  if (device.isBrowserRuntime()) {
    const isAvailable = await secureStore.isAvailable?.().catch(() => false);
    return isAvailable ? resilientSecureStore : webFallback;
  }
  await assertSecureStoreAvailable();
  return resilientSecureStore;
}

async function assertSecureStoreAvailable(): Promise<void> {
  if ((await secureStore.isAvailable?.()) === false) {
    throw new Error('SecureStore is not available for encrypted local persistence.');
  }
}

export async function assertDeviceBoundLocalEncryptionAvailable(): Promise<void> {
  if (device.isBrowserRuntime()) {
    throw new Error('Device-bound encrypted local persistence is unavailable on web.');
  }
  await assertSecureStoreAvailable();
}

/** Forgets what a new start of the app would not know. */
export function __resetEncryptedKeyValueStoreForTests(): void {
  activeGeneration = undefined;
  destruction = undefined;
  held.clear();
  outOfReach.clear();
  creations.clear();
  readings.clear();
}
