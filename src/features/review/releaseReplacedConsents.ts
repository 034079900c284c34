import { releaseUnusedPartnerConsents } from '~/features/consents/partnerConsents';
import { getPartnerConsentRecordIds, type PartnerSharing } from '~/features/drafts/record/partnerSharing';

/** Withdraws consents at the server that the report no longer uses. Nobody waits for it. */
export function releaseReplacedConsents(before: PartnerSharing | undefined, after: PartnerSharing | undefined): void {
  const kept = getPartnerConsentRecordIds(after);
  const isReplaced = getPartnerConsentRecordIds(before).some((id) => !kept.includes(id));
  if (before && isReplaced) void releaseUnusedPartnerConsents(before);
}
