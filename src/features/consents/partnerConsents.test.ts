import { waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { standInForTests } from 'tests/server/inJest';
import { PRIVACY_CONSENT_LEDGER_KEY } from '~/core/storage/storageKeys';
import type { PartnerSharing } from '~/features/drafts/record/partnerSharing';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { authClient } from '~/features/session/authClient';
import { getConsentLedgerStatuses, listPrivacyHistory, recordPathwayConsent } from './consentLedger';
import {
  ensurePartnerConsentRecords,
  hasWithdrawnPartnerConsent,
  releaseUnusedPartnerConsents,
  sendLastWithdrawals,
  sendWaitingWithdrawals,
  stopAllPartnerSharing,
  stopPartnerSharing,
  withdrawConsentFromPrivacySettings,
} from './partnerConsents';
import { requireSession } from './serverConsents';

const server = standInForTests();
/**
 * An agreement as it stands before the server has answered: it has the wording and the time, but
 * no `recordId`.
 */
const stamp = (version: string) => ({ version, textId: `${version}.referral`, agreedAt: '2026-03-01T00:00:00.000Z' });
const agreed: PartnerSharing = {
  partnerStableId: 'omvera',
  requested: true,
  followUpConsent: stamp('partner-follow-up.omvera.v1'),
  callback: { requested: true, phoneNumber: '+254712345678', consent: stamp('partner-callback.omvera.v1') },
};
/**
 * Reads the report from storage each time, so a test sees what was really saved and not just what
 * a call returned.
 */
const sharingOf = async () => (await draftStorage.getDraft('d'))?.partnerSharing;
/**
 * The default also applies when `undefined` is passed, as when the stored report has no sharing.
 */
const ensure = (sharing: PartnerSharing | undefined = agreed) =>
  ensurePartnerConsentRecords({ draftId: 'd', sharing, pathway: 'referral' });
const statuses = () => server.current.consents.map(({ purpose, status }) => `${purpose} ${status}`);
/**
 * Counts POST requests only, so merely reading the list of consents doesn't change the number.
 */
const writes = () => server.current.seen.filter(({ method }) => method === 'POST').length;
/**
 * Only one matching request gets the 503, so the next try comes through.
 */
const refuseOnce = (path: string) =>
  server.current.disturb({ path: `/api/privacy/consents${path}`, status: 503, times: 1 });

beforeEach(async () => {
  restart();
  server.current.consents.length = 0;
  await authClient.signInAnonymously();
  await requireSession('nobody');
  await draftStorage.saveDraft({ id: 'd', partnerSharing: agreed });
  // Comes last, so that requests made by the setup don't count in `writes`.
  server.current.seen.length = 0;
});

test('the server, the ledger and the report hold each agreement; a second try makes only what is missing', async () => {
  const { callback, ...withoutCallback } = agreed;
  // A callback that is requested without an agreement passes through unchanged, and only the
  // follow-up consent is made: one POST.
  const first = await ensure({ ...withoutCallback, callback: { requested: true } });
  expect(first.callback).toEqual({ requested: true });
  expect(writes()).toBe(1);
  expect(await sharingOf()).toEqual(first);

  // The follow-up consent has its record by now, so the one refused request is the one for the
  // callback.
  refuseOnce('');
  await expect(ensure({ ...first, ...(callback && { callback }) })).rejects.toMatchObject({ status: 503 });
  const whole = await ensure({ ...first, ...(callback && { callback }) });
  // Both agreements name their records now, so a further try returns them as they are, and the
  // server still has two consents, not four.
  expect(await ensure(whole)).toEqual(whole);
  expect(statuses()).toEqual(['partner_follow_up granted', 'partner_callback granted']);
  expect(await sharingOf()).toEqual(whole);
  // Sorted on both sides, because the order of the history doesn't matter here.
  expect((await listPrivacyHistory()).map(({ id }) => id).sort()).toEqual(
    [whole.followUpConsent?.recordId, whole.callback?.consent?.recordId].sort(),
  );
  expect(await hasWithdrawnPartnerConsent(whole)).toBe(false);
});

test('a consent that the full phone could not note is noted with the next try', async () => {
  // Just one write of the ledger fails, after the server has already made the consent.
  phone.fail('keyValueStore.set', new Error('full'), { times: 1, when: (key) => key === PRIVACY_CONSENT_LEDGER_KEY });
  await expect(ensure()).rejects.toThrow();
  // Starts again from the stored report. The server ends up with two consents and not three, so
  // the one from the failed try was used again.
  await ensure(await sharingOf());
  expect(statuses()).toEqual(['partner_follow_up granted', 'partner_callback granted']);
  expect(await listPrivacyHistory()).toHaveLength(2);
});

test('a consent that the report on a full phone could not note is taken back: each try makes another', async () => {
  // Here the report can't be written, once in each of the next two tries. Without its id in the
  // report a consent could not be found again, so it is withdrawn.
  phone.fail('database.run', new Error('database or disk is full'), { times: 2 });
  await expect(ensure()).rejects.toThrow('full');
  await expect(ensure()).rejects.toThrow('full');
  await ensure(await sharingOf());
  // One withdrawn consent for each failed try, then the pair from the third. The failed tries
  // never got as far as the callback.
  expect(statuses()).toEqual([
    'partner_follow_up withdrawn',
    'partner_follow_up withdrawn',
    'partner_follow_up granted',
    'partner_callback granted',
  ]);
});

test('an answer that comes after the report has gone is released, and noted for nobody who may be here now', async () => {
  server.current.disturb({ path: '/api/privacy/consents', delay: 200, times: 1 });
  const making = ensure();
  // The list of disturbances is empty once the request has met the delay. From here until the
  // answer arrives the report can change under the running call.
  await waitFor(() => expect(server.current.disturbances).toEqual([]));
  await draftStorage.deleteDraft('d');
  await making;
  expect(await listPrivacyHistory()).toEqual([]);
  // The callback was never asked for, as the report had gone by the time the first answer came.
  expect(statuses()).toEqual(['partner_follow_up withdrawn']);
});

test('after a "no" that comes meanwhile nothing more is asked for, and what was made is taken back', async () => {
  server.current.disturb({ path: '/api/privacy/consents', delay: 200, times: 1 });
  const making = ensure();
  await waitFor(() => expect(server.current.disturbances).toEqual([]));
  // The "no" is stored while the first answer is still on its way.
  await draftStorage.saveDraft({ id: 'd', partnerSharing: { partnerStableId: 'omvera', requested: false } });
  // The slash aims at the withdrawal of a single consent, so taking it back fails the first time.
  // `ensure` still resolves, and the consent is left for `sendWaitingWithdrawals`.
  refuseOnce('/');
  await making;
  expect(statuses()).toEqual(['partner_follow_up granted']);
  await sendWaitingWithdrawals();
  expect(statuses()).toEqual(['partner_follow_up withdrawn']);
});

test.each([
  [{ followUpConsent: undefined }, 'Partner sharing has no recorded agreement.'],
  [{ partnerStableId: 'nobody' }, 'This phone has no consent wording for this partner.'],
])('%j asks the server for nothing', async (change, message) => {
  // The spread puts the change over the agreement, so each row spoils one thing. Both are noticed
  // before a request is sent.
  await expect(ensure({ ...agreed, ...change } as PartnerSharing)).rejects.toThrow(message);
  expect(writes()).toBe(0);
});

test('an answer for another wording is no consent', async () => {
  // Everything fits but the version, which is `v0` and not the `partner-follow-up.omvera.v1` that
  // was agreed to.
  const consent = { id: crypto.randomUUID(), purpose: 'partner_follow_up', consent_version: 'v0', status: 'granted' };
  server.current.disturb({ path: '/api/privacy/consents', status: 200, body: { consent }, times: 1 });
  await expect(ensure()).rejects.toThrow('Consent service returned an invalid partner consent record.');
  // No `recordId` was added, so the report doesn't claim a consent that the server gave for other
  // words.
  expect(await sharingOf()).toEqual(agreed);
});

test('a withdrawal holds on the phone at once, and reaches the server when it is tried again', async () => {
  const { callback } = await ensure();
  const id = callback?.consent?.recordId ?? '';
  refuseOnce(`/${id}`);
  // The error says that the withdrawal is still pending on the server, and keeps the refusal
  // itself as its cause.
  await expect(withdrawConsentFromPrivacySettings(id)).rejects.toMatchObject({
    name: 'RemoteConsentWithdrawalPendingError',
    cause: { status: 503 },
  });
  // The phone has dropped the number and dated the withdrawal although the server refused it.
  // Sharing as a whole goes on, so only the callback carries a date.
  expect(await sharingOf()).toMatchObject({ callback: { withdrawnAt: expect.any(String) } });
  expect((await sharingOf())?.callback).not.toHaveProperty('phoneNumber');
  expect(await sharingOf()).not.toHaveProperty('withdrawnAt');
  // One withdrawn consent of the two is enough.
  expect(await hasWithdrawnPartnerConsent(await sharingOf())).toBe(true);

  expect(await withdrawConsentFromPrivacySettings(id)).toMatchObject({ remote: 'confirmed' });
  expect(statuses()).toEqual(['partner_follow_up granted', 'partner_callback withdrawn']);
  // From here on nothing needs the server: the callback is already confirmed, and a pathway
  // consent is held by the phone alone. So the count must not move.
  const before = writes();
  expect(await withdrawConsentFromPrivacySettings(id)).toMatchObject({ remote: 'confirmed' });
  const local = await recordPathwayConsent({ pathway: 'referral' });
  expect(await withdrawConsentFromPrivacySettings(local.id)).toMatchObject({ remote: 'not_applicable' });
  expect(writes()).toBe(before);
});

test('a report that waits goes without the partner at once, whatever the server says', async () => {
  await ensure();
  // Without `times` the refusal lasts for the whole test. The report has no case yet, so stopping
  // succeeds all the same.
  server.current.disturb({ path: '/api/privacy/consents', status: 503 });
  const stopped = await stopPartnerSharing((await draftStorage.getDraft('d')) ?? ({} as never));
  expect(stopped).toEqual(await sharingOf());
  expect(stopped).toHaveProperty('withdrawnAt');
  // Looks through the whole text, so the number can't be left over in some other field.
  expect(JSON.stringify(stopped)).not.toContain('712345678');
  // The ledger may be written after the call has returned, so the test waits for it.
  await waitFor(async () =>
    expect((await listPrivacyHistory()).map((entry) => 'status' in entry && entry.status)).toEqual([
      'withdrawn',
      'withdrawn',
    ]),
  );
});

test.each([
  ['', () => {}],
  [
    ', even if the full phone could not note its consent',
    () => phone.fail('keyValueStore.set', new Error('full'), { when: (key) => key === PRIVACY_CONSENT_LEDGER_KEY }),
  ],
])('a partner who may have the report, because the answer got lost, has to hear of it%s', async (_, trouble) => {
  trouble();
  // In the second row this fails because the ledger can't be written, but by then the server has
  // made the follow-up consent.
  await ensure().catch(() => {});
  phone.heal();
  // This id marks a report that was sent without an answer coming back. Unlike the waiting report
  // above, stopping it may not pass for done while the server can't be reached.
  await draftStorage.saveDraft({ id: 'd', unansweredConsentId: 'c' });
  server.current.disturb({ path: '/api', drop: true });
  const report = (await draftStorage.getDraft('d')) ?? ({} as never);
  await expect(stopPartnerSharing(report)).rejects.toMatchObject({ name: 'RemoteConsentWithdrawalPendingError' });
  expect(await sharingOf()).toHaveProperty('withdrawnAt');
  // The phone has noted the "no", but the server still has the consent standing.
  expect(statuses()[0]).toBe('partner_follow_up granted');
  server.current.calm();
  await sendWaitingWithdrawals();
  // In the second row the callback consent need not exist, so only the follow-up is checked.
  expect(statuses()).not.toContain('partner_follow_up granted');
});

test('a consent that a closed app left standing after a "no", or after a new agreement, is withdrawn later', async () => {
  const held = await ensure();
  // The report still names both consents, so they are not taken for leftovers.
  await sendWaitingWithdrawals();
  expect(statuses()).toEqual(['partner_follow_up granted', 'partner_callback granted']);
  // The same agreement without record ids: no report names the two consents any more, and the next
  // round withdraws them.
  await draftStorage.saveDraft({ id: 'd', partnerSharing: agreed });
  await sendWaitingWithdrawals();
  expect(statuses()).toEqual(['partner_follow_up withdrawn', 'partner_callback withdrawn']);
  expect(await sharingOf()).toEqual(agreed);

  const next = await ensure();
  expect(next.followUpConsent?.recordId).not.toBe(held.followUpConsent?.recordId);
  // The report says "no" while the server has both as granted, as if the app had closed between
  // the two steps.
  await draftStorage.saveDraft({ id: 'd', partnerSharing: { ...next, withdrawnAt: '2026-03-02T00:00:00.000Z' } });
  await sendWaitingWithdrawals();
  // A set, because there are four consents by now; it shows that none of them is still granted.
  expect(new Set(statuses())).toEqual(new Set(['partner_follow_up withdrawn', 'partner_callback withdrawn']));
});

test('whoever leaves without a signal is told of a consent that a closed app left standing, too', async () => {
  await ensure();
  // The result counts the withdrawals that did not get through. It is 0 here because both consents
  // are still in use.
  expect(await sendLastWithdrawals()).toBe(0);
  await draftStorage.saveDraft({ id: 'd', partnerSharing: agreed });
  server.current.disturb({ path: '/api', drop: true });
  // Both leftovers need withdrawing and neither reaches the server.
  expect(await sendLastWithdrawals()).toBe(2);
  server.current.calm();
  expect(await sendLastWithdrawals()).toBe(0);
  expect(statuses()).toEqual(['partner_follow_up withdrawn', 'partner_callback withdrawn']);
});

test('sharing one report stops with both consents, or stays as it was', async () => {
  await draftStorage.saveDraft({ id: 'd', caseId: 'c1' });
  const report = async () => (await draftStorage.getDraft('d')) ?? ({} as never);
  // The report has a case, but its agreement names no record. There is nothing to withdraw by, so
  // the call fails instead of reporting an end to the sharing.
  await expect(stopPartnerSharing(await report())).rejects.toMatchObject({ name: 'PartnerSharingConsentUnknownError' });
  const { callback } = await ensure();
  // Only the callback is refused. One consent alone is not enough, so the report isn't marked as
  // withdrawn until the second call has ended both.
  refuseOnce(`/${callback?.consent?.recordId}`);
  await expect(stopPartnerSharing(await report())).rejects.toMatchObject({
    name: 'RemoteConsentWithdrawalPendingError',
  });
  expect(await sharingOf()).not.toHaveProperty('withdrawnAt');
  expect(await stopPartnerSharing(await report())).toEqual(await sharingOf());
  expect(await sharingOf()).toHaveProperty('withdrawnAt');
  expect(statuses()).toEqual(['partner_follow_up withdrawn', 'partner_callback withdrawn']);
});

describe('on a phone that is too full to note anything', () => {
  // Fails the writes of the ledger and of the report alike, with no limit on how often.
  const fill = () => {
    for (const write of ['keyValueStore.set', 'database.run'] as const) phone.fail(write, new Error('full'));
  };
  const stop = async () => stopPartnerSharing((await draftStorage.getDraft('d')) ?? ({} as never));

  test.each([
    ['has the report', { caseId: 'c1' }],
    ['may have it, because the answer got lost', { unansweredConsentId: 'c' }],
    ['was refused it for now', {}],
  ])('sharing with a partner who %s ends all the same', async (_what, report) => {
    await ensure();
    await draftStorage.saveDraft({ id: 'd', ...report });
    fill();
    // The returned sharing carries the date although it could not be stored. The server was
    // reached, and its withdrawal is what counts here.
    expect(await stop()).toHaveProperty('withdrawnAt');
    expect(statuses()).toEqual(['partner_follow_up withdrawn', 'partner_callback withdrawn']);
  });

  test('so does all sharing', async () => {
    await ensure();
    fill();
    expect(await stopAllPartnerSharing()).toBe(2);
    expect(statuses()).toEqual(['partner_follow_up withdrawn', 'partner_callback withdrawn']);
  });

  // Without `ensure` the server holds no consent that could be withdrawn instead, so an unsaved
  // "no" would have no effect anywhere and has to fail.
  test('nobody is told that a report which has not left goes without its partner', async () => {
    fill();
    await expect(stop()).rejects.toThrow('full');
  });
});

test('a partner who has the report has to hear of it, also when its person has chosen another next step since', async () => {
  const outcome = { status: 'routed', reference: 'R', partnerStatus: 'new', callbackShared: true, at: '' } as const;
  const partnerSharing = { ...(await ensure()), outcome };
  // The case went out under `escalate` and its outcome is `routed`, so the partner has it. The
  // later choice of `save-private` doesn't change that, and stopping fails while the server can't
  // be reached.
  await draftStorage.saveDraft({
    id: 'd',
    caseId: 'c1',
    casePathway: 'escalate',
    selectedPathway: 'save-private',
    partnerSharing,
  });
  server.current.disturb({ path: '/api', drop: true });
  await expect(stopPartnerSharing((await draftStorage.getDraft('d')) ?? ({} as never))).rejects.toThrow();
});

test('what was stopped without a signal is stopped as soon as there is one', async () => {
  await draftStorage.saveDraft({ id: 'd', caseId: 'c1' });
  await ensure();
  server.current.disturb({ path: '/api', drop: true });
  await expect(stopPartnerSharing((await draftStorage.getDraft('d')) ?? ({} as never))).rejects.toThrow();
  // Still without a connection: this changes nothing on the server, but doesn't fail either, and
  // the withdrawals stay waiting.
  await sendWaitingWithdrawals();
  expect(statuses()).toEqual(['partner_follow_up granted', 'partner_callback granted']);
  server.current.calm();
  await sendWaitingWithdrawals();
  expect(statuses()).toEqual(['partner_follow_up withdrawn', 'partner_callback withdrawn']);
  expect(await sharingOf()).toHaveProperty('withdrawnAt');
  const before = writes();
  // Once the server has confirmed both, another round sends nothing.
  await sendWaitingWithdrawals();
  expect(writes()).toBe(before);
});

test.each([
  ['says that it was done before', { status: 409, body: { code: 'already_withdrawn' } }],
  ['says nothing', { status: 200, body: {} }],
])('a repeated withdrawal that %s is confirmed by the list of consents', async (_what, answer) => {
  const id = (await ensure()).followUpConsent?.recordId ?? '';
  // Only requests for this one consent get the odd answer, every time. The list of consents stays
  // readable, and it decides.
  server.current.disturb({ path: `/api/privacy/consents/${id}`, ...answer });
  // The list still says granted, so the odd answer isn't taken as a confirmation.
  await expect(withdrawConsentFromPrivacySettings(id)).rejects.toThrow();
  // Changed on the server directly, as if an earlier withdrawal had arrived and only its answer
  // had been lost.
  for (const consent of server.current.consents) consent.status = 'withdrawn';
  expect(await withdrawConsentFromPrivacySettings(id)).toMatchObject({ remote: 'confirmed' });
});

test('the callback ends with the sharing, also when the report is no longer on this phone', async () => {
  await draftStorage.saveDraft({ id: 'other', partnerSharing: agreed });
  await ensure();
  const other = await ensurePartnerConsentRecords({ draftId: 'other', sharing: agreed, pathway: 'referral' });
  // With the report gone, it can no longer tell which callback goes with the follow-up consent.
  // The pair of `d` has the same wording and must stay granted.
  await draftStorage.deleteDraft('other');
  await withdrawConsentFromPrivacySettings(other.followUpConsent?.recordId ?? '');
  expect(statuses()).toEqual([
    'partner_follow_up granted',
    'partner_callback granted',
    'partner_follow_up withdrawn',
    'partner_callback withdrawn',
  ]);
});

test('a callback that the full phone could not note ends with the sharing', async () => {
  let notes = 0;
  // The key is compared first, so only writes of the ledger are counted. The first, for the
  // follow-up consent, succeeds; the callback's and later ones fail.
  const isSecond = (key: string) => key === PRIVACY_CONSENT_LEDGER_KEY && ++notes > 1;
  phone.fail('keyValueStore.set', new Error('full'), { when: isSecond });
  await expect(ensure()).rejects.toThrow();
  phone.heal();
  expect(await listPrivacyHistory()).toHaveLength(1);
  // The ledger doesn't know the callback consent, yet it has to end together with the sharing it
  // belongs to.
  await withdrawConsentFromPrivacySettings((await sharingOf())?.followUpConsent?.recordId ?? '');
  expect(statuses()).toEqual(['partner_follow_up withdrawn', 'partner_callback withdrawn']);
});

test('a "no" holds for a report that was sent while the question stood open', async () => {
  // This copy is from before the report had record ids or a case. Stopping with it still ends both
  // consents, so what is stored now counts, not what was on the screen.
  const shown = (await draftStorage.getDraft('d')) ?? ({} as never);
  await ensure();
  await draftStorage.saveDraft({ id: 'd', caseId: 'c1' });
  await stopPartnerSharing(shown);
  expect(statuses()).toEqual(['partner_follow_up withdrawn', 'partner_callback withdrawn']);
});

test('whoever agreed twice to the same next step of a report takes back both, and nothing else', async () => {
  const agree = (pathway: 'referral' | 'escalate', draftId: string) => recordPathwayConsent({ pathway, draftId });
  const first = await agree('escalate', 'd');
  // Each differs from the withdrawn consent in one point, the next step or the report, and so
  // stays granted.
  const others = [await agree('referral', 'd'), await agree('escalate', 'other')];
  const second = await agree('escalate', 'd');
  await withdrawConsentFromPrivacySettings(first.id);
  const given = await getConsentLedgerStatuses([first, second, ...others].map(({ id }) => id));
  // The map keeps the order in which the ids were asked for: first, second, then the two others.
  expect([...given.values()]).toEqual(['withdrawn', 'withdrawn', 'granted', 'granted']);
});

test('stopping loses nothing that the report has learned since it was shown', async () => {
  await ensure();
  const shown = (await draftStorage.getDraft('d')) ?? ({} as never);
  const outcome = { status: 'unavailable', at: '2026-03-02T00:00:00.000Z' } as const;
  const partnerSharing = { ...agreed, ...shown.partnerSharing, outcome };
  // The outcome arrives after `shown` was read. Writing the old copy back would lose it.
  await draftStorage.saveDraft({ id: 'd', caseId: 'c1', partnerSharing });
  await stopPartnerSharing(shown);
  expect(await sharingOf()).toMatchObject({ outcome, withdrawnAt: expect.any(String) });
});

test('what a report did not use is released as far as it goes', async () => {
  const sharing = await ensure();
  refuseOnce(`/${sharing.followUpConsent?.recordId}`);
  // The refusal of the first consent neither fails the call nor keeps the second from being
  // withdrawn. A later call picks up the rest.
  await releaseUnusedPartnerConsents(sharing);
  expect(statuses()).toEqual(['partner_follow_up granted', 'partner_callback withdrawn']);
  await releaseUnusedPartnerConsents(sharing);
  expect(statuses()).toEqual(['partner_follow_up withdrawn', 'partner_callback withdrawn']);
});

test('everything is stopped without a signal too, as far as this phone knows of it', async () => {
  await ensure();
  server.current.disturb({ path: '/api', drop: true });
  // Fails for want of a connection, and leaves this report alone because it is shared with another
  // partner.
  await expect(stopAllPartnerSharing('ke-coast-dorva')).rejects.toThrow();
  expect(await hasWithdrawnPartnerConsent(await sharingOf())).toBe(false);
  // Fails as well, but the phone has noted the "no", so the next round with a connection sends it.
  await expect(stopAllPartnerSharing('omvera')).rejects.toThrow();
  server.current.calm();
  await sendWaitingWithdrawals();
  expect(statuses()).toEqual(['partner_follow_up withdrawn', 'partner_callback withdrawn']);
});

test('everything shared with one partner stops, also what another phone agreed to', async () => {
  // A map keeps the order of insertion, so the last account is the newest, the one that the setup
  // signed in.
  const [owner] = [...server.current.accounts.all.values()].slice(-1);
  // Puts a consent on the server only, so neither the ledger nor a report on this phone knows of
  // it.
  const hold = (purpose: string, consent_version: string | null) =>
    server.current.consents.push({
      id: crypto.randomUUID(),
      accountId: owner?.id ?? '',
      purpose,
      consent_version,
      status: 'granted',
      granted_at: '',
      withdrawn_at: null,
    });
  hold('partner_callback', 'partner-callback.omvera.v1');
  hold('partner_follow_up', 'partner-follow-up.omvera.v12');
  // This version doesn't end in a plain number, so it doesn't count as this partner's wording. The
  // next four don't fit either: a longer partner name, a callback with follow-up wording, no
  // version, and a purpose that isn't sharing.
  hold('partner_follow_up', 'partner-follow-up.omvera.v1a');
  hold('partner_follow_up', 'partner-follow-up.omvera-two.v1');
  hold('partner_callback', 'partner-follow-up.omvera.v1');
  hold('partner_follow_up', null);
  hold('research', 'partner-follow-up.omvera.v1');
  await ensure();
  // Four: the first two held above, `v1` and `v12`, and the pair that `ensure` has just made at
  // the end of the list.
  expect(await stopAllPartnerSharing('omvera')).toBe(4);
  expect(statuses().map((status) => status.endsWith('withdrawn'))).toEqual([
    true,
    true,
    false,
    false,
    false,
    false,
    false,
    true,
    true,
  ]);
  expect(await sharingOf()).toHaveProperty('withdrawnAt');
  expect(await stopAllPartnerSharing('ke-coast-dorva')).toBe(1);
  // With no partner named, the wording doesn't matter. Five were left granted, one has just ended,
  // and `research` is not partner sharing, so three remain.
  expect(await stopAllPartnerSharing()).toBe(3);
  expect(await stopAllPartnerSharing()).toBe(0);
  await authClient.signOut();
  // Without a session the call fails, so that a 0 can't be mistaken for nothing being shared.
  await expect(stopAllPartnerSharing()).rejects.toThrow('User is not authenticated');
});
