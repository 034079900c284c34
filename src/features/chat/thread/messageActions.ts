// Which message may be edited, and which reply may be asked for again.
import { type ChatMessage, isPrompt, isWelcomeMessage } from '../chatMessage';

/** At the place or before it. */
export function findPreviousUserMessage(messages: readonly ChatMessage[], startIndex: number): ChatMessage | null {
  return messages.slice(0, Math.max(0, startIndex + 1)).findLast(isPrompt) ?? null;
}

/** The latest reply, unless something of the person's follows it. */
export function getLastAssistantActionMessageId(messages: readonly ChatMessage[]): string | null {
  const last = messages.findLast((message) => !isWelcomeMessage(message));
  return last?.role === 'assistant' ? last.id : null;
}

/** What the latest reply answers, or the latest prompt where none follows it. */
export function getLastEditableUserMessageId(messages: readonly ChatMessage[]): string | null {
  const replyId = getLastAssistantActionMessageId(messages);
  const end = replyId ? messages.findIndex(({ id }) => id === replyId) : messages.length;
  return (findPreviousUserMessage(messages, end - 1) ?? messages.findLast(isPrompt))?.id ?? null;
}
