/*
 * Starts from one input that passes every activation check and changes a single part of it per
 * row, so that each row meets the reason it names. The accepted manifest is the produced one with
 * its later proofs and approvals filled in, its history running up to release-ready without the
 * final revoked state. The order of the checks matters, since a row sees only the first one that
 * fails.
 */
import { KORALUNE_GEMMA4_E2B_V058_ORIGINAL_419806_LITERTLM_ARTIFACT_PRODUCED_MANIFEST as produced } from './builtInModelManifests';
import { evaluateTunedArtifactActivation, type TunedArtifactActivationInput } from './tunedArtifactActivation';
import { TUNED_ARTIFACT_CONTROLS as built, TUNED_MOBILE_ARTIFACT_LIFECYCLE } from './tunedArtifactControls';
import type { TunedMobileArtifactManifest } from './tunedArtifactManifest';

const approvals = { legal: 'approved', safety: 'approved', release: 'approved' } as const;
/**
 * Fixed between the built-in record's issue and expiry, so the rows don't depend on the real
 * clock.
 */
const now = new Date('2026-08-20T00:00:00.000Z');

/** The current model once everyone has agreed to it. */
const manifest: TunedMobileArtifactManifest = {
  ...produced,
  status: 'release-ready',
  stateHistory: TUNED_MOBILE_ARTIFACT_LIFECYCLE.slice(0, -1).map((state) => ({
    state,
    enteredAt: '2026-08-10T00:00:00.000Z',
    evidenceRefs: ['doc'],
  })),
  artifact: { ...produced.artifact, downloadMode: 'app-download' },
  androidProof: { ...produced.androidProof, tunedArtifactPhysicalDeviceProof: true },
  attestation: {
    ...produced.attestation,
    status: 'approved',
    attestationRef: 'doc',
    approverRole: 'owner',
    approvedAt: '2026-08-11T00:00:00.000Z',
  },
  approvals,
};
/**
 * The hash is a made-up value: the evaluation compares it with the input's manifestSha256 and
 * doesn't compute it from the manifest.
 */
const activation = {
  ...built.activation,
  enabled: true,
  activeManifestId: manifest.manifestId,
  activeManifestSha256: 'a'.repeat(64),
  rolloutPercent: 10,
};
const controls = { ...built, activation, download: { ...built.download, enabled: true }, approvals };
/**
 * Bucket 9 is the last one that a rollout of 10 percent lets in.
 */
const allowed = { controls, manifest, manifestSha256: 'a'.repeat(64), appVersion: '1.0.0', cohortBucket: 9, now };
/**
 * Returns a whole controls object, because spreading a row over the input replaces controls rather
 * than merging it.
 */
const withActivation = (change: Partial<typeof activation>) => ({
  controls: { ...controls, activation: { ...activation, ...change } },
});

// The expiry instant itself still counts as valid, and one millisecond later does not. Switching
// off only the activation gives invalid-controls, as disabled controls may not keep a selected
// manifest.
test.each<[string, Partial<TunedArtifactActivationInput>]>([
  ['enabled', {}],
  ['enabled', { now: new Date(built.expiresAt) }],
  ['enabled', { ...withActivation({ minimumAppVersion: '1.0.9' }), appVersion: '1.0.10' }],
  ['enabled', { ...withActivation({ rolloutPercent: 100 }), cohortBucket: 99 }],
  ['invalid-controls', withActivation({ enabled: false })],
  ['invalid-manifest', { manifest: { ...manifest, modelId: '' } }],
  ['controls-expired', { now: new Date(Date.parse(built.expiresAt) + 1) }],
  ['controls-disabled', { controls: built }],
  ['manifest-not-selected', withActivation({ activeManifestId: 'another' })],
  ['manifest-hash-mismatch', { manifestSha256: 'b'.repeat(64) }],
  ['control-policy-mismatch', { controls: { ...controls, controlId: 'another' } }],
  ['lifecycle-not-release-ready', { manifest: produced }],
  ['approval-missing', { controls: { ...controls, approvals: built.approvals } }],
  ['artifact-revoked', withActivation({ revokedArtifactSha256: [String(manifest.artifact.sha256)] })],
  ['app-version-unsupported', { appVersion: '0.9.9' }],
  ['app-version-unsupported', { appVersion: '1.0.0-beta' }],
  ...[-1, 2.5, 10, 100].map((cohortBucket): [string, object] => ['outside-rollout', { cohortBucket }]),
])('%s', (reason, change) => {
  // The artifact hash is expected in the refused rows too, since the decision carries it whatever
  // the reason.
  expect(evaluateTunedArtifactActivation({ ...allowed, ...change })).toMatchObject({
    enabled: reason === 'enabled',
    reason,
    artifactSha256: manifest.artifact.sha256,
  });
});
