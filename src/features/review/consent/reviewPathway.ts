// Decides which next step the review shows, whether the person has to agree to it, and what happens to sharing with a
// partner.
import type { ReportPathway } from '~/features/drafts/record/draftRecord';
import type { PartnerSharing } from '~/features/drafts/record/partnerSharing';
import {
  buildPartnerSharingChoice,
  getPartnerSharingFormState,
  type PartnerSharingAvailability,
  withPartnerConsentAgreement,
} from '~/features/support/partners/partnerChoice';

type MaybePathway = ReportPathway | null | undefined;

export const DEFAULT_REVIEW_PATHWAY: ReportPathway = 'save-private';

export function resolveReviewPathway(chosen: MaybePathway, stored: MaybePathway): ReportPathway {
  return chosen ?? stored ?? DEFAULT_REVIEW_PATHWAY;
}

export function needsPathwayConsentTick(pathway: MaybePathway): boolean {
  return Boolean(pathway) && pathway !== 'save-private';
}

export function isPathwayConsentGiven(pathway: MaybePathway, isTicked: boolean): boolean {
  return Boolean(pathway) && (isTicked || !needsPathwayConsentTick(pathway));
}

export type PartnerSharingResolution = { ok: true; sharing: PartnerSharing | null } | { ok: false };

/** Each confirmation is a new agreement. Options that are no longer offered are switched off. */
export function resolvePartnerSharingAtConfirm({
  requested,
  reviewActive,
  availability,
  pathway,
  now,
}: {
  requested: PartnerSharing | null;
  reviewActive: boolean;
  availability: PartnerSharingAvailability;
  pathway: ReportPathway;
  now?: Date;
}): PartnerSharingResolution {
  if (!requested) return { ok: true, sharing: null };
  const { partnerStableId } = requested;
  if (!reviewActive) return { ok: true, sharing: { partnerStableId, requested: false } };
  const form = getPartnerSharingFormState(requested);
  const choice = buildPartnerSharingChoice(requested, form, availability, partnerStableId);
  if (!choice.ok) return { ok: false };
  const kind = pathway === 'referral' ? 'referral' : 'escalate';
  return { ok: true, sharing: withPartnerConsentAgreement(choice.sharing, kind, now) };
}
