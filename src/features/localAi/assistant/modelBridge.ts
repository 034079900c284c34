// The thin layer between the app and the runtime that drives the model: nothing else speaks to it.
import { isPositiveByteSize, isSha256 } from '~/data/manifestRules';
import {
  hasUnsafeModelPathTraversal,
  isSafeModelPathSegment,
  isSafeNamespacedModelId,
  isSafeRelativeModelPath,
} from '~/data/safeModelPaths';
import type {
  AssistantConversationTurn,
  KoraLuneLiteRtLm,
  LiteRtLmBridgeConfig,
  LiteRtLmGenerateResult,
  LocalModelStatus,
} from '~/phone/contracts';
import { localModel } from '~/phone/localModel';
import type { LocalModelConfig } from '../models/localModels';

export type { AssistantConversationTurn, LiteRtLmBridgeConfig, LiteRtLmGenerateResult } from '~/phone/contracts';

/**
 * A status in which the fields the runtime may leave out are filled in. `nativeAvailable` says
 * whether this build has the bridge at all, `runtimeAvailable` what the bridge reports about
 * itself.
 */
export type LiteRtLmBridgeStatus = LocalModelStatus & {
  state: string;
  nativeAvailable: boolean;
  runtimeAvailable: boolean;
  mockMode: boolean;
};

/**
 * What a caller may decide apart from the entry. The real runtime has to be asked for: both flags
 * are false when left out.
 */
export type BridgeOptions = {
  modelPath?: string;
  mockMode?: boolean;
  allowRealRuntime?: boolean;
  maxOutputTokens?: number;
};

export function isLiteRtLmModelConfig({ runtime }: LocalModelConfig): boolean {
  return runtime.kind === 'litert-lm';
}

/** Throws for an entry that must never reach the runtime. */
export function createKoraLuneLiteRtLmBridgeConfig(
  entry: LocalModelConfig,
  options: BridgeOptions = {},
): LiteRtLmBridgeConfig {
  const { id, label, manifestId, runtime, storageDir, systemPrompt } = entry;
  if (!isLiteRtLmModelConfig(entry)) throw new Error(`${label} is not a LiteRT-LM model config.`);
  if (!manifestId) throw new Error(`${label} is missing a manifest id.`);
  const { modelFileName } = runtime;
  // Every part of the identity has to pass, so one bad value, such as a `storageDir` of '../x',
  // refuses the whole entry.
  const isSafe =
    isSafeNamespacedModelId(id) &&
    isSafeNamespacedModelId(runtime.modelId) &&
    isSafeModelPathSegment(manifestId) &&
    isSafeModelPathSegment(modelFileName) &&
    isSafeRelativeModelPath(storageDir);
  if (!isSafe) throw new Error(`${label} has an invalid local model identity.`);
  // The path is optional. One that is left out or made of blanks alone is not checked, and the
  // config is still built.
  const modelPath = options.modelPath?.trim();
  if (modelPath) checkModelPath(modelPath, modelFileName);
  // An entry can list several files; the size and hash must be those of the file the runtime
  // opens, so it is found by name.
  const file = entry.files.find(({ fileName }) => fileName === modelFileName);
  if (!file) throw new Error(`${label} is missing the LiteRT-LM model artifact metadata.`);
  if (!isPositiveByteSize(file.sizeBytes)) throw new Error(`${label} is missing an exact artifact byte size.`);
  if (!isSha256(file.sha256)) throw new Error(`${label} is missing an exact artifact SHA-256.`);
  // `??` replaces only null and undefined, so an output limit of 0 stays 0 and does not become the
  // limit of the entry.
  return {
    modelId: id,
    manifestId,
    modelPath,
    mockMode: options.mockMode ?? false,
    allowRealRuntime: options.allowRealRuntime ?? false,
    maxOutputTokens: options.maxOutputTokens ?? runtime.maxOutputTokens,
    expectedFileName: modelFileName,
    expectedSizeBytes: file.sizeBytes,
    expectedSha256: file.sha256,
    contextWindow: runtime.contextWindow,
    backendPlan: runtime.backendPlan,
    cachePolicy: runtime.cachePolicy,
    systemPrompt,
  };
}

/**
 * Without the bridge this resolves to 'unavailable', whereas the calls below reject, so a caller
 * can ask here first.
 */
export async function getKoraLuneLiteRtLmBridgeStatus(): Promise<LiteRtLmBridgeStatus> {
  const native = localModel.native();
  if (!native) return { state: 'unavailable', nativeAvailable: false, runtimeAvailable: false, mockMode: false };
  return normalized(await native.getStatus());
}

export async function prepareKoraLuneLiteRtLmBridge(config: LiteRtLmBridgeConfig): Promise<LiteRtLmBridgeStatus> {
  return normalized(await linked().prepare(config));
}

export async function loadKoraLuneLiteRtLmBridge(config: LiteRtLmBridgeConfig): Promise<LiteRtLmBridgeStatus> {
  return normalized(await linked().load(config));
}

export async function generateKoraLuneLiteRtLmResponse(
  turns: readonly AssistantConversationTurn[],
  options: { temperature: number; maxOutputTokens: number },
): Promise<LiteRtLmGenerateResult> {
  const result = await linked().generate(turns, options);
  // An answer of blanks alone counts as a failure. Other text is passed on untrimmed.
  if (!result.content?.trim()) throw new Error('KoraLune LiteRT-LM bridge returned an empty response.');
  return result;
}

export async function cancelKoraLuneLiteRtLmBridge(): Promise<LiteRtLmBridgeStatus> {
  return normalized(await linked().cancel());
}

export async function unloadKoraLuneLiteRtLmBridge(): Promise<LiteRtLmBridgeStatus> {
  return normalized(await linked().unload());
}

/**
 * Looks the bridge up at each call and keeps no reference. The functions that use it are async, so
 * callers meet the error as a rejected promise.
 */
function linked(): KoraLuneLiteRtLm {
  const native = localModel.native();
  if (!native) throw new Error('KoraLune LiteRT-LM native bridge is unavailable in this build.');
  return native;
}

/**
 * Runs only on an answer from the bridge, hence `nativeAvailable` is true. The spread comes first
 * so that the fields after it win: `{}` becomes 'idle' with both other flags false.
 */
function normalized(status: LocalModelStatus): LiteRtLmBridgeStatus {
  return {
    ...status,
    state: status.state ?? 'idle',
    nativeAvailable: true,
    runtimeAvailable: Boolean(status.runtimeAvailable),
    mockMode: Boolean(status.mockMode),
  };
}

/**
 * The path must end in the very file name of the entry, because the expected size and hash belong
 * to that file.
 */
function checkModelPath(path: string, modelFileName: string) {
  if (hasUnsafeModelPathTraversal(path)) throw new Error('KoraLune LiteRT-LM bridge model path is invalid.');
  if (!path.endsWith('.litertlm')) throw new Error('KoraLune LiteRT-LM bridge requires a .litertlm model path.');
  // The slash makes the whole last segment count: for 'model.litertlm', a path ending in
  // '/my-model.litertlm' is refused.
  if (!path.endsWith(`/${modelFileName}`)) {
    throw new Error('KoraLune LiteRT-LM bridge model path must match the manifest file name.');
  }
}
