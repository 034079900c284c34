import type { EvidenceMediaFile, ReportDraft } from '../../drafts/draftRecord';

/** Pictures go out exactly as they were taken, also when they came as documents. */
export function isMediaSentAsTaken(item: Pick<EvidenceMediaFile, 'type' | 'mimeType'> | null | undefined): boolean {
  if (!item) return false;
  if (item.type === 'photo' || item.type === 'video') return true;
  return item.type === 'document' && /^(image|video)\//i.test(item.mimeType ?? '');
}

export function shouldShowPhotoSentAsTakenNotice(draft: ReportDraft | null | undefined): boolean {
  return draft?.selectedPathway === 'escalate' && (draft.mediaFiles ?? []).some(isMediaSentAsTaken);
}
