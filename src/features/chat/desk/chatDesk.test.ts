import { phone } from 'tests/phone';
import { pretendPickers } from 'tests/phone/pickers';
import { applyServerConfiguration, standInForTests } from 'tests/server/inJest';
import { runAppReset } from '~/core/appReset';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { __resetEncryptedKeyValueStoreForTests } from '~/core/storage/localDataKey';
import { authClient } from '~/features/session/authClient';
import { CHAT_COPY_EN } from '~/i18n/chatCopyEn';
import type { ToastRequest } from '~/ui/states/toastStack';
import { createChatSession, sendChatMessage } from '../online/chatApi';
import {
  grantOnlineAssistantConsent,
  setAssistantReplyPreference,
  withdrawOnlineAssistantReplies,
} from '../online/onlineAssistantSettings';
import { ChatErrorHandler } from '../storage/ChatErrorHandler';
import { removeAllChats } from '../storage/chatOwners';
import type { ChatContext } from './chatContext';
import { type ChatDesk, createChatDesk } from './createChatDesk';
import { threadsInHand } from './threads';

const server = standInForTests();
let desk: ChatDesk;
let close: () => void;
let toasts: ToastRequest[];
let context: ChatContext;

/**
 * Looks every 10 ms and gives up after about 200 tries, some two seconds, with the desk's state in
 * the error so that a failure can be understood.
 */
const until = async (isTrue: () => boolean) => {
  for (let tries = 0; !isTrue(); tries++) {
    if (tries > 200) throw new Error(`Waited in vain. ${JSON.stringify(desk.getState(), null, 1)}`);
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
};
const isIdle = () => !desk.getState().isBusy && !desk.getState().isLoading;
/** Each message in short: whose it is, its first words, and what became of it. */
const said = () =>
  desk
    .getState()
    .messages.map(({ role, content, deliveryStatus = '' }) =>
      `${role === 'user' ? '>' : '<'} ${content.slice(0, 9)} ${deliveryStatus}`.trim(),
    );

/**
 * Replaces the shared desk and closer without closing the earlier one. A test that wants the app
 * closed first must call `close` itself.
 */
async function openDesk(id = 'local-device', isGuest = false) {
  desk = createChatDesk({ id, isGuest }, () => context);
  close = desk.start();
  await until(isIdle);
}
/**
 * Comes back when the answer is there. Tests that look at a question still under way call
 * `submitMessage` directly.
 */
async function ask(text: string) {
  await desk.submitMessage(text);
  await until(isIdle);
}
/**
 * The order counts: an account first, then a configuration that offers online replies, then
 * consent to the version which that configuration names.
 */
async function useOnline() {
  await authClient.signInAnonymously();
  await applyServerConfiguration(server.current, {
    features: { onlineAssistant: true },
    onlineAssistantConsentVersion: 'c1',
  });
  await grantOnlineAssistantConsent('c1', 'online');
}
const keptWords = () => [...phone.keyValues.keys()].filter((key) => /^(chat_messages|message_retry)/.test(key));
/**
 * Folders end in a slash and are left out, so the list counts just the files that were kept.
 */
const keptFiles = () => [...phone.files.keys()].filter((uri) => !uri.endsWith('/'));

beforeEach(async () => {
  __resetEncryptedKeyValueStoreForTests();
  toasts = [];
  context = {
    languageCode: 'en',
    isOnline: true,
    canChat: true,
    preferLocal: false,
    isReadyNow: false,
    isDownloading: false,
    copy: CHAT_COPY_EN,
    onPreparationProgress: () => {},
    hasNoticeRoom: true,
    // The new length serves as the id: the first notice gets "1", and dismissing "1" takes out
    // index 0.
    show: (toast) => String(toasts.push(toast)),
    dismiss: (id) => void toasts.splice(Number(id) - 1, 1),
  };
  await openDesk();
});
afterEach(async () => {
  close();
  // What a test has left unsaved would wait for the next.
  await runAppReset('sign-out');
});

test('a question is always answered, and is there after the app was closed', async () => {
  await ask('  I need help  ');
  expect(said()).toEqual(['< General s', '> I need he local-only', '< Kenya sup']);
  close();
  await openDesk();
  expect(said()).toEqual(['< General s', '> I need he local-only', '< Kenya sup']);
  // A blank question is dropped: neither it nor an answer joins the three lines.
  await desk.submitMessage(' ');
  expect(said()).toHaveLength(3);
});

test.each([
  ['the app closes', async () => close()],
  [
    'the calculator appears',
    async () => {
      // Here the work is stopped before the desk is closed; in the other case closing comes in the
      // middle of it.
      desk.stopAll();
      await until(isIdle);
      close();
    },
  ],
])('a question has an answer afterwards if %s before the reply is there', async (_, leave) => {
  await useOnline();
  // The delay leaves time to go away after the question was marked as sent and before its reply
  // could arrive.
  server.current.disturb({ path: '/api/assistant', delay: 300 });
  void desk.submitMessage('I need help');
  await until(() => said().includes('> I need he sent-online'));
  await leave();
  server.current.calm();
  await openDesk();
  // The question keeps the mark that it went online, though the answer beneath it is guidance from
  // the phone.
  expect(said()).toEqual(['< General s', '> I need he sent-online', '< Kenya sup']);
});

test.each([
  ['the phone answers in any case', 'phone', false],
  ['the phone is ready to answer', 'auto', true],
] as const)('no answer waits for an account where %s', async (_, preference, isReadyNow) => {
  await useOnline();
  await setAssistantReplyPreference(preference);
  context.isReadyNow = isReadyNow;
  // This promise never settles, so a desk that waited for the account would never finish the
  // question.
  const looked = jest.spyOn(authClient, 'getSession').mockReturnValue(new Promise(() => {}));
  await ask('I was raped last night');
  expect(said().at(-1)).toMatch(/^< /);
  expect(said()).toHaveLength(3);
  looked.mockRestore();
});

test('a choice to stay on the phone holds for the question too that still waits for the account', async () => {
  await useOnline();
  const session = await authClient.getSession();
  let find = () => {};
  // Holds up just the first look at the account. `find` lets it go on after the preference has
  // changed, so the desk has to look at the preference again before it sends.
  const looked = jest.spyOn(authClient, 'getSession').mockImplementationOnce(
    () =>
      new Promise((resolve) => {
        find = () => resolve(session);
      }),
  );
  const asked = ask('medical');
  await until(() => looked.mock.calls.length > 0);
  await setAssistantReplyPreference('phone');
  find();
  await asked;
  expect(said().slice(1)).toEqual(['> medical local-only', '< Health su']);
  looked.mockRestore();
});

test('a notice covers a reply only when replies come another way than before, and nobody who is elsewhere', async () => {
  // Takes the notices out as it reads them, so each expectation sees those since the last one.
  const told = () => toasts.splice(0).map(({ title }) => title);
  await ask('one');
  await ask('two');
  // Two questions, one notice: the second reply came the same way as the first, so there was
  // nothing new to tell.
  expect(told()).toEqual(['Saved on this phone']);
  await useOnline();
  await ask('three');
  await ask('four');
  expect(told()).toEqual(['Online reply']);
  // Two reasons to stay silent, tried in turn. The second round sets `isElsewhere` back to
  // undefined, so the lack of room alone must do it. The failure is still told, in the reply
  // itself.
  for (const change of [{ isElsewhere: () => true }, { isElsewhere: undefined, hasNoticeRoom: false }]) {
    Object.assign(context, change);
    server.current.disturb({ path: '/api/assistant', status: 502, times: 1 });
    await ask('five');
    expect([told(), said().at(-1)]).toEqual([[], '< The onlin']);
  }
});

test('what was being typed is there again after the app was closed, until it is sent', async () => {
  desk.composer.set('he said');
  close();
  await openDesk();
  await until(() => desk.composer.get() === 'he said');
  await ask('he said');
  close();
  await openDesk();
  // Leaves time for stored words that might turn up late, since an empty field right after opening
  // would prove little.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(desk.composer.get()).toBe('');
  expect(keptWords().filter((key) => key.includes('unsent'))).toEqual([]);
});

test('words that a guest has sent do not come back into the field once their chat is in an account', async () => {
  await ask('he said');
  close();
  // A closed chat stays in hand until its saving is over. Waiting for that makes the account find
  // the guest's chat in the store and not in memory.
  await until(() => threadsInHand().length === 0);
  await openDesk('account');
  expect([said().length, desk.composer.get()]).toEqual([3, '']);
});

test('what was being typed is not lost if the store is busy as the chat opens', async () => {
  await ask('hello');
  const conversation = desk.getState().conversation;
  desk.composer.set('he said');
  close();
  await until(() => keptWords().some((key) => key.includes('unsent')));
  await until(() => threadsInHand().length === 0);
  const unsent = phone.keyValues.get('chat_messages:unsent');
  // Fails for one key alone: the conversation could be read, but the words in the making could
  // not.
  phone.fail('keyValueStore.get', new Error('busy'), { when: (key) => key === 'chat_messages:unsent' });
  await openDesk();
  expect([desk.getState().conversation, toasts.at(-1)?.title]).toEqual([null, 'Chat storage unavailable']);
  // No conversation may begin while the store can't be read. The kept words must stay exactly as
  // they were, which the comparison of the raw value shows.
  await desk.startNewConversation();
  expect(desk.getState().conversation).toBeNull();
  expect(phone.keyValues.get('chat_messages:unsent')).toBe(unsent);
  phone.heal();
  desk.retry();
  await until(isIdle);
  expect([desk.getState().conversation?.id, desk.composer.get()]).toEqual([conversation?.id, 'he said']);
});

test.each(['local-device', 'account'])(
  'what was being typed outlives the calculator on a full phone: %s',
  async (next) => {
    // No write succeeds from here on, so the chat and the half message can come back just from
    // what is still in memory, for the same owner or for an account that follows.
    phone.fail('keyValueStore.set', new Error('full'));
    await ask('hello');
    desk.composer.set('he said');
    close();
    await openDesk(next);
    expect([said().length, desk.composer.get()]).toEqual([3, 'he said']);
    close();
    // The reset must clear that memory as well: one line remains, the welcome, and the field is
    // empty.
    await runAppReset('sign-out');
    await openDesk();
    expect([said().length, desk.composer.get()]).toEqual([1, '']);
  },
);

test.each([
  ['words', () => ask('hello'), '> hello local-only'],
  [
    'a photo',
    async () => {
      pretendPickers.willPick({ name: 'a.jpg' });
      await desk.attachFiles();
    },
    '> Uploaded  local-only',
  ],
])(
  'a conversation with %s that a full phone could not store is there again after the calculator',
  async (_, say, line) => {
    await ask('before');
    // The first conversation has to be stored before the phone is full, so that the second is the
    // only one at risk.
    await until(() => threadsInHand().every(({ saving }) => !saving));
    phone.fail('keyValueStore.set', new Error('full'));
    await desk.startNewConversation();
    await say();
    close();
    await openDesk();
    // Index 1 is the line after the welcome. Two listed conversations show that the unsaved one
    // neither got lost nor replaced the other.
    expect([said()[1], desk.getState().conversations.length]).toEqual([line, 2]);
  },
);

test('a phone that dies in the middle of a message gives it back', async () => {
  desk.composer.set('he said');
  await until(() => keptWords().some((key) => key.includes('unsent')));
  // The desk isn't closed beforehand, so it gets no last chance to save: the words must already
  // have been stored while they were typed.
  __resetEncryptedKeyValueStoreForTests();
  // Opening a desk overwrites `close`, so the old one is kept here to end the first desk as well.
  const dead = close;
  await openDesk();
  await until(() => desk.composer.get() === 'he said');
  dead();
});

test('half a message outlives a look at another conversation and a change to an earlier question', async () => {
  await ask('hello');
  const [first] = desk.getState().conversations;
  desk.composer.set('he said');
  await desk.startNewConversation();
  const goBack = async () => {
    if (first) desk.openConversation(first);
    await until(() => desk.getState().conversation?.id === first?.id && isIdle());
  };
  await goBack();
  const question = desk.getState().messages.find(({ role }) => role === 'user');
  if (question) desk.startPromptEdit(question);
  expect(desk.composer.get()).toBe('hello');
  // Closed while the field shows the old question. What must return is the half message "he said",
  // not the "hello" that was open for change.
  close();
  await openDesk();
  await until(() => desk.composer.get() === 'he said');
  await goBack();
  if (question) desk.startPromptEdit(question);
  await ask('hello again');
  // The new words replace the question and its answer, so three lines remain and not five. The
  // half message then returns to the field.
  expect([said().length, desk.composer.get()]).toEqual([3, 'he said']);
});

test('a question that was opened to be changed can be left as it is', async () => {
  await ask('hello');
  desk.composer.set('he said');
  const question = desk.getState().messages.find(({ role }) => role === 'user');
  if (!question) throw new Error('no question');
  const byPencil = () => desk.startPromptEdit(question);
  const leaveEmptyField = () => {
    // Does nothing yet, as the field still holds the question; just an emptied field ends the
    // change.
    desk.leaveEmptyEdit();
    expect(desk.getState().editingMessageId).toBe(question.id);
    desk.composer.set('');
    desk.leaveEmptyEdit();
  };
  // Both ways out must give the same result: the second tap on the pencil, and leaving the field
  // empty.
  for (const leave of [byPencil, leaveEmptyField]) {
    desk.startPromptEdit(question);
    expect([desk.getState().editingMessageId, desk.composer.get()]).toEqual([question.id, 'hello']);
    expect(toasts.at(-1)?.title).toBe('Editing latest prompt');
    leave();
    expect(desk.getState().editingMessageId).toBeNull();
    // The notice about editing is gone again, so the last one is that from the first reply.
    expect([desk.composer.get(), toasts.at(-1)?.title]).toEqual(['he said', 'Saved on this phone']);
  }
  await ask('he said');
  // Welcome, two questions and two answers: the text went out as a new question and did not
  // replace the old one.
  expect(said()).toHaveLength(5);
});

test('whoever empties the field and thinks for a while still changes the question', async () => {
  await ask('hello');
  desk.composer.set('he said');
  const question = desk.getState().messages.find(({ role }) => role === 'user');
  if (question) desk.startPromptEdit(question);
  desk.composer.set('');
  // Longer than a pause in typing, so anything that runs after a moment has had its turn. The
  // field must stay empty and the change must stay open.
  await new Promise((resolve) => setTimeout(resolve, 1200));
  expect(desk.composer.get()).toBe('');
  await ask('medical');
  expect(said()).toEqual(['< General s', '> medical local-only', '< Health su']);
  expect(desk.composer.get()).toBe('he said');
});

test('the latest question can be asked anew, and keeps the files that followed', async () => {
  await ask('hello');
  pretendPickers.willPick({ name: 'a.jpg' });
  await desk.attachFiles();
  expect(keptFiles()).toHaveLength(1);
  // Skips the welcome and the first answer: the order is welcome, question, answer, upload.
  const [, prompt, , upload] = desk.getState().messages;
  if (!prompt || !upload) throw new Error('no messages');
  // A message that tells of an upload asks nothing, so it can't be opened for a change.
  desk.startPromptEdit(upload);
  expect(desk.getState().editingMessageId).toBeNull();
  desk.startPromptEdit(prompt);
  expect(desk.composer.get()).toBe('hello');
  await ask('medical');
  // The old answer is gone, the upload keeps its place after the question, and the new answer
  // comes last.
  expect(said()).toEqual(['< General s', '> medical local-only', '> Uploaded  local-only', '< Health su']);
  expect(keptFiles()).toHaveLength(1);
});

test('what goes online is marked on the phone before it leaves; once changed, only its old words were sent', async () => {
  await useOnline();
  server.current.disturb({ path: '/api/assistant', delay: 100 });
  const asked = desk.submitMessage('first');
  await until(() => said().at(-1) === '> first sent-online');
  await until(() => server.current.seen.some(({ path }) => path.startsWith('/api/assistant')));
  // Read from the store while the server still holds back its reply, so the mark must have been
  // written before the words left and not after the answer.
  const kept = await ChatErrorHandler.loadMessagesOffline(desk.getState().conversation?.id ?? '');
  expect(kept.at(-1)).toMatchObject({ content: 'first', deliveryStatus: 'sent-online' });
  await asked;
  expect(said().at(-1)).toMatch(/^< You asked/);
  expect(toasts.at(-1)?.title).toBe('Online reply');

  context.isOnline = false;
  // The last message is the reply, so the question is the one before it.
  const prompt = desk.getState().messages.at(-2);
  if (prompt) desk.startPromptEdit(prompt);
  await ask('first, again');
  close();
  await openDesk();
  await ask('and now');
  expect(said().slice(-4)).toEqual(['> first, ag local-only', '< Your mess', '> and now local-only', '< Your mess']);
  // The question now counts as local, yet its earlier words did go online. Guidance that says
  // nobody received anything would be untrue, also for the question after it.
  expect(JSON.stringify(desk.getState().messages)).not.toContain('No provider received');
});

test('a reply comes to the conversation that asked, and the open one stays free', async () => {
  await useOnline();
  // Used up by the first request, so "quick" is answered while "slow" still waits.
  server.current.disturb({ path: '/api/assistant', delay: 200, times: 1 });
  const slow = desk.submitMessage('slow');
  // Remembered now, because the next step opens another conversation and the reply has to find its
  // way back to this one.
  const asking = desk.getState().conversation;
  await desk.startNewConversation();
  await ask('quick');
  expect(said()).toHaveLength(3);
  await slow;
  expect(said().join()).not.toContain('slow');
  if (asking) desk.openConversation(asking);
  await until(() => said().some((line) => line.includes('slow')));
  expect(said().slice(-2)).toEqual(['> slow sent-online', '< You asked']);
});

test('a stopped reply never comes; taking the consent back leaves basic guidance', async () => {
  await useOnline();
  server.current.disturb({ path: '/api/assistant', delay: 150 });
  const stopped = desk.submitMessage('one');
  await until(() => said().at(-1) === '> one sent-online');
  desk.stopActiveReply();
  // The person is free to write at once; the desk doesn't wait for the delayed request to end.
  expect(desk.getState().isBusy).toBe(false);
  await stopped;
  expect(said().at(-1)).toBe('> one sent-online');
  const withdrawn = desk.submitMessage('two');
  await until(() => said().at(-1) === '> two sent-online');
  await withdrawOnlineAssistantReplies();
  await withdrawn;
  // Unlike a stopped reply, a withdrawn consent still leaves an answer: guidance from the phone
  // takes the place of the online one.
  expect(said().at(-1)).toMatch(/^< Your mess/);
});

test('a failure online says so and gives guidance; a retry takes its place', async () => {
  await useOnline();
  server.current.disturb({ path: '/api/assistant', status: 502, times: 1 });
  await ask('police');
  const failed = desk.getState().messages.at(-1);
  // The text has two parts, the failure first and then guidance that fits the word "police". The
  // pattern allows line breaks between them, which a dot alone would not match.
  expect(failed?.content).toMatch(/^The online reply did not work(.|\n)*Gender Desk/);
  expect(toasts.at(-1)?.title).toBe('Online reply unavailable');
  if (failed) await desk.retryAssistantReply(failed);
  // The same id shows that the reply was replaced where it stood, not added below.
  expect(desk.getState().messages.at(-1)).toMatchObject({ id: failed?.id, replySource: 'online' });
  await setAssistantReplyPreference('phone');
});

async function remove(conversation = desk.getState().conversation) {
  const done = conversation && desk.deleteConversation(conversation);
  // The deletion waits for the person's answer, so it is awaited only after the question was
  // answered. The last action offered is the one that confirms.
  await until(() => confirmCenter.getActive() !== undefined);
  const question = confirmCenter.getActive();
  if (question) confirmCenter.choose(question.key, question.options.actions.at(-1)?.id ?? '');
  await done;
}

test.each([
  ['another conversation is opened', () => desk.startNewConversation()],
  ['the chat closes, as for the calculator', async () => close()],
])('a file that is still being added when %s arrives, and no word is written over', async (_, leave) => {
  await ask('before');
  const conversation = desk.getState().conversation;
  // Holds the file's move and returns how to let it go on.
  const isMoving = phone.hold('files.move');
  pretendPickers.willPick({ name: 'a.jpg' });
  const attached = desk.attachFiles();
  await until(() => phone.calls('files.move').length > 0);
  await leave();
  // A closed desk still shows its last conversation, so equal ids mean that a new desk is needed.
  // Otherwise the same desk just goes back to it.
  if (conversation?.id === desk.getState().conversation?.id) await openDesk();
  else if (conversation) desk.openConversation(conversation);
  await until(() => desk.getState().conversation?.id === conversation?.id && isIdle());
  // Said while the file is still on its way. When the upload is added later, it must join these
  // messages and not write an older list over them.
  await ask('after');
  isMoving();
  await attached;
  const words = ['before', 'after', 'Uploaded'];
  const held = () => words.filter((word) => said().some((line) => line.includes(word)));
  expect(held()).toEqual(words);
  close();
  await openDesk();
  if (conversation) desk.openConversation(conversation);
  // The same three words again after a restart, so all of them reached the store too.
  await until(() => held().length === words.length);
});

test('a conversation is deleted at once while a file is being added, and does not come back', async () => {
  await ask('secret');
  const conversation = desk.getState().conversation;
  const isMoving = phone.hold('files.move');
  pretendPickers.willPick({ name: 'a.jpg' });
  const attached = desk.attachFiles();
  await until(() => phone.calls('files.move').length > 0);
  await remove(conversation);
  expect(toasts.at(-1)?.title).toBe('Conversation deleted');
  expect(said()).toEqual(['< General s']);
  isMoving();
  await attached;
  expect(said()).toEqual(['< General s']);
  await until(() => threadsInHand().every(({ saving }) => !saving));
  // The move finished after the deletion, so the file it brought has to be removed afterwards.
  expect(keptFiles()).toEqual([]);
  const kept = await ChatErrorHandler.loadMessagesOffline(conversation?.id ?? '');
  // With the question, its answer and the upload there would be four messages; none of those three
  // came back.
  expect(kept).toHaveLength(1);
});

test('a full phone takes the chat from nobody, and lets nothing be written over later', async () => {
  await ask('as a guest');
  close();
  await until(() => threadsInHand().length === 0);
  // The guest's chat can't be copied to the account now, but it has to be shown there all the
  // same.
  phone.fail('keyValueStore.set', new Error('full'));
  await openDesk('account');
  await until(() => said().includes('> as a gues local-only'));
  close();
  phone.heal();
  // The copy is made, but what it was made from stays.
  phone.fail('keyValueStore.removeMany', new Error('busy'));
  await openDesk('account');
  await until(() => said().includes('> as a gues local-only'));
  await ask('with an account');
  close();
  phone.heal();
  await until(() => threadsInHand().length === 0);
  await openDesk('account');
  // Each question appears once and in one conversation, though the copy and what it was made from
  // both existed for a while.
  expect(said().filter((line) => line.startsWith('>'))).toEqual(['> as a gues local-only', '> with an a local-only']);
  expect(desk.getState().conversations).toHaveLength(1);
});

test('what is said on a full phone after a guest got an account comes along with the rest', async () => {
  await ask('as a guest');
  close();
  await until(() => threadsInHand().length === 0);
  phone.fail('keyValueStore.set', new Error('full'));
  await openDesk('account');
  await ask('with an account');
  close();
  await until(() => threadsInHand().every(({ saving }) => !saving));
  phone.heal();
  // The first round brings together what was stored and what was left in memory; the second reads
  // the result. Neither may double a message or split the conversation.
  for (const _ of ['first', 'second']) {
    await openDesk('account');
    expect(said().filter((line) => line.startsWith('>'))).toEqual(['> as a gues local-only', '> with an a local-only']);
    expect(desk.getState().conversations).toHaveLength(1);
    close();
    await until(() => threadsInHand().length === 0);
  }
});

test('a guest’s chat stays one conversation while the phone has no room for what was said last', async () => {
  await ask('one');
  const id = desk.getState().conversation?.id;
  await until(() => threadsInHand().every(({ saving }) => !saving));
  // Just this conversation's messages fail to be written. The store keeps "one" while memory also
  // holds "two", and the account must get both as a single conversation.
  phone.fail('keyValueStore.set', new Error('full'), { when: (key) => key === `chat_messages:${id}` });
  await ask('two');
  close();
  await openDesk('account');
  expect(said().filter((line) => line.startsWith('>'))).toEqual(['> one local-only', '> two local-only']);
  expect(desk.getState().conversations).toHaveLength(1);
});

test('a guest finds their chat when their account has ended, also if the phone was full as they began', async () => {
  close();
  phone.fail('keyValueStore.set', new Error('full'));
  // A guest may have an account without a name. What they say there must be found under the
  // phone's own owner later.
  await openDesk('nameless', true);
  phone.heal();
  await ask('as a guest');
  close();
  await until(() => threadsInHand().length === 0);
  await openDesk('local-device', true);
  expect(said()).toContain('> as a gues local-only');
});

test('only the new question goes online when the phone can not store that more did', async () => {
  await ask('stays here');
  await useOnline();
  server.current.assistantDesk.asked.length = 0;
  phone.fail('keyValueStore.set', new Error('full'));
  await ask('may go');
  // The earlier question stays out of the request: that it went online could not be noted on the
  // phone, so it is not sent along and keeps its mark as local.
  expect(server.current.assistantDesk.asked).toEqual([[{ role: 'user', content: 'may go' }]]);
  expect(said().slice(1, -1)).toEqual(['> stays her local-only', '< Your mess', '> may go sent-online']);
});

test('what was sent is stored beside its conversation until that is saved', async () => {
  const id = desk.getState().conversation?.id;
  phone.fail('keyValueStore.set', new Error('full'), { when: (key) => key === `chat_messages:${id}` });
  await ask('he said');
  await until(() => keptWords().some((key) => key.includes('unsent')));
  // As if the phone had closed the app.
  const [dead] = threadsInHand();
  // Marks the thread as gone from memory, so the next desk depends on the store alone.
  if (dead) dead.isGone = true;
  close();
  phone.heal();
  await openDesk();
  // The conversation was not saved and shows just its welcome, but the words that were sent are
  // back in the field.
  expect([said().length, desk.composer.get()]).toEqual([1, 'he said']);
  await ask('he said');
  // Once the conversation itself is stored, the copy beside it must go, or the words would return
  // to the field after they were sent.
  await until(() => keptWords().every((key) => !key.includes('unsent')));
  expect(said()).toHaveLength(3);
});

test('of a question that was changed before it could be stored, only the new words come back', async () => {
  const id = desk.getState().conversation?.id;
  phone.fail('keyValueStore.set', new Error('full'), { when: (key) => key === `chat_messages:${id}` });
  await ask('he said');
  const question = desk.getState().messages.find(({ role }) => role === 'user');
  if (question) desk.startPromptEdit(question);
  await ask('she said');
  desk.saveLeftovers();
  // As if the phone had closed the app.
  const [dead] = threadsInHand();
  if (dead) dead.isGone = true;
  close();
  phone.heal();
  await openDesk();
  // The copy has to follow the change: "he said" was replaced and must not come back.
  expect([said().length, desk.composer.get()]).toEqual([1, 'she said']);
});

test.each([
  ['before', () => close()],
  ['after', () => {}],
])('words typed just before signing out do not wait for the next guest, the screen gone %s', async (_, closeFirst) => {
  desk.composer.set('secret');
  // Makes each write slow, so that saving the words is still under way when the removal begins.
  phone.delay('keyValueStore.set', 20);
  closeFirst();
  await removeAllChats();
  // Closes a second time in the first case, so the closer has to bear being called twice.
  close();
  await openDesk();
  expect([desk.composer.get(), keptWords().filter((key) => key.includes('unsent'))]).toEqual(['', []]);
});

test('no text says that nothing was sent, or that nobody received it, once something went online', async () => {
  await ask('hello');
  expect(desk.getState().messages.at(-1)?.content).toContain('No provider received');
  await useOnline();
  server.current.disturb({ path: '/api/assistant', status: 401 });
  await ask('more');
  const words = JSON.stringify([desk.getState().messages, toasts]);
  expect(words).toContain('Online replies need a KoraLune connection');
  // The messages still include the first reply, which did say that no provider received anything.
  // So earlier texts must change too once something went online.
  expect(words).not.toMatch(/Nothing was sent|No provider received/);
});

test('a deleted conversation leaves no word and no file; one that can not be deleted stays', async () => {
  pretendPickers.willPick({ name: 'a.jpg' });
  await desk.attachFiles();
  await ask('secret');
  // Fails a single time, so the first deletion is refused and the second can succeed.
  phone.fail('files.remove', new Error('busy'), { times: 1 });
  const goOn = phone.hold('files.remove');
  const { length } = phone.calls('files.remove');
  const removed = remove();
  await until(() => phone.calls('files.remove').length > length);
  // Written and sent while the deletion is under way. The message must not go out, and its words
  // must stay in the field.
  desk.composer.set('and he');
  await desk.submitMessage();
  goOn();
  await removed;
  // Four lines are the welcome, the upload, the question and its answer: a failed deletion leaves
  // the conversation whole.
  expect([toasts.at(-1)?.title, said().length, desk.composer.get()]).toEqual(['Delete failed', 4, 'and he']);
  await remove();
  expect(toasts.at(-1)?.title).toBe('Conversation deleted');
  expect(said()).toEqual(['< General s']);
  expect(keptFiles()).toEqual([]);
  close();
  await openDesk();
  expect(said()).toEqual(['< General s']);
});

test('after everything was deleted the open chat writes nothing back', async () => {
  phone.delay('keyValueStore.set', 20);
  const asked = desk.submitMessage('secret');
  await runAppReset('privacy-delete');
  // Emptied by hand, so any key found at the end was written after the reset.
  phone.keyValues.clear();
  await asked;
  close();
  // Three times as long as a write takes, so one that was still under way would show.
  await new Promise((resolve) => setTimeout(resolve, 60));
  expect(keptWords()).toEqual([]);
  expect(desk.getState().messages).toEqual([]);
});

test('a store out of reach keeps everything, and the chat tells', async () => {
  await ask('hello');
  await desk.startNewConversation();
  const [, older] = desk.getState().conversations;
  // Waits until the older conversation has left memory; otherwise it could be opened without the
  // store and the fault would not be felt.
  await until(() => threadsInHand().length === 1);
  phone.fail('secureStore.get', new Error('busy'));
  __resetEncryptedKeyValueStoreForTests();
  if (older) desk.openConversation(older);
  await until(() => toasts.at(-1)?.title === 'Chat storage unavailable');
  // The chat stays where it was instead of showing the older conversation as if it were empty.
  expect([said().length, desk.getState().conversation?.id === older?.id]).toEqual([1, false]);
  await ask('one');
  await ask('two');
  await until(() => threadsInHand().every(({ saving }) => !saving));
  // Two questions went unsaved, but the person is told once.
  expect(toasts.filter(({ title }) => title === 'Not saved on this phone')).toHaveLength(1);
  phone.heal();
  desk.saveLeftovers();
  if (older) desk.openConversation(older);
  await until(() => said().includes('> hello local-only'));
});

test('a conversation that the server holds: kept there, answered while offline, and sent later', async () => {
  await authClient.signInAnonymously();
  await applyServerConfiguration(server.current, {});
  const session = await createChatSession();
  desk.openConversation(session);
  await until(() => desk.getState().conversation?.id === session.id && isIdle());
  await ask('hello');
  const [held] = server.current.chatRoom.chats;
  expect(held?.messages.map(({ role }) => role)).toEqual(['user', 'assistant']);
  expect(said()).toHaveLength(3);

  context.isOnline = false;
  await ask('police');
  // Offline, the question waits for the server and guidance from the phone fills the gap.
  expect(said().slice(-2)).toEqual(['> police queued', '< Basic Ken']);
  await until(() => desk.getState().queuedMessageCount === 1);
  context.isOnline = true;
  await desk.processQueue();
  expect(said()).toContain('> police sent');
  // Two messages more than before: the conversation on the server grew by what had waited.
  expect(held?.messages).toHaveLength(4);
  expect(desk.getState().queuedMessageCount).toBe(0);

  // From another phone of the same account.
  await until(() => server.current.chatRoom.joined.has(session.id));
  await sendChatMessage(session.id, 'user', 'from afar');
  // A message from the server has no delivery status, so the line ends after its words, which are
  // exactly nine characters long.
  await until(() => said().at(-1) === '> from afar');
});
