// What the app promises about chats: words that were stored stay until they are deleted, and only their person reads them.
import type { Area, Random } from './life';

/**
 * Required on each call, not imported once: every start of the app resets Jest's modules, and a
 * desk must be made from the same fresh modules as the phone it runs on.
 */
const load = () => ({
  ...(require('~/features/chat/desk/createChatDesk') as typeof import('~/features/chat/desk/createChatDesk')),
  ...(require('~/features/chat/desk/threads') as typeof import('~/features/chat/desk/threads')),
  ...(require('~/features/chat/storage/ChatErrorHandler') as typeof import('~/features/chat/storage/ChatErrorHandler')),
  ...(require('../phone') as typeof import('../phone')),
  ...(require('../phone/pickers') as typeof import('../phone/pickers')),
  ...(require('~/core/dialogs/confirmCenter') as typeof import('~/core/dialogs/confirmCenter')),
  ...(require('~/i18n/chatCopyEn') as typeof import('~/i18n/chatCopyEn')),
  ...(require('~/i18n/chatErrorCopy') as typeof import('~/i18n/chatErrorCopy')),
});

/** `file`: its bytes, of which one copy belongs to the message. */
type Words = { owners: Set<string>; state: 'kept' | 'maybe' | 'gone'; file?: string };
/** So many that the oldest are stored apart. */
const MUCH = 130;

export function chats(whoIsHere: () => string | null, account: () => string | undefined) {
  // It outlives the starts of a life, while `open` belongs to one start. In each text something
  // follows the number, a full stop or `.txt`, so that a search for `secret chat 1.` doesn't find
  // `secret chat 12.`.
  const said = new Map<string, Words>();
  let open: { owner: string; desk: ReturnType<typeof makeDesk> } | undefined;
  let count = 0;

  function makeDesk(id: string) {
    const app = load();
    const toasts: (string | undefined)[] = [];
    const desk = app.createChatDesk({ id, isGuest: whoIsHere() === 'guest' }, () => ({
      languageCode: 'en',
      isOnline: false,
      canChat: true,
      preferLocal: false,
      isReadyNow: false,
      isDownloading: false,
      copy: app.CHAT_COPY_EN,
      hasNoticeRoom: true,
      onPreparationProgress: () => {},
      show: ({ title }) => String(toasts.push(title)),
      dismiss: () => {},
    }));
    const close = desk.start();
    const isSettled = () => !desk.getState().isLoading && !desk.getState().isBusy;
    async function settle() {
      // At most 100 waits of 100 ms, ten seconds of the pretended clock, which `until` in life.ts
      // moves on. After that it goes on unsettled instead of hanging.
      for (let tries = 0; !isSettled() && tries < 100; tries += 1) await new Promise((done) => setTimeout(done, 100));
      await app.whenSaved(desk.getState().conversation?.id ?? '');
    }
    return { ...app, desk, toasts, close, settle };
  }

  function closeScreens() {
    open?.desk.close();
    open = undefined;
  }

  /** The chat's screen of whoever is here. */
  async function enter() {
    const person = whoIsHere();
    const owner = account() ?? 'local-device';
    // A desk serves one owner. When an account takes the place of `local-device`, the old desk is
    // closed before another is made; otherwise `??=` below would hand one person the desk of the
    // one before.
    if (person === null || open?.owner !== owner) closeScreens();
    if (person === null) return null;
    open ??= { owner, desk: makeDesk(owner) };
    const { desk } = open;
    desk.desk.retry();
    await desk.settle();
    return { person, ...desk };
  }

  async function readAll(chat: NonNullable<Awaited<ReturnType<typeof enter>>>): Promise<string> {
    await chat.desk.refreshConversationList();
    const { conversations } = chat.desk.getState();
    return JSON.stringify(
      await Promise.all(conversations.map(({ id }) => chat.ChatErrorHandler.loadMessagesOffline(id))),
    );
  }

  type Chat = NonNullable<Awaited<ReturnType<typeof enter>>>;

  // Called before the outcome is known, because the app may be killed at any step: words that
  // reached the phone unrecorded would escape the check. `maybe` demands neither presence nor
  // absence, but the owners count already.
  function promise(chat: Chat, words: string, file?: string): Words {
    const made: Words = { owners: new Set([chat.person]), state: 'maybe', file };
    said.set(words, made);
    return made;
  }

  /** Leaves the conversation, or the chat, in the middle of what is being done there. */
  async function leaveMeanwhile(chat: Chat, random: Random) {
    const { conversations } = chat.desk.getState();
    // Of four equal chances, 0 opens a conversation, 1 starts a new one, 2 stops and closes the
    // desk, and 3 stays. With no conversation to open, 0 stays too.
    const next = random.number(4);
    if (next === 0 && conversations.length > 0) chat.desk.openConversation(random.pick(conversations));
    if (next === 1) await chat.desk.startNewConversation();
    if (next !== 2) return;
    chat.desk.stopAll();
    chat.close();
    // Without this the next `enter` would go on with the closed desk.
    open = undefined;
  }

  const operations: Area['operations'] = {
    async addFile(random) {
      const chat = await enter();
      // Taken before leaving, which may put another conversation in hand; the file is looked up
      // where it was added.
      const id = chat?.desk.getState().conversation?.id;
      if (!chat || !id) return;
      count += 1;
      const file = `secret file ${count}.`;
      chat.pretendPickers.willPick({ name: `secret-${count}.txt`, bytes: new TextEncoder().encode(file) });
      // Files are named by the millisecond, and nobody chooses twice within one.
      jest.advanceTimersByTime(1);
      const adding = chat.desk.attachFiles();
      const made = promise(chat, `secret-${count}.txt`, file);
      await leaveMeanwhile(chat, random);
      await adding;
      const stored = JSON.stringify(await chat.ChatErrorHandler.loadMessagesOffline(id));
      // Only `maybe` moves up to `kept`: an operation of a killed app may still finish later, and
      // must not revive what was marked `gone` meanwhile.
      if (stored.includes(`secret-${count}.txt`) && made.state === 'maybe') made.state = 'kept';
    },
    async sayAndLeave(random) {
      const chat = await enter();
      if (!chat?.desk.getState().conversation) return;
      count += 1;
      const words = `secret chat ${count}.`;
      promise(chat, words);
      const asked = chat.desk.submitMessage(words);
      await leaveMeanwhile(chat, random);
      await asked;
    },
    async sayMuch() {
      const chat = await enter();
      const thread = chat?.getThreadInHand(chat.desk.getState().conversation?.id ?? '');
      // A thread filled only from here passes with 0, 130 and 260 messages and is refused at 390.
      if (!chat || !thread || thread.messages.length > 2 * MUCH) return;
      count += 1;
      const first = `secret chat ${count}.`;
      const made = promise(chat, first);
      const messages = Array.from({ length: MUCH }, (_, place) => ({
        id: `${count}-${place}`,
        role: 'user' as const,
        content: place === 0 ? first : 'and more',
        createdAt: new Date(),
      }));
      const isSaved = await chat.threadKeeper.put(thread, [...thread.messages, ...messages]);
      if (isSaved && made.state === 'maybe') made.state = 'kept';
    },
    async say() {
      const chat = await enter();
      const id = chat?.desk.getState().conversation?.id;
      if (!chat || !id) return;
      count += 1;
      const words = `secret chat ${count}.`;
      const made = promise(chat, words);
      await chat.desk.submitMessage(words);
      await chat.settle();
      // The promise rests on what storage gives back, not on what the desk shows.
      const isStored = JSON.stringify(await chat.ChatErrorHandler.loadMessagesOffline(id)).includes(words);
      if (isStored && made.state === 'maybe') made.state = 'kept';
      // Once is enough, until saving works again.
      if (!isStored) expect(chat.toasts).toContain(chat.CHAT_STORAGE_COPY.notSaved.title);
    },
    async newChat() {
      await (await enter())?.desk.startNewConversation();
    },
    async deleteChat(random) {
      const chat = await enter();
      const { conversations = [] } = chat?.desk.getState() ?? {};
      if (!chat || conversations.length === 0) return;
      const chosen = random.pick(conversations);
      const held = JSON.stringify(await chat.ChatErrorHandler.loadMessagesOffline(chosen.id));
      const words = [...said].filter(([text]) => held.includes(text)).map(([, promise]) => promise);
      // Set before the deletion starts: if it is cut short, the words may be there or not, and
      // either is accepted.
      for (const promise of words) promise.state = 'maybe';
      // Toasts pile up for as long as the desk lives, so only those after this length can tell of
      // this deletion.
      const { length } = chat.toasts;
      const stopAnswering = chat.confirmCenter.attachHost((dialog) => {
        // Picks the last action of the dialog, a microtask later so that the host's callback has
        // returned first.
        if (dialog)
          queueMicrotask(() => chat.confirmCenter.choose(dialog.key, dialog.options.actions.at(-1)?.id ?? ''));
      });
      await chat.desk.deleteConversation(chosen);
      stopAnswering();
      const isDeleted = chat.toasts.slice(length).includes(chat.CHAT_COPY_EN.toast.conversationDeletedTitle);
      if (isDeleted) for (const promise of words) promise.state = 'gone';
    },
  };

  return {
    operations,
    closeScreens,
    start() {
      // The desk of the last start was built from modules that have since been replaced. `said`
      // stays, for it is what the check compares with.
      open = undefined;
    },
    async check() {
      const chat = await enter();
      if (!chat) return;
      const found = await readAll(chat);
      const files = [...chat.phone.files.values()].map((bytes) => new TextDecoder().decode(bytes));
      for (const [text, promise] of said) {
        const isThere = found.includes(text);
        // The text is in the list only so that a failure names the words.
        if (isThere) expect([text, ...promise.owners]).toContain(chat.person);
        if (promise.state === 'gone') expect([text, isThere]).toEqual([text, false]);
        if (promise.state === 'kept' && promise.owners.has(chat.person)) expect([text, isThere]).toEqual([text, true]);
        if (!promise.file || promise.state === 'maybe') continue;
        const isFileThere = files.includes(promise.file);
        // With `gone`, `isThere` is false by now, so the bytes must have left the phone with the
        // message. Words kept for somebody else are not found here, and nothing is asked of their
        // file.
        if (isThere || promise.state === 'gone') expect([promise.file, isFileThere]).toEqual([promise.file, isThere]);
      }
    },
    letGo() {
      for (const promise of said.values()) if (promise.state === 'kept') promise.state = 'maybe';
    },
    share(from: string, to: string) {
      for (const { owners } of said.values()) if (owners.has(from)) owners.add(to);
    },
    /** A backup brings back what was there then. */
    forget: () => said.clear(),
  };
}
