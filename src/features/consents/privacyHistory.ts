// Describes the consent history in words.
import { getPartnerCopy, getPartnerSharingCopyFor } from '~/data/partnerConsents';
import { PARTNER_SHARING_COPY, type PartnerCopy } from '~/i18n/partnerCopy';
import { type ConsentRecord, isConsentRecord, type LedgerEntry } from './consentLedger';

const { partner_follow_up, partner_callback, granted, withdrawn, withdrawalPending } = PARTNER_SHARING_COPY.privacy;

const PURPOSE_LABELS: Readonly<Record<string, string>> = {
  pathway_submission: 'Report pathway choice',
  anonymous_aggregate: 'Anonymous safety-map signals',
  analytics: 'Analytics',
  research: 'Research',
  model_training: 'AI model training',
  partner_follow_up,
  partner_callback,
  online_assistant: 'Online assistant replies',
};
/**
 * Captures the name between the two dots: 'partner-callback.some-name.v2' gives 'some-name'.
 * Capitals, a doubled hyphen or a missing number make the whole version fail to match.
 */
const PARTNER_VERSION = /^partner-(?:follow-up|callback)\.([a-z0-9]+(?:-[a-z0-9]+)*)\.v[0-9]+$/;
const SHOWN_ENTRIES = 10;

/** The wording's version tells which partner a consent is about. */
export const getPartnerOfConsent = ({ version }: Pick<ConsentRecord, 'version'>): PartnerCopy =>
  getPartnerSharingCopyFor(PARTNER_VERSION.exec(version)?.[1]);

export function getConsentPurposeLabel(purpose: string, version?: string | null): string {
  if (isPartnerPurpose(purpose)) {
    // A missing version becomes an empty text, which the pattern refuses, so the lookup gets
    // undefined. Without a partner's copy the general label below is used.
    const copy = getPartnerCopy(PARTNER_VERSION.exec(version ?? '')?.[1]);
    if (copy) return copy.privacy[purpose];
  }
  // Asking for own keys keeps a purpose such as 'constructor' from finding what each object
  // inherits. An unknown purpose reads 'Consent'.
  return Object.hasOwn(PURPOSE_LABELS, purpose) ? (PURPOSE_LABELS[purpose] ?? 'Consent') : 'Consent';
}

export function getConsentStatusLabel({ status, remoteWithdrawalStatus }: ConsentRecord): string {
  if (status === 'granted') return granted;
  // Whatever status is not 'granted' reads as a withdrawal here.
  return remoteWithdrawalStatus === 'pending' ? withdrawalPending : withdrawn;
}

export function describeConsentEntry(record: ConsentRecord, formatDate: (date: Date) => string): string {
  const label = getConsentPurposeLabel(record.purpose, record.version);
  return `${label}: ${getConsentStatusLabel(record)} · ${formatDate(new Date(record.grantedAt))}`;
}

/**
 * The first entries, and beyond them every consent for a partner and every withdrawal that the server has not heard of: both
 * may still need the person.
 */
export function selectPrivacyHistoryForDisplay(entries: readonly LedgerEntry[], limit = SHOWN_ENTRIES): LedgerEntry[] {
  // Counts just the entries that the limit applies to. With a limit of 10, twelve analytics
  // entries without a pending withdrawal and three partner consents give 13 entries, still in
  // their given order.
  let others = 0;
  return entries.filter((entry) => {
    const mayNeedThePerson =
      isConsentRecord(entry) && (isPartnerPurpose(entry.purpose) || entry.remoteWithdrawalStatus === 'pending');
    if (mayNeedThePerson) return true;
    others += 1;
    return others <= limit;
  });
}

/**
 * As a type guard it also lets getConsentPurposeLabel index the partner's privacy copy by purpose.
 */
export function isPartnerPurpose(purpose: string): purpose is 'partner_follow_up' | 'partner_callback' {
  return purpose === 'partner_follow_up' || purpose === 'partner_callback';
}
