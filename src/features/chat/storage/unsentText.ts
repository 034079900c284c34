// What somebody was typing when they had to hide or leave the app, or when the phone closed it.
import { z } from 'zod';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { parseStored } from '~/core/storage/parseStored';
import { CHAT_MESSAGES_KEY_PREFIX } from '~/core/storage/storageKeys';
import { inTurn, readChatEntry } from './chatEntries';

/** Stored like a message, so that it is kept, exported and deleted with the conversations. */
const KEY = `${CHAT_MESSAGES_KEY_PREFIX}unsent`;
const schema = z.tuple([z.object({ content: z.string() })]);

export async function readUnsentText(): Promise<string> {
  const text = await inTurn(KEY, () => readChatEntry(KEY));
  return (text && parseStored(schema, text)?.[0].content) || '';
}

export function saveUnsentText(content: string): Promise<void> {
  const message = { id: 'unsent', role: 'user', content, timestamp: new Date().toISOString() };
  return inTurn(KEY, (write) =>
    content ? write(KEY, JSON.stringify([message])) : encryptedKeyValueStore.removeItem(KEY),
  );
}
