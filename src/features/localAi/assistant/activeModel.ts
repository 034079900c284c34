// Which model the assistant uses now, and what people are told about it.
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { getLocalAiPilotCopy } from '~/i18n/localAiCopy';
import { getCachedRamClass } from '../deviceFacts';
import { categorizeLocalAiFailure, classifyLocalAiFailure } from '../failures';
import { localAssistantConfig } from '../localAssistantConfig';
import {
  blocked,
  formatApproximateModelSize,
  getLocalModelArtifactBlocker,
  type LocalModelConfig,
  resolveLocalModelConfig,
} from '../models/localModels';
import { resolveTunedArtifactRuntimeSelection } from '../models/tunedModelSelection';
import { emitWithheld } from './assistantStatus';
import { localModelEngine } from './modelEngine';

export type LocalAssistantDescriptor = Pick<
  LocalModelConfig,
  'id' | 'label' | 'providerFamily' | 'variant' | 'manifestId' | 'lifecycleStatus' | 'artifact' | 'capabilities'
> & {
  runtimeModelId: string;
  approximateSize: string | null;
  exactSizeBytes?: number;
  artifactSha256?: string;
  fileName?: string;
  storageRequiredBytes?: number;
  qaOnly: boolean;
  vramRequiredMb: number;
  /** True if nothing prevents the app from running it. */
  appReady: boolean;
};

/** The tuned model that was used last; its files may still be on the phone. */
let rememberedTunedModel: LocalModelConfig | null = null;

export function getRememberedTunedModel(): LocalModelConfig | null {
  return rememberedTunedModel;
}

export function rememberTunedModel(entry: LocalModelConfig | null): void {
  rememberedTunedModel = entry;
}

/** A tuned model that is configured but not allowed gives a blocked entry; no other model replaces it. */
export function getActiveLocalModelConfig(): LocalModelConfig {
  const base = resolveLocalModelConfig(localAssistantConfig.modelId);
  const { selectionRequired, config, decision } = resolveTunedArtifactRuntimeSelection();
  if (!selectionRequired) return base;
  if (config) {
    rememberTunedModel(config);
    return config;
  }
  const why = {
    manifestId: 'fail-closed-no-local-ai',
    reason: `The selected tuned model is unavailable (${decision.reason}).`,
    requiredAction: 'Keep local AI disabled; a different model must not be substituted.',
  };
  return blocked(base.id, why, base);
}

/** Builds that may start the real runtime also run the two models that are still in the making. */
export function getRuntimeArtifactBlocker(entry: LocalModelConfig): string | null {
  const { devOnly, qaOnly, runtime, rolloutDownloadMode, lifecycleStatus } = entry;
  const isInTheMaking =
    (rolloutDownloadMode === 'controlled-import' && lifecycleStatus === 'prototype') ||
    (qaOnly === true && rolloutDownloadMode === 'app-download' && lifecycleStatus === 'artifact-produced');
  const isExempt =
    localAssistantConfig.allowRealLiteRtLmRuntime && devOnly && runtime.kind === 'litert-lm' && isInTheMaking;
  return isExempt ? null : getLocalModelArtifactBlocker(entry);
}

/** Sets the status to the reason why the model is blocked, and returns that text. */
export function emitArtifactBlockedState(entry: LocalModelConfig): string | null {
  const error = getRuntimeArtifactBlocker(entry);
  if (error) emitWithheld(error, 0);
  return error;
}

export function getLocalAssistantDescriptor(): LocalAssistantDescriptor {
  const entry = getActiveLocalModelConfig();
  const { runtime } = entry;
  const file = entry.files.find(({ fileName }) => fileName === runtime.modelFileName);
  return {
    id: entry.id,
    label: entry.label,
    providerFamily: entry.providerFamily,
    variant: entry.variant,
    manifestId: entry.manifestId,
    lifecycleStatus: entry.lifecycleStatus,
    artifact: entry.artifact,
    capabilities: entry.capabilities,
    runtimeModelId: runtime.modelId,
    approximateSize: formatApproximateModelSize(entry),
    exactSizeBytes: file?.sizeBytes,
    artifactSha256: file?.sha256,
    fileName: file?.fileName,
    storageRequiredBytes: runtime.kind === 'litert-lm' ? runtime.storageRequiredBytes : undefined,
    qaOnly: entry.qaOnly === true,
    vramRequiredMb: runtime.vramRequiredMb,
    appReady: getRuntimeArtifactBlocker(entry) === null,
  };
}

export function getLocalAssistantSourceLabel(): string {
  return getLocalAssistantDescriptor().label;
}

/** The text for the kind of failure, or `other` if the kind is unknown. */
export function describeLocalAssistantFailure(error: unknown, isModelSaved: boolean, otherwise: string): string {
  const category = categorizeLocalAiFailure(classifyLocalAiFailure(error), getCachedRamClass());
  return category === 'unknown' ? otherwise : getLocalAiPilotCopy().failure.statusMessage(category, isModelSaved);
}

/** Never fails. */
export async function unloadLocalAssistantRuntime(messageOnFailure: string): Promise<void> {
  await localModelEngine.unload().catch((error) => warnOfFailure(messageOnFailure, error));
}
