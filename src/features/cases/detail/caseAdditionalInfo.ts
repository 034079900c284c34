// Notes that a person adds to a case after sending it. They stay on this phone, encrypted, in one record for each case,
// together with the one that is being typed.
import { z } from 'zod';
import { registerAppResetHandler } from '~/core/appReset';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { absentIfKeyLost } from '~/core/storage/localDataKey';
import { parseStored } from '~/core/storage/parseStored';
import { createPersonalWriteQueue } from '~/core/storage/personalWriteQueue';
import { CASE_NOTES_KEY_PREFIX } from '~/core/storage/storageKeys';
import { randomText } from '~/features/drafts/files/randomText';
import { CASE_INFO_COPY as COPY } from '~/i18n/casesCopy';
import type { OfflineDataRecord } from '../offlineRecords';

export const CASE_ADDITIONAL_INFO_RECORD_PREFIX = 'case_additional_info_';
export const CASE_ADDITIONAL_INFO_REMOTE_UNAVAILABLE_REASON = COPY.remoteUnavailable;

/**
 * Only a bad `id` or date makes an entry invalid; the other fields listed here fall back to a
 * default. The loose object keeps keys it doesn't list, such as `source`, when a record is read
 * and written back.
 */
const entrySchema = z.looseObject({
  id: z.string(),
  caseId: z.string().catch(''),
  draftId: z.string().nullish().catch(null),
  body: z.string().catch(''),
  /** This version only saves; "sent", "queued" and "failed" are read too. */
  status: z.string().catch('saved_local'),
  createdAt: z.coerce.date(),
  updatedAt: z.coerce.date(),
  networkState: z.string().catch('unknown'),
  remoteState: z.string().catch('unavailable'),
});
export type CaseAdditionalInfoEntry = z.infer<typeof entrySchema>;

const typedSchema = z.object({ typed: z.string() });

export type CaseAdditionalInfoSaveResult = {
  entry: CaseAdditionalInfoEntry;
  outcome: 'saved_local';
  remoteSendAvailable: false;
  userMessage: string;
};

type InfoRecord = OfflineDataRecord<CaseAdditionalInfoEntry[]> & { typed?: string };

/**
 * Adding a note and keeping typed text both read a record, change it and write it whole. Run at
 * the same time, the later write could wipe out the earlier one, so they take turns here.
 */
const inTurn = createPersonalWriteQueue();
const recordId = (caseId: string) => CASE_ADDITIONAL_INFO_RECORD_PREFIX + encodeURIComponent(caseId);
/**
 * The prefix is also how `getAllCaseAdditionalInfo` finds these records among the other keys.
 */
const keyOf = (caseId: string) => CASE_NOTES_KEY_PREFIX + encodeURIComponent(caseId);

/**
 * A key lost for good turns into "no record", so that the case can be written again. Other
 * failures still reject.
 */
const read = (key: string) => encryptedKeyValueStore.getItem(key).catch(absentIfKeyLost);

export const newestFirst = (entries: readonly CaseAdditionalInfoEntry[]) =>
  [...entries].sort((a, b) => b.createdAt.getTime() - a.createdAt.getTime());

/**
 * Unreadable JSON gives an empty list and a noted failure, while an invalid entry is dropped alone
 * and its neighbours stay.
 */
function parse(text: string | null): CaseAdditionalInfoEntry[] {
  if (!text) return [];
  try {
    const { data } = JSON.parse(text);
    return Array.isArray(data) ? newestFirst(data.flatMap((entry) => entrySchema.safeParse(entry).data ?? [])) : [];
  } catch (error) {
    noteFailure('case additional info store parse failed', error);
    return [];
  }
}

/**
 * An empty list can also mean that reading failed; unlike `getTypedCaseInfo`, this doesn't reject.
 */
export async function getCaseAdditionalInfo(caseId: string): Promise<CaseAdditionalInfoEntry[]> {
  if (!caseId.trim()) return [];
  try {
    return parse(await read(keyOf(caseId)));
  } catch (error) {
    noteFailure('case additional info load failed', error);
    return [];
  }
}

/** What a full phone did not take, by case. */
const typedInMemory = new Map<string, string>();
// Otherwise text typed before a reset would still be returned after it.
registerAppResetHandler(() => typedInMemory.clear());

/** What somebody was typing when they left or the phone closed the app. Rejects while it can't be read. */
export async function getTypedCaseInfo(caseId: string): Promise<string> {
  const unstored = typedInMemory.get(caseId);
  // An empty string counts too: the person cleared the text, and the older stored one must not
  // come back.
  if (unstored !== undefined) return unstored;
  const text = await inTurn(() => read(keyOf(caseId)));
  return (text && parseStored(typedSchema, text)?.typed) || '';
}

/** An empty text removes what was kept. */
export function keepTypedCaseInfo(caseId: string, typed: string): Promise<void> {
  // Set before the write has its turn, so a reader gets the newest text at once, and it survives
  // here if the write fails.
  typedInMemory.set(caseId, typed);
  return inTurn(async () => {
    const data = parse(await read(keyOf(caseId)));
    // Empty text is left out of the record, but the notes are written back. With neither text nor
    // notes, the record goes.
    if (typed || data.length > 0) await writeRecord(caseId, data, new Date(), typed || undefined);
    else await encryptedKeyValueStore.removeItem(keyOf(caseId));
    // Newer text may have arrived meanwhile. After "a" and then "ab", the write of "a" leaves "ab"
    // in memory for its own write to clear.
    if (typedInMemory.get(caseId) === typed) typedInMemory.delete(caseId);
  });
}

/**
 * Replaces the whole record: callers pass in the notes they have just read, and call it from
 * within `inTurn`.
 */
async function writeRecord(
  caseId: string,
  data: CaseAdditionalInfoEntry[],
  lastModified: Date,
  typed?: string,
): Promise<void> {
  const record: InfoRecord = { id: recordId(caseId), data, lastModified, synced: true, pendingSync: false, typed };
  await encryptedKeyValueStore.setItem(keyOf(caseId), JSON.stringify(record));
}

/** The notes of all cases. */
export async function getAllCaseAdditionalInfo(): Promise<CaseAdditionalInfoEntry[]> {
  try {
    const keys = await encryptedKeyValueStore.getAllKeys();
    const own = keys.filter((key) => key.startsWith(CASE_NOTES_KEY_PREFIX));
    // One read that rejects makes the whole list empty, not just that case.
    return newestFirst((await Promise.all(own.map(read))).flatMap(parse));
  } catch (error) {
    noteFailure('case additional info list failed', error);
    return [];
  }
}

export async function addCaseAdditionalInfo({
  caseId: givenId,
  draftId = null,
  body: givenBody,
  source = 'case_detail',
  networkState = 'unknown',
  now = new Date(),
}: {
  caseId: string;
  draftId?: string | null;
  body: string;
  source?: string;
  networkState?: string;
  now?: Date;
}): Promise<CaseAdditionalInfoSaveResult> {
  const caseId = givenId.trim();
  const body = givenBody.trim();
  // Both checks stand outside the `try`, so their messages aren't replaced by the general "not
  // saved" one.
  if (!caseId) throw new Error(COPY.errors.noCase);
  if (!body) throw new Error(COPY.errors.empty);
  // The random part keeps ids apart when two notes are made in the same millisecond.
  const entry: CaseAdditionalInfoEntry = {
    id: `case_info_${now.getTime()}_${randomText(6)}`,
    caseId,
    draftId,
    body,
    status: 'saved_local',
    source,
    createdAt: now,
    updatedAt: now,
    networkState,
    remoteState: 'unavailable',
    remoteReason: CASE_ADDITIONAL_INFO_REMOTE_UNAVAILABLE_REASON,
    syncQueueId: null,
    failureReason: null,
  };
  try {
    await inTurn(async () => {
      // A record that can't be decrypted at the moment is not overwritten.
      const before = parse(await read(keyOf(caseId)));
      // No typed text is passed on, so saving a note also removes the stored text in progress.
      await writeRecord(caseId, newestFirst([entry, ...before]), now);
    });
  } catch (error) {
    noteFailure('case additional info save failed', error);
    throw new Error(COPY.errors.notSaved);
  }
  return { entry, outcome: 'saved_local', remoteSendAvailable: false, userMessage: COPY.savedMessage };
}
