import type { EvidenceMediaFile } from './draftRecord';

/** KoraLune's server has it, and said under which name. */
export function hasFileArrived({ uploadStatus, attachmentId, storagePath }: EvidenceMediaFile): boolean {
  return uploadStatus === 'uploaded' && Boolean(attachmentId || storagePath);
}
