// Creates one encrypted file with the data on this phone, for a new phone or after a lost key. Only the person's
// passphrase opens it.

import { noteFailure } from '~/core/diagnostics/noteFailure';
import { runPrivacyTask } from '~/core/privacyTask';
import { findGeneratedFiles, timeInFileName } from '~/features/drafts/files/generatedFiles';
import { files } from '~/phone/files';
import { MAX_PAYLOAD_BYTES, sealBackup, validateKdfIterations, validatePassphrase } from './backupEnvelope';
import { LocalBackupError } from './backupError';
import { type BackupProgress, runStep } from './backupProgress';
import {
  collectBackupStores,
  isRestorableRecord,
  type LocalBackupStoreRecord,
  MAX_STORE_RECORDS,
} from './backupStores';
import { undoInterruptedRestore } from './phoneContent';

/**
 * Only a description that goes into the payload and the result. `collectBackupStores` decides what
 * is really read, so a change there has to be repeated here by hand.
 */
export const LOCAL_BACKUP_INCLUDED_STORES = [
  'local drafts',
  'offline queue and cached packets',
  'chat offline cache and retry queue',
  'report workflow state',
  'onboarding, quick-exit, decoy, and device stealth safety settings',
  'privacy consent history and retention policy selection',
] as const;

export const LOCAL_BACKUP_EXCLUDED_STORES = [
  'auth sessions and tokens',
  'remote or cloud records',
  'navigation state',
  'runtime configuration and provider catalog cache',
  'raw media file bytes outside KeyValueStore',
] as const;

export const BACKUP_SCOPE = {
  includedStores: LOCAL_BACKUP_INCLUDED_STORES,
  excludedStores: LOCAL_BACKUP_EXCLUDED_STORES,
} as const;

/**
 * `parseBackupPayload` reads this shape back. It checks the version, the app, the time and the
 * stores, but ignores the two lists.
 */
export type LocalBackupPayload = {
  schemaVersion: 1;
  app: 'KoraLune';
  createdAt: string;
  stores: LocalBackupStoreRecord[];
  includedStores: readonly string[];
  excludedStores: readonly string[];
};

/**
 * `itemCount` counts records, and all drafts together are one record. `size` is absent if the
 * phone doesn't report it.
 */
export type LocalBackupResult = {
  filePath: string;
  size?: number;
  itemCount: number;
  includedStores: readonly string[];
  excludedStores: readonly string[];
};

type BackupOptions = BackupProgress & { passphrase: string; iterations?: number; now?: Date; fileName?: string };

/** Writes the file only if everything could be read and encrypted. */
export async function createLocalEncryptedBackup(options: BackupOptions): Promise<LocalBackupResult> {
  // Both checks come before the task starts, so wrong options are refused without reading any
  // data.
  validatePassphrase(options.passphrase);
  if (options.iterations !== undefined) validateKdfIterations(options.iterations);
  return runPrivacyTask('backup', () => writeBackup(options));
}

async function writeBackup({ now, fileName, ...options }: BackupOptions): Promise<LocalBackupResult> {
  // The undo has to finish before the records are collected, so that they are read from the state
  // it leaves behind.
  const stores = await runStep(options, 'reading', async () => {
    await undoInterruptedRestore();
    return collectBackupStores();
  });
  if (stores.length === 0) {
    throw new LocalBackupError('empty_backup', 'There is no local KoraLune data to back up on this device.');
  }
  // One moment for the payload, the header and the file name, so the three agree.
  const createdAt = (now ?? new Date()).toISOString();
  const payload: LocalBackupPayload = { schemaVersion: 1, app: 'KoraLune', createdAt, stores, ...BACKUP_SCOPE };
  const bytes = new TextEncoder().encode(JSON.stringify(payload));
  // The same limits on records that `parseBackupPayload` applies. Without them a backup could be
  // saved that is refused when it is needed.
  const fits =
    bytes.length <= MAX_PAYLOAD_BYTES && stores.length <= MAX_STORE_RECORDS && stores.every(isRestorableRecord);
  if (!fits) {
    throw new LocalBackupError('backup_too_large', 'Local KoraLune data is too large for one backup file.');
  }
  // `options` still carries `onStep` and `signal`, so `sealBackup` reports its own steps and can
  // be cancelled between them. Missing iterations fall back to its default.
  const text = await sealBackup(bytes, { ...options, createdAt });
  const { documents } = files;
  if (!documents) {
    throw new LocalBackupError('file_unavailable', 'Local document storage is not available on this device.');
  }
  // `runStep` looks at the signal before this step but not after it, so a file that was written is
  // never reported as cancelled.
  return runStep(options, 'writing', async () => {
    const filePath = documents + (fileName ?? `koralune_local_backup_${timeInFileName(createdAt)}.klbackup`);
    try {
      await files.write(filePath, text);
    } catch (error) {
      // Half a backup can't be opened, and takes room on a phone that has none left.
      await files.remove(filePath).catch((failure) => noteFailure('unfinished backup could not be removed', failure));
      // The caller gets the error of the write, even if removing the file failed as well.
      throw error;
    }
    const { size } = await files.info(filePath);
    // Runs only once the new file is written, so a failed backup never costs the person the
    // previous one. A failure here is only noted, because the new backup is complete.
    await removeOlderBackups(filePath).catch((error) => noteFailure('older backups could not be removed', error));
    return { filePath, ...(size !== undefined && { size }), itemCount: stores.length, ...BACKUP_SCOPE };
  });
}

/** Those that were saved to no folder. The newest holds all that they did. */
async function removeOlderBackups(newest: string): Promise<void> {
  // The ending keeps other generated files, such as a readable `.json` export, from being deleted
  // along with the old backups.
  const older = (await findGeneratedFiles()).filter((uri) => uri.endsWith('.klbackup') && uri !== newest);
  await Promise.all(older.map((uri) => files.remove(uri)));
}
