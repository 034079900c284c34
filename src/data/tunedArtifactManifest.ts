// How a fine-tuned model is described on its way from training to release, and what is wrong with a description.
import { hasText, isPositiveByteSize, isSha256, missingSection, problemsOf, type Rule } from './manifestRules';
import { isSafeModelPathSegment, isSafeNamespacedModelId } from './safeModelPaths';
import {
  type Approval,
  TUNED_MOBILE_ARTIFACT_LIFECYCLE,
  type TunedArtifactLifecycleState,
} from './tunedArtifactControls';

export const TUNED_MOBILE_ARTIFACT_MANIFEST_SCHEMA = 'com.koralune.tuned-mobile-artifact-manifest';
export const TUNED_MOBILE_ARTIFACT_MANIFEST_SCHEMA_VERSION = 2;

/**
 * The type permits combinations that are wrong for a given status, such as a null hash on a
 * released model. The validator below settles which fields must be filled at which state.
 */
export type TunedMobileArtifactManifest = {
  readonly schema: string;
  readonly schemaVersion: number;
  readonly manifestId: string;
  readonly modelId: string;
  /**
   * Decides which lifecycle rules apply, and must equal the last state in the history.
   */
  readonly status: TunedArtifactLifecycleState;
  /** One entry for each state so far. */
  readonly stateHistory: readonly {
    readonly state: TunedArtifactLifecycleState;
    readonly enteredAt: string;
    /**
     * At least one reference is needed for each state.
     */
    readonly evidenceRefs: readonly string[];
  }[];
  readonly adapterModel: string;
  readonly adapterRevision: string;
  readonly adapterRepoSha: string;
  readonly trainingRunId: string;
  readonly dataRegisterId: string;
  readonly baseModel: string;
  readonly baseRevision: string;
  readonly exportDecisionDoc: string;
  readonly exportRunner: string;
  readonly exportRunbook: string;
  /**
   * Has to be 'blocked' with a written blocker at export-blocked, and the merge decision from
   * artifact-produced on.
   */
  readonly exportPath: {
    readonly decision: 'blocked' | 'merge-peft-then-export-litertlm';
    readonly requiredSteps: readonly string[];
    readonly blocker?: string;
  };
  /**
   * The nullable parts may stay null until the artifact is produced. From then on the revision,
   * the Python version, at least one package and the tokenizer hash are required.
   */
  readonly exportTooling: {
    readonly environmentClass: 'approved-high-memory-only';
    readonly exporterRepositoryRevision: string | null;
    readonly pythonVersion: string | null;
    readonly packages: Readonly<Record<string, string>>;
    readonly tokenizer: {
      readonly model: string;
      readonly revision: string;
      readonly metadataSha256: string | null;
    };
  };
  readonly runtime: {
    readonly contextWindow: number;
    readonly maxOutputTokens: number;
    readonly backendPlan: readonly string[];
    readonly cachePolicy: string;
  };
  readonly deviceRequirements: {
    readonly minAndroidApi: number;
    /**
     * Null or zero is refused from artifact-produced on, for memory and storage alike.
     */
    readonly minRamGb: number | null;
    readonly storageRequiredBytes: number | null;
  };
  /**
   * At export-blocked the location, hash, size and inventory must all be null, so that nothing
   * claims a file that doesn't exist. From artifact-produced on, all four are required.
   */
  readonly artifact: {
    readonly fileName: string;
    readonly format: string;
    /**
     * Any mode but 'disabled' will do once the artifact is produced, but release-ready requires
     * 'app-download'.
     */
    readonly downloadMode: 'disabled' | 'controlled-import' | 'app-download';
    readonly immutableLocation: string | null;
    readonly sha256: string | null;
    readonly sizeBytes: number | null;
    readonly fileInventoryRef: string | null;
  };
  /**
   * Demanded in full only at release-ready; earlier states may leave it missing.
   */
  readonly attestation: {
    readonly status: 'missing' | 'approved';
    readonly processId: string;
    readonly attestationRef: string | null;
    readonly approverRole: string | null;
    readonly approvedAt: string | null;
  };
  readonly safetyReport: {
    readonly reportDoc: string;
    readonly summaryId: string;
    readonly privateEvidenceRepo: string;
    readonly privateEvidenceRepoSha: string;
  };
  /**
   * Keeps proof for the base runtime apart from proof for the tuned artifact, because the one
   * doesn't stand in for the other. The base matrix document is required at every state.
   */
  readonly androidProof: {
    readonly baseRuntimeManifestId: string;
    readonly baseRuntimeDeviceMatrixDoc: string;
    readonly baseRuntimePhysicalDeviceProof: boolean;
    /**
     * Must be false at export-blocked. From artifact-android-verified to release-ready it must be
     * true and come with both the evidence id and its reference.
     */
    readonly tunedArtifactPhysicalDeviceProof: boolean;
    readonly deviceEvidenceId: string | null;
    readonly deviceEvidenceRef: string | null;
  };
  /** The controls that it was made under. */
  readonly controlPolicy: { readonly controlId: string; readonly sha256: string };
  readonly approvals: { readonly legal: Approval; readonly safety: Approval; readonly release: Approval };
  /**
   * Must have text here, but the activation decision takes its rollback target from the controls.
   */
  readonly rollbackTargetManifestId: string;
  readonly limitations: readonly string[];
  readonly createdAt: string;
  readonly createdByRole: string;
};

/**
 * Lists the nested values that the rules take apart, so that an incomplete manifest yields
 * problems instead of an exception.
 */
const SECTIONS = [
  'stateHistory[]',
  'limitations[text]',
  'exportPath',
  'exportTooling',
  'exportTooling.packages',
  'exportTooling.tokenizer',
  'runtime',
  'runtime.backendPlan[text]',
  'deviceRequirements',
  'artifact',
  'attestation',
  'safetyReport',
  'androidProof',
  'controlPolicy',
  'approvals',
];

/**
 * Top-level fields that must have text whatever the status. The constant assertion keeps the names
 * literal, so each can index the manifest type.
 */
const REQUIRED_TEXTS = [
  'manifestId',
  'modelId',
  'adapterModel',
  'adapterRevision',
  'trainingRunId',
  'dataRegisterId',
  'exportRunner',
  'exportRunbook',
  'rollbackTargetManifestId',
] as const;

/**
 * Counts from 0, so artifact-produced is 3 and revoked is 8. A status outside the list gives -1,
 * which lies below every threshold.
 */
const placeOf = (state: TunedArtifactLifecycleState) => TUNED_MOBILE_ARTIFACT_LIFECYCLE.indexOf(state);

/** The manifest's problems in a fixed order; an empty list means valid. */
export function validateTunedMobileArtifactManifest(manifest: TunedMobileArtifactManifest): string[] {
  // Returned alone, since the rules further down assume that the sections exist.
  const missing = missingSection(manifest, SECTIONS);
  if (missing.length > 0) return missing;
  const { schema, schemaVersion, manifestId, modelId, artifact, safetyReport, androidProof, controlPolicy } = manifest;
  // The ids are checked for shape only when they have text, so an empty one is reported once, as
  // required, and not a second time as a bad path. The file name goes through String because a
  // parsed document may hold something else there, and endsWith would then throw. History and
  // lifecycle rules come last and so report last.
  return problemsOf([
    [schema !== TUNED_MOBILE_ARTIFACT_MANIFEST_SCHEMA, `schema must be ${TUNED_MOBILE_ARTIFACT_MANIFEST_SCHEMA}`],
    [
      schemaVersion !== TUNED_MOBILE_ARTIFACT_MANIFEST_SCHEMA_VERSION,
      `schemaVersion must be ${TUNED_MOBILE_ARTIFACT_MANIFEST_SCHEMA_VERSION}`,
    ],
    ...REQUIRED_TEXTS.map((field): Rule => [!hasText(manifest[field]), `${field} is required`]),
    [hasText(manifestId) && !isSafeModelPathSegment(manifestId), 'manifestId must be a safe path component'],
    [hasText(modelId) && !isSafeNamespacedModelId(modelId), 'modelId must contain only safe path components'],
    [!isSafeModelPathSegment(artifact.fileName), 'artifact fileName must be a safe path component'],
    [
      !String(artifact.fileName).endsWith('.litertlm') || artifact.format !== 'litertlm',
      'tuned mobile artifact must be registered as a .litertlm artifact',
    ],
    [!hasText(safetyReport.summaryId), 'structured safety summary is required'],
    [!hasText(androidProof.baseRuntimeDeviceMatrixDoc), 'base Android proof is required'],
    [
      !hasText(controlPolicy.controlId) || !isSha256(controlPolicy.sha256),
      'tuned mobile artifact requires a hash-bound control policy',
    ],
    ...historyRules(manifest),
    ...lifecycleRules(manifest),
  ]);
}

/**
 * Ties the status to the recorded steps. At export-blocked, place 2, the history needs exactly
 * three entries in lifecycle order; a revoked manifest needs all nine, release-ready included.
 */
function historyRules({ status, stateHistory }: TunedMobileArtifactManifest): Rule[] {
  const place = placeOf(status);
  // The test for place >= 0 matters with an empty history: an unknown status gives -1 + 1 = 0
  // entries, and every holds on an empty list, so it would otherwise pass as complete.
  const isComplete =
    place >= 0 &&
    stateHistory.length === place + 1 &&
    stateHistory.every(
      ({ state, evidenceRefs }, index) =>
        state === TUNED_MOBILE_ARTIFACT_LIFECYCLE[index] && Array.isArray(evidenceRefs) && evidenceRefs.length > 0,
    );
  const times = stateHistory.map(({ enteredAt }) => Date.parse(enteredAt));
  // The first entry has no predecessor: Number(undefined) is NaN, and the comparison is false.
  // Equal times are allowed, as only a step backwards counts.
  return [
    [!isComplete, `stateHistory must contain every lifecycle state through ${status} without skips`],
    // Times that can't be read compare as neither earlier nor later.
    [times.some((time, index) => time < Number(times[index - 1])), 'stateHistory timestamps must be monotonic'],
  ];
}

/** What a manifest has to show by the state that it claims. */
function lifecycleRules(manifest: TunedMobileArtifactManifest): Rule[] {
  const { status, artifact, exportPath, exportTooling, deviceRequirements, androidProof, attestation } = manifest;
  const place = placeOf(status);
  // Includes revoked, so a withdrawn manifest must still identify its artifact by hash, size and
  // location.
  const isProduced = place >= placeOf('artifact-produced');
  // Covers places 4 to 7. Revoked comes later in the list but is left out, so a manifest can be
  // revoked without device evidence.
  const isProven = place >= placeOf('artifact-android-verified') && status !== 'revoked';
  // An exact match, unlike the thresholds above: these rules forbid claims that the very next
  // state demands.
  const isBlocked = status === 'export-blocked';
  const isReady = status === 'release-ready';
  const { minRamGb, storageRequiredBytes } = deviceRequirements;
  // Each rule starts with its state flag, so rules for other states stay silent. Storage must at
  // least equal the artifact's size: a file of 3000 bytes passes with 3000 and fails with 2999. A
  // missing size counts as 0 there and is reported by its own rule.
  return [
    [isProduced && !isSha256(artifact.sha256), `${status} manifests require a 64-character artifact SHA-256`],
    [isProduced && !isPositiveByteSize(artifact.sizeBytes), `${status} manifests require a positive artifact size`],
    [
      isProduced &&
        (!hasText(artifact.immutableLocation) ||
          !hasText(artifact.fileInventoryRef) ||
          artifact.downloadMode === 'disabled'),
      `${status} manifests require immutable location, inventory, and distribution mode`,
    ],
    [
      isProduced &&
        (exportPath.decision !== 'merge-peft-then-export-litertlm' ||
          !hasText(exportTooling.exporterRepositoryRevision) ||
          !hasText(exportTooling.pythonVersion) ||
          Object.keys(exportTooling.packages).length === 0 ||
          !isSha256(exportTooling.tokenizer.metadataSha256)),
      `${status} manifests require complete pinned export tooling and tokenizer metadata`,
    ],
    [
      isProduced && (!minRamGb || !storageRequiredBytes || storageRequiredBytes < (artifact.sizeBytes ?? 0)),
      `${status} manifests require RAM and storage requirements covering the artifact`,
    ],
    [isBlocked && artifact.sha256 !== null, 'export-blocked manifests must not invent an artifact SHA-256'],
    [isBlocked && artifact.sizeBytes !== null, 'export-blocked manifests must not invent an artifact size'],
    [
      isBlocked && (artifact.immutableLocation !== null || artifact.fileInventoryRef !== null),
      'export-blocked manifests must not invent an immutable artifact location or inventory',
    ],
    [isBlocked && artifact.downloadMode !== 'disabled', 'export-blocked manifests must disable artifact distribution'],
    [
      isBlocked && (!hasText(exportPath.blocker) || exportPath.decision !== 'blocked'),
      'export-blocked manifests require an explicit blocked export path',
    ],
    [
      isBlocked && androidProof.tunedArtifactPhysicalDeviceProof,
      'export-blocked manifests cannot claim tuned Android physical-device proof',
    ],
    [
      isProven &&
        !(
          androidProof.tunedArtifactPhysicalDeviceProof === true &&
          hasText(androidProof.deviceEvidenceId) &&
          hasText(androidProof.deviceEvidenceRef)
        ),
      `${status} manifests require exact tuned-artifact Android evidence`,
    ],
    [
      isReady && artifact.downloadMode !== 'app-download',
      'release-ready manifests require approved app-download distribution',
    ],
    [
      isReady &&
        !(
          attestation.status === 'approved' &&
          hasText(attestation.attestationRef) &&
          hasText(attestation.approverRole) &&
          attestation.approvedAt
        ),
      'release-ready manifests require organization artifact attestation',
    ],
    [
      isReady && !areAllApproved(manifest.approvals),
      'release-ready manifests require legal, safety, and release approvals',
    ],
  ];
}

/**
 * Used for the manifest's approvals and for those in the controls. One pending or blocked entry is
 * enough for false. An empty record gives true, so the three named approvals are guaranteed by the
 * callers' types, not by this function.
 */
export function areAllApproved(approvals: Readonly<Record<string, Approval>>): boolean {
  return Object.values(approvals).every((approval) => approval === 'approved');
}
