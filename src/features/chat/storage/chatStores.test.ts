/*
 * Runs the chat stores against a simulated phone, whose stores, keystore and files can be told to
 * fail or to wait. Most tests save through the chat functions and read back through them, then
 * look at the phone's raw keys and files to see what really stayed. Entries as older versions left
 * them, or damaged ones, are put in through the encrypted store, so that only their content is
 * unusual. Order matters within a test: a failure set with phone.fail lasts until phone.heal or
 * until its count is used up, and endChatWrites between a save and a read plays a new start of the
 * app.
 */
import { phone } from 'tests/phone';
import { runAppReset } from '~/core/appReset';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { __resetEncryptedKeyValueStoreForTests } from '~/core/storage/localDataKey';
import { type ChatMessage, mapStoredChatMessage } from '../chatMessage';
import { ChatErrorHandler } from './ChatErrorHandler';
import { keepPickedFiles, removeAttachmentsOf } from './chatAttachments';
import { endChatWrites } from './chatEntries';
import { deleteLocalChat, listChatsOf, removeAllChats, settleChatOwner } from './chatOwners';
import {
  createLocalChatSessionRecord,
  deleteLocalChatSessionRecord,
  deleteLocalChatSessionRecordForRemoteSession,
  getLocalChatSessionId,
  isLocalChatSessionId,
  listLocalChatSessionRecords,
  touchLocalChatSessionRecord,
  upsertLocalChatSessionRecord,
} from './localChatSessions';

beforeEach(async () => {
  __resetEncryptedKeyValueStoreForTests();
  await endChatWrites();
});

const store = encryptedKeyValueStore;
/**
 * The text is also the id, so messages of one conversation need different texts unless a test
 * wants two with the same id.
 */
const said = (content: string, more: Partial<ChatMessage> = {}): ChatMessage => ({
  id: content,
  role: 'user',
  content,
  createdAt: new Date('2026-05-01T10:00:00Z'),
  ...more,
});
/**
 * The fixed id replaces the random one, so that a test can name the record again. It carries no
 * number: the list gives it one when it is stored.
 */
const record = (id: string, lastActivity: string, ownerId = 'ann') => ({
  ...createLocalChatSessionRecord(ownerId),
  id: `local-legal-aid-${id}`,
  lastActivity,
});
/**
 * Cuts off "local-legal-aid-", which has 16 characters: "local-legal-aid-d" becomes "d".
 */
const idsOf = async (owner: string) => (await listLocalChatSessionRecords(owner)).map(({ id }) => id.slice(16));
const readContents = async (id: string) =>
  (await ChatErrorHandler.loadMessagesOffline(id)).map((each) => (each as ChatMessage).content);

describe('the list of conversations', () => {
  test('each person has one, the latest first, and quick changes keep each other', async () => {
    // All five start before any has finished. Each change reads the whole list and writes it back,
    // so without taking turns on the key the last one would erase the others. The touch of
    // "server-id" changes nothing, as that id lacks the local prefix.
    await Promise.all([
      upsertLocalChatSessionRecord(record('a', '2026-05-02T00:00:00Z')),
      upsertLocalChatSessionRecord(record('b', 'no time')),
      upsertLocalChatSessionRecord(record('c', '2026-05-03T00:00:00Z')),
      touchLocalChatSessionRecord('ann', 'local-legal-aid-d', new Date('2026-05-04T00:00:00Z')),
      touchLocalChatSessionRecord('ann', 'server-id'),
    ]);
    // The owner is trimmed before it becomes part of the key, so both spellings reach the same
    // list. Conversation d exists only because touching an unknown local id creates its record; b
    // comes last because a time that can't be parsed counts as 0.
    expect(await idsOf(' ann ')).toEqual(['d', 'c', 'a', 'b']);
    expect(await idsOf('')).toEqual([]);
    await deleteLocalChatSessionRecord('ann', 'local-legal-aid-c');
    // Storing a known id again replaces its record instead of adding a second one. Now it has a
    // remote id, by which the next line can delete it.
    await upsertLocalChatSessionRecord({ ...record('a', '2026-05-02T00:00:00Z'), remoteSessionId: 'r1' });
    await deleteLocalChatSessionRecordForRemoteSession('ann', 'r1');
    expect(await idsOf('ann')).toEqual(['d', 'b']);
  });

  test('damaged text and damaged records count as absent', async () => {
    const key = 'chat_local_sessions:ann';
    const { syncStatus, ...old } = record('old', '2026-05-02T00:00:00Z');
    const { mode, ...damaged } = record('damaged', '2026-05-02T00:00:00Z');
    // Three kinds of old data: a missing syncStatus is filled in, a missing mode makes the record
    // invalid, and so does an id without the hyphen after the prefix. Only the first survives,
    // with number 1, since the highest number so far is 0.
    await store.setItem(key, JSON.stringify([old, damaged, { ...old, id: 'local-legal-aid' }]));
    expect(await listLocalChatSessionRecords('ann')).toEqual([{ ...old, syncStatus: 'local-only', number: 1 }]);
    await store.setItem(key, 'no JSON');
    expect(await idsOf('ann')).toEqual([]);
    expect([undefined, 5, 'local-legal-aid', 'local-legal-aid-x'].map(isLocalChatSessionId)).toEqual([
      false,
      false,
      false,
      true,
    ]);
  });
});

describe('what a conversation holds', () => {
  test('comes back as it was, and what older versions kept goes to the first that has nothing', async () => {
    // This key has no conversation id in it. The first conversation that is read and has nothing
    // of its own takes the entry over, so the second finds nothing.
    await store.setItem('chat_messages', JSON.stringify([{ id: 'old', role: 'user', content: 'old' }]));
    expect(await readContents('one')).toEqual(['old']);
    expect(await readContents('two')).toEqual([]);
    // An invalid date throws a RangeError when it is turned into ISO text, and one such message
    // must not make the whole save fail.
    const at = said('hello', { createdAt: new Date(Number.NaN), deliveryStatus: 'sent-online' });
    expect(await ChatErrorHandler.persistMessageSnapshot('two', [at])).toBe(true);
    const [message] = await ChatErrorHandler.loadMessagesOffline('two');
    expect(Object.keys(message as object)).toEqual(['id', 'role', 'content', 'timestamp', 'deliveryStatus']);
  });

  test('a busy keystore erases nothing, a damaged entry goes', async () => {
    await ChatErrorHandler.persistMessageSnapshot('one', [said('kept')]);
    await upsertLocalChatSessionRecord(record('one', '2026-05-02T00:00:00Z'));
    // Makes the store forget what it holds in memory, so that the next read has to ask the
    // keystore, which is busy.
    __resetEncryptedKeyValueStoreForTests();
    phone.fail('secureStore.get', new Error('busy'));
    await expect(ChatErrorHandler.loadMessagesOffline('one')).rejects.toThrow('busy');
    // Doesn't reject although the list can't be read: the failure is only noted. Nothing is
    // written either, because the read comes before the write, so later the list still holds "one"
    // alone.
    await upsertLocalChatSessionRecord(record('two', '2026-05-03T00:00:00Z'));
    phone.heal();
    // Both failures are used up by the one load below, as the read after it succeeds. Running out
    // of memory says nothing about the entry, so it has to stay.
    phone.fail('crypto.open', new Error('out of memory'), { times: 2 });
    await expect(ChatErrorHandler.loadMessagesOffline('one')).rejects.toThrow('out of memory');
    expect(await readContents('one')).toEqual(['kept']);
    expect(await idsOf('ann')).toEqual(['one']);

    // Text sealed for the list of conversations now lies under the key of the messages. This
    // counts as damage and not as a passing failure, so the read yields nothing and removes the
    // entry.
    const sealed = phone.keyValues.get('chat_local_sessions:ann') ?? '';
    phone.keyValues.set('chat_messages:one', sealed);
    expect(await readContents('one')).toEqual([]);
    expect(phone.keyValues.has('chat_messages:one')).toBe(false);
  });

  const many = (count: number) => Array.from({ length: count }, (_, place) => said(`word ${place}`));
  const contentsOf = (messages: readonly ChatMessage[]) => messages.map(({ content }) => content);
  const pieces = () => [...phone.keyValues.keys()].filter((key) => key.startsWith('chat_older_messages:'));

  test('a long one is written in pieces: one more message writes only the newest', async () => {
    const messages = many(350);
    await ChatErrorHandler.persistMessageSnapshot('one', messages);
    // The three pieces hold the first 300 messages; the last 50 lie in the entry of the
    // conversation itself.
    expect(pieces()).toHaveLength(3);
    // Returns the writes noted so far and empties the note, so a call whose result is ignored just
    // starts the count anew.
    const writes = () => phone.calls('keyValueStore.set').splice(0);
    writes();
    await ChatErrorHandler.persistMessageSnapshot('one', [...messages, said('more')]);
    expect(writes().map(([key]) => key)).toEqual(['chat_messages:one']);

    // The same after a start, where every message is another object.
    await endChatWrites();
    // Messages that can't be mapped are dropped here, so the comparison below would show them as
    // missing.
    const read = (await ChatErrorHandler.loadMessagesOffline('one')).flatMap(
      (message) => mapStoredChatMessage(message, 'local-only') ?? [],
    );
    expect(contentsOf(read)).toEqual(contentsOf([...messages, said('more')]));
    writes();
    await ChatErrorHandler.persistMessageSnapshot('one', [...read, said('again')]);
    await ChatErrorHandler.persistMessageSnapshot('one', [...read, said('again'), said('and again')]);
    // Counts different keys over both saves. Four are allowed: the entry itself and each of the
    // three pieces, should they be written anew once after the start.
    expect(new Set(writes().map(([key]) => key)).size).toBeLessThan(5);
    expect(pieces()).toHaveLength(3);

    // Place 150 lies among the messages that are stored apart, so a piece has to be replaced and
    // the outdated one removed. The list also lacks the two messages added last: a snapshot
    // replaces what is stored and doesn't add to it.
    const changed = read.map((message, place) => (place === 150 ? said('changed') : message));
    await ChatErrorHandler.persistMessageSnapshot('one', changed);
    expect(await readContents('one')).toEqual(contentsOf(changed));
    expect(pieces()).toHaveLength(3);
    await ChatErrorHandler.clearOfflineMessages('one');
    expect(pieces()).toEqual([]);
    expect(await readContents('one')).toEqual([]);
  });

  // Saving 351 messages takes four writes, three pieces and the entry, and each of them fails
  // once. The old entry must therefore stay readable until everything that replaces it is stored.
  test.each([1, 2, 3, 4])('what an older version stored whole loses no word if write %i fails', async (failing) => {
    const old = many(350);
    const stored = ChatErrorHandler.serializeMessagesForOffline(old);
    await store.setItem('chat_messages:one', JSON.stringify(stored));
    let count = 0;
    const isIt = () => {
      count += 1;
      return count === failing;
    };
    // Set only after the old entry was stored, so that the count begins with the first write of
    // the save under test.
    phone.fail('keyValueStore.set', new Error('full'), { when: isIt });
    const next = [...old, said('new')];
    expect(await ChatErrorHandler.persistMessageSnapshot('one', next)).toBe(false);
    // As after a start.
    await endChatWrites();
    expect(await readContents('one')).toEqual(contentsOf(old));
    phone.heal();
    expect(await ChatErrorHandler.persistMessageSnapshot('one', next)).toBe(true);
    await endChatWrites();
    expect(await readContents('one')).toEqual(contentsOf(next));
  });

  test('a damaged entry takes no older message along, and no other record is taken for a piece', async () => {
    await ChatErrorHandler.persistMessageSnapshot('one', many(350));
    await endChatWrites();
    await store.setItem('chat_messages:one', 'damaged');
    expect(await readContents('one')).toEqual(contentsOf(many(300)));
    // Names a piece of another conversation and a record that is no piece at all. Both are passed
    // over, and the message beside them still counts.
    await store.setItem(
      'chat_messages:two',
      JSON.stringify([{ pieces: [pieces()[0], 'incident_drafts'] }, said('mine')]),
    );
    expect(await readContents('two')).toEqual(['mine']);
  });

  test('nothing that was queued is written once everything was deleted', async () => {
    phone.delay('keyValueStore.set', 20);
    const saves = ['a', 'b', 'c'].map((text) => ChatErrorHandler.persistMessageSnapshot('one', [said(text)]));
    // Half of the delay: the first write is under way and the other two saves still wait when
    // everything is deleted.
    await new Promise((resolve) => setTimeout(resolve, 10));
    await runAppReset('privacy-delete');
    await ChatErrorHandler.clearOfflineMessages('one');
    // The entry's absence proves something only once every save has ended, as a late one could
    // still write it.
    await Promise.all(saves);
    expect(phone.keyValues.has('chat_messages:one')).toBe(false);
  });
});

describe('messages that wait for their server', () => {
  const queue = (content: string, more = {}) => ChatErrorHandler.queueMessageForRetry('s1', { content, ...more });
  const refuse = (...words: string[]) =>
    jest.fn(async (text: string) => {
      if (words.includes(text)) throw new Error('offline');
    });

  test('are sent in order, three times at most, and each end is told', async () => {
    await Promise.all([queue('one'), queue('two')]);
    // Two attempts are already behind it, so its next failure is the third and last.
    await queue('three', { retryCount: 2 });
    const ends: string[] = [];
    const run = (send: (text: string) => Promise<void>) =>
      ChatErrorHandler.processRetryQueue('s1', send, ({ content }, outcome) => ends.push(`${content} ${outcome}`));
    // "one" is sent, "two" fails for the first time and stays, "three" fails for the third time
    // and is given up. The result counts only what was sent.
    expect(await run(refuse('two', 'three'))).toBe(1);
    expect(ends).toEqual(['one sent', 'three failed']);
    expect(await ChatErrorHandler.getRetryQueueCount('s1')).toBe(1);
    // The second failure of "two" is reported to nobody, as it will be tried again; the third, in
    // the next run, ends it.
    expect(await run(refuse('two'))).toBe(0);
    expect(await run(refuse('two'))).toBe(0);
    expect(ends).toEqual(['one sent', 'three failed', 'two failed']);
    expect(await store.getItem('message_retry_queue:s1')).toBe('[]');
  });

  test('of an older version belong to whoever asks, those of another conversation stay', async () => {
    const items = [{ content: 'old' }, { content: 'theirs', sessionId: 's2' }];
    await store.setItem('message_retry_queue', JSON.stringify(items));
    expect(await ChatErrorHandler.getRetryQueueCount('s1')).toBe(1);
    expect(await ChatErrorHandler.processRetryQueue('s1', refuse())).toBe(1);
    // The other conversation's message is neither sent nor lost: it moves unchanged into the queue
    // of whoever asked, and the shared entry goes.
    expect(await store.getItem('message_retry_queue:s1')).toBe(JSON.stringify([items[1]]));
    expect(phone.keyValues.has('message_retry_queue')).toBe(false);
    expect(await ChatErrorHandler.processRetryQueue('none', refuse())).toBe(0);
  });

  // Kind and retryable are checked separately, because one doesn't follow from the other:
  // "processing" occurs with both values. Failures needn't be errors either; nothing at all or a
  // plain object with a code gets an answer too.
  test.each([
    ['processing', undefined, false],
    ['network', Object.assign(new Error('network down'), { name: 'TimeoutError' }), true],
    ['processing', new Error('Network down'), true],
    ['timeout', { code: 'TIMEOUT' }, true],
    ['storage', new Error('quota reached'), false],
  ])('a failure of the kind "%s"', (type, failure, retryable) => {
    expect(ChatErrorHandler.handleError(failure)).toMatchObject({ type, retryable });
  });
});

describe('files', () => {
  const pick = (name: string) => {
    const uri = `${phone.cache}picked/${name}`;
    phone.files.set(uri, new Uint8Array([1, 2]));
    return { uri, name };
  };
  const addresses = () => [...phone.files.keys()].filter((uri) => !uri.endsWith('/'));

  test('are copied under a safe name, and the picked ones go', async () => {
    // The slashes in the conversation's id become underscores, so "../.." names one folder,
    // ".._..", and can't lead out of the attachments. In the file name the space and both brackets
    // are replaced, and 5 and the place in the list go in front, which keeps equal names apart.
    const kept = await keepPickedFiles('../..', [pick('my photo (1).jpg'), pick('b')], 5);
    expect(kept).toMatchObject([{ fileName: 'my_photo__1_.jpg', size: 2, localOnly: true }, { fileName: 'b' }]);
    expect(addresses()).toEqual(kept.map(({ uri }) => uri));
    expect(addresses()[0]).toBe(`${phone.documents}koralune-chat-attachments/.._../5_0_my_photo__1_.jpg`);
    // An address that climbs out of the attachments folder. The removal must still succeed for the
    // two kept files in the same list.
    const elsewhere = { ...kept[0], uri: `${phone.documents}koralune-chat-attachments/../x` } as (typeof kept)[0];
    await removeAttachmentsOf([said('x', { attachments: [...kept, elsewhere] })]);
    expect(addresses()).toEqual([]);
  });

  test('leave nothing behind when one of them fails', async () => {
    // Only the second file can't be moved. The first must not stay behind without a message that
    // names it, and the picked originals are gone as well.
    phone.fail('files.move', new Error('full'), { when: (from) => String(from).endsWith('b') });
    await expect(keepPickedFiles('c', [pick('a'), pick('b')], 5)).rejects.toThrow('full');
    expect(addresses()).toEqual([]);
  });
});

describe('chats of a guest', () => {
  // Stores a whole conversation under the owner's first id, the one without time and random part:
  // a file, a message that points to it, and the record.
  async function chatAs(owner: string, content: string, more: readonly ChatMessage[] = []) {
    const id = getLocalChatSessionId(owner);
    const uri = `${phone.documents}koralune-chat-attachments/${id}/1_0_a`;
    phone.files.set(uri, new Uint8Array([1]));
    const attachments = [{ id: 'a', uri, fileName: 'a', createdAt: '', localOnly: true }];
    await ChatErrorHandler.persistMessageSnapshot(id, [said(content, { attachments }), ...more]);
    await upsertLocalChatSessionRecord({ ...createLocalChatSessionRecord(owner), id });
  }

  test('go with their person, whatever the keystore does', async () => {
    await settleChatOwner('nameless', true);
    await chatAs('nameless', 'mine');
    await chatAs('local-device', 'also mine');
    phone.fail('secureStore.get', new Error('busy'));
    await removeAllChats();
    phone.heal();
    // The pattern covers keys of messages, lists and anything else with "chat" in its name, as
    // well as the attachment files, whose folder contains both words.
    expect([...phone.keyValues.keys(), ...phone.files.keys()].filter((key) => /chat|local-/.test(key))).toEqual([]);
  });

  test.each([
    ['the guest gets an account', 'local-device', 'account'],
    ['an account without a name has ended', 'nameless', 'local-device'],
  ])('come along with their files when %s', async (_, before, owner) => {
    await settleChatOwner(before, true);
    await chatAs(before, 'mine');
    await settleChatOwner(owner, owner !== 'account');
    const [record] = await listLocalChatSessionRecords(owner);
    const [message] = (await ChatErrorHandler.loadMessagesOffline(record?.id ?? '')) as ChatMessage[];
    expect(message?.content).toBe('mine');
    // The file has moved to another folder, so the address inside the message must have changed
    // with it.
    expect(phone.files.has(message?.attachments?.[0]?.uri ?? '')).toBe(true);
    // Deleting the last record writes an empty list and doesn't remove its key, so this one key
    // may still bear the earlier owner's name.
    expect([...phone.keyValues.keys(), ...phone.files.keys()].filter((key) => key.includes(before))).toEqual([
      `chat_local_sessions:${before}`,
    ]);
  });

  test('are listed with their words on a nearly full phone, and leave nothing of a cut-off copy when they are deleted', async () => {
    // So many that some are stored apart.
    const more = Array.from({ length: 130 }, (_, number) => said(`${number}`));
    await chatAs('local-device', 'mine', more);
    // Only the entry of the copy can't be written. Older messages are stored under another prefix,
    // so pieces and files of the copy may already exist when it is cut off.
    const isCopy = (key: unknown) => String(key).startsWith('chat_messages:local-legal-aid-account');
    phone.fail('keyValueStore.set', new Error('full'), { when: isCopy });
    await settleChatOwner('account', false).catch(() => undefined);
    const [found, ...others] = await listChatsOf('account');
    // All 131 messages, the first and the 130 more, are found in one conversation; the unfinished
    // copy must not show up as a second.
    expect([(await readContents(found?.id ?? '')).length, others]).toEqual([131, []]);
    if (found) await deleteLocalChat(found, 'account');
    const left = [...phone.keyValues.keys(), ...phone.files.keys()].filter((key) => key.includes('local-legal-aid'));
    expect([left, await listChatsOf('account')]).toEqual([[], []]);
  });

  test('are one conversation again for whoever comes back, though the phone could not remove the first copy', async () => {
    await settleChatOwner('nameless', true);
    await chatAs('nameless', 'mine');
    // Only removal fails, so the copy can be completed while the original stays, and for a while
    // the same conversation exists twice.
    phone.fail('keyValueStore.removeMany', new Error('busy'));
    await settleChatOwner('local-device', true).catch(() => undefined);
    phone.heal();
    await settleChatOwner('nameless', true);
    const found = await listLocalChatSessionRecords('nameless');
    // Checks two things at once: a single conversation is listed, and it holds the message once.
    expect(await Promise.all(found.map(({ id }) => readContents(id)))).toEqual([['mine']]);
  });
});
