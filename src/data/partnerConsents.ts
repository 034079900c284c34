// The partner organisations that reports can be shared with, and the consent wordings that this build carries for them.
import {
  getPartnerProviderCopy,
  NEUTRAL_PARTNER_COPY,
  PARTNER_SHARING_COPY,
  type PartnerCopy,
} from '~/i18n/partnerCopy';
import type { PartnerPathway } from './partnerProviders';

export type PartnerConsentEntry = {
  followUpVersion: string;
  /** `null` when the partner doesn't call people back. */
  callbackVersion: string | null;
  /** Names the partner's texts. */
  copyKey: string;
};

/** The partner that reports are shared with unless another one is named. */
export const DORVA_PARTNER_STABLE_ID = 'ke-coast-dorva';
export const PARTNER_FOLLOW_UP_CONSENT_VERSION = 'partner-follow-up.ke-coast-dorva.v3';
export const PARTNER_CALLBACK_CONSENT_VERSION = 'partner-callback.ke-coast-dorva.v1';

/** A changed wording gets a new version: an agreement holds only for the very words that were read. */
export const PARTNER_CONSENT_REGISTRY: Readonly<Record<string, PartnerConsentEntry>> = {
  [DORVA_PARTNER_STABLE_ID]: {
    followUpVersion: PARTNER_FOLLOW_UP_CONSENT_VERSION,
    callbackVersion: PARTNER_CALLBACK_CONSENT_VERSION,
    copyKey: DORVA_PARTNER_STABLE_ID,
  },
  omvera: {
    followUpVersion: 'partner-follow-up.omvera.v1',
    callbackVersion: 'partner-callback.omvera.v1',
    copyKey: 'omvera',
  },
};

/** `null` also for a partner without texts: nobody can agree to what isn't written. */
export function getPartnerConsentEntry(partnerId: unknown): PartnerConsentEntry | null {
  if (typeof partnerId !== 'string' || !Object.hasOwn(PARTNER_CONSENT_REGISTRY, partnerId)) return null;
  const entry = PARTNER_CONSENT_REGISTRY[partnerId];
  return entry && getPartnerProviderCopy(entry.copyKey) ? entry : null;
}

export function getPartnerCopy(partnerId: unknown): PartnerCopy | null {
  return getPartnerProviderCopy(getPartnerConsentEntry(partnerId)?.copyKey);
}

/** Where every text about a partner comes from. */
export function getPartnerSharingCopyFor(partnerId?: unknown): PartnerCopy {
  if (partnerId === null || partnerId === undefined) return PARTNER_SHARING_COPY;
  return getPartnerCopy(partnerId) ?? NEUTRAL_PARTNER_COPY;
}

/** These name the exact wording that was agreed to, which differs between the two ways a report can take. */
export function getPartnerFollowUpTextIds(partnerId: unknown): Record<PartnerPathway, string> | null {
  const entry = getPartnerConsentEntry(partnerId);
  return entry && { escalate: `${entry.followUpVersion}.escalation`, referral: `${entry.followUpVersion}.referral` };
}

export function getPartnerCallbackTextId(partnerId: unknown): string | null {
  const version = getPartnerConsentEntry(partnerId)?.callbackVersion;
  return version ? `${version}.callback` : null;
}
