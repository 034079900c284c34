// Texts about a provider, the directory and a saved choice. None may sound as if the provider had received anything.

export const CHANNEL_LABELS = { call: 'Phone call', whatsapp: 'WhatsApp message', sms: 'SMS message' } as const;

/**
 * Only the `verified` text does not say that contact actions are unavailable. Code that offers a
 * call or message has to agree with the status text shown beside it.
 */
export const LISTING_COPY = {
  unreviewed: 'Listed support provider',
  reviewStatus: {
    verified: 'Partner-validated, current contact listing',
    expired: 'Listing expired; contact actions are unavailable',
    pending: 'Contact and eligibility review pending; contact actions are unavailable',
    revoked: 'Listing revoked; contact actions are unavailable',
  },
  notes: 'A listing does not mean the provider received a referral, accepted a case, or confirmed attendance.',
} as const;

/** The line above the directory. */
export const PROVIDER_CATALOG_COPY = {
  invalid: 'Provider pack failed integrity checks. No catalog contact action is available.',
  expired: 'Provider listings are expired. Details may be viewed, but contact actions are unavailable.',
  revoked: 'Provider pack was revoked. Contact actions are unavailable.',
  // With '14:05' the end reads "pack from 14:05"; without a time it reads "provider pack", so the
  // sentence stays whole.
  rollback: (time?: string) =>
    `Current update failed checks. Showing the previous verified ${time ? `pack from ${time}` : 'provider pack'}.`,
  pendingStale: 'Bundled listings are stale and still awaiting accountable review. Contact actions are unavailable.',
  pending: 'Bundled listings await accountable provider review. Contact actions are unavailable.',
  empty: 'Provider list is empty. Try updating the catalog or save a fallback contact.',
  emptyOffline: 'Provider list is unavailable offline. Saved contacts may still appear.',
  // The optional part brings its own leading space, so nothing is left before the full stop when
  // no time is known.
  savedOffline: (time?: string) => `Showing saved provider listings${time ? ` from ${time}` : ''}.`,
  bundledOffline: 'Offline - showing bundled provider listings. Confirm details before sharing.',
  bundled: 'Showing bundled provider listings. Update the catalog when online.',
  // Without a time the text says only "loaded" and claims no update.
  updated: (time?: string) => (time ? `Provider catalog updated ${time}.` : 'Provider catalog loaded.'),
} as const;

/**
 * The functions put a fixed label before the value and check nothing: an empty string leaves the
 * bare label, so a line without a value has to be left out by the caller.
 */
export const REFERRAL_DETAILS_COPY = {
  provider: (name: string) => `Provider: ${name}`,
  channel: (label: string) => `Channel: ${label}`,
  noChannel: 'Contact action: unavailable until this listing is reviewed',
  brief: 'Support brief requested',
  noBrief: 'No support brief requested',
  briefByConsent: 'Support brief: included by consent',
  noBriefByPreference: 'Support brief: not included by preference',
  phone: (number: string) => `Phone: ${number}`,
  listedPhone: (number: string) => `Listed phone: ${number}`,
  scope: (services: string) => `Scope: ${services}`,
  coverage: (area: string) => `Coverage: ${area}`,
  availability: (hours: string) => `Availability: ${hours}`,
  note: (reviewStatus: string) => `Catalog note: ${reviewStatus}`,
  pack: (version: string) => `Provider pack: ${version}`,
  expires: (time: string) => `Listing expires: ${time}`,
  // `kind` is the word from `listingKinds`, not its key: 'saved' and 'Monday' give "Catalog: saved
  // listing from Monday". The type is plain string, so a key such as 'cache' would compile and be
  // shown.
  listingFrom: (kind: string, time?: string) => `Catalog: ${kind} listing${time ? ` from ${time}` : ''}`,
  listingKinds: { cache: 'saved', rollback: 'previous verified', seed: 'bundled', remote: 'refreshed' },
  noReceipt: 'Provider receipt is not confirmed from this case view.',
} as const;
