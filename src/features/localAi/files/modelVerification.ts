// Proves that a file is the right one, a piece at a time: a phone never has room for a whole model twice.
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import type { FileInfo } from '~/phone/contracts';
import { crypto } from '~/phone/crypto';
import { files } from '~/phone/files';
import type { LocalModelConfig, LocalModelFile } from '../models/localModels';
import { recordAiPilotVerifyEvent, runWithAiPilotInFlight } from '../pilot/pilotDiagnostics';
import { clearVerificationState, hasPersistedVerificationState, persistVerificationState } from './modelFileRecords';
import { resolveFilePath } from './modelPaths';

/**
 * In the "verify" phase `receivedBytes` counts the bytes hashed so far, so it starts again at 0
 * after the download. While downloading, `totalBytes` is 0 when the size isn't known, so guard
 * against that before dividing by it.
 */
export type ModelDownloadProgress = {
  fileName: string;
  receivedBytes: number;
  totalBytes: number;
  phase: 'download' | 'verify' | 'load';
};
export type OnModelProgress = (progress: ModelDownloadProgress) => void;

/**
 * 4 MiB, or 4,194,304 bytes: the most of the file that one read asks for.
 */
const PIECE_BYTES = 4 * 1024 ** 2;

/** Lower-case hex over the first `size` bytes. Screens go on drawing between the pieces. */
export async function sha256FileInChunks(
  path: string,
  size: number,
  chunkSize = PIECE_BYTES,
  onProgress?: (done: number, total: number) => void,
): Promise<string> {
  // A piece size of 0 would never end: `wanted` would be 0 and `done` would stand still.
  if (!Number.isSafeInteger(size) || size < 0 || !Number.isSafeInteger(chunkSize) || chunkSize <= 0) {
    throw new Error('Invalid model checksum bounds.');
  }
  const file = await files.open(path);
  try {
    const hash = crypto.sha256Stream();
    let done = 0;
    // Told once before the first read, so a screen can show 0. With a size of 0 the loop is
    // skipped and the digest is that of no bytes.
    onProgress?.(done, size);
    while (done < size) {
      // The last piece is only what is left: 10 MiB are read as 4, 4 and 2.
      const wanted = Math.min(chunkSize, size - done);
      const piece = await file.read(wanted);
      // A short read means that the file holds less than `size` says. Going on would count bytes
      // as hashed that never were.
      if (piece.length !== wanted) throw new Error('Model checksum read length mismatch.');
      hash.update(piece);
      done += wanted;
      onProgress?.(done, size);
      // A timer lets other work run before the next piece, which awaiting the read alone need not
      // do. After the last piece there is nothing to wait for.
      if (done < size) await new Promise((resolve) => setTimeout(resolve, 0));
    }
    return hash.digest();
  } finally {
    // Also runs when a read fails, so the file doesn't stay open.
    file.close();
  }
}

/** A file that was proved before, and is unchanged since, is not read again. Throws when it can't be read. */
export async function validateChecksum(
  entry: LocalModelConfig,
  file: LocalModelFile,
  path: string,
  info: FileInfo,
  onProgress?: OnModelProgress,
): Promise<boolean> {
  const { fileName, sha256 } = file;
  if (!sha256) return true;
  const { exists, size } = info;
  if (!exists || size === undefined || !Number.isSafeInteger(size) || size < 0) return false;
  if (await hasPersistedVerificationState(entry, file, path, info)) return true;

  const startedAt = Date.now();
  const digest = await runWithAiPilotInFlight('verify', () =>
    sha256FileInChunks(path, size, PIECE_BYTES, (receivedBytes, totalBytes) =>
      onProgress?.({ fileName, receivedBytes, totalBytes, phase: 'verify' }),
    ),
  ).catch(async (error) => {
    // A failure to clear is swallowed here, so that the caller is told of the read error and not
    // of this one.
    await clearVerificationState(entry, file).catch(() => undefined);
    warnOfFailure('local model checksum validation failed', error);
    recordAiPilotVerifyEvent({ outcome: 'read-error' });
    throw new Error(`Could not read ${fileName} for checksum verification.`);
  });
  // sha256FileInChunks gives lower case, while a manifest may list its hash in capitals.
  const isRight = digest === sha256.toLowerCase();
  recordAiPilotVerifyEvent({ outcome: isRight ? 'passed' : 'failed', durationMs: Date.now() - startedAt });
  if (isRight) {
    // A record that can't be saved doesn't make the file wrong. It is only hashed again next time.
    await persistVerificationState(entry, file, path, info).catch((error) =>
      warnOfFailure('local model verification state save failed', error),
    );
    // Deleted while it was read: then its record has to go as well.
    const isStillHere = await files.info(path).then(({ exists }) => exists);
    if (!isStillHere) await clearVerificationState(entry, file).catch(() => undefined);
  } else {
    await clearVerificationState(entry, file).catch((error) =>
      warnOfFailure('local model verification state clear failed', error),
    );
  }
  return isRight;
}

export async function fileExistsWithIntegrity(
  entry: LocalModelConfig,
  file: LocalModelFile,
  onProgress?: OnModelProgress,
): Promise<boolean> {
  const path = resolveFilePath(entry, file);
  const info = await files.info(path);
  // Cheap checks before the long one: an empty file or one of the wrong size is refused without
  // reading it. When the manifest gives no size, a file of one byte or more goes on to the
  // checksum.
  if (!info.exists || !info.size || (file.sizeBytes && info.size !== file.sizeBytes)) return false;
  return validateChecksum(entry, file, path, info, onProgress);
}
