/*
 * Follows a sharing record from the form through the agreement to a refusal or a withdrawal. The
 * helper choose turns a form into an unstamped record, and agreed stamps that record for one
 * pathway. Most cases then change something about the record or the form and check which
 * agreements survive. The expected versions and text ids are written out in full, so they have to
 * change along with the wording.
 */
import { getPartnerSharingCopyFor } from '~/data/partnerConsents';
import type { PartnerPathway } from '~/data/partnerProviders';
import {
  getPartnerConsentRecordIds,
  markPartnerSharingWithdrawn,
  type PartnerSharing,
} from '~/features/drafts/record/partnerSharing';
import {
  buildPartnerSharingChoice,
  getPartnerSharingFormState,
  hasPartnerConsentAgreement,
  type PartnerSharingFormState,
  requirePartnerReconfirmation,
  withPartnerConsentAgreement,
} from './partnerChoice';

/**
 * The two times lie a day apart, so a first stamp can be told from a later one.
 */
const AT = new Date('2026-12-22T10:00:00Z');
const LATER = new Date('2026-12-23T10:00:00Z');
const ALL = { routing: true, callback: true };
/**
 * The number is typed with spaces, while the record is expected to hold +254712345678, so the
 * cases cover normalising as well.
 */
const ON: PartnerSharingFormState = { requested: true, callbackRequested: true, phoneInput: '0712 345 678' };

/**
 * Throws when the form is refused, so that the cases can work with the record directly. The case
 * about a refused number calls buildPartnerSharingChoice itself.
 */
function choose(form = ON, previous?: PartnerSharing, available = ALL, partner?: string): PartnerSharing {
  const choice = buildPartnerSharingChoice(previous, form, available, partner);
  if (!choice.ok) throw new Error(choice.error);
  return choice.sharing;
}
const agreed = (pathway: PartnerPathway = 'escalate') => withPartnerConsentAgreement(choose(), pathway, AT);

test('an agreement names the exact words, and holds for one way only', () => {
  expect(agreed()).toEqual({
    partnerStableId: 'ke-coast-dorva',
    requested: true,
    followUpConsent: {
      version: 'partner-follow-up.ke-coast-dorva.v3',
      textId: 'partner-follow-up.ke-coast-dorva.v3.escalation',
      agreedAt: '2026-12-22T10:00:00.000Z',
    },
    callback: {
      requested: true,
      phoneNumber: '+254712345678',
      consent: {
        version: 'partner-callback.ke-coast-dorva.v1',
        textId: 'partner-callback.ke-coast-dorva.v1.callback',
        agreedAt: '2026-12-22T10:00:00.000Z',
      },
    },
  });
  expect(hasPartnerConsentAgreement(agreed(), 'escalate')).toBe(true);
  // The version is the same for both pathways; it is the text id ending in "escalation" that does
  // not fit a referral.
  expect(hasPartnerConsentAgreement(agreed(), 'referral')).toBe(false);
  expect(hasPartnerConsentAgreement(agreed('referral'), 'referral')).toBe(true);
});

// Each change is applied to a fresh record that is fully agreed for escalation, so the change
// alone explains the refusal. The last row shows that a wanted call without its own consent spoils
// the whole agreement, even though the follow-up consent is valid.
test.each<[string, (sharing: PartnerSharing) => PartnerSharing | null]>([
  ['nothing was stored', () => null],
  ['it was only chosen', () => choose()],
  ['sharing was switched off', (sharing) => ({ ...sharing, requested: false })],
  ['it was taken back', (sharing) => markPartnerSharingWithdrawn(sharing, 'follow_up')],
  ['only the call was taken back', (sharing) => markPartnerSharingWithdrawn(sharing, 'callback')],
  ['the server refused it', (sharing) => requirePartnerReconfirmation(sharing, 'partner_consent_missing')],
  ['the phone does not know the partner', (sharing) => ({ ...sharing, partnerStableId: 'stranger' })],
  [
    'an older wording was read',
    (sharing) => ({
      ...sharing,
      followUpConsent: { agreedAt: '', version: 'partner-follow-up.ke-coast-dorva.v2', textId: '' },
    }),
  ],
  [
    'the call was never agreed to',
    (sharing) => ({ ...sharing, callback: { requested: true, phoneNumber: '0712345678' } }),
  ],
])('there is no agreement when %s', (_, change) => {
  expect(hasPartnerConsentAgreement(change(agreed()), 'escalate')).toBe(false);
});

test('a partner without wording gets no agreement', () => {
  // Not even the requested call-back is kept: without a consent entry the function returns just
  // the partner and the wish to share.
  expect(withPartnerConsentAgreement({ ...choose(), partnerStableId: 'stranger' }, 'referral')).toEqual({
    partnerStableId: 'stranger',
    requested: true,
  });
});

test('the same choice keeps its agreements, any other starts anew', () => {
  const before = agreed();
  // The form shows the stored number in its display format. Normalising it again has to give the
  // very number that was stored, or an untouched form would count as a new choice and lose its
  // agreements.
  expect(choose(getPartnerSharingFormState(before), before)).toEqual(before);
  const withoutStamps = { partnerStableId: 'ke-coast-dorva', requested: true };
  // Another number also drops the follow-up agreement, not just the one for the call, because the
  // choice is compared as a whole.
  expect(choose({ ...ON, phoneInput: '0112345678' }, before)).toEqual({
    ...withoutStamps,
    callback: { requested: true, phoneNumber: '+254112345678' },
  });
  expect(choose({ ...ON, callbackRequested: false }, before)).toEqual(withoutStamps);
  expect(choose(ON, before, ALL, 'omvera')).not.toHaveProperty('followUpConsent');
  const withoutCallback = { ...ON, callbackRequested: false };
  const takenBack = markPartnerSharingWithdrawn(
    withPartnerConsentAgreement(choose(withoutCallback), 'escalate'),
    'follow_up',
  );
  // The form is the one agreed to before, but withdrawnAt on the earlier record stops it from
  // counting as the same choice. Neither the old consent nor the withdrawal mark is carried over.
  expect(choose(withoutCallback, takenBack)).toEqual(withoutStamps);
});

test('nothing is asked for that cannot be had, and only a wanted number is checked', () => {
  // "12" normalises to null, which is refused when a call is wanted and available. If the
  // call-back or all sharing is unavailable, the number is left undefined instead and the choice
  // goes through.
  const bad = { ...ON, phoneInput: '12' };
  expect(buildPartnerSharingChoice(null, bad, ALL)).toEqual({ ok: false, error: 'invalid_callback_number' });
  expect(choose(bad, undefined, { routing: true, callback: false })).toEqual({
    partnerStableId: 'ke-coast-dorva',
    requested: true,
  });
  expect(choose(bad, undefined, { routing: false, callback: false }).requested).toBe(false);
});

test('taking back removes the number and is stamped once', () => {
  const sharing = agreed();
  const callbackOnly = markPartnerSharingWithdrawn(sharing, 'callback', AT);
  expect(callbackOnly.withdrawnAt).toBeUndefined();
  const all = markPartnerSharingWithdrawn(callbackOnly, 'follow_up', LATER);
  // The call-back keeps its own earlier time when the rest is taken back a day later.
  expect(all).toMatchObject({ withdrawnAt: LATER.toISOString(), callback: { withdrawnAt: AT.toISOString() } });
  expect(all.followUpConsent).toEqual(sharing.followUpConsent);
  // Searches for the digits without a prefix, which finds the number in both its +254 and its 0
  // form.
  expect(JSON.stringify(all)).not.toContain('712345678');
  // Withdrawing again gives no time, so the current one would show up here if the first stamp were
  // replaced.
  expect(markPartnerSharingWithdrawn(all, 'follow_up')).toEqual(all);
  expect(getPartnerSharingFormState(callbackOnly)).toMatchObject({ requested: true, callbackRequested: false });
  expect(getPartnerSharingFormState(all)).toMatchObject({ requested: false, callbackRequested: false });
  const { callback: _, ...withoutCallback } = sharing;
  expect(markPartnerSharingWithdrawn(withoutCallback, 'callback')).toEqual(withoutCallback);
});

test('the server’s records are named in order', () => {
  const { followUpConsent, callback, ...rest } = agreed();
  // Also narrows the types, so that the consents can be spread below without further checks.
  if (!followUpConsent || !callback?.consent) throw new Error('not agreed');
  const sharing: PartnerSharing = {
    ...rest,
    followUpConsent: { ...followUpConsent, recordId: 'a' },
    callback: { ...callback, consent: { ...callback.consent, recordId: 'b' } },
  };
  // The follow-up record comes before the one for the call. Consents that have no recordId yet add
  // nothing to the list.
  expect(getPartnerConsentRecordIds(sharing)).toEqual(['a', 'b']);
  expect(getPartnerConsentRecordIds(agreed())).toEqual([]);
  expect(getPartnerConsentRecordIds(null)).toEqual([]);
});

test('each partner speaks for itself', () => {
  const name = (partner?: unknown) => getPartnerSharingCopyFor(partner).partnerShortName;
  // A missing id stands for DORVA, while an unknown one gets neutral words. "constructor" is tried
  // because a plain object inherits a property of that name, so a careless lookup would find
  // something.
  expect([undefined, null, 'omvera', 'stranger', 'constructor', 4].map(name)).toEqual([
    'DORVA',
    'DORVA',
    'OMVERA',
    'this partner',
    'this partner',
    'this partner',
  ]);
});
