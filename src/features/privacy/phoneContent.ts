// Replaces all data on the phone with other data. The old data is kept until the new is complete, so that an error, or
// an app that was closed in between, leaves the old data in place.
import { z } from 'zod';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import {
  decryptLocalDataString,
  encryptLocalDataString,
  isEncryptedActivePersistenceKey,
} from '~/core/storage/localEncryption';
import { readSettingsText, writeSettingsText } from '~/core/storage/settingsText';
import { DRAFT_STORAGE_KEY, PRIVACY_DELETE_OUTCOME_KEY, RESTORE_UNDO_KEY } from '~/core/storage/storageKeys';
import { offlineSyncManager } from '~/features/cases/offlineSyncManager';
import { isPieceOf } from '~/features/chat/storage/storedMessages';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { hydrateDraft } from '~/features/drafts/store/draftCodec';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { workflowManager } from '~/features/drafts/store/workflowManager';
import { crypto } from '~/phone/crypto';
import { keyValueStore } from '~/phone/keyValueStore';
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
  const [beforeTrace, nextTrace] = [traceOf(before), traceOf(next)];
  await keyValueStore.set(RESTORE_UNDO_KEY, await toUndoRecord(before, nextTrace));
  try {
    await exchange(beforeTrace, next);
    await reload();
    // A deletion that was cut off before would otherwise go on at the next start, and take what was restored.
    await keyValueStore.removeMany([RESTORE_UNDO_KEY, PRIVACY_DELETE_OUTCOME_KEY]);
  } catch (error) {
    noteFailure('restore failed; putting the previous data back', error);
    await undo(nextTrace, before).catch((undoError) => {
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
 * For the start of the app, before anybody sees what a cut-off restore left, and before the next backup or restore. False when there
 * was nothing to undo.
 */
export async function undoInterruptedRestore(): Promise<boolean> {
  const record = await keyValueStore.get(RESTORE_UNDO_KEY);
  if (record === null) return false;
  const { before, next, replacing } = await fromUndoRecord(record);
  await undo(next ?? (await traceOfNow(replacing)), before);
  return true;
}

async function undo(next: Trace, before: PhoneState): Promise<void> {
  await tryAgain(() => exchange(next, before));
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

/** By which the content of a state is known again, so that what was written since can be told from it. */
const traceSchema = z.object({
  values: z.record(z.string(), z.string()).catch({}),
  drafts: z.array(z.string()).catch([]),
  settings: z.string().nullable().catch(null),
});
type Trace = z.infer<typeof traceSchema>;

const traceOf = ({ keyValues, drafts, settings }: PhoneState): Trace => ({
  values: Object.fromEntries(keyValues.map(([key, stored]) => [key, crypto.sha256(stored)])),
  drafts: drafts.map(markOf),
  settings: settings && crypto.sha256(settings),
});

/**
 * Replaces what is of one state by the other. What is of neither was written meanwhile, whatever the phone's clock says, and stays;
 * what was deleted meanwhile stays deleted.
 */
async function exchange(from: Trace, to: PhoneState): Promise<void> {
  const wanted = new Map(to.keyValues);
  const isOfFrom = (stored: string | null, trace: string | null | undefined) =>
    stored === null ? !trace : crypto.sha256(stored) === trace;
  const written: [string, string][] = [];
  const removed: string[] = [];
  const newer: string[] = [];
  for (const key of new Set([...wanted.keys(), ...(await keyValueStore.keys()).filter(isOurs)])) {
    const stored = await keyValueStore.get(key);
    const next = wanted.get(key);
    if (stored === (next ?? null)) continue;
    if (!isOfFrom(stored, from.values[key])) {
      if (stored !== null) newer.push(key);
    } else if (next === undefined) removed.push(key);
    else written.push([key, next]);
  }
  // A conversation that went on meanwhile keeps its older messages too.
  const left = removed.filter((key) => !newer.some((entry) => isPieceOf(key, entry)));
  if (written.length > 0) await keyValueStore.setMany(written);
  if (left.length > 0) await keyValueStore.removeMany(left);
  await exchangeDrafts(from, to.drafts);
  if (to.settings === null && !(await isSecureStoreAvailable())) return;
  const settings = await readSettingsText();
  if (settings === to.settings || !isOfFrom(settings, from.settings)) return;
  await writeSettingsText(to.settings);
}

/**
 * A report that would not open for a moment is left alone by the draft store, and would then stand among the others: so one that
 * was to go is written over again. What comes back from the quarantine stays.
 */
async function exchangeDrafts(from: Trace, to: readonly ReportDraft[]): Promise<void> {
  const known = new Set([...from.drafts, ...to.map(markOf)]);
  const merge = (now: readonly ReportDraft[]) => {
    const newer = now.filter((draft) => !known.has(markOf(draft)));
    return [...newer, ...to.filter(({ id }) => !newer.some((draft) => draft.id === id))];
  };
  await draftStorage.replaceDrafts(merge);
  const now = await draftStorage.getAllDrafts();
  const marks = (drafts: readonly ReportDraft[]) => drafts.map(markOf).sort().join();
  if (marks(now) !== marks(merge(now))) await draftStorage.replaceDrafts(merge);
}

/** Tells the stores to read again, because they would otherwise write old values from memory. */
async function reload(): Promise<void> {
  await offlineSyncManager.rehydrateFromStorage();
  await workflowManager.rehydrateFromStorage();
}

const undoSchema = z.object({
  keyValues: z.array(z.tuple([z.string(), z.string()])),
  /** Encrypted, because it must not be readable here if it isn't elsewhere. */
  rest: z.string(),
});
const restSchema = z.object({
  drafts: z.array(z.unknown()),
  settings: z.string().nullable(),
  /** What the restore writes. */
  next: traceSchema.optional(),
  /** Of that, earlier versions noted only the reports. */
  replacing: z.array(z.string()).catch([]),
});

async function traceOfNow(drafts: string[]): Promise<Trace> {
  const keys = (await keyValueStore.keys()).filter(isOurs);
  const values = await Promise.all(keys.map(async (key) => [key, (await keyValueStore.get(key)) ?? ''] as const));
  const settings = await readSettingsText();
  return { ...traceOf({ keyValues: values.map(([key, value]) => [key, value]), drafts: [], settings }), drafts };
}

/** One state of one report. */
const markOf = ({ id, updatedAt }: ReportDraft) => `${id} ${updatedAt.getTime()}`;

async function toUndoRecord({ keyValues, drafts, settings }: PhoneState, next: Trace): Promise<string> {
  const rest = await encryptLocalDataString(RESTORE_UNDO_KEY, JSON.stringify({ drafts, settings, next }));
  return JSON.stringify({ keyValues, rest } satisfies z.infer<typeof undoSchema>);
}

async function fromUndoRecord(text: string): Promise<{ before: PhoneState; next?: Trace; replacing: string[] }> {
  const { keyValues, rest } = undoSchema.parse(JSON.parse(text));
  const { drafts, settings, next, replacing } = restSchema.parse(
    JSON.parse(await decryptLocalDataString(RESTORE_UNDO_KEY, rest)),
  );
  return { next, replacing, before: { keyValues, drafts: drafts.map(hydrateDraft), settings } };
}
