// The messages of each conversation, sealed on this phone. The newest stand in the conversation's own entry, older ones in pieces
// that hardly ever change: whatever is said, little has to be written. A piece is written before the entry names it and removed
// after the entry has let go of it, so that a phone that dies in between loses nothing.
import { z } from 'zod';
import { devPrivacyInfo } from '~/core/diagnostics/privacyDiagnostics';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { parseStored } from '~/core/storage/parseStored';
import {
  CHAT_MESSAGES_KEY,
  CHAT_MESSAGES_KEY_PREFIX,
  CHAT_OLDER_MESSAGES_KEY_PREFIX,
} from '~/core/storage/storageKeys';
import { randomText } from '~/features/drafts/files/randomText';
import { keyValueStore } from '~/phone/keyValueStore';
import { inTurn, readChatEntry, subscribeToChatEntries, type WriteChatEntry } from './chatEntries';
import { readOrTakeOver } from './takeOver';

const IN_A_PIECE = 100;
/** So many at least stay in the entry, because these may still change. */
const NEWEST = 20;

/** What is stored under `key`, and the messages that it was made of. */
type Piece = { key: string; text: string; messages: readonly unknown[] };
/** By conversation, the oldest first. Only what somebody else has changed has to be read again. */
const known = new Map<string, readonly Piece[]>();
subscribeToChatEntries(() => known.clear());

const entryKey = (id: string) => CHAT_MESSAGES_KEY_PREFIX + id;
const piecePrefix = (id: string) => `${CHAT_OLDER_MESSAGES_KEY_PREFIX}${id}:`;
const listSchema = z.array(z.unknown());
/** Stands before the messages of an entry that has pieces. */
const piecesSchema = z.object({ pieces: z.array(z.string()) });

/** `toStored` makes of a message what is written. Rejects when the messages could not be kept; then those from before are there. */
export function writeMessages<Message>(
  id: string,
  messages: readonly Message[],
  toStored: (message: Message) => unknown,
): Promise<void> {
  const key = entryKey(id);
  return inTurn(key, async (write) => {
    const before = known.get(id) ?? (await readConversation(id, await readChatEntry(key))).pieces;
    const pieces: Piece[] = [];
    let start = 0;
    try {
      for (; messages.length - start >= IN_A_PIECE + NEWEST; start += IN_A_PIECE) {
        const old = before[pieces.length];
        const piece = asPiece(messages.slice(start, start + IN_A_PIECE), old, start);
        if (piece.key !== old?.key) await write(piece.key, piece.text);
        pieces.push(piece);
      }
      const head = pieces.length > 0 ? [{ pieces: pieces.map((piece) => piece.key) }] : [];
      await write(key, JSON.stringify([...head, ...messages.slice(start).map(toStored)]));
    } catch (error) {
      // The next try goes on from here. Nothing is removed: nobody knows whether the entry was written.
      known.set(id, [...pieces, ...before.slice(pieces.length)]);
      throw error;
    }
    known.set(id, pieces);
    const left = before.map((piece) => piece.key).filter((old) => !pieces.some((piece) => piece.key === old));
    if (left.length > 0) await encryptedKeyValueStore.multiRemove(left).catch(() => undefined);
  });

  /** Under the key from before if nothing in it has changed, else under a new one. */
  function asPiece(messages: readonly Message[], old: Piece | undefined, start: number): Piece {
    if (old?.messages.length === messages.length && messages.every((message, at) => message === old.messages[at])) {
      return old;
    }
    const text = JSON.stringify(messages.map(toStored));
    const key = old?.text === text ? old.key : `${piecePrefix(id)}${String(start).padStart(6, '0')}-${randomText(6)}`;
    return { key, text, messages };
  }
}

/** Rejects while the store is out of reach; only what can never be read again counts as nothing. */
export function readMessages(id: string): Promise<unknown[]> {
  return inTurn(entryKey(id), async (write: WriteChatEntry) => {
    const { pieces, newest } = await readConversation(id, await readOrTakeOver(entryKey(id), CHAT_MESSAGES_KEY, write));
    known.set(id, pieces);
    return [...pieces.flatMap(({ messages }) => messages), ...newest];
  });
}

async function readConversation(id: string, text: string | null): Promise<{ pieces: Piece[]; newest: unknown[] }> {
  const entry = text ? parseStored(listSchema, text) : null;
  if (entry) {
    const head = piecesSchema.safeParse(entry[0]).data;
    if (!head) return { pieces: [], newest: entry };
    // A restored backup could name any record.
    const own = head.pieces.filter((key) => key.startsWith(piecePrefix(id)));
    return { pieces: await readPieces(own), newest: entry.slice(1) };
  }
  if (text) {
    devPrivacyInfo('offline chat message cache reset', { reason: 'damaged text' });
    await encryptedKeyValueStore.removeItem(entryKey(id));
  }
  // Without its entry nothing says what belongs to the conversation; the names tell the order.
  return { pieces: await readPieces((await findPieces(id)).sort()), newest: [] };
}

async function readPieces(keys: readonly string[]): Promise<Piece[]> {
  const texts = await Promise.all(keys.map(readChatEntry));
  return keys.map((key, at) => {
    const text = texts[at] ?? '';
    return { key, text, messages: (text && parseStored(listSchema, text)) || [] };
  });
}

async function findPieces(id: string): Promise<string[]> {
  return (await keyValueStore.keys()).filter((key) => key.startsWith(piecePrefix(id)));
}

const isEntry = (key: string) => key.startsWith(CHAT_MESSAGES_KEY_PREFIX);
const listOf = (text = '') => parseStored(listSchema, text);
const headOf = (list: readonly unknown[] | null) => piecesSchema.safeParse(list?.[0]).data;

export function isPieceOf(key: string, entry: string): boolean {
  return isEntry(entry) && key.startsWith(piecePrefix(entry.slice(CHAT_MESSAGES_KEY_PREFIX.length)));
}

/** True where a conversation went on while its records were read: it names a piece that was not there yet, or no longer. */
export function lacksPieces(texts: ReadonlyMap<string, string>): boolean {
  return [...texts].some(
    ([key, text]) => isEntry(key) && headOf(listOf(text))?.pieces.some((piece) => !texts.has(piece)),
  );
}

/**
 * Takes the opened texts by key, as this phone stores them, and gives them as a file has them for its readers: each conversation as
 * one list.
 */
export function joinPieces(texts: ReadonlyMap<string, string>): Map<string, string> {
  const isPiece = (key: string) => key.startsWith(CHAT_OLDER_MESSAGES_KEY_PREFIX);
  const joined = new Map([...texts].filter(([key]) => !isPiece(key)));
  const pieces = [...texts.keys()].filter(isPiece).sort();
  const entriesOfPieces = pieces.map((key) =>
    entryKey(key.slice(CHAT_OLDER_MESSAGES_KEY_PREFIX.length, key.lastIndexOf(':'))),
  );
  for (const key of new Set([...entriesOfPieces, ...[...joined.keys()].filter(isEntry)])) {
    const entry = listOf(texts.get(key));
    const head = headOf(entry);
    const own = (head?.pieces ?? (entry ? [] : pieces)).filter((piece) => isPieceOf(piece, key));
    if (!head && own.length === 0) continue;
    const messages = [...own.flatMap((piece) => listOf(texts.get(piece)) ?? []), ...(entry?.slice(1) ?? [])];
    joined.set(key, JSON.stringify(messages));
  }
  return joined;
}

/** Rejects when the messages stay. */
export function removeMessages(id: string): Promise<void> {
  return inTurn(entryKey(id), async () => {
    await encryptedKeyValueStore.multiRemove([...(await findPieces(id)), entryKey(id), CHAT_MESSAGES_KEY]);
    known.delete(id);
  });
}
