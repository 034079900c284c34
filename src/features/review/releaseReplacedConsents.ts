import { releaseUnusedPartnerConsents } from '../consents/partnerConsents';
import { getPartnerConsentRecordIds, type PartnerSharing } from '../drafts/partnerSharing';

/** Withdraws what the server holds of an agreement that a report has no more. Nobody waits for it. */
export function releaseReplacedConsents(before: PartnerSharing | undefined, after: PartnerSharing | undefined): void {
  const kept = getPartnerConsentRecordIds(after);
  const isReplaced = getPartnerConsentRecordIds(before).some((id) => !kept.includes(id));
  if (before && isReplaced) void releaseUnusedPartnerConsents(before);
}
