// What somebody was typing when they had to hide or leave the app, or when the phone closed it; and what they sent while the
// phone could not store its conversation.
import { z } from 'zod';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { parseStored } from '~/core/storage/parseStored';
import { CHAT_MESSAGES_KEY_PREFIX } from '~/core/storage/storageKeys';
import { inTurn, readChatEntry, subscribeToChatEntries } from './chatEntries';

/** Stored like messages, so that it is kept, exported and deleted with the conversations. */
const KEY = `${CHAT_MESSAGES_KEY_PREFIX}unsent`;
const schema = z.array(
  z.object({ id: z.string(), content: z.string(), conversationId: z.string().optional().catch(undefined) }),
);

/** With the conversation it was sent in; without one it was still being typed. */
export type UnsentText = z.output<typeof schema>[number];

/** What the phone had no room for. It holds until the app closes or the person leaves. */
let unstored: readonly UnsentText[] | null = null;
subscribeToChatEntries(() => {
  unstored = null;
});

export function readUnsentText(): Promise<readonly UnsentText[]> {
  return inTurn(KEY, async () => {
    if (unstored) return unstored;
    const text = await readChatEntry(KEY);
    return (text && parseStored(schema, text)) || [];
  });
}

export function saveUnsentText(texts: readonly UnsentText[]): Promise<void> {
  const messages = texts.map((text) => ({ ...text, role: 'user', timestamp: new Date().toISOString() }));
  return inTurn(KEY, async (write) => {
    // Before the write: if that fails once its person has left, nothing of them may stay.
    unstored = texts;
    await (messages.length > 0 ? write(KEY, JSON.stringify(messages)) : encryptedKeyValueStore.removeItem(KEY));
    unstored = null;
  });
}
