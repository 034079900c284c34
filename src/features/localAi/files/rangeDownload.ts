// Downloads a file in pieces. Each is saved when it arrives, so that a lost connection or a closed app costs at most
// one piece.
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { files } from '~/phone/files';
import type { LocalModelConfig, LocalModelFile } from '../models/localModels';
import { ModelDownloadCancelledError, ModelDownloadPausedError, whileActive } from './activeDownload';
import { fetchRange } from './fetchRange';
import { readProgressOnDisk } from './modelAvailability';
import {
  type ByteProgress,
  clearDownloadState,
  clearVerificationState,
  type DownloadPauseState,
  persistDownloadState,
} from './modelFileRecords';
import type { OnModelProgress } from './modelVerification';

const PIECE_BYTES = 4 * 1024 ** 2;
const RESERVE_BYTES = 256 * 1024 ** 2;

export function toPauseState({ downloadUrl }: LocalModelFile, path: string, resumeData?: string): DownloadPauseState {
  return { url: downloadUrl, fileUri: path, options: { background: true }, resumeData };
}

/** Throws when the rest of the file would fill the phone. */
export async function ensureSufficientDiskSpace(
  { fileName, sizeBytes }: LocalModelFile,
  heldBytes: number,
): Promise<void> {
  if (!sizeBytes) return;
  const needed = Math.max(0, sizeBytes - heldBytes) + RESERVE_BYTES;
  let free: number;
  try {
    free = await files.freeBytes();
  } catch (error) {
    warnOfFailure('local model free storage check unavailable', error);
    return;
  }
  if (free < needed) {
    const megabytes = Math.ceil(needed / 1024 ** 2);
    throw new Error(`Not enough device storage for ${fileName}. Free at least ${megabytes} MB and resume.`);
  }
}

/** Removes the file and all that is remembered of it. */
export async function discardFile(entry: LocalModelConfig, file: LocalModelFile, path: string): Promise<void> {
  await files.remove(path);
  await clearDownloadState(entry, file);
  await clearVerificationState(entry, file);
}

/** Continues after the part that is already on the phone, and resolves with the last byte. */
export async function downloadFileWithRangeResume(
  entry: LocalModelConfig,
  file: LocalModelFile,
  path: string,
  start: ByteProgress | null,
  onProgress?: OnModelProgress,
  mayUseLine: () => Promise<boolean> = async () => true,
): Promise<void> {
  const { fileName } = file;
  const total = file.sizeBytes ?? start?.totalBytes;
  const line = new AbortController();
  let ending: 'pause' | 'cancel' | null = null;
  let received = start?.receivedBytes ?? 0;

  const isTo = (wanted: typeof ending) => ending === wanted;
  const stopIfCancelled = () => {
    if (isTo('cancel')) throw new ModelDownloadCancelledError(fileName);
  };
  const stopIfAsked = () => {
    stopIfCancelled();
    if (isTo('pause')) throw new ModelDownloadPausedError(fileName);
  };
  const remember = (progress: ByteProgress | null) =>
    persistDownloadState(entry, file, toPauseState(file, path), progress);
  const tell = () => onProgress?.({ fileName, receivedBytes: received, totalBytes: total ?? 0, phase: 'download' });

  async function fetchPieces() {
    tell();
    await ensureSufficientDiskSpace(file, received);
    stopIfAsked();
    if (received === 0) {
      await discardFile(entry, file, path);
      await remember({ receivedBytes: 0, totalBytes: total ?? 0 });
    }
    while (total === undefined || received < total) {
      if (!(await mayUseLine())) ending ??= 'pause';
      stopIfAsked();
      const last = Math.min(received + PIECE_BYTES, total ?? Infinity) - 1;
      const piece = await fetchRange(file, received, last, line.signal);
      stopIfAsked();
      await files.append(path, piece);
      stopIfCancelled();
      received += piece.length;
      // A full phone may write a part of it and say nothing; what follows would stand in the wrong place.
      if ((await files.info(path)).size !== received) throw new Error(`No space left on the device for ${fileName}`);
      tell();
      await remember({ receivedBytes: received, totalBytes: total ?? 0 });
    }
    stopIfCancelled();
  }

  /** Cleans up after every failure. */
  async function tidyAfter(failure: unknown): Promise<never> {
    if (!isTo('cancel')) {
      await readProgressOnDisk(file, path)
        .then(remember)
        .catch((error) => warnOfFailure('local model range resume state save failed', error));
    }
    // Also when it was only paused before.
    if (isTo('cancel')) {
      await discardFile(entry, file, path);
      throw new ModelDownloadCancelledError(fileName);
    }
    const isPause = isTo('pause') || (failure instanceof Error && failure.name === 'AbortError');
    throw isPause ? new ModelDownloadPausedError(fileName) : failure;
  }

  const transfer = fetchPieces().catch(tidyAfter);
  const end = async (how: 'pause' | 'cancel') => {
    // A cancelled download stays cancelled.
    if (!isTo('cancel')) ending = how;
    line.abort();
    return transfer.then(
      () => false,
      () => true,
    );
  };
  await whileActive({ fileName, pause: () => end('pause'), cancel: () => end('cancel') }, transfer);
}
