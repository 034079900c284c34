// Which way the review shows, whether it must be agreed to, and what becomes of partner sharing when it is.
import type { ReportPathway } from '../../drafts/draftRecord';
import type { PartnerSharing } from '../../drafts/partnerSharing';
import {
  buildPartnerSharingChoice,
  getPartnerSharingFormState,
  type PartnerSharingAvailability,
  withPartnerConsentAgreement,
} from '../../support/partnerChoice';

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

/** Every confirmation is an agreement of its own, and what is no longer offered is switched off. */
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
