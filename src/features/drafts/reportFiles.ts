// The files that reports own on this phone, for whoever removes all reports at once.
import { files } from '../../phone/files';
import { draftStorage } from './draftStorage';
import { managedEvidenceFolder } from './managedEvidence';

/** Asked before the reports are removed: afterwards nobody knows their files any more. */
export async function findReportFiles(): Promise<string[]> {
  const drafts = await draftStorage.getAllDrafts();
  return drafts.flatMap((draft) => (draft.mediaFiles ?? []).map(({ uri }) => uri)).filter(isOwnFile);
}

/** Tries every file and the whole evidence folder, then fails with the first trouble. */
export async function removeReportFiles(uris: readonly string[]): Promise<void> {
  const folder = managedEvidenceFolder();
  const removals = await Promise.allSettled([...uris, ...(folder ? [folder] : [])].map((uri) => files.remove(uri)));
  const failure = removals.find((removal) => removal.status === 'rejected');
  if (failure) throw failure.reason;
}

/** The phone's own gallery and other apps' files stay. */
function isOwnFile(uri: string): boolean {
  return [files.documents, files.cache].some((folder) => folder && uri.startsWith(folder) && uri !== folder);
}
