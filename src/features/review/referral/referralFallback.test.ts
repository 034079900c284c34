/*
 * Checks which reason is given when no provider can be contacted, what a private save writes, and
 * which texts count as a number. Most cases are rows of input and expected result.
 */
import { buildPrivateReferralSaveUpdate, getReferralFallbackReason, isContactNumber } from './referralFallback';

/**
 * A neutral input that gives null; each case overrides just the fields it is about.
 */
const NONE = {
  provider: null,
  hasUsableChannel: false,
  partnerRoutingAvailable: false,
  partnerRoutingPending: false,
  providerIsOfferedPartner: false,
};
const listing = (contactStatus: 'verified' | 'pending' | 'expired' | 'revoked') => ({ provider: { contactStatus } });
const partner = { partnerRoutingAvailable: true, providerIsOfferedPartner: true };

// The revoked partner proves the order of the checks: the status of the listing is looked at
// before the offered partner.
test.each([
  ['nothing chosen yet', { partnerRoutingPending: true }, null],
  ['nobody can be chosen', { noProviderCanBeChosen: true }, 'routing-off'],
  ['nobody can be chosen yet', { noProviderCanBeChosen: true, partnerRoutingPending: true }, 'routing-checking'],
  ['an old listing with a number', { ...listing('expired'), hasUsableChannel: true }, 'listing-expired'],
  ['a partner that was taken off the list', { ...listing('revoked'), ...partner }, 'listing-revoked'],
  ['a partner under review', { ...listing('pending'), ...partner }, null],
  ['a number that works', { ...listing('verified'), hasUsableChannel: true }, null],
  ['no number that works now', listing('verified'), 'routing-off'],
  ['another than the partner', { ...listing('verified'), partnerRoutingAvailable: true }, 'no-contact'],
])('%s', (_, input, reason) => {
  expect(getReferralFallbackReason({ ...NONE, ...input })).toBe(reason);
});

test('a private save takes back what would be sent, and keeps a number', () => {
  const now = new Date('2026-12-22T10:00:00Z');
  const update = buildPrivateReferralSaveUpdate({ draftId: 'd1', fallbackNumber: ' 1195 ', now });
  expect(update).toMatchObject({ fallbackNumber: '1195', includeBrief: false, updatedAt: now });
  // Looks at the keys, since the values are undefined: their presence is what takes an earlier
  // choice back.
  expect(Object.keys(update)).toEqual(expect.arrayContaining(['selectedProvider', 'referralSelection']));
  expect(buildPrivateReferralSaveUpdate({ draftId: 'd1', fallbackNumber: ' ' })).not.toHaveProperty('fallbackNumber');
});

// '(((' has allowed characters but no digit, and '- 12' has two digits where three are needed.
test.each([
  ['(0) 1195', true],
  ['+254 712-345 678', true],
  ['(((', false],
  ['- 12', false],
  ['call 1195', false],
])('"%s" is a number to keep: %p', (text, isNumber) => {
  expect(isContactNumber(text)).toBe(isNumber);
});
