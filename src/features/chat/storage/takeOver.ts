import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { readChatEntry, type WriteChatEntry } from './chatEntries';

/** What older versions kept for all conversations together goes to the first that has nothing of its own. */
export async function readOrTakeOver(key: string, legacyKey: string, write: WriteChatEntry): Promise<string | null> {
  const own = await readChatEntry(key);
  if (own) return own;
  const legacy = await readChatEntry(legacyKey);
  if (legacy) {
    await write(key, legacy);
    await encryptedKeyValueStore.removeItem(legacyKey);
  }
  return legacy;
}
