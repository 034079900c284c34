// The configuration in use: the built-in one, changed by a stored override and by the maker's server. It is never
// changed in place but replaced as a whole, and only by a document that the endpoint policy accepts.

import { TUNED_ARTIFACT_CONTROLS } from '~/data/tunedArtifactControls';
import { keyValueStore } from '~/phone/keyValueStore';
import { createListeners } from '../createListeners';
import { noteFailure } from '../diagnostics/noteFailure';
import { abortAfter } from '../server/abortAfter';
import { plainFetch } from '../server/plainFetch';
import { RUNTIME_CONFIG_OVERRIDE_KEY } from '../storage/storageKeys';
import { validateEndpoints } from './endpointPolicy';
import { appConfig } from './env';
import {
  buildBundledSnapshot,
  type RuntimeConfigSnapshot,
  resolveRuntimeConfig,
  withExpiryEnforced,
} from './resolveRuntimeConfig';
import { type RuntimeConfigDocument, runtimeConfigDocumentSchema } from './runtimeConfigSchema';

export type { RuntimeConfigSnapshot } from './resolveRuntimeConfig';
export type { LocalAiRuntimeControl, RuntimeConfigDocument } from './runtimeConfigSchema';

type Listener = (snapshot: RuntimeConfigSnapshot) => void;

const LONGEST_TICK_MS = 60_000;

const bundled = buildBundledSnapshot(appConfig, TUNED_ARTIFACT_CONTROLS);
let current = bundled;
let hydrated = false;
/** The server has not answered yet, or not when it was asked last: there was no line, or it was in trouble. */
let isUnanswered = Boolean(appConfig.remoteConfig.url);
const listeners = createListeners<[snapshot: RuntimeConfigSnapshot]>();
const hydrationListeners = createListeners();

export function getRuntimeConfigSnapshot(): RuntimeConfigSnapshot {
  return enforceRuntimeConfigExpiry();
}

/** Calls the listener at once with the current snapshot, on every change, and whenever the server was asked in vain. */
export function subscribeToRuntimeConfig(listener: Listener): () => void {
  enforceRuntimeConfigExpiry();
  const stop = listeners.add(listener);
  try {
    listener(current);
  } catch (error) {
    noteFailure('listener failed', error);
  }
  return stop;
}

export function isRuntimeConfigHydrated(): boolean {
  return hydrated;
}

/** The server has said nothing since the app was opened, and still may. True also before it was first asked. */
export function isRuntimeConfigUnanswered(): boolean {
  return isUnanswered && current.source !== 'remote';
}

/** Called once, when the first question to the server is over. Afterwards use `isRuntimeConfigHydrated`. */
export function subscribeToRuntimeConfigHydrated(listener: () => void): () => void {
  return hydrationListeners.add(listener);
}

/** Switches the on-device model off once its time is over. */
export function enforceRuntimeConfigExpiry(now = Date.now()): RuntimeConfigSnapshot {
  const enforced = withExpiryEnforced(current, now);
  if (enforced !== current) replace(enforced);
  return current;
}

/** The start: what was stored on the phone, then what the server says now. */
export async function hydrateRuntimeConfig(): Promise<RuntimeConfigSnapshot> {
  try {
    await applyStoredOverride().finally(() =>
      // Without the server the app goes on with what it has.
      refreshRemoteRuntimeConfig().catch((error) => noteFailure('remote runtime config unavailable', error)),
    );
    return current;
  } finally {
    if (!hydrated) {
      hydrated = true;
      hydrationListeners.tell();
    }
  }
}

async function applyStoredOverride() {
  const text = await keyValueStore.get(RUNTIME_CONFIG_OVERRIDE_KEY);
  if (text === null) return;
  try {
    replace(resolve(runtimeConfigDocumentSchema.parse(JSON.parse(text)), 'override'));
  } catch (error) {
    noteFailure('discarding invalid runtime config override', error);
    await keyValueStore.remove(RUNTIME_CONFIG_OVERRIDE_KEY);
  }
}

export async function refreshRemoteRuntimeConfig(): Promise<RuntimeConfigSnapshot> {
  const { url } = appConfig.remoteConfig;
  if (!url) return enforceRuntimeConfigExpiry();
  const { signal, stop } = abortAfter(appConfig.api.timeoutMs);
  let hasAnswer = false;
  try {
    const response = await plainFetch(url, { signal });
    const text = await response.text();
    hasAnswer = response.status < 500;
    if (!response.ok) throw new Error(`Runtime config refresh failed with ${response.status}`);
    const document = runtimeConfigDocumentSchema.parse(JSON.parse(text));
    current = resolve(document, 'remote');
    return current;
  } finally {
    stop();
    isUnanswered = !hasAnswer;
    // Also of an answer that can't be used: nothing waits for another one then.
    listeners.tell(current);
  }
}

/**
 * Checks every minute whether something has expired, and asks the server once per refresh period, until the returned
 * function is called.
 */
export function startRuntimeConfigRefreshLoop(onError?: (error: unknown) => void): () => void {
  const period = Math.max(1, appConfig.remoteConfig.refreshSeconds) * 1000;
  let nextFetch = Date.now() + period;
  const failures = createListeners<[error: unknown]>();
  if (onError) failures.add(onError);
  let stopped = false;
  let timer: ReturnType<typeof setTimeout>;

  const tick = async () => {
    try {
      enforceRuntimeConfigExpiry();
      if (appConfig.remoteConfig.url && Date.now() >= nextFetch) {
        nextFetch = Date.now() + period;
        await refreshRemoteRuntimeConfig();
      }
    } catch (error) {
      failures.tell(error);
    }
    if (!stopped) schedule();
  };
  const schedule = () => {
    timer = setTimeout(tick, Math.min(period, LONGEST_TICK_MS));
  };
  schedule();
  return () => {
    stopped = true;
    clearTimeout(timer);
  };
}

export async function setRuntimeConfigOverride(document: RuntimeConfigDocument): Promise<RuntimeConfigSnapshot> {
  const valid = runtimeConfigDocumentSchema.parse(document);
  const next = resolve(valid, 'override');
  await keyValueStore.set(RUNTIME_CONFIG_OVERRIDE_KEY, JSON.stringify(valid));
  replace(next);
  return current;
}

/** Goes back to what is built in; the server's values come with the next refresh. */
export async function clearRuntimeConfigOverride(): Promise<RuntimeConfigSnapshot> {
  await keyValueStore.remove(RUNTIME_CONFIG_OVERRIDE_KEY);
  replace(bundled);
  return current;
}

/** Throws without having changed anything. */
function resolve(document: RuntimeConfigDocument, source: 'override' | 'remote'): RuntimeConfigSnapshot {
  const next = resolveRuntimeConfig(document, source, current, TUNED_ARTIFACT_CONTROLS, Date.now());
  validateEndpoints(next, appConfig.releaseEndpointPolicy);
  return next;
}

function replace(next: RuntimeConfigSnapshot) {
  current = next;
  listeners.tell(next);
}
