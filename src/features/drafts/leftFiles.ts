// Files that nobody needs any more, found at a later start: a deletion failed or was cut off, a copy never came into a
// report, or a picker left its own.
import { files } from '../../phone/files';
import { draftStorage } from './draftStorage';

/** Android may have closed the app behind the camera: its photo still waits for whoever asks for one next. */
const LEFT_AFTER_MS = 3_600_000;

export async function removeLeftFiles(): Promise<void> {
  await draftStorage.sweepEvidence();
  const drafts = await draftStorage.getAllDrafts();
  // A report that did not open may use any file.
  if (draftStorage.getUnreadableDraftCount() > 0 || draftStorage.areDraftsOutOfReach()) return;
  const used = new Set(drafts.flatMap((draft) => (draft.mediaFiles ?? []).map(({ uri }) => uri)));
  for (const picker of ['ImagePicker', 'DocumentPicker']) {
    const folder = `${files.cache}${picker}/`;
    if (!(await files.info(folder)).exists) continue;
    for (const uri of (await files.list(folder)).map((name) => folder + name)) {
      const { modifiedAt = 0 } = await files.info(uri);
      if (!used.has(uri) && Date.now() - modifiedAt > LEFT_AFTER_MS) await files.remove(uri);
    }
  }
}
