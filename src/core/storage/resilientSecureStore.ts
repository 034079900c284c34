// Small secrets in the phone's keystore. On some phones the default keychain service stops taking writes; from then
// on every item goes to a second service. Reads look there first, so a copy there is always the newest.
import { keyValueStore } from '~/phone/keyValueStore';
import { secureStore } from '~/phone/secureStore';
import { noteFailure, passOn } from '../diagnostics/noteFailure';
import { failureText } from './failureText';
import { DEFAULT_SERVICE_BROKEN_FLAG_KEY } from './storageKeys';

const FALLBACK_KEYCHAIN_SERVICE = 'koralune.v2';
const KEYCHAIN_SERVICE_GENERATIONS = [undefined, FALLBACK_KEYCHAIN_SERVICE];

const KEYSTORE_WRITE_SIGNS = [
  'could not encrypt',
  'encrypt',
  'keystore',
  'secretkeyentry',
  'writing to key',
  'keypermanentlyinvalidated',
  'invalidkey',
  'unrecoverablekey',
  'android.security',
  'cipher',
];

/** Set when the mark in storage could not be written. */
let isKnownBroken = false;

export async function resilientGetItem(key: string): Promise<string | null> {
  const [fallback] = await Promise.allSettled([secureStore.get(key, FALLBACK_KEYCHAIN_SERVICE)]);
  if (fallback.status === 'fulfilled') return fallback.value ?? secureStore.get(key);
  if (await isDefaultServiceBroken()) throw fallback.reason;
  const value = await secureStore.get(key).catch(passOn('secure store read failed under both services'));
  if (value !== null) return value;
  // The item may lie where we could not look: whoever takes this for "no key" makes a new one and loses everything.
  throw fallback.reason;
}

/** Tells which service now holds the value. */
export async function resilientSetItem(
  key: string,
  value: string,
  { fallbackOnly = false } = {},
): Promise<'default' | 'fallback'> {
  const setFallback = async () => {
    await secureStore.set(key, value, FALLBACK_KEYCHAIN_SERVICE);
    return 'fallback' as const;
  };
  if (fallbackOnly || (await isDefaultServiceBroken())) return setFallback();

  const [copy] = await Promise.allSettled([secureStore.get(key, FALLBACK_KEYCHAIN_SERVICE)]);
  if (copy.status === 'fulfilled' && copy.value !== null) return setFallback();
  try {
    await secureStore.set(key, value);
  } catch (error) {
    if (!isKeystoreWriteError(error)) throw error;
    noteFailure('default secure store service cannot write; switching to fallback service', error);
    await markDefaultServiceBroken();
    return setFallback();
  }
  // The service that could not be read may hold an older copy, which would be read before this value.
  if (copy.status === 'rejected') await secureStore.remove(key, FALLBACK_KEYCHAIN_SERVICE).catch(setFallback);
  return 'default';
}

/** Tries both services, then throws the first error. */
export async function deleteEverywhere(key: string): Promise<void> {
  const outcomes = await Promise.allSettled(
    KEYCHAIN_SERVICE_GENERATIONS.map((service) => secureStore.remove(key, service)),
  );
  const failure = outcomes.find((outcome) => outcome.status === 'rejected');
  if (failure) throw failure.reason;
}

export const resilientDeleteItem = deleteEverywhere;

/** Never fails: a service that cannot be read counts as empty. */
export async function existsAnywhere(key: string): Promise<boolean> {
  const outcomes = await Promise.allSettled(
    KEYCHAIN_SERVICE_GENERATIONS.map((service) => secureStore.get(key, service)),
  );
  return outcomes.some((outcome) => outcome.status === 'fulfilled' && Boolean(outcome.value));
}

export function isKeystoreWriteError(error: unknown): boolean {
  const code = failureText((error as { code?: unknown } | null | undefined)?.code);
  const text = failureText(error);
  return KEYSTORE_WRITE_SIGNS.some((sign) => text.includes(sign) || code.includes(sign));
}

async function isDefaultServiceBroken(): Promise<boolean> {
  return isKnownBroken || (await keyValueStore.get(DEFAULT_SERVICE_BROKEN_FLAG_KEY).catch(() => null)) === '1';
}

async function markDefaultServiceBroken(): Promise<void> {
  await keyValueStore.set(DEFAULT_SERVICE_BROKEN_FLAG_KEY, '1').catch(() => {
    isKnownBroken = true;
  });
}

export const resilientSecureStore = {
  getItem: resilientGetItem,
  setItem: resilientSetItem,
  deleteItem: resilientDeleteItem,
  deleteEverywhere,
  existsAnywhere,
};

export function __resetResilientSecureStoreForTests(): void {
  isKnownBroken = false;
}
