/*
 * Runs the consent ledger against the test phone's storage, with `restart` before each test. The
 * tests call the ledger's functions and check what they return, or the raw list under the ledger's
 * key, which `stored` parses without going through the ledger. `store` writes to that key
 * directly, for content that the ledger itself would not write. Where order or equality of times
 * matters, `day` gives fixed dates, so the clock plays no part.
 */
import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { PRIVACY_CONSENT_LEDGER_KEY } from '~/core/storage/storageKeys';
import * as ledger from './consentLedger';
import { LOCAL_POLICY_DOCUMENTS } from './policyDocuments';

/**
 * Months count from zero, so `day(1)` is 2026-03-01T00:00:00.000Z, in whatever time zone the tests
 * run.
 */
const day = (number: number) => new Date(Date.UTC(2026, 2, number));
const stored = async () => JSON.parse((await encryptedKeyValueStore.getItem(PRIVACY_CONSENT_LEDGER_KEY)) ?? '[]');
const store = (value: unknown) =>
  encryptedKeyValueStore.setItem(PRIVACY_CONSENT_LEDGER_KEY, typeof value === 'string' ? value : JSON.stringify(value));
/**
 * The server holds consents for this purpose too, so withdrawing one leaves it pending until it is
 * confirmed.
 */
const partner = { purpose: 'partner_follow_up', version: 'v1', grantedAt: day(1).toISOString() };

beforeEach(restart);

test('nothing stored is an empty history; a broken one is told and left alone', async () => {
  expect(await ledger.listPrivacyHistory()).toEqual([]);
  expect(await ledger.getConsentLedgerStatuses(['a'])).toEqual(new Map([['a', 'missing']]));
  // This is valid JSON but no list. Reading fails before anything is appended, so the stored text
  // isn't replaced by a fresh history.
  await store({ not: 'a list' });
  await expect(ledger.recordPathwayConsent({ pathway: 'referral' })).rejects.toThrow('Privacy history is corrupt.');
  expect(await stored()).toEqual({ not: 'a list' });
});

test('changes made at the same moment all stay', async () => {
  // Each call reads the whole list and writes it back. Without the queue all five could start from
  // the same empty list, and the last write would leave one entry.
  await Promise.all(Array.from({ length: 5 }, () => ledger.recordPathwayConsent({ pathway: 'referral' })));
  const [first] = await stored();
  // The withdrawal replaces the first entry in place and the new consent goes to the end: one
  // withdrawn, then the four others and the new one, which makes five granted.
  await Promise.all([ledger.withdrawConsent(first.id), ledger.recordOnlineAssistantConsent({ version: 'o1' })]);
  expect((await stored()).map(({ status }: ledger.ConsentRecord) => status)).toEqual([
    'withdrawn',
    ...Array(5).fill('granted'),
  ]);
});

test('the consent of a report holds until it is withdrawn, for this report alone', async () => {
  const { id, version, grantedAt } = await ledger.recordPathwayConsent({ pathway: 'escalate', now: day(1) });
  const checkpoint = { recordId: id, pathway: 'escalate', version, grantedAt } as const;
  expect(await ledger.assertActivePathwayConsent(checkpoint)).toMatchObject({ id, purpose: 'pathway_submission' });
  // Each change spoils one compared field, and `x` finds no record at all. All of them end in the
  // same error.
  for (const change of [{ pathway: 'referral' as const }, { version: 'v9' }, { grantedAt: '' }, { recordId: 'x' }]) {
    await expect(ledger.assertActivePathwayConsent({ ...checkpoint, ...change })).rejects.toThrow('does not match');
  }
  const withdrawn = await ledger.withdrawConsent(id, day(2));
  expect(withdrawn).toMatchObject({ withdrawnAt: day(2).toISOString(), withdrawalEffect: 'future_processing_only' });
  // The server doesn't hold this purpose, so there is nothing for it to confirm.
  expect(withdrawn).not.toHaveProperty('remoteWithdrawalStatus');
  await expect(ledger.assertActivePathwayConsent(checkpoint)).rejects.toThrow('withdrawn');
  // A withdrawn record is returned as it is, so the date stays `day(2)`.
  expect(await ledger.withdrawConsent(id, day(3))).toEqual(withdrawn);
  await expect(ledger.withdrawConsent('x')).rejects.toThrow('Consent record not found.');
});

test('a consent that the server holds waits for its word, and is never granted again', async () => {
  await ledger.recordServerConsent({ id: 's', textId: '', pathway: 'referral', ...partner });
  await expect(ledger.confirmRemoteConsentWithdrawal('s')).rejects.toThrow('can only confirm a withdrawn');
  expect(await ledger.withdrawConsent('s')).toMatchObject({ remoteWithdrawalStatus: 'pending' });
  expect((await ledger.getConsentLedgerStatuses(['s'])).get('s')).toBe('withdrawal_pending');
  await ledger.confirmRemoteConsentWithdrawal('s');
  expect((await ledger.getConsentLedgerStatuses(['s'])).get('s')).toBe('withdrawn');
  // A known id gives back the stored record, so a late answer from the server can't undo the
  // withdrawal.
  expect(await ledger.recordServerConsent({ id: 's', ...partner })).toMatchObject({ status: 'withdrawn' });
  await expect(ledger.recordServerConsent({ id: 's', ...partner, purpose: 'partner_callback' })).rejects.toThrow(
    'A different privacy record already uses this consent id.',
  );
  expect(await stored()).toHaveLength(1);
});

test('map signals go on under one consent until it is reworded or withdrawn', async () => {
  const first = await ledger.resolveAnonymousAggregateConsent({ version: 'a1' });
  // The very same object comes back, and with it the `ingestionId`, which the ledger doesn't
  // store.
  expect(await ledger.resolveAnonymousAggregateConsent({ checkpoint: first, version: 'a1' })).toBe(first);
  await expect(
    ledger.resolveAnonymousAggregateConsent({ checkpoint: { ...first, grantedAt: 'x' }, version: 'a1' }),
  ).rejects.toThrow('missing or does not match');
  // Another version skips the comparison with the old record and leads straight to a new entry.
  const reworded = await ledger.resolveAnonymousAggregateConsent({ checkpoint: first, version: 'a2' });
  await ledger.withdrawConsent(reworded.recordId);
  const again = await ledger.resolveAnonymousAggregateConsent({ checkpoint: reworded, version: 'a2' });
  // Three checkpoints with two ids each give six different values only if none was reused.
  expect(new Set([first, reworded, again].flatMap(({ recordId, ingestionId }) => [recordId, ingestionId])).size).toBe(
    6,
  );
});

test('online replies: one record for a wording, and a new one after a withdrawal', async () => {
  phone.fail('keyValueStore.get', new Error('closed'));
  expect(await ledger.getActiveOnlineAssistantConsent('')).toBeNull();
  phone.heal();
  // With nothing to withdraw the ledger isn't written, so its key stays absent.
  expect(await ledger.withdrawOnlineAssistantConsent()).toBe(0);
  expect(phone.keyValues.has(PRIVACY_CONSENT_LEDGER_KEY)).toBe(false);
  const first = await ledger.recordOnlineAssistantConsent({ version: 'o1' });
  expect(await ledger.recordOnlineAssistantConsent({ version: 'o1' })).toEqual(first);
  expect(await ledger.withdrawOnlineAssistantConsent()).toBe(1);
  expect(await ledger.hasGrantedOnlineAssistantConsent()).toBe(false);
  // Only the phone holds this purpose, so there is no remote withdrawal to confirm.
  await expect(ledger.confirmRemoteConsentWithdrawal(first.id)).rejects.toThrow('can only confirm');
  const second = await ledger.recordOnlineAssistantConsent({ version: 'o1' });
  expect(await ledger.getActiveOnlineAssistantConsent('o1')).toEqual(second);
  expect(await stored()).toMatchObject([{ status: 'withdrawn' }, { status: 'granted' }]);
});

test('the history runs from the newest, accepted documents among the consents', async () => {
  const [policy] = LOCAL_POLICY_DOCUMENTS;
  if (!policy) throw new Error('no document');
  await expect(ledger.recordPolicyAcceptance(policy)).rejects.toThrow('not approved for acceptance');
  await ledger.recordPathwayConsent({ pathway: 'referral', now: day(1) });
  await ledger.recordPathwayConsent({ pathway: 'escalate', now: day(3) });
  const approved = {
    reviewStatus: 'approved',
    effectiveDate: '2026-01-01',
    sha256: 'ab',
    acceptanceEnabled: true,
  } as const;
  // Recorded last but dated between the two consents, so it lands in the middle only if entries
  // are sorted by their own time and not by their place in the list.
  await ledger.recordPolicyAcceptance({ ...policy, ...approved }, day(2));
  expect(await ledger.listPrivacyHistory()).toMatchObject([
    { pathway: 'escalate' },
    { documentType: 'privacy-policy', sha256: 'ab' },
    { pathway: 'referral' },
  ]);
});
