/*
 * Checks how drafts and the active draft's id get from the key-value store into the database, on a
 * simulated phone whose contents and failures the tests control. A test lays out what earlier runs
 * left behind and then reads through the draft store, which sets off the move. Where it has
 * already used the store, it restarts first, so that the read belongs to a new run. The results
 * are compared with what then lies in the database rows and in the key-value store.
 */
import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { rotateLocalEncryptionKey } from '~/core/storage/localDataKey';
import { encryptLocalDataString, isEncryptedKeyValueStoreEnvelope } from '~/core/storage/localEncryption';
import {
  ACTIVE_DRAFT_ID_KEY,
  DRAFT_STORAGE_KEY,
  DRAFT_STORAGE_V2_MIGRATION_STATE_KEY,
  DRAFT_UNREADABLE_FALLBACK_KEY,
} from '~/core/storage/storageKeys';
import { draftStorage } from './draftStorage';
import { LocalDraftDatabase } from './localDraftDatabase';

/**
 * Months count from zero here, so day(3) is 3 January 2026 in UTC.
 */
const day = (number: number) => new Date(Date.UTC(2026, 0, number));
const draft = (id: string, updated: number, words = '') => ({
  id,
  createdAt: day(1),
  updatedAt: day(updated),
  textEvidence: words,
});
type Draft = ReturnType<typeof draft>;

let rows: LocalDraftDatabase;

function startAgain() {
  restart();
  rows = new LocalDraftDatabase();
}

/** A run in which the database does not open. */
async function withoutDatabase(work: () => Promise<unknown>) {
  startAgain();
  phone.fail('database.open', new Error('disk busy'));
  await work();
  phone.heal('database.open');
  startAgain();
}

/**
 * Written past the store as plain JSON, which the migration has to seal itself.
 */
const leaveList = (...drafts: Draft[]) => phone.keyValues.set(DRAFT_STORAGE_KEY, JSON.stringify(drafts));
const words = async () =>
  Object.fromEntries((await draftStorage.getAllDrafts()).map(({ id, textEvidence }) => [id, textEvidence]));

beforeEach(startAgain);

test('the drafts of an older version move into the database, sealed, and leave nothing behind', async () => {
  // The entry without an id cannot become a draft: it is missing from the result and makes the
  // unreadable count 1.
  leaveList(draft('a', 1, 'He followed me'), draft('', 1, 'Lost'), draft('b', 2, 'Again'));
  phone.keyValues.set(ACTIVE_DRAFT_ID_KEY, 'a');
  expect(await words()).toEqual({ a: 'He followed me', b: 'Again' });
  expect(draftStorage.getUnreadableDraftCount()).toBe(1);
  expect(draftStorage.getCachedActiveDraftId()).toBe('a');
  // Both keys must be gone, as either of them left behind makes the next run migrate again.
  expect([phone.keyValues.has(DRAFT_STORAGE_KEY), phone.keyValues.has(ACTIVE_DRAFT_ID_KEY)]).toEqual([false, false]);
  for (const row of await rows.getAllDraftRows()) {
    expect(isEncryptedKeyValueStoreEnvelope(row.encrypted_payload)).toBe(true);
  }
  expect(await rows.getKeyValue(DRAFT_STORAGE_V2_MIGRATION_STATE_KEY)).toBe('{"version":2,"status":"committed"}');
});

test('of two copies the later one stays, the stored one when both are as late', async () => {
  await draftStorage.setDrafts([draft('a', 2, 'stored'), draft('b', 2, 'stored'), draft('c', 2, 'stored')]);
  startAgain();
  // The stored copies are all of day 2: day 1 loses to them, the tie on day 2 keeps them, and day
  // 3 replaces them.
  leaveList(draft('a', 1, 'list'), draft('b', 2, 'list'), draft('c', 3, 'list'));
  expect(await words()).toEqual({ a: 'stored', b: 'stored', c: 'list' });
});

test('drafts written while the database did not open join the others', async () => {
  await draftStorage.saveDraft({ id: 'a', textEvidence: 'He followed me', patterns: ['stalking'] });
  await draftStorage.saveDraft({ id: 'b', textEvidence: 'Again' });
  await withoutDatabase(async () => {
    expect(await words()).toEqual({});
    await draftStorage.saveDraft({ id: 'c', textEvidence: 'Today' });
    // A screen that finds its draft missing begins it anew.
    await draftStorage.saveDraft({ id: 'a', currentStep: 'WhatHappened', impactSummary: 'Afraid' });
  });
  // The later copy of a has no text, so the stored text stays and the new field joins it.
  expect(await words()).toEqual({ a: 'He followed me', b: 'Again', c: 'Today' });
  expect(await draftStorage.getDraft('a')).toMatchObject({ patterns: ['stalking'], impactSummary: 'Afraid' });
});

test('a move that is cut short anywhere loses nothing and is finished later', async () => {
  const operations = ['keyValueStore.set', 'keyValueStore.removeMany', 'secureStore.get', 'database.run'];
  for (const operation of [...operations, 'database.transaction', 'crypto.open', 'crypto.seal']) {
    // The hook before each test runs once for the whole loop, so each round clears the phone
    // itself.
    phone.reset();
    startAgain();
    await draftStorage.saveDraft({ id: 'a', textEvidence: 'He followed me' });
    startAgain();
    leaveList(draft('b', 2, 'Again'));
    phone.fail(operation, new Error('disk busy'), { times: 2 });
    await draftStorage.getAllDrafts().catch(() => {});
    startAgain();
    phone.heal();
    // The operation stands on both sides so that a failed comparison names it.
    expect([operation, await words()]).toEqual([operation, { a: 'He followed me', b: 'Again' }]);
    expect(draftStorage.getUnreadableDraftCount()).toBe(0);
  }
});

test('what cannot be opened is carried along as it is, and comes back when a draft had taken its place', async () => {
  await draftStorage.setDrafts([draft('a', 3, 'newest'), draft('b', 3, 'newest')]);
  const sealed = (await rows.getAllDraftRows()).find(({ id }) => id === 'b');
  // A copy from before the rotation, since the map itself is emptied below; putting it back makes
  // the old rows readable again.
  const items = [...phone.secureItems];
  await rotateLocalEncryptionKey();
  phone.secureItems.clear();
  startAgain();
  leaveList(draft('a', 2, 'older'));
  // The copy of day 2 is used only because the one of day 3 cannot be opened. Both stored drafts
  // count as unreadable, hence the 2 below.
  expect(await words()).toEqual({ a: 'older' });
  expect(await rows.getDraftRow('b')).toEqual(sealed);
  expect(draftStorage.getUnreadableDraftCount()).toBe(2);
  for (const [item, text] of items) phone.secureItems.set(item, text);
  startAgain();
  expect(await words()).toEqual({ a: 'newest', b: 'newest' });
  expect(phone.keyValues.has(DRAFT_UNREADABLE_FALLBACK_KEY)).toBe(false);
});

test('a row in the clear is sealed', async () => {
  const stored = { createdAt: '', updatedAt: '', status: null, currentStep: null };
  await rows.upsertDraftRow({ id: 'a', ...stored, encryptedPayload: JSON.stringify(draft('a', 1, 'He followed me')) });
  expect(await words()).toEqual({ a: 'He followed me' });
  expect(JSON.stringify(await rows.getAllDraftRows())).not.toContain('followed');
});

// Each row gives the id in the database, the id in the list and the expected one. The database is
// asked first, and an id without a draft is passed over: gone and a give a.
test.each([
  ['the database names', 'b', 'a', 'b'],
  ['the list names, when the other is gone', 'gone', 'a', 'a'],
  ['nobody names', 'gone', 'gone', null],
])('the active draft is the one that %s', async (_, inDatabase, inList, expected) => {
  await draftStorage.setDrafts([draft('a', 1), draft('b', 1)]);
  await rows.setKeyValue(ACTIVE_DRAFT_ID_KEY, await encryptLocalDataString(ACTIVE_DRAFT_ID_KEY, inDatabase));
  // A state that nobody knows counts as none.
  await rows.setKeyValue(DRAFT_STORAGE_V2_MIGRATION_STATE_KEY, '{"version":1}');
  phone.keyValues.set(ACTIVE_DRAFT_ID_KEY, inList);
  startAgain();
  await draftStorage.getAllDrafts();
  expect(draftStorage.getCachedActiveDraftId()).toBe(expected);
  // With no active draft the old pointer must leave the database too, or the id of a missing draft
  // would stay there.
  expect((await rows.getKeyValue(ACTIVE_DRAFT_ID_KEY)) === null).toBe(expected === null);
});
