// How a published base model is described before the app may offer it, and what is wrong with a description.
import { hasText, isPositiveByteSize, isSha256, missingSection, problemsOf, type Rule } from './manifestRules';
import { isSafeModelPathSegment, isSafeNamespacedModelId } from './safeModelPaths';

/**
 * Defines the shape of a base model's manifest and the rules that its values must keep. Validation
 * runs in two stages: a structural pass over SECTIONS, which stops at the first gap, and then a
 * table of rules whose broken entries become the list of problems. The second stage reads nested
 * fields without guards and so relies on the first. Rules about the artifact and the release join
 * the table only when a primary artifact is found. assertValidLocalAiManifest turns a non-empty
 * list into an exception. Nothing here changes the manifest or keeps state.
 */
export const LOCAL_AI_MODEL_MANIFEST_SCHEMA = 'com.koralune.local-ai-model-manifest';
/**
 * Compared for exact equality, so raising it makes every manifest that still carries the old
 * number invalid. Records that import the constant follow along by themselves.
 */
export const LOCAL_AI_MODEL_MANIFEST_SCHEMA_VERSION = 1;

/** `evidenceRef` and every `…Doc` name a review document of the maker. */
export type LocalAiManifestCapability = {
  readonly enabled: boolean;
  readonly stage: string;
  readonly evidenceRef?: string;
  /**
   * Must hold at least one entry, even for a capability that is switched off.
   */
  readonly limitations: readonly string[];
};

/**
 * Several may be listed, but the rules on name, format, digest and size look only at the primary
 * one.
 */
export type LocalAiManifestArtifact = {
  readonly role: string;
  readonly fileName: string;
  readonly format: string;
  /**
   * May be left out only when controlledImportOnly is true; otherwise there would be no way to get
   * the file.
   */
  readonly immutableUrl?: string;
  /** Installed by hand only, never downloaded by the app. */
  readonly controlledImportOnly: boolean;
  readonly immutableRevision: string;
  readonly sha256: string;
  readonly sizeBytes: number;
  readonly required: boolean;
};

/**
 * The types bind only code that is compiled against them. The validator still tests the values at
 * run time, which is why it repeats checks that seem settled here.
 */
export type LocalAiModelManifest = {
  readonly schema: string;
  readonly schemaVersion: number;
  readonly manifestId: string;
  readonly modelId: string;
  readonly humanLabel: string;
  readonly releaseChannel: string;
  readonly status: string;
  readonly runtime: {
    readonly kind: string;
    readonly engine: string;
    readonly androidModule: string;
    /**
     * Matched against the role of each artifact to find the primary one, so the two strings must
     * be equal.
     */
    readonly primaryFileRole: string;
    readonly modelFileExtension: string;
    readonly backendPlan: readonly string[];
    readonly cachePolicy: string;
    readonly acceleratorDefaults: {
      readonly textBackend: string;
      readonly visionBackend: string;
      readonly audioBackend: string;
      readonly npuNativeLibraryDirRequired: boolean;
    };
  };
  readonly lineage: {
    readonly baseModel: string;
    readonly baseRevision: string;
    readonly baseTermsOwnerRole: string;
    readonly exportPipelineId: string;
    readonly exportCommit: string;
    readonly quantization: {
      readonly method: string;
      readonly precision: string;
      readonly tool: string;
      readonly toolVersion: string;
    };
  };
  readonly artifacts: readonly LocalAiManifestArtifact[];
  readonly prompting: {
    readonly systemPromptId: string;
    readonly systemPromptRevision: string;
    readonly chatTemplateId: string;
    readonly chatTemplateRevision: string;
    readonly stopTokens: readonly string[];
    readonly contextWindow: number;
    readonly maxInputTokens: number;
    readonly maxOutputTokens: number;
  };
  readonly samplerDefaults: { readonly temperature: number; readonly topP: number; readonly topK: number };
  /**
   * Names are open, so a new capability needs no change of type and is checked by the same rules.
   * audioTranscription alone is guaranteed, because the readiness check reads it directly.
   */
  readonly capabilities: Readonly<Record<string, LocalAiManifestCapability>> & {
    readonly audioTranscription: LocalAiManifestCapability;
  };
  readonly deviceRequirements: {
    readonly androidMinSdk: number;
    readonly supportedAbis: readonly string[];
    readonly minRamGb: number;
    readonly recommendedRamGb: number;
    /**
     * At least the size of the primary artifact; an equal number passes.
     */
    readonly storageRequiredBytes: number;
    readonly additionalFreeStorageBytes: number;
    readonly expectedFirstTokenMs: number;
    readonly expectedTokensPerSecond: number;
    readonly thermalRisk: string;
  };
  readonly safety: {
    readonly policyDoc: string;
    readonly promptSuiteVersion: string;
    readonly rubricVersion: string;
    /**
     * Only the number 0 satisfies a release-like status. 'unknown' counts as not yet shown, never
     * as zero.
     */
    readonly criticalFailures: number | 'unknown';
    readonly reviewerSignoff?: string;
  };
  readonly privacy: {
    readonly privacyReviewDoc: string;
    readonly rawPromptLogging: 'forbidden';
    readonly rawCompletionLogging: 'forbidden';
    readonly sensitiveDataUse: 'none';
  };
  readonly license: {
    readonly accessDecisionDoc: string;
    readonly legalStatus: 'approved' | 'pending' | 'blocked';
    readonly publicSharing: 'restricted';
  };
  readonly androidEvidence: {
    readonly deviceMatrixDoc: string;
    readonly physicalDeviceProof: boolean;
    readonly loadGenerateCancelUnload: boolean;
    readonly offlineProof: boolean;
  };
  readonly limitations: readonly string[];
  readonly rollout: {
    readonly downloadMode: 'app-download' | 'controlled-import' | 'disabled';
    readonly allowedBuildProfiles: readonly string[];
    readonly userVisiblePreparationRequired: boolean;
    /**
     * Leaving it out counts as 0.
     */
    readonly maxRolloutPercent?: number;
  };
  readonly rollback: {
    readonly rollbackTargetManifestId: string;
    readonly disableIfStatus: readonly string[];
    readonly clearCachedReadyState: boolean;
    readonly blockNewDownloads: boolean;
    readonly removeLocalArtifactOnRevoke: boolean;
    readonly ownerRole: string;
  };
  readonly createdAt: string;
  readonly createdByRole: string;
};

/**
 * Parents stand before their children, because the first failure is the one reported: without a
 * runtime the answer is 'runtime is missing', not its backendPlan. A new rule that reads into
 * another section needs that section listed here, or it may throw instead of reporting. Empty
 * lists pass this stage; rules further down reject them where it matters.
 */
const SECTIONS = [
  'runtime',
  'runtime.backendPlan[text]',
  'runtime.acceleratorDefaults',
  'lineage',
  'artifacts[]',
  'prompting',
  'samplerDefaults',
  'capabilities{}',
  'capabilities.audioTranscription',
  'deviceRequirements',
  'safety',
  'privacy',
  'license',
  'androidEvidence',
  'limitations[text]',
  'rollout',
  'rollback',
];

/**
 * These statuses switch on the strict half of releaseRules. A status in neither list, such as
 * 'prototype', is not rejected; it merely escapes those rules.
 */
const RELEASE_LIKE = ['omvera-checkpoint', 'moderated-test', 'release-candidate', 'release-ready'];
const WITHDRAWN = ['retired', 'revoked'];

/**
 * Takes the first artifact in list order that is both required and of the primary role, so an
 * optional file with that role is passed over. Returns null when none fits.
 */
export function getPrimaryModelArtifact(manifest: LocalAiModelManifest): LocalAiManifestArtifact | null {
  const { primaryFileRole } = manifest.runtime;
  return manifest.artifacts.find(({ required, role }) => required && role === primaryFileRole) ?? null;
}

/**
 * Answers false as soon as one condition fails. The validator uses it to refuse an audio
 * capability that is enabled without the proofs, so an enabled one without evidenceRef yields two
 * problems: the general one and the audio one.
 */
export function isManifestAudioTranscriptionRuntimeReady(manifest: LocalAiModelManifest): boolean {
  const { capabilities, privacy, runtime } = manifest;
  const audio = capabilities.audioTranscription;
  return (
    audio.enabled &&
    audio.stage !== 'disabled' &&
    hasText(audio.evidenceRef) &&
    hasText(privacy.privacyReviewDoc) &&
    hasAllAndroidProofs(manifest) &&
    runtime.kind === 'litert-lm' &&
    runtime.acceleratorDefaults.audioBackend !== 'disabled'
  );
}

/** The manifest's problems in a fixed order; an empty list means valid. */
export function validateLocalAiManifest(manifest: LocalAiModelManifest): string[] {
  const missing = missingSection(manifest, SECTIONS);
  // Stops here because the rules below destructure these sections and would throw on a missing
  // one.
  if (missing.length > 0) return missing;
  const primary = getPrimaryModelArtifact(manifest);
  const { schema, schemaVersion, manifestId, modelId, runtime, limitations, capabilities } = manifest;
  return problemsOf([
    [schema !== LOCAL_AI_MODEL_MANIFEST_SCHEMA, `schema must be ${LOCAL_AI_MODEL_MANIFEST_SCHEMA}`],
    [
      schemaVersion !== LOCAL_AI_MODEL_MANIFEST_SCHEMA_VERSION,
      `schemaVersion must be ${LOCAL_AI_MODEL_MANIFEST_SCHEMA_VERSION}`,
    ],
    [!hasText(manifestId), 'manifestId is required'],
    [!hasText(modelId), 'modelId is required'],
    [hasText(manifestId) && !isSafeModelPathSegment(manifestId), 'manifestId must be a safe path component'],
    [hasText(modelId) && !isSafeNamespacedModelId(modelId), 'modelId must contain only safe path components'],
    [limitations.length === 0, 'at least one limitation is required'],
    ...Object.entries(capabilities).flatMap(([name, capability]) => capabilityRules(name, capability)),
    [
      capabilities.audioTranscription.enabled && !isManifestAudioTranscriptionRuntimeReady(manifest),
      'audioTranscription enabled requires evidenceRef, privacyReviewDoc, physical Android load/offline proof, and a non-disabled LiteRT-LM audio backend',
    ],
    [!primary, `a required ${runtime.primaryFileRole} artifact is required`],
    ...(primary ? [...artifactRules(manifest, primary), ...releaseRules(manifest)] : []),
  ]);
}

/**
 * For callers that can't go on with a bad manifest; the message joins all problems with '; '.
 */
export function assertValidLocalAiManifest(manifest: LocalAiModelManifest): void {
  const problems = validateLocalAiManifest(manifest);
  if (problems.length > 0) throw new Error(`Invalid KoraLune local AI manifest: ${problems.join('; ')}`);
}

/**
 * Enabled and stage must agree in both directions, so switching a capability on takes a new stage
 * and an evidenceRef as well. The Array.isArray test is needed because the structural pass only
 * makes sure that each capability is a record.
 */
function capabilityRules(
  name: string,
  { enabled, stage, evidenceRef, limitations }: LocalAiManifestCapability,
): Rule[] {
  return [
    [enabled && stage === 'disabled', `${name} cannot be enabled while its capability stage is disabled`],
    [!enabled && stage !== 'disabled', `${name} must use stage disabled when it is not enabled`],
    [enabled && !hasText(evidenceRef), `${name} enabled requires an evidenceRef`],
    [!Array.isArray(limitations) || limitations.length === 0, `${name} requires at least one limitation`],
  ];
}

/**
 * The rows are all computed up front, whether broken or not, so each condition must cope with odd
 * values by itself.
 */
function artifactRules(manifest: LocalAiModelManifest, primary: LocalAiManifestArtifact): Rule[] {
  const { runtime, rollout, license, prompting, deviceRequirements } = manifest;
  const { fileName, sha256, sizeBytes, immutableUrl, controlledImportOnly } = primary;
  const { kind, modelFileExtension } = runtime;
  // Each kind other than 'litert-lm' is expected to ship gguf files.
  const format = kind === 'litert-lm' ? 'litertlm' : 'gguf';
  // 'pending' and 'blocked' are treated alike: both allow only controlled-import or disabled, at 0
  // percent.
  const isApproved = license.legalStatus === 'approved';
  // The numeric limits are written as a negated comparison on purpose of effect: with undefined or
  // NaN the comparison is false, so the negation reports a problem, where a plain `<` would let it
  // pass.
  return [
    [!String(fileName).endsWith(modelFileExtension), `${kind} runtime requires ${modelFileExtension} model files`],
    [!isSafeModelPathSegment(fileName), 'primary artifact fileName must be a safe path component'],
    [primary.format !== format, `${kind} runtime requires ${format} artifact format`],
    [!isSha256(sha256), `${fileName} must include a 64-character SHA-256 digest`],
    [!isPositiveByteSize(sizeBytes), `${fileName} must include a positive byte size`],
    [!immutableUrl && !controlledImportOnly, `${fileName} requires an immutable URL or controlledImportOnly=true`],
    [
      rollout.downloadMode === 'app-download' && controlledImportOnly,
      'app-download mode cannot use controlledImportOnly artifacts',
    ],
    [
      !isApproved && rollout.downloadMode !== 'controlled-import' && rollout.downloadMode !== 'disabled',
      'pending or blocked legal status requires controlled-import or disabled rollout',
    ],
    [
      !isApproved && (rollout.maxRolloutPercent ?? 0) !== 0,
      'pending or blocked legal status requires maxRolloutPercent=0',
    ],
    [
      kind === 'litert-lm' && runtime.backendPlan.length === 0,
      'litert-lm manifests require at least one backend plan entry',
    ],
    [
      !(prompting.contextWindow > 0 && prompting.maxOutputTokens > 0),
      'prompting contextWindow and maxOutputTokens must be positive',
    ],
    [
      !(deviceRequirements.storageRequiredBytes >= sizeBytes),
      'device storageRequiredBytes must cover the primary artifact size',
    ],
  ];
}

/**
 * A status is release-like, withdrawn or neither, and each group brings its own rows. A 'revoked'
 * manifest with 'controlled-import' is reported even at 0 percent, because both the mode and the
 * share must be off.
 */
function releaseRules(manifest: LocalAiModelManifest): Rule[] {
  const { status, releaseChannel, license, safety, rollback, rollout } = manifest;
  const isReleaseLike = RELEASE_LIKE.includes(status);
  return [
    [isReleaseLike && releaseChannel !== status, 'release-like manifest status must match releaseChannel'],
    [isReleaseLike && license.legalStatus !== 'approved', 'release-like manifests require approved license evidence'],
    [
      isReleaseLike && (safety.criticalFailures !== 0 || !hasText(safety.reviewerSignoff)),
      'release-like manifests require zero critical failures and reviewer signoff',
    ],
    [
      isReleaseLike && !hasAllAndroidProofs(manifest),
      'release-like manifests require complete physical Android evidence',
    ],
    [isReleaseLike && !hasText(rollback.rollbackTargetManifestId), 'release-like manifests require a rollback target'],
    [
      WITHDRAWN.includes(status) && (rollout.downloadMode !== 'disabled' || (rollout.maxRolloutPercent ?? 0) !== 0),
      `${status} manifests must disable rollout`,
    ],
  ];
}

/**
 * All three proofs must be exactly true; a text such as 'yes' doesn't count. Shared by the audio
 * check and the release rules, so loosening it loosens both.
 */
function hasAllAndroidProofs({ androidEvidence }: LocalAiModelManifest): boolean {
  const { physicalDeviceProof, loadGenerateCancelUnload, offlineProof } = androidEvidence;
  return physicalDeviceProof === true && loadGenerateCancelUnload === true && offlineProof === true;
}
