// What the app remembers of each model file: how far its download came, and that its content was proved.
import { z } from 'zod';
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { parseStored } from '~/core/storage/parseStored';
import { MODEL_DOWNLOAD_STATE_KEY_PREFIX, MODEL_VERIFICATION_STATE_KEY_PREFIX } from '~/core/storage/storageKeys';
import type { FileInfo } from '~/phone/contracts';
import { keyValueStore } from '~/phone/keyValueStore';
import type { LocalModelConfig, LocalModelFile } from '../models/localModels';

/**
 * Whole numbers from 0 up: a size of -1 or 1.5 makes the record fail its schema.
 */
const byteCount = z.int().min(0);

/**
 * The two literals tie a record to this shape. Raising `version` here makes the records already on
 * the phone fail to parse, and readPersistedDownloadState then removes them, so those downloads
 * lose their remembered progress.
 */
const downloadState = z.object({
  schema: z.literal('com.koralune.local-model-download-state'),
  version: z.literal(1),
  modelId: z.string(),
  fileName: z.string(),
  expectedSizeBytes: z.number().optional(),
  progress: z.object({ receivedBytes: z.number(), totalBytes: z.number() }).optional(),
  pauseState: z.object({
    url: z.string(),
    fileUri: z.string(),
    options: z.unknown().optional(),
    /** Only from a transfer in the background: what the phone needs to go on with it. */
    resumeData: z.string().optional(),
  }),
  savedAt: z.string(),
});
export type PersistedDownloadState = z.infer<typeof downloadState>;
export type DownloadPauseState = PersistedDownloadState['pauseState'];
export type ByteProgress = NonNullable<PersistedDownloadState['progress']>;

/**
 * Holds both what the manifest expected and what was found on the phone. That way a later check
 * notices a new hash in the manifest as well as a file that was changed, and neither needs the
 * file to be read.
 */
const verificationState = z.object({
  schema: z.literal('com.koralune.local-model-verification-state'),
  version: z.literal(1),
  modelId: z.string(),
  fileName: z.string(),
  fileUri: z.string(),
  expectedSizeBytes: byteCount.optional(),
  expectedSha256: z.string().optional(),
  actualSizeBytes: byteCount,
  modificationTime: z.number().optional(),
  verifiedAt: z.string(),
});
export type PersistedVerificationState = z.infer<typeof verificationState>;

/**
 * One record for each file of a model, so a second write replaces the first. The prefix has to
 * come first, because clearKeys finds the records by how their keys start.
 */
const keyOf = (prefix: string, { id }: LocalModelConfig, { fileName }: LocalModelFile) => `${prefix}${id}:${fileName}`;

/** A record for another address or file is useless and removed. */
export async function readPersistedDownloadState(
  entry: LocalModelConfig,
  file: LocalModelFile,
  path: string,
): Promise<PersistedDownloadState | null> {
  const key = keyOf(MODEL_DOWNLOAD_STATE_KEY_PREFIX, entry, file);
  const text = await keyValueStore.get(key);
  if (text === null) return null;
  const state = parseStored(downloadState, text);
  // A record that didn't parse fails at the first comparison, since `undefined` is no id, and the
  // lines after it are not reached. The address counts too: bytes received from one address can't
  // be continued with those of another.
  const isCurrent =
    state?.modelId === entry.id &&
    state.fileName === file.fileName &&
    state.pauseState.url === file.downloadUrl &&
    state.pauseState.fileUri === path;
  if (isCurrent) return state;
  // Left in place, the useless record would be read and refused again at each start. A failure of
  // the store is passed on to the caller here, unlike in hasPersistedVerificationState.
  await keyValueStore.remove(key);
  return null;
}

/**
 * Overwrites the file's record with its latest state. downloadFileWithRangeResume calls it before
 * the first piece and after each one, so a record lags behind the file by one piece at most.
 */
export async function persistDownloadState(
  entry: LocalModelConfig,
  file: LocalModelFile,
  pauseState: DownloadPauseState,
  progress: ByteProgress | null,
): Promise<void> {
  // With neither resume data nor progress there is nothing to continue from, and a record written
  // earlier stays as it is. Progress of 0 bytes is still an object and is saved.
  if (!pauseState.resumeData && !progress) return;
  const state: PersistedDownloadState = {
    schema: 'com.koralune.local-model-download-state',
    version: 1,
    modelId: entry.id,
    fileName: file.fileName,
    expectedSizeBytes: file.sizeBytes,
    progress: progress ? { receivedBytes: progress.receivedBytes, totalBytes: progress.totalBytes } : undefined,
    pauseState,
    savedAt: new Date().toISOString(),
  };
  // JSON.stringify drops the fields that are undefined, and the schema takes them as optional, so
  // the record can be read back without them.
  await keyValueStore.set(keyOf(MODEL_DOWNLOAD_STATE_KEY_PREFIX, entry, file), JSON.stringify(state));
}

export function clearDownloadState(entry: LocalModelConfig, file: LocalModelFile): Promise<void> {
  return keyValueStore.remove(keyOf(MODEL_DOWNLOAD_STATE_KEY_PREFIX, entry, file));
}

export function clearVerificationState(entry: LocalModelConfig, file: LocalModelFile): Promise<void> {
  return keyValueStore.remove(keyOf(MODEL_VERIFICATION_STATE_KEY_PREFIX, entry, file));
}

/** Whether this very file, unchanged since, was proved before. */
export async function hasPersistedVerificationState(
  entry: LocalModelConfig,
  file: LocalModelFile,
  path: string,
  info: FileInfo,
): Promise<boolean> {
  // A store that fails counts as "not proved". The caller then hashes the file again, which costs
  // time but never lets an unproved file through.
  try {
    const key = keyOf(MODEL_VERIFICATION_STATE_KEY_PREFIX, entry, file);
    const text = await keyValueStore.get(key);
    if (text === null) return false;
    const state = parseStored(verificationState, text);
    if (state && verificationStateMatches(state, entry, file, path, info)) return true;
    // Reached by a record that didn't parse and by one that no longer matches. If the removal
    // fails, the answer is still false.
    await keyValueStore.remove(key);
  } catch (error) {
    warnOfFailure('local model verification state read failed', error);
  }
  return false;
}

/**
 * To be called only after the hash was found right, since nothing is checked here. `info` should
 * be the one taken before the file was read: if the file changes during the reading, its later
 * modification time no longer fits the record.
 */
export async function persistVerificationState(
  entry: LocalModelConfig,
  file: LocalModelFile,
  path: string,
  info: FileInfo,
): Promise<void> {
  // Without a size the record could not pass its own schema, so none is written.
  if (!info.exists || info.size === undefined) return;
  // A modification time that is not finite is left out, because JSON would turn it into null,
  // which the schema refuses.
  const state: PersistedVerificationState = {
    schema: 'com.koralune.local-model-verification-state',
    version: 1,
    modelId: entry.id,
    fileName: file.fileName,
    fileUri: path,
    expectedSizeBytes: file.sizeBytes,
    expectedSha256: file.sha256,
    actualSizeBytes: info.size,
    modificationTime: Number.isFinite(info.modifiedAt) ? info.modifiedAt : undefined,
    verifiedAt: new Date().toISOString(),
  };
  await keyValueStore.set(keyOf(MODEL_VERIFICATION_STATE_KEY_PREFIX, entry, file), JSON.stringify(state));
}

function verificationStateMatches(
  state: PersistedVerificationState,
  entry: LocalModelConfig,
  file: LocalModelFile,
  path: string,
  info: FileInfo,
): boolean {
  // Everything has to agree. Only the hash is compared without regard to case, so "AB12" in the
  // record fits "ab12" in the manifest. A file replaced by another of equal size is told apart by
  // its modification time alone.
  return (
    info.exists &&
    state.modelId === entry.id &&
    state.fileName === file.fileName &&
    state.fileUri === path &&
    state.expectedSizeBytes === file.sizeBytes &&
    (state.expectedSha256 ?? '').toLowerCase() === (file.sha256 ?? '').toLowerCase() &&
    state.actualSizeBytes === info.size &&
    state.modificationTime === info.modifiedAt
  );
}

/**
 * Goes by the prefix alone, so it also finds records of models that this build no longer knows.
 */
export const isModelDownloadStateKey = (key: string) => key.startsWith(MODEL_DOWNLOAD_STATE_KEY_PREFIX);
export const isModelVerificationStateKey = (key: string) => key.startsWith(MODEL_VERIFICATION_STATE_KEY_PREFIX);

/** Removes the records of all models and returns their keys. */
export const clearSavedModelDownloadStates = () => clearKeys(isModelDownloadStateKey);
export const clearSavedModelVerificationStates = () => clearKeys(isModelVerificationStateKey);

/**
 * Reads all keys of the store, keeps those that `isOne` accepts and removes them in one call.
 * Without a match nothing is removed and the list is empty. If the removal fails, the error
 * reaches the caller and no keys are returned.
 */
async function clearKeys(isOne: (key: string) => boolean): Promise<string[]> {
  const keys = (await keyValueStore.keys()).filter(isOne);
  if (keys.length > 0) await keyValueStore.removeMany(keys);
  return keys;
}
