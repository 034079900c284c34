// Reads the decrypted content of a backup. Nothing is used before everything was checked.
import { DRAFT_STORAGE_KEY } from '~/core/storage/storageKeys';
import { joinPieces } from '~/features/chat/storage/storedMessages';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { hydrateDraft } from '~/features/drafts/store/draftCodec';
import { isRecord, isTime, parseJson } from './backupEnvelope';
import { LocalBackupError } from './backupError';
import { DRAFTS_RECORD_KEY, isRestorableRecord, type LocalBackupStoreRecord, MAX_STORE_RECORDS } from './backupStores';

/**
 * What a restore gets to work with. The drafts are already hydrated, the other values are still
 * text.
 */
export type BackupContent = {
  drafts: ReportDraft[];
  /** All other records, by key. */
  values: Map<string, string>;
  itemCount: number;
};

const corrupt = (message: string) => new LocalBackupError('corrupt_file', message);

/**
 * Checks from the outside in: JSON, schema version, frame, then each record. The version comes
 * before the frame, so that another schema is reported as unsupported and not as corrupt.
 */
export function parseBackupPayload(text: string): BackupContent {
  const payload = parseJson(text, 'The backup payload could not be parsed.');
  if (!isRecord(payload)) throw corrupt('The backup payload is unreadable.');
  if (payload.schemaVersion !== 1) {
    throw new LocalBackupError(
      'unsupported_version',
      'This KoraLune backup schema is not supported by this app build.',
    );
  }
  const { app, stores, createdAt } = payload;
  if (app !== 'KoraLune' || !Array.isArray(stores) || stores.length > MAX_STORE_RECORDS || !isTime(createdAt)) {
    throw corrupt('The backup payload is not a valid KoraLune local backup.');
  }
  const records = new Map<string, string>();
  for (const store of stores as unknown[]) {
    // A key that occurs twice is refused, because the later value would silently replace the
    // earlier one in the map.
    if (!isStoreRecord(store) || !isRestorableRecord(store) || records.has(store.key)) {
      throw corrupt('The backup contains an unsupported local data key.');
    }
    records.set(store.key, store.value);
  }
  // Drafts can be stored under either key. If both are there, `DRAFTS_RECORD_KEY` wins and the
  // other record is dropped below.
  const drafts = records.get(DRAFTS_RECORD_KEY) ?? records.get(DRAFT_STORAGE_KEY);
  // Taken before the draft records are removed and pieces are joined, so it counts stored records:
  // one record with 20 drafts and two others give 3.
  const itemCount = records.size;
  for (const key of [DRAFTS_RECORD_KEY, DRAFT_STORAGE_KEY]) records.delete(key);
  return { values: joinPieces(records), drafts: drafts === undefined ? [] : parseBackupDrafts(drafts), itemCount };
}

function isStoreRecord(value: unknown): value is LocalBackupStoreRecord {
  return isRecord(value) && typeof value.key === 'string' && typeof value.value === 'string';
}

export function parseBackupDrafts(text: string): ReportDraft[] {
  const drafts = parseJson(text, 'The backup draft database payload is unreadable.');
  if (!Array.isArray(drafts)) throw corrupt('The backup draft database payload is invalid.');
  // One invalid draft rejects the whole backup, so that no restore leaves out a draft without
  // saying so.
  return drafts.map((draft: unknown) => {
    if (!isRecord(draft) || typeof draft.id !== 'string') throw corrupt('The backup contains an invalid local draft.');
    if (!isTime(draft.createdAt) || !isTime(draft.updatedAt)) {
      throw corrupt('The backup contains an invalid local draft timestamp.');
    }
    try {
      return hydrateDraft(draft);
    } catch {
      throw corrupt('The backup contains an invalid local draft.');
    }
  });
}
