// Nothing in the app uses this at present.
import { BASE_MANIFEST_ID, SOURCE_MODEL, TUNED_RUNTIME, UNATTESTED } from '../builtInModelManifests';
import { EARLIER_TUNED_ARTIFACT_CONTROLS_SHA256, SOURCE_REVISIONS } from '../modelFiles';
import { NO_LOCAL_AI_TARGET } from '../tunedArtifactControls';
import {
  TUNED_MOBILE_ARTIFACT_MANIFEST_SCHEMA,
  TUNED_MOBILE_ARTIFACT_MANIFEST_SCHEMA_VERSION,
  type TunedMobileArtifactManifest,
} from '../tunedArtifactManifest';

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
