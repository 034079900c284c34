// The chat's sealed entries: one piece of work at a time for each, and nothing written back once the person has gone.

import { registerAppResetHandler } from '~/core/appReset';
import { createListeners } from '~/core/createListeners';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { getOpeningKey, isKeyLost } from '~/core/storage/localDataKey';
import { assertLocalEncryptionWorks, getEnvelopeKeyName } from '~/core/storage/localEncryption';
import { createWriteQueue } from '~/core/storage/writeQueue';
import { keyValueStore } from '~/phone/keyValueStore';

export type WriteChatEntry = (key: string, text: string) => Promise<void>;

/** The person has gone, or had everything deleted, since this was asked for. */
export class ChatGoneError extends Error {
  override name = 'ChatGoneError';
}

const turns = new Map<string, ReturnType<typeof createWriteQueue>>();
/** Increases whenever the person signs out. */
let generation = 0;
const listeners = createListeners<[change: 'gone' | 'changed']>();

/** "gone": forget everything, and keep nothing more. "changed": what is kept was changed from outside, and has to be read anew. */
export function subscribeToChatEntries(listener: (change: 'gone' | 'changed') => void): () => void {
  return listeners.add(listener);
}

export function tellChatEntriesChanged(): void {
  listeners.tell('changed');
}

/** Rejects with `ChatGoneError`, and writes nothing, once the person who was here at the call has gone. */
export function inTurn<T>(key: string, work: (write: WriteChatEntry) => Promise<T>): Promise<T> {
  const asked = generation;
  const assertStillHere = () => {
    if (asked !== generation) throw new ChatGoneError();
  };
  const turn = turns.get(key) ?? createWriteQueue();
  turns.set(key, turn);
  return turn(async () => {
    assertStillHere();
    return work(async (entryKey, text) => {
      assertStillHere();
      await encryptedKeyValueStore.setItem(entryKey, text);
    });
  });
}

/** Resolves when nothing is being written any more: whoever deletes afterwards deletes for good. */
export async function endChatWrites(): Promise<void> {
  generation += 1;
  listeners.tell('gone');
  await encryptedKeyValueStore.whenWritten();
}

registerAppResetHandler(endChatWrites);

/**
 * An entry that can never be opened again is removed, and counts as absent. While the store or the keystore is out of reach the
 * read rejects, and the entry stays.
 */
export async function readChatEntry(key: string): Promise<string | null> {
  try {
    return (await encryptedKeyValueStore.getItem(key)) || null;
  } catch (error) {
    if (!(await isLost(key, error))) throw error;
    await encryptedKeyValueStore.removeItem(key);
    return null;
  }
}

/** True if the store, the key and the encryption work, and the entry still can't be read. */
async function isLost(key: string, failure: unknown): Promise<boolean> {
  if (isKeyLost(failure)) return true;
  try {
    const keyName = getEnvelopeKeyName(await keyValueStore.get(key));
    if (!keyName) return false;
    await getOpeningKey(keyName);
    await assertLocalEncryptionWorks();
  } catch (error) {
    return isKeyLost(error);
  }
  // A second try may succeed.
  return encryptedKeyValueStore.getItem(key).then(
    () => false,
    () => true,
  );
}
