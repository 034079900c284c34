// One door to what keeps the chat going when something fails: its stored messages, those that wait for their server, and the
// words for a failure.
import { noteFailure, warnOfFailure } from '~/core/diagnostics/noteFailure';
import { CHAT_MESSAGES_KEY, MESSAGE_RETRY_QUEUE_KEY } from '~/core/storage/storageKeys';
import { NetworkStateShim } from '~/features/cases/networkStateShim';
import { type ChatMessage, type StoredChatMessage, serializeTimestamp } from '../chatMessage';
import { selectOfflineChatResponse } from '../replies/offlineChatReplies';
import { handleError, showErrorAlert } from './chatFailures';
import {
  clearRetryQueue,
  getRetryQueueCount,
  MAX_RETRY_COUNT,
  processRetryQueue,
  queueMessageForRetry,
  retryMessage,
} from './retryQueue';
import { readMessages, removeMessages, writeMessages } from './storedMessages';

/**
 * Names each field that is stored, so a field added to `ChatMessage` is lost on saving until it is
 * added here too. `createdAt` is stored as `timestamp`.
 */
function toStored({ id, role, content, createdAt, ...rest }: ChatMessage): StoredChatMessage {
  return {
    id,
    role,
    content,
    timestamp: serializeTimestamp(createdAt),
    attachments: rest.attachments,
    sources: rest.sources,
    isOffline: rest.isOffline,
    deliveryStatus: rest.deliveryStatus,
    replySource: rest.replySource,
    wasSentBefore: rest.wasSentBefore,
  };
}

/**
 * Turns a rejected write into a noted failure and false. Callers have to look at the result:
 * `copyConversation` in chatOwners.ts throws on false, which keeps the guest's chat from being
 * deleted before its copy is stored.
 */
async function isKept(write: Promise<void>): Promise<boolean> {
  try {
    await write;
    return true;
  } catch (error) {
    noteFailure('offline chat message save failed', error);
    return false;
  }
}

export const ChatErrorHandler = {
  STORAGE_KEY: CHAT_MESSAGES_KEY,
  RETRY_QUEUE_KEY: MESSAGE_RETRY_QUEUE_KEY,
  MAX_RETRY_COUNT,

  serializeTimestamp,
  serializeMessagesForOffline: (messages: readonly ChatMessage[]) => messages.map(toStored),

  /** Never rejects; false when the messages could not be kept. */
  persistMessageSnapshot: (id: string, messages: readonly ChatMessage[]) =>
    isKept(writeMessages(id, messages, toStored)),
  /** The same for messages in the form in which they are stored. */
  saveMessagesOffline: (id: string, messages: readonly unknown[]) =>
    isKept(writeMessages(id, messages, (message) => message)),
  loadMessagesOffline: readMessages,
  clearOfflineMessages: removeMessages,

  queueMessageForRetry,
  getRetryQueueCount,
  processRetryQueue,
  clearRetryQueue,
  retryMessage,

  handleError,
  showErrorAlert,

  async isOnline(): Promise<boolean> {
    try {
      const { isConnected, isInternetReachable } = await NetworkStateShim.fetch();
      // Reachability decides when it is known, and the connection only when it is not. Connected
      // but unreachable gives false, connected with reachability null gives true, and both unknown
      // gives false.
      return isInternetReachable ?? isConnected ?? false;
    } catch (error) {
      warnOfFailure('chat network reachability check failed', error);
      // A check that fails counts as being offline.
      return false;
    }
  },

  generateOfflineResponse(message: string, languageCode?: string): StoredChatMessage {
    // The id and the timestamp come from the same moment: 1000 ms after the epoch gives '1000' and
    // '1970-01-01T00:00:01.000Z'. The selected reply is spread last, so its fields win over those
    // set before it.
    const now = new Date();
    return {
      id: String(now.getTime()),
      role: 'assistant',
      timestamp: now.toISOString(),
      isOffline: true,
      ...selectOfflineChatResponse(message, languageCode),
    };
  },
};
