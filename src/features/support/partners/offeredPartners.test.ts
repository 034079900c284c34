/*
 * Checks which partners are offered when feature flags and the server's list are combined, and
 * what is then read from that result. The constants are a matching baseline, and the cases spread
 * them and change a field or two. Their version strings must equal those in the consent data, so a
 * new wording there has to be followed here.
 */
import {
  getDefaultEscalationPartner,
  getOfferedPartners,
  getPartnerAvailabilityFor,
  getPartnerSharingAvailability,
  shouldOfferPartnerSharingForProvider,
} from './offeredPartners';

const FLAGS = {
  features: { partnerRouting: true, partnerCallback: true },
  partnerConsentVersions: {
    partner_follow_up: 'partner-follow-up.ke-coast-dorva.v3',
    partner_callback: 'partner-callback.ke-coast-dorva.v1',
  },
};
/**
 * Lists the referral pathway alone and no call-back version, which tells it apart from the DORVA
 * entry built from the flags: that one has both pathways.
 */
const dorva = {
  stableId: 'ke-coast-dorva',
  followUpVersion: 'partner-follow-up.ke-coast-dorva.v3',
  pathways: ['referral'],
};
const omvera = {
  stableId: 'omvera',
  displayName: 'Omvera of Kenya',
  followUpVersion: 'partner-follow-up.omvera.v1',
  callbackVersion: 'partner-callback.omvera.v1',
  pathways: ['referral'],
};
/**
 * Puts each partner into one string. An array inside a template is joined by commas without
 * spaces, hence "referral,escalate".
 */
const offered = (partnerProviders: unknown, flags = {}) =>
  getOfferedPartners({ ...flags, partnerProviders }).map(
    ({ name, callback, pathways }) => `${name}: ${pathways}${callback ? ', call-back' : ''}`,
  );

// The row with the older wording leaves callback out of its expectation, which toMatchObject
// permits.
test.each([
  ['nothing', {}, { routing: false, callback: false }],
  ['an older wording', { ...FLAGS, partnerConsentVersions: { partner_follow_up: 'v2' } }, { routing: false }],
  [
    'no wording for calls',
    { ...FLAGS, partnerConsentVersions: { partner_follow_up: dorva.followUpVersion } },
    { routing: true, callback: false },
  ],
  ['everything', FLAGS, { routing: true, callback: true }],
])('the flags with %s', (_, flags, expected) => {
  expect(getPartnerSharingAvailability(flags)).toMatchObject(expected);
});

// In the last row DORVA is listed without pathways. It still counts as listed, so the flags add no
// second entry, and the empty one is dropped.
test.each([
  ['nobody by default', undefined, {}, []],
  ['DORVA by the flags', undefined, FLAGS, ['DORVA: referral,escalate, call-back']],
  ['OMVERA only when listed', [omvera], {}, ['OMVERA: referral, call-back']],
  ['nobody whose wording is another', [{ ...omvera, followUpVersion: 'partner-follow-up.omvera.v2' }], {}, []],
  ['no stranger', [{ ...omvera, stableId: 'stranger' }], {}, []],
  ['DORVA first', [omvera, dorva], {}, ['DORVA: referral', 'OMVERA: referral, call-back']],
  ['no DORVA that was withdrawn', [{ ...dorva, pathways: [] }], FLAGS, []],
])('offers %s', (_, listed, flags, expected) => {
  expect(offered(listed, flags)).toEqual(expected);
});

test('one partner is asked after by id and way', () => {
  // The flags add DORVA to the list, but OMVERA keeps its referral pathway, so asking for it with
  // escalate finds nothing.
  const partners = getOfferedPartners({ ...FLAGS, partnerProviders: [omvera] });
  expect(getPartnerAvailabilityFor(partners, 'omvera')).toEqual({ routing: true, callback: true });
  expect(getPartnerAvailabilityFor(partners, 'omvera', 'escalate')).toEqual({ routing: false, callback: false });
  expect(shouldOfferPartnerSharingForProvider({ id: 'omvera' }, partners)).toBe(true);
  expect(shouldOfferPartnerSharingForProvider(null, partners)).toBe(false);
});

test('who stands chosen for an escalation', () => {
  // DORVA comes from the flags and stands first, so slice(1) leaves OMVERA alone.
  const both = getOfferedPartners({ ...FLAGS, partnerProviders: [{ ...omvera, pathways: ['escalate'] }] });
  expect(getDefaultEscalationPartner(both, 'omvera')).toBe('omvera');
  expect(getDefaultEscalationPartner(both, 'stranger')).toBe('ke-coast-dorva');
  expect(getDefaultEscalationPartner(both.slice(1))).toBe('omvera');
  expect(getDefaultEscalationPartner(getOfferedPartners({ partnerProviders: [omvera] }))).toBeNull();
});
