// Which tuned model may run on this phone, and when one that lies there has to go.
import { getRuntimeConfigSnapshot, type LocalAiRuntimeControl } from '~/core/config/runtimeConfig';
import { KORALUNE_GEMMA4_E2B_V058_ORIGINAL_419806_LITERTLM_ARTIFACT_PRODUCED_MANIFEST as TUNED_MANIFEST } from '~/data/builtInModelManifests';
import {
  evaluateTunedArtifactActivation,
  type TunedArtifactActivationDecision,
  type TunedArtifactActivationInput,
} from '~/data/tunedArtifactActivation';
import { TUNED_ARTIFACT_CONTROLS, type TunedArtifactControls } from '~/data/tunedArtifactControls';
import type { TunedMobileArtifactManifest } from '~/data/tunedArtifactManifest';
import { device } from '~/phone/device';
import { localAssistantConfig } from '../localAssistantConfig';
import {
  buildQaTunedArtifactRuntimeConfig,
  buildTunedArtifactRuntimeConfig,
  KORALUNE_V058_TUNED_MANIFEST_ID,
  KORALUNE_V058_TUNED_MANIFEST_SHA256,
  type LocalModelConfig,
} from './localModels';
import { getRolloutBucket } from './rolloutBucket';

export {
  KORALUNE_V058_TUNED_MANIFEST_ID as V058_QA_TUNED_MANIFEST_ID,
  KORALUNE_V058_TUNED_MANIFEST_SHA256 as TUNED_ARTIFACT_BUNDLED_MANIFEST_SHA256,
} from './localModels';

export type TunedArtifactRuntimeSelection = {
  /** True if a tuned model is switched on. Then either it runs or none does. */
  selectionRequired: boolean;
  /**
   * Set exactly when `decision.enabled` is true; both ways of selecting keep the two in step.
   */
  config: LocalModelConfig | null;
  decision: TunedArtifactActivationDecision;
};

/**
 * The two revocation reasons can apply to test models as well, the remote ones only to an entry
 * that is `release-ready`. No reason, as `null`, means that the model stays.
 */
export type TunedArtifactRemovalReason =
  | 'manifest-revoked'
  | 'artifact-revoked'
  | 'remote-hash-mismatch'
  | 'remote-disabled'
  | 'remote-control-expired'
  | 'remote-manifest-mismatch';

/**
 * Whatever is left out comes from this build, the current remote control or the phone.
 */
type SelectionOptions = {
  bundledControls?: TunedArtifactControls;
  runtime?: LocalAiRuntimeControl;
  manifest?: TunedMobileArtifactManifest;
  manifestSha256?: string;
  /**
   * `null` or an empty string leads to the normal path, while leaving it out takes the value from
   * the app's config.
   */
  qaTunedArtifactManifestId?: string | null;
  appVersion?: string;
  cohortBucket?: number;
  now?: Date;
};

export function resolveTunedArtifactRuntimeSelection(options: SelectionOptions = {}): TunedArtifactRuntimeSelection {
  // A rollout number that wasn't loaded becomes -1, which lies outside the drawn range of 0 to 99
  // and so can't pass for a real 0. `hydrateTunedArtifactRolloutBucket` therefore has to finish
  // before this call if the phone's own number is to count.
  const {
    bundledControls = TUNED_ARTIFACT_CONTROLS,
    runtime = getRuntimeConfigSnapshot().localAi,
    manifest = TUNED_MANIFEST,
    manifestSha256 = KORALUNE_V058_TUNED_MANIFEST_SHA256,
    qaTunedArtifactManifestId = localAssistantConfig.qaTunedArtifactManifestId,
    appVersion = device.appVersion() ?? 'unknown',
    cohortBucket = getRolloutBucket() ?? -1,
    now,
  } = options;
  // A test build's choice comes first, so the expiry, the app version and the rollout have no say
  // in it.
  if (qaTunedArtifactManifestId) {
    return selectForTests(qaTunedArtifactManifestId, manifest, manifestSha256, runtime, bundledControls);
  }
  const controls = narrowControls(bundledControls, runtime);
  // Either switch is enough to require a tuned model. If the build has it on and the remote
  // control has it off, the selection is still required, though the narrowed controls say
  // disabled.
  return {
    selectionRequired: bundledControls.activation.enabled || runtime.enabled,
    ...resolveTunedArtifactRuntimeCandidate({ controls, manifest, manifestSha256, appVersion, cohortBucket, now }),
  };
}

export function resolveTunedArtifactRuntimeCandidate(
  input: TunedArtifactActivationInput,
): Pick<TunedArtifactRuntimeSelection, 'config' | 'decision'> {
  const decision = evaluateTunedArtifactActivation(input);
  if (!decision.enabled) return { config: null, decision };
  const config = buildTunedArtifactRuntimeConfig(input.manifest, input.manifestSha256);
  // An approval isn't enough: if the manifest yields no config, the decision is turned into a
  // refusal, so that `enabled` never stands next to a missing config.
  return config
    ? { config, decision }
    : { config, decision: { ...decision, enabled: false, reason: 'artifact-identity-missing' } };
}

/** The tuned model whose files an earlier build may have left here. */
export function getBundledTunedArtifactRemovalCandidate(): LocalModelConfig | null {
  // The test form is tried only if the regular one gives `null`, and the result is `null` if
  // neither can be built.
  return (
    buildTunedArtifactRuntimeConfig(TUNED_MANIFEST, KORALUNE_V058_TUNED_MANIFEST_SHA256) ??
    buildQaTunedArtifactRuntimeConfig(TUNED_MANIFEST, KORALUNE_V058_TUNED_MANIFEST_SHA256)
  );
}

/**
 * The first match wins, so the order of the checks decides the reason: revocations come first,
 * then the exception for models that aren't released, then the remote switch, its end, the ID and
 * the hash.
 */
export function tunedArtifactRemovalReason(
  entry: LocalModelConfig,
  control: LocalAiRuntimeControl,
  now = new Date(),
): TunedArtifactRemovalReason | null {
  const { lifecycleStatus, manifestId, manifestSha256, qaOnly, runtime } = entry;
  // Comes before the check for an ID, so a revoked entry has to go even without one.
  if (lifecycleStatus === 'revoked') return 'manifest-revoked';
  if (!manifestId) return null;
  // The hash of the file that the runtime loads; other files of the entry don't matter here.
  const sha256 = entry.files.find(({ fileName }) => fileName === runtime.modelFileName)?.sha256;
  if (control.revokedManifestIds.includes(manifestId)) return 'manifest-revoked';
  if (sha256 && control.revokedArtifactSha256.includes(sha256)) return 'artifact-revoked';
  // In a test build only a revocation removes the model.
  if ((qaOnly && lifecycleStatus === 'artifact-produced') || lifecycleStatus !== 'release-ready') return null;
  // A released model without a hash can't be compared with anything, so it isn't kept.
  if (!sha256) return 'remote-hash-mismatch';
  if (!control.enabled) {
    return control.reasonCode === 'remote-control-expired' ? 'remote-control-expired' : 'remote-disabled';
  }
  // Written as a negation because a missing or unreadable date parses to `NaN`, and every
  // comparison with that is false. Such a date thus counts as expired, while one equal to `now` is
  // still valid.
  if (!(Date.parse(control.expiresAt ?? '') >= now.getTime())) return 'remote-control-expired';
  if (control.activeManifestId !== manifestId) return 'remote-manifest-mismatch';
  // A missing hash on the entry is a mismatch even if the remote control has none either.
  return manifestSha256 && manifestSha256 === control.activeManifestSha256 ? null : 'remote-hash-mismatch';
}

/** Test builds name the tuned model themselves; from afar it can only be revoked. */
function selectForTests(
  wantedId: string,
  manifest: TunedMobileArtifactManifest,
  manifestSha256: string,
  runtime: LocalAiRuntimeControl,
  { rollback }: TunedArtifactControls,
): TunedArtifactRuntimeSelection {
  const { manifestId, artifact } = manifest;
  const isKnown = wantedId === KORALUNE_V058_TUNED_MANIFEST_ID;
  // Either the manifest's ID or the hash of its artifact is enough. The remote `enabled` switch is
  // left aside, so switching off from afar doesn't stop a test build.
  const isRevoked =
    runtime.revokedManifestIds.includes(manifestId) ||
    (artifact.sha256 !== null && runtime.revokedArtifactSha256.includes(artifact.sha256));
  const config = isKnown && !isRevoked ? buildQaTunedArtifactRuntimeConfig(manifest, manifestSha256) : null;
  // A revocation is named only for the known model; an unknown ID is a mismatch even if the
  // manifest is revoked too.
  const refusal = isKnown && isRevoked ? 'artifact-revoked' : 'qa-manifest-mismatch';
  return {
    selectionRequired: true,
    config,
    decision: {
      enabled: config !== null,
      reason: config ? 'qa-controlled-testing' : refusal,
      manifestId,
      artifactSha256: artifact.sha256,
      rolloutPercent: config ? 100 : 0,
      rollbackTargetManifestId: rollback.targetManifestId,
    },
  };
}

/**
 * The built-in selection, limited by the remote control. Whatever the remote control doesn't mention is switched off.
 */
function narrowControls(bundled: TunedArtifactControls, runtime: LocalAiRuntimeControl): TunedArtifactControls {
  // The remote values replace the built-in activation, but a download needs both switches: a build
  // with downloads off stays off when the remote control is on. A missing end becomes 1970, which
  // is long past, so that a control without a date can't count as open-ended.
  return {
    ...bundled,
    controlId: runtime.controlId ?? 'fail-closed:missing-control-id',
    activation: {
      ...bundled.activation,
      enabled: runtime.enabled,
      reasonCode: runtime.reasonCode,
      activeManifestId: runtime.activeManifestId,
      activeManifestSha256: runtime.activeManifestSha256,
      rolloutPercent: runtime.rolloutPercent,
      minimumAppVersion: runtime.minimumAppVersion ?? '0.0.0',
      remoteDisableSupported: true,
      revokedManifestIds: runtime.revokedManifestIds,
      revokedArtifactSha256: runtime.revokedArtifactSha256,
    },
    download: { ...bundled.download, enabled: bundled.download.enabled && runtime.enabled },
    expiresAt: runtime.expiresAt ?? '1970-01-01T00:00:00.000Z',
  };
}
