// Conversations and their messages as plain records: put together, put in order, and put into words for an assistant.
import type { AssistantConversationTurn } from '~/phone/contracts';
import { type ChatMessage, isPrompt, isWelcomeMessage, toValidDate } from '../chatMessage';
import type { ChatSession } from '../online/chatApi';
import {
  createLocalChatSessionRecord,
  getLocalChatSessionId,
  isLocalChatSessionId,
  LOCAL_CHAT_MODE,
  type LocalChatSessionRecord,
} from '../storage/localChatSessions';

const MOST_TURNS = 20;
/** This many messages are sent online together with a question. */
const TURNS_SENT_ONLINE = 4;

export const isLocalChatSession = ({ id }: Pick<ChatSession, 'id'>) => isLocalChatSessionId(id);

/** The conversation for a person who has none yet. */
export function createLocalChatSession(ownerId: string): ChatSession {
  const now = new Date();
  return { id: getLocalChatSessionId(ownerId), ownerId, mode: LOCAL_CHAT_MODE, createdAt: now, lastActivity: now };
}

export function createNewLocalChatSession(ownerId: string): ChatSession {
  return mapLocalSessionRecordToChatSession(createLocalChatSessionRecord(ownerId));
}

export function mapLocalSessionRecordToChatSession(record: LocalChatSessionRecord): ChatSession {
  const { id, ownerId, mode, createdAt, lastActivity, number } = record;
  return { id, ownerId, mode, createdAt: toValidDate(createdAt), lastActivity: toValidDate(lastActivity), number };
}

/** Removes duplicates and sorts by date, newest first. Of two versions the one with the later activity is kept. */
export function mergeChatSessions(...lists: (readonly ChatSession[])[]): ChatSession[] {
  const held = new Map<string, ChatSession>();
  for (const session of lists.flat()) {
    const other = held.get(session.id);
    if (!other || session.lastActivity > other.lastActivity) held.set(session.id, session);
  }
  return [...held.values()].sort((one, other) => other.lastActivity.getTime() - one.lastActivity.getTime());
}

/** Removes duplicates and sorts by date, oldest first. A message written here is preferred to the server's copy. */
export function mergeUniqueMessages(...lists: (readonly ChatMessage[])[]): ChatMessage[] {
  const held = new Map<string, ChatMessage>();
  for (const message of lists.flat()) {
    const other = held.get(message.id);
    const isOwn = message.deliveryStatus === 'local-only' || message.deliveryStatus === 'sent-online';
    if (!other || isOwn || (message.isOffline && !other.isOffline)) held.set(message.id, message);
  }
  const messages = [...held.values()];
  const said = messages.filter((message) => !isWelcomeMessage(message));
  return (said.length > 0 ? said : messages).sort((one, other) => one.createdAt.getTime() - other.createdAt.getTime());
}

/** The messages that an assistant gets, without the app's own texts and notes about files. */
function isTurn(message: ChatMessage): boolean {
  return message.content.trim() !== '' && (isPrompt(message) || isReply(message));
}

const isReply = (message: ChatMessage) => message.role === 'assistant' && !isWelcomeMessage(message);

export function buildAssistantConversation(messages: readonly ChatMessage[]): AssistantConversationTurn[] {
  return messages
    .filter(isTurn)
    .slice(-MOST_TURNS)
    .map(({ role, content }) => ({ role, content }));
}

/** The prompts that leave the phone when this conversation goes online. */
export function promptsSentOnline(messages: readonly ChatMessage[]): Set<string> {
  const sent = messages.filter(isTurn).slice(-TURNS_SENT_ONLINE);
  return new Set(sent.filter(isPrompt).map(({ id }) => id));
}

export function hasGoneOnline(messages: readonly ChatMessage[]): boolean {
  return messages.some(({ deliveryStatus, wasSentBefore }) => deliveryStatus === 'sent-online' || wasSentBefore);
}
