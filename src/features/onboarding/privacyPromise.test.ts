/*
 * Covers the rules that put the privacy promise before the rest of onboarding: where acceptance
 * leads, which route a start opens, how a link is detoured and how the acceptance is saved. The
 * first three are plain functions of their input, so the cases compare results only. The two
 * records here differ in nothing but their version.
 */
import {
  gateLinkStateBeforePrivacyPromise,
  PRIVACY_NOTICE_VERSION,
  privacyPromiseNextStep,
  recordPrivacyNoticeBestEffort,
  resolveOnboardingRoute,
} from './privacyPromise';

const accepted = { version: PRIVACY_NOTICE_VERSION, acceptedAt: '2026-01-01T00:00:00.000Z' };
const outdated = { ...accepted, version: 'older' };

test.each([
  ['sign-up', true, true, { type: 'auth', action: 'sign-up' }],
  ['setup', false, false, { type: 'landing' }],
  ['guest', false, true, { type: 'start-guest' }],
  ['guest', true, false, { type: 'phone-setup' }],
  ['setup', true, true, { type: 'phone-setup' }],
  ['guest', true, true, { type: 'home' }],
])('a promise accepted on the way to "%s" (account %s, set up %s) leads on', (intent, hasAccount, isSetUp, step) => {
  expect(privacyPromiseNextStep({ intent, hasAccount, phoneSetupComplete: isSetUp })).toEqual(step);
});

test('a promise that has changed is shown again, but only before the phone is set up', () => {
  const next = (phoneSetupComplete: boolean, privacyNotice: typeof accepted | null) =>
    resolveOnboardingRoute({ phoneSetupComplete, privacyNotice });
  // Only an exact match of the version counts, so an outdated record gives the same route as none.
  // A finished setup returns null before the record is looked at.
  expect([next(false, null), next(false, outdated), next(false, accepted), next(true, null)]).toEqual([
    'PrivacyPromise',
    'PrivacyPromise',
    'PhoneSetup',
    null,
  ]);
});

test('a link waits for the promise, wherever it leads', () => {
  const state = { routes: [{ name: 'Landing' }, { name: 'Auth', params: { action: 'sign-up' } }] };
  expect(gateLinkStateBeforePrivacyPromise(state, outdated)).toEqual({
    index: 0,
    routes: [{ name: 'PrivacyPromise', params: { intent: 'sign-up' } }],
  });
  // The same object has to come back, not an equal one.
  expect(gateLinkStateBeforePrivacyPromise(state, accepted)).toBe(state);
});

test.each<[string, () => Promise<never>]>([
  ['cannot save', () => Promise.reject(new Error('disk full'))],
  ['takes too long', () => new Promise(() => {})],
])('a phone that %s keeps nobody out', async (_, persist) => {
  const onPersistFailed = jest.fn();
  const now = () => new Date(accepted.acceptedAt);
  // Running out of time yields null, which is thrown as an error, so both cases end in the same
  // catch.
  const saved = recordPrivacyNoticeBestEffort({
    persist,
    version: PRIVACY_NOTICE_VERSION,
    now,
    timeoutMs: 5,
    onPersistFailed,
  });
  expect(await saved).toEqual({ record: accepted, persisted: false });
  expect(onPersistFailed).toHaveBeenCalledTimes(1);
});
