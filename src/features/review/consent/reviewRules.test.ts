/*
 * Checks the rules that stand between choosing a next step and confirming it: which step counts,
 * whether a tick is needed, what a report still lacks, and what becomes of sharing with a partner.
 * The functions are called directly with plain values, so no screen or storage takes part. Reports
 * and partner wishes are built from small valid bases, and each case changes just the part it is
 * about.
 */
import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { getConsentValidation } from './consentValidation';
import { isPathwayConsentGiven, resolvePartnerSharingAtConfirm, resolveReviewPathway } from './reviewPathway';

/**
 * Handed in as the time of agreement, so that the stored moment can be compared exactly.
 */
const NOW = new Date('2026-12-22T10:00:00Z');
/**
 * The least a report can consist of. What a case adds is therefore the only thing that can satisfy
 * a rule.
 */
const draft = (fields: Partial<ReportDraft> = {}): ReportDraft => ({
  id: 'd1',
  createdAt: NOW,
  updatedAt: NOW,
  ...fields,
});
const referral = { providerId: 'p', providerName: 'Help Centre', contactStatus: 'pending' } as const;

test('only a private save needs no tick, and nothing is agreed to without a way', () => {
  expect(resolveReviewPathway(null, undefined)).toBe('save-private');
  // What was chosen on the screen wins over what is stored.
  expect(resolveReviewPathway('referral', 'escalate')).toBe('referral');
  expect(isPathwayConsentGiven('save-private', false)).toBe(true);
  expect(isPathwayConsentGiven('escalate', false)).toBe(false);
  expect(isPathwayConsentGiven('escalate', true)).toBe(true);
  // A tick without a next step agrees to nothing: the missing step is checked before the tick is.
  expect(isPathwayConsentGiven(null, true)).toBe(false);
});

// Each row is a step, the report's fields and the code of the first thing lacking; undefined means
// in order. The order of the checks shows in the row with the blank description: it has no
// category either, yet the location is reported.
test.each<[ReportPathway, Partial<ReportDraft>, string | undefined]>([
  ['save-private', {}, undefined],
  ['anonymous-map', { customTags: ['dark'] }, 'anonymous-map-location-required'],
  ['anonymous-map', { location: { description: ' ' } }, 'anonymous-map-location-required'],
  ['anonymous-map', { location: { type: 'general_area' } }, 'anonymous-map-category-required'],
  ['anonymous-map', { location: { type: 'general_area' }, customTags: ['dark'] }, undefined],
  ['referral', {}, 'referral-provider-required'],
  ['referral', { selectedProvider: '' }, 'referral-provider-required'],
  ['referral', { selectedProvider: 'p' }, 'referral-channel-required'],
  ['referral', { selectedProvider: 'p', selectedChannel: 'sms' }, undefined],
  ['referral', { referralSelection: referral as ReportDraft['referralSelection'] }, undefined],
  ['escalate', {}, 'escalation-details-required'],
  ['escalate', { escalationData: { contactPreference: 'alias', alias: '  ' } }, 'escalation-alias-required'],
  ['escalate', { escalationData: { contactPreference: 'none' } }, undefined],
])('%s with %j lacks %s', (pathway, fields, code) => {
  // A valid answer has to match exactly, while a failing one is held only to its code, so its
  // words may change.
  expect(getConsentValidation(pathway, { draft: draft(fields) })).toEqual(
    code ? expect.objectContaining({ valid: false, code }) : { valid: true },
  );
});

test('a report that is gone comes before everything else', () => {
  expect(getConsentValidation('escalate', { draft: null })).toEqual({
    valid: false,
    code: 'draft-required',
    message: 'KoraLune needs the local report details before review. Reopen the report editor and save the step again.',
    actionLabel: 'Open editor',
    actionRoute: 'WhatHappened',
  });
  // With no report passed at all, a provider's name is enough to get past the provider check, and
  // the channel is the next thing missing.
  expect(getConsentValidation('referral', { provider: 'Help Centre' })).toMatchObject({
    code: 'referral-channel-required',
  });
});

describe('partner sharing when the report is confirmed', () => {
  const requested = {
    partnerStableId: 'ke-coast-dorva',
    requested: true,
    callback: { requested: true, phoneNumber: '0712 345 678' },
  };
  // Overrides whole top-level fields: a case that changes the callback has to spread the rest of
  // the wish itself.
  const confirm = (change: object) =>
    resolvePartnerSharingAtConfirm({
      requested,
      reviewActive: true,
      availability: { routing: true, callback: true },
      pathway: 'referral',
      now: NOW,
      ...change,
    });

  test('is agreed to anew, with the number in its international form', () => {
    const agreedAt = NOW.toISOString();
    // Both agreements carry the one moment passed in. "0712 345 678" loses its spaces, and its
    // leading 0 gives way to +254.
    expect(confirm({})).toMatchObject({
      ok: true,
      sharing: {
        requested: true,
        followUpConsent: { agreedAt, textId: expect.stringMatching(/\.referral$/) },
        callback: { phoneNumber: '+254712345678', consent: { agreedAt } },
      },
    });
  });

  test.each([
    ['nothing was asked for', { requested: null }, { ok: true, sharing: null }],
    [
      'the partner is no longer offered',
      { reviewActive: false },
      { ok: true, sharing: { partnerStableId: 'ke-coast-dorva', requested: false } },
    ],
    [
      'the number is none',
      { requested: { ...requested, callback: { requested: true, phoneNumber: '12' } } },
      { ok: false },
    ],
  ])('when %s', (_, change, expected) => {
    // Compared exactly, so a number or an agreement left over beside requested: false would fail.
    expect(confirm(change)).toEqual(expected);
  });

  test('loses the call when that is no longer offered', () => {
    const resolution = confirm({ availability: { routing: true, callback: false } });
    expect(resolution).toMatchObject({ ok: true, sharing: { requested: true } });
    // The sharing goes on without the call; only a call that is still offered can block on its
    // number.
    expect(resolution).not.toHaveProperty('sharing.callback');
  });
});
