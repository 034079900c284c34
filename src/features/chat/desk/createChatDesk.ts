// The logic of one person's chat. The next person gets a new one.
import { createListeners } from '~/core/createListeners';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { confirm } from '~/core/dialogs/dialogs';
import { KEEP_AFTER_MS } from '~/core/useKeptWords';
import { CHAT_STORAGE_COPY } from '~/i18n/chatErrorCopy';
import { pickers } from '~/phone/pickers';
import { type ChatMessage, mapStoredChatMessage, uploadMessageId, welcomeMessageId } from '../chatMessage';
import { type ChatSession, deleteChatSession } from '../online/chatApi';
import { createOnlineAssistantChatSession } from '../online/onlineAssistantChatSession';
import { ChatErrorHandler } from '../storage/ChatErrorHandler';
import { keepPickedFiles, removeAttachmentsOf, removePickedFiles } from '../storage/chatAttachments';
import { subscribeToChatEntries } from '../storage/chatEntries';
import { deleteLocalChat, listChatsOf, noteGuest, settleChatOwner } from '../storage/chatOwners';
import {
  deleteLocalChatSessionRecordForRemoteSession,
  nextNumber,
  upsertLocalChatSessionRecord,
} from '../storage/localChatSessions';
import { readUnsentText, saveUnsentText, type UnsentText } from '../storage/unsentText';
import type { ChatContext } from './chatContext';
import { createComposerText } from './composerText';
import {
  createLocalChatSession,
  createNewLocalChatSession,
  isLocalChatSession,
  mapLocalSessionRecordToChatSession,
  mergeChatSessions,
} from './conversations';
import { createReplies } from './createReplies';
import { createServerReader } from './serverConversation';
import {
  duringUpload,
  getThreadInHand,
  hideThread,
  letGoOfIdle,
  newThread,
  showThread,
  subscribeToThreads,
  type Thread,
  threadKeeper,
  threadsInHand,
  whenSaved,
  whenSettled,
} from './threads';

/**
 * One snapshot for the screen. It is replaced as a whole at each change and not altered in place,
 * so a subscriber can tell a new state by its identity.
 */
export type ChatState = {
  /** The first conversation is not on screen yet, or another one takes long. */
  isLoading: boolean;
  /** `null` while the stored messages can't be read. */
  conversation: ChatSession | null;
  messages: readonly ChatMessage[];
  /**
   * True while the open thread has a run. A reply that goes on in another conversation does not
   * count.
   */
  isBusy: boolean;
  isTyping: boolean;
  editingMessageId: string | null;
  /** The latest first. */
  conversations: readonly ChatSession[];
  isListLoading: boolean;
  queuedMessageCount: number;
};

/**
 * The state before the first load, and again after `forget`. Since `isLoading` is true here,
 * `retry` does nothing until a load has ended.
 */
const NOTHING: ChatState = {
  isLoading: true,
  conversation: null,
  messages: [],
  isBusy: false,
  isTyping: false,
  editingMessageId: null,
  conversations: [],
  isListLoading: false,
  queuedMessageCount: 0,
};
/** A conversation that opens faster than this shows no loading state. */
const LOADER_DELAY_MS = 300;

export type ChatDesk = ReturnType<typeof createChatDesk>;

/**
 * `context` is a function and is called again at each use, because texts and settings can change
 * while the desk lives. Everything below shares `state`, `open`, `generation` and `isClosed`;
 * nothing is loaded before `start` is called.
 */
export function createChatDesk(owner: { id: string; isGuest: boolean }, context: () => ChatContext) {
  let state = NOTHING;
  // The thread on screen. It is `null` before the first load, while a deleted conversation is
  // being replaced, and after `forget`; code that awaits something has to look at it again
  // afterwards.
  let open: Thread | null = null;
  // Set once, by the function that `start` returns, and not taken back. From then on `update` does
  // nothing, so work that is still awaiting can finish without changing the state.
  let isClosed = false;
  /** Increases each time a conversation is opened, so that an older, slower load is ignored. */
  let generation = 0;
  const listeners = createListeners();
  const composer = createComposerText();
  const onlineRequests = createOnlineAssistantChatSession();

  function update(change: Partial<ChatState>) {
    if (isClosed) return;
    state = { ...state, ...change };
    listeners.tell();
  }

  function onChange(thread: Thread) {
    const known = state.conversations.some(({ id }) => id === thread.session.id);
    // The thread's session comes first because the merge keeps the first of two versions with
    // equal `lastActivity`. With 10:00 in both, the thread's version stays; a listed one of 10:01
    // would replace it.
    const conversations = known ? mergeChatSessions([thread.session], state.conversations) : state.conversations;
    // A thread in the background may change its row in the list, but not the messages on screen.
    if (thread !== open) return update({ conversations });
    update({
      conversation: thread.session,
      messages: thread.messages,
      isBusy: thread.run !== null,
      isTyping: thread.isTyping,
      conversations,
    });
  }

  // Only a guest has to be noted, so for anybody else this starts as true and `noteOwner` returns
  // at once.
  let isOwnerNoted = !owner.isGuest;
  /** The phone may have been full when the chat was opened, and take what is said now. */
  async function noteOwner() {
    if (isOwnerNoted) return;
    // Set before the await, so that changes arriving in quick succession cause one write. A
    // failure sets it back, and the next change or save tries again.
    isOwnerNoted = true;
    await noteGuest(owner.id).catch((error) => {
      isOwnerNoted = false;
      noteFailure('whose chats these are could not be noted', error);
    });
  }

  /** Once is enough, until a save has worked. */
  let isFailureTold = false;
  function hearOfThread(thread: Thread, change: 'changed' | 'saved' | 'save failed') {
    if (change !== 'save failed') void noteOwner();
    if (change === 'changed') {
      onChange(thread);
      if (thread.unsavedWords.length > 0) saveUnsentSoon();
      return;
    }
    // Saved at once and not after the delay: words that have now reached their conversation can
    // leave the unsent text.
    if (change === 'saved') saveUnsent();
    else if (!isFailureTold) context().show({ ...CHAT_STORAGE_COPY.notSaved, variant: 'error' });
    // 'changed' has returned above and does not reset this. Failed, changed, failed gives one
    // message; failed, saved, failed gives two.
    isFailureTold = change === 'save failed';
  }

  // Puts a thread on screen. `open` is replaced first, because `onChange` compares with it and
  // would otherwise treat the new thread as one in the background. Showing the same thread again
  // does not hide it.
  function show(thread: Thread, { keepsComposer = false } = {}) {
    const before = open;
    open = thread;
    showThread(thread);
    if (before && before !== thread) hideThread(before);
    // An edit belongs to the conversation being left, so it ends here unless the caller asks to
    // keep the composer.
    const endsEdit = !keepsComposer && state.editingMessageId !== null;
    update({ isLoading: false });
    if (endsEdit) replies.leavePromptEdit();
    onChange(thread);
  }

  async function refreshQueuedCount(): Promise<number> {
    const thread = open;
    const count = thread ? await ChatErrorHandler.getRetryQueueCount(thread.session.id) : 0;
    // Another conversation may have been opened during the await. Its count is then left alone,
    // while the caller still gets the number it asked for.
    if (thread === open) update({ queuedMessageCount: count });
    return count;
  }

  const replies = createReplies({
    onlineRequests,
    context,
    composer,
    // Handed over as functions, since `open` and `state` are reassigned; a plain value would stay
    // as it was when the desk was created.
    getOpen: () => open,
    getEditing: () => state.editingMessageId,
    setEditing: (editingMessageId) => update({ editingMessageId }),
    refreshQueuedCount,
  });

  async function readStored(
    { id }: Pick<ChatSession, 'id'>,
    defaultStatus: 'local-only' | 'queued',
  ): Promise<ChatMessage[]> {
    // A save that is still running has to end first, or the list read here would lack the newest
    // messages. Records that can't be mapped drop out through the empty array.
    await whenSaved(id);
    const stored = await ChatErrorHandler.loadMessagesOffline(id);
    return stored.flatMap((message) => mapStoredChatMessage(message, defaultStatus) ?? []);
  }

  function welcomeMessage({ id }: ChatSession): ChatMessage {
    const { welcomeMessage: content, systemNoticeSource } = context().copy;
    return {
      id: welcomeMessageId(id),
      role: 'assistant',
      content,
      createdAt: new Date(),
      sources: [systemNoticeSource],
      isOffline: true,
    };
  }

  const server = createServerReader({ getOpen: () => open, show, readStored, welcomeMessage });

  function tellUnavailable() {
    const { chatStorageUnavailableTitle: title, chatStorageUnavailableMessage: message } = context().copy.toast;
    context().show({ title, message, variant: 'warning' });
  }

  /**
   * The one before stays on screen, under its own name, until the new one is there, and when it can't be had. Never fails: it
   * tells, and gives false.
   */
  async function loadConversation(session: ChatSession, { isNew = false } = {}): Promise<boolean> {
    // Makes every earlier load outdated. If A is opened as 5 and B as 6, A's `isCurrent` turns
    // false, and A stops at its next check without touching the screen.
    generation += 1;
    const own = generation;
    const isCurrent = () => own === generation && !isClosed;
    const loader = setTimeout(() => isCurrent() && update({ isLoading: true }), LOADER_DELAY_MS);
    try {
      // Read before anybody can type, or the first letter would replace it.
      const unsent = isUnsentBack ? '' : await readLostText();
      if (!isCurrent()) return false;
      const inHand = getThreadInHand(session.id);
      // A thread in hand is shown without waiting for storage. For a local conversation that is
      // all; for one on the server, `server.open` still follows.
      if (inHand) {
        server.stop();
        show(inHand);
        if (!inHand.run) replies.answerLeftPrompt(inHand);
      }
      if (!isLocalChatSession(session)) {
        await server.open(session, isCurrent);
        if (isCurrent()) void replies.processQueue();
      } else if (!inHand) await openLocal(session, isNew, isCurrent);
      // Reached only when the load did not fail. After a failure `isUnsentBack` stays false, so
      // the next load reads the lost text again.
      if (isCurrent()) bringBackUnsent(unsent);
      return isCurrent();
    } catch (error) {
      noteFailure('conversation load failed', error);
      if (!isCurrent()) return false;
      const { localPhoneChatTitle: title, localPhoneChatTesting: message } = context().copy.toast;
      if (isLocalChatSession(session)) tellUnavailable();
      else context().show({ title, message, variant: 'warning' });
      return false;
    } finally {
      clearTimeout(loader);
      // An outdated load leaves the loading state to the newer one, which may still need it.
      if (isCurrent()) {
        update({ isLoading: false });
        void refreshQueuedCount();
      }
    }
  }

  async function openLocal(session: ChatSession, isNew: boolean, isCurrent: () => boolean) {
    const messages = isNew ? [] : await readStored(session, 'local-only');
    if (!isCurrent()) return;
    // Comes after the reading and the check, so the conversation before is left as it is until
    // this one can really be shown.
    server.stop();
    const thread = newThread(session, messages.length > 0 ? messages : [welcomeMessage(session)]);
    const { id, ownerId, mode, createdAt, lastActivity, number } = session;
    void upsertLocalChatSessionRecord({
      id,
      number,
      ownerId,
      mode,
      createdAt: createdAt.toISOString(),
      lastActivity: lastActivity.toISOString(),
      syncStatus: 'local-only',
    });
    // The session must be in the list before `show`, because `onChange` refreshes only
    // conversations that are already listed.
    update({ conversations: mergeChatSessions(state.conversations, [session]) });
    replies.answerLeftPrompt(thread);
    show(thread);
    // Only a conversation that had nothing stored is saved here, with its welcome message. Stored
    // messages need no second write.
    if (messages.length === 0) void threadKeeper.save(thread);
  }

  // The number depends on the list in `state`, so the list must be up to date before this is
  // called, as it is in `initialise` and after a deletion.
  const named = (session: ChatSession): ChatSession => ({ ...session, number: nextNumber(state.conversations) });

  async function readConversations(): Promise<ChatSession[]> {
    const stored = (await listChatsOf(owner.id)).map(mapLocalSessionRecordToChatSession);
    // What a full phone could not store stands in no list.
    const unstored = threadsInHand().filter(
      ({ isUnsaved, saving, messages }) => (isUnsaved || saving) && messages.some(({ role }) => role === 'user'),
    );
    return mergeChatSessions(
      stored,
      unstored.map(({ session }) => session),
    );
  }

  /** On a full phone nothing can be brought along, but everything can be read. */
  async function settleOwner(): Promise<void> {
    // What a guest's chat still adds would come too late for the copy.
    const others = threadsInHand().filter(({ session }) => session.ownerId !== owner.id);
    // Threads of another owner must come to rest before their chats are settled. If one is still
    // unsaved after that, settling is left out, and the next `initialise` tries again.
    await Promise.all(others.map(whenSettled));
    if (others.some(({ isUnsaved }) => isUnsaved)) return;
    await settleChatOwner(owner.id, owner.isGuest).catch((error) => noteFailure('chats of a guest stay apart', error));
  }

  async function initialise(): Promise<void> {
    if (isClosed) return;
    try {
      await settleOwner();
      const known = await readConversations();
      if (isClosed) return;
      // Has to precede the load: `named` counts from this list, and `isSaid` searches its
      // conversations for words that were sent.
      update({ conversations: mergeChatSessions(known, state.conversations) });
      await loadConversation(known[0] ?? named(createLocalChatSession(owner.id)));
    } catch (error) {
      noteFailure('chat could not be opened', error);
      if (isClosed) return;
      update({ isLoading: false });
      tellUnavailable();
    }
  }

  async function refreshConversationList(showsLoader = false): Promise<void> {
    if (showsLoader) update({ isListLoading: true });
    try {
      // A failed reading is tried once more. If the second fails too, the caller gets the error,
      // and the loader is still taken away below.
      const known = await readConversations().catch(readConversations);
      // The open local conversation may stand in no storage yet, for example with only its welcome
      // message, so it is added by hand. It comes first to win when the dates are equal.
      const local = open && isLocalChatSession(open.session) ? [open.session] : [];
      update({ conversations: mergeChatSessions(local, known) });
    } finally {
      if (showsLoader) update({ isListLoading: false });
    }
  }

  async function startNewConversation(): Promise<void> {
    // False means that the load failed or that another conversation was opened meanwhile. In both
    // cases the notice about a new chat would be wrong.
    if (!(await loadConversation(named(createNewLocalChatSession(owner.id)), { isNew: true }))) return;
    const { copy, isOnline, preferLocal, show: tell } = context();
    const { localPhoneChatTitle: title, localPhoneChatTesting, localPhoneChatOffline } = copy.toast;
    // Without a model on the phone nobody can try its replies.
    const message = isOnline && preferLocal ? localPhoneChatTesting : localPhoneChatOffline;
    tell({ title, message, variant: 'info' });
  }

  async function deleteConversation(session: ChatSession): Promise<void> {
    const { copy, show: tell } = context();
    const thread = getThreadInHand(session.id);
    if (thread?.run) {
      const { replyInProgressTitle: title, stopBeforeDeleting: message } = copy.toast;
      return void tell({ title, message, variant: 'info' });
    }
    const isLocal = isLocalChatSession(session);
    const { alerts } = copy;
    const name = session.number ? `${copy.conversationTitle(session.number)}. ` : '';
    const isWanted = await confirm({
      title: alerts.deleteConversationTitle,
      message: name + (isLocal ? alerts.deleteLocalConversation : alerts.deleteRemoteConversation),
      cancelLabel: alerts.cancel,
      confirmLabel: alerts.delete,
      destructive: true,
    });
    // Checked again because a reply may have started, or the desk may have closed, while the
    // question was on screen.
    if (!isWanted || isClosed || thread?.run) return;
    // From now on nothing of it is stored any more, nor a file that is still being added.
    if (thread) thread.isGone = true;
    try {
      // The server comes first: if it refuses, the copy on the phone is still there, `isGone` is
      // taken back, and the conversation stays in the list.
      if (!isLocal) await deleteChatSession(session.id);
      await deleteLocalChat(session, owner.id);
      if (!isLocal) await deleteLocalChatSessionRecordForRemoteSession(owner.id, session.id);
    } catch (error) {
      noteFailure('conversation delete failed', error);
      if (thread) thread.isGone = false;
      const { deleteFailedTitle: title, deleteFailedMessage: message } = context().copy.toast;
      return void tell({ title, message, variant: 'error' });
    }
    if (thread) letGoOfIdle(thread);
    const conversations = state.conversations.filter(({ id }) => id !== session.id);
    update({ conversations });
    if (open?.session.id === session.id) {
      // Clearing and saving must happen before `open` becomes `null`, since `saveUnsent` writes
      // nothing without an open conversation and the old text would stay stored.
      composer.clear();
      saveUnsent();
      open = null;
      const next = conversations[0] ?? named(createLocalChatSession(owner.id));
      update({ conversation: null, messages: [] });
      await loadConversation(next);
    }
    const { conversationDeletedTitle: title, localChatRemoved, historyRemoved } = context().copy.toast;
    tell({ title, message: isLocal ? localChatRemoved : historyRemoved, variant: 'success' });
  }

  async function attachFiles(): Promise<void> {
    // The thread is fixed at this moment. Files picked after a change of conversation still go to
    // the one where the picking began.
    if (!open) return tellUnavailable();
    // Also when the person leaves the chat meanwhile, or has to hide it.
    await duringUpload(open, addPickedFiles(open));
  }

  async function addPickedFiles(thread: Thread): Promise<void> {
    const { copy, show: tell } = context();
    try {
      const picked = await pickers.pickDocuments(['*/*'], true);
      if (!picked || picked.length === 0) return;
      // The conversation can be deleted while the picker is open, and again while the files are
      // being kept. Each check removes what exists by then: first the picked files, later the kept
      // attachments.
      if (thread.isGone) return await removePickedFiles(picked);
      const uploadedAt = Date.now();
      const attachments = await keepPickedFiles(thread.session.id, picked, uploadedAt);
      const message: ChatMessage = {
        id: uploadMessageId(uploadedAt),
        role: 'user',
        content: copy.attachmentMessage(picked.length),
        createdAt: new Date(uploadedAt),
        attachments,
        isOffline: true,
        deliveryStatus: 'local-only',
      };
      if (thread.isGone) return await removeAttachmentsOf([message]);
      const isSaved = await threadKeeper.append(thread, message);
      const { attachmentUploadedTitle: title, attachmentUploadedMessage } = copy.toast;
      if (isSaved && !isClosed) {
        tell({ title, message: attachmentUploadedMessage(picked.length), variant: 'success' });
      }
    } catch (error) {
      noteFailure('chat attachment failed', error);
      if (thread.isGone) return;
      const { attachmentUploadFailedTitle: title, attachmentUploadFailedMessage: message } = copy.toast;
      tell({ title, message, variant: 'error' });
    }
  }

  /** The unsent text as it was stored last; `null` when that failed. */
  let storedText: string | null = '[]';
  let saveTimer: ReturnType<typeof setTimeout> | undefined;
  function saveUnsent() {
    clearTimeout(saveTimer);
    saveTimer = undefined;
    // What a closed screen still does would write over the next one's.
    if (!open || isClosed) return;
    const edited = open.messages.find(({ id }) => id === state.editingMessageId);
    // A prompt opened for change but not altered is no unsent text. With "Draft" set aside and
    // "Hi" being edited, "Draft" is stored; once it reads "Hi you", both are stored with an empty
    // line between them.
    const typed = composer.get() === edited?.content ? '' : composer.get();
    const content = [composer.getAside(), typed].filter(Boolean).join('\n\n');
    // Until its conversation has been stored, this is the only copy of what was sent.
    const sent = threadsInHand().flatMap(({ session, unsavedWords }) =>
      unsavedWords.map((words): UnsentText => ({ id: words.id, content: words.content, conversationId: session.id })),
    );
    const texts = content ? [...sent, { id: 'unsent', content }] : sent;
    const text = JSON.stringify(texts);
    // Compared as JSON to spare equal writes. `storedText` is set before the write ends; a failure
    // makes it `null`, which equals no text, so the next save writes again.
    if (text === storedText) return;
    storedText = text;
    saveUnsentText(texts).catch((error) => {
      storedText = null;
      noteFailure('unsent text could not be changed on the phone', error);
    });
  }
  function saveUnsentSoon() {
    // A running timer is kept, not restarted, so somebody who types without a pause still gets a
    // save after each `KEEP_AFTER_MS`.
    saveTimer ??= setTimeout(saveUnsent, KEEP_AFTER_MS);
  }
  composer.subscribe(saveUnsentSoon);

  /** What was being typed, and what was sent but is in no conversation. */
  async function readLostText(): Promise<string> {
    const lost: string[] = [];
    // A question that was changed before it could be stored stands there in both versions, the newer one last.
    const texts = new Map((await readUnsentText()).map((text) => [text.id, text]));
    for (const { id, content, conversationId } of texts.values()) {
      // An entry without a conversation is what was being typed, and comes back in any case. One
      // that was sent comes back only if no conversation holds it.
      if (conversationId === undefined || !(await isSaid(conversationId, id, content))) lost.push(content);
    }
    return lost.join('\n\n');
  }

  async function isSaid(conversationId: string, id: string, content: string): Promise<boolean> {
    // A guest's conversation has another id once it is in their account.
    for (const place of new Set([conversationId, ...state.conversations.map((session) => session.id)])) {
      const messages = getThreadInHand(place)?.messages ?? (await readStored({ id: place }, 'queued'));
      if (messages.some((message) => message.id === id && message.content === content)) return true;
    }
    return false;
  }

  let isUnsentBack = false;
  function bringBackUnsent(text: string) {
    if (isUnsentBack) return;
    // Happens once per start or `forget`; later loads skip the reading. Text already in the
    // composer is not overwritten.
    isUnsentBack = true;
    if (composer.get() !== '') return;
    // It may hold what a conversation has got meanwhile.
    storedText = null;
    composer.set(text);
    saveUnsent();
  }

  /** Saves the unsent text, and the conversations whose last save has failed. */
  function saveLeftovers() {
    saveUnsent();
    for (const thread of threadsInHand()) if (thread.isUnsaved) void threadKeeper.save(thread);
  }

  /** Nothing of the person stays here, and nothing more is written. */
  function forget() {
    // Loads under way become outdated. `open` is emptied before the composer is cleared, because
    // clearing starts the save timer, and a save that finds no open conversation writes nothing.
    generation += 1;
    onlineRequests.abortAll();
    open = null;
    server.stop();
    composer.clear();
    storedText = '[]';
    isUnsentBack = false;
    update(NOTHING);
  }

  return {
    getState: () => state,
    subscribe(listener: () => void) {
      return listeners.add(listener);
    },
    composer,
    onlineRequests,

    /** Opens the latest conversation; gives the function that closes the desk. */
    start() {
      const stopListening = subscribeToChatEntries((change) => {
        if (change === 'gone') forget();
        else void initialise();
      });
      // Subscribed before `initialise`, so that changes and saves of the first thread are heard.
      const stopHearing = subscribeToThreads(hearOfThread);
      void initialise();
      return () => {
        stopListening();
        stopHearing();
        // Must run before `isClosed` is set, after which `saveUnsent` returns without writing.
        saveLeftovers();
        replies.stopAll();
        onlineRequests.close();
        server.stop();
        isClosed = true;
        if (open) hideThread(open);
      };
    },
    /** Tries again after the stored messages could not be read. */
    retry() {
      // Only for a desk with nothing open and no load going on; a second `initialise` beside a
      // running one would outdate its load.
      if (open || state.isLoading) return;
      update({ isLoading: true });
      void initialise();
    },
    saveLeftovers,
    refreshConversationList,
    openConversation(session: ChatSession) {
      if (session.id !== open?.session.id) void loadConversation(session);
    },
    startNewConversation,
    deleteConversation,
    attachFiles,
    submitMessage: replies.submitMessage,
    stopActiveReply: replies.stopActiveReply,
    stopAll() {
      replies.stopAll();
      if (open) replies.answerLeftPrompt(open);
    },
    startPromptEdit: replies.startPromptEdit,
    leaveEmptyEdit: replies.leaveEmptyEdit,
    retryAssistantReply: replies.retryAssistantReply,
    processQueue: replies.processQueue,
  };
}
