import type { EvidenceMediaFile, ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { hasFileArrived } from '~/features/drafts/record/hasFileArrived';
import { getCaseIdFor } from '~/features/drafts/record/reportCases';

/**
 * "files": the server has the report but not all of its evidence. "signals": only anonymous signals for the map are
 * sent.
 */
export type ConsentSending = 'nothing' | 'report' | 'files' | 'signals';

/** What is sent to KoraLune after the confirmation. A copy that was sent earlier stays as it is. */
export function resolveConsentSending(
  draft: ReportDraft,
  pathway: ReportPathway,
  isSendingOn: boolean,
): ConsentSending {
  if (!isSendingOn || (pathway !== 'referral' && pathway !== 'escalate')) return 'nothing';
  if (!hasArrivedAs(draft, pathway)) return 'report';
  return pathway === 'escalate' && evidenceToSend(draft).length > 0 ? 'files' : 'nothing';
}

/** The copies at the server and a partner stay as they were sent. Sharing can be stopped on the case's screen. */
export function hasArrived({ caseId }: Pick<ReportDraft, 'caseId'>): boolean {
  return Boolean(caseId?.trim());
}

/** Another next step, agreed to anew, is a case of its own. */
export const hasArrivedAs = (draft: ReportDraft, pathway: ReportPathway) => getCaseIdFor(draft, pathway) !== undefined;

export function evidenceToSend({ mediaFiles = [] }: ReportDraft): EvidenceMediaFile[] {
  return mediaFiles.filter((file) => !hasFileArrived(file) && !file.isMissing);
}

/** What a partner got stays on record as it was sent, or it could not be stopped any more. */
export function isSharingSettled(draft: ReportDraft, pathway: ReportPathway): boolean {
  return hasArrivedAs(draft, pathway) || draft.partnerSharing?.outcome?.status === 'routed';
}
