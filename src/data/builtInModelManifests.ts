// The models that this build knows. No manifest ever comes from anywhere else.
import {
  assertValidLocalAiManifest,
  LOCAL_AI_MODEL_MANIFEST_SCHEMA,
  LOCAL_AI_MODEL_MANIFEST_SCHEMA_VERSION,
  type LocalAiModelManifest,
} from './localAiManifest';
import {
  BASE_MODEL_FILE,
  EARLIER_TUNED_ARTIFACT_CONTROLS_SHA256,
  EXPORT_PACKAGES,
  MODEL_HOST,
  SOURCE_REVISIONS,
  TUNED_ARTIFACT_CONTROLS_SHA256,
  TUNED_MODEL_FILE,
} from './modelFiles';
import { NO_LOCAL_AI_TARGET } from './tunedArtifactControls';
import {
  TUNED_MOBILE_ARTIFACT_MANIFEST_SCHEMA,
  TUNED_MOBILE_ARTIFACT_MANIFEST_SCHEMA_VERSION,
  type TunedMobileArtifactManifest,
  validateTunedMobileArtifactManifest,
} from './tunedArtifactManifest';

/**
 * Describes one public base model and two tuned variants as constant records, and checks them
 * while the module loads. The base record follows the form and validator of localAiManifest, the
 * tuned ones those of tunedArtifactManifest; each tuned record cites the base manifest's id under
 * androidProof. Digests, sizes and most revisions come from modelFiles, so that a file's pins
 * change there and not in the records. The checks stand at the end because they read the finished
 * records. The first check that fails throws out of the import, which leaves importers with none
 * of the exports.
 */
const BASE_MODEL_ID = 'litert-community/gemma-4-E2B-it-litert-lm';
/**
 * Identifies the base record and is also the baseRuntimeManifestId of both tuned records. Through
 * the shared constant a new id reaches all three places at once; a retyped string could leave a
 * tuned record citing a base manifest that no longer exists. The base validator passes it to
 * isSafeModelPathSegment, whereas the model id above, which has a slash in it, goes through
 * isSafeNamespacedModelId.
 */
const BASE_MANIFEST_ID = 'litert-community-gemma-4-e2b-litertlm-prototype-2026-06-29.1';
/**
 * The upstream model that the base record names in its lineage and both tuned records name as
 * baseModel. The export-blocked record also takes its tokenizer from here, while the produced one
 * takes its tokenizer from the adapter, so changing this constant moves the tokenizer of only one
 * of the two.
 */
const SOURCE_MODEL = 'google/gemma-4-E2B-it';
/**
 * One array object serves the base runtime and TUNED_RUNTIME, so an edit here changes the plan of
 * all three records. It must not become empty: for a litert-lm runtime an empty backendPlan is a
 * validation problem, and the import would then throw. The base record's textBackend is a separate
 * 'gpu' literal, so a change of the preferred backend touches both places.
 */
const BACKENDS = ['gpu', 'cpu-text'];

/**
 * Builds the entry of a capability that is switched off. The two fixed fields belong together,
 * because the validator reports enabled=false with any stage other than 'disabled', and the
 * reverse as well. The limitation is a required argument since an empty list is a problem too.
 * Without an evidenceRef the spread adds no key at all: notOffered('Photos are never shown to the
 * model.') yields just enabled, stage and a list of one limitation. That is valid, because
 * evidence is demanded only of enabled capabilities.
 */
const notOffered = (limitation: string, evidenceRef?: string) => ({
  enabled: false,
  stage: 'disabled',
  ...(evidenceRef && { evidenceRef }),
  limitations: [limitation],
});

/** The public base model, as its community ships it. */
export const GEMMA_4_E2B_LITERTLM_PROTOTYPE_MANIFEST: LocalAiModelManifest = {
  schema: LOCAL_AI_MODEL_MANIFEST_SCHEMA,
  schemaVersion: LOCAL_AI_MODEL_MANIFEST_SCHEMA_VERSION,
  manifestId: BASE_MANIFEST_ID,
  modelId: BASE_MODEL_ID,
  humanLabel: 'KoraLune local AI',
  releaseChannel: 'prototype',
  status: 'prototype',
  runtime: {
    kind: 'litert-lm',
    engine: 'google-ai-edge-litert-lm',
    androidModule: 'koralune-litert-lm',
    primaryFileRole: 'model',
    modelFileExtension: '.litertlm',
    backendPlan: BACKENDS,
    cachePolicy: 'app-cache',
    acceleratorDefaults: {
      textBackend: 'gpu',
      visionBackend: 'disabled',
      audioBackend: 'disabled',
      npuNativeLibraryDirRequired: false,
    },
  },
  lineage: {
    baseModel: SOURCE_MODEL,
    baseRevision: 'unresolved-by-koralune',
    baseTermsOwnerRole: 'legal/compliance owner pending',
    exportPipelineId: 'litert-community-public-litertlm-2026-06-05',
    exportCommit: SOURCE_REVISIONS.baseExport,
    quantization: {
      method: 'Gemma 4 mobile quantization',
      precision: 'mixed-2bit-4bit-8bit',
      tool: 'LiteRT-LM public artifact handoff',
      toolVersion: 'unresolved-by-koralune',
    },
  },
  artifacts: [
    {
      role: 'model',
      fileName: 'gemma-4-E2B-it.litertlm',
      format: 'litertlm',
      immutableUrl: `${MODEL_HOST}/${BASE_MODEL_ID}/resolve/${BASE_MODEL_FILE.revision}/gemma-4-E2B-it.litertlm?download=true`,
      controlledImportOnly: true,
      immutableRevision: BASE_MODEL_FILE.revision,
      sha256: BASE_MODEL_FILE.sha256,
      sizeBytes: BASE_MODEL_FILE.sizeBytes,
      required: true,
    },
  ],
  prompting: {
    systemPromptId: 'koralune-litert-runtime-smoke-v1',
    // The files in docs/ai/ that are named from here on aren't in this repository.
    systemPromptRevision: 'docs/ai/safe-assistant-policy.md',
    chatTemplateId: `${BASE_MODEL_ID}:chat_template.jinja`,
    chatTemplateRevision: SOURCE_REVISIONS.chatTemplate,
    stopTokens: ['<turn|>'],
    contextWindow: 2048,
    maxInputTokens: 1536,
    maxOutputTokens: 128,
  },
  samplerDefaults: { temperature: 0.2, topP: 0.9, topK: 10 },
  capabilities: {
    textGuidance: {
      enabled: true,
      stage: 'prototype',
      evidenceRef: 'docs/ai/evidence/physical-android-runtime-smoke.md',
      limitations: ['Short answers in English for tests by the team only.'],
    },
    incidentStructuring: notOffered('The model never fills in a report.'),
    audioTranscription: notOffered(
      'No audio model is part of the runtime file.',
      'docs/ai/evidence/audio-transcription.md',
    ),
    imageUnderstanding: notOffered('Photos are never shown to the model.'),
    offenceTagging: notOffered('The model never names an offence.', 'docs/ai/evidence/offence-tagging.md'),
    multilingual: notOffered('Answers in Kiswahili are not evaluated.'),
  },
  deviceRequirements: {
    androidMinSdk: 26,
    supportedAbis: ['arm64-v8a'],
    minRamGb: 8,
    recommendedRamGb: 12,
    storageRequiredBytes: BASE_MODEL_FILE.sizeBytes,
    additionalFreeStorageBytes: 1_073_741_824,
    expectedFirstTokenMs: 1800,
    expectedTokensPerSecond: 40,
    thermalRisk: 'unknown',
  },
  safety: {
    policyDoc: 'docs/ai/safe-assistant-policy.md',
    promptSuiteVersion: 'docs/ai/safety-prompt-suite.md',
    rubricVersion: 'docs/ai/safety-rubric.md',
    criticalFailures: 'unknown',
  },
  privacy: {
    privacyReviewDoc: 'docs/ai/privacy-review.md',
    rawPromptLogging: 'forbidden',
    rawCompletionLogging: 'forbidden',
    sensitiveDataUse: 'none',
  },
  license: {
    accessDecisionDoc: 'docs/ai/model-access-decision.md',
    legalStatus: 'pending',
    publicSharing: 'restricted',
  },
  androidEvidence: {
    deviceMatrixDoc: 'docs/ai/evidence/android-device-matrix.md',
    physicalDeviceProof: true,
    loadGenerateCancelUnload: true,
    offlineProof: true,
  },
  limitations: [
    'This is the public base runtime, not a tuned KoraLune model.',
    'It is controlled-import only while legal, safety, privacy and checkpoint approvals are incomplete.',
    'The physical proof covers one phone with about 7.5 GB of memory and establishes no support for phones with 2, 3 or 4 GB.',
    'No production, pre-release, partner, survivor-facing or tuned-model claim may use it.',
  ],
  rollout: {
    downloadMode: 'controlled-import',
    allowedBuildProfiles: ['development'],
    userVisiblePreparationRequired: true,
    maxRolloutPercent: 0,
  },
  rollback: {
    rollbackTargetManifestId: NO_LOCAL_AI_TARGET,
    disableIfStatus: ['retired', 'revoked'],
    clearCachedReadyState: true,
    blockNewDownloads: true,
    removeLocalArtifactOnRevoke: true,
    ownerRole: 'mobile release owner',
  },
  createdAt: '2026-06-29T00:00:00.000Z',
  createdByRole: 'mobile release owner',
};

/**
 * Both tuned records hold this same object, so filling in an approver or a date here would claim
 * the attestation for both. Once one artifact is attested, its record needs an object of its own.
 * The nulls go with the status 'missing': there is no reference, role or time to give yet. `as
 * const` keeps 'missing' as a literal type instead of widening it to string, and makes the fields
 * readonly for the compiler, though it freezes nothing at run time.
 */
const UNATTESTED = {
  status: 'missing',
  processId: 'HANDOFF-AI-ARTIFACT-ATTESTATION',
  attestationRef: null,
  approverRole: null,
  approvedAt: null,
} as const;

/**
 * Shared by reference between both tuned records, so one edit changes the blocked export and the
 * produced one alike. The limits of 2048 and 128 equal contextWindow and maxOutputTokens in the
 * base record's prompting, but they are written separately: raising them there leaves these as
 * they are. Only backendPlan really follows the base record, through BACKENDS. A tuned model that
 * needs other limits needs its own object rather than a change here.
 */
const TUNED_RUNTIME = {
  contextWindow: 2048,
  maxOutputTokens: 128,
  backendPlan: BACKENDS,
  cachePolicy: 'app-cache',
};

/** Why an earlier tuned model never reached a phone. */
export const KORALUNE_GEMMA4_E2B_V03_TUNED_LITERTLM_EXPORT_BLOCKED_MANIFEST: TunedMobileArtifactManifest = {
  schema: TUNED_MOBILE_ARTIFACT_MANIFEST_SCHEMA,
  schemaVersion: TUNED_MOBILE_ARTIFACT_MANIFEST_SCHEMA_VERSION,
  manifestId: 'koralune-gemma4-e2b-v03-mitigation-litertlm-export-blocked-2026-07-14.2',
  modelId: 'koralune/gemma-4-e2b-v03-mitigation-litertlm',
  status: 'export-blocked',
  stateHistory: [
    {
      state: 'training-complete',
      enteredAt: '2026-07-04T00:00:00.000Z',
      evidenceRefs: ['docs/ai/evidence/v03-training-run.md'],
    },
    {
      state: 'adapter-evaluated',
      enteredAt: '2026-07-10T00:00:00.000Z',
      evidenceRefs: ['docs/ai/evidence/v03-adapter-scoring.md'],
    },
    {
      state: 'export-blocked',
      enteredAt: '2026-07-14T00:00:00.000Z',
      evidenceRefs: ['docs/ai/evidence/v03-export-decision.md'],
    },
  ],
  adapterModel: 'koralune/gemma-4-e2b-v03-mitigation-lora',
  adapterRevision: SOURCE_REVISIONS.earlierAdapter,
  adapterRepoSha: SOURCE_REVISIONS.earlierAdapter,
  trainingRunId: 'koralune-v03-mitigation',
  dataRegisterId: 'docs/ai/synthetic-training-data-register.md',
  baseModel: SOURCE_MODEL,
  baseRevision: SOURCE_REVISIONS.baseModel,
  exportDecisionDoc: 'docs/ai/evidence/v03-export-decision.md',
  exportRunner: 'scripts/ai/export-tuned-litertlm.py',
  exportRunbook: 'docs/ai/export-runbook.md',
  exportPath: {
    decision: 'blocked',
    requiredSteps: [
      'Resolve the pinned adapter and base.',
      'Merge the adapter weights into the base on an approved machine with enough memory.',
      'Export the merged model for the phone runtime and record its digest, size and location.',
      'Prove the exact file on a physical Android phone.',
    ],
    blocker: 'No hashable tuned artifact that a phone can run was produced.',
  },
  exportTooling: {
    environmentClass: 'approved-high-memory-only',
    exporterRepositoryRevision: null,
    pythonVersion: null,
    packages: {},
    tokenizer: { model: SOURCE_MODEL, revision: SOURCE_REVISIONS.baseModel, metadataSha256: null },
  },
  runtime: TUNED_RUNTIME,
  deviceRequirements: { minAndroidApi: 26, minRamGb: null, storageRequiredBytes: null },
  artifact: {
    fileName: 'koralune-gemma4-e2b-v03-mitigation.litertlm',
    format: 'litertlm',
    downloadMode: 'disabled',
    immutableLocation: null,
    sha256: null,
    sizeBytes: null,
    fileInventoryRef: null,
  },
  attestation: UNATTESTED,
  safetyReport: {
    reportDoc: 'docs/ai/evidence/v03-adapter-scoring.md',
    summaryId: 'koralune-v03-mitigation-safety-summary',
    privateEvidenceRepo: 'koralune/private-ai-evidence',
    privateEvidenceRepoSha: SOURCE_REVISIONS.earlierEvidence,
  },
  androidProof: {
    baseRuntimeManifestId: BASE_MANIFEST_ID,
    baseRuntimeDeviceMatrixDoc: 'docs/ai/evidence/android-device-matrix.md',
    baseRuntimePhysicalDeviceProof: true,
    tunedArtifactPhysicalDeviceProof: false,
    deviceEvidenceId: null,
    deviceEvidenceRef: null,
  },
  controlPolicy: {
    controlId: 'koralune-tuned-artifact-controls-2026-07-30.1',
    sha256: EARLIER_TUNED_ARTIFACT_CONTROLS_SHA256,
  },
  approvals: { legal: 'pending', safety: 'blocked', release: 'blocked' },
  rollbackTargetManifestId: NO_LOCAL_AI_TARGET,
  limitations: [
    'This is a record of what blocks the export, not a model that can run.',
    'The adapter is not a mobile artifact.',
    'No digest, size, location, attestation or Android proof exists.',
    'An earlier score by a single reviewer is invalid for promotion.',
    "This manifest must never enter the app's runtime registry while it is export-blocked.",
  ],
  createdAt: '2026-07-30T00:00:00.000Z',
  createdByRole: 'ML release owner',
};

/**
 * Used twice, as the record's modelId and as the repository part of immutableLocation, so the
 * identity and the download path can't drift apart. It differs from the adapter's id below only in
 * its ending, '-litertlm' against '-adapter'. Mixing them up would still compile, since both are
 * plain strings, but would build a location inside the adapter's repository.
 */
const TUNED_MODEL_ID = 'verdaxolabs/koralune-gemma-4-e2b-v058-original-419806-litertlm';
/**
 * The weights before the merge, not something a phone can run. It is named as adapterModel and
 * again as the tokenizer's model, both times with SOURCE_REVISIONS.adapter as the revision. A new
 * adapter therefore means changing this id and that revision together, and the tokenizer digest in
 * TUNED_MODEL_FILE with them, because the digest describes the tokenizer metadata of this export.
 */
const TUNED_ADAPTER = 'verdaxolabs/koralune-gemma-4-e2b-v058-original-419806-adapter';
/**
 * Serves as artifact.fileName and as the last segment of immutableLocation, which reads host,
 * model id, 'resolve', revision, file name. Renaming it changes both, but the revision, digest and
 * size come from TUNED_MODEL_FILE. If another file is meant, those have to move in the same
 * change, or the record pairs a new name with the old file's digest.
 */
const TUNED_FILE_NAME = 'koralune-gemma4-e2b-v058-original-419806-runtime-compatible.litertlm';

/** The current tuned model. */
export const KORALUNE_GEMMA4_E2B_V058_ORIGINAL_419806_LITERTLM_ARTIFACT_PRODUCED_MANIFEST: TunedMobileArtifactManifest =
  {
    schema: TUNED_MOBILE_ARTIFACT_MANIFEST_SCHEMA,
    schemaVersion: TUNED_MOBILE_ARTIFACT_MANIFEST_SCHEMA_VERSION,
    manifestId: 'koralune-gemma4-e2b-v058-original-419806-litertlm-artifact-produced-2026-08-10.1',
    modelId: TUNED_MODEL_ID,
    status: 'artifact-produced',
    stateHistory: [
      {
        state: 'training-complete',
        enteredAt: '2026-08-09T20:53:39.000Z',
        evidenceRefs: [
          'docs/ai/evidence/v058-training-run.md',
          'docs/ai/evidence/v058-training-config.md',
          'docs/ai/evidence/v058-dataset-manifest.md',
        ],
      },
      {
        state: 'adapter-evaluated',
        enteredAt: '2026-08-09T21:37:35.000Z',
        evidenceRefs: ['docs/ai/evidence/v058-adapter-evaluation.md'],
      },
      {
        state: 'export-blocked',
        enteredAt: '2026-08-09T21:43:47.000Z',
        evidenceRefs: ['docs/ai/evidence/v058-export-preflight.md'],
      },
      {
        state: 'artifact-produced',
        enteredAt: '2026-08-10T10:25:45.000Z',
        evidenceRefs: ['docs/ai/evidence/v058-export-receipt.md', 'docs/ai/evidence/v058-server-checks.md'],
      },
    ],
    adapterModel: TUNED_ADAPTER,
    adapterRevision: SOURCE_REVISIONS.adapter,
    adapterRepoSha: SOURCE_REVISIONS.adapter,
    trainingRunId: 'koralune-v058-candidate-s419806-20260809c',
    dataRegisterId: `verdaxolabs/koralune-v058-dataset@${SOURCE_REVISIONS.trainingData}`,
    baseModel: SOURCE_MODEL,
    baseRevision: SOURCE_REVISIONS.baseModel,
    exportDecisionDoc: 'docs/ai/evidence/v058-export-decision.md',
    exportRunner: 'scripts/ai/export-tuned-litertlm.py',
    exportRunbook: 'docs/ai/export-runbook.md',
    exportPath: {
      decision: 'merge-peft-then-export-litertlm',
      requiredSteps: [
        'Resolve the pinned adapter and base.',
        'Merge the adapter weights and export the complete text, embedder, tokenizer and per-layer embedder sections.',
        'Use the pinned official compatibility template and verify that the converted sections stay byte-identical after the metadata repack.',
        'Keep in-app activation and managed download off until the physical Android, revocation, rollback, safety and release gates pass.',
      ],
    },
    exportTooling: {
      environmentClass: 'approved-high-memory-only',
      exporterRepositoryRevision: SOURCE_REVISIONS.exporter,
      pythonVersion: '3.12.11',
      packages: EXPORT_PACKAGES,
      tokenizer: {
        model: TUNED_ADAPTER,
        revision: SOURCE_REVISIONS.adapter,
        metadataSha256: TUNED_MODEL_FILE.tokenizerMetadataSha256,
      },
    },
    runtime: TUNED_RUNTIME,
    deviceRequirements: { minAndroidApi: 26, minRamGb: 8, storageRequiredBytes: TUNED_MODEL_FILE.storageRequiredBytes },
    artifact: {
      fileName: TUNED_FILE_NAME,
      format: 'litertlm',
      downloadMode: 'controlled-import',
      immutableLocation: `${MODEL_HOST}/${TUNED_MODEL_ID}/resolve/${TUNED_MODEL_FILE.revision}/${TUNED_FILE_NAME}`,
      sha256: TUNED_MODEL_FILE.sha256,
      sizeBytes: TUNED_MODEL_FILE.sizeBytes,
      fileInventoryRef: 'docs/ai/evidence/v058-export-receipt.md',
    },
    attestation: UNATTESTED,
    safetyReport: {
      reportDoc: 'docs/ai/evidence/v058-model-card.md',
      summaryId: 'koralune-v058-original-419806-safety-summary',
      privateEvidenceRepo: 'verdaxolabs/koralune-private-ai-evidence',
      privateEvidenceRepoSha: SOURCE_REVISIONS.evidence,
    },
    androidProof: {
      baseRuntimeManifestId: BASE_MANIFEST_ID,
      baseRuntimeDeviceMatrixDoc: 'docs/ai/evidence/android-device-matrix.md',
      baseRuntimePhysicalDeviceProof: true,
      tunedArtifactPhysicalDeviceProof: false,
      deviceEvidenceId: 'koralune-v058-android-in-review',
      deviceEvidenceRef: 'docs/ai/evidence/v058-android-in-review.md',
    },
    controlPolicy: {
      controlId: 'koralune-tuned-artifact-controls-2026-08-10.1',
      sha256: TUNED_ARTIFACT_CONTROLS_SHA256,
    },
    approvals: { legal: 'approved', safety: 'blocked', release: 'blocked' },
    rollbackTargetManifestId: NO_LOCAL_AI_TARGET,
    limitations: [
      'The exact artifact passes content-free offline server checks of load, generation, restart, determinism and cancellation, but has no physical Android proof.',
      "The first export of this artifact is revoked, because its embedded chat template does not fit the runtime's parser.",
      'The Android classes with 2 to 3, 4 and 6 to 8 GB and the thermal, storage, interrupted-download, checksum-failure, revocation and rollback cases are unverified.',
      'The final internal holdout passed 20 of 20 rows with no critical failure, while independent evidence is incomplete.',
      'The lineage holds a noncritical development exception.',
      'The manifest is public for research, but controlled-import only and not selectable by the app.',
    ],
    createdAt: '2026-08-10T10:25:45.000Z',
    createdByRole: 'ML release owner',
  };

// Has to follow the declaration of the record, since a const can't be read before its line has
// run. The base record passes partly because its values hang together: legalStatus 'pending' is
// accepted only with a controlled-import or disabled rollout and a maxRolloutPercent of 0. Its
// storageRequiredBytes equals the model's size exactly, which is the least the check allows. The
// criticalFailures value 'unknown' is tolerated because 'prototype' is not a release-like status;
// under 'release-ready' it would stop the import.
assertValidLocalAiManifest(GEMMA_4_E2B_LITERTLM_PROTOTYPE_MANIFEST);
// Only records in this list are checked here, so a new tuned manifest has to be added by hand;
// exporting it is not enough. They run in order, and a problem in the first one throws before the
// second is looked at, so mending one record can bring up messages about the next.
for (const manifest of [
  KORALUNE_GEMMA4_E2B_V03_TUNED_LITERTLM_EXPORT_BLOCKED_MANIFEST,
  KORALUNE_GEMMA4_E2B_V058_ORIGINAL_419806_LITERTLM_ARTIFACT_PRODUCED_MANIFEST,
]) {
  // This validator hands its findings back as a list, unlike assertValidLocalAiManifest above,
  // which throws by itself. Calling it without looking at the result would let a broken record
  // through.
  const problems = validateTunedMobileArtifactManifest(manifest);
  // An empty list means that the record may stay. Otherwise all problems of this one record go
  // into a single message, so that they can be mended together: two problems a and b end as 'a; b'
  // after the prefix.
  if (problems.length > 0) throw new Error(`Invalid tuned mobile artifact manifest: ${problems.join('; ')}`);
}
