// The drafts in the phone's database, each in an encrypted row. A row that can't be decrypted is kept and never
// overwritten.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { assertLocalEncryptionWorks } from '~/core/storage/localEncryption';
import type { ReportDraft } from '../record/draftRecord';
import { type DeviceKeyFailures, isKeyFailure } from './deviceKeyFailures';
import {
  type DraftRecordRow,
  draftFromDatabaseRow,
  draftRowEncryptionKey,
  draftToDatabaseRow,
  type StoredDraftRow,
} from './draftCodec';
import { type DraftQuarantine, fingerprint, type QuarantineEntry } from './draftQuarantine';
import type { LocalDraftDatabase } from './localDraftDatabase';

export class DatabaseDrafts {
  /** The rows that could not be decrypted at the last read, by id. */
  private readonly unreadable = new Map<string, StoredDraftRow>();
  private readonly database: LocalDraftDatabase;
  private readonly keyFailures: DeviceKeyFailures;
  private readonly quarantine: DraftQuarantine;

  constructor(database: LocalDraftDatabase, keyFailures: DeviceKeyFailures, quarantine: DraftQuarantine) {
    this.database = database;
    this.keyFailures = keyFailures;
    this.quarantine = quarantine;
  }

  readonly values = {
    get: (key: string) => this.database.getKeyValue(key),
    set: (key: string, value: string) => this.database.setKeyValue(key, value),
    remove: (key: string) => this.database.removeKeyValue(key),
  };

  get unreadableCount(): number {
    return this.unreadable.size;
  }

  isUnreadable(id: string): boolean {
    return this.unreadable.has(id);
  }

  async readAll({ allowPlain = false } = {}): Promise<ReportDraft[]> {
    const rows = await this.database.getAllDraftRows();
    const drafts = await this.open(rows, allowPlain);
    const ids = new Set(rows.map(({ id }) => id));
    for (const id of this.unreadable.keys()) if (!ids.has(id)) this.unreadable.delete(id);
    return drafts;
  }

  async read(id: string): Promise<ReportDraft | null> {
    const row = await this.database.getDraftRow(id);
    if (!row) this.unreadable.delete(id);
    const [draft] = await this.open(row ? [row] : []);
    return draft ?? null;
  }

  private async open(rows: readonly StoredDraftRow[], allowPlain = false): Promise<ReportDraft[]> {
    const drafts: ReportDraft[] = [];
    const openings = rows.map(async (row) => {
      const [opened] = await Promise.allSettled([draftFromDatabaseRow(row, allowPlain)]);
      return { row, opened };
    });
    const outcomes = await Promise.all(openings);
    // While nothing opens, a good draft must not be counted as one that never will.
    if (outcomes.some(({ opened }) => opened.status === 'rejected' && !isKeyFailure(opened.reason))) {
      await assertLocalEncryptionWorks();
    }
    for (const { row, opened } of outcomes) {
      if (opened.status === 'fulfilled') {
        drafts.push(opened.value);
        this.unreadable.delete(row.id);
        this.keyFailures.noteOpened();
      } else {
        if ((await this.keyFailures.classify(opened.reason)) === 'retry') throw opened.reason;
        if (!this.unreadable.has(row.id)) noteFailure('draft row could not be opened; skipping it', opened.reason);
        this.unreadable.set(row.id, row);
      }
    }
    return drafts;
  }

  async write(draft: ReportDraft): Promise<void> {
    await this.database.upsertDraftRow(await draftToDatabaseRow(draft));
  }

  async remove(id: string): Promise<void> {
    await this.database.deleteDraftRow(id);
    this.unreadable.delete(id);
  }

  async replaceAll(drafts: readonly ReportDraft[]): Promise<void> {
    await this.readAll();
    await this.database.replaceDraftRows(await this.rowsWith(drafts));
  }

  /**
   * The whole table with these drafts in it, newly sealed: rows that do not open are carried along, and set aside where
   * a draft takes their place.
   */
  async rowsWith(drafts: readonly ReportDraft[]): Promise<DraftRecordRow[]> {
    const ids = new Set(drafts.map(({ id }) => id));
    const unreadable = [...this.unreadable.values()];
    await this.quarantine.add(unreadable.filter(({ id }) => ids.has(id)).map(toQuarantineEntry));
    const kept = unreadable.filter(({ id }) => !ids.has(id)).map(toRecordRow);
    return [...(await Promise.all(drafts.map(draftToDatabaseRow))), ...kept];
  }

  /** Moves rows that could not be decrypted to the quarantine. */
  async setUnreadableAside(): Promise<void> {
    await this.quarantine.add([...this.unreadable.values()].map(toQuarantineEntry));
    for (const id of [...this.unreadable.keys()]) await this.remove(id);
  }
}

function toQuarantineEntry({ id, encrypted_payload: payload }: StoredDraftRow): QuarantineEntry {
  return { aad: draftRowEncryptionKey(id), payload, fp: fingerprint(payload) };
}

function toRecordRow(row: StoredDraftRow): DraftRecordRow {
  return {
    id: row.id,
    createdAt: row.created_at,
    updatedAt: row.updated_at,
    status: row.status,
    currentStep: row.current_step,
    encryptedPayload: row.encrypted_payload,
  };
}
