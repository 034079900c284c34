// Finds the reply to the last prompt of a conversation: online, on this phone, or a fixed one.
import { getLocalAssistantSourceLabel } from '~/features/localAi/assistant/activeModel';
import { generateLocalAssistantReply, isLocalAssistantReplyStoppedError } from '~/features/localAi/assistant/replies';
import type { ChatMessage } from '../chatMessage';
import { hasOwnedApiSession } from '../online/chatApi';
import type { OnlineAssistantChatSession } from '../online/onlineAssistantChatSession';
import { isOnlineAssistantStoppedError } from '../online/onlineAssistantClient';
import { getCurrentOnlineAssistantOffer } from '../online/onlineAssistantOffer';
import { getAssistantReplyPreference } from '../online/onlineAssistantSettings';
import { resolveAssistantReplyRouteNow } from '../replies/assistantReplyRoute';
import { type OfflineChatReply, selectOfflineChatResponse } from '../replies/offlineChatReplies';
import {
  type AssistantReplyResult,
  buildOnlineFailureResponse,
  requestAssistantReply,
} from '../replies/requestAssistantReply';
import type { ChatContext } from './chatContext';
import { buildAssistantConversation, hasGoneOnline, isLocalChatSession, promptsSentOnline } from './conversations';
import { type ReplyRun, type Thread, threadKeeper } from './threads';

/**
 * `from` says where the text came from, `online` what became of an online attempt. Both are
 * needed: after a failed attempt `from` is 'fixed' and `online` holds the reason.
 */
export type FoundReply = {
  content: string;
  sources: readonly string[];
  /** The result of the online attempt, if there was one. */
  online?: AssistantReplyResult;
  from: 'online' | 'phone' | 'fixed' | 'server-chat';
  /** The model on the phone was asked, and could not answer. */
  hasPhoneFailed?: boolean;
};

/**
 * Only a reply from the server chat is not marked as offline; one from the online assistant is,
 * and is told apart by `replySource`. The time is that of the call, even when the id of an older
 * reply is used again.
 */
export function toReply(id: string, found: Pick<FoundReply, 'content' | 'sources' | 'from'>): ChatMessage {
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

export type ReplyFinder = ReturnType<typeof createReplyFinder>;

export function createReplyFinder(onlineRequests: OnlineAssistantChatSession, context: () => ChatContext) {
  function fixedReplyFor(thread: Thread, text: string): OfflineChatReply {
    // Looks at the whole conversation, not just this question, so that a fixed text can take into
    // account that earlier messages have left the phone.
    const chatWentOnline = hasGoneOnline(thread.messages);
    return selectOfflineChatResponse(text, context().languageCode, { chatWentOnline });
  }

  /** Asked before anything is said about it; nothing leaves the phone. */
  async function shouldAnswerOnline(thread: Thread): Promise<boolean> {
    const { isOnline, isReadyNow } = context();
    // What can be checked without waiting comes first. A conversation that is not local never
    // takes this way, because it has its own route in `findReply`.
    if (!isLocalChatSession(thread.session) || !isOnline || onlineRequests.isClosed()) return false;
    // 'phone' rules out an online reply. 'auto' does so only while `isReadyNow` is true; with
    // 'auto' and false the checks go on.
    const preference = await getAssistantReplyPreference();
    // Finding the account's token may take half a minute, and only an online reply needs it.
    if (preference === 'phone' || (preference === 'auto' && isReadyNow)) return false;
    // The offer is checked first, so the slow search for the session is skipped when there is
    // none.
    if (!getCurrentOnlineAssistantOffer().available || !(await hasOwnedApiSession())) return false;
    // Read again, because it may have been changed meanwhile.
    const now = { isOnline, preference: await getAssistantReplyPreference() };
    return (await resolveAssistantReplyRouteNow(now, isReadyNow)).route === 'online';
  }

  /**
   * Stored on the phone before the messages are sent: after a crash nobody may believe that they stayed here. Where that fails,
   * only the new question may go.
   */
  async function markPromptsSentOnline(thread: Thread, list: readonly ChatMessage[]): Promise<'all' | 'question'> {
    // Kept from before the marking, because a failed `put` has to be undone with it.
    const before = thread.messages;
    // Marked messages are copies. The old objects stay as they were, which is what makes the
    // return to `before` possible.
    const mark = (sent: ReadonlySet<string>) => (message: ChatMessage) =>
      sent.has(message.id) ? { ...message, isOffline: true, deliveryStatus: 'sent-online' as const } : message;
    if (await threadKeeper.put(thread, before.map(mark(promptsSentOnline(list))))) return 'all';
    const question = new Set(list.slice(-1).map(({ id }) => id));
    // Starts from the messages as they are now, so those added during the failed `put` survive,
    // while the known ones go back to their old state. If q1 and q2 had been marked, q1 loses the
    // mark again and q2, the last of `list`, gets it anew.
    const stayed = new Map(before.map((message) => [message.id, message]));
    const taken = thread.messages.map((message) => stayed.get(message.id) ?? message);
    void threadKeeper.put(thread, taken.map(mark(question)));
    return 'question';
  }

  // `localFailed` is true only when the phone has already tried this question.
  async function requestRoutedReply(
    thread: Thread,
    list: readonly ChatMessage[],
    run: ReplyRun,
    localFailed = false,
  ): Promise<AssistantReplyResult> {
    const { isOnline, languageCode, preferLocal, onPreparationProgress } = context();
    const controller = onlineRequests.newController();
    run.online = controller;
    // The run may have been stopped while `tryOnlineAfterLocalFailure` was still waiting, when
    // there was no controller to abort. The new one then starts out aborted.
    if (run.isStopped) controller.abort();
    try {
      // The await matters: without it `finally` would release the controller while the request is
      // still running.
      return await requestAssistantReply(buildAssistantConversation(list), {
        preferLocal,
        languageCode,
        onLocalPreparationProgress: onPreparationProgress,
        online: { isOnline, preference: await getAssistantReplyPreference(), localFailed },
        signal: controller.signal,
        onOnlineDispatch: () => markPromptsSentOnline(thread, list),
      });
    } finally {
      onlineRequests.release(controller);
    }
  }

  // Gives null where going online is not allowed or not possible, and the caller then keeps the
  // phone's own error. Only 'auto' permits the change, as 'phone' would forbid it.
  async function tryOnlineAfterLocalFailure(thread: Thread, list: readonly ChatMessage[], run: ReplyRun) {
    const { isOnline } = context();
    if (!isLocalChatSession(thread.session) || !isOnline || onlineRequests.isClosed()) return null;
    if ((await getAssistantReplyPreference()) !== 'auto') return null;
    // Passes false for readiness although the model may be loaded: it has just failed, and must
    // not be chosen again.
    const { route } = await resolveAssistantReplyRouteNow({ isOnline, preference: 'auto' }, false);
    return route === 'online' ? requestRoutedReply(thread, list, run, true) : null;
  }

  async function requestLocalReply(thread: Thread, list: readonly ChatMessage[], run: ReplyRun): Promise<FoundReply> {
    const { languageCode, onPreparationProgress } = context();
    // While this is true, `stop` also cancels the reply on the phone.
    run.usesPhone = true;
    try {
      const { content, sourceLabel = getLocalAssistantSourceLabel() } = await generateLocalAssistantReply(
        buildAssistantConversation(list),
        { languageCode },
        onPreparationProgress,
      );
      return { content, sources: [sourceLabel], from: 'phone' };
    } catch (error) {
      // A stopped reply is no failure, so it must not lead to an online request.
      if (run.isStopped || isLocalAssistantReplyStoppedError(error)) throw error;
      const online = await tryOnlineAfterLocalFailure(thread, list, run);
      // Lands in the catch of `findReply`, which turns it into a fixed reply with
      // `hasPhoneFailed`.
      if (!online) throw error;
      return toFound(online);
    } finally {
      run.usesPhone = false;
    }
  }

  /**
   * Never leaves a prompt unanswered, unless the person stopped the reply: then it rejects, or what it gives is of no use.
   * `list` ends with the prompt.
   */
  async function findReply(thread: Thread, list: readonly ChatMessage[], run: ReplyRun): Promise<FoundReply> {
    const asked = list.at(-1)?.content ?? '';
    const { isOnline, languageCode, preferLocal, onPreparationProgress } = context();
    // Declared outside the try because the catch needs it to tell an online failure from one on
    // the phone.
    let isAskedOnline = false;
    try {
      isAskedOnline = await shouldAnswerOnline(thread);
      // Caught just below and thrown on from there, since the run is stopped. It keeps a request
      // from starting after the wait.
      if (run.isStopped) throw new Error('The reply was stopped.');
      if (isAskedOnline) return toFound(await requestRoutedReply(thread, list, run));
      // Both returns await, so that a rejection reaches the catch here instead of the caller.
      if (preferLocal) return await requestLocalReply(thread, list, run);
      // Without the phone's model, a local conversation or a missing connection leaves only the
      // fixed reply. The request below is for conversations that are not local.
      if (isLocalChatSession(thread.session) || !isOnline) return { ...fixedReplyFor(thread, asked), from: 'fixed' };
      const options = { preferLocal: false, languageCode, onLocalPreparationProgress: onPreparationProgress };
      const reply = await requestAssistantReply(buildAssistantConversation(list), options);
      return { ...reply, from: 'server-chat' };
    } catch (error) {
      if (run.isStopped) throw error;
      // Stopped from another place, for example by withdrawing the consent. Then the phone answers.
      const isOnlineFailure = isAskedOnline && !isOnlineAssistantStoppedError(error);
      // If the online request was stopped from elsewhere, `hasPhoneFailed` is false, because the
      // phone was never asked. Any other online error goes on to the 'unavailable' text.
      if (!isOnlineFailure) return { ...fixedReplyFor(thread, asked), from: 'fixed', hasPhoneFailed: !isAskedOnline };
      return toFound(buildOnlineFailureResponse('unavailable', asked, languageCode));
    }
  }

  return { findReply, fixedReplyFor };
}

/**
 * Every route other than 'online' becomes 'fixed'. The whole result is kept, so that
 * `announceOnlineOutcome` can read the failure from it.
 */
function toFound(online: AssistantReplyResult): FoundReply {
  const { content, sources, route } = online;
  return { content, sources, online, from: route === 'online' ? 'online' : 'fixed' };
}
