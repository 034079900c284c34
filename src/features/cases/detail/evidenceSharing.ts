// Opens evidence in whatever app the person chooses: from this phone, or fetched from the server first.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { downloadsFolder, managedEvidenceFolder } from '~/features/drafts/files/managedEvidence';
import { files } from '~/phone/files';
import { sharing } from '~/phone/sharing';
import { transfers } from '~/phone/transfers';
import { createAttachmentDownloadUrl } from '../caseApi';
import type { CaseAttachment } from '../caseRecords';

const LONGEST_NAME = 100;

/** Never fails; returns false if nothing could be shared. */
export async function shareLocalFile(
  uri: string,
  title = 'KoraLune file',
  mimeType = 'application/octet-stream',
): Promise<boolean> {
  try {
    await sharing.file(uri, mimeType, title);
    return true;
  } catch (error) {
    noteFailure('local file share failed', error);
    return false;
  }
}

/** A plain name inside the folder, whatever the server calls the file. */
export function downloadName({ id, metadata }: Pick<CaseAttachment, 'id' | 'metadata'>): string {
  const given = typeof metadata.displayName === 'string' ? metadata.displayName : '';
  const safe = (given || `evidence-${id}`).replace(/[^A-Za-z0-9._-]/g, '_').replace(/^\.+/, '_');
  return safe.slice(-LONGEST_NAME);
}

/** Returns the file's address when it is complete. */
export async function downloadAttachment(caseId: string, attachment: CaseAttachment): Promise<string> {
  const url = await createAttachmentDownloadUrl({ caseId, attachment });
  const folder = downloadsFolder() ?? managedEvidenceFolder();
  if (!folder) throw new Error('Device storage unavailable for downloads.');
  await files.makeFolder(folder);
  const uri = folder + downloadName(attachment);
  const { status } = await transfers.download(url, uri);
  if (status !== 200) throw new Error(`Evidence download failed with ${status}`);
  return uri;
}
