// What this build allows of tuned on-device models. A remote configuration may only narrow it, so the record stands
// below everything that reads one.
import { missingSection, problemsOf } from './manifestRules';
import { REVOKED_MODEL_SHA256 } from './modelFiles';
import { isSafeModelPathSegment } from './safeModelPaths';

export const TUNED_ARTIFACT_CONTROLS_SCHEMA = 'com.koralune.tuned-artifact-controls';
/**
 * Compared for equality, so a record with a higher number is refused as well as one with a lower.
 */
export const TUNED_ARTIFACT_CONTROLS_VERSION = 1;

/** Rollback to this target means that no local model takes over. */
export const NO_LOCAL_AI_TARGET = 'fail-closed:no-local-ai';

/**
 * The order carries meaning: manifest validation compares positions in this list and expects a
 * history to follow it from the start. Moving or inserting a state therefore changes which
 * manifests are valid. The constant assertion lets the state type be derived from these same
 * entries.
 */
export const TUNED_MOBILE_ARTIFACT_LIFECYCLE = [
  'training-complete',
  'adapter-evaluated',
  'export-blocked',
  'artifact-produced',
  'artifact-android-verified',
  'checkpoint-candidate',
  'release-candidate',
  'release-ready',
  'revoked',
] as const;

export type TunedArtifactLifecycleState = (typeof TUNED_MOBILE_ARTIFACT_LIFECYCLE)[number];
export type Approval = 'approved' | 'pending' | 'blocked';

/**
 * The shape of the controls record. Readonly binds only at compile time, and several fields are
 * typed more loosely than the validator allows, so that a wrong value can be reported as a
 * problem.
 */
export type TunedArtifactControls = {
  readonly schema: string;
  readonly schemaVersion: number;
  readonly controlId: string;
  readonly lifecycleOrder: readonly string[];
  readonly selection: {
    readonly manifestSchemaId: string;
    readonly requireBundledManifestById: boolean;
    readonly silentFallbackAllowed: boolean;
    /**
     * The activation check asks for exactly this state, so a later one such as revoked doesn't
     * qualify.
     */
    readonly minimumSelectableState: TunedArtifactLifecycleState;
  };
  readonly activation: {
    readonly enabled: boolean;
    readonly reasonCode: string;
    /**
     * Must be null, like the hash below, while activation is off; otherwise it has to be a single
     * path segment.
     */
    readonly activeManifestId: string | null;
    readonly activeManifestSha256: string | null;
    /**
     * From 0 to 100 inclusive, and 0 while activation is off. A phone is included when its bucket
     * is below this number.
     */
    readonly rolloutPercent: number;
    /**
     * Needs three dotted numbers; any other form makes the version check refuse each app version.
     */
    readonly minimumAppVersion: string;
    readonly remoteDisableSupported: boolean;
    /**
     * Matched against the manifest's id, while the next list is matched against the artifact's
     * hash. The second catches the same file under another manifest.
     */
    readonly revokedManifestIds: readonly string[];
    readonly revokedArtifactSha256: readonly string[];
  };
  readonly download: {
    /**
     * Tied to activation: it must be false while that is off, and both must be true for a model to
     * run. It is the only download field that the validator's rules read.
     */
    readonly enabled: boolean;
    readonly largeArtifactThresholdBytes: number;
    readonly explicitConsentRequired: boolean;
    readonly displayExactByteSize: boolean;
    readonly freeSpacePreflightRequired: boolean;
    readonly meteredNetworkOptInRequired: boolean;
    readonly unknownNetworkFailsClosed: boolean;
    readonly pauseRequired: boolean;
    readonly resumeRequired: boolean;
    readonly cancelAndPartialCleanupRequired: boolean;
  };
  /**
   * Pending or blocked approvals don't make the record invalid; they stop activation later.
   */
  readonly approvals: { readonly legal: Approval; readonly safety: Approval; readonly release: Approval };
  readonly rollback: {
    /**
     * Either a single path segment or NO_LOCAL_AI_TARGET. The colon in that constant would fail
     * the segment pattern, so the validator exempts it by name.
     */
    readonly targetManifestId: string;
    readonly removeArtifactOnRevocation: boolean;
    readonly clearReadyStateOnRevocation: boolean;
    readonly coreAppRemainsAvailable: boolean;
  };
  readonly issuedAt: string;
  /**
   * The last instant at which the controls still hold.
   */
  readonly expiresAt: string;
  readonly ownerRole: string;
};

/**
 * The record starts switched off, so even a valid manifest gets 'controls-disabled', or
 * 'controls-expired' once the expiry has passed. Enabling it takes several fields together: both
 * enabled flags, the selected id and its hash, a rollout above zero and all three approvals.
 */
export const TUNED_ARTIFACT_CONTROLS: TunedArtifactControls = {
  schema: TUNED_ARTIFACT_CONTROLS_SCHEMA,
  schemaVersion: TUNED_ARTIFACT_CONTROLS_VERSION,
  controlId: 'koralune-tuned-artifact-controls-2026-08-10.1',
  lifecycleOrder: TUNED_MOBILE_ARTIFACT_LIFECYCLE,
  selection: {
    manifestSchemaId: 'https://koralune.example/schemas/tuned-mobile-artifact-manifest.schema.json',
    requireBundledManifestById: true,
    silentFallbackAllowed: false,
    minimumSelectableState: 'release-ready',
  },
  activation: {
    enabled: false,
    reasonCode: 'exact-artifact-physical-android-pending',
    activeManifestId: null,
    activeManifestSha256: null,
    rolloutPercent: 0,
    minimumAppVersion: '1.0.0',
    remoteDisableSupported: true,
    revokedManifestIds: [],
    revokedArtifactSha256: [REVOKED_MODEL_SHA256],
  },
  download: {
    enabled: false,
    largeArtifactThresholdBytes: 104_857_600,
    explicitConsentRequired: true,
    displayExactByteSize: true,
    freeSpacePreflightRequired: true,
    meteredNetworkOptInRequired: true,
    unknownNetworkFailsClosed: true,
    pauseRequired: true,
    resumeRequired: true,
    cancelAndPartialCleanupRequired: true,
  },
  approvals: { legal: 'approved', safety: 'blocked', release: 'blocked' },
  rollback: {
    targetManifestId: NO_LOCAL_AI_TARGET,
    removeArtifactOnRevocation: true,
    clearReadyStateOnRevocation: true,
    coreAppRemainsAvailable: true,
  },
  issuedAt: '2026-08-10T10:25:45.000Z',
  expiresAt: '2026-09-10T10:25:45.000Z',
  ownerRole: 'ML release owner',
};

/**
 * The nested values that the rules below read into. A rule that reads a new section needs its path
 * added here.
 */
const SECTIONS = [
  'lifecycleOrder[text]',
  'selection',
  'activation',
  'activation.revokedManifestIds[text]',
  'activation.revokedArtifactSha256[text]',
  'download',
  'approvals',
  'rollback',
];

/** The record's problems, in the order of its fields; an empty list means valid. */
export function validateTunedArtifactControls(controls: TunedArtifactControls): string[] {
  // Stops early because the rule list is built eagerly: without rollback, for example, reading its
  // target would throw instead of yielding a problem.
  const missing = missingSection(controls, SECTIONS);
  if (missing.length > 0) return missing;
  const { lifecycleOrder, selection, activation, download, rollback } = controls;
  // Each pair holds true when the rule is broken, then its message. The length test catches a
  // tenth state, which the walk over the nine known ones would not notice. The rollout range is
  // written as a negated pair so that NaN, which fails both comparisons, is refused too.
  return problemsOf([
    [controls.schema !== TUNED_ARTIFACT_CONTROLS_SCHEMA, 'invalid tuned artifact controls schema'],
    [controls.schemaVersion !== TUNED_ARTIFACT_CONTROLS_VERSION, 'invalid tuned artifact controls version'],
    [
      lifecycleOrder.length !== TUNED_MOBILE_ARTIFACT_LIFECYCLE.length ||
        TUNED_MOBILE_ARTIFACT_LIFECYCLE.some((state, index) => lifecycleOrder[index] !== state),
      'tuned artifact lifecycle order is invalid',
    ],
    [
      selection.silentFallbackAllowed || !selection.requireBundledManifestById,
      'tuned artifact selection must forbid fallback and require a bundled manifest ID',
    ],
    [
      !(activation.rolloutPercent >= 0 && activation.rolloutPercent <= 100),
      'tuned artifact rollout percent is invalid',
    ],
    [
      (activation.activeManifestId !== null && !isSafeModelPathSegment(activation.activeManifestId)) ||
        !activation.revokedManifestIds.every(isSafeModelPathSegment) ||
        (rollback.targetManifestId !== NO_LOCAL_AI_TARGET && !isSafeModelPathSegment(rollback.targetManifestId)),
      'tuned artifact controls contain an unsafe manifest identity',
    ],
    [
      !activation.enabled && (activation.activeManifestId !== null || activation.activeManifestSha256 !== null),
      'disabled tuned artifact controls cannot select a manifest',
    ],
    [
      !activation.enabled && (activation.rolloutPercent !== 0 || download.enabled),
      'disabled tuned artifact controls require zero rollout and disabled download',
    ],
    [
      !rollback.removeArtifactOnRevocation ||
        !rollback.clearReadyStateOnRevocation ||
        !rollback.coreAppRemainsAvailable,
      'tuned artifact rollback controls are incomplete',
    ],
  ]);
}

/**
 * Runs on import, so an inconsistent built-in record stops any module that depends on it from
 * loading. It must stay below the record and SECTIONS, which can't be read before they are
 * initialised.
 */
const problems = validateTunedArtifactControls(TUNED_ARTIFACT_CONTROLS);
if (problems.length > 0) throw new Error(`Invalid tuned artifact controls: ${problems.join('; ')}`);
