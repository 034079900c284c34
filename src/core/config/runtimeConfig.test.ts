/*
 * Exercises the runtime configuration through its exported functions, with `fetch` replaced and
 * the phone's storage readable and breakable from the tests. Values go in as a stored text or a
 * server answer and are judged by the snapshot, the stored key and what listeners were told. The
 * tests imported at the top share one module state, so each starts by going back to the built-in
 * configuration, offline. Only the hydration test loads a fresh module, because being hydrated
 * can't be undone.
 */
import { phone } from 'tests/phone';
import {
  clearRuntimeConfigOverride,
  getRuntimeConfigSnapshot,
  hydrateRuntimeConfig,
  refreshRemoteRuntimeConfig,
  setRuntimeConfigOverride,
  startRuntimeConfigRefreshLoop,
  subscribeToRuntimeConfig,
} from './runtimeConfig';

/**
 * Must equal the key the module uses: a text planted under another key would never be read or
 * removed.
 */
const OVERRIDE_KEY = '@koralune_runtime_config_override';
const fetched = jest.spyOn(globalThis, 'fetch');
/**
 * Builds a new `Response` for each call, since a body can be read only once and some tests fetch
 * twice.
 */
const answer = (document: unknown, status = 200) =>
  fetched.mockImplementation(async () => new Response(JSON.stringify(document), { status }));

beforeEach(async () => {
  fetched.mockReset().mockRejectedValue(new TypeError('offline'));
  await clearRuntimeConfigOverride();
});

test('hydration asks the server and ends whatever happens, and tells it once', async () => {
  const told = jest.fn();
  // As at a start of the app.
  jest.resetModules();
  const config = require('./runtimeConfig') as typeof import('./runtimeConfig');
  config.subscribeToRuntimeConfigHydrated(told);
  expect(config.isRuntimeConfigHydrated()).toBe(false);
  // The read fails outside the inner `try` of `applyStoredOverride`, so the error reaches the
  // caller. The server is still asked in `finally`, which is why the promise rejects although the
  // snapshot is already remote.
  phone.fail('keyValueStore.get', new Error('locked'), { times: 1 });
  answer({ features: { caseSubmission: true } });
  await expect(config.hydrateRuntimeConfig()).rejects.toThrow('locked');
  expect(config.isRuntimeConfigHydrated()).toBe(true);
  expect(config.getRuntimeConfigSnapshot()).toMatchObject({ source: 'remote', features: { caseSubmission: true } });
  await expect(config.hydrateRuntimeConfig()).resolves.toMatchObject({ source: 'remote' });
  expect(told).toHaveBeenCalledTimes(1);
});

test('a stored override comes back trimmed after a restart, and the server’s word is laid over it', async () => {
  await setRuntimeConfigOverride({ apiBaseUrl: ' http://10.0.2.2/api ', features: { partnerRouting: true } });
  // Kept aside because clearing removes the key as well as the values in memory. Putting the text
  // back afterwards leaves what a restart would find.
  const stored = phone.keyValues.get(OVERRIDE_KEY) ?? '';
  await clearRuntimeConfigOverride();
  phone.keyValues.set(OVERRIDE_KEY, stored);
  answer({ features: { caseSubmission: true }, unknown: 1 });
  await expect(hydrateRuntimeConfig()).resolves.toMatchObject({
    source: 'remote',
    apiBaseUrl: 'http://10.0.2.2/api',
    features: { partnerRouting: true, caseSubmission: true, onlineAssistant: false },
  });
});

test.each([
  'not json',
  '{"apiBaseUrl":"your server"}',
  '{"apiBaseUrl":"ftp://files.example"}',
  '{"environment":"production"}',
])('a stored override that can’t be used is thrown away: %s', async (text) => {
  phone.keyValues.set(OVERRIDE_KEY, text);
  // Offline, the refresh only notes its failure, so nothing but the discarded override could have
  // changed the source.
  await expect(hydrateRuntimeConfig()).resolves.toMatchObject({ source: 'bundled' });
  expect(phone.keyValues.has(OVERRIDE_KEY)).toBe(false);
});

test('null in the server’s document counts like a missing value', async () => {
  answer({ features: null, localAi: null, apiBaseUrl: null, partnerConsentVersions: null, refreshedAt: null });
  await expect(refreshRemoteRuntimeConfig()).resolves.toMatchObject({ source: 'remote' });
  // Nulls are dropped at two levels: whole fields above, single features here. `onlineAssistant`
  // therefore keeps the value it had, false, instead of failing as a non-boolean.
  answer({ features: { caseSubmission: true, onlineAssistant: null } });
  await expect(refreshRemoteRuntimeConfig()).resolves.toMatchObject({
    features: { caseSubmission: true, onlineAssistant: false },
  });
});

test('what fails changes nothing and reaches the caller', async () => {
  const before = getRuntimeConfigSnapshot();
  const told = jest.fn();
  const stop = subscribeToRuntimeConfig(told);
  answer({}, 503);
  await expect(refreshRemoteRuntimeConfig()).rejects.toThrow('Runtime config refresh failed with 503');
  answer({ features: { caseSubmission: 'yes' } });
  await expect(refreshRemoteRuntimeConfig()).rejects.toThrow();
  stop();
  // Once at the start, and after each try: what waits for an answer may have to end.
  expect(told.mock.calls).toEqual([[before], [before], [before]]);
  phone.fail('keyValueStore.set', new Error('disk full'), { times: 1 });
  await expect(setRuntimeConfigOverride({ features: { a: true } })).rejects.toThrow('disk full');
  // The endpoints are checked before anything is written, and the write comes before the snapshot
  // is replaced. So neither a refused document nor a full disk leaves half a change.
  await expect(setRuntimeConfigOverride({ environment: 'production' })).rejects.toThrow('must use https');
  expect(getRuntimeConfigSnapshot()).toBe(before);
  expect(phone.keyValues.has(OVERRIDE_KEY)).toBe(false);
});

test('every change reaches every listener, whoever fails', async () => {
  const seen: string[] = [];
  // The failing listener is added first, so the second hears something only if the error is caught
  // for each listener alone.
  const stops = [
    subscribeToRuntimeConfig(() => {
      throw new Error('x');
    }),
    subscribeToRuntimeConfig(({ source }) => seen.push(source)),
  ];
  answer({});
  await refreshRemoteRuntimeConfig();
  await clearRuntimeConfigOverride();
  for (const stop of stops) stop();
  await refreshRemoteRuntimeConfig();
  expect(seen).toEqual(['bundled', 'remote', 'bundled']);
});

test('the loop fetches once every period, also after a failure, until it is stopped', async () => {
  // Needed before the loop starts, which reads the clock and sets its first timer at once.
  jest.useFakeTimers();
  const onError = jest.fn(() => {
    throw new Error('x');
  });
  const stop = startRuntimeConfigRefreshLoop(onError);
  await jest.advanceTimersByTimeAsync(299_000);
  expect(fetched).not.toHaveBeenCalled();
  await jest.advanceTimersByTimeAsync(301_000);
  // Ticks come at most 60 seconds apart, so the fetches fall at 300 and 600 seconds. Both fail
  // offline, and the throwing `onError` doesn't keep the next tick from being scheduled.
  expect([fetched.mock.calls.length, onError.mock.calls.length]).toEqual([2, 2]);
  stop();
  await jest.advanceTimersByTimeAsync(600_000);
  expect(fetched).toHaveBeenCalledTimes(2);
  jest.useRealTimers();
});
