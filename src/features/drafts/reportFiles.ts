// The files that reports own on this phone, for whoever removes all reports at once.
import { files } from '../../phone/files';
import { draftStorage } from './draftStorage';
import { managedEvidenceFolder, recordingsFolder } from './managedEvidence';

/** Asked before the reports are removed: afterwards nobody knows their files any more. */
export async function findReportFiles(): Promise<string[]> {
  const drafts = await draftStorage.getAllDrafts();
  return drafts.flatMap((draft) => (draft.mediaFiles ?? []).map(({ uri }) => uri)).filter(isOwnFile);
}

/** Tries every file, all evidence and what waits to become some, then fails with the first trouble. */
export async function removeReportFiles(uris: readonly string[]): Promise<void> {
  const folders = [managedEvidenceFolder(), recordingsFolder()].filter((folder) => folder !== null);
  const removals = await Promise.allSettled([...uris, ...folders].map((uri) => files.remove(uri)));
  const failure = removals.find((removal) => removal.status === 'rejected');
  if (failure) throw failure.reason;
}

/** The phone's own gallery and other apps' files stay. */
function isOwnFile(uri: string): boolean {
  return [files.documents, files.cache].some((folder) => folder && uri.startsWith(folder) && uri !== folder);
}
