/*
 * Runs one wish to share with 'omvera' through different pathways and drafts. An escalation keeps
 * the wish whatever provider is picked, while a referral keeps it only for the same partner.
 */
import type { PartnerSharing } from '~/features/drafts/record/partnerSharing';
import { getRequestedPartnerSharing } from './requestedPartnerSharing';

const omvera: PartnerSharing = { partnerStableId: 'omvera', requested: true };

test.each([
  ['escalate', {}, true],
  ['referral', { selectedProvider: 'omvera' }, true],
  ['referral', { selectedProvider: 'ke-coast-dorva' }, false],
  ['referral', { selectedProvider: 'ke-national-hak' }, false],
  ['referral', {}, false],
  ['save-private', { selectedProvider: 'omvera' }, false],
  [undefined, {}, false],
  ['escalate', { partnerSharing: { ...omvera, requested: false } }, false],
  ['escalate', { partnerSharing: { ...omvera, withdrawnAt: '2026-12-22' } }, false],
  ['escalate', { partnerSharing: undefined }, false],
] as const)('%s with %j shares: %p', (pathway, draft, isShared) => {
  // The row's draft is spread last, so even `partnerSharing: undefined` replaces the default and
  // stands for no wish.
  expect(getRequestedPartnerSharing({ partnerSharing: omvera, ...draft }, pathway)).toEqual(isShared ? omvera : null);
});
