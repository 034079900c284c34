// The conversations in memory: the one on screen, and those that still wait for a reply, a file or a save. They outlive the
// chat's screen, so that whoever comes back finds the same one. Every change is stored on the phone.
import { createListeners } from '~/core/createListeners';
import { type ChatMessage, isPrompt, isWelcomeMessage } from '../chatMessage';
import type { ChatSession } from '../online/chatApi';
import { withoutNoProviderClaim } from '../replies/offlineChatReplies';
import { ChatErrorHandler } from '../storage/ChatErrorHandler';
import { subscribeToChatEntries } from '../storage/chatEntries';
import { touchLocalChatSessionRecord } from '../storage/localChatSessions';
import { hasGoneOnline, isLocalChatSession } from './conversations';

/** A reply that is being written. After it was stopped nothing of it is shown. */
export type ReplyRun = { isStopped: boolean; online?: AbortController; usesPhone: boolean };

export type Thread = {
  session: ChatSession;
  /** The oldest first. */
  messages: readonly ChatMessage[];
  run: ReplyRun | null;
  isTyping: boolean;
  isOnScreen: boolean;
  /** True if it was deleted or its person has signed out; then nothing of it is stored any more. */
  isGone: boolean;
  isUnsaved: boolean;
  saving: Promise<boolean> | null;
  /** Questions that the stored conversation doesn't hold yet. */
  unsavedWords: readonly Pick<ChatMessage, 'id' | 'content'>[];
  /** Files that are being added. */
  uploads: Set<Promise<unknown>>;
};

export function newThread(session: ChatSession, messages: readonly ChatMessage[]): Thread {
  return {
    session,
    messages: withTrueReplies(messages),
    run: null,
    isTyping: false,
    isOnScreen: false,
    isGone: false,
    isUnsaved: false,
    saving: null,
    unsavedWords: [],
    uploads: new Set(),
  };
}

/** Once something went online, no reply says any longer that nobody received it. */
function withTrueReplies(messages: readonly ChatMessage[]): readonly ChatMessage[] {
  if (!hasGoneOnline(messages)) return messages;
  return messages.map((message) => {
    if (message.role !== 'assistant') return message;
    const content = withoutNoProviderClaim(message.content);
    return content === message.content ? message : { ...message, content };
  });
}

/** By the id of the conversation. */
const inHand = new Map<string, Thread>();
type Change = 'changed' | 'saved' | 'save failed';
const listeners = createListeners<[thread: Thread, change: Change]>();

export const subscribeToThreads = (listener: (thread: Thread, change: Change) => void) => listeners.add(listener);
export const getThreadInHand = (conversationId: string) => inHand.get(conversationId);
export const threadsInHand = () => [...inHand.values()];
export const tellThreadChanged = (thread: Thread) => listeners.tell(thread, 'changed');

export function showThread(thread: Thread): void {
  thread.isOnScreen = true;
  if (!thread.isGone) inHand.set(thread.session.id, thread);
}

/** Also those of a screen that has just closed. */
export function hideThread(thread: Thread): void {
  thread.isOnScreen = false;
  letGoOfIdle(thread);
}

/** Read anew while it still changes, a conversation would come in two versions, and one of them would get lost. */
export function letGoOfIdle(thread: Thread): void {
  const { session, isOnScreen, run, uploads, isUnsaved, saving } = thread;
  const isNeeded = isOnScreen || run || uploads.size > 0 || isUnsaved || saving;
  if ((thread.isGone || !isNeeded) && inHand.get(session.id) === thread) inHand.delete(session.id);
}

/** Resolves when no file is being added and everything was saved, if it could be. */
export async function whenSettled(thread: Thread): Promise<void> {
  await Promise.allSettled(thread.uploads);
  await thread.saving;
}

/** The conversation stays in hand until the file is there. */
export async function duringUpload<T>(thread: Thread, upload: Promise<T>): Promise<T> {
  thread.uploads.add(upload);
  try {
    return await upload;
  } finally {
    thread.uploads.delete(upload);
    letGoOfIdle(thread);
  }
}

subscribeToChatEntries((change) => {
  if (change !== 'gone') return;
  for (const thread of inHand.values()) {
    thread.isGone = true;
    if (thread.run) thread.run.isStopped = true;
  }
  inHand.clear();
});

export async function whenSaved(conversationId: string): Promise<void> {
  await inHand.get(conversationId)?.saving;
}

/** True when everything said so far is safe. However many ask, only the latest state is written. */
function save(thread: Thread): Promise<boolean> {
  if (thread.isGone) return Promise.resolve(false);
  thread.isUnsaved = true;
  inHand.set(thread.session.id, thread);
  thread.saving ??= write(thread);
  return thread.saving;
}

async function write(thread: Thread): Promise<boolean> {
  let isSaved = true;
  while (thread.isUnsaved && isSaved && !thread.isGone) {
    thread.isUnsaved = false;
    const { length } = thread.unsavedWords;
    isSaved = await ChatErrorHandler.persistMessageSnapshot(thread.session.id, thread.messages);
    if (isSaved) thread.unsavedWords = thread.unsavedWords.slice(length);
  }
  thread.saving = null;
  if (thread.isGone) return false;
  if (isSaved) {
    noteActivity(thread);
    listeners.tell(thread, 'saved');
  } else {
    thread.isUnsaved = true;
    listeners.tell(thread, 'save failed');
  }
  letGoOfIdle(thread);
  return isSaved;
}

function noteActivity(thread: Thread) {
  const { session, messages } = thread;
  if (!isLocalChatSession(session)) return;
  const last = messages.findLast((message) => !isWelcomeMessage(message));
  if (!last || last.createdAt.getTime() === session.lastActivity.getTime()) return;
  thread.session = { ...session, lastActivity: last.createdAt };
  void touchLocalChatSessionRecord(session.ownerId, session.id, last.createdAt).catch(() => undefined);
  tellThreadChanged(thread);
}

function put(thread: Thread, messages: readonly ChatMessage[]): Promise<boolean> {
  if (thread.isGone) return Promise.resolve(false);
  thread.messages = withTrueReplies(messages);
  tellThreadChanged(thread);
  return save(thread);
}

export const threadKeeper = {
  save,
  put,
  append(thread: Thread, message: ChatMessage): Promise<boolean> {
    if (message.role === 'assistant') thread.isTyping = false;
    if (thread.messages.some(({ id }) => id === message.id)) {
      tellThreadChanged(thread);
      return Promise.resolve(true);
    }
    if (isPrompt(message)) thread.unsavedWords = [...thread.unsavedWords, message];
    return put(thread, [...thread.messages, message]);
  },
  /** Also under another id, which the message may have got from the server a moment earlier. */
  replace(thread: Thread, id: string, message: ChatMessage): Promise<boolean> {
    const others = thread.messages.filter((each) => each.id === id || each.id !== message.id);
    return put(
      thread,
      others.map((each) => (each.id === id ? message : each)),
    );
  },
};
