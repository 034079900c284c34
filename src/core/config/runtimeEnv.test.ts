/*
 * Checks how a build's grouped settings become a validated environment and then the app's
 * configuration. Each case changes a few values in the project's real settings, so a change to
 * those settings can break tests here too.
 */
import { buildSettings } from '../../../build.settings';
import { parseRuntimeEnv, toAppConfig } from './runtimeEnv';

const artifact = {
  fileName: 'model.litertlm',
  downloadUrl: 'https://models.example/model.litertlm',
  sha256: 'AB'.repeat(32),
  sizeBytes: 10,
};

/**
 * Merges one level deep: named values replace those of their group and the rest stay, but a nested
 * object such as `artifact` is replaced whole. A value given as undefined counts as missing.
 */
const build = (changes: Record<string, object>) =>
  parseRuntimeEnv({
    ...buildSettings,
    ...Object.fromEntries(
      Object.entries(changes).map(([group, values]) => [
        group,
        { ...buildSettings[group as keyof typeof buildSettings], ...values },
      ]),
    ),
  });

test('the project’s own settings are valid', () => {
  expect(build({})).toMatchObject({ environment: 'development', localAssistant: { enabled: true } });
});

test('blanks and placeholders switch an optional setting off', () => {
  const env = build({
    remoteConfig: { url: '  ' },
    runtime: { buildProfile: ' Todo ' },
    azureOpenAI: { endpoint: 'your-endpoint' },
  });
  expect([env.runtimeConfigUrl, env.buildProfile, env.azureOpenAI.endpoint]).toEqual([undefined, undefined, undefined]);
});

test('texts come trimmed and a digest in lower case', () => {
  // `requiredUrl` has no trim of its own; the blanks around the address are taken off by
  // `z.url()`.
  const env = build({ api: { baseUrl: ' https://api.example/v1 ' }, localAssistant: { artifact } });
  expect([env.apiBaseUrl, env.localAssistant.artifact?.sha256]).toEqual(['https://api.example/v1', 'ab'.repeat(32)]);
});

// Issues carry the flat names of the schema, not those of the settings: `remoteConfig.url` is
// reported as `runtimeConfigUrl`, and a list entry by its index.
test.each<[Record<string, object>, string]>([
  [{ remoteConfig: { url: 'nowhere' } }, 'runtimeConfigUrl: must be a valid URL'],
  [{ localAssistant: { modelId: 'Replace me' } }, 'localAssistant.modelId: must not be a placeholder value'],
  [{ runtime: { releaseEndpointHosts: ['changeme'] } }, 'releaseEndpointHosts.0: must not be a placeholder value'],
  [
    { localAssistant: { artifact: { ...artifact, sha256: 'a'.repeat(63) } } },
    'localAssistant.artifact.sha256: must be a 64-character SHA-256 hex digest',
  ],
])('%j is refused by name', (changes, issue) => {
  expect(() => build(changes)).toThrow(`Invalid KoraLune runtime environment: ${issue}`);
});

test('everything that is missing is told at once', () => {
  expect(() => build({ api: { timeoutMs: 0 }, remoteConfig: { refreshSeconds: undefined } })).toThrow(
    /apiTimeoutMs: .*; configRefreshSeconds: /,
  );
  // Missing groups are read as empty ones, so their fields are named one by one.
  expect(() => parseRuntimeEnv({})).toThrow(/environment: .*azureOpenAI\.transcriptionEnabled: /);
});

// The first case holds only while the project's own settings are not release-like.
test.each([
  [{}, false],
  [{ releaseLike: true }, true],
  [{ environment: 'staging' }, true],
  [{ buildProfile: 'preview' }, true],
])('a build with %j is release-like: %p', (runtime, releaseLike) => {
  expect(toAppConfig(build({ runtime })).releaseEndpointPolicy.releaseLike).toBe(releaseLike);
});
