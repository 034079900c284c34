/*
 * Lays documents over a snapshot at one fixed time and compares what comes back. Most cases start
 * from a bundled snapshot whose controls allow one tuned model; where values are carried over, the
 * result of one call becomes the current snapshot of the next. The unchanged controls serve once,
 * as a build that refuses that same model.
 */
import { TUNED_ARTIFACT_CONTROLS, type TunedArtifactControls } from '~/data/tunedArtifactControls';
import { appConfig } from './env';
import { buildBundledSnapshot, resolveRuntimeConfig, withExpiryEnforced } from './resolveRuntimeConfig';
import type { LocalAiRuntimeControl, RuntimeConfigDocument } from './runtimeConfigSchema';

/**
 * Serves as the current time; it must not be later than the controls' expiry, or no document could
 * enable the model.
 */
const issued = Date.parse('2026-08-20T00:00:00Z');
const sha = 'a'.repeat(64);

/** What a build would hold that allows one tuned model. */
const allowing: TunedArtifactControls = {
  ...TUNED_ARTIFACT_CONTROLS,
  activation: {
    ...TUNED_ARTIFACT_CONTROLS.activation,
    enabled: true,
    activeManifestId: 'tuned-1',
    activeManifestSha256: sha,
    rolloutPercent: 20,
  },
  download: { ...TUNED_ARTIFACT_CONTROLS.download, enabled: true },
};
/**
 * Starts with the model off even though these controls allow it: only a document can switch it on.
 */
const bundled = buildBundledSnapshot(appConfig, allowing);
/**
 * The control id, app version, rollback target and expiry come from the bundled snapshot and so
 * equal the controls; 10 percent stays below the allowed 20.
 */
const on: LocalAiRuntimeControl = {
  ...bundled.localAi,
  enabled: true,
  activeManifestId: 'tuned-1',
  activeManifestSha256: sha,
  rolloutPercent: 10,
  revokedManifestIds: ['old-1'],
};

const resolve = (
  document: RuntimeConfigDocument,
  { source = 'remote' as 'remote' | 'override', current = bundled } = {},
) => resolveRuntimeConfig(document, source, current, allowing, issued);

test('a remote document speaks for sending, partners and the online assistant; an override only for what it names', () => {
  const full = resolve({
    apiBaseUrl: 'https://other.example',
    features: { caseSubmission: true, partnerRouting: true },
    partnerConsentVersions: { partner_follow_up: 'v1' },
    partnerProviders: [{ stableId: 'dorva', followUpVersion: 'v1' }],
    onlineAssistantConsentVersion: 'c1',
  });
  expect(full).toMatchObject({
    source: 'remote',
    appliedAt: '2026-08-20T00:00:00.000Z',
    features: { caseSubmission: true, onlineAssistant: false, partnerRouting: true },
    partnerProviders: [{ stableId: 'dorva' }],
  });
  // Null clears nothing here: it counts as unnamed, so the override keeps c1.
  expect(resolve({ onlineAssistantConsentVersion: null }, { source: 'override', current: full })).toMatchObject({
    features: full.features,
    partnerConsentVersions: full.partnerConsentVersions,
    partnerProviders: full.partnerProviders,
    onlineAssistantConsentVersion: 'c1',
  });
  // A remote document that names none of them empties the partner data and switches off
  // caseSubmission, while the address and partnerRouting stay.
  expect(resolve({ refreshedAt: 'then' }, { current: full })).toMatchObject({
    apiBaseUrl: 'https://other.example',
    features: { caseSubmission: false, onlineAssistant: false, partnerRouting: true },
    partnerConsentVersions: {},
    partnerProviders: [],
    onlineAssistantConsentVersion: null,
    refreshedAt: 'then',
  });
});

test('a document may switch on exactly the model that the build names', () => {
  expect(resolve({ localAi: on }).localAi).toMatchObject({ enabled: true, rolloutPercent: 10 });
  expect(() => resolveRuntimeConfig({ localAi: on }, 'remote', bundled, TUNED_ARTIFACT_CONTROLS, issued)).toThrow(
    'cannot enable an unbundled, expired, mismatched, or revoked tuned artifact.',
  );
});

// Each row breaks one condition of mayEnable. 21 is one above the allowed 20, and the last row
// revokes the very model it enables, which counts because the lists are merged before the check.
test.each<Partial<LocalAiRuntimeControl>>([
  { controlId: 'other' },
  { activeManifestId: null },
  { activeManifestId: 'tuned-2' },
  { activeManifestSha256: 'b'.repeat(64) },
  { rolloutPercent: 21 },
  { minimumAppVersion: '0.9.0' },
  { rollbackTargetManifestId: 'tuned-0' },
  { expiresAt: '2027-01-01T00:00:00Z' },
  { revokedManifestIds: ['tuned-1'] },
])('it may not go beyond that: %j', (change) => {
  expect(() => resolve({ localAi: { ...on, ...change } })).toThrow('cannot enable');
});

test('revocations accumulate, and a remote document without a control switches the model off', () => {
  const first = resolve({ localAi: on });
  const second = resolve({ localAi: { ...on, revokedManifestIds: ['old-2', 'old-1'] } }, { current: first });
  // old-1 comes first from the current snapshot, old-2 is added, and the repeated old-1 is
  // dropped.
  expect(second.localAi.revokedManifestIds).toEqual(['old-1', 'old-2']);
  expect(second.localAi.revokedArtifactSha256).toEqual(TUNED_ARTIFACT_CONTROLS.activation.revokedArtifactSha256);
  expect(resolve({}, { source: 'override', current: second }).localAi).toEqual(second.localAi);
  // The revocations stay while the model is off, so a later document can't bring a revoked one
  // back.
  expect(resolve({}, { current: second }).localAi).toEqual({
    ...second.localAi,
    enabled: false,
    activeManifestId: null,
    activeManifestSha256: null,
    rolloutPercent: 0,
    reasonCode: 'remote-config-missing-local-ai-control',
  });
});

test('the model goes off just after its last instant', () => {
  const snapshot = resolve({ localAi: on });
  const end = Date.parse(allowing.expiresAt);
  // The last instant itself still counts, and the very same object is returned; one millisecond
  // later the model is off.
  expect(withExpiryEnforced(snapshot, end)).toBe(snapshot);
  expect(withExpiryEnforced(snapshot, end + 1).localAi).toMatchObject({
    enabled: false,
    reasonCode: 'remote-control-expired',
  });
  // A null expiry gives no readable time, and NaN is never at or after now, so it counts as over.
  const timeless = { ...snapshot, localAi: { ...snapshot.localAi, expiresAt: null } };
  expect(withExpiryEnforced(timeless, issued).localAi.enabled).toBe(false);
});
