import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';

/**
 * How many cases KoraLune has, or may have, of the reports on this phone. They belong to the account that sent them: with
 * another one, their person can neither follow them nor stop sharing them. Rejects while the reports can't be read.
 */
export async function countSentCases(): Promise<number> {
  const reports = await draftStorage.getAllDrafts();
  if (draftStorage.areDraftsOutOfReach()) throw new Error('Some reports are out of reach.');
  return reports.reduce((count, report) => count + countCasesOf(report), 0);
}

function countCasesOf({ caseId, earlierCases = [], unansweredConsentId }: ReportDraft): number {
  return (caseId?.trim() ? 1 : 0) + earlierCases.length + (unansweredConsentId ? 1 : 0);
}
