// The phone may close the app after somebody agreed to send a report, and before the sending queue has it. So the agreement
// itself says that the report is to be queued, until that is done.

import { isCoveredByConsent } from '~/features/drafts/record/consentedReport';
import type { PathwayConsentCheckpoint, ReportDraft } from '~/features/drafts/record/draftRecord';
import { isClosedReport } from '~/features/drafts/record/isClosedReport';
import { draftStorage } from '~/features/drafts/store/draftStorage';

/** The agreement under which the report still has to be queued. */
export function getAgreementToQueue(draft: ReportDraft): PathwayConsentCheckpoint | null {
  const { pathwayConsent } = draft;
  const isMeant = pathwayConsent?.isToBeQueued && pathwayConsent.agreedTo === 'send' && !pathwayConsent.withdrawnAt;
  return isMeant && !isClosedReport(draft) && isCoveredByConsent(draft) ? pathwayConsent : null;
}

/** Its person chose to connect without an account, so that it can be sent. False if they have decided otherwise since. */
export async function noteConnectionChosen(draftId: string, consentId: string): Promise<boolean> {
  const noted = await draftStorage.updateExistingDraft(draftId, (stored) => {
    if (stored.pathwayConsent?.recordId !== consentId) return null;
    const change = { pathwayConsent: { ...stored.pathwayConsent, isToBeQueued: true, isToConnect: true } };
    return getAgreementToQueue({ ...stored, ...change }) ? change : null;
  });
  return noted !== null;
}

/** The queue has it, or its person was told that it isn't sent. */
export async function noteQueuingEnded(draftId: string, consentId: string): Promise<void> {
  await draftStorage.updateExistingDraft(draftId, ({ pathwayConsent }) => {
    if (!pathwayConsent?.isToBeQueued || pathwayConsent.recordId !== consentId) return null;
    return { pathwayConsent: { ...pathwayConsent, isToBeQueued: false } };
  });
}
