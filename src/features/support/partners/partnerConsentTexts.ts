// The text that a person agrees to before a report is sent to a partner organisation. It is shown on the opt-in card
// and again before sending.

import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import type { PartnerPathway } from '~/data/partnerProviders';
import { formatCopy } from '~/i18n/formatCopy';
import { formatKenyanMobileForDisplay, normalizeKenyanMobile } from '~/i18n/kenyanMobile';

const DEFAULT_REDACTION_LABEL = 'Light';

export function buildPartnerConsentParagraphs({
  pathway,
  redactionLabel = DEFAULT_REDACTION_LABEL,
  partnerStableId,
}: {
  pathway: PartnerPathway;
  redactionLabel?: string;
  partnerStableId?: string | null;
}): string[] {
  const { consent } = getPartnerSharingCopyFor(partnerStableId);
  const sees = pathway === 'escalate' ? consent.escalationSees : consent.referralSees;
  return [formatCopy(sees, { redactionLevel: redactionLabel }), consent.notShared, consent.withdraw, consent.reference];
}

/** `callback` only for a number that can be called. */
export function getPartnerAgreementSentences(
  callbackNumber?: string | null,
  partnerStableId?: string | null,
): { followUp: string; callback: string | null } {
  const { review } = getPartnerSharingCopyFor(partnerStableId);
  const number = normalizeKenyanMobile(callbackNumber);
  return {
    followUp: review.consentCheckbox,
    callback: number && formatCopy(review.callbackCheckbox, { phone: formatKenyanMobileForDisplay(number) }),
  };
}

export function buildPartnerCallbackParagraphs(partnerStableId?: string | null): string[] {
  const { callback } = getPartnerSharingCopyFor(partnerStableId);
  return [callback.body, callback.safetyTip];
}
