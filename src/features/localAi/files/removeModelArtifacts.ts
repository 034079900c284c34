import { files } from '~/phone/files';
import type { LocalModelConfig } from '../models/localModels';
import { cancelActiveModelDownload, getActiveDownloadFileName } from './activeDownload';
import { clearDownloadState, clearVerificationState } from './modelFileRecords';
import { resolveModelDirectory } from './modelPaths';

/** Ends the model's download, if one runs, and removes its files and all that is remembered of them. */
export async function removeModelArtifacts(entry: LocalModelConfig): Promise<void> {
  if (entry.files.some(({ fileName }) => fileName === getActiveDownloadFileName())) await cancelActiveModelDownload();
  for (const file of entry.files) {
    await clearDownloadState(entry, file);
    await clearVerificationState(entry, file);
  }
  await files.remove(resolveModelDirectory(entry));
}
