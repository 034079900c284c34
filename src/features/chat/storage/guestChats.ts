// The conversations of whoever uses the app without a name: they go when that person leaves, and come along when the person
// gets an account.
import { encryptedKeyValueStore } from '../../../core/storage/encryptedKeyValueStore';
import {
  CHAT_MESSAGES_KEY,
  CHAT_MESSAGES_KEY_PREFIX,
  MESSAGE_RETRY_QUEUE_KEY,
  MESSAGE_RETRY_QUEUE_KEY_PREFIX,
} from '../../../core/storage/storageKeys';
import { files } from '../../../phone/files';
import { keyValueStore } from '../../../phone/keyValueStore';
import { mapStoredChatMessage } from '../chatMessage';
import { ChatErrorHandler } from './ChatErrorHandler';
import { CHAT_ATTACHMENTS_FOLDER, getAttachmentFolder, namesIn, removeAttachmentFolder } from './chatAttachments';
import { endChatWrites, tellChatEntriesChanged } from './chatEntries';
import {
  DEFAULT_LOCAL_CHAT_OWNER_ID,
  deleteLocalChatSessionRecord,
  getLocalChatSessionId,
  LOCAL_CHAT_SESSION_INDEX_KEY_PREFIX,
  type LocalChatSessionRecord,
  listLocalChatSessionRecords,
  upsertLocalChatSessionRecord,
} from './localChatSessions';

/** Accounts without a name that chat on this phone. */
const CHAT_GUEST_KEY = 'kora_lune_chat_guest';

/** Until the app is closed, so that a guest who keeps no reports keeps no chats either. */
let broughtAlong: LocalChatSessionRecord[] = [];

/** Whoever uses the app without an account, and accounts without a name. */
async function listGuests(): Promise<string[]> {
  const accounts = (await keyValueStore.get(CHAT_GUEST_KEY))?.split(',') ?? [];
  return [...new Set([DEFAULT_LOCAL_CHAT_OWNER_ID, ...accounts])];
}

/** Needs no key, so that a busy keystore keeps nothing for the next person. Rejects when something stays. */
export async function removeGuestChats(): Promise<void> {
  await endChatWrites();
  const guests = await listGuests();
  const isTheirs = (id: string) => guests.some((guest) => isConversationOf(guest, id));
  const keys = (await encryptedKeyValueStore.getAllKeys()).filter((key) => {
    const prefix = [CHAT_MESSAGES_KEY_PREFIX, MESSAGE_RETRY_QUEUE_KEY_PREFIX].find((each) => key.startsWith(each));
    if (prefix) return isTheirs(key.slice(prefix.length));
    return guests.some((guest) => key === LOCAL_CHAT_SESSION_INDEX_KEY_PREFIX + guest);
  });
  // Nobody knows whose the oldest entries are.
  await encryptedKeyValueStore.multiRemove([...keys, CHAT_MESSAGES_KEY, MESSAGE_RETRY_QUEUE_KEY]);
  const folders = files.documents ? await namesIn(files.documents + CHAT_ATTACHMENTS_FOLDER) : [];
  await Promise.all(folders.filter(isTheirs).map(removeAttachmentFolder));
  await keyValueStore.remove(CHAT_GUEST_KEY);
}

/** When a guest who got an account keeps no reports. Rejects when something stays. */
export async function removeChatsBroughtAlong(): Promise<void> {
  await endChatWrites();
  for (const { ownerId, id } of broughtAlong) {
    await deleteLocalChatSessionRecord(ownerId, id);
    await ChatErrorHandler.clearOfflineMessages(id);
    await removeAttachmentFolder(id);
  }
  broughtAlong = [];
  await removeGuestChats();
  tellChatEntriesChanged();
}

/**
 * Before somebody's conversations are read: gives an account what its person wrote as a guest. Whoever else was here took their
 * chats with them when they left. Cut off in the middle, it is finished the next time.
 */
export async function settleChatOwner(owner: string, isGuest: boolean): Promise<void> {
  if (owner === DEFAULT_LOCAL_CHAT_OWNER_ID) return;
  const guests = await listGuests();
  // Noted before the first word is kept, so that it is sure to go with its person.
  if (isGuest && !guests.includes(owner)) await keyValueStore.set(CHAT_GUEST_KEY, [...guests, owner].join());
  for (const guest of guests.filter((each) => each !== owner)) {
    for (const record of await listLocalChatSessionRecords(guest)) await bringAlong(record, guest, owner);
  }
  if (isGuest) await keyValueStore.set(CHAT_GUEST_KEY, owner);
  else await keyValueStore.remove(CHAT_GUEST_KEY);
}

async function bringAlong(record: LocalChatSessionRecord, guest: string, owner: string): Promise<void> {
  const messages = await ChatErrorHandler.loadMessagesOffline(record.id);
  const isWrittenIn = messages.some((message) => mapStoredChatMessage(message, 'local-only')?.role === 'user');
  if (isWrittenIn) await copyConversation(record, messages, guest, owner);
  await ChatErrorHandler.clearOfflineMessages(record.id);
  await removeAttachmentFolder(record.id);
  await deleteLocalChatSessionRecord(guest, record.id);
}

/** Under an id of the account's own: the old one belongs to the next guest. */
async function copyConversation(record: LocalChatSessionRecord, messages: unknown[], guest: string, owner: string) {
  const rest = record.id.slice(getLocalChatSessionId(guest).length) || `-${Date.parse(record.createdAt) || 0}-guest`;
  const copy = { ...record, id: getLocalChatSessionId(owner) + rest, ownerId: owner };
  const from = getAttachmentFolder(record.id);
  const to = getAttachmentFolder(copy.id);
  let moved = messages;
  if (from && to) {
    const names = await namesIn(from);
    if (names.length > 0) await files.makeFolder(to);
    for (const name of names) await files.copy(from + name, to + name);
    moved = JSON.parse(JSON.stringify(messages).replaceAll(from, to));
  }
  const isSaved = await ChatErrorHandler.saveMessagesOffline(copy.id, moved);
  await upsertLocalChatSessionRecord(copy);
  const isListed = (await listLocalChatSessionRecords(owner)).some(({ id }) => id === copy.id);
  if (!isSaved || !isListed) throw new Error('A conversation could not be brought along.');
  broughtAlong.push(copy);
}

function isConversationOf(owner: string, id: string): boolean {
  const first = getLocalChatSessionId(owner);
  return id === first || (id.startsWith(`${first}-`) && /^\d+-[a-z0-9]*$/.test(id.slice(first.length + 1)));
}
