// Chooses where the drafts are stored in this run of the app: in the database, or in the key-value store if the
// database doesn't open.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { assertDeviceBoundLocalEncryptionAvailable } from '~/core/storage/localDataKey';
import { readAgain } from '~/core/storage/readAgain';
import { ActiveDraftPointer } from './activeDraftPointer';
import { DatabaseDrafts } from './databaseDrafts';
import { DeviceKeyFailures } from './deviceKeyFailures';
import { DraftQuarantine } from './draftQuarantine';
import { migrateDraftStorage } from './draftStorageMigration';
import { FallbackDrafts } from './fallbackDrafts';
import type { LocalDraftDatabase } from './localDraftDatabase';

/** A database that didn't open is tried again at most this often. */
const LOOK_AGAIN_MS = 2000;

export type DraftBackend = DatabaseDrafts | FallbackDrafts;

/** What one run of the app knows about the stored drafts. */
export class DraftBackends {
  readonly keyFailures = new DeviceKeyFailures();
  readonly quarantine = new DraftQuarantine();
  readonly pointer = new ActiveDraftPointer(this.keyFailures);
  private readonly database: LocalDraftDatabase;
  private readonly rows: DatabaseDrafts;
  private readonly list = new FallbackDrafts(this.keyFailures, this.quarantine);
  private chosen: DraftBackend | undefined;
  private isMigrated = false;
  /** The database exists but doesn't open, so its drafts can't be shown now. New ones are kept in the list meanwhile. */
  isDatabaseClosed = false;
  private lastLook = 0;

  constructor(database: LocalDraftDatabase) {
    this.database = database;
    this.rows = new DatabaseDrafts(database, this.keyFailures, this.quarantine);
  }

  get unreadableCount(): number {
    return this.rows.unreadableCount + this.list.unreadableCount + this.quarantine.count;
  }

  async ensureReady(): Promise<DraftBackend> {
    await readAgain(assertDeviceBoundLocalEncryptionAvailable);
    if (!this.chosen || (this.isDatabaseClosed && Date.now() - this.lastLook >= LOOK_AGAIN_MS)) {
      this.chosen = await this.choose();
    }
    if (this.chosen === this.rows && !this.isMigrated) {
      await migrateDraftStorage(this.database, this.rows, this.list, this.pointer);
      this.isMigrated = true;
    }
    return this.chosen;
  }

  private async choose(): Promise<DraftBackend> {
    const look = () => this.database.isAvailable();
    try {
      const hasDatabase = await (this.isDatabaseClosed ? look() : readAgain(look));
      this.isDatabaseClosed = false;
      return hasDatabase ? this.rows : this.list;
    } catch (error) {
      noteFailure('native draft database did not open', error);
      this.isDatabaseClosed = true;
      this.lastLook = Date.now();
      return this.list;
    }
  }
}
