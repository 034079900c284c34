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
  if (!draft.caseId?.trim()) return 'report';
  return pathway === 'escalate' && evidenceToSend(draft).length > 0 ? 'files' : 'nothing';
}

export function evidenceToSend({ mediaFiles = [] }: ReportDraft): EvidenceMediaFile[] {
  return mediaFiles.filter(
    ({ uploadStatus, attachmentId, storagePath }) => uploadStatus !== 'uploaded' || !(attachmentId || storagePath),
  );
}
