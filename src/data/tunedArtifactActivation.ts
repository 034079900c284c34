// Whether this phone may run a tuned model, and the first reason why not.
import { isSha256 } from './manifestRules';
import { TUNED_ARTIFACT_CONTROLS_SHA256 } from './modelFiles';
import { type TunedArtifactControls, validateTunedArtifactControls } from './tunedArtifactControls';
import {
  areAllApproved,
  type TunedMobileArtifactManifest,
  validateTunedMobileArtifactManifest,
} from './tunedArtifactManifest';

/**
 * Everything the decision depends on. The caller supplies the hash and the bucket; neither is
 * worked out here.
 */
export type TunedArtifactActivationInput = {
  controls: TunedArtifactControls;
  manifest: TunedMobileArtifactManifest;
  /** What the build expects of that manifest. */
  manifestSha256: string;
  appVersion: string;
  /** 0 to 99, or -1 for a phone without one. */
  cohortBucket: number;
  /**
   * Defaults to the current time; tests pass a fixed one.
   */
  now?: Date;
};

/**
 * The identity, rollout and rollback fields are filled in for a refusal as well, so enabled has to
 * be read before acting on them.
 */
export type TunedArtifactActivationDecision = {
  enabled: boolean;
  /**
   * Either 'enabled' or the code of the first failed check.
   */
  reason: string;
  manifestId: string | null;
  artifactSha256: string | null;
  rolloutPercent: number;
  /**
   * Taken from the controls, not from the manifest's own field of the same name.
   */
  rollbackTargetManifestId: string;
};

export function evaluateTunedArtifactActivation(input: TunedArtifactActivationInput): TunedArtifactActivationDecision {
  const { controls, manifest } = input;
  // The optional chaining below is needed because a refusal may be for a missing section, and the
  // decision is still built from that same input.
  const reason = reasonAgainst(input) ?? 'enabled';
  return {
    enabled: reason === 'enabled',
    reason,
    manifestId: manifest.manifestId,
    artifactSha256: manifest.artifact?.sha256 ?? null,
    rolloutPercent: controls.activation?.rolloutPercent ?? 0,
    rollbackTargetManifestId: controls.rollback?.targetManifestId ?? '',
  };
}

/** The first check that fails. */
function reasonAgainst(input: TunedArtifactActivationInput): string | undefined {
  const { controls, manifest, manifestSha256, appVersion, cohortBucket, now = new Date() } = input;
  // Both validators must run before the table below, which reads nested sections without guarding
  // against their absence.
  if (validateTunedArtifactControls(controls).length > 0) return 'invalid-controls';
  if (validateTunedMobileArtifactManifest(manifest).length > 0) return 'invalid-manifest';
  const { activation, download, selection, approvals } = controls;
  const { artifact, controlPolicy } = manifest;
  // Each row is true when the check passes, the reverse of the validators' rules. All conditions
  // are computed up front, so order affects only which reason is reported. Approval is needed in
  // both the controls and the manifest, and a revoked manifest id or a revoked artifact hash is
  // each enough to refuse. With a rollout of 10, buckets 0 to 9 pass and 10 fails; at 100, all of
  // 0 to 99 pass.
  const checks: [reason: string, passes: boolean][] = [
    ['controls-expired', !(now.getTime() > Date.parse(controls.expiresAt))],
    ['controls-disabled', activation.enabled && download.enabled],
    ['manifest-not-selected', activation.activeManifestId === manifest.manifestId],
    ['manifest-hash-mismatch', activation.activeManifestSha256 === manifestSha256],
    [
      'control-policy-mismatch',
      controlPolicy.controlId === controls.controlId && controlPolicy.sha256 === TUNED_ARTIFACT_CONTROLS_SHA256,
    ],
    ['lifecycle-not-release-ready', manifest.status === selection.minimumSelectableState],
    ['approval-missing', areAllApproved(approvals) && areAllApproved(manifest.approvals)],
    [
      'artifact-revoked',
      !activation.revokedManifestIds.includes(manifest.manifestId) &&
        !activation.revokedArtifactSha256.includes(artifact.sha256 ?? ''),
    ],
    [
      'artifact-identity-missing',
      isSha256(artifact.sha256) &&
        Boolean(artifact.sizeBytes && artifact.immutableLocation) &&
        artifact.downloadMode === 'app-download',
    ],
    ['app-version-unsupported', isAtLeast(appVersion, activation.minimumAppVersion)],
    [
      'outside-rollout',
      Number.isInteger(cohortBucket) &&
        cohortBucket >= 0 &&
        cohortBucket <= 99 &&
        cohortBucket < activation.rolloutPercent,
    ],
  ];
  // Undefined when no check fails, which the caller turns into 'enabled'.
  return checks.find(([, passes]) => !passes)?.[0];
}

/**
 * Compares as numbers, place by place: 1.0.10 against 1.0.9 first differs at the third place,
 * where 10 > 9 passes, though as text it would sort lower.
 */
function isAtLeast(version: string, minimum: string): boolean {
  const have = numbersOf(version);
  const need = numbersOf(minimum);
  // A version that can't be read on either side counts as unsupported.
  if (!have || !need) return false;
  const place = have.findIndex((number, index) => number !== need[index]);
  // No differing place means equal versions, which is enough.
  return place < 0 || Number(have[place]) > Number(need[place]);
}

function numbersOf(version: string): number[] | null {
  // Exactly three dotted numbers are accepted, so 1.0.0-beta gives null.
  return /^\d+\.\d+\.\d+$/.test(version) ? version.split('.').map(Number) : null;
}
