// Hands a file that the app made to the person: into a folder they pick, under a name that tells nobody what it is.
import { files } from '../phone/files';
import { folderAccess } from '../phone/folderAccess';
import { warnOfFailure } from './diagnostics/noteFailure';

export type FolderSaveResult =
  /** "unavailable": this phone can't open a folder. "cancelled": the person chose none. */
  { status: 'unavailable' | 'cancelled' | 'failed' } | { status: 'saved'; targetUri: string };

/** Never fails. The app's own copy goes only once the other one is whole. */
export async function saveFileToChosenFolder(
  sourceUri: string,
  mimeType: string,
  baseWord: string,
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

  let targetUri: string;
  try {
    const bytes = await files.readBytes(sourceUri);
    targetUri = await folderAccess.createFile(folder, neutralSavedFileName(baseWord, now), mimeType);
    await folderAccess.write(targetUri, bytes);
  } catch (error) {
    warnOfFailure('android save to chosen folder failed', error);
    return { status: 'failed' };
  }
  await files.remove(sourceUri).catch((error) => warnOfFailure('android saved file source cleanup failed', error));
  return { status: 'saved', targetUri };
}

/** Such as "export-2026-03-07", by the phone's own calendar. */
export function neutralSavedFileName(baseWord: string, date = new Date()): string {
  const twoDigits = (number: number) => String(number).padStart(2, '0');
  return [baseWord, date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('-');
}
