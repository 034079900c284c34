// A backup takes no files along, so a restored report may name some that lie on another phone.
import { files } from '~/phone/files';
import type { EvidenceMediaFile } from '../record/draftRecord';
import { hasFileArrived } from '../record/hasFileArrived';
import { listCaptures } from './captureNames';

/** The same list, with a note on each file that has not arrived and is certainly not on this phone. */
export async function noteMissingFiles(items: readonly EvidenceMediaFile[]): Promise<EvidenceMediaFile[]> {
  // Before the files themselves: one that is put in its place meanwhile is found there.
  const waiting = await listCaptures();
  const look = async ({ isMissing: _, ...file }: EvidenceMediaFile): Promise<EvidenceMediaFile> => {
    if (hasFileArrived(file) || waiting.some(({ id }) => id === file.id)) return file;
    const isGone = await files.info(file.uri).then(
      ({ exists }) => !exists,
      // An address that the phone can do nothing with fails by itself later, and keeps nothing else here.
      () => false,
    );
    return isGone ? { ...file, isMissing: true } : file;
  };
  return Promise.all(items.map(look));
}
