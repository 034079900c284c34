import { phone } from 'tests/phone';
import { getRuntimeConfigSnapshot } from '~/core/config/runtimeConfig';
import { TUNED_ARTIFACT_ROLLOUT_BUCKET_KEY as KEY } from '~/core/storage/storageKeys';
import { TUNED_ARTIFACT_CONTROLS as built } from '~/data/tunedArtifactControls';
import { KORALUNE_V058_TUNED_MANIFEST_ID as KNOWN, KORALUNE_V058_TUNED_ARTIFACT_SHA256 } from './localModels';
import { hydrateTunedArtifactRolloutBucket } from './rolloutBucket';
import {
  getBundledTunedArtifactRemovalCandidate,
  resolveTunedArtifactRuntimeSelection,
  tunedArtifactRemovalReason,
} from './tunedModelSelection';

const off = getRuntimeConfigSnapshot().localAi;
/**
 * Differs from `off` only in the list of revoked hashes, so a refusal with it must come from the
 * hash.
 */
const revoked = { ...off, revokedArtifactSha256: [String(KORALUNE_V058_TUNED_ARTIFACT_SHA256)] };
/**
 * Also serves as `expiresAt` below, which puts the removal check exactly on its limit.
 */
const now = new Date('2026-08-20T00:00:00.000Z');

// The test build rows need no date, because that path never reads the clock. With a foreign
// manifest hash the ID is known and not revoked, yet no config can be built, so the reason is a
// mismatch.
test.each([
  ['no test build, before the controls end', { now }, false, 'controls-disabled'],
  ['no test build, after it', { now: new Date('2027-01-01') }, false, 'controls-expired'],
  ['switched on from afar alone', { now, runtime: { ...off, enabled: true } }, true, 'controls-disabled'],
  ['the known model', { qaTunedArtifactManifestId: KNOWN }, true, 'qa-controlled-testing'],
  ['another model', { qaTunedArtifactManifestId: 'another' }, true, 'qa-manifest-mismatch'],
  [
    'another manifest',
    { qaTunedArtifactManifestId: KNOWN, manifestSha256: 'a'.repeat(64) },
    true,
    'qa-manifest-mismatch',
  ],
  ['revoked from afar', { qaTunedArtifactManifestId: KNOWN, runtime: revoked }, true, 'artifact-revoked'],
])('%s', (_, options, selectionRequired, reason) => {
  const selection = resolveTunedArtifactRuntimeSelection(options);
  expect(selection).toMatchObject({ selectionRequired, decision: { reason } });
  // Only the accepted test model may come with a config; any refusal has to leave it null.
  expect(selection.config !== null).toBe(reason === 'qa-controlled-testing');
});

test('a withdrawn model has to go', () => {
  const qa = getBundledTunedArtifactRemovalCandidate();
  if (!qa) throw new Error('There is a tuned model in this build');
  // Gets past the rule that keeps test models, so that the remote checks are reached.
  const ready = { ...qa, qaOnly: false, lifecycleStatus: 'release-ready' };
  const on = {
    ...off,
    enabled: true,
    activeManifestId: KNOWN,
    activeManifestSha256: String(qa.manifestSha256),
    expiresAt: now.toISOString(),
  };
  // The order of these calls matches the expected list below. Starting from `on`, the last ones
  // change one thing each: one millisecond past the end, another ID, another hash.
  const reasons = [
    tunedArtifactRemovalReason(qa, off, now),
    tunedArtifactRemovalReason(qa, revoked, now),
    tunedArtifactRemovalReason(qa, { ...off, revokedManifestIds: [KNOWN] }, now),
    tunedArtifactRemovalReason({ ...qa, lifecycleStatus: 'revoked' }, on, now),
    tunedArtifactRemovalReason(ready, off, now),
    tunedArtifactRemovalReason(ready, { ...off, reasonCode: 'remote-control-expired' }, now),
    tunedArtifactRemovalReason(ready, on, now),
    tunedArtifactRemovalReason(ready, on, new Date(now.getTime() + 1)),
    tunedArtifactRemovalReason(ready, { ...on, activeManifestId: 'another' }, now),
    tunedArtifactRemovalReason(ready, { ...on, activeManifestSha256: 'a'.repeat(64) }, now),
  ];
  expect(reasons).toEqual([
    null,
    'artifact-revoked',
    'manifest-revoked',
    'manifest-revoked',
    'remote-disabled',
    'remote-control-expired',
    null,
    'remote-control-expired',
    'remote-manifest-mismatch',
    'remote-hash-mismatch',
  ]);
});

test('a place in the rollout is drawn once, and only when there is one', async () => {
  expect(await hydrateTunedArtifactRolloutBucket()).toBeNull();
  // Without a rollout the storage isn't even read.
  expect(phone.calls('keyValueStore.get')).toEqual([]);
  const rollout = {
    ...built,
    activation: { ...built.activation, enabled: true, rolloutPercent: 10 },
    download: { ...built.download, enabled: true },
  };
  phone.keyValues.set(KEY, '7');
  expect(await hydrateTunedArtifactRolloutBucket(rollout)).toBe(7);
  // A leading zero, a number above 99 and an empty text all fail the pattern. Each is replaced by
  // a new number, which the next call has to return unchanged.
  for (const broken of ['05', '100', '']) {
    phone.keyValues.set(KEY, broken);
    const drawn = await hydrateTunedArtifactRolloutBucket(rollout);
    expect(phone.keyValues.get(KEY)).toBe(String(drawn));
    expect(await hydrateTunedArtifactRolloutBucket(rollout)).toBe(drawn);
  }
});
