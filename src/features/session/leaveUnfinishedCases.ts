import { isCoveredByConsent } from '~/features/drafts/record/consentedReport';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { hasFileArrived } from '~/features/drafts/record/hasFileArrived';
import { isClosedReport } from '~/features/drafts/record/isClosedReport';
import { getCaseIdFor } from '~/features/drafts/record/reportCases';
import { draftStorage } from '~/features/drafts/store/draftStorage';

/** Only an escalation takes files along. While it is being sent for the first time, its status says nothing yet. */
function isUnfinished(draft: ReportDraft): boolean {
  const { status, pathwayConsent, mediaFiles = [] } = draft;
  const { pathway, agreedTo, withdrawnAt } = pathwayConsent ?? {};
  const isSent = pathway === 'escalate' && agreedTo !== 'save' && !withdrawnAt && isCoveredByConsent(draft);
  return (
    getCaseIdFor(draft, 'escalate') !== undefined &&
    (status === 'queued' || (isSent && !isClosedReport(draft))) &&
    mediaFiles.some((file) => !hasFileArrived(file) && !file.isMissing)
  );
}

/**
 * Whoever sent a report without a name and now signs in to another account can't add to its case any more: the files that
 * are still on their way would never arrive. They go into a new case of the new account.
 */
export async function leaveUnfinishedCases(): Promise<void> {
  for (const { id } of (await draftStorage.getAllDrafts()).filter(isUnfinished)) await leaveUnfinishedCase(id);
}

/** Returns false if nothing of the report is on its way. */
export async function leaveUnfinishedCase(id: string): Promise<boolean> {
  const left = await draftStorage.updateExistingDraft(id, (stored) => {
    if (!isUnfinished(stored)) return null;
    const { casePathway = 'escalate', earlierCases, mediaFiles = [] } = stored;
    return {
      // A referral since then keeps its case.
      ...(casePathway === 'escalate' && { caseId: undefined, casePathway: undefined }),
      earlierCases: earlierCases?.filter(({ pathway }) => pathway !== 'escalate'),
      mediaFiles: mediaFiles.map((file) => (hasFileArrived(file) ? file : { ...file, attachmentId: undefined })),
    };
  });
  return left !== null;
}
