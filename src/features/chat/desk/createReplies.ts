// Requests, repeats and stops replies. A reply belongs to the conversation that asked for it, even if another one is
// open when it arrives.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { pauseLocalAssistantPreparation } from '~/features/localAi/assistant/preparation';
import { cancelActiveLocalAssistantReply } from '~/features/localAi/assistant/replies';
import { CHAT_STORAGE_COPY } from '~/i18n/chatErrorCopy';
import { getOnlineAssistantCopy } from '~/i18n/onlineAssistantCopy';
import type { ToastRequest } from '~/ui/states/toastStack';
import { type ChatMessage, mapRowToMessage } from '../chatMessage';
import { sendChatMessage } from '../online/chatApi';
import type { OnlineAssistantChatSession } from '../online/onlineAssistantChatSession';
import { type AssistantReplyResult, requestAssistantReply } from '../replies/requestAssistantReply';
import { ChatErrorHandler } from '../storage/ChatErrorHandler';
import { removeAttachmentsOf } from '../storage/chatAttachments';
import {
  findPreviousUserMessage,
  getLastAssistantActionMessageId,
  getLastEditableUserMessageId,
} from '../thread/messageActions';
import type { ChatContext } from './chatContext';
import type { ComposerText } from './composerText';
import { buildAssistantConversation, isLocalChatSession } from './conversations';
import { createReplyFinder, type FoundReply } from './findReply';
import type { ReplyRun, Thread, ThreadKeeper } from './threads';

type Options = {
  keeper: ThreadKeeper;
  onlineRequests: OnlineAssistantChatSession;
  context: () => ChatContext;
  composer: ComposerText;
  getOpen: () => Thread | null;
  getEditing: () => string | null;
  setEditing: (messageId: string | null) => void;
  onChange: (thread: Thread) => void;
  onEnd: (thread: Thread) => void;
  refreshQueuedCount: () => Promise<number>;
};

export function createReplies(options: Options) {
  const { keeper, context, composer, getOpen, getEditing, setEditing, onChange, refreshQueuedCount } = options;
  const { findReply, fixedReplyFor } = createReplyFinder(keeper, options.onlineRequests, context);
  const runs = new Set<ReplyRun>();
  let isSendingQueue = false;

  /** Shown only if it is about the open conversation. */
  function tell(thread: Thread, toast: ToastRequest) {
    if (thread === getOpen()) context().show(toast);
  }

  let lastWay = '';
  /** How the reply came. The messages say it too, so only what differs is worth a notice over them. */
  function tellWay(thread: Thread, toast: ToastRequest) {
    const way = toast.variant === 'warning' ? '' : `${toast.title} ${toast.message}`;
    if (context().hasNoticeRoom && (!way || way !== lastWay)) tell(thread, toast);
    lastWay = way;
  }

  function announceOnlineOutcome(thread: Thread, { route, onlineFailure }: AssistantReplyResult) {
    const { chat, errors } = getOnlineAssistantCopy(context().languageCode);
    if (route === 'online') {
      tellWay(thread, { title: chat.replyToastTitle, message: chat.replyToastMessage, variant: 'info' });
    } else if (onlineFailure) {
      tellWay(thread, { title: chat.fallbackToastTitle, message: errors[onlineFailure], variant: 'warning' });
    }
  }

  /** Runs one reply at a time in each conversation. If it was stopped, `work` ends without a message. */
  async function inRun(thread: Thread, work: (run: ReplyRun) => Promise<void>): Promise<void> {
    const run: ReplyRun = { isStopped: false, usesPhone: false };
    thread.run = run;
    runs.add(run);
    onChange(thread);
    try {
      await work(run);
    } catch (error) {
      if (!run.isStopped) noteFailure('chat reply failed', error);
    } finally {
      runs.delete(run);
      // The next reply may already be running after this one was stopped.
      if (thread.run === run) {
        thread.run = null;
        thread.isTyping = false;
        onChange(thread);
        options.onEnd(thread);
      }
    }
  }

  function startTyping(thread: Thread) {
    thread.isTyping = true;
    onChange(thread);
  }

  function toReply(id: string, found: Pick<FoundReply, 'content' | 'sources' | 'from'>): ChatMessage {
    return {
      id,
      role: 'assistant',
      content: found.content,
      createdAt: new Date(),
      sources: found.sources,
      isOffline: found.from !== 'server-chat',
      ...(found.from === 'online' && { replySource: 'online' }),
    };
  }

  async function submitMessage(text = composer.get()): Promise<void> {
    const thread = getOpen();
    const words = text.trim();
    if (!thread || words === '' || thread.run || !context().canChat) return;
    const editing = getEditing();
    if (editing) return submitPromptEdit(thread, editing, words);
    await inRun(thread, async (run) => {
      if (isLocalChatSession(thread.session)) await askHere(thread, words, run);
      else if (context().isOnline) await askOnServer(thread, words, run);
      else await askOffline(thread, words, run, String(Date.now()));
    });
  }

  function newPrompt(id: string, content: string, deliveryStatus: ChatMessage['deliveryStatus']): ChatMessage {
    return { id, role: 'user', content, createdAt: new Date(), isOffline: true, deliveryStatus };
  }

  async function askHere(thread: Thread, words: string, run: ReplyRun): Promise<void> {
    const prompt = newPrompt(String(Date.now()), words, 'local-only');
    composer.set('');
    thread.isTyping = true;
    void keeper.append(thread, prompt);
    const found = await findReply(thread, thread.messages, run);
    if (run.isStopped) return;
    void keeper.append(thread, toReply(`${prompt.id}-assistant`, found));
    if (found.online) return announceOnlineOutcome(thread, found.online);
    const { toast } = context().copy;
    if (found.from === 'phone') {
      return tellWay(thread, {
        title: toast.localAssistantTitle,
        message: toast.localSuggestionLocalOnly,
        variant: 'success',
      });
    }
    const message = found.hasPhoneFailed ? toast.localChatStillConnecting : toast.guidanceStaysVisible;
    tellWay(thread, { title: toast.savedOnPhoneTitle, message, variant: 'info' });
  }

  /** The message waits to be sent to the server; meanwhile the phone answers. */
  async function askOffline(
    thread: Thread,
    words: string,
    run: ReplyRun,
    id: string,
    failure?: unknown,
  ): Promise<void> {
    const item = { id, role: 'user', content: words, timestamp: new Date().toISOString(), deliveryStatus: 'queued' };
    const isQueued = await ChatErrorHandler.queueMessageForRetry(thread.session.id, item);
    composer.set('');
    thread.isTyping = true;
    void keeper.append(thread, newPrompt(id, words, isQueued ? 'queued' : 'local-only'));
    void refreshQueuedCount();
    if (run.isStopped) return;
    const found: FoundReply = failure
      ? { ...fixedReplyFor(thread, words), from: 'fixed' }
      : await findReply(thread, thread.messages, run);
    if (run.isStopped) return;
    void keeper.append(thread, toReply(`${id}-assistant`, { ...found, from: 'fixed' }));
    const { toast } = context().copy;
    if (found.from === 'phone') {
      const { localAssistantTitle: title, localSuggestionQueued: message } = toast;
      return tell(thread, { title, message, variant: 'success' });
    }
    if (isQueued) {
      const message = failure ? toast.chatStaysVisible : toast.queuedNoProvider;
      return tell(thread, { title: toast.messageQueuedTitle, message, variant: 'info' });
    }
    tell(thread, {
      title: toast.savedLocallyTitle,
      message: failure ? ChatErrorHandler.handleError(failure).message : toast.couldNotQueue,
      variant: failure ? 'warning' : 'error',
    });
  }

  /** The phone may close the app while a reply is on its way. Nobody has to wait for that one any longer. */
  function answerLeftPrompt(thread: Thread): void {
    const prompt = thread.messages.at(-1);
    if (prompt?.role !== 'user' || prompt.attachments?.length) return;
    const fixed = { ...fixedReplyFor(thread, prompt.content), from: 'fixed' as const };
    void keeper.append(thread, toReply(`${prompt.id}-assistant`, fixed));
  }

  async function store(thread: Thread, role: 'user' | 'assistant', content: string, sources?: readonly string[]) {
    const metadata = sources && sources.length > 0 ? { sources } : null;
    const message = mapRowToMessage(await sendChatMessage(thread.session.id, role, content, metadata));
    if (!message) throw new Error('The chat server sent no message.');
    return message;
  }

  async function askOnServer(thread: Thread, words: string, run: ReplyRun): Promise<void> {
    let prompt: ChatMessage;
    try {
      prompt = await store(thread, 'user', words);
    } catch (error) {
      if (run.isStopped) return;
      return askOffline(thread, words, run, `${Date.now()}-local-fallback`, error);
    }
    composer.set('');
    thread.isTyping = true;
    void keeper.append(thread, prompt);
    if (run.isStopped) return;
    try {
      const { content, sources } = await askAssistant(thread.messages);
      if (run.isStopped) return;
      void keeper.append(thread, await store(thread, 'assistant', content, sources));
    } catch (error) {
      if (run.isStopped) return;
      noteFailure('server chat reply failed', error);
      const fixed = { ...fixedReplyFor(thread, words), from: 'fixed' as const };
      void keeper.append(thread, toReply(`${prompt.id}-local-assistant`, fixed));
      tellLocalNote(thread);
    }
  }

  function askAssistant(messages: readonly ChatMessage[]): Promise<AssistantReplyResult> {
    const { preferLocal, languageCode, onPreparationProgress } = context();
    return requestAssistantReply(buildAssistantConversation(messages), {
      preferLocal,
      languageCode,
      onLocalPreparationProgress: onPreparationProgress,
    });
  }

  function tellLocalNote(thread: Thread, message = context().copy.toast.serviceConnectingLocalNote) {
    tell(thread, { title: context().copy.toast.localReplySavedTitle, message, variant: 'info' });
  }

  function startPromptEdit({ id, content }: ChatMessage): void {
    const { copy, show } = context();
    const { editUnavailableTitle, onlyLatestPrompt, editingLatestPromptTitle, editingLatestPromptMessage } = copy.toast;
    if (id !== getLastEditableUserMessageId(getOpen()?.messages ?? [])) {
      return void show({ title: editUnavailableTitle, message: onlyLatestPrompt, variant: 'warning' });
    }
    if (getEditing()) composer.set(content);
    else composer.lendTo(content);
    setEditing(id);
    show({ title: editingLatestPromptTitle, message: editingLatestPromptMessage, variant: 'info' });
  }

  async function submitPromptEdit(thread: Thread, id: string, words: string): Promise<void> {
    const { toast } = context().copy;
    const place = thread.messages.findIndex((message) => message.id === id);
    const old = thread.messages[place];
    if (!old || id !== getLastEditableUserMessageId(thread.messages)) {
      return tell(thread, { title: toast.editUnavailableTitle, message: toast.onlyLatestPrompt, variant: 'warning' });
    }
    await inRun(thread, async (run) => {
      const cut = thread.messages.slice(place + 1);
      const replyId = cut.find(({ role }) => role === 'assistant')?.id;
      // What was already sent to the server can't be taken back.
      const deliveryStatus = old.deliveryStatus === 'sent-online' ? 'sent-online' : 'local-only';
      const prompt = { ...old, ...newPrompt(id, words, deliveryStatus) };
      setEditing(null);
      composer.giveBack();
      thread.isTyping = true;
      void keeper.put(thread, [...thread.messages.slice(0, place), prompt]);
      void removeAttachmentsOf(cut).catch(() => tell(thread, { ...CHAT_STORAGE_COPY.filesLeft, variant: 'error' }));
      const found = await findReply(thread, thread.messages, run);
      if (run.isStopped) return;
      const isFallback = found.hasPhoneFailed === true;
      const newId = `${id}-assistant-${isFallback ? 'edit-fallback' : 'edited'}-${Date.now()}`;
      void keeper.append(thread, { ...toReply(replyId ?? newId, found), isOffline: true });
      if (found.online) announceOnlineOutcome(thread, found.online);
      else if (isFallback) tellLocalNote(thread, toast.editFallbackMessage);
      else tell(thread, { title: toast.promptUpdatedTitle, message: toast.promptUpdatedMessage, variant: 'success' });
    });
  }

  async function retryAssistantReply(reply: ChatMessage): Promise<void> {
    const thread = getOpen();
    if (!thread || thread.run || !context().canChat) return;
    const { toast } = context().copy;
    const { messages } = thread;
    const place = messages.findIndex(({ id }) => id === reply.id);
    const prompt = findPreviousUserMessage(messages, place - 1);
    const isLatest = reply.id === getLastAssistantActionMessageId(messages);
    if (!isLatest || !prompt) {
      const message = isLatest ? toast.promptNotFound : toast.onlyLatestReply;
      return tell(thread, { title: toast.retryUnavailableTitle, message, variant: 'warning' });
    }
    await inRun(thread, async (run) => {
      startTyping(thread);
      const found = await findReply(thread, messages.slice(0, messages.indexOf(prompt) + 1), run);
      if (run.isStopped) return;
      void keeper.replace(thread, reply.id, toReply(reply.id, found));
      if (found.online) announceOnlineOutcome(thread, found.online);
      else if (found.hasPhoneFailed) tellLocalNote(thread);
    });
  }

  /** Returns whether a reply was being written. */
  function stop(run: ReplyRun): boolean {
    run.isStopped = true;
    run.online?.abort();
    return run.usesPhone && cancelActiveLocalAssistantReply();
  }

  function stopActiveReply(): void {
    const thread = getOpen();
    if (!thread?.run) return;
    const wasWriting = stop(thread.run);
    const { isDownloading, copy } = context();
    if (isDownloading) {
      pauseLocalAssistantPreparation().catch((error) => noteFailure('model download pause failed', error));
    }
    thread.run = null;
    thread.isTyping = false;
    onChange(thread);
    const { stoppedTitle: title, stoppedLocalReply, stoppedWaiting } = copy.toast;
    tell(thread, { title, message: wasWriting ? stoppedLocalReply : stoppedWaiting, variant: 'info' });
  }

  /** For a message that was waiting; it is answered on its own. */
  async function replyOnServer(thread: Thread, prompt: ChatMessage): Promise<ChatMessage> {
    try {
      const { content, sources } = await askAssistant([prompt]);
      return await store(thread, 'assistant', content, sources);
    } catch (error) {
      noteFailure('reply to a queued message failed', error);
      const fixed = { ...fixedReplyFor(thread, prompt.content), from: 'fixed' as const };
      return toReply(`${prompt.id}-assistant-local-fallback`, fixed);
    }
  }

  /** Sends what the open conversation's server has yet to receive. */
  async function processQueue(): Promise<void> {
    const thread = getOpen();
    if (!thread || isLocalChatSession(thread.session) || !context().isOnline || isSendingQueue) return;
    isSendingQueue = true;
    try {
      /** The server's copy of the message that went last, and the reply to it. */
      let exchange: ChatMessage[] = [];
      const send = async (words: string) => {
        if (thread.isGone) throw new Error('The conversation is gone.');
        const prompt = await store(thread, 'user', words);
        startTyping(thread);
        exchange = [{ ...prompt, isOffline: false, deliveryStatus: 'sent' }, await replyOnServer(thread, prompt)];
      };
      const sentCount = await ChatErrorHandler.processRetryQueue(thread.session.id, send, ({ id }, outcome) => {
        const queued = thread.messages.find((message) => message.id === id);
        const [sent, reply] = exchange;
        if (outcome === 'failed' || !sent || !reply) {
          if (queued) void keeper.replace(thread, queued.id, { ...queued, deliveryStatus: 'failed' });
          return;
        }
        // It replaces the message that was waiting.
        if (queued) void keeper.replace(thread, queued.id, sent);
        else void keeper.append(thread, sent);
        void keeper.append(thread, reply);
      });
      await refreshQueuedCount();
      if (sentCount > 0) {
        const { queuedMessagesSavedTitle: title, queuedMessagesSaved } = context().copy.toast;
        tell(thread, { title, message: queuedMessagesSaved(sentCount), variant: 'success' });
      }
    } catch (error) {
      noteFailure('chat queue failed', error);
    } finally {
      isSendingQueue = false;
      thread.isTyping = thread.run !== null;
      onChange(thread);
    }
  }

  return {
    submitMessage,
    startPromptEdit,
    retryAssistantReply,
    stopActiveReply,
    processQueue,
    answerLeftPrompt,
    /** Called when the screen closes or the calculator appears. */
    stopAll() {
      for (const run of runs) stop(run);
    },
  };
}
