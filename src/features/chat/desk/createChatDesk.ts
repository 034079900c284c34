// The logic of one person's chat. The next person gets a new one.
import { createListeners } from '~/core/createListeners';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { confirm } from '~/core/dialogs/dialogs';
import { KEEP_AFTER_MS } from '~/core/useKeptWords';
import { CHAT_STORAGE_COPY } from '~/i18n/chatErrorCopy';
import { pickers } from '~/phone/pickers';
import {
  type ChatMessage,
  mapRowToMessage,
  mapStoredChatMessage,
  uploadMessageId,
  welcomeMessageId,
} from '../chatMessage';
import {
  type ChatMessageSubscription,
  type ChatSession,
  deleteChatSession,
  listChatMessages,
  subscribeToChatMessages,
} from '../online/chatApi';
import { createOnlineAssistantChatSession } from '../online/onlineAssistantChatSession';
import { ChatErrorHandler } from '../storage/ChatErrorHandler';
import {
  keepPickedFiles,
  removeAttachmentFolder,
  removeAttachmentsOf,
  removePickedFiles,
} from '../storage/chatAttachments';
import { subscribeToChatEntries } from '../storage/chatEntries';
import { settleChatOwner } from '../storage/chatOwners';
import {
  deleteLocalChatSessionRecord,
  deleteLocalChatSessionRecordForRemoteSession,
  listLocalChatSessionRecords,
  upsertLocalChatSessionRecord,
} from '../storage/localChatSessions';
import { readUnsentText, saveUnsentText } from '../storage/unsentText';
import type { ChatContext } from './chatContext';
import { createComposerText } from './composerText';
import {
  createLocalChatSession,
  createNewLocalChatSession,
  isLocalChatSession,
  mapLocalSessionRecordToChatSession,
  mergeChatSessions,
  mergeUniqueMessages,
} from './conversations';
import { createReplies } from './createReplies';
import { createThreadKeeper, newThread, type Thread, whenSaved } from './threads';

export type ChatState = {
  /** The first conversation is not on screen yet, or another one takes long. */
  isLoading: boolean;
  /** `null` while the stored messages can't be read. */
  conversation: ChatSession | null;
  messages: readonly ChatMessage[];
  isBusy: boolean;
  isTyping: boolean;
  editingMessageId: string | null;
  /** The latest first. */
  conversations: readonly ChatSession[];
  isListLoading: boolean;
  queuedMessageCount: number;
};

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

export function createChatDesk(owner: { id: string; isGuest: boolean }, context: () => ChatContext) {
  let state = NOTHING;
  let open: Thread | null = null;
  let isClosed = false;
  /** Increases each time a conversation is opened, so that an older, slower load is ignored. */
  let generation = 0;
  let subscription: ChatMessageSubscription | null = null;
  /** Beside the open conversation, those that still wait for a reply. */
  const threads = new Map<string, Thread>();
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
    const conversations = known ? mergeChatSessions([thread.session], state.conversations) : state.conversations;
    if (thread !== open) return update({ conversations });
    update({
      conversation: thread.session,
      messages: thread.messages,
      isBusy: thread.run !== null,
      isTyping: thread.isTyping,
      conversations,
    });
  }

  const keeper = createThreadKeeper({
    onChange,
    onSaveFailed: () => context().show({ ...CHAT_STORAGE_COPY.notSaved, variant: 'error' }),
  });

  function show(thread: Thread, { keepsComposer = false } = {}) {
    if (open && open !== thread && !open.run) threads.delete(open.session.id);
    open = thread;
    threads.set(thread.session.id, thread);
    const endsEdit = !keepsComposer && state.editingMessageId !== null;
    update({ isLoading: false, ...(endsEdit && { editingMessageId: null }) });
    if (endsEdit) composer.giveBack();
    onChange(thread);
  }

  async function refreshQueuedCount(): Promise<number> {
    const thread = open;
    const count = thread ? await ChatErrorHandler.getRetryQueueCount(thread.session.id) : 0;
    if (thread === open) update({ queuedMessageCount: count });
    return count;
  }

  const replies = createReplies({
    keeper,
    onlineRequests,
    context,
    composer,
    getOpen: () => open,
    getEditing: () => state.editingMessageId,
    setEditing: (editingMessageId) => update({ editingMessageId }),
    onChange,
    onEnd(thread) {
      if (thread !== open) threads.delete(thread.session.id);
    },
    refreshQueuedCount,
  });

  async function readStored({ id }: ChatSession, defaultStatus: 'local-only' | 'queued'): Promise<ChatMessage[]> {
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

  function tellUnavailable() {
    const { chatStorageUnavailableTitle: title, chatStorageUnavailableMessage: message } = context().copy.toast;
    context().show({ title, message, variant: 'warning' });
  }

  /**
   * The one before stays on screen, under its own name, until the new one is there, and when it can't be had. Never fails: it
   * tells, and gives false.
   */
  async function loadConversation(session: ChatSession, { isNew = false } = {}): Promise<boolean> {
    generation += 1;
    const own = generation;
    const isCurrent = () => own === generation && !isClosed;
    const loader = setTimeout(() => isCurrent() && update({ isLoading: true }), LOADER_DELAY_MS);
    try {
      const inHand = threads.get(session.id);
      if (inHand) show(inHand);
      else if (isLocalChatSession(session)) await openLocal(session, isNew, isCurrent);
      else await openFromServer(session, isCurrent);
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
      if (isCurrent()) {
        update({ isLoading: false });
        void refreshQueuedCount();
      }
    }
  }

  function endSubscription() {
    subscription?.unsubscribe();
    subscription = null;
  }

  async function openLocal(session: ChatSession, isNew: boolean, isCurrent: () => boolean) {
    const messages = isNew ? [] : await readStored(session, 'local-only');
    if (!isCurrent()) return;
    endSubscription();
    const thread = newThread(session, messages.length > 0 ? messages : [welcomeMessage(session)]);
    const { id, ownerId, mode, createdAt, lastActivity } = session;
    void upsertLocalChatSessionRecord({
      id,
      ownerId,
      mode,
      createdAt: createdAt.toISOString(),
      lastActivity: lastActivity.toISOString(),
      syncStatus: 'local-only',
    });
    update({ conversations: mergeChatSessions(state.conversations, [session]) });
    replies.answerLeftPrompt(thread);
    show(thread);
    if (messages.length === 0) void keeper.save(thread);
  }

  async function openFromServer(session: ChatSession, isCurrent: () => boolean) {
    const stored = await readStored(session, 'queued');
    if (!isCurrent()) return;
    if (stored.length > 0) {
      endSubscription();
      show(newThread(session, stored));
    }
    const rows = await listChatMessages(session.id);
    if (!isCurrent()) return;
    const fromServer = rows.flatMap((row) => mapRowToMessage(row) ?? []);
    const thread = open?.session.id === session.id ? open : newThread(session, []);
    const messages = mergeUniqueMessages(fromServer, thread.messages);
    endSubscription();
    show(thread, { keepsComposer: thread === open });
    void keeper.put(thread, messages.length > 0 ? messages : [welcomeMessage(session)]);
    subscription = subscribeToChatMessages(session.id, (row) => {
      const message = mapRowToMessage(row);
      if (message && !isClosed) void keeper.append(thread, message);
    });
    void replies.processQueue();
  }

  async function readConversations(): Promise<ChatSession[]> {
    return (await listLocalChatSessionRecords(owner.id)).map(mapLocalSessionRecordToChatSession);
  }

  async function initialise(): Promise<void> {
    if (isClosed) return;
    try {
      await settleChatOwner(owner.id, owner.isGuest);
      const known = await readConversations();
      if (isClosed) return;
      update({ conversations: mergeChatSessions(known, state.conversations) });
      // Read before anybody can type, or the first letter would replace it.
      const unsent = await readUnsentText().catch(() => '');
      if (await loadConversation(known[0] ?? createLocalChatSession(owner.id))) bringBackUnsent(unsent);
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
      const known = await readConversations().catch(readConversations);
      const local = open && isLocalChatSession(open.session) ? [open.session] : [];
      update({ conversations: mergeChatSessions(local, known) });
    } finally {
      if (showsLoader) update({ isListLoading: false });
    }
  }

  async function startNewConversation(): Promise<void> {
    if (!(await loadConversation(createNewLocalChatSession(owner.id), { isNew: true }))) return;
    const { copy, isOnline, show: tell } = context();
    const { localPhoneChatTitle: title, localPhoneChatTesting, localPhoneChatOffline } = copy.toast;
    tell({ title, message: isOnline ? localPhoneChatTesting : localPhoneChatOffline, variant: 'info' });
  }

  async function deleteConversation(session: ChatSession): Promise<void> {
    const { copy, show: tell } = context();
    const thread = threads.get(session.id);
    if (thread?.run) {
      const { replyInProgressTitle: title, stopBeforeDeleting: message } = copy.toast;
      return void tell({ title, message, variant: 'info' });
    }
    const isLocal = isLocalChatSession(session);
    const { alerts } = copy;
    const isWanted = await confirm({
      title: alerts.deleteConversationTitle,
      message: isLocal ? alerts.deleteLocalConversation : alerts.deleteRemoteConversation,
      cancelLabel: alerts.cancel,
      confirmLabel: alerts.delete,
      destructive: true,
    });
    if (!isWanted || isClosed || thread?.run) return;
    // From now on nothing of it is stored any more.
    if (thread) thread.isGone = true;
    try {
      if (!isLocal) await deleteChatSession(session.id);
      await removeAttachmentFolder(session.id);
      await ChatErrorHandler.clearOfflineMessages(session.id);
      await ChatErrorHandler.clearRetryQueue(session.id);
      if (isLocal) await deleteLocalChatSessionRecord(session.ownerId, session.id);
      else await deleteLocalChatSessionRecordForRemoteSession(owner.id, session.id);
    } catch (error) {
      noteFailure('conversation delete failed', error);
      if (thread) thread.isGone = false;
      const { deleteFailedTitle: title, deleteFailedMessage: message } = context().copy.toast;
      return void tell({ title, message, variant: 'error' });
    }
    threads.delete(session.id);
    const conversations = state.conversations.filter(({ id }) => id !== session.id);
    update({ conversations });
    if (open?.session.id === session.id) {
      composer.clear();
      saveUnsent();
      open = null;
      const next = conversations[0] ?? createLocalChatSession(owner.id);
      update({ conversation: null, messages: [] });
      await loadConversation(next);
    }
    const { conversationDeletedTitle: title, localChatRemoved, historyRemoved } = context().copy.toast;
    tell({ title, message: isLocal ? localChatRemoved : historyRemoved, variant: 'success' });
  }

  async function attachFiles(): Promise<void> {
    const { copy, show: tell } = context();
    const thread = open;
    if (!thread) return tellUnavailable();
    try {
      const picked = await pickers.pickDocuments(['*/*'], true);
      if (!picked || picked.length === 0) return;
      if (isClosed || thread.isGone) return await removePickedFiles(picked);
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
      if (isClosed || thread.isGone) return await removeAttachmentsOf([message]);
      await keeper.append(thread, message);
      const { attachmentUploadedTitle: title, attachmentUploadedMessage } = copy.toast;
      tell({ title, message: attachmentUploadedMessage(picked.length), variant: 'success' });
    } catch (error) {
      noteFailure('chat attachment failed', error);
      const { attachmentUploadFailedTitle: title, attachmentUploadFailedMessage: message } = copy.toast;
      tell({ title, message, variant: 'error' });
    }
  }

  /** The composer's text as it was stored last; `null` when that failed. */
  let storedText: string | null = '';
  let saveTimer: ReturnType<typeof setTimeout> | undefined;
  function saveUnsent() {
    clearTimeout(saveTimer);
    saveTimer = undefined;
    const edited = open?.messages.find(({ id }) => id === state.editingMessageId);
    const typed = composer.get() === edited?.content ? '' : composer.get();
    const text = [composer.getAside(), typed].filter(Boolean).join('\n\n');
    if (!open || text === storedText) return;
    storedText = text;
    saveUnsentText(text).catch((error) => {
      storedText = null;
      noteFailure('unsent text could not be changed on the phone', error);
    });
  }
  composer.subscribe(() => {
    // Also when it was sent: until the conversation has been stored, this is the only copy.
    saveTimer ??= setTimeout(saveUnsent, KEEP_AFTER_MS);
  });

  function bringBackUnsent(text: string) {
    if (isClosed || composer.get() !== '') return;
    storedText = text;
    composer.set(text);
  }

  /** Saves the unsent text, and the conversations whose last save has failed. */
  function saveLeftovers() {
    saveUnsent();
    for (const thread of threads.values()) if (thread.isUnsaved) void keeper.save(thread);
  }

  /** Nothing of the person stays here, and nothing more is written. */
  function forget() {
    generation += 1;
    onlineRequests.abortAll();
    for (const thread of threads.values()) {
      thread.isGone = true;
      if (thread.run) thread.run.isStopped = true;
    }
    threads.clear();
    open = null;
    endSubscription();
    composer.clear();
    storedText = '';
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
      void initialise();
      return () => {
        stopListening();
        saveLeftovers();
        replies.stopAll();
        onlineRequests.close();
        endSubscription();
        isClosed = true;
      };
    },
    /** Tries again after the stored messages could not be read. */
    retry() {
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
    retryAssistantReply: replies.retryAssistantReply,
    processQueue: replies.processQueue,
  };
}
