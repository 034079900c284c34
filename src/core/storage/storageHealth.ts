// Finds out whether this phone can keep what the app has to protect. It speaks to the phone's stores directly, and its
// code tells only what failed, never what is stored.

import { storageCheckCopy } from '~/i18n/storageCheckCopy';
import { keyValueStore } from '~/phone/keyValueStore';
import { secureStore } from '~/phone/secureStore';
import { copyText } from '../copyText';
import { showAlert } from '../dialogs/dialogs';
import { LEGACY_SETTINGS_KEY, LOCAL_GUEST_ITEM, PREFERENCES_PROBE_KEY, STORAGE_PROBE_KEY } from './storageKeys';

/** Used by nothing else, so that a damaged item of the app cannot spoil the probe. */
const STORAGE_PROBE_FRESH_KEYCHAIN = 'koralune_storage_probe_v1';
const PROBE_VALUE = 'probe-v1';
const APP_ITEMS = [LEGACY_SETTINGS_KEY, LOCAL_GUEST_ITEM];

/** Searched in this order in the keystore's error message. */
const ERROR_HINTS: readonly (readonly [RegExp, string])[] = [
  [/is not a \w*Entry/i, 'ALIAS_TYPE'],
  [/couldn't be cast/i, 'ALIAS_CAST'],
  [/permanently invalidated/i, 'KEY_INVALIDATED'],
  [/authenticat/i, 'AUTH'],
  [/keystore/i, 'KEYSTORE'],
  [/BadPadding|AEADBadTag|tag mismatch/i, 'BAD_TAG'],
  [/Could not parse|JSON/i, 'BAD_JSON'],
];

type ProbeResult = { ok: boolean; status: string };
export type StorageHealth = { ok: boolean; probes: Record<'app' | 'fresh' | 'prefs', ProbeResult>; code: string };

type LanguageCode = keyof typeof storageCheckCopy;

export async function checkStorageHealth(): Promise<StorageHealth> {
  const probes = {
    app: await probeAppItems(),
    fresh: await probeWriting({
      set: () => secureStore.set(STORAGE_PROBE_KEY, PROBE_VALUE, STORAGE_PROBE_FRESH_KEYCHAIN),
      get: () => secureStore.get(STORAGE_PROBE_KEY, STORAGE_PROBE_FRESH_KEYCHAIN),
      remove: () => secureStore.remove(STORAGE_PROBE_KEY, STORAGE_PROBE_FRESH_KEYCHAIN),
    }),
    prefs: await probeWriting({
      set: () => keyValueStore.set(PREFERENCES_PROBE_KEY, PROBE_VALUE),
      get: () => keyValueStore.get(PREFERENCES_PROBE_KEY),
      remove: () => keyValueStore.remove(PREFERENCES_PROBE_KEY),
    }),
  };
  const statuses = Object.entries(probes).map(([name, probe]) => `${name}=${probe.status}`);
  return {
    ok: Object.values(probes).every((probe) => probe.ok),
    probes,
    code: ['KL-STORE-2', 'android', ...statuses].join(' '),
  };
}

/** Only reads; changes nothing. */
async function probeAppItems(): Promise<ProbeResult> {
  try {
    for (const item of APP_ITEMS) {
      if ((await secureStore.get(item)) !== null) return { ok: true, status: 'OK' };
    }
    return { ok: true, status: 'EMPTY' };
  } catch (error) {
    return failure('read', error);
  }
}

async function probeWriting(place: {
  set(): Promise<void>;
  get(): Promise<string | null>;
  remove(): Promise<void>;
}): Promise<ProbeResult> {
  let step = 'set';
  try {
    await place.set();
    step = 'get';
    const value = await place.get();
    step = 'delete';
    const [removal] = await Promise.allSettled([place.remove()]);
    if (value !== PROBE_VALUE) return { ok: false, status: 'verify:MISMATCH' };
    if (removal.status === 'rejected') throw removal.reason;
    return { ok: true, status: 'OK' };
  } catch (error) {
    return failure(step, error);
  }
}

function failure(step: string, error: unknown): ProbeResult {
  return { ok: false, status: `${step}:${describeStorageError(error)}` };
}

/** The error's kind, and a hint when its words fit one. */
export function describeStorageError(error: unknown): string {
  const { code, name, message } = (error ?? {}) as { code?: unknown; name?: unknown; message?: unknown };
  const kind = [code, name].find((text) => typeof text === 'string' && /^\w{1,64}$/.test(text)) ?? 'UNKNOWN';
  const hint = ERROR_HINTS.find(([pattern]) => typeof message === 'string' && pattern.test(message))?.[1];
  return hint ? `${kind}:${hint}` : `${kind}`;
}

export function summarizeStorageHealth(
  { ok, code }: StorageHealth,
  language: LanguageCode,
): { title: string; message: string } {
  const copy = storageCheckCopy[language];
  return {
    title: ok ? copy.okTitle : copy.problemTitle,
    message: `${ok ? copy.okBody : copy.problemBody}\n\n${code}`,
  };
}

/** Gives the code at once, while the dialog is still on screen; null when the check could not run. */
export async function runStorageCheckWithPrompt(language: LanguageCode, onCopied?: () => void): Promise<string | null> {
  const copy = storageCheckCopy[language];
  const health = await checkStorageHealth().catch(() => null);
  if (!health) {
    showAlert(copy.problemTitle, copy.failed);
    return null;
  }
  const { title, message } = summarizeStorageHealth(health, language);
  // If the code can't be copied, it can still be read on the screen.
  const copyCode = () => copyText(health.code).then(onCopied, () => undefined);
  showAlert(title, message, [
    { text: copy.copy, onPress: copyCode },
    { text: copy.close, style: 'cancel' },
  ]);
  return health.code;
}
