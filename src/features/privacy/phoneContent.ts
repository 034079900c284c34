// Replaces all data on the phone with other data. The old data is kept until the new is complete, so that an error, or
// an app that was closed in between, leaves the old data in place.
import { z } from 'zod';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import {
  decryptLocalDataString,
  encryptLocalDataString,
  isEncryptedActivePersistenceKey,
} from '~/core/storage/localEncryption';
import {
  DRAFT_STORAGE_KEY,
  LEGACY_SETTINGS_KEY,
  PRIVACY_DELETE_OUTCOME_KEY,
  RESTORE_UNDO_KEY,
} from '~/core/storage/storageKeys';
import { offlineSyncManager } from '~/features/cases/offlineSyncManager';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { hydrateDraft } from '~/features/drafts/store/draftCodec';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { keyValueStore } from '~/phone/keyValueStore';
import { secureStore } from '~/phone/secureStore';
import { LocalBackupError } from './backupError';
import { isKeyValueStoreBackupKey, type PhoneContent } from './backupStores';
import { isSecureStoreAvailable } from './exportStores';

/** The stored values, still encrypted, including those that can't be decrypted. */
export type PhoneState = {
  drafts: ReportDraft[];
  keyValues: [key: string, stored: string][];
  settings: string | null;
};

const UNDO_TRIES = 3;

/** Only the draft store writes this key; it keeps drafts there that it can't read. */
const isOurs = (key: string) => isKeyValueStoreBackupKey(key) && key !== DRAFT_STORAGE_KEY;

export function stateOf({ drafts, keyValues, settings }: PhoneContent): PhoneState {
  return {
    drafts,
    keyValues: keyValues.filter(({ key }) => isOurs(key)).map(({ key, stored }) => [key, stored]),
    settings,
  };
}

/** Encrypts everything for this phone before anything is written. */
export async function sealedState(
  drafts: ReportDraft[],
  values: ReadonlyMap<string, string>,
  settings: string | null,
): Promise<PhoneState> {
  const keyValues = await Promise.all(
    [...values]
      .filter(([key]) => isOurs(key))
      .map(
        async ([key, text]): Promise<[string, string]> => [
          key,
          isEncryptedActivePersistenceKey(key) ? await encryptLocalDataString(key, text) : text,
        ],
      ),
  );
  return { drafts, keyValues, settings };
}

/**
 * Afterwards the phone holds `next`. If that fails, it holds `before` again, and the error has a message for the
 * person.
 */
export async function replacePhoneState(before: PhoneState, next: PhoneState): Promise<void> {
  await keyValueStore.set(RESTORE_UNDO_KEY, await toUndoRecord(before, next));
  try {
    await writeState(next, before);
    await reload();
    // A deletion that was cut off before would otherwise go on at the next start, and take what was restored.
    await keyValueStore.removeMany([RESTORE_UNDO_KEY, PRIVACY_DELETE_OUTCOME_KEY]);
  } catch (error) {
    noteFailure('restore failed; putting the previous data back', error);
    await undo(before, next).catch((undoError) => {
      noteFailure('the previous data could not be put back', undoError);
      throw new LocalBackupError(
        'restore_failed',
        'Backup restore failed and the previous local data could not be fully recovered. Stop using restore and contact support.',
      );
    });
    throw new LocalBackupError(
      'restore_failed',
      'Backup restore failed. The previous local KoraLune data was restored.',
    );
  }
}

/**
 * For the start of the app, before anybody sees what a cut-off restore left. Reports written since then stay, whatever the
 * phone's clock says: it may not have worked at the last start. False when there was nothing to undo.
 */
export async function undoInterruptedRestore(): Promise<boolean> {
  const record = await keyValueStore.get(RESTORE_UNDO_KEY);
  if (record === null) return false;
  const { before, replacing } = await fromUndoRecord(record);
  const known = new Set([...before.drafts.map(markOf), ...replacing]);
  const newer = (await draftStorage.getAllDrafts()).filter((draft) => !known.has(markOf(draft)));
  const older = before.drafts.filter(({ id }) => !newer.some((draft) => draft.id === id));
  await undo({ ...before, drafts: [...newer, ...older] });
  return true;
}

async function undo(before: PhoneState, next?: PhoneState): Promise<void> {
  await tryAgain(() => writeState(before, next));
  // Values that could not be decrypted before the restore can't be now either.
  await tryAgain(reload).catch((error) => noteFailure('the previous data could not be loaded again', error));
  await tryAgain(() => keyValueStore.remove(RESTORE_UNDO_KEY));
}

async function tryAgain(work: () => Promise<void>): Promise<void> {
  for (let tries = 1; tries < UNDO_TRIES; tries += 1) {
    try {
      return await work();
    } catch {
      // Tries once more, because there is no other way back.
    }
  }
  await work();
}

async function writeState({ drafts, keyValues, settings }: PhoneState, replaced?: PhoneState): Promise<void> {
  const kept = new Set(keyValues.map(([key]) => key));
  if (keyValues.length > 0) await keyValueStore.setMany(keyValues);
  const superfluous = (await keyValueStore.keys()).filter((key) => isOurs(key) && !kept.has(key));
  if (superfluous.length > 0) await keyValueStore.removeMany(superfluous);
  await writeDrafts(drafts, replaced?.drafts ?? []);
  if (settings !== null) await secureStore.set(LEGACY_SETTINGS_KEY, settings);
  else if (await isSecureStoreAvailable()) await secureStore.remove(LEGACY_SETTINGS_KEY);
}

/**
 * A report that would not open for a moment is left alone by the draft store, and would then stand among the others: so one that
 * was to go is written over again. What comes back from the quarantine stays.
 */
async function writeDrafts(drafts: readonly ReportDraft[], replaced: readonly ReportDraft[]): Promise<void> {
  await draftStorage.setDrafts(drafts);
  const known = new Set([...drafts, ...replaced].map(({ id }) => id));
  const now = await draftStorage.getAllDrafts();
  const others = now.filter(({ id }) => !known.has(id));
  const marks = (list: readonly ReportDraft[]) =>
    JSON.stringify(list.map(({ id, updatedAt }) => [id, updatedAt]).sort());
  if (marks(now) !== marks([...drafts, ...others])) await draftStorage.setDrafts([...drafts, ...others]);
}

/** Tells the stores to read again, because they would otherwise write old values from memory. */
async function reload(): Promise<void> {
  await offlineSyncManager.rehydrateFromStorage();
}

const undoSchema = z.object({
  keyValues: z.array(z.tuple([z.string(), z.string()])),
  /** Encrypted, because it must not be readable here if it isn't elsewhere. */
  rest: z.string(),
});
const restSchema = z.object({
  drafts: z.array(z.unknown()),
  settings: z.string().nullable(),
  /** The reports that the restore writes. */
  replacing: z.array(z.string()).catch([]),
});

/** One state of one report. */
const markOf = ({ id, updatedAt }: ReportDraft) => `${id} ${updatedAt.getTime()}`;

async function toUndoRecord({ keyValues, drafts, settings }: PhoneState, next: PhoneState): Promise<string> {
  const replacing = next.drafts.map(markOf);
  const rest = await encryptLocalDataString(RESTORE_UNDO_KEY, JSON.stringify({ drafts, settings, replacing }));
  return JSON.stringify({ keyValues, rest } satisfies z.infer<typeof undoSchema>);
}

async function fromUndoRecord(text: string): Promise<{ before: PhoneState; replacing: string[] }> {
  const { keyValues, rest } = undoSchema.parse(JSON.parse(text));
  const { drafts, settings, replacing } = restSchema.parse(
    JSON.parse(await decryptLocalDataString(RESTORE_UNDO_KEY, rest)),
  );
  return { replacing, before: { keyValues, drafts: drafts.map(hydrateDraft), settings } };
}
