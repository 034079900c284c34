// The one random key of this install, under which everything sensitive is sealed. It lives in the phone's keystore in
// numbered generations: each sealed value names its own, so that a new key never makes older values unreadable.
import { toByteArray } from 'base64-js';
import { crypto } from '../../phone/crypto';
import { device } from '../../phone/device';
import { keyValueStore } from '../../phone/keyValueStore';
import { secureStore } from '../../phone/secureStore';
import { bytesToBase64 } from './base64';
import { failureText } from './failureText';
import { resilientSecureStore } from './resilientSecureStore';
import { createWriteQueue } from './writeQueue';

export const DEVICE_BOUND_LOCAL_ENCRYPTION_KEY_NAME = 'koralune_local_data_aes_key_v1';
export const LOCAL_ENCRYPTION_KEY_GENERATION_POINTER_KEY = 'koralune_local_data_key_generation_v1';
const WEB_FALLBACK_SUFFIX = '_web_fallback';
export const WEB_FALLBACK_LOCAL_ENCRYPTION_KEY_NAME = DEVICE_BOUND_LOCAL_ENCRYPTION_KEY_NAME + WEB_FALLBACK_SUFFIX;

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

/** Whether a keystore says that a key will never work again. */
export function isInvalidatedKeySignal(failure: unknown): boolean {
  const text = failureText(failure);
  return INVALIDATED_KEY_SIGNS.some((sign) => text.includes(sign));
}

/** Rotation and destruction, one after the other. */
const changeKeys = createWriteQueue();
let activeGeneration: number | undefined;
let destruction: Promise<{ deviceBoundKeyDeleted: boolean; webFallbackKeyDeleted: boolean }> | undefined;
/** By key name. Whoever asks for a key at the same moment shares one look into the slow keystore. */
const creations = new Map<string, Promise<Uint8Array>>();
const readings = new Map<string, Promise<Uint8Array>>();

export async function getActiveLocalEncryptionKeyName(): Promise<string> {
  return generationName(await getActiveGeneration());
}

/** From now on values are sealed under a new key; the older ones keep opening what they sealed. */
export function rotateLocalEncryptionKey(): Promise<string> {
  return changeKeys(async () => {
    const next = (await getActiveGeneration()) + 1;
    await keyValueStore.set(LOCAL_ENCRYPTION_KEY_GENERATION_POINTER_KEY, String(next));
    activeGeneration = next;
    return generationName(next);
  });
}

/** Makes everything sealed on this phone unreadable for good. Whoever asks meanwhile shares the run. */
export function destroyDeviceBoundLocalEncryptionKey() {
  destruction ??= changeKeys(destroyAllGenerations).finally(() => {
    destruction = undefined;
  });
  return destruction;
}

async function destroyAllGenerations() {
  await Promise.allSettled(creations.values());
  const generations = (await getActiveGeneration()) + 1;
  const names = Array.from({ length: generations }, (_, generation) => generationName(generation));
  for (const name of names) {
    await keyValueStore.remove(name + WEB_FALLBACK_SUFFIX);
    if (await keyValueStore.get(name + WEB_FALLBACK_SUFFIX)) {
      throw new Error('Web fallback encryption key deletion could not be verified.');
    }
  }
  const isOnPhone = !device.isBrowserRuntime();
  if (isOnPhone) {
    await assertSecureStoreAvailable();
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
    const pointer = await keyValueStore.get(LOCAL_ENCRYPTION_KEY_GENERATION_POINTER_KEY);
    // A change of keys may have set it while the pointer was read.
    activeGeneration ??= Math.max(Number.parseInt(pointer ?? '', 10) || 0, 0);
  }
  return activeGeneration;
}

/** The newest key, made when it is missing. */
export async function getSealingKey(): Promise<{ keyName: string; key: Uint8Array }> {
  let keyName = await getActiveLocalEncryptionKeyName();
  // A name from before a destruction would bring back a key that nobody destroys any more.
  while (destruction) {
    await destruction;
    keyName = await getActiveLocalEncryptionKeyName();
  }
  return { keyName, key: await shared(creations, keyName, readOrCreateKey) };
}

/** The key that a sealed value names; never makes one. */
export async function getOpeningKey(keyName: string): Promise<Uint8Array> {
  await destruction;
  // A seal may be making it at this moment.
  const made = await creations.get(keyName)?.catch(() => null);
  return made ?? shared(readings, keyName, readExistingKey);
}

function shared(
  running: Map<string, Promise<Uint8Array>>,
  keyName: string,
  find: (keyName: string) => Promise<Uint8Array>,
): Promise<Uint8Array> {
  let key = running.get(keyName);
  if (!key) {
    key = find(keyName).finally(() => running.delete(keyName));
    running.set(keyName, key);
  }
  return key;
}

async function readExistingKey(keyName: string): Promise<Uint8Array> {
  const { text } = await readKey(keyName);
  if (!text) throw new LocalEncryptionKeyMissingError();
  return toByteArray(text);
}

async function readOrCreateKey(keyName: string): Promise<Uint8Array> {
  const { text, place } = await readKey(keyName);
  if (text) return toByteArray(text);
  const key = crypto.randomBytes(KEY_LENGTH);
  await place.setItem(keyName, bytesToBase64(key));
  return key;
}

async function readKey(keyName: string) {
  try {
    const place = await getKeyPlace();
    return { text: await place.getItem(keyName), place };
  } catch (cause) {
    throw new LocalEncryptionKeyUnavailableError(cause, keyName);
  }
}

/** An ordinary web page may have no keystore; the phone always needs its own. */
const webFallback = {
  getItem: (keyName: string) => keyValueStore.get(keyName + WEB_FALLBACK_SUFFIX),
  setItem: (keyName: string, text: string) => keyValueStore.set(keyName + WEB_FALLBACK_SUFFIX, text),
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
  creations.clear();
  readings.clear();
}
