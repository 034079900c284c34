// Brings the files of a model onto the phone, and accepts them only at their exact size and digest.
import { isDigestToCome } from '~/data/modelFiles';
import { files } from '~/phone/files';
import { readLocalAiFreeStorageBucket } from '../deviceFacts';
import type { LocalModelConfig, LocalModelFile } from '../models/localModels';
import {
  isAiPilotDiagnosticsEnabled,
  recordAiPilotDownloadEvent,
  runWithAiPilotInFlight,
} from '../pilot/pilotDiagnostics';
import { ModelDownloadCancelledError, ModelDownloadPausedError } from './activeDownload';
import { downloadInBackground } from './backgroundDownload';
import {
  assertLargeDownloadAuthorized,
  isLineAgreedTo,
  type LargeModelDownloadAuthorization,
} from './downloadAuthorization';
import { readProgressOnDisk } from './modelAvailability';
import {
  type ByteProgress,
  clearDownloadState,
  type PersistedDownloadState,
  persistDownloadState,
  readPersistedDownloadState,
} from './modelFileRecords';
import { ensureDirectoryExists, resolveFilePath, resolveModelDirectory } from './modelPaths';
import {
  fileExistsWithIntegrity,
  type ModelDownloadProgress,
  type OnModelProgress,
  validateChecksum,
} from './modelVerification';
import { discardFile, downloadFileWithRangeResume, toPauseState } from './rangeDownload';

type Authorization = LargeModelDownloadAuthorization | null | undefined;

/** Resolves when every file is complete and verified. */
export async function ensureModelAvailability(
  entry: LocalModelConfig,
  onProgress?: OnModelProgress,
  authorization?: Authorization,
): Promise<void> {
  // The folder has to exist before any file is written into it.
  await ensureDirectoryExists(resolveModelDirectory(entry));
  // Files are taken in order and the first failure ends the loop; those finished before it stay on
  // the phone.
  for (const file of entry.files) {
    if (await fileExistsWithIntegrity(entry, file, onProgress)) await clearDownloadState(entry, file);
    else await downloadFileWithPilotDiagnostics(entry, file, onProgress, authorization);
  }
}

/**
 * Wraps downloadFile with start and end events when diagnostics are on. The result is the same
 * either way, as errors are passed on.
 */
export async function downloadFileWithPilotDiagnostics(
  entry: LocalModelConfig,
  file: LocalModelFile,
  onProgress?: OnModelProgress,
  authorization?: Authorization,
): Promise<void> {
  const download = () => downloadFile(entry, file, onProgress, authorization);
  if (!isAiPilotDiagnosticsEnabled()) return download();
  const networkType = authorization?.networkType;
  // Read before the download begins, since the download itself changes the file and its record.
  const { bytes, hasResumeData } = await readDownloadStartBytes(entry, file);
  // Resume data counts as a resumed download even with no bytes on disk. With 4,194,304 of
  // 8,388,618 bytes present, the start is at about 50 percent.
  recordAiPilotDownloadEvent({
    outcome: bytes > 0 || hasResumeData ? 'resumed' : 'started',
    networkType,
    freeStorageBucket: await readLocalAiFreeStorageBucket(),
    startPercent: file.sizeBytes ? (bytes / file.sizeBytes) * 100 : null,
  });
  const startedAt = Date.now();
  try {
    await runWithAiPilotInFlight('download', download);
    recordAiPilotDownloadEvent({ outcome: 'completed', networkType, durationMs: Date.now() - startedAt });
  } catch (error) {
    // A pause and a cancel also arrive as errors, so they are sorted out here and not counted as
    // failures.
    const isPause = error instanceof ModelDownloadPausedError;
    const outcome = isPause ? 'paused' : error instanceof ModelDownloadCancelledError ? 'cancelled' : 'failed';
    recordAiPilotDownloadEvent({ outcome, networkType, durationMs: Date.now() - startedAt, error });
    throw error;
  }
}

/**
 * Reuses what an earlier attempt left, fetches the rest by one of two ways, and lets acceptFile
 * decide on the result. Resolving means the file passed its size and digest checks.
 */
export async function downloadFile(
  entry: LocalModelConfig,
  file: LocalModelFile,
  onProgress?: OnModelProgress,
  authorization?: Authorization,
): Promise<void> {
  const { fileName, sizeBytes } = file;
  if (file.downloadMode === 'controlled-import' || isDigestToCome(file.sha256 ?? '')) {
    throw new Error(`${fileName} cannot be downloaded by this build.`);
  }
  const path = resolveFilePath(entry, file);
  const record = await readPersistedDownloadState(entry, file, path);
  let held = await readProgressOnDisk(file, path);
  // An earlier attempt may have ended between the last byte and the proof. A full file is then
  // only checked, which needs no network and no agreement. One that is too long or has the wrong
  // digest is discarded.
  if (sizeBytes && held && held.receivedBytes >= sizeBytes) {
    const info = await files.info(path);
    if (held.receivedBytes === sizeBytes && (await validateChecksum(entry, file, path, info, onProgress))) {
      return clearDownloadState(entry, file);
    }
    await discardFile(entry, file, path);
    // Otherwise the range download would go on from the end of a file that is gone.
    held = null;
  }
  // Stands before both ways of downloading, so neither starts a large file without a valid
  // agreement.
  assertLargeDownloadAuthorized(entry, file, authorization);

  // Remembers the latest report, which acceptFile uses when it saves progress or finds the final
  // report missing.
  let last: ModelDownloadProgress | null = null;
  const tell: OnModelProgress = (progress) => {
    last = progress;
    onProgress?.(progress);
  };
  if (shouldUseRangeDownload(file, record, held)) {
    // The line check is passed as a function, so it can be asked again during the download and see
    // a change of network.
    await downloadFileWithRangeResume(entry, file, path, held, tell, () => isLineAgreedTo(authorization));
  } else {
    const known = record?.progress ?? held;
    // Shows the earlier progress before the transfer sends its first report.
    if (known) tell({ fileName, ...known, phase: 'download' });
    await downloadInBackground(entry, file, path, record, tell);
  }
  await acceptFile(entry, file, path, last, tell);
}

/** Downloads in pieces, unless the size is unknown or the phone's own transfer has already begun. */
export function shouldUseRangeDownload(
  { sizeBytes }: LocalModelFile,
  record: PersistedDownloadState | null,
  onDisk: ByteProgress | null,
): boolean {
  if (!sizeBytes) return false;
  // Bytes on disk win over resume data. With neither, the download starts in pieces; with resume
  // data alone, it stays with the background transfer.
  return Boolean(onDisk?.receivedBytes) || !record?.pauseState.resumeData;
}

/** Returns what an earlier attempt has left. Never fails. */
export async function readDownloadStartBytes(
  entry: LocalModelConfig,
  file: LocalModelFile,
): Promise<{ bytes: number; hasResumeData: boolean }> {
  try {
    const path = resolveFilePath(entry, file);
    const record = await readPersistedDownloadState(entry, file, path);
    const held = await readProgressOnDisk(file, path);
    return {
      bytes: held?.receivedBytes ?? record?.progress?.receivedBytes ?? 0,
      hasResumeData: Boolean(record?.pauseState.resumeData),
    };
  } catch {
    // These numbers serve the diagnostics, so failing to read them must not stop the download.
    return { bytes: 0, hasResumeData: false };
  }
}

/**
 * The last step of both ways of downloading. It measures the file on disk and does not rely on
 * reported progress: a short file is kept, while one that is too long or wrong is discarded.
 */
async function acceptFile(
  entry: LocalModelConfig,
  file: LocalModelFile,
  path: string,
  last: ModelDownloadProgress | null,
  onProgress: OnModelProgress,
): Promise<void> {
  const { fileName, sizeBytes } = file;
  const info = await files.info(path);
  const size = info.exists ? (info.size ?? 0) : 0;
  if (sizeBytes && size < sizeBytes) {
    // The size on disk is preferred; the last report fills in when the file is missing or empty.
    await persistDownloadState(entry, file, toPauseState(file, path), (await readProgressOnDisk(file, path)) ?? last);
    throw new Error(`Incomplete download for ${fileName}. Progress was saved for resume.`);
  }
  if (sizeBytes && size > sizeBytes) {
    await discardFile(entry, file, path);
    throw new Error(`Size mismatch for ${fileName}`);
  }
  // Makes sure listeners have seen the full size before the checksum begins.
  if (sizeBytes && last?.receivedBytes !== sizeBytes) {
    onProgress({ fileName, receivedBytes: sizeBytes, totalBytes: sizeBytes, phase: 'download' });
  }
  if (!(await validateChecksum(entry, file, path, info, onProgress))) {
    // A wrong digest does not tell which bytes are wrong, so the next attempt has to start from
    // zero.
    await discardFile(entry, file, path);
    throw new Error(`Checksum mismatch for ${fileName}`);
  }
  // Cleared after the proof, so a check that fails to read the file leaves the record in place.
  await clearDownloadState(entry, file);
}
