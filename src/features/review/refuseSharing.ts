import { withoutValidConsent } from '~/features/drafts/record/consentedReport';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import {
  markPartnerSharingWithdrawn,
  mayBeWithPartner,
  type PartnerSharing,
} from '~/features/drafts/record/partnerSharing';

/**
 * What to store for a choice about the partner. After a "no" to one that may have the report already, the record stays, marked as
 * taken back: it tells the person that the partner can still read it until the server knows.
 */
export function refuseSharing(stored: ReportDraft, choice: PartnerSharing | undefined): PartnerSharing | undefined {
  const { partnerSharing } = stored;
  if (choice?.requested || !partnerSharing || !mayBeWithPartner(stored)) return choice;
  return markPartnerSharingWithdrawn(partnerSharing, 'follow_up');
}

/**
 * What a "no" to the partner changes besides. A report that waited for this answer goes once its person has confirmed it on the
 * review: no other try may send it before.
 */
export function confirmAgainIfAsked(stored: ReportDraft): Partial<ReportDraft> {
  const isAsked = stored.partnerSharing?.outcome?.status === 'needs_confirmation';
  return isAsked ? { consentedReport: withoutValidConsent(stored).consentedReport } : {};
}
