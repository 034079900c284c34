// The app's own files on this phone, for the delete functions.

import { addressesIn, findGeneratedFiles } from '~/features/drafts/files/generatedFiles';
import { files } from '~/phone/files';

/** Folders in the documents folder; the app made everything in them. */
const OWN_FOLDERS = ['koralune-evidence', 'Audio', 'koralune-chat-attachments', 'models'];

type Removal = { removed: string[]; failure?: unknown };

export async function removeGeneratedFiles(): Promise<Removal> {
  return removeAll(await findGeneratedFiles());
}

/**
 * The folders for evidence, recordings, chat attachments and models, and the whole cache: camera, pickers, recorder and printer
 * leave copies there, each in a folder of its own.
 */
export async function removeOwnFolders(): Promise<Removal> {
  const { documents } = files;
  return removeAll([
    ...(documents ? OWN_FOLDERS.map((name) => documents + name) : []),
    ...(await addressesIn(files.cache)),
  ]);
}

/** Tries to delete all of them, and returns the first error. */
export async function removeAll(uris: readonly string[]): Promise<Removal> {
  const result: Removal = { removed: [] };
  for (const uri of uris) {
    try {
      await files.remove(uri);
      result.removed.push(uri);
    } catch (error) {
      result.failure ??= error;
    }
  }
  return result;
}
