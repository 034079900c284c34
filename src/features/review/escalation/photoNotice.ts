/*
 * Tells whether an escalated report holds a picture or video, judged by the file's type or, for
 * documents, by its MIME type.
 */
import type { EvidenceMediaFile, ReportDraft } from '~/features/drafts/record/draftRecord';

/** Pictures are sent unchanged, including those that were attached as documents. */
export function isMediaSentAsTaken(item: Pick<EvidenceMediaFile, 'type' | 'mimeType'> | null | undefined): boolean {
  if (!item) return false;
  if (item.type === 'photo' || item.type === 'video') return true;
  // A document without a MIME type is tested as an empty string and doesn't count.
  return item.type === 'document' && /^(image|video)\//i.test(item.mimeType ?? '');
}

export function shouldShowPhotoSentAsTakenNotice(draft: ReportDraft | null | undefined): boolean {
  return draft?.selectedPathway === 'escalate' && (draft.mediaFiles ?? []).some(isMediaSentAsTaken);
}
