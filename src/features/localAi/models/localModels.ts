// The models that may ever run here, each built from its manifest. An id that names none of them gets a blocked entry,
// never the nearest model.
import {
  GEMMA_4_E2B_LITERTLM_PROTOTYPE_MANIFEST,
  KORALUNE_GEMMA4_E2B_V058_ORIGINAL_419806_LITERTLM_ARTIFACT_PRODUCED_MANIFEST as TUNED_MANIFEST,
} from '~/data/builtInModelManifests';
import {
  getPrimaryModelArtifact,
  isManifestAudioTranscriptionRuntimeReady,
  type LocalAiModelManifest,
} from '~/data/localAiManifest';
import { MODEL_HOST, TUNED_MODEL_FILE } from '~/data/modelFiles';
import { ON_DEVICE_SYSTEM_PROMPT } from '~/data/onDeviceSystemPrompt';
import { type TunedMobileArtifactManifest, validateTunedMobileArtifactManifest } from '~/data/tunedArtifactManifest';

/**
 * The two optional fields decide how much is checked: fileExistsWithIntegrity compares the size
 * only when `sizeBytes` is there, and validateChecksum reads the file only when `sha256` is.
 */
export type LocalModelFile = {
  fileName: string;
  downloadUrl: string;
  sha256?: string;
  sizeBytes?: number;
  /** By "controlled-import" the file has to be put on the phone by other means than the app. */
  downloadMode: 'app-download' | 'controlled-import';
};

/**
 * `id` and the file names form the keys of the saved records, and `storageDir` the path on the
 * phone. Changing any of them for a model cuts it off from the files and records already there.
 */
export type LocalModelConfig = {
  id: string;
  label: string;
  variant: string;
  providerFamily: 'gemma';
  devOnly: boolean;
  /**
   * Set only on entries from a tuned manifest, where it equals `devOnly`. The base entry leaves it
   * out.
   */
  qaOnly?: boolean;
  manifestId?: string;
  manifestSha256?: string;
  lifecycleStatus: string;
  rolloutDownloadMode: string;
  runtime: {
    kind: string;
    modelId: string;
    modelFileName: string;
    contextWindow: number;
    maxOutputTokens: number;
    backendPlan: readonly string[];
    cachePolicy: string;
    vramRequiredMb: number;
    approximateSizeBytes: number;
    storageRequiredBytes?: number;
  };
  /** Within the models' folder. */
  storageDir: string;
  files: readonly LocalModelFile[];
  /** Why the entry is blocked; absent from one that may run. */
  artifact?: {
    state: 'runtime-pending';
    format: 'litertlm';
    manifestId: string;
    sourceModelId: string;
    reason: string;
    requiredAction: string;
  };
  systemPrompt: string;
  capabilities: { textGeneration: boolean; audioTranscription: boolean; offenceTagging: boolean };
};

/**
 * blocked() hands out this very object, while the builders spread it into a new one. Changing a
 * field of a blocked entry's capabilities would therefore change them for all blocked entries.
 */
const NO_CAPABILITIES = { textGeneration: false, audioTranscription: false, offenceTagging: false };

/**
 * Built while the module loads, so a manifest that doesn't fit throws on import. NO_CAPABILITIES
 * has to stand above this line, because buildBaseModelConfig reads it during the call.
 */
export const GEMMA_4_E2B_LITERTLM_CONFIG = buildBaseModelConfig(GEMMA_4_E2B_LITERTLM_PROTOTYPE_MANIFEST);
export const DEFAULT_LOCAL_MODEL_ID = GEMMA_4_E2B_LITERTLM_CONFIG.id;
/**
 * What resolveLocalModelConfig searches. The tuned model is not in it, so asking there for its id
 * gives a blocked entry.
 */
export const ALL_LOCAL_MODELS: readonly LocalModelConfig[] = [GEMMA_4_E2B_LITERTLM_CONFIG];

/** The one tuned model that a test build may run. */
export const KORALUNE_V058_TUNED_MODEL_ID = TUNED_MANIFEST.modelId;
export const KORALUNE_V058_TUNED_MANIFEST_ID = TUNED_MANIFEST.manifestId;
/**
 * Comes from TUNED_MODEL_FILE, while the values around it are taken from the manifest itself.
 */
export const KORALUNE_V058_TUNED_MANIFEST_SHA256 = TUNED_MODEL_FILE.manifestSha256;
export const KORALUNE_V058_TUNED_ARTIFACT_FILE_NAME = TUNED_MANIFEST.artifact.fileName;
export const KORALUNE_V058_TUNED_ARTIFACT_SHA256 = TUNED_MANIFEST.artifact.sha256;
export const KORALUNE_V058_TUNED_ARTIFACT_SIZE_BYTES = TUNED_MANIFEST.artifact.sizeBytes;
export const KORALUNE_V058_TUNED_ARTIFACT_IMMUTABLE_LOCATION = TUNED_MANIFEST.artifact.immutableLocation;

/**
 * Put in lower case as a whole, since the id asked for is lowered before it is looked up here.
 */
const OTHER_NAMES_OF_THE_BASE_MODEL = [
  GEMMA_4_E2B_LITERTLM_CONFIG.id,
  GEMMA_4_E2B_LITERTLM_CONFIG.manifestId ?? '',
  GEMMA_4_E2B_LITERTLM_CONFIG.runtime.modelFileName,
  'gemma-4-e2b-it',
  'gemma-4-e2b-it-litert-lm',
  'gemma-4-e2b',
  `${MODEL_HOST}/${GEMMA_4_E2B_LITERTLM_CONFIG.id}`,
].map((name) => name.toLowerCase());

/**
 * Write new ids in lower case and without a slash at the end. The id asked for is brought into
 * that form, this list is not, so any other spelling would never match.
 */
const RETIRED_MODEL_IDS = [
  'qwen2.5-3b-instruct-q4f16_1-mlc',
  'koralune-qwen2.5-3b-q4-k-m-gguf',
  'qwen2.5-3b-instruct-q4_k_m.gguf',
  'gemma-2-2b-it-q4f16_1-mlc',
  'koralune-gemma-2-2b-it-q4-k-m-gguf',
  'gemma-2-2b-it-q4_k_m.gguf',
  'verdaxolabs/koralune-gemma-3n',
  'koralune-gemma-3n',
  `${MODEL_HOST}/verdaxolabs/koralune-gemma-3n`,
  'base-gemma-3n-e4b-it',
  'base-gemma-3n-e4b-it-gguf',
  'base-gemma-3n-e4b-it-ud-iq2-xxs-gguf',
  'gemma-3n-e4b-it-ud-iq2_xxs.gguf',
  'unsloth/gemma-3n-e4b-it-gguf/ud-iq2_xxs',
];

/**
 * False for null, undefined and blank ids, which resolveLocalModelConfig takes for the base model.
 */
export function isRetiredLocalModelId(modelId?: string | null): boolean {
  return RETIRED_MODEL_IDS.includes(withoutTail(modelId).toLowerCase());
}

/**
 * Tries the names of the base model first, then the retired ids, then the registered entries, and
 * blocks what is left. It doesn't throw for an unknown id, so callers have to look at `artifact`
 * or the capabilities before they run what they get.
 */
export function resolveLocalModelConfig(modelId?: string | null): LocalModelConfig {
  const id = withoutTail(modelId);
  if (id === '' || OTHER_NAMES_OF_THE_BASE_MODEL.includes(id.toLowerCase())) return GEMMA_4_E2B_LITERTLM_CONFIG;
  // Stands before the search of the registered entries, so an id on both lists stays blocked.
  if (isRetiredLocalModelId(id)) {
    return blocked(id, {
      manifestId: 'fail-closed-retired-local-model',
      reason: 'The configured local model is retired.',
      requiredAction: 'Select an explicitly registered Gemma 4 E2B manifest; no fallback is allowed.',
    });
  }
  // Exact, case included: "GEMMA-4-E2B" is found above as another name of the base model, but its
  // variant in other case is not found here.
  const registered = ALL_LOCAL_MODELS.find((entry) => [entry.id, entry.runtime.modelId, entry.variant].includes(id));
  return (
    registered ??
    blocked(id, {
      manifestId: 'fail-closed-unregistered-local-model',
      reason: 'The configured local model is not registered in this build.',
      requiredAction: 'Use an exact bundled manifest; KoraLune will not substitute another model.',
    })
  );
}

/**
 * Looks only at the block in `artifact` and not at the capabilities. An entry for a revoked model
 * has no such block and counts as ready here, although it can't generate text.
 */
export function isLocalModelAppReady(entry: LocalModelConfig): boolean {
  return entry.artifact?.state !== 'runtime-pending';
}

/**
 * Null when nothing blocks the entry. Otherwise label, reason and action make one text for the
 * reader.
 */
export function getLocalModelArtifactBlocker({ artifact, label }: LocalModelConfig): string | null {
  if (artifact?.state !== 'runtime-pending') return null;
  return `${label} is not ready for KoraLune mobile release yet. ${artifact.reason} ${artifact.requiredAction}`;
}

export function formatApproximateModelSize({ runtime }: LocalModelConfig): string | null {
  const bytes = runtime.approximateSizeBytes;
  // A size of 0 counts as unknown.
  if (!bytes) return null;
  // Units are powers of 1024, with one decimal for GB and none for MB. 1.5 * 1024 ** 3 bytes give
  // "1.5 GB".
  if (bytes >= 1024 ** 3) return `${(bytes / 1024 ** 3).toFixed(1)} GB`;
  return bytes >= 1024 ** 2 ? `${Math.round(bytes / 1024 ** 2)} MB` : `${bytes} bytes`;
}

/**
 * Gives an entry for a manifest that is "release-ready" or "revoked", and null for one still in
 * the making.
 */
export function buildTunedArtifactRuntimeConfig(
  manifest: TunedMobileArtifactManifest,
  manifestSha256: string,
): LocalModelConfig | null {
  return buildTunedArtifactRuntimeConfigForMode(manifest, manifestSha256, 'release');
}

/** Only for the very artifact that this build names. */
export function buildQaTunedArtifactRuntimeConfig(
  manifest: TunedMobileArtifactManifest,
  manifestSha256: string,
): LocalModelConfig | null {
  const { manifestId, modelId, artifact } = manifest;
  // Compares each value with the bundled one before anything is built, so a manifest that differs
  // only in its size or its location gets null. The hash is compared as handed in and not computed
  // here, so the caller has to take it from the manifest it passes.
  const isTheKnownOne =
    manifestId === KORALUNE_V058_TUNED_MANIFEST_ID &&
    modelId === KORALUNE_V058_TUNED_MODEL_ID &&
    artifact.fileName === KORALUNE_V058_TUNED_ARTIFACT_FILE_NAME &&
    artifact.sha256 === KORALUNE_V058_TUNED_ARTIFACT_SHA256 &&
    artifact.sizeBytes === KORALUNE_V058_TUNED_ARTIFACT_SIZE_BYTES &&
    artifact.immutableLocation === KORALUNE_V058_TUNED_ARTIFACT_IMMUTABLE_LOCATION &&
    manifestSha256 === KORALUNE_V058_TUNED_MANIFEST_SHA256;
  return isTheKnownOne ? buildTunedArtifactRuntimeConfigForMode(manifest, manifestSha256, 'qa-controlled') : null;
}

/** A revoked model gets an entry too, so that its files can be found and removed. */
export function buildTunedArtifactRuntimeConfigForMode(
  manifest: TunedMobileArtifactManifest,
  manifestSha256: string,
  mode: 'release' | 'qa-controlled',
): LocalModelConfig | null {
  // The validator returns a list of what it found, and a single finding is enough to refuse.
  if (validateTunedMobileArtifactManifest(manifest).length > 0) return null;
  const isQa = mode === 'qa-controlled';
  const { manifestId, modelId, status, runtime, artifact, deviceRequirements } = manifest;
  // The modes share no status: a finished model is refused as a QA one, and one in the making is
  // refused for release.
  if (!(isQa ? ['artifact-produced'] : ['release-ready', 'revoked']).includes(status)) return null;
  // Exactly 64 hex digits in lower case. The same hash in capitals is refused.
  if (!/^[0-9a-f]{64}$/.test(manifestSha256)) return null;
  const { fileName, sha256, sizeBytes, immutableLocation } = artifact;
  const { minRamGb, storageRequiredBytes } = deviceRequirements;
  // Null and 0 are refused alike. After this line the types are narrowed too, so the entry below
  // can use the values without further checks.
  if (!sha256 || !sizeBytes || !immutableLocation || !minRamGb) return null;
  // Has no `artifact`, so isLocalModelAppReady accepts it. The RAM is turned from GB into MB, 8
  // into 8192. The folder is named after the manifest and not the model, which keeps two manifests
  // of one model apart. A revoked model differs from a released one only in its status and in
  // having no text generation.
  return {
    id: modelId,
    label: isQa ? 'KoraLune tuned local AI (QA)' : 'KoraLune tuned local AI',
    variant: `${modelId}/${fileName}`,
    providerFamily: 'gemma',
    devOnly: isQa,
    qaOnly: isQa,
    manifestId,
    manifestSha256,
    lifecycleStatus: status,
    rolloutDownloadMode: 'app-download',
    runtime: {
      kind: 'litert-lm',
      modelId,
      modelFileName: fileName,
      contextWindow: runtime.contextWindow,
      maxOutputTokens: runtime.maxOutputTokens,
      backendPlan: runtime.backendPlan,
      cachePolicy: runtime.cachePolicy,
      vramRequiredMb: minRamGb * 1024,
      approximateSizeBytes: sizeBytes,
      storageRequiredBytes: storageRequiredBytes ?? undefined,
    },
    storageDir: `manifests/${manifestId}`,
    files: [{ fileName, downloadUrl: immutableLocation, sha256, sizeBytes, downloadMode: 'app-download' }],
    systemPrompt: ON_DEVICE_SYSTEM_PROMPT.text,
    capabilities: { ...NO_CAPABILITIES, textGeneration: isQa || status === 'release-ready' },
  };
}

/**
 * Throws where the tuned builder returns null: this manifest is part of the build, and the module
 * can't do without its entry.
 */
function buildBaseModelConfig(manifest: LocalAiModelManifest): LocalModelConfig {
  const { manifestId, modelId, runtime, prompting, deviceRequirements, rollout } = manifest;
  const file = getPrimaryModelArtifact(manifest);
  if (runtime.kind !== 'litert-lm') throw new Error(`${manifestId} uses retired runtime ${runtime.kind}`);
  // A missing file and a file without an address both end here, so `file` can be used freely
  // below.
  if (!file?.immutableUrl) {
    throw new Error(`${manifestId} requires an immutable URL before KoraLune can build a local model entry`);
  }
  // Both have to hold: the rollout lets the app download, and the file isn't kept for import by
  // other means. The result decides on the block in `artifact` as well as on text generation, so a
  // blocked entry can't claim to generate text.
  const isDownloadable = rollout.downloadMode === 'app-download' && !file.controlledImportOnly;
  // When the model can be downloaded, the spread of `false` further down adds no field, and
  // `artifact` is absent instead of undefined. Audio transcription doesn't depend on the download
  // and is asked of the manifest separately.
  return {
    id: modelId,
    label: manifest.humanLabel,
    variant: `${modelId}/${file.fileName}`,
    providerFamily: 'gemma',
    devOnly: true,
    manifestId,
    lifecycleStatus: manifest.status,
    rolloutDownloadMode: rollout.downloadMode,
    runtime: {
      kind: runtime.kind,
      modelId,
      modelFileName: file.fileName,
      contextWindow: prompting.contextWindow,
      maxOutputTokens: prompting.maxOutputTokens,
      backendPlan: runtime.backendPlan,
      cachePolicy: runtime.cachePolicy,
      vramRequiredMb: deviceRequirements.minRamGb * 1024,
      approximateSizeBytes: file.sizeBytes,
      storageRequiredBytes: deviceRequirements.storageRequiredBytes,
    },
    storageDir: `manifests/${manifestId}`,
    files: [
      {
        fileName: file.fileName,
        downloadUrl: file.immutableUrl,
        sha256: file.sha256,
        sizeBytes: file.sizeBytes,
        downloadMode: file.controlledImportOnly ? 'controlled-import' : 'app-download',
      },
    ],
    ...(!isDownloadable && {
      artifact: {
        state: 'runtime-pending',
        format: 'litertlm',
        manifestId,
        sourceModelId: modelId,
        reason: 'The local model is not ready for in-app setup yet.',
        requiredAction: 'Use a QA build that can download and verify the approved model.',
      },
    }),
    systemPrompt: ON_DEVICE_SYSTEM_PROMPT.text,
    capabilities: {
      ...NO_CAPABILITIES,
      textGeneration: manifest.capabilities.textGuidance?.enabled === true && isDownloadable,
      audioTranscription: isManifestAudioTranscriptionRuntimeReady(manifest),
    },
  };
}

/** An entry that can do nothing, and says why. */
export function blocked(
  sourceModelId: string,
  why: { manifestId: string; reason: string; requiredAction: string },
  base: LocalModelConfig = GEMMA_4_E2B_LITERTLM_CONFIG,
): LocalModelConfig {
  // The base entry fills all other fields, so `id`, `files` and `storageDir` are those of the base
  // model, and paths or record keys made from a blocked entry point to its files. What was really
  // asked for stands only in `artifact.sourceModelId`.
  return {
    ...base,
    devOnly: false,
    capabilities: NO_CAPABILITIES,
    artifact: { state: 'runtime-pending', format: 'litertlm', sourceModelId, ...why },
  };
}

function withoutTail(modelId: string | null | undefined): string {
  // Spaces go first, so that slashes before them are at the end and can be cut: " gemma-4-e2b// "
  // becomes "gemma-4-e2b". Slashes within the id stay, and null or undefined gives an empty id.
  return (modelId ?? '').trim().replace(/\/+$/, '');
}
