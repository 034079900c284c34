import type { EvidenceMediaFile, ReportDraft, ReportPathway } from '../../drafts/draftRecord';

/** "files": the server has the report already, but not all of its evidence. "signals": minimised ones, for the map. */
export type ConsentSending = 'nothing' | 'report' | 'files' | 'signals';

/** What goes to KoraLune once the report is confirmed. The copy of a report that is there already stays as it is. */
export function resolveConsentSending(
  draft: ReportDraft,
  pathway: ReportPathway,
  isSendingOn: boolean,
): ConsentSending {
  if (!isSendingOn || (pathway !== 'referral' && pathway !== 'escalate')) return 'nothing';
  if (!hasArrived(draft)) return 'report';
  return pathway === 'escalate' && evidenceToSend(draft).length > 0 ? 'files' : 'nothing';
}

/** What the server and a partner have of it stays as it was sent; stopping to share it is for its case. */
export function hasArrived({ caseId }: Pick<ReportDraft, 'caseId'>): boolean {
  return Boolean(caseId?.trim());
}

export function evidenceToSend({ mediaFiles = [] }: ReportDraft): EvidenceMediaFile[] {
  return mediaFiles.filter(
    ({ uploadStatus, attachmentId, storagePath }) => uploadStatus !== 'uploaded' || !(attachmentId || storagePath),
  );
}
