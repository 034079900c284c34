// What somebody was typing when they had to hide or leave the app, or when the phone closed it; and what they sent while the
// phone could not store its conversation.
import { z } from 'zod';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { parseStored } from '~/core/storage/parseStored';
import { CHAT_MESSAGES_KEY_PREFIX } from '~/core/storage/storageKeys';
import { inTurn, readChatEntry } from './chatEntries';

/** Stored like messages, so that it is kept, exported and deleted with the conversations. */
const KEY = `${CHAT_MESSAGES_KEY_PREFIX}unsent`;
const schema = z.array(
  z.object({ id: z.string(), content: z.string(), conversationId: z.string().optional().catch(undefined) }),
);

/** With the conversation it was sent in; without one it was still being typed. */
export type UnsentText = z.output<typeof schema>[number];

export async function readUnsentText(): Promise<UnsentText[]> {
  const text = await inTurn(KEY, () => readChatEntry(KEY));
  return (text && parseStored(schema, text)) || [];
}

export function saveUnsentText(texts: readonly UnsentText[]): Promise<void> {
  const messages = texts.map((text) => ({ ...text, role: 'user', timestamp: new Date().toISOString() }));
  return inTurn(KEY, (write) =>
    messages.length > 0 ? write(KEY, JSON.stringify(messages)) : encryptedKeyValueStore.removeItem(KEY),
  );
}
