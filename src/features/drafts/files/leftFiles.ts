// Files that nobody needs any more, found at a later start: a deletion failed or was cut off, a copy never came into a
// report, or one was made on the way to somewhere else.
import { DRAFT_MIGRATION_V1_FLAG_KEY, RESTORE_UNDO_KEY } from '~/core/storage/storageKeys';
import { files } from '~/phone/files';
import { keyValueStore } from '~/phone/keyValueStore';
import { draftStorage } from '../store/draftStorage';
import { isPhoto, listCaptures } from './capturedFiles';
import { addressesIn, findGeneratedFiles, findPassageFolders } from './generatedFiles';
import { cameraFolder } from './managedEvidence';

/** Younger ones may still be on their way. */
const LEFT_AFTER_MS = 3_600_000;

export async function removeLeftFiles(): Promise<void> {
  // Reports that a cut-off restore took away come back when it is undone, and need their photos then.
  if ((await keyValueStore.get(RESTORE_UNDO_KEY)) !== null) return;
  await draftStorage.sweepEvidence();
  // Exports and statements that were saved to no folder, perhaps because the app was closed. A backup is encrypted and
  // may be the only one, so it stays.
  await removeOld((await findGeneratedFiles()).filter((uri) => !uri.endsWith('.klbackup')));
  const drafts = await draftStorage.getAllDrafts();
  // A report that could not be read may use any file.
  if (draftStorage.getUnreadableDraftCount() > 0 || draftStorage.areDraftsOutOfReach()) return;
  // Reports of the first versions may use any file, until they are moved.
  if ((await keyValueStore.get(DRAFT_MIGRATION_V1_FLAG_KEY)) !== 'true') return;
  // A photo that waits for its report may still lie where the camera put it.
  const isPhotoWaiting = (await listCaptures()).some(isPhoto);
  const used = new Set(drafts.flatMap((draft) => (draft.mediaFiles ?? []).map(({ uri }) => uri)));
  for (const folder of await findPassageFolders()) {
    if (isPhotoWaiting && `${folder}/` === cameraFolder()) continue;
    await removeOld((await addressesIn(`${folder}/`)).filter((uri) => !used.has(uri)));
  }
}

async function removeOld(uris: readonly string[]): Promise<void> {
  for (const uri of uris) {
    const { modifiedAt = 0 } = await files.info(uri);
    if (Date.now() - modifiedAt > LEFT_AFTER_MS) await files.remove(uri);
  }
}
