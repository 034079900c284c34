// If no provider can be chosen, people still get a number to call and can save their choice.
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { REPORT_STEPS_BEFORE_CONSENT } from '~/features/drafts/record/wizardSteps';
import type { SupportProvider } from '~/features/support/directory/supportProvider';

export type ReferralFallbackReason =
  'routing-checking' | 'routing-off' | 'listing-expired' | 'listing-revoked' | 'no-contact';

export type ReferralFallbackInput = {
  provider: Pick<SupportProvider, 'contactStatus'> | null;
  hasUsableChannel: boolean;
  partnerRoutingAvailable: boolean;
  /** It isn't known yet whether reports can be sent to partners. */
  partnerRoutingPending: boolean;
  providerIsOfferedPartner: boolean;
  noProviderCanBeChosen?: boolean;
};

export function getReferralFallbackReason({
  provider,
  hasUsableChannel,
  partnerRoutingAvailable,
  partnerRoutingPending,
  providerIsOfferedPartner,
  noProviderCanBeChosen = false,
}: ReferralFallbackInput): ReferralFallbackReason | null {
  const unrouted = partnerRoutingPending ? 'routing-checking' : 'routing-off';
  if (!provider) return noProviderCanBeChosen ? unrouted : null;
  if (provider.contactStatus === 'expired') return 'listing-expired';
  if (provider.contactStatus === 'revoked') return 'listing-revoked';
  if (hasUsableChannel) return null;
  if (partnerRoutingAvailable) return providerIsOfferedPartner ? null : 'no-contact';
  return unrouted;
}

export type PrivateReferralSaveInput = {
  draftId: string;
  providerId?: string;
  fallbackNumber?: string;
  now?: Date;
};

/** Saves the choice on the phone and cancels what would have been sent. A number that was noted earlier stays. */
export function buildPrivateReferralSaveUpdate({
  draftId,
  providerId,
  fallbackNumber = '',
  now = new Date(),
}: PrivateReferralSaveInput) {
  return {
    id: draftId,
    selectedPathway: 'referral',
    selectedProvider: providerId,
    selectedChannel: undefined,
    referralSelection: undefined,
    partnerSharing: undefined,
    includeBrief: false,
    ...(fallbackNumber.trim() && { fallbackNumber: fallbackNumber.trim() }),
    completedSteps: [...REPORT_STEPS_BEFORE_CONSENT],
    currentStep: 'ReferralPicker',
    updatedAt: now,
  } satisfies Partial<ReportDraft>;
}

/** Characters around three or more digits. */
export function isContactNumber(text: string): boolean {
  return /^\+?[\d\-\s()]+$/.test(text.trim()) && (text.match(/\d/g)?.length ?? 0) >= 3;
}
