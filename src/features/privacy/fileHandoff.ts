// Lets the person save or share the file that an export or a backup made.
import { type FolderSaveResult, saveFileToChosenFolder } from '~/core/storage/saveFileToChosenFolder';

export type FileHandoffResult = {
  /**
   * Tells that nothing went wrong, not that the file was saved: it is also true when the person
   * cancels or no folder can be opened.
   */
  success: boolean;
  shared: boolean;
  savedToFolder?: boolean;
  /** The person chose no folder. */
  dismissed?: boolean;
  localOnly?: boolean;
  unavailable?: boolean;
  unavailableReason?: string;
  error?: string;
};

/**
 * The type demands an entry for every status, so a new one won't compile without its result.
 * Callers receive these very objects, not copies, and must not change them.
 */
const RESULTS: Readonly<Record<FolderSaveResult['status'], FileHandoffResult>> = {
  saved: { success: true, shared: true, savedToFolder: true },
  cancelled: { success: true, shared: false, dismissed: true },
  unavailable: {
    success: true,
    shared: false,
    localOnly: true,
    unavailable: true,
    unavailableReason:
      'This phone could not open a folder to save the file in. The file stays inside KoraLune on this phone.',
  },
  failed: {
    success: false,
    shared: false,
    error: 'The file was made, but it could not be saved in the folder you chose.',
  },
};

/** Never fails. */
export async function sharePrivacyDataExportFile(
  uri: string,
  kind: 'export' | 'backup' = 'export',
): Promise<FileHandoffResult> {
  const mimeType = kind === 'backup' ? 'application/octet-stream' : 'application/json';
  // A failed save arrives as a status and becomes a result like the others.
  return RESULTS[(await saveFileToChosenFolder(uri, mimeType, kind)).status];
}
