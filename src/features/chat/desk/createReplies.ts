// Requests, repeats and stops replies. A reply belongs to the conversation that asked for it, even if another one is
// open when it arrives.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { pauseLocalAssistantPreparation } from '~/features/localAi/assistant/preparation';
import { cancelActiveLocalAssistantReply } from '~/features/localAi/assistant/replies';
import { getOnlineAssistantCopy } from '~/i18n/onlineAssistantCopy';
import type { ToastRequest } from '~/ui/states/toastStack';
import { type ChatMessage, newPrompt, newPromptId } from '../chatMessage';
import type { OnlineAssistantChatSession } from '../online/onlineAssistantChatSession';
import { withoutNoProviderClaim } from '../replies/offlineChatReplies';
import type { AssistantReplyResult } from '../replies/requestAssistantReply';
import {
  findPreviousUserMessage,
  getLastAssistantActionMessageId,
  getLastEditableUserMessageId,
} from '../thread/messageActions';
import type { ChatContext } from './chatContext';
import type { ComposerText } from './composerText';
import { hasGoneOnline, isLocalChatSession } from './conversations';
import { createReplyFinder, toReply } from './findReply';
import { createServerConversation } from './serverConversation';
import { threadKeeper as keeper, letGoOfIdle, type ReplyRun, type Thread, tellThreadChanged } from './threads';

/**
 * The getters are functions, not values, so code that goes on after an await reads the
 * conversation, the edit and the settings as they are then.
 */
type Options = {
  onlineRequests: OnlineAssistantChatSession;
  context: () => ChatContext;
  composer: ComposerText;
  getOpen: () => Thread | null;
  getEditing: () => string | null;
  setEditing: (messageId: string | null) => void;
  refreshQueuedCount: () => Promise<number>;
};

/**
 * The three kinds of asking (new question, edit, retry) go through `inRun` and the one `finder`,
 * which `server` gets as well. `runs`, `lastWay` and `editNotice` live in this closure, so a
 * second call would know nothing of the replies started by the first.
 */
export function createReplies(options: Options) {
  const { context, composer, getOpen, getEditing, setEditing, refreshQueuedCount } = options;
  const finder = createReplyFinder(options.onlineRequests, context);
  const { findReply, fixedReplyFor } = finder;
  // Every unfinished reply, in whatever conversation. `thread.run` knows just the newest run of
  // its thread, while a stopped one stays in here until its work has ended.
  const runs = new Map<ReplyRun, Thread>();
  const server = createServerConversation({ finder, context, composer, getOpen, refreshQueuedCount, tell });

  /** Shown only to somebody who looks at the conversation. */
  function tell(thread: Thread, toast: ToastRequest) {
    // Compares the thread object itself, so a reply that arrives after another conversation was
    // opened adds its message without a notice. Where `isElsewhere` is not given, the person
    // counts as present.
    if (thread === getOpen() && !context().isElsewhere?.()) context().show(toast);
  }

  // Shared by all conversations, not kept for each one.
  let lastWay = '';
  /** How the reply came. The messages say it too, so only what differs is worth a notice over them. */
  function tellWay(thread: Thread, toast: ToastRequest) {
    // A warning counts as an empty way, so it is not held back as a repeat and also clears the
    // memory. Two online replies in a row give one notice; online, warning, online gives three,
    // provided there is room for notices and the conversation is open.
    const way = toast.variant === 'warning' ? '' : `${toast.title} ${toast.message}`;
    if (context().hasNoticeRoom && (!way || way !== lastWay)) tell(thread, toast);
    // Remembered even if nothing was shown, so a notice that found no room is not made up for by
    // the next reply of the same kind.
    lastWay = way;
  }

  function announceOnlineOutcome(thread: Thread, { route, onlineFailure }: AssistantReplyResult) {
    const { chat, errors } = getOnlineAssistantCopy(context().languageCode);
    // Read when the outcome is told, so messages marked as sent during this very request count
    // too. The failure text must not contradict them.
    const wasSent = hasGoneOnline(thread.messages);
    if (route === 'online') {
      tellWay(thread, { title: chat.replyToastTitle, message: chat.replyToastMessage, variant: 'info' });
    } else if (onlineFailure) {
      const message = wasSent ? withoutNoProviderClaim(errors[onlineFailure]) : errors[onlineFailure];
      tellWay(thread, { title: chat.fallbackToastTitle, message, variant: 'warning' });
    }
  }

  /** Runs one reply at a time in each conversation. If it was stopped, `work` ends without a message. */
  async function inRun(thread: Thread, work: (run: ReplyRun) => Promise<void>): Promise<void> {
    // No await comes before `thread.run` is set, and the callers check it without awaiting in
    // between. That is why a quick second tap finds the run and is turned away.
    const run: ReplyRun = { isStopped: false, usesPhone: false };
    thread.run = run;
    runs.set(run, thread);
    tellThreadChanged(thread);
    try {
      await work(run);
    } catch (error) {
      // The error ends here and is not passed on. After a stop a rejection is expected, so it is
      // not noted.
      if (!run.isStopped) noteFailure('chat reply failed', error);
    } finally {
      runs.delete(run);
      // The next reply may already be running after this one was stopped.
      if (thread.run === run) {
        thread.run = null;
        thread.isTyping = false;
        tellThreadChanged(thread);
      }
      letGoOfIdle(thread);
    }
  }

  // A retry adds no message before it waits, so the typing state has to be told on its own.
  function startTyping(thread: Thread) {
    thread.isTyping = true;
    tellThreadChanged(thread);
  }

  // Takes the text of the field unless it is given one. All checks run before the first await, and
  // a refused message is neither cleared from the field nor announced.
  async function submitMessage(text = composer.get()): Promise<void> {
    const thread = getOpen();
    const words = text.trim();
    // While its conversation is being deleted, a message stays in the field.
    if (!thread || thread.isGone || words === '' || thread.run || !context().canChat) return;
    const editing = getEditing();
    // An open edit turns the same send action into a replacement of the old question. It returns
    // here because `submitPromptEdit` opens its own run.
    if (editing) return submitPromptEdit(thread, editing, words);
    await inRun(thread, async (run) => {
      await (isLocalChatSession(thread.session) ? askHere : server.ask)(thread, words, run);
    });
  }

  // The id is made from the messages before the prompt joins them. Storing is not awaited, yet
  // `findReply` needs a list that ends with the prompt, so this relies on `append` changing
  // `thread.messages` at once.
  async function askHere(thread: Thread, words: string, run: ReplyRun): Promise<void> {
    const prompt = newPrompt(newPromptId(thread.messages), words, 'local-only');
    composer.sent(words);
    thread.isTyping = true;
    void keeper.append(thread, prompt);
    const found = await findReply(thread, thread.messages, run);
    // A reply that comes after the stop is dropped. The question stays in the conversation without
    // an answer.
    if (run.isStopped) return;
    void keeper.append(thread, toReply(`${prompt.id}-assistant`, found));
    // Has to come before the look at `found.from`: a failed online attempt also gives a 'fixed'
    // reply, and its reason would otherwise be lost behind the notice about a saved answer.
    if (found.online) return announceOnlineOutcome(thread, found.online);
    const { toast } = context().copy;
    if (found.from === 'phone') {
      return tellWay(thread, {
        title: toast.localAssistantTitle,
        message: toast.localSuggestionLocalOnly,
        variant: 'success',
      });
    }
    const message = found.hasPhoneFailed ? toast.basicAnswer : toast.guidanceStaysVisible;
    tellWay(thread, { title: toast.savedOnPhoneTitle, message, variant: 'info' });
  }

  /** The phone may close the app while a reply is on its way. Nobody has to wait for that one any longer. */
  function answerLeftPrompt(thread: Thread): void {
    // In an empty conversation `at(-1)` gives undefined, which ends the method just like a last
    // message that is not the user's.
    const prompt = thread.messages.at(-1);
    if (prompt?.role !== 'user' || prompt.attachments?.length) return;
    // Chosen without a run and without asking a model. `thread.run` is not looked at, so the
    // caller must make sure that no reply to this prompt is under way: `askHere` would give its
    // reply the same id.
    const fixed = { ...fixedReplyFor(thread, prompt.content), from: 'fixed' as const };
    void keeper.append(thread, toReply(`${prompt.id}-assistant`, fixed));
  }

  function tellLocalNote(thread: Thread, message = context().copy.toast.basicAnswerSaved) {
    tell(thread, { title: context().copy.toast.localReplySavedTitle, message, variant: 'info' });
  }

  // Kept from `startPromptEdit`, so that leaving the edit also removes the notice about it.
  let editNotice = '';
  function leavePromptEdit(): void {
    setEditing(null);
    composer.giveBack();
    context().dismiss(editNotice);
  }
  /** Called when the field loses its focus. Whoever has only emptied it still wants to write the question anew. */
  function leaveEmptyEdit(): void {
    if (getEditing() && composer.get().trim() === '') leavePromptEdit();
  }

  /** The second time for the same question leaves it as it is. */
  function startPromptEdit({ id, content }: ChatMessage): void {
    // Only the latest editable question can be edited. When another one is refused, an edit that
    // is already open stays open.
    if (getEditing() === id) return void leavePromptEdit();
    const { copy, show } = context();
    const { editUnavailableTitle, onlyLatestPrompt, editingLatestPromptTitle, editingLatestPromptMessage } = copy.toast;
    if (id !== getLastEditableUserMessageId(getOpen()?.messages ?? [])) {
      return void show({ title: editUnavailableTitle, message: onlyLatestPrompt, variant: 'warning' });
    }
    // An open edit has already borrowed the field, so only its text changes. `lendTo` runs just
    // when no edit is open, which pairs it with the one `giveBack` in `leavePromptEdit`.
    if (getEditing()) composer.set(content);
    else composer.lendTo(content);
    setEditing(id);
    editNotice = show({ title: editingLatestPromptTitle, message: editingLatestPromptMessage, variant: 'info' });
  }

  async function submitPromptEdit(thread: Thread, id: string, words: string): Promise<void> {
    const { toast } = context().copy;
    // An unknown id gives -1, and `thread.messages[-1]` is undefined, so the check of `old` covers
    // a question that is gone. When refused, the edit stays open and the words stay in the field.
    const place = thread.messages.findIndex((message) => message.id === id);
    const old = thread.messages[place];
    if (!old || id !== getLastEditableUserMessageId(thread.messages)) {
      return tell(thread, { title: toast.editUnavailableTitle, message: toast.onlyLatestPrompt, variant: 'warning' });
    }
    await inRun(thread, async (run) => {
      const after = thread.messages.slice(place + 1);
      // The new answer takes over the id of the first old one. Only if there was none is `newId`
      // used.
      const replyId = after.find(({ role }) => role === 'assistant')?.id;
      // `newPrompt` comes after `old`, so its fields win and the others are kept. The delivery
      // status is read from `old`, because the merged prompt starts again as 'local-only'.
      const prompt = {
        ...old,
        ...newPrompt(id, words, 'local-only'),
        // What was already sent to the server can't be taken back.
        ...(old.deliveryStatus === 'sent-online' && { wasSentBefore: true as const }),
      };
      // The new words were passed in as `words`, so they are not lost when the field gets its
      // former text back.
      leavePromptEdit();
      thread.isTyping = true;
      thread.unsavedWords = [...thread.unsavedWords, prompt];
      // With q1, a1, q2, a2, file and an edit of q2, `place` is 2: `asked` is q1, a1, new q2,
      // while the conversation keeps q1, a1, new q2, file. `findReply` gets `asked`, since it
      // takes the last message as the question.
      const asked = [...thread.messages.slice(0, place), prompt];
      // Files may have been added since; only the answers to the old question go.
      void keeper.put(thread, [...asked, ...after.filter(({ attachments }) => attachments?.length)]);
      const found = await findReply(thread, asked, run);
      if (run.isStopped) return;
      const isFallback = found.hasPhoneFailed === true;
      const newId = `${id}-assistant-${isFallback ? 'edit-fallback' : 'edited'}-${Date.now()}`;
      // Overrides `toReply`, which gives false for a reply from the server chat.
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
    // Only the latest reply can be repeated. If the prompt is missing too, the notice about the
    // latest reply wins.
    const isLatest = reply.id === getLastAssistantActionMessageId(messages);
    if (!isLatest || !prompt) {
      const message = isLatest ? toast.promptNotFound : toast.onlyLatestReply;
      return tell(thread, { title: toast.retryUnavailableTitle, message, variant: 'warning' });
    }
    await inRun(thread, async (run) => {
      startTyping(thread);
      // The list is cut after the prompt, so the model does not see the answer it is to replace:
      // q1, a1, q2, a2 becomes q1, a1, q2. The old answer stays visible until `replace`, and
      // remains if the run is stopped or fails.
      const found = await findReply(thread, messages.slice(0, messages.indexOf(prompt) + 1), run);
      if (run.isStopped) return;
      void keeper.replace(thread, reply.id, toReply(reply.id, found));
      if (found.online) announceOnlineOutcome(thread, found.online);
      else if (found.hasPhoneFailed) tellLocalNote(thread);
    });
  }

  /** Returns whether a reply was being written. */
  function stop(run: ReplyRun, thread: Thread): boolean {
    // Set before the abort, so that whatever the abort makes fail already finds the run stopped.
    run.isStopped = true;
    run.online?.abort();
    // Frees the conversation at once, without waiting for the old work to end, so a new question
    // can be asked straight away.
    if (thread.run === run) {
      thread.run = null;
      thread.isTyping = false;
    }
    // The cancelling names no run, so it is called only if this one is using the phone. Otherwise
    // it could end the reply of another conversation.
    return run.usesPhone && cancelActiveLocalAssistantReply();
  }

  function stopActiveReply(): void {
    const thread = getOpen();
    if (!thread?.run) return;
    const wasWriting = stop(thread.run, thread);
    const { isDownloading, copy } = context();
    if (isDownloading) {
      pauseLocalAssistantPreparation().catch((error) => noteFailure('model download pause failed', error));
    }
    // `stop` has already cleared `thread.run`, so the end of `inRun` will not tell of this change.
    tellThreadChanged(thread);
    const { stoppedTitle: title, stoppedLocalReply, stoppedWaiting } = copy.toast;
    tell(thread, { title, message: wasWriting ? stoppedLocalReply : stoppedWaiting, variant: 'info' });
  }

  return {
    submitMessage,
    startPromptEdit,
    leavePromptEdit,
    leaveEmptyEdit,
    retryAssistantReply,
    stopActiveReply,
    processQueue: server.processQueue,
    answerLeftPrompt,
    /** Called when the screen closes or the calculator appears. */
    stopAll() {
      // Gives no notices. Each run leaves the map by itself once its work has ended.
      for (const [run, thread] of runs) stop(run, thread);
    },
  };
}
