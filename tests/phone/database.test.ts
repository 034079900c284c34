/*
 * Checks the pretended database through the app's own interface: rollback, isolation between
 * connections, and a clean start after a reset. Each test opens the same file name by `drafts`,
 * which creates the table only if it is missing.
 */
import { phone } from 'tests/phone';
import { database } from '~/phone/database';

async function drafts() {
  const db = await database.open('drafts.db');
  if (!db) throw new Error('no database');
  // With a write-ahead log, readers go on seeing the last committed state while another connection
  // writes; the second test needs this.
  await db.exec('PRAGMA journal_mode = WAL; CREATE TABLE IF NOT EXISTS drafts (id TEXT PRIMARY KEY, sealed BLOB)');
  return db;
}

test('a transaction is kept as a whole or not at all, and survives a restart', async () => {
  const db = await drafts();
  await db.transaction((tx) => tx.run('INSERT INTO drafts VALUES (?, ?)', 'a', new Uint8Array([1, 2])));
  const failing = db.transaction(async (tx) => {
    await tx.run('DELETE FROM drafts');
    expect(await tx.all('SELECT * FROM drafts')).toEqual([]);
    throw new Error('the app stumbled');
  });
  await expect(failing).rejects.toThrow('the app stumbled');
  const again = await drafts();
  expect(await again.all('SELECT * FROM drafts')).toStrictEqual([{ id: 'a', sealed: new Uint8Array([1, 2]) }]);
  expect(await again.first('SELECT * FROM drafts WHERE id = ?', 'b')).toBeNull();
});

test('while a transaction writes, others read what was there and cannot write', async () => {
  const db = await drafts();
  await db.transaction(async (tx) => {
    await tx.run('INSERT INTO drafts (id) VALUES (?)', 'a');
    expect(await db.all('SELECT id FROM drafts')).toEqual([]);
    // Awaited inside the transaction, because the write lock that the insert took is gone once it
    // commits.
    await expect(db.run('DELETE FROM drafts')).rejects.toThrow('locked');
  });
  expect(await db.all('SELECT id FROM drafts')).toEqual([{ id: 'a' }]);
});

test('a new phone has no drafts', async () => {
  await (await drafts()).run('INSERT INTO drafts (id) VALUES (?)', 'a');
  // The reset closes the connection and deletes the file, so `drafts` has to open anew.
  phone.reset();
  expect(await (await drafts()).all('SELECT id FROM drafts')).toEqual([]);
});
