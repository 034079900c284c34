/*
 * Tests the row store for drafts with real SQL on the phone's test database: upserts,
 * transactions, purging, a failed open and a phone that has no database. Some tests look past the
 * class, at the calls it made or at the file through a connection of their own.
 */
import { phone } from 'tests/phone';
import { database } from '~/phone/database';
import type { DraftRecordRow } from './draftCodec';
import { LocalDraftDatabase } from './localDraftDatabase';

/**
 * The day fills one digit, so it must be 1 to 9. It sets both times, and thereby the place in the
 * list.
 */
const row = (id: string, day: number, payload = 'sealed'): DraftRecordRow => {
  const time = `2026-01-0${day}T00:00:00.000Z`;
  return { id, createdAt: time, updatedAt: time, status: null, currentStep: null, encryptedPayload: payload };
};

let drafts: LocalDraftDatabase;
const ids = async () => (await drafts.getAllDraftRows()).map(({ id }) => id);

// A new instance has not opened anything yet, so no test inherits the connection of another.
beforeEach(() => {
  drafts = new LocalDraftDatabase();
});
afterEach(() => jest.restoreAllMocks());

test('keeps one row for each draft, newest first, and one value for each key', async () => {
  // Both calls come before the file is open and must share one opening.
  await Promise.all([drafts.isAvailable(), drafts.isAvailable()]);
  expect(phone.calls('database.open')).toHaveLength(1);
  await drafts.upsertDraftRow(row('a', 1));
  await drafts.upsertDraftRow(row('b', 2));
  // The update moves `a` from day 1 to day 3 and so ahead of `b`, without adding a row.
  await drafts.upsertDraftRow(row('a', 3, 'newer'));
  expect(await ids()).toEqual(['a', 'b']);
  expect(await drafts.getDraftRow('a')).toMatchObject({ encrypted_payload: 'newer', status: null });
  expect(await drafts.getDraftCount()).toBe(2);
  await drafts.setKeyValue('x', '1');
  await drafts.setKeyValue('x', '2');
  expect(await drafts.getKeyValue('x')).toBe('2');
  await drafts.removeKeyValue('x');
  expect(await drafts.getKeyValue('x')).toBeNull();
  await drafts.deleteDraftRow('a');
  await drafts.clearKeyValues();
  await drafts.clearDraftRows();
  expect(await ids()).toEqual([]);
});

test('replaces everything or nothing', async () => {
  await drafts.upsertDraftRow(row('a', 1));
  await drafts.setKeyValue('incident_active_draft_id', 'sealed');
  // The cast gets a null past the type check, so that the database itself refuses the row after
  // the old ones were deleted and `b` was inserted.
  const impossible = { ...row('c', 1), encryptedPayload: null as unknown as string };
  await expect(drafts.replaceDraftRows([row('b', 1), impossible])).rejects.toThrow('NOT NULL');
  await expect(drafts.commitLegacyDraftMigration([impossible], null, 'state', 'done')).rejects.toThrow('NOT NULL');
  expect(await ids()).toEqual(['a']);
  await drafts.commitLegacyDraftMigration([row('b', 1)], null, 'state', 'done');
  expect(await ids()).toEqual(['b']);
  // A null active id deletes the stored one.
  expect(await drafts.getKeyValue('incident_active_draft_id')).toBeNull();
  expect(await drafts.getKeyValue('state')).toBe('done');
});

test('a purge leaves no remnants in the file or its journal', async () => {
  // Large enough to fill many pages, which a plain DELETE would leave in the file as free ones.
  await drafts.upsertDraftRow(row('a', 1, 'x'.repeat(100_000)));
  await drafts.purgeAllDraftData();
  const connection = await database.open('koralune-local-drafts.db');
  expect(await connection?.first('PRAGMA wal_checkpoint')).toMatchObject({ log: 0 });
  expect(await connection?.first('PRAGMA freelist_count')).toEqual({ freelist_count: 0 });
  expect(await ids()).toEqual([]);
});

test('a database that does not open is tried again', async () => {
  // Only the first attempt fails. The same instance must not hold on to that failure.
  phone.fail('database.exec', new Error('disk busy'), { times: 1 });
  await expect(drafts.isAvailable()).rejects.toThrow('disk busy');
  expect(await drafts.isAvailable()).toBe(true);
});

test('a phone without a database has no drafts there', async () => {
  jest.spyOn(database, 'open').mockResolvedValue(null);
  await drafts.upsertDraftRow(row('a', 1));
  await drafts.setKeyValue('x', '1');
  await drafts.purgeAllDraftData();
  expect([await drafts.isAvailable(), await ids(), await drafts.getDraftCount()]).toEqual([false, [], 0]);
  // The migration is the exception among the writes: it must not pass for done when nothing was
  // stored.
  await expect(drafts.commitLegacyDraftMigration([], null, 'state', 'done')).rejects.toThrow('unavailable');
});
