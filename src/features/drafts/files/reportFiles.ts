// The files that belong to reports, for code that deletes all reports at once.
import { z } from 'zod';
import { getDrafts } from '~/core/storage/legacyDrafts';
import { parseStored } from '~/core/storage/parseStored';
import { WEB_LEGACY_DRAFTS_KEY } from '~/core/storage/storageKeys';
import { files } from '~/phone/files';
import { keyValueStore } from '~/phone/keyValueStore';
import { draftStorage } from '../store/draftStorage';
import { findPassageFolders } from './generatedFiles';
import { capturesFolder, managedEvidenceFolder } from './managedEvidence';

/** Call this before the reports are deleted, because afterwards nobody knows their files. */
export async function findReportFiles(): Promise<string[]> {
  const drafts = await draftStorage.getAllDrafts();
  const evidence = drafts.flatMap((draft) => (draft.mediaFiles ?? []).map(({ uri }) => uri));
  return [...new Set([...evidence, ...(await findOldEvidence())])].filter(isOwnFile);
}

const oldDraftsSchema = z.array(
  z.object({ evidence: z.object({ photos: z.array(z.unknown()), audioRecordings: z.array(z.unknown()) }).partial() }),
);

/** The files of old reports that could not be migrated; none if their list can't be read. */
async function findOldEvidence(): Promise<unknown[]> {
  const kept = await keyValueStore.get(WEB_LEGACY_DRAFTS_KEY);
  const lists = [await getDrafts(), parseStored(z.unknown(), kept ?? '[]')];
  return lists
    .flatMap((list) => oldDraftsSchema.safeParse(list).data ?? [])
    .flatMap(({ evidence: { photos = [], audioRecordings = [] } }) => [...photos, ...audioRecordings]);
}

/** Tries to delete every file, including those that are being added, and then throws the first error. */
export async function removeReportFiles(uris: readonly string[]): Promise<void> {
  const own = [managedEvidenceFolder(), capturesFolder()].filter((folder) => folder !== null);
  const folders = [...own, ...(await findPassageFolders())];
  const removals = await Promise.allSettled([...uris, ...folders].map((uri) => files.remove(uri)));
  const failure = removals.find((removal) => removal.status === 'rejected');
  if (failure) throw failure.reason;
}

/**
 * The phone's own gallery and other apps' files stay. A report may come from a file that somebody else made, so its address
 * must lead straight to a file: no way back up, nothing encoded, no folder, and never the app's databases.
 */
export function isOwnFile(uri: unknown): uri is string {
  if (typeof uri !== 'string') return false;
  const folder = [files.documents, files.cache].find((each) => each && uri.startsWith(each));
  const steps = folder ? uri.slice(folder.length).split('/') : [];
  return (
    steps.length > 0 && steps[0] !== 'SQLite' && steps.every((step) => /^[^%?#\\]+$/.test(step) && !/^\.+$/.test(step))
  );
}
