// The state of each model file. Checking also removes records that no longer fit.
import { files } from '~/phone/files';
import type { LocalModelConfig, LocalModelFile } from '../models/localModels';
import {
  type ByteProgress,
  clearDownloadState,
  hasPersistedVerificationState,
  type PersistedDownloadState,
  readPersistedDownloadState,
} from './modelFileRecords';
import { resolveFilePath } from './modelPaths';
import { type ModelDownloadProgress, type OnModelProgress, validateChecksum } from './modelVerification';

/** "downloaded" has its full size, "complete" is proved as well. */
export type ModelFileState = 'missing' | 'partial' | 'invalid' | 'downloaded' | 'complete';

/**
 * One file as found on the phone. The actual size is absent when there is no file, and the
 * progress may come from a record although nothing is on disk.
 */
export type ModelFileAvailability = {
  fileName: string;
  path: string;
  state: ModelFileState;
  expectedSizeBytes?: number;
  actualSizeBytes?: number;
  resumable: boolean;
  progress: ModelDownloadProgress | null;
};

/**
 * The model's files taken together: "downloaded" and "complete" need every file, while "invalid",
 * "partial" and "resumable" need one.
 */
export type ModelAvailability = {
  modelId: string;
  files: ModelFileAvailability[];
  downloaded: boolean;
  complete: boolean;
  invalid: boolean;
  partial: boolean;
  resumable: boolean;
  receivedBytes: number;
  totalBytes: number;
};

/**
 * Joins the saved record, the file's size and the proof of its digest into one state. With mayHash
 * false, a full-sized file without a stored proof stays "downloaded".
 */
export async function getModelFileAvailability(
  entry: LocalModelConfig,
  file: LocalModelFile,
  mayHash: boolean,
  onProgress?: OnModelProgress,
): Promise<ModelFileAvailability> {
  const { fileName, sizeBytes } = file;
  const path = resolveFilePath(entry, file);
  const record = await readPersistedDownloadState(entry, file, path);
  const info = await files.info(path);
  const size = info.exists ? (info.size ?? 0) : 0;

  const judge = async (): Promise<ModelFileState> => {
    // With no bytes on disk, a record of progress or resume data still makes the file partial.
    if (size === 0) return record?.progress || record?.pauseState.resumeData ? 'partial' : 'missing';
    // For an expected size of 10, 8 bytes are partial and 11 are invalid, since a file that is too
    // long cannot be finished by adding to it.
    if (sizeBytes && size !== sizeBytes) return size < sizeBytes ? 'partial' : 'invalid';
    // Without a digest there is nothing to prove, so the size settles it. The stored proof is
    // checked against the current file info, so a file touched since then needs hashing again.
    if (!file.sha256 || (await hasPersistedVerificationState(entry, file, path, info))) return 'complete';
    if (!mayHash) return 'downloaded';
    return (await validateChecksum(entry, file, path, info, onProgress)) ? 'complete' : 'invalid';
  };
  const state = await judge();
  // A complete file has nothing left to resume, so its record goes.
  if (state === 'complete' && record) await clearDownloadState(entry, file);
  return {
    fileName,
    path,
    state,
    expectedSizeBytes: sizeBytes,
    actualSizeBytes: info.exists ? info.size : undefined,
    resumable: state === 'partial' && (size > 0 || Boolean(record?.pauseState.resumeData)),
    progress: toProgress(file, record?.progress ?? progressOnDisk(file, size)),
  };
}

/** Reads no file. */
export function inspectModelAvailability(entry: LocalModelConfig): Promise<ModelAvailability> {
  return buildModelAvailability(entry, false);
}

/** Also proves the files that were not proved yet. */
export function getModelAvailability(
  entry: LocalModelConfig,
  onProgress?: OnModelProgress,
): Promise<ModelAvailability> {
  return buildModelAvailability(entry, true, onProgress);
}

/**
 * Gives the progress of the first file, in the entry's order, that has any; it is not a sum over
 * the model. The disk is asked when a file has no record.
 */
export async function getSavedModelDownloadProgress(entry: LocalModelConfig): Promise<ModelDownloadProgress | null> {
  for (const file of entry.files) {
    const path = resolveFilePath(entry, file);
    const record = await readPersistedDownloadState(entry, file, path);
    const progress = record ? record.progress : await readProgressOnDisk(file, path);
    if (progress) return toProgress(file, progress);
  }
  return null;
}

/** None when the file is missing or empty. */
export async function readProgressOnDisk(file: LocalModelFile, path: string): Promise<ByteProgress | null> {
  const { exists, size } = await files.info(path);
  return progressOnDisk(file, exists ? (size ?? 0) : 0);
}

function progressOnDisk({ sizeBytes }: LocalModelFile, size: number): ByteProgress | null {
  // With an unknown size the total equals what is there, so 500 bytes read as 500 of 500.
  return size > 0 ? { receivedBytes: size, totalBytes: sizeBytes ?? size } : null;
}

function toProgress(
  { fileName }: LocalModelFile,
  progress: PersistedDownloadState['progress'] | null,
): ModelDownloadProgress | null {
  return progress ? { fileName, ...progress, phase: 'download' } : null;
}

async function buildModelAvailability(
  entry: LocalModelConfig,
  mayHash: boolean,
  onProgress?: OnModelProgress,
): Promise<ModelAvailability> {
  const found: ModelFileAvailability[] = [];
  // One after the other, so two large files are not hashed at the same time and progress arrives
  // in file order.
  for (const file of entry.files) found.push(await getModelFileAvailability(entry, file, mayHash, onProgress));
  const isWhole = ({ state }: ModelFileAvailability) => state === 'complete' || state === 'downloaded';
  const sizeOf = (file: ModelFileAvailability) => file.expectedSizeBytes ?? file.actualSizeBytes ?? 0;
  // A whole file counts with its full size whatever its progress says; the others count with their
  // progress, then with what is on disk.
  const receivedOf = (file: ModelFileAvailability) =>
    isWhole(file) ? sizeOf(file) : (file.progress?.receivedBytes ?? file.actualSizeBytes ?? 0);
  return {
    modelId: entry.id,
    files: found,
    downloaded: found.length > 0 && found.every(isWhole),
    complete: found.length > 0 && found.every(({ state }) => state === 'complete'),
    invalid: found.some(({ state }) => state === 'invalid'),
    partial: found.some(({ state }) => state === 'partial'),
    resumable: found.some(({ resumable }) => resumable),
    receivedBytes: found.reduce((sum, file) => sum + receivedOf(file), 0),
    totalBytes: found.reduce((sum, file) => sum + sizeOf(file), 0),
  };
}
