// Chooses where the drafts are stored in this run of the app: in the database, or in the key-value store if the
// database doesn't open.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { wait } from '~/core/startupTiming';
import { assertDeviceBoundLocalEncryptionAvailable } from '~/core/storage/localDataKey';
import { ActiveDraftPointer } from './activeDraftPointer';
import { DatabaseDrafts } from './databaseDrafts';
import { DeviceKeyFailures } from './deviceKeyFailures';
import { DraftQuarantine } from './draftQuarantine';
import { migrateDraftStorage } from './draftStorageMigration';
import { FallbackDrafts } from './fallbackDrafts';
import type { LocalDraftDatabase } from './localDraftDatabase';

/**
 * A busy phone may fail to open the database for a moment. Giving up too early would hide all reports until the next
 * start.
 */
const RETRY_PAUSES_MS = [100, 400];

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
  /** The database exists but doesn't open, so its drafts can't be shown in this run of the app. */
  isDatabaseClosed = false;

  constructor(database: LocalDraftDatabase) {
    this.database = database;
    this.rows = new DatabaseDrafts(database, this.keyFailures, this.quarantine);
  }

  get unreadableCount(): number {
    return this.rows.unreadableCount + this.list.unreadableCount + this.quarantine.count;
  }

  async ensureReady(): Promise<DraftBackend> {
    await assertDeviceBoundLocalEncryptionAvailable();
    this.chosen ??= await this.choose();
    if (this.chosen === this.rows && !this.isMigrated) {
      await migrateDraftStorage(this.database, this.rows, this.list, this.pointer);
      this.isMigrated = true;
    }
    return this.chosen;
  }

  private async choose(): Promise<DraftBackend> {
    for (const pause of [...RETRY_PAUSES_MS, null]) {
      try {
        return (await this.database.isAvailable()) ? this.rows : this.list;
      } catch (error) {
        noteFailure('native draft database did not open', error);
      }
      if (pause !== null) await wait(pause);
    }
    this.isDatabaseClosed = true;
    return this.list;
  }
}
