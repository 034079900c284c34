// Remembers which model was last prepared completely, so that it can be started again without asking.
import { z } from 'zod';
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { parseStored } from '~/core/storage/parseStored';
import { LOCAL_ASSISTANT_READY_STATE_KEY } from '~/core/storage/storageKeys';
import { keyValueStore } from '~/phone/keyValueStore';
import type { LocalModelConfig } from '../models/localModels';

/**
 * Keeps a single record of the model that was last ready, made of its ids and the names, sizes and
 * hashes of its files. persistReadyState writes it, and hasPersistedReadyState compares it with
 * the current model and removes it when they differ. Failures to write or remove are only logged,
 * while a failing read reaches the caller.
 */
const readyState = z.object({
  schema: z.literal('com.koralune.local-assistant-ready-state'),
  version: z.literal(2),
  modelId: z.string(),
  runtimeModelId: z.string(),
  runtimeKind: z.string(),
  manifestId: z.string().optional(),
  manifestSha256: z.string().optional(),
  files: z.array(z.object({ fileName: z.string(), sizeBytes: z.number().optional(), sha256: z.string().optional() })),
  verifiedAt: z.string().optional(),
});
export type LocalAssistantReadyState = z.infer<typeof readyState>;

export async function persistReadyState(entry: LocalModelConfig): Promise<void> {
  // The time is stored but left out of identityText, so it plays no part in the comparison.
  const state: LocalAssistantReadyState = { ...identityOf(entry), verifiedAt: new Date().toISOString() };
  await keyValueStore
    .set(LOCAL_ASSISTANT_READY_STATE_KEY, JSON.stringify(state))
    .catch((error) => warnOfFailure('local assistant readiness state save failed', error));
}

/** Whether this very model was prepared before; the record of another is removed. */
export async function hasPersistedReadyState(entry: LocalModelConfig): Promise<boolean> {
  const text = await keyValueStore.get(LOCAL_ASSISTANT_READY_STATE_KEY);
  if (text === null) return false;
  const stored = parseStored(readyState, text);
  // A record that can't be parsed is treated like that of another model: it is removed and the
  // answer is false.
  if (stored && identityText(stored) === identityText(identityOf(entry))) return true;
  await clearReadyState();
  return false;
}

export async function clearReadyState(): Promise<void> {
  await keyValueStore
    .remove(LOCAL_ASSISTANT_READY_STATE_KEY)
    .catch((error) => warnOfFailure('local assistant readiness state clear failed', error));
}

function identityOf({ id, runtime, manifestId, manifestSha256, files }: LocalModelConfig): LocalAssistantReadyState {
  return {
    schema: 'com.koralune.local-assistant-ready-state',
    version: 2,
    modelId: id,
    runtimeModelId: runtime.modelId,
    runtimeKind: runtime.kind,
    manifestId,
    manifestSha256,
    files: files.map(({ fileName, sizeBytes, sha256 }) => ({ fileName, sizeBytes, sha256 })),
  };
}

function identityText(state: LocalAssistantReadyState): string {
  const { modelId, runtimeModelId, runtimeKind, manifestId, manifestSha256 } = state;
  // Each file becomes one text, and the texts are sorted, so listing the same files in another
  // order still matches. A missing size or hash becomes null on both sides, although the stored
  // record leaves the field out.
  const files = state.files.map(({ fileName, sizeBytes, sha256 }) => JSON.stringify([fileName, sizeBytes, sha256]));
  // One changed hash gives a different text, so an updated model has to be prepared again before
  // it counts as ready.
  return JSON.stringify([modelId, runtimeModelId, runtimeKind, manifestId, manifestSha256, ...files.sort()]);
}
