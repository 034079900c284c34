// The database file for the drafts. It only handles rows; their content is encrypted.
import { passOn } from '~/core/diagnostics/noteFailure';
import { readAgain } from '~/core/storage/readAgain';
import { ACTIVE_DRAFT_ID_KEY } from '~/core/storage/storageKeys';
import type { Database } from '~/phone/contracts';
import { database } from '~/phone/database';
import type { DraftRecordRow, StoredDraftRow } from './draftCodec';

const FILE_NAME = 'koralune-local-drafts.db';

/**
 * Runs at each opening, so every statement must be harmless when repeated. `IF NOT EXISTS` also
 * means that a changed column here would not reach a table that already exists. The index serves
 * the list that is sorted by `updated_at`.
 */
const SETTINGS = `
PRAGMA journal_mode = WAL;
CREATE TABLE IF NOT EXISTS incident_draft_records (
  id TEXT PRIMARY KEY NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  status TEXT,
  current_step TEXT,
  encrypted_payload TEXT NOT NULL
);
CREATE TABLE IF NOT EXISTS local_kv (
  key TEXT PRIMARY KEY NOT NULL,
  value TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_incident_draft_records_updated_at ON incident_draft_records (updated_at DESC);
PRAGMA user_version = 1;`;

/**
 * `excluded` is the row that was to be inserted. A known id gets all its other columns
 * overwritten, `created_at` included, so the caller must pass the original creation time if it is
 * to survive.
 */
const UPSERT_DRAFT = `
INSERT INTO incident_draft_records (id, created_at, updated_at, status, current_step, encrypted_payload)
VALUES (?, ?, ?, ?, ?, ?)
ON CONFLICT (id) DO UPDATE SET
  created_at = excluded.created_at,
  updated_at = excluded.updated_at,
  status = excluded.status,
  current_step = excluded.current_step,
  encrypted_payload = excluded.encrypted_payload`;

const UPSERT_VALUE = `
INSERT INTO local_kv (key, value, updated_at) VALUES (?, ?, ?)
ON CONFLICT (key) DO UPDATE SET value = excluded.value, updated_at = excluded.updated_at`;

/**
 * Null means that the phone has no database. If the settings fail, the whole opening fails, so
 * nobody gets a connection without tables.
 */
async function openDatabase(): Promise<Database | null> {
  const opened = await database.open(FILE_NAME);
  await opened?.exec(SETTINGS);
  return opened;
}

/**
 * Takes the database or a transaction, so that single writes and bulk replacements store a row in
 * the same way. A missing status or step becomes null, since the statement needs a value for each
 * placeholder.
 */
async function upsertDraft(to: Database, row: DraftRecordRow): Promise<void> {
  const { id, createdAt, updatedAt, status, currentStep, encryptedPayload } = row;
  await to.run(UPSERT_DRAFT, id, createdAt, updatedAt, status ?? null, currentStep ?? null, encryptedPayload);
}

/**
 * Call it only inside a transaction: it deletes everything first, and a failing row would
 * otherwise leave the drafts half replaced. If an id occurs twice in `rows`, the last one wins.
 */
async function replaceDrafts(tx: Database, rows: readonly DraftRecordRow[]): Promise<void> {
  await tx.run('DELETE FROM incident_draft_records');
  for (const row of rows) await upsertDraft(tx, row);
}

/**
 * The column refuses null, so null can serve here as the order to delete the key.
 */
async function setValue(to: Database, key: string, value: string | null): Promise<void> {
  if (value === null) await to.run('DELETE FROM local_kv WHERE key = ?', key);
  else await to.run(UPSERT_VALUE, key, value, new Date().toISOString());
}

/** If the phone has no database, reads return nothing and writes do nothing. */
export class LocalDraftDatabase {
  /**
   * The promise is kept, not its result, so calls that arrive during the opening wait for the same
   * one.
   */
  private opening: Promise<Database | null> | undefined;

  private open(): Promise<Database | null> {
    this.opening ??= openDatabase().catch((error) => {
      // Without this, one failed opening would be handed to every later call. An opening that ends
      // in null is kept, however, so a phone without a database is asked only once.
      this.opening = undefined;
      return passOn('local draft database open failed')(error);
    });
    return this.opening;
  }

  /**
   * The query is passed on as a function, so that it can be run more than once. That suits only
   * work that changes nothing; writes do not go through here.
   */
  private async read<T>(work: (opened: Database) => Promise<T>): Promise<T | null> {
    const opened = await this.open();
    return opened && readAgain(() => work(opened));
  }

  /**
   * False means no database. An opening that fails rejects instead, so the two cases can be told
   * apart.
   */
  async isAvailable(): Promise<boolean> {
    return (await this.open()) !== null;
  }

  async getDraftCount(): Promise<number> {
    const row = await (await this.open())?.first<{ count: number }>(
      'SELECT COUNT(*) AS count FROM incident_draft_records',
    );
    // COUNT gives a row even for an empty table, so the fallback covers only the phone without a
    // database.
    return row?.count ?? 0;
  }

  /** Newest first. */
  async getAllDraftRows(): Promise<StoredDraftRow[]> {
    // The times are compared as text. That gives the right order as long as all are ISO strings in
    // UTC, such as `2026-01-03T00:00:00.000Z`.
    const rows = await this.read((opened) =>
      opened.all<StoredDraftRow>('SELECT * FROM incident_draft_records ORDER BY updated_at DESC'),
    );
    return rows ?? [];
  }

  async getDraftRow(id: string): Promise<StoredDraftRow | null> {
    const row = await this.read((opened) =>
      opened.first<StoredDraftRow>('SELECT * FROM incident_draft_records WHERE id = ?', id),
    );
    return row ?? null;
  }

  async upsertDraftRow(row: DraftRecordRow): Promise<void> {
    const opened = await this.open();
    if (opened) await upsertDraft(opened, row);
  }

  async replaceDraftRows(rows: readonly DraftRecordRow[]): Promise<void> {
    // If one row is refused, the deletion is undone as well and the old drafts remain. The work
    // must use `tx`, not the opened database.
    await (await this.open())?.transaction((tx) => replaceDrafts(tx, rows));
  }

  /** The drafts, the active one and the word that all older stores have been moved: all of it or nothing. */
  async commitLegacyDraftMigration(
    rows: readonly DraftRecordRow[],
    activeDraftId: string | null,
    stateKey: string,
    state: string,
  ): Promise<void> {
    const opened = await this.open();
    // Doing nothing, as the other writes do, would let the caller believe that the older stores
    // had been moved.
    if (!opened) throw new Error('The native draft database is unavailable.');
    await opened.transaction(async (tx) => {
      await replaceDrafts(tx, rows);
      // Null removes an active id that may point to a draft that was just replaced.
      await setValue(tx, ACTIVE_DRAFT_ID_KEY, activeDraftId);
      await setValue(tx, stateKey, state);
    });
  }

  async deleteDraftRow(id: string): Promise<void> {
    await (await this.open())?.run('DELETE FROM incident_draft_records WHERE id = ?', id);
  }

  async clearDraftRows(): Promise<void> {
    await (await this.open())?.run('DELETE FROM incident_draft_records');
  }

  async getKeyValue(key: string): Promise<string | null> {
    const row = await this.read((opened) =>
      opened.first<{ value: string }>('SELECT value FROM local_kv WHERE key = ?', key),
    );
    // Null stands for a missing key as well as for a missing database.
    return row?.value ?? null;
  }

  async setKeyValue(key: string, value: string): Promise<void> {
    const opened = await this.open();
    if (opened) await setValue(opened, key, value);
  }

  async removeKeyValue(key: string): Promise<void> {
    const opened = await this.open();
    if (opened) await setValue(opened, key, null);
  }

  async clearKeyValues(): Promise<void> {
    await (await this.open())?.run('DELETE FROM local_kv');
  }

  async clearAllDraftData(): Promise<void> {
    // One transaction for both tables, so that no active id outlives the drafts.
    await (await this.open())?.transaction(async (tx) => {
      await tx.run('DELETE FROM incident_draft_records');
      await tx.run('DELETE FROM local_kv');
    });
  }

  /** Also rebuilds the file and empties its journal, so that neither contains deleted data. */
  async purgeAllDraftData(): Promise<void> {
    await this.clearAllDraftData();
    const opened = await this.open();
    // VACUUM cannot run inside a transaction, so these steps follow the deletion one by one. This
    // one carries the deletion from the journal into the file and cuts the journal to zero length.
    await opened?.exec('PRAGMA wal_checkpoint(TRUNCATE)');
    // Deleted rows can linger in free pages; the rebuilt file has none.
    await opened?.exec('VACUUM');
    // In WAL mode the rebuilt pages go through the journal too, so it has to be emptied a second
    // time.
    await opened?.exec('PRAGMA wal_checkpoint(TRUNCATE)');
  }
}

export const localDraftDatabase = new LocalDraftDatabase();
