// What only a conversation that the maker's server holds needs: the server keeps its messages, and those written without a
// connection wait on the phone. `createServerReader` brings one to the screen, `createServerConversation` answers in it.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import type { ToastRequest } from '~/ui/states/toastStack';
import { type ChatMessage, mapRowToMessage, newPrompt, newPromptId } from '../chatMessage';
import {
  type ChatMessageSubscription,
  type ChatSession,
  listChatMessages,
  sendChatMessage,
  subscribeToChatMessages,
} from '../online/chatApi';
import { type AssistantReplyResult, requestAssistantReply } from '../replies/requestAssistantReply';
import { ChatErrorHandler } from '../storage/ChatErrorHandler';
import type { ChatContext } from './chatContext';
import type { ComposerText } from './composerText';
import { buildAssistantConversation, isLocalChatSession, mergeUniqueMessages } from './conversations';
import { type FoundReply, type ReplyFinder, toReply } from './findReply';
import { threadKeeper as keeper, newThread, type ReplyRun, type Thread, tellThreadChanged } from './threads';

/**
 * `context` and `getOpen` are functions because their answers can change while a reply is awaited.
 * Each caller asks again when it needs the value and keeps none from an earlier call.
 */
type Options = {
  finder: ReplyFinder;
  context: () => ChatContext;
  composer: ComposerText;
  getOpen: () => Thread | null;
  refreshQueuedCount: () => Promise<number>;
  /** Shown only if it is about the open conversation. */
  tell: (thread: Thread, toast: ToastRequest) => void;
};

export function createServerConversation({ finder, context, composer, getOpen, refreshQueuedCount, tell }: Options) {
  const { findReply, fixedReplyFor } = finder;
  // One flag for all conversations, so a second call of `processQueue` returns at once while a
  // queue is being sent, even if another conversation is open by then.
  let isSendingQueue = false;

  // Needed only for the queue, where nothing is appended at that moment. The other paths set
  // `isTyping` themselves, as the `append` that follows tells the listeners.
  function startTyping(thread: Thread) {
    thread.isTyping = true;
    tellThreadChanged(thread);
  }

  // The connection is looked at once, here. If it breaks afterwards, `askOnServer` itself turns to
  // `askOffline` when the question can't be stored.
  async function ask(thread: Thread, words: string, run: ReplyRun): Promise<void> {
    if (context().isOnline) await askOnServer(thread, words, run);
    else await askOffline(thread, words, run, newPromptId(thread.messages));
  }

  /** The message waits to be sent to the server; meanwhile the phone answers. */
  async function askOffline(
    thread: Thread,
    words: string,
    run: ReplyRun,
    id: string,
    failure?: unknown,
  ): Promise<void> {
    // The waiting item and the message on screen share one id. By it `processQueue` later finds
    // the message that it has to replace or mark as failed.
    const item = { id, role: 'user', content: words, timestamp: new Date().toISOString(), deliveryStatus: 'queued' };
    const isQueued = await ChatErrorHandler.queueMessageForRetry(thread.session.id, item);
    composer.sent(words);
    thread.isTyping = true;
    // `append` changes `thread.messages` before it returns, and only the saving is left to run on.
    // So `findReply` below already gets the list with this question in it.
    void keeper.append(thread, newPrompt(id, words, isQueued ? 'queued' : 'local-only'));
    void refreshQueuedCount();
    // A stop holds back only the reply. The question stays in the conversation and, if queued, is
    // still to be sent.
    if (run.isStopped) return;
    // After a failed send the fixed reply is taken at once, without a search. `failure` is missing
    // when the phone was offline from the start.
    const found: FoundReply = failure
      ? { ...fixedReplyFor(thread, words), from: 'fixed' }
      : await findReply(thread, thread.messages, run);
    if (run.isStopped) return;
    // The message is made as 'fixed' whatever the source was, while `found.from` keeps the real
    // one for the choice of toast below. A reply found by the phone is thus stored as 'fixed' but
    // announced with the success toast.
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
    // Reached only if the message could not be queued. With a `failure` the toast is a warning
    // that explains it, without one it is an error.
    tell(thread, {
      title: toast.savedLocallyTitle,
      message: failure ? ChatErrorHandler.handleError(failure).message : toast.couldNotQueue,
      variant: failure ? 'warning' : 'error',
    });
  }

  async function store(thread: Thread, role: 'user' | 'assistant', content: string, sources?: readonly string[]) {
    const metadata = sources && sources.length > 0 ? { sources } : null;
    const message = mapRowToMessage(await sendChatMessage(thread.session.id, role, content, metadata));
    // An unusable answer counts as a failure, so that callers can rely on a message with the
    // server's id. `askOnServer` then goes on as if the sending had failed.
    if (!message) throw new Error('The chat server sent no message.');
    return message;
  }

  async function askOnServer(thread: Thread, words: string, run: ReplyRun): Promise<void> {
    let prompt: ChatMessage;
    // Two separate `try` blocks, because the failures differ. If the question can't be stored, it
    // goes to the queue. Once it is stored, queueing it would send it twice, so a later failure
    // only brings a fixed reply.
    try {
      prompt = await store(thread, 'user', words);
    } catch (error) {
      if (run.isStopped) return;
      // The id is built from the clock, and the reply's id from that:
      // `1700000000000-local-fallback` is answered by `1700000000000-local-fallback-assistant`.
      return askOffline(thread, words, run, `${Date.now()}-local-fallback`, error);
    }
    composer.sent(words);
    thread.isTyping = true;
    // The subscription may have brought the same row already; `append` knows it by its id and
    // doesn't add it again. The question must be in the list before `askAssistant` reads it below.
    void keeper.append(thread, prompt);
    if (run.isStopped) return;
    try {
      const { content, sources } = await askAssistant(thread.messages);
      // Checked before `store`, so that a reply stopped while it was being written doesn't reach
      // the server either.
      if (run.isStopped) return;
      void keeper.append(thread, await store(thread, 'assistant', content, sources));
    } catch (error) {
      if (run.isStopped) return;
      noteFailure('server chat reply failed', error);
      // Also used when the reply was written but could not be stored. This one is kept on the
      // phone and not sent to the server.
      const fixed = { ...fixedReplyFor(thread, words), from: 'fixed' as const };
      void keeper.append(thread, toReply(`${prompt.id}-local-assistant`, fixed));
      const { localReplySavedTitle: title, basicAnswerSaved: message } = context().copy.toast;
      tell(thread, { title, message, variant: 'info' });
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

  /** For a message that was waiting; it is answered on its own. */
  async function replyOnServer(thread: Thread, prompt: ChatMessage): Promise<ChatMessage> {
    // Failures of the assistant or of `store` end here. Otherwise `send` would reject because of
    // the reply, although the server already has the question.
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
    // No `await` stands between the check and this line, so two calls can't both get past it.
    // `thread` stays the same to the end, even if another conversation is opened meanwhile.
    isSendingQueue = true;
    try {
      /** The server's copy of the message that went last, and the reply to it. */
      let exchange: ChatMessage[] = [];
      const send = async (words: string) => {
        // The conversation can be deleted between two messages. Throwing before `store` keeps the
        // remaining words from being sent.
        if (thread.isGone) throw new Error('The conversation is gone.');
        const prompt = await store(thread, 'user', words);
        startTyping(thread);
        // Set only when both the question and its reply are there. If `store` rejects, the
        // previous pair is still in it, which is why the callback below looks at `outcome` first.
        exchange = [{ ...prompt, isOffline: false, deliveryStatus: 'sent' }, await replyOnServer(thread, prompt)];
      };
      const sentCount = await ChatErrorHandler.processRetryQueue(thread.session.id, send, ({ id }, outcome) => {
        // The sent message takes the place of the waiting one. If `a` waits in `[a, x, s9]`
        // because the subscription was faster with `s9`, `replace` drops the later `s9` and leaves
        // `[s9, x]`.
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
      // A message that failed after `startTyping` appends no reply that would end the typing. It
      // goes on only if a run is still writing one.
      thread.isTyping = thread.run !== null;
      tellThreadChanged(thread);
    }
  }

  return { ask, processQueue };
}

type ReaderOptions = {
  getOpen: () => Thread | null;
  show: (thread: Thread, how?: { keepsComposer: boolean }) => void;
  readStored: (session: ChatSession, defaultStatus: 'queued') => Promise<ChatMessage[]>;
  welcomeMessage: (session: ChatSession) => ChatMessage;
};

export function createServerReader({ getOpen, show, readStored, welcomeMessage }: ReaderOptions) {
  let subscription: ChatMessageSubscription | null = null;

  // Can be called at any time, also twice or before anything was opened.
  function stop() {
    subscription?.unsubscribe();
    subscription = null;
  }

  /** Shows what the phone knows of it, then what the server says, and follows what is said from then on. */
  async function open(session: ChatSession, isCurrent: () => boolean): Promise<void> {
    if (getOpen()?.session.id !== session.id) {
      const stored = await readStored(session, 'queued');
      // Asked after each wait, since another conversation may have been chosen meanwhile; its
      // screen must not be overwritten by this one.
      if (!isCurrent()) return;
      if (stored.length > 0) {
        stop();
        show(newThread(session, stored));
      }
    }
    // A failure here rejects to the caller. What was shown from the phone remains, and no new
    // subscription is made.
    const rows = await listChatMessages(session.id);
    if (!isCurrent()) return;
    // Asked anew, as the open thread may have changed during the wait. If it is this conversation,
    // the same object is used again, with its run, uploads and unsaved words.
    const shown = getOpen();
    const thread = shown?.session.id === session.id ? shown : newThread(session, []);
    // Rows that can't be mapped are left out: a null becomes an empty list, which `flatMap` drops.
    const fromServer = rows.flatMap((row) => mapRowToMessage(row) ?? []);
    const messages = mergeUniqueMessages(fromServer, thread.messages);
    stop();
    show(thread, { keepsComposer: thread === shown });
    void keeper.put(thread, messages.length > 0 ? messages : [welcomeMessage(session)]);
    // The old subscription was ended above, so one at most is active. A row whose id the thread
    // already holds is not added again.
    subscription = subscribeToChatMessages(session.id, (row) => {
      const message = mapRowToMessage(row);
      if (message) void keeper.append(thread, message);
    });
  }

  return { open, stop };
}
