// The conversations in memory: the open one, and those that still wait for a reply. Every change is stored on the
// phone.
import type { ChatMessage } from '../chatMessage';
import { isWelcomeMessage } from '../chatMessage';
import type { ChatSession } from '../online/chatApi';
import { ChatErrorHandler } from '../storage/ChatErrorHandler';
import { touchLocalChatSessionRecord } from '../storage/localChatSessions';
import { isLocalChatSession } from './conversations';

/** A reply that is being written. After it was stopped nothing of it is shown. */
export type ReplyRun = { isStopped: boolean; online?: AbortController; usesPhone: boolean };

export type Thread = {
  session: ChatSession;
  /** The oldest first. */
  messages: readonly ChatMessage[];
  run: ReplyRun | null;
  isTyping: boolean;
  /** True if it was deleted or its person has signed out; then nothing of it is stored any more. */
  isGone: boolean;
  isUnsaved: boolean;
  saving: Promise<boolean> | null;
};

export function newThread(session: ChatSession, messages: readonly ChatMessage[]): Thread {
  return { session, messages, run: null, isTyping: false, isGone: false, isUnsaved: false, saving: null };
}

export type ThreadEvents = {
  /** Called when something changed that may be on screen. */
  onChange: (thread: Thread) => void;
  /** Called once, and again only after a save has worked. */
  onSaveFailed: () => void;
};

/** By conversation: a screen that was closed may still be writing when the next one opens. */
const savesUnderWay = new Map<string, Promise<boolean>>();

export async function whenSaved(conversationId: string): Promise<void> {
  await savesUnderWay.get(conversationId);
}

export function createThreadKeeper({ onChange, onSaveFailed }: ThreadEvents) {
  let isFailureTold = false;

  /** True when everything said so far is safe. However many ask, only the latest state is written. */
  function save(thread: Thread): Promise<boolean> {
    if (thread.isGone) return Promise.resolve(false);
    thread.isUnsaved = true;
    if (!thread.saving) {
      const { id } = thread.session;
      thread.saving = write(thread);
      savesUnderWay.set(id, thread.saving);
      void thread.saving.then(() => savesUnderWay.delete(id));
    }
    return thread.saving;
  }

  async function write(thread: Thread): Promise<boolean> {
    let isSaved = true;
    while (thread.isUnsaved && isSaved && !thread.isGone) {
      thread.isUnsaved = false;
      isSaved = await ChatErrorHandler.persistMessageSnapshot(thread.session.id, thread.messages);
    }
    thread.saving = null;
    if (thread.isGone) return false;
    if (isSaved) noteActivity(thread);
    else {
      thread.isUnsaved = true;
      if (!isFailureTold) onSaveFailed();
    }
    isFailureTold = !isSaved;
    return isSaved;
  }

  function noteActivity(thread: Thread) {
    const { session, messages } = thread;
    if (!isLocalChatSession(session)) return;
    const last = messages.findLast((message) => !isWelcomeMessage(message));
    if (!last || last.createdAt.getTime() === session.lastActivity.getTime()) return;
    thread.session = { ...session, lastActivity: last.createdAt };
    void touchLocalChatSessionRecord(session.ownerId, session.id, last.createdAt).catch(() => undefined);
    onChange(thread);
  }

  function put(thread: Thread, messages: readonly ChatMessage[]): Promise<boolean> {
    if (thread.isGone) return Promise.resolve(false);
    thread.messages = messages;
    onChange(thread);
    return save(thread);
  }

  return {
    save,
    put,
    append(thread: Thread, message: ChatMessage): Promise<boolean> {
      if (message.role === 'assistant') thread.isTyping = false;
      if (thread.messages.some(({ id }) => id === message.id)) {
        onChange(thread);
        return Promise.resolve(true);
      }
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
}

export type ThreadKeeper = ReturnType<typeof createThreadKeeper>;
