/*
 * Follows a referral from the directory to the saved draft: listings are filtered, a contact link
 * is built, the choice is frozen into a selection, and that selection is described again for
 * consent and for the case. The functions under test are called directly, with listings from a
 * shared helper whose defaults each test overrides where it matters. The exact sentences are part
 * of what is checked, so a change of copy can fail a test here as well as a change of logic.
 */
import { listing } from 'tests/supportListing';
import type { ReferralSelection } from '~/features/drafts/record/draftRecord';
import { filterReferralProviders, LISTING_FILTERS } from './filterReferralProviders';
import { getProviderReviewLabel } from './listingLabels';
import { buildProviderCatalogStatus, type ProviderCatalogState } from './providerCatalogStatus';
import { buildReferralContactUrl, getAvailableReferralChannels, isProviderContactActionable } from './referralContact';
import { buildProviderConsentDetails, buildReferralCaseSupportDetails } from './referralDetails';
import {
  buildReferralDraftUpdate,
  buildReferralSelectionData,
  shouldIncludeDraftBriefDetails,
} from './referralSelection';

const AT = '2026-12-22T10:00:00.000Z';
/**
 * Formatted in the locale and time zone of the machine that runs the tests, so the expected
 * sentences don't depend on where that is.
 */
const LOCAL = new Date(AT).toLocaleString();

// The helper's listing has no SMS number, so that channel is missing although the listing is
// verified.
test('only a verified listing can be contacted, each way by its own number', () => {
  expect(getAvailableReferralChannels(listing())).toEqual(['call', 'whatsapp']);
  expect(isProviderContactActionable(listing({ contactStatus: 'pending' }))).toBe(false);
  expect(isProviderContactActionable(listing({ channels: {} }))).toBe(false);
});

// Three to fifteen digits are accepted, so '12' and sixteen ones give null. WhatsApp needs at
// least seven: '1195' can be dialled but has no chat link. A local 0712 number gets the country
// code for WhatsApp alone, while the dialler takes it as written. A leading "+" survives for calls
// and SMS and is dropped for WhatsApp.
test.each([
  ['call', ' +12 3456-789 ', 'tel:+123456789'],
  ['sms', ' +12 3456-789 ', 'sms:+123456789'],
  ['whatsapp', ' +12 3456-789 ', 'https://wa.me/123456789'],
  ['whatsapp', '0712 345 678', 'https://wa.me/254712345678'],
  ['call', '0712 345 678', 'tel:0712345678'],
  ['call', '1195', 'tel:1195'],
  ['whatsapp', '1195', null],
  ['call', '12', null],
  ['sms', '1'.repeat(16), null],
  ['call', undefined, null],
] as const)('%s to %p opens %p', (channel, number, url) => {
  expect(buildReferralContactUrl(channel, number)).toBe(url);
});

/**
 * The differences between the three decide the cases below: 'line' is closed and 2 km away, and
 * 'rose' occurs only in the safety phrase of 'centre'.
 */
const ALL = [
  listing({ id: 'aid', distance: '1.5 km' }),
  listing({ id: 'line', type: 'Hotline', services: ['Calls'], isOpen: false, distance: '2 km' }),
  listing({ id: 'centre', type: 'GBV center', services: ['Care'], safetyPhrase: 'Ask for Rose' }),
];

// Active chips are combined with "and": 'hotline' and 'gbv' together find nothing, since no
// listing is both. A chip with an unknown id doesn't narrow the list, and neither does a query of
// spaces. 'near' keeps the listing at 1.5 km and drops the one at 2 km.
test.each([
  ['  LEGAL ', [], ['aid']],
  ['wakili', [], ['aid']],
  ['rose', [], ['centre']],
  ['  ', [], ['aid', 'line', 'centre']],
  ['', ['hotline', 'gbv'], []],
  ['', ['gbv'], ['centre']],
  ['', ['open', 'counselling'], ['aid']],
  ['', ['near'], ['aid']],
  ['', ['unknown'], ['aid', 'line', 'centre']],
])('a search for %p with the chips %p', (query, chips, ids) => {
  const active = chips.map((id) => ({ id, active: true }));
  // Every case also carries a chip that is switched off, which must have no effect on the result.
  const found = filterReferralProviders(ALL, query, [...active, { id: 'legal', active: false }]);
  expect(found.map(({ id }) => id)).toEqual(ids);
});

test('the choice is frozen with the number of the chosen way, and clears an earlier one', () => {
  // Has no channel, so the first update below adds one and the second shows what happens without
  // it.
  const choice = { provider: listing(), includeBrief: true, catalogSource: 'seed', catalogLastUpdated: null } as const;
  const { referralSelection } = buildReferralDraftUpdate('d1', { ...choice, channel: 'whatsapp' }, new Date(AT));
  // The number belongs to WhatsApp; for a call the same listing gives 0712 345 678.
  expect(referralSelection).toMatchObject({ selectedChannel: 'whatsapp', phone: '0733 345 678', selectedAt: AT });
  expect(referralSelection).toMatchObject({ coverage: 'Nairobi', availability: 'Open 24/7' });

  const update = buildReferralDraftUpdate('d1', choice, new Date(AT));
  // The key must be present even though its value is undefined, because that is how the update
  // carries the removal of an earlier channel.
  expect(Object.keys(update)).toContain('selectedChannel');
  expect(update).toMatchObject({
    selectedChannel: undefined,
    selectedPathway: 'referral',
    completedSteps: ['WhatHappened', 'WhereWhen', 'EvidenceDetail', 'ReferralPicker'],
  });
  // Inside the frozen selection it is the other way round: keys without a value are left out. The
  // null time of the catalog becomes undefined first and is then dropped too.
  expect(Object.keys(update.referralSelection)).not.toContain('selectedChannel');
  expect(Object.keys(update.referralSelection)).not.toContain('catalogLastUpdated');
});

// The person's choice counts only for a referral. Escalating takes the details along despite a
// false, the anonymous map leaves them out despite a true, and a referral with no choice recorded
// includes them.
test.each([
  ['anonymous-map', { includeBrief: true }, false],
  ['escalate', { includeBrief: false }, true],
  ['referral', { includeBrief: false }, false],
  ['referral', {}, true],
] as const)('%s with %j takes the details along: %p', (pathway, draft, isIncluded) => {
  expect(shouldIncludeDraftBriefDetails(pathway, draft)).toBe(isIncluded);
});

const pack = { version: '1', integrity: 'verified', freshness: 'current', trust: 'approved' } as const;
// Rows with two problems fix the priority: a pack that is both invalid and revoked is reported as
// invalid, and one that is revoked after a rollback as revoked.
test.each<[Partial<ProviderCatalogState> & { pack?: object }, string]>([
  [{ pack: { integrity: 'invalid', trust: 'revoked' } }, 'Provider pack failed integrity checks.'],
  [{ pack: { freshness: 'expired', trust: 'revoked' } }, 'Provider listings are expired.'],
  [{ pack: { trust: 'revoked', rollbackUsed: true } }, 'Provider pack was revoked.'],
  [{ pack: { rollbackUsed: true } }, `Current update failed checks. Showing the previous verified pack from ${LOCAL}.`],
  [
    { pack: { rollbackUsed: true }, lastUpdated: null },
    'Current update failed checks. Showing the previous verified provider pack.',
  ],
  [{ pack: { trust: 'pending', freshness: 'stale' } }, 'Bundled listings are stale'],
  [{ pack: { trust: 'pending' } }, 'Bundled listings await'],
  [{ providerCount: 0 }, 'Provider list is empty.'],
  [{ providerCount: 0, isOnline: false }, 'Provider list is unavailable offline.'],
  [{ isOnline: false, source: 'cache' }, `Showing saved provider listings from ${LOCAL}.`],
  [{ isOnline: false, source: 'seed' }, 'Offline - showing bundled'],
  [{ source: 'seed' }, 'Showing bundled provider listings.'],
  [{ source: 'remote', lastUpdated: null }, 'Provider catalog loaded.'],
  [{ source: 'cache', lastUpdated: 'no date' }, 'Provider catalog updated no date.'],
])('a catalog with %j', ({ pack: packChanges, ...state }, sentence) => {
  // A row without pack changes passes no pack at all, so the sentence depends on the source, the
  // count and the connection.
  const providerPack = packChanges && { ...pack, expiresAt: null, rollbackUsed: false, ...packChanges };
  // The row's own state is spread last, so its null time replaces the default one.
  const status = {
    isOnline: true,
    source: 'remote',
    lastUpdated: AT,
    providerCount: 6,
    providerPack,
    ...state,
  } as const;
  // Only as many characters as the row gives are compared, so a row may hold just the beginning of
  // a sentence.
  expect(buildProviderCatalogStatus(status).slice(0, sentence.length)).toBe(sentence);
});

test('a saved referral is told line by line', () => {
  const choice = { provider: listing(), channel: 'call', includeBrief: true, catalogSource: 'rollback' } as const;
  const selection = buildReferralSelectionData({ ...choice, catalogLastUpdated: AT }, AT);
  const shared = [
    'Scope: Legal advice, Counselling',
    'Coverage: Nairobi',
    'Availability: Open 24/7',
    'Catalog note: Checked',
  ];
  // The whole array is compared, so the order of the lines and the absence of others are checked
  // as well.
  expect(buildProviderConsentDetails(selection)).toEqual([
    'Channel: Phone call',
    'Support brief requested',
    'Phone: 0712 345 678',
    ...shared,
    'Provider pack: 1.0.0',
    `Listing expires: ${new Date('2027-02-01T00:00:00Z').toLocaleString()}`,
    `Catalog: previous verified listing from ${LOCAL}`,
  ]);
  // The case view leaves out the pack version and the expiry date, which the consent view shows.
  expect(buildReferralCaseSupportDetails(selection)).toEqual([
    'Provider: Help Centre',
    'Channel: Phone call',
    'Support brief: included by consent',
    'Listed phone: 0712 345 678',
    ...shared,
    `Catalog: previous verified listing from ${LOCAL}`,
    'Provider receipt is not confirmed from this case view.',
  ]);
});

test('what a saved referral lacks comes from the listing, if that still exists', () => {
  // The cast allows a selection with almost nothing in it. Its empty scope has to count as
  // missing, just like an absent field.
  const selection = { catalogSource: 'remote', serviceScope: [] as string[] } as ReferralSelection;
  // These two lines are the whole result: without a listing nothing can be filled in, and consent
  // says nothing about a catalog that came from the server. The case view does name that source.
  const withoutChannel = ['Contact action: unavailable until this listing is reviewed', 'No support brief requested'];
  expect(buildProviderConsentDetails(selection)).toEqual(withoutChannel);
  expect(buildProviderConsentDetails(selection, listing())).toContain('Coverage: Nairobi');
  expect(buildReferralCaseSupportDetails(selection)).toContain('Catalog: refreshed listing');
  expect(getProviderReviewLabel(listing({ metadata: { ...listing().metadata, reviewStatus: ' ' } }))).toBe(
    'Listed support provider',
  );
});

test.each(['id', 'label'] as const)('each filter of the directory has an %s of its own', (field) => {
  // Dropping empty values makes a filter without an id or label shorten the list, so the length
  // check catches a gap as well as a duplicate.
  const own = LISTING_FILTERS.map((filter) => filter[field]).filter(Boolean);
  expect([...new Set(own)]).toHaveLength(LISTING_FILTERS.length);
});
