/*
 * Turns an assessed provider pack into the listings that the app shows. Whether a record may be
 * acted on is decided first; that decision governs its contacts, and these in turn its channels,
 * phone number and contact status. A record that may not be acted on is still listed, but without
 * a way to reach it. One `now` is passed through all steps, so the checks on a record can't
 * disagree about the time.
 */
import { isProviderRecordActionable, type ProviderPackAssessment } from '~/data/providerPack/assessProviderPack';
import type { PackProviderRecord } from '~/data/providerPack/providerPackSchemas';
import type { ReferralChannel } from '~/features/drafts/record/draftRecord';
import { LISTING_COPY } from '~/i18n/referralCopy';
import { KINDS_OF_HELP } from './kindsOfHelp';
import { NO_DISTANCE } from './listingLabels';
import { buildReferralContactUrl } from './referralContact';
import type { SupportProvider } from './supportProvider';

/** The listings as the app shows them. A number that nobody verified is not among them. */
export function mapProviderPackToProviders(assessment: ProviderPackAssessment, now = new Date()): SupportProvider[] {
  // Suspended and expired records stay in the list, where their contact status tells what is
  // wrong.
  const listed = assessment.pack.providers.filter(({ status }) => status !== 'removed');
  return listed.map((record) => toProvider(record, assessment, now));
}

function toProvider(record: PackProviderRecord, assessment: ProviderPackAssessment, now: Date): SupportProvider {
  const isActionable = isProviderRecordActionable(record, assessment, now);
  // Emptying the list here is what keeps numbers out of `channels` and `phone` below.
  const contacts = isActionable ? record.contacts.filter(isVerified) : [];
  const contactStatus = contactStatusOf(record, assessment, contacts.length > 0, now);
  const channels = Object.fromEntries(
    (['call', 'whatsapp', 'sms'] satisfies ReferralChannel[]).flatMap((channel) => {
      // The first contact that a link can be built from wins, so an unusable number does not hide
      // a later good one. A channel without such a contact gets no key at all.
      const own = contacts.find(
        (contact) => contact.channel === channel && buildReferralContactUrl(channel, contact.value),
      );
      return own ? [[channel, own.value]] : [];
    }),
  ) as SupportProvider['channels'];
  // `isOpen` is true just for hours that say "24/7" or "24 / 7"; other hours are not worked out.
  // `declaredChannels` names what the pack lists, even where the contact itself was held back.
  return {
    id: record.stableId,
    name: record.name,
    type: KINDS_OF_HELP[record.serviceCategory].label,
    distance: NO_DISTANCE,
    hours: record.hours.summary,
    isOpen: isActionable && /24\s*\/\s*7/.test(record.hours.summary),
    languages: record.languages.map((code) => code.toUpperCase()),
    services: record.services,
    channels,
    ...(channels.call && { phone: channels.call }),
    address: record.coverage.summary,
    contactStatus,
    packVersion: assessment.pack.version,
    expiresAt: record.expiresAt,
    eligibility: record.eligibility.summary,
    metadata: {
      reviewStatus: LISTING_COPY.reviewStatus[contactStatus],
      notes: LISTING_COPY.notes,
      sources: record.sources.map(({ title, url }) => ({ title, ...(isPlaceholder(url) ? {} : { url }) })),
      recordStatus: record.status,
      declaredChannels: record.contacts.map(({ channel }) => channel),
    },
  };
}

/**
 * The status alone is not enough: it must also be recorded who checked the contact and when.
 */
const isVerified = ({ verification }: PackProviderRecord['contacts'][number]) =>
  verification.status === 'verified' && verification.reviewerId !== null && verification.reviewedAt !== null;

/** The page is not known yet. */
const isPlaceholder = (url: string) => new URL(url).hostname.endsWith('.invalid');

function contactStatusOf(
  { status, expiresAt }: PackProviderRecord,
  { trust, freshness }: ProviderPackAssessment,
  hasContact: boolean,
  now: Date,
): SupportProvider['contactStatus'] {
  // The order matters: a suspended record that is also past its date is reported as revoked, the
  // graver of the two.
  if (trust === 'revoked' || status === 'suspended') return 'revoked';
  // The moment of expiry already counts as expired. A pack that has expired as a whole makes all
  // its records expired, whatever their own dates.
  if (Date.parse(expiresAt) <= now.getTime() || status === 'expired' || freshness === 'expired') return 'expired';
  // A record that is in date but has no verified contact to offer is pending.
  return hasContact ? 'verified' : 'pending';
}
