// The partner organisations that reports can be shared with, and the consent wordings that this build carries for them.
import { getPartnerProviderCopy, type PartnerCopy } from '../i18n/partnerCopy';

export type PartnerConsentEntry = {
  followUpVersion: string;
  /** `null`: the partner calls nobody back. */
  callbackVersion: string | null;
  /** Names the partner's texts. */
  copyKey: string;
};

/** The partner that reports are shared with unless another one is named. */
export const DORVA_PARTNER_STABLE_ID = 'ke-coast-dorva';

export const PARTNER_CONSENT_REGISTRY: Readonly<Record<string, PartnerConsentEntry>> = {
  [DORVA_PARTNER_STABLE_ID]: {
    followUpVersion: 'partner-follow-up.ke-coast-dorva.v3',
    callbackVersion: 'partner-callback.ke-coast-dorva.v1',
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
