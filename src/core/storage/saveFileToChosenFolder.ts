import { files } from '~/phone/files';
import { folderAccess } from '~/phone/folderAccess';
import { warnOfFailure } from '../diagnostics/noteFailure';

export type FolderSaveResult =
  | { status: 'unavailable' | 'failed' | 'cancelled' }
  | { status: 'saved' /** As the folder's own app names the new file. */; targetUri: string };

/** Moves a file that the app wrote to a folder that the person picks. It never fails: the status tells how it went. */
export async function saveFileToChosenFolder(
  source: string,
  mimeType: string,
  kind: string,
  now = new Date(),
): Promise<FolderSaveResult> {
  if (!folderAccess) return { status: 'unavailable' };
  let folder: string | null;
  try {
    folder = await folderAccess.chooseFolder();
  } catch (error) {
    warnOfFailure('android folder picker failed', error);
    return { status: 'failed' };
  }
  if (!folder) return { status: 'cancelled' };
  let targetUri: string | undefined;
  try {
    const bytes = await files.readBytes(source);
    targetUri = await folderAccess.createFile(folder, neutralSavedFileName(kind, now), mimeType);
    await folderAccess.write(targetUri, bytes);
  } catch (error) {
    warnOfFailure('android save to chosen folder failed', error);
    // Half of a report could be read by whoever looks into the folder.
    if (targetUri) await folderAccess.remove(targetUri).catch((left) => warnOfFailure('unfinished file stays', left));
    return { status: 'failed' };
  }
  try {
    await files.remove(source);
  } catch (error) {
    warnOfFailure('android saved file source cleanup failed', error);
  }
  return { status: 'saved', targetUri };
}

/** Says nothing of this app: others may look into the folder. */
export function neutralSavedFileName(kind: string, date = new Date()): string {
  const twoDigits = (number: number) => String(number).padStart(2, '0');
  return `${kind}-${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}
