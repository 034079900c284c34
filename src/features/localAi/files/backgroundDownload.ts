// A transfer that the phone itself carries on with, for files whose size nobody declared.
import { z } from 'zod';
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { parseStored } from '~/core/storage/parseStored';
import { transfers } from '~/phone/transfers';
import type { LocalModelConfig, LocalModelFile } from '../models/localModels';
import { ModelDownloadCancelledError, ModelDownloadPausedError, whileActive } from './activeDownload';
import { readProgressOnDisk } from './modelAvailability';
import { type ByteProgress, type PersistedDownloadState, persistDownloadState } from './modelFileRecords';
import type { OnModelProgress } from './modelVerification';
import { discardFile, toPauseState } from './rangeDownload';

/**
 * The fields a saved transfer must have to be taken up again. A loose object keeps its other keys,
 * so they go back to the transfer too.
 */
const savedTransfer = z.looseObject({ url: z.string(), to: z.string(), written: z.number() });

export async function downloadInBackground(
  entry: LocalModelConfig,
  file: LocalModelFile,
  path: string,
  record: PersistedDownloadState | null,
  onProgress?: OnModelProgress,
): Promise<void> {
  const { fileName, downloadUrl, sizeBytes } = file;
  const { resumeData } = record?.pauseState ?? {};
  // Starts from the stored progress, so a stop before the first report doesn't lose the count.
  let reported: ByteProgress | null = record?.progress ?? null;
  // Tells `run` why the transfer ended: null means that nobody stopped it, an error says in which
  // way it was stopped.
  let stopping: Promise<Error | null> = Promise.resolve(null);
  const transfer = transfers.resumable(
    downloadUrl,
    path,
    (written, expected) => {
      // If the server names no size, the declared one is used, or 0 if there is none.
      reported = { receivedBytes: written, totalBytes: expected > 0 ? expected : (sizeBytes ?? 0) };
      onProgress?.({ fileName, ...reported, phase: 'download' });
    },
    (resumeData && parseStored(savedTransfer, resumeData)) || undefined,
  );

  async function remember(saved: object) {
    // What lies on disk goes before the last reported number, which is only the fallback.
    const progress = (await readProgressOnDisk(file, path)) ?? reported;
    await persistDownloadState(entry, file, toPauseState(file, path, JSON.stringify(saved)), progress);
  }

  async function run() {
    // The error is held as a value, because a pause or cancel must be looked at first and takes
    // precedence over whatever the transfer returned.
    const result = await transfer.start().catch((error: unknown) => ({ error }));
    const stopped = await stopping;
    if (stopped) throw stopped;
    if (result && 'status' in result && result.status >= 200 && result.status <= 299) return;
    // Failing to save the resume state is only noted, so the caller still gets the download's own
    // error.
    await remember(transfer.savable()).catch((error) =>
      warnOfFailure('local model download resume state save failed', error),
    );
    if (result && 'error' in result) throw result.error;
    throw new Error(`Failed to download ${fileName} (status ${result?.status ?? 'none'})`);
  }

  const running = run();
  const endWith = async (way: () => Promise<Error | null>) => {
    const before = stopping;
    // Stops wait for each other. A cancel after a pause still runs and replaces it, but after a
    // cancel no later stop runs, so a pause can't save a state for discarded data.
    stopping = before.then((error) => (error instanceof ModelDownloadCancelledError ? error : way()));
    const hasStopped = (await stopping) !== null;
    // Waits for `run` to end before answering. Its error is dropped only here; the caller still
    // gets it through `whileActive`.
    if (hasStopped) await running.catch(() => undefined);
    return hasStopped;
  };
  const pause = async () => {
    try {
      await remember(await transfer.pause());
      return new ModelDownloadPausedError(fileName);
    } catch (error) {
      warnOfFailure('local model download pause failed', error);
      // Null means not stopped: the person's pause resolves to false, and `run` goes by the
      // transfer's own result.
      return null;
    }
  };
  const cancel = async () => {
    // The transfer is halted before its file is discarded, and the discarding goes ahead even if
    // the halt fails.
    await transfer.pause().catch(() => undefined);
    await discardFile(entry, file, path);
    return new ModelDownloadCancelledError(fileName);
  };
  await whileActive({ fileName, pause: () => endWith(pause), cancel: () => endWith(cancel) }, running);
}
