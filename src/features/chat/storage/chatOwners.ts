// Chats belong to a person: they are deleted when the person signs out, and move along when a guest gets an account.
import { z } from 'zod';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import {
  CHAT_GUEST_KEY,
  CHAT_LOCAL_SESSIONS_KEY_PREFIX,
  CHAT_MESSAGES_KEY,
  CHAT_MESSAGES_KEY_PREFIX,
  CHAT_OLDER_MESSAGES_KEY_PREFIX,
  MESSAGE_RETRY_QUEUE_KEY,
  MESSAGE_RETRY_QUEUE_KEY_PREFIX,
} from '~/core/storage/storageKeys';
import { files } from '~/phone/files';
import { keyValueStore } from '~/phone/keyValueStore';
import { mapStoredChatMessage } from '../chatMessage';
import { ChatErrorHandler } from './ChatErrorHandler';
import { CHAT_ATTACHMENTS_FOLDER, getAttachmentFolder, namesIn, removeAttachmentFolder } from './chatAttachments';
import { endChatWrites, tellChatEntriesChanged } from './chatEntries';
import {
  DEFAULT_LOCAL_CHAT_OWNER_ID,
  deleteLocalChatSessionRecord,
  getLocalChatSessionId,
  type LocalChatSessionRecord,
  listLocalChatSessionRecords,
  normalizeLocalOwnerId,
  upsertLocalChatSessionRecord,
} from './localChatSessions';

const CHAT_KEYS: readonly string[] = [CHAT_MESSAGES_KEY, MESSAGE_RETRY_QUEUE_KEY, CHAT_GUEST_KEY];
const CHAT_KEY_PREFIXES = [
  CHAT_MESSAGES_KEY_PREFIX,
  CHAT_OLDER_MESSAGES_KEY_PREFIX,
  CHAT_LOCAL_SESSIONS_KEY_PREFIX,
  MESSAGE_RETRY_QUEUE_KEY_PREFIX,
];

/** Needs no key, so that a busy keystore keeps nothing for the next person. Rejects when something stays. */
export async function removeAllChats(): Promise<void> {
  await endChatWrites();
  const keys = await encryptedKeyValueStore.getAllKeys();
  await encryptedKeyValueStore.multiRemove(
    keys.filter((key) => CHAT_KEYS.includes(key) || CHAT_KEY_PREFIXES.some((prefix) => key.startsWith(prefix))),
  );
  if (files.documents) await files.remove(files.documents + CHAT_ATTACHMENTS_FOLDER);
  tellChatEntriesChanged();
}

/** Whether somebody has written in a chat. Assumed if it can't be read. */
export async function hasChatWords(): Promise<boolean> {
  try {
    for (const key of await keyValueStore.keys()) {
      if (!key.startsWith(CHAT_MESSAGES_KEY_PREFIX)) continue;
      if (isWrittenIn(await ChatErrorHandler.loadMessagesOffline(key.slice(CHAT_MESSAGES_KEY_PREFIX.length))))
        return true;
    }
    return false;
  } catch {
    return true;
  }
}

const isWrittenIn = (messages: readonly unknown[]) =>
  messages.some((message) => mapStoredChatMessage(message, 'local-only')?.role === 'user');

/** The records of accounts without a name, of whoever uses the app without one, and of those whose chats were restored here. */
async function readGuests(person: string): Promise<string[]> {
  const owner = normalizeLocalOwnerId(person);
  const noted = ((await keyValueStore.get(CHAT_GUEST_KEY)) ?? '').split(' ');
  return [...new Set([DEFAULT_LOCAL_CHAT_OWNER_ID, ...noted])].filter((guest) => guest && guest !== owner);
}

/**
 * An account without a name may end on the server, and restored chats bear the id of another phone's account. Only this note says
 * then which chats are this person's. Rejects on a full phone.
 */
export async function noteGuest(person: string): Promise<void> {
  const owner = normalizeLocalOwnerId(person);
  const noted = ((await keyValueStore.get(CHAT_GUEST_KEY)) ?? '').split(' ').filter(Boolean);
  if (owner === DEFAULT_LOCAL_CHAT_OWNER_ID || noted.includes(owner)) return;
  await keyValueStore.set(CHAT_GUEST_KEY, [...noted, owner].join(' '));
}

/**
 * Gives an account what its person wrote as a guest, and a guest what they wrote in an account without a name that has ended.
 * Cut off in the middle, or by a full phone, it is finished the next time; `listChatsOf` finds everything meanwhile.
 */
export async function settleChatOwner(person: string, isGuest: boolean): Promise<void> {
  // The noted ids stand side by side, so none may hold a space.
  const owner = normalizeLocalOwnerId(person);
  let noted = (await keyValueStore.get(CHAT_GUEST_KEY)) ?? '';
  async function noteGuests(ids: readonly string[]) {
    const text = ids.join(' ');
    if (text === noted) return;
    noted = text;
    await (text ? keyValueStore.set(CHAT_GUEST_KEY, text) : keyValueStore.remove(CHAT_GUEST_KEY));
  }
  const isNameless = isGuest && owner !== DEFAULT_LOCAL_CHAT_OWNER_ID;
  const others = noted.split(' ').filter((guest) => guest && guest !== owner);
  await noteGuests(isNameless ? [...others, owner] : others);
  for (const guest of await readGuests(owner)) {
    for (const record of await listLocalChatSessionRecords(guest)) await bringAlong(record, guest, owner);
  }
  await noteGuests(isNameless ? [owner] : []);
}

/** The person's own, and those of a guest that could not be brought along yet. */
export async function listChatsOf(owner: string): Promise<LocalChatSessionRecord[]> {
  const own = await listLocalChatSessionRecords(owner);
  const left: LocalChatSessionRecord[] = [];
  for (const guest of await readGuests(owner)) {
    for (const record of await listLocalChatSessionRecords(guest)) {
      const isCopied = own.some(({ id }) => id === idWith(owner, own, record, guest));
      if (!isCopied && isWrittenIn(await ChatErrorHandler.loadMessagesOffline(record.id))) left.push(record);
    }
  }
  return [...own, ...left];
}

/** `person` is who is here: what they wrote as a guest may still be stored as the guest's. Rejects when something of it stays. */
export async function deleteLocalChat(
  { id, ownerId }: Pick<LocalChatSessionRecord, 'id' | 'ownerId'>,
  person: string,
): Promise<void> {
  await removeCutOffCopy(id, ownerId, person);
  // What it was copied from goes first, or it would be brought along again.
  const own = await listLocalChatSessionRecords(ownerId);
  for (const guest of await readGuests(ownerId)) {
    for (const record of await listLocalChatSessionRecords(guest)) {
      if (idWith(ownerId, own, record, guest) === id) await removeChat(record);
    }
  }
  await removeChat({ id, ownerId });
}

/** A full phone may have kept a part of a guest's chat from coming along. A copy that is listed is a whole conversation. */
async function removeCutOffCopy(id: string, guest: string, person: string): Promise<void> {
  if (normalizeLocalOwnerId(guest) === normalizeLocalOwnerId(person)) return;
  const record = (await listLocalChatSessionRecords(guest)).find((each) => each.id === id);
  const own = await listLocalChatSessionRecords(person);
  const copyId = record && idWith(person, own, record, guest);
  if (copyId && own.every((mine) => mine.id !== copyId)) await removeContent(copyId);
}

async function removeChat({ id, ownerId }: Pick<LocalChatSessionRecord, 'id' | 'ownerId'>): Promise<void> {
  await removeContent(id);
  await deleteLocalChatSessionRecord(ownerId, id);
}

async function removeContent(id: string): Promise<void> {
  await removeAttachmentFolder(id);
  await ChatErrorHandler.clearOfflineMessages(id);
  await ChatErrorHandler.clearRetryQueue(id);
}

/** The old id belongs to the next guest. */
function copyIdOf({ id, createdAt }: LocalChatSessionRecord, guest: string, owner: string): string {
  const rest = id.slice(getLocalChatSessionId(guest).length) || `-${Date.parse(createdAt) || 0}-guest`;
  return getLocalChatSessionId(owner) + rest;
}

/** Whoever comes back finds one conversation again, also when its first copy could not be removed here. */
function idWith(
  owner: string,
  own: readonly LocalChatSessionRecord[],
  record: LocalChatSessionRecord,
  guest: string,
): string {
  return own.find((mine) => copyIdOf(mine, owner, guest) === record.id)?.id ?? copyIdOf(record, guest, owner);
}

async function bringAlong(record: LocalChatSessionRecord, guest: string, owner: string): Promise<void> {
  const messages = await ChatErrorHandler.loadMessagesOffline(record.id);
  const own = await listLocalChatSessionRecords(owner);
  if (isWrittenIn(messages)) await copyConversation(record, messages, idWith(owner, own, record, guest), owner);
  await removeChat({ id: record.id, ownerId: guest });
}

async function copyConversation(record: LocalChatSessionRecord, messages: unknown[], id: string, owner: string) {
  const copy = { ...record, id, ownerId: owner, number: undefined };
  const from = getAttachmentFolder(record.id);
  const to = getAttachmentFolder(copy.id);
  let moved = messages;
  if (from && to) {
    const names = await namesIn(from);
    if (names.length > 0) await files.makeFolder(to);
    for (const name of names) await files.copy(from + name, to + name);
    moved = JSON.parse(JSON.stringify(messages).replaceAll(from, to));
  }
  const isSaved = await addMissing(copy.id, moved);
  // Listed without its words, it would hide the one that has them.
  if (isSaved) await upsertLocalChatSessionRecord(copy);
  const isListed = (await listLocalChatSessionRecords(owner)).some(({ id }) => id === copy.id);
  if (!isSaved || !isListed) throw new Error('A conversation could not be brought along.');
}

const keySchema = z.object({ id: z.string(), timestamp: z.string().catch('') }).catch({ id: '', timestamp: '' });

/** After a copy that was cut off, the person may have written on in it. */
async function addMissing(id: string, messages: readonly unknown[]): Promise<boolean> {
  const there = await ChatErrorHandler.loadMessagesOffline(id);
  const ids = new Set(there.map((message) => keySchema.parse(message).id));
  const missing = messages.filter((message) => !ids.has(keySchema.parse(message).id));
  if (missing.length === 0) return true;
  const timeOf = (message: unknown) => Date.parse(keySchema.parse(message).timestamp) || 0;
  const all = there.length === 0 ? missing : [...there, ...missing].sort((one, other) => timeOf(one) - timeOf(other));
  return ChatErrorHandler.saveMessagesOffline(id, all);
}
