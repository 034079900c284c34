// Lists the records that a backup contains, and reads them for a backup or before a restore.
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { LocalEncryptionKeyUnavailableError } from '~/core/storage/localDataKey';
import { readSettingsText } from '~/core/storage/settingsText';
import { answersFor, DRAFT_ROW_ENCRYPTION_KEY_PREFIX, LEGACY_SETTINGS_KEY } from '~/core/storage/storageKeys';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { keyValueStore } from '~/phone/keyValueStore';
import { secureStore } from '~/phone/secureStore';
import { isLongerThan } from './backupEnvelope';
import { compareText } from './compareText';
import { readEveryReport, readForFile, readOpened, readReports } from './exportStores';

/** The value is never encrypted here. */
export type LocalBackupStoreRecord = { key: string; value: string };

/** The name under which a backup stores all drafts. */
export const DRAFTS_RECORD_KEY = `sqlite:${DRAFT_ROW_ENCRYPTION_KEY_PREFIX}`;
/** The name under which a backup stores the settings from the keystore. */
export const SETTINGS_RECORD_KEY = `secure_store:${LEGACY_SETTINGS_KEY}`;

export const MAX_STORE_RECORDS = 10_000;
const MAX_KEY_BYTES = 256;
const MAX_VALUE_BYTES = 32 * 1024 ** 2;

export const isKeyValueStoreBackupKey = (key: string): boolean => answersFor(key)?.isBackedUp ?? false;

export function isBackupKey(key: string): boolean {
  return key === DRAFTS_RECORD_KEY || key === SETTINGS_RECORD_KEY || isKeyValueStoreBackupKey(key);
}

/** Checked when saving and when restoring, so that every saved backup can be restored. */
export function isRestorableRecord({ key, value }: LocalBackupStoreRecord): boolean {
  return isBackupKey(key) && !isLongerThan(key, MAX_KEY_BYTES) && !isLongerThan(value, MAX_VALUE_BYTES);
}

/** Throws if anything can't be read, because an incomplete backup would only be noticed when it is needed. */
export async function collectBackupStores(): Promise<LocalBackupStoreRecord[]> {
  const drafts = await readEveryReport();
  const records: (readonly [key: string, value: string | null])[] = [
    [DRAFTS_RECORD_KEY, drafts.length > 0 ? JSON.stringify(drafts) : null],
    ...(await readForFile(isKeyValueStoreBackupKey)),
    [SETTINGS_RECORD_KEY, await readSettings()],
  ];
  return records
    .flatMap(([key, value]) => (value === null ? [] : [{ key, value }]))
    .sort((a, b) => compareText(a.key, b.key));
}

/** The record on this phone. If it can't be decrypted, `text` is `null` and `stored` is the encrypted value. */
export type StoredValue = { key: string; stored: string; text: string | null };
export type PhoneContent = { drafts: ReportDraft[]; keyValues: StoredValue[]; settings: string | null };

/**
 * Doesn't throw for values that can never be decrypted: restoring a backup is the remedy for a lost key. While the key is only out of
 * reach it does, or a restore would bring back what the person has withdrawn since.
 */
export async function readPhoneContent(): Promise<PhoneContent> {
  const drafts = await readReports();
  const keys = (await keyValueStore.keys()).filter(isKeyValueStoreBackupKey);
  const keyValues = await Promise.all(
    keys.map(async (key): Promise<StoredValue[]> => {
      // Decrypting comes first, because it also encrypts plain values of older versions.
      const text = await readOpened(key).catch((error) => {
        if (error instanceof LocalEncryptionKeyUnavailableError && !error.invalidated) throw error;
        warnOfFailure('a stored value could not be opened before a restore', error);
        return null;
      });
      const stored = await keyValueStore.get(key);
      return stored === null ? [] : [{ key, stored, text }];
    }),
  );
  return { drafts, keyValues: keyValues.flat(), settings: await readSettings() };
}

/** Rejects while the phone gives no answer: then nobody knows whether there are any. */
async function readSettings(): Promise<string | null> {
  return (await secureStore.isAvailable?.()) === false ? null : readSettingsText();
}
