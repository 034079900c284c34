// What the app promises about chats: words that were stored stay until they are deleted, and only their person reads them.
import type { Area } from './life';

const load = () => ({
  ...(require('~/features/chat/desk/createChatDesk') as typeof import('~/features/chat/desk/createChatDesk')),
  ...(require('~/features/chat/desk/threads') as typeof import('~/features/chat/desk/threads')),
  ...(require('~/features/chat/storage/ChatErrorHandler') as typeof import('~/features/chat/storage/ChatErrorHandler')),
  ...(require('~/i18n/chatCopyEn') as typeof import('~/i18n/chatCopyEn')),
  ...(require('~/i18n/chatErrorCopy') as typeof import('~/i18n/chatErrorCopy')),
});

type Words = { owners: Set<string>; state: 'kept' | 'maybe' | 'gone' };

export function chats(whoIsHere: () => string | null, account: () => string | undefined) {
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
      show: ({ title }) => toasts.push(title),
    }));
    const close = desk.start();
    const isSettled = () => !desk.getState().isLoading && !desk.getState().isBusy;
    async function settle() {
      for (let tries = 0; !isSettled() && tries < 100; tries += 1) await new Promise((done) => setTimeout(done, 100));
      await app.whenSaved(desk.getState().conversation?.id ?? '');
    }
    return { ...app, desk, toasts, close, settle };
  }

  /** The chat's screen of whoever is here. */
  async function enter() {
    const person = whoIsHere();
    const owner = account() ?? 'local-device';
    if (open && (person === null || open.owner !== owner)) {
      open.desk.close();
      open = undefined;
    }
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

  const operations: Area['operations'] = {
    async say() {
      const chat = await enter();
      const id = chat?.desk.getState().conversation?.id;
      if (!chat || !id) return;
      count += 1;
      const words = `secret chat ${count}.`;
      const promise: Words = { owners: new Set([chat.person]), state: 'maybe' };
      said.set(words, promise);
      await chat.desk.submitMessage(words);
      await chat.settle();
      const isStored = JSON.stringify(await chat.ChatErrorHandler.loadMessagesOffline(id)).includes(words);
      if (isStored && promise.state === 'maybe') promise.state = 'kept';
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
      for (const promise of words) promise.state = 'maybe';
      const { length } = chat.toasts;
      await chat.desk.deleteConversation(chosen);
      const isDeleted = chat.toasts.slice(length).includes(chat.CHAT_COPY_EN.toast.conversationDeletedTitle);
      if (isDeleted) for (const promise of words) promise.state = 'gone';
    },
  };

  return {
    operations,
    start() {
      open = undefined;
    },
    async check() {
      const chat = await enter();
      if (!chat) return;
      const found = await readAll(chat);
      for (const [text, promise] of said) {
        const isThere = found.includes(text);
        if (isThere) expect([text, ...promise.owners]).toContain(chat.person);
        if (promise.state === 'gone') expect([text, isThere]).toEqual([text, false]);
        if (promise.state === 'kept' && promise.owners.has(chat.person)) expect([text, isThere]).toEqual([text, true]);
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
