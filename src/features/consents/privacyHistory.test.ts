import { standInForTests } from 'tests/server/inJest';
import { authClient } from '~/features/session/authClient';
import type { ConsentRecord } from './consentLedger';
import { describeConsentEntry, getConsentPurposeLabel, selectPrivacyHistoryForDisplay } from './privacyHistory';
import { fetchRightsRequests, requestSubmittedDataRight } from './rightsRequests';

const server = standInForTests();
const consent = (change: Partial<ConsentRecord> = {}): ConsentRecord => ({
  id: 'c',
  recordType: 'consent',
  purpose: 'pathway_submission',
  version: 'v1',
  status: 'granted',
  grantedAt: '2026-03-07T10:00:00.000Z',
  ...change,
});

// The version names the partner even when its prefix belongs to the other purpose, as in the first
// row. A version without digits or with an unknown partner reads like a missing one. Every plain
// object inherits `constructor`, so a bare property lookup would find a function instead of
// falling back to "Consent".
test.each([
  ['partner_follow_up', 'partner-callback.omvera.v1', 'Sharing a report with OMVERA'],
  ['partner_callback', 'partner-callback.omvera.v12', 'OMVERA may call you back'],
  ['partner_follow_up', undefined, 'Sharing a report with DORVA'],
  ['partner_follow_up', 'partner-follow-up.omvera.v', 'Sharing a report with DORVA'],
  ['partner_follow_up', 'partner-follow-up.nobody.v1', 'Sharing a report with DORVA'],
  ['pathway_submission', 'partner-follow-up.omvera.v1', 'Report pathway choice'],
  ['constructor', 'v1', 'Consent'],
])('%s under %s reads "%s"', (purpose, version, label) => {
  expect(getConsentPurposeLabel(purpose, version)).toBe(label);
});

test('a line says what, how it stands and since when', () => {
  const line = (change: Partial<ConsentRecord>) =>
    describeConsentEntry(consent(change), (date) => date.toISOString().slice(0, 10));
  expect(line({})).toBe('Report pathway choice: active · 2026-03-07');
  expect(line({ status: 'withdrawn', remoteWithdrawalStatus: 'confirmed' })).toContain(': withdrawn ·');
  expect(line({ status: 'withdrawn', remoteWithdrawalStatus: 'pending' })).toContain('not yet confirmed by the server');
});

test('whatever may still need the person stays listed', () => {
  const entries = Array.from({ length: 25 }, (_, index) => consent({ id: String(index) }));
  // Both sit beyond the first ten, so only their own state keeps them listed: of 25 entries, 0 to
  // 9, 11 and 24 remain.
  entries[11] = consent({ id: 'partner', purpose: 'partner_callback', status: 'withdrawn' });
  entries[24] = consent({ id: 'pending', purpose: 'anonymous_aggregate', remoteWithdrawalStatus: 'pending' });
  const shown = selectPrivacyHistoryForDisplay(entries).map(({ id }) => id);
  expect(shown).toEqual([...Array.from({ length: 10 }, (_, index) => String(index)), 'partner', 'pending']);
});

test('requests about submitted data belong to the account that made them', async () => {
  await authClient.signOut();
  await expect(fetchRightsRequests()).rejects.toThrow('requires an authenticated case account');
  await authClient.signInAnonymously();
  expect(await fetchRightsRequests()).toEqual([]);
  const made = [await requestSubmittedDataRight('export'), await requestSubmittedDataRight('export')];
  expect(await fetchRightsRequests()).toEqual(made);
  expect(made[0]).toMatchObject({ requestType: 'export', dueAt: expect.any(Date) });
  const undated = { id: 'r', request_type: 'access', status: 'open' };
  // Answers one request only. The entry without an id is dropped, while a missing due date is
  // tolerated.
  server.current.disturb({ path: '/api/privacy/dsar', status: 200, body: { requests: [{}, undated] }, times: 1 });
  expect(await fetchRightsRequests()).toMatchObject([{ id: 'r', dueAt: undefined }]);
  // A new anonymous sign-in is another account, so the two earlier requests must not appear.
  await authClient.signInAnonymously();
  expect(await fetchRightsRequests()).toEqual([]);
  // A failure has to reach the caller with its status, not pass for an empty list.
  server.current.disturb({ path: '/api/privacy/dsar', status: 503 });
  await expect(fetchRightsRequests()).rejects.toMatchObject({ status: 503 });
});
