// The conversations that live on this phone only: one sealed list for each person, the latest first.
import { z } from 'zod';
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { parseStored } from '~/core/storage/parseStored';
import { CHAT_LOCAL_SESSIONS_KEY_PREFIX, CHAT_MESSAGES_KEY_PREFIX } from '~/core/storage/storageKeys';
import { randomText } from '~/features/drafts/files/randomText';
import { keyValueStore } from '~/phone/keyValueStore';
import { inTurn, readChatEntry } from './chatEntries';

export const LOCAL_CHAT_SESSION_PREFIX = 'local-legal-aid';
/** Whoever uses the app without an account. */
export const DEFAULT_LOCAL_CHAT_OWNER_ID = 'local-device';
export const LOCAL_CHAT_SESSION_INDEX_KEY_PREFIX = CHAT_LOCAL_SESSIONS_KEY_PREFIX;
export const LOCAL_CHAT_MODE = 'legal-aid-local';

const recordSchema = z.looseObject({
  id: z.string().refine(isLocalChatSessionId),
  ownerId: z.string(),
  mode: z.string(),
  createdAt: z.string(),
  lastActivity: z.string(),
  syncStatus: z
    .string()
    .nullish()
    .transform((status) => status ?? 'local-only'),
  /** In its name, which stays when others come and go. */
  number: z.number().optional().catch(undefined),
  /** Of a conversation on the chat server that the record stands for. */
  remoteSessionId: z.string().optional().catch(undefined),
});
export type LocalChatSessionRecord = z.output<typeof recordSchema>;

export function normalizeLocalOwnerId(owner: unknown): string {
  const text = typeof owner === 'string' ? owner.trim() : '';
  return (text || DEFAULT_LOCAL_CHAT_OWNER_ID).replace(/[^A-Za-z0-9._-]/g, '_');
}

/** The conversation that a person finds who has none yet. */
export function getLocalChatSessionId(owner: unknown): string {
  return `${LOCAL_CHAT_SESSION_PREFIX}-${normalizeLocalOwnerId(owner)}`;
}

export function createLocalChatSessionId(owner: unknown, time = new Date()): string {
  return `${getLocalChatSessionId(owner)}-${time.getTime()}-${randomText(6)}`;
}

export function isLocalChatSessionId(id: unknown): id is string {
  return typeof id === 'string' && id.startsWith(`${LOCAL_CHAT_SESSION_PREFIX}-`);
}

/** Nothing is stored yet. */
export function createLocalChatSessionRecord(owner: unknown): LocalChatSessionRecord {
  const now = new Date();
  return newRecord(createLocalChatSessionId(owner, now), owner, now);
}

/**
 * Rejects while the store is out of reach. Includes conversations whose messages were stored but whose record was not,
 * as on a full phone: nobody would find them otherwise.
 */
export async function listLocalChatSessionRecords(owner: unknown): Promise<LocalChatSessionRecord[]> {
  const records = await readRecords(indexKey(owner));
  const first = getLocalChatSessionId(owner);
  const unlisted = (await keyValueStore.keys())
    .filter((key) => key.startsWith(CHAT_MESSAGES_KEY_PREFIX + first))
    .map((key) => key.slice(CHAT_MESSAGES_KEY_PREFIX.length))
    .filter((id) => /^(-\d+-\w+)?$/.test(id.slice(first.length)) && !records.some((record) => record.id === id));
  return withNumbers([...unlisted.map((id) => newRecord(id, owner, new Date())), ...records]);
}

/** Never rejects. */
export async function upsertLocalChatSessionRecord(record: LocalChatSessionRecord): Promise<void> {
  await change(record.ownerId, (records) => {
    const number = record.number ?? records.find(({ id }) => id === record.id)?.number;
    return [{ ...record, ...(number && { number }) }, ...without(records, record.id)];
  }).catch(noteFailedSave);
}

/** Never rejects. */
export async function touchLocalChatSessionRecord(owner: unknown, id: string, time = new Date()): Promise<void> {
  if (!isLocalChatSessionId(id)) return;
  await change(owner, (records) => {
    const known = records.find((record) => record.id === id) ?? newRecord(id, owner, time);
    return [{ ...known, lastActivity: time.toISOString() }, ...without(records, id)];
  }).catch(noteFailedSave);
}

/** Rejects when the record stays. */
export function deleteLocalChatSessionRecord(owner: unknown, id: string): Promise<void> {
  return change(owner, (records) => without(records, id));
}

/** The same for whatever stands for a conversation on the chat server. */
export function deleteLocalChatSessionRecordForRemoteSession(owner: unknown, remoteSessionId: string): Promise<void> {
  return change(owner, (records) => records.filter((record) => record.remoteSessionId !== remoteSessionId));
}

const indexKey = (owner: unknown) => LOCAL_CHAT_SESSION_INDEX_KEY_PREFIX + normalizeLocalOwnerId(owner);
const noteFailedSave = (error: unknown) => warnOfFailure('local chat session index save failed', error);

function without(records: readonly LocalChatSessionRecord[], id: string): LocalChatSessionRecord[] {
  return records.filter((record) => record.id !== id);
}

function newRecord(id: string, owner: unknown, time: Date): LocalChatSessionRecord {
  const now = time.toISOString();
  const ownerId = normalizeLocalOwnerId(owner);
  return { id, ownerId, mode: LOCAL_CHAT_MODE, createdAt: now, lastActivity: now, syncStatus: 'local-only' };
}

/** A list that can't be read for now is never written over. */
function change(
  owner: unknown,
  update: (records: LocalChatSessionRecord[]) => LocalChatSessionRecord[],
): Promise<void> {
  const key = indexKey(owner);
  return inTurn(key, async (write) => {
    const records = withNumbers(update(withNumbers(await readRecords(key))));
    await write(key, JSON.stringify(sortLocalSessionRecords(records)));
  });
}

export function nextNumber(sessions: readonly { number?: number }[]): number {
  return Math.max(0, ...sessions.map(({ number = 0 }) => number)) + 1;
}

/** Those from before there were numbers get theirs in the order in which they were begun. */
function withNumbers(records: readonly LocalChatSessionRecord[]): LocalChatSessionRecord[] {
  const numbers = new Map<string, number>();
  let next = nextNumber(records);
  const nameless = records.filter(({ number }) => !number);
  for (const { id } of nameless.sort((one, other) => Date.parse(one.createdAt) - Date.parse(other.createdAt))) {
    numbers.set(id, next);
    next += 1;
  }
  return records.map((record) => ({ ...record, number: record.number ?? numbers.get(record.id) }));
}

/** Damaged text counts as an empty list, a damaged record as absent. */
async function readRecords(key: string): Promise<LocalChatSessionRecord[]> {
  const text = await readChatEntry(key);
  const elements = (text && parseStored(z.array(z.unknown()), text)) || [];
  return sortLocalSessionRecords(elements.flatMap((element) => recordSchema.safeParse(element).data ?? []));
}

/** The latest first; a time that nobody can read counts as the oldest. */
function sortLocalSessionRecords(records: readonly LocalChatSessionRecord[]): LocalChatSessionRecord[] {
  const timeOf = ({ lastActivity }: LocalChatSessionRecord) => Date.parse(lastActivity) || 0;
  return [...records].sort((one, other) => timeOf(other) - timeOf(one));
}
