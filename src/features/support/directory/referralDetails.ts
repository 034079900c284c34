// Describes a saved referral line by line, before consent and later with its case.

import type { ReferralSelection } from '~/features/drafts/record/draftRecord';
import { CHANNEL_LABELS, REFERRAL_DETAILS_COPY as COPY } from '~/i18n/referralCopy';
import { formatCatalogTimestamp } from './formatCatalogTimestamp';
import { getProviderAvailabilityLabel, getProviderCoverageLabel } from './listingLabels';
import type { SupportProvider } from './supportProvider';

/** Missing details are taken from the listing if the directory still has it. */
export function buildProviderConsentDetails(selection: ReferralSelection, listing?: SupportProvider | null): string[] {
  // An empty string counts as missing too, which is why this is "||" and not "??".
  const phone = selection.phone || listing?.phone;
  // An empty array is truthy, so its length has to be tested before the listing's services can
  // take over.
  const scope = selection.serviceScope?.length ? selection.serviceScope : listing?.services;
  return [
    channelLine(selection),
    selection.includeBrief ? COPY.brief : COPY.noBrief,
    ...line(COPY.phone, phone),
    ...line(COPY.scope, scope?.join(', ')),
    ...line(COPY.coverage, selection.coverage || (listing && getProviderCoverageLabel(listing))),
    ...line(COPY.availability, selection.availability || (listing && getProviderAvailabilityLabel(listing))),
    ...line(COPY.note, selection.reviewStatus || listing?.metadata.reviewStatus),
    ...line(COPY.pack, selection.catalogPackVersion),
    ...line(COPY.expires, selection.listingExpiresAt && formatCatalogTimestamp(selection.listingExpiresAt)),
    ...(selection.catalogSource === 'remote' ? [] : catalogLine(selection)),
  ];
}

/**
 * Takes no listing, so later changes in the directory can't alter what a case says was chosen.
 * Unlike the consent view, it names the catalog for a refreshed listing too.
 */
export function buildReferralCaseSupportDetails(selection: ReferralSelection): string[] {
  return [
    COPY.provider(selection.providerName),
    channelLine(selection),
    selection.includeBrief ? COPY.briefByConsent : COPY.noBriefByPreference,
    ...line(COPY.listedPhone, selection.phone),
    ...line(COPY.scope, selection.serviceScope?.join(', ')),
    ...line(COPY.coverage, selection.coverage),
    ...line(COPY.availability, selection.availability),
    ...line(COPY.note, selection.reviewStatus),
    ...catalogLine(selection),
    COPY.noReceipt,
  ];
}

/**
 * Gives an array of one line or none, so that spreading it leaves no gap for a missing value. An
 * empty string gives no line either.
 */
const line = (format: (value: string) => string, value: string | null | undefined) => (value ? [format(value)] : []);

function channelLine({ selectedChannel }: ReferralSelection): string {
  return selectedChannel ? COPY.channel(CHANNEL_LABELS[selectedChannel]) : COPY.noChannel;
}

function catalogLine({ catalogSource, catalogLastUpdated }: ReferralSelection): string[] {
  // A saved source without an entry of its own in the table gives no line. Inherited names such as
  // 'toString' don't pass this test, as they would with "in".
  if (!Object.hasOwn(COPY.listingKinds, catalogSource)) return [];
  const isBundled = catalogSource === 'seed';
  // For the built-in listings the time is withheld even if one was saved, and the line is written
  // without it.
  const time = catalogLastUpdated && !isBundled ? formatCatalogTimestamp(catalogLastUpdated) : undefined;
  return [COPY.listingFrom(COPY.listingKinds[catalogSource], time)];
}
