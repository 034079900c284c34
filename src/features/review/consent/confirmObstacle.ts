/*
 * Checks a report just before it is confirmed and returns the toast for the first thing in the
 * way, or null if it can go on. The checks build on each other: a draft, a pathway, a summary,
 * complete details, the tick, a valid answer about the partner, and finally somebody to receive a
 * referral. Their order therefore decides which message a person sees.
 */
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import { chosenChannel } from '~/features/drafts/record/chosenChannel';
import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import type { PartnerSharing } from '~/features/drafts/record/partnerSharing';
import { getPartnerDisplayName } from '~/features/support/partners/partnerTimeline';
import { CONSENT_GATE_COPY, CONFIRMATION_COPY as COPY } from '~/i18n/consentCopy';
import type { ToastRequest } from '~/ui/states/toastStack';
import { hasArrivedAs } from './consentSending';
import type { PathwayConsentSummary } from './consentSummary';
import { isPathwayConsentGiven, type PartnerSharingResolution } from './reviewPathway';

/** Why a report can't be confirmed yet; the first reason counts. */
export function getConfirmObstacle({
  draft,
  identityError,
  pathway,
  summary,
  isTicked,
  requested,
  resolution,
}: {
  draft: ReportDraft | null;
  identityError: string | null;
  pathway: ReportPathway | null;
  summary: PathwayConsentSummary | null;
  isTicked: boolean;
  requested: PartnerSharing | null;
  resolution: PartnerSharingResolution;
}): ToastRequest | null {
  // A draft that isn't open yet is a warning and not an error. identityError, if there is one,
  // replaces the usual message.
  if (!draft) {
    const { title, message } = CONSENT_GATE_COPY.toasts.draftOpening;
    return { title, message: identityError ?? message, variant: 'warning' };
  }
  const refuse = (toast: { title: string; message: string }) => ({ ...toast, variant: 'error' }) as const;
  if (!pathway) return refuse(COPY.noPathway);
  if (!summary) return refuse(COPY.loading);
  if (!summary.validation.valid) return refuse({ title: COPY.reviewNeeded, message: summary.validation.message });
  if (!isPathwayConsentGiven(pathway, isTicked)) return refuse(COPY.consentRequired);
  // requested may be null, so the copy is looked up with undefined then; the short name also
  // serves as the fallback in the last refusal.
  const { review, partnerShortName } = getPartnerSharingCopyFor(requested?.partnerStableId);
  if (!resolution.ok) return refuse({ title: review.consentRequiredTitle, message: review.callbackInvalidBody });

  const { referralSelection, selectedProvider } = draft;
  // Only a referral can fail here. One of three things is enough for it: a chosen channel, a
  // partner that is asked to take it, or an earlier arrival as a referral.
  if (pathway !== 'referral' || chosenChannel(draft) || resolution.sharing?.requested || hasArrivedAs(draft, pathway))
    return null;
  return refuse(
    COPY.sharingNeeded(getPartnerDisplayName(referralSelection?.providerId ?? selectedProvider) ?? partnerShortName),
  );
}
