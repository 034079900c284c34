/*
 * Works out what part a partner plays while a person reviews one report. The request counts only
 * while there is a draft and a pathway and the sharing is not settled; its availability among the
 * offered partners then decides the name and the callback number. Once sharing is settled, nothing
 * is requested, shared or out of reach.
 */
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import type { PartnerPathway } from '~/data/partnerProviders';
import { chosenChannel } from '~/features/drafts/record/chosenChannel';
import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { isCallWanted, type PartnerSharing } from '~/features/drafts/record/partnerSharing';
import { getPartnerAvailabilityFor, type OfferedPartner } from '~/features/support/partners/offeredPartners';
import type { PartnerSharingAvailability } from '~/features/support/partners/partnerChoice';
import { getPartnerDisplayName } from '~/features/support/partners/partnerTimeline';
import { getRequestedPartnerSharing } from '~/features/support/partners/requestedPartnerSharing';
import { isSharingSettled } from './consentSending';

export type PartnerOnReview = {
  /** What the person asked to share and can still decide about. */
  requested: PartnerSharing | null;
  kind: PartnerPathway;
  availability: PartnerSharingAvailability;
  /** Set when a confirmation shares the report. */
  sharesWith: string | null;
  callbackNumber: string | undefined;
  /** A referral that only the partner could get, and the partner can't get it now. */
  outOfReach: string | null;
};

export function getPartnerOnReview(
  draft: ReportDraft | null,
  pathway: ReportPathway | null,
  offered: readonly OfferedPartner[],
): PartnerOnReview {
  const isOpen = draft !== null && pathway !== null && !isSharingSettled(draft, pathway);
  const requested = isOpen ? getRequestedPartnerSharing(draft, pathway) : null;
  // Any pathway but referral, and also none at all, is looked up as 'escalate'.
  const kind = pathway === 'referral' ? 'referral' : 'escalate';
  const availability = getPartnerAvailabilityFor(offered, requested?.partnerStableId, kind);
  // The number is dropped when the partner can't take callbacks now, even if the person asked for
  // one.
  const callback = requested && availability.callback ? requested.callback : undefined;
  return {
    requested,
    kind,
    availability,
    sharesWith:
      requested && availability.routing ? getPartnerSharingCopyFor(requested.partnerStableId).partnerShortName : null,
    callbackNumber: isCallWanted(requested) ? callback?.phoneNumber : undefined,
    outOfReach: isOpen && pathway === 'referral' ? getPartnerOutOfReach(draft, offered) : null,
  };
}

/**
 * Null has two meanings: the referral has another way or a reachable partner, or no name is known
 * to show. A chosen channel ends the search, as the partner is then not the only way.
 */
function getPartnerOutOfReach(draft: ReportDraft, offered: readonly OfferedPartner[]): string | null {
  const { referralSelection: selection, selectedProvider } = draft;
  const providerId = selection?.providerId ?? selectedProvider;
  if (!providerId || chosenChannel(draft)) return null;
  if (getPartnerAvailabilityFor(offered, providerId, 'referral').routing) return null;
  return getPartnerDisplayName(providerId) ?? selection?.providerName ?? null;
}
