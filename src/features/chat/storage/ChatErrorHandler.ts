// Keeps each conversation's messages on the phone, and what its server has yet to receive; and says what a failure of the
// chat means.
import { z } from 'zod';
import { noteFailure, warnOfFailure } from '~/core/diagnostics/noteFailure';
import { devPrivacyInfo, devPrivacyWarn, getPrivacySafeErrorReason } from '~/core/diagnostics/privacyDiagnostics';
import { showAlert } from '~/core/dialogs/dialogs';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { parseStored } from '~/core/storage/parseStored';
import { CHAT_MESSAGES_KEY, MESSAGE_RETRY_QUEUE_KEY } from '~/core/storage/storageKeys';
import { NetworkStateShim } from '~/features/cases/networkStateShim';
import { CHAT_ERROR_COPY } from '~/i18n/chatErrorCopy';
import { type ChatMessage, type StoredChatMessage, serializeTimestamp } from '../chatMessage';
import { selectOfflineChatResponse } from '../replies/offlineChatReplies';
import { inTurn, readChatEntry, type WriteChatEntry } from './chatEntries';

export type QueuedMessage = { content: string; retryCount?: number; [field: string]: unknown };
export type ChatRetryQueueItem = QueuedMessage & { queuedAt?: number; sessionId?: string };
export type ChatErrorInfo = {
  type: 'network' | 'timeout' | 'storage' | 'processing';
  message: string;
  recoverable: boolean;
  retryable: boolean;
};
type Send = (content: string) => Promise<unknown>;

const MAX_RETRY_COUNT = 3;
const queueSchema = z.array(
  z.looseObject({
    content: z.string(),
    retryCount: z.number().optional(),
    queuedAt: z.number().optional(),
    sessionId: z.string().optional(),
  }),
);

const storageKey = (id: string) => `${CHAT_MESSAGES_KEY}:${id}`;
const retryQueueKey = (id: string) => `${MESSAGE_RETRY_QUEUE_KEY}:${id}`;

export const ChatErrorHandler = {
  STORAGE_KEY: CHAT_MESSAGES_KEY,
  RETRY_QUEUE_KEY: MESSAGE_RETRY_QUEUE_KEY,
  MAX_RETRY_COUNT,

  serializeTimestamp,

  serializeMessagesForOffline(messages: readonly ChatMessage[]): StoredChatMessage[] {
    return messages.map(({ id, role, content, createdAt, ...rest }) => ({
      id,
      role,
      content,
      timestamp: serializeTimestamp(createdAt),
      attachments: rest.attachments,
      sources: rest.sources,
      isOffline: rest.isOffline,
      deliveryStatus: rest.deliveryStatus,
      replySource: rest.replySource,
    }));
  },

  persistMessageSnapshot(id: string, messages: readonly ChatMessage[]): Promise<boolean> {
    return ChatErrorHandler.saveMessagesOffline(id, ChatErrorHandler.serializeMessagesForOffline(messages));
  },

  /** Never rejects; false when the messages could not be kept. */
  async saveMessagesOffline(id: string, messages: readonly unknown[]): Promise<boolean> {
    try {
      const key = storageKey(id);
      await inTurn(key, async (write) => {
        await write(key, JSON.stringify(messages));
        await encryptedKeyValueStore.removeItem(CHAT_MESSAGES_KEY);
      });
      return true;
    } catch (error) {
      noteFailure('offline chat message save failed', error);
      return false;
    }
  },

  /** Rejects while the store is out of reach; only what can never be read again counts as nothing. */
  loadMessagesOffline(id: string): Promise<unknown[]> {
    const key = storageKey(id);
    return inTurn(key, async (write) => {
      const text = await readOrTakeOver(key, CHAT_MESSAGES_KEY, write);
      if (!text) return [];
      const messages = parseStored(z.array(z.unknown()), text);
      if (messages) return messages;
      devPrivacyInfo('offline chat message cache reset', { reason: 'damaged text' });
      await encryptedKeyValueStore.removeItem(key);
      return [];
    });
  },

  /** Rejects when the messages stay. */
  clearOfflineMessages(id: string): Promise<void> {
    const key = storageKey(id);
    return inTurn(key, () => encryptedKeyValueStore.multiRemove([key, CHAT_MESSAGES_KEY]));
  },

  /** Never rejects; true once the message is sure to be sent later. */
  async queueMessageForRetry(id: string, message: QueuedMessage): Promise<boolean> {
    const key = retryQueueKey(id);
    try {
      await inTurn(key, async (write) => {
        const own = await readChatEntry(key);
        const legacy = own ? null : await readChatEntry(MESSAGE_RETRY_QUEUE_KEY);
        const item: ChatRetryQueueItem = {
          ...message,
          queuedAt: Date.now(),
          retryCount: (message.retryCount ?? 0) + 1,
          sessionId: id,
        };
        await write(key, JSON.stringify([...parseQueue(own ?? legacy), item]));
        // The message is safe already; a list left behind is only read where there is none of its own.
        if (legacy) await encryptedKeyValueStore.removeItem(MESSAGE_RETRY_QUEUE_KEY).catch(() => undefined);
      });
      return true;
    } catch (error) {
      noteFailure('chat retry queue save failed', error);
      return false;
    }
  },

  async getRetryQueueCount(id: string): Promise<number> {
    try {
      const text = (await readChatEntry(retryQueueKey(id))) ?? (await readChatEntry(MESSAGE_RETRY_QUEUE_KEY));
      return parseQueue(text).filter((item) => belongsTo(item, id)).length;
    } catch (error) {
      noteFailure('chat retry queue count failed', error);
      return 0;
    }
  },

  /** Sends what waits, one after the other; gives how many were sent. `onSettled` hears of each that won't be tried again. */
  async processRetryQueue(
    id: string,
    send: Send,
    onSettled?: (item: ChatRetryQueueItem, outcome: 'sent' | 'failed') => void,
  ): Promise<number> {
    const key = retryQueueKey(id);
    try {
      return await inTurn(key, async (write) => {
        const text = await readOrTakeOver(key, MESSAGE_RETRY_QUEUE_KEY, write);
        if (!text) return 0;
        const kept: ChatRetryQueueItem[] = [];
        let sent = 0;
        for (const item of parseQueue(text)) {
          if (!belongsTo(item, id)) {
            kept.push(item);
            continue;
          }
          const tries = item.retryCount ?? 0;
          const isSent = await send(item.content).then(
            () => true,
            () => false,
          );
          if (isSent) sent += 1;
          if (!isSent && tries < MAX_RETRY_COUNT) kept.push({ ...item, retryCount: tries + 1, sessionId: id });
          else onSettled?.(item, isSent ? 'sent' : 'failed');
        }
        await write(key, JSON.stringify(kept));
        return sent;
      });
    } catch (error) {
      noteFailure('chat retry queue processing failed', error);
      return 0;
    }
  },

  /** Rejects when the queue stays. */
  clearRetryQueue(id: string): Promise<void> {
    const key = retryQueueKey(id);
    return inTurn(key, () => encryptedKeyValueStore.multiRemove([key, MESSAGE_RETRY_QUEUE_KEY]));
  },

  /** One more attempt for a single message; notes a failed one in the item. */
  async retryMessage(item: ChatRetryQueueItem, send: Send): Promise<boolean> {
    const attempt = (item.retryCount ?? 0) + 1;
    if (attempt > MAX_RETRY_COUNT) return false;
    try {
      await send(item.content);
      return true;
    } catch (error) {
      devPrivacyWarn('chat retry failed', { reason: getPrivacySafeErrorReason(error), attempt });
      item.retryCount = attempt;
      return false;
    }
  },

  handleError(failure?: unknown): ChatErrorInfo {
    const {
      name,
      code,
      message = '',
    } = typeof failure === 'object' && failure !== null ? (failure as Record<string, unknown>) : {};
    const says = (word: string) => typeof message === 'string' && message.includes(word);
    const { processing, network, timeout, storage } = CHAT_ERROR_COPY;
    if (!failure) return { type: 'processing', message: processing, recoverable: false, retryable: false };
    if (name === 'NetworkError' || says('network')) {
      return { type: 'network', message: network, recoverable: true, retryable: true };
    }
    if (name === 'TimeoutError' || code === 'TIMEOUT') {
      return { type: 'timeout', message: timeout, recoverable: true, retryable: true };
    }
    if (says('storage') || says('quota')) {
      return { type: 'storage', message: storage, recoverable: true, retryable: false };
    }
    return { type: 'processing', message: processing, recoverable: false, retryable: true };
  },

  showErrorAlert({ message, retryable }: ChatErrorInfo, onRetry?: () => void): void {
    const { title, ok, retry } = CHAT_ERROR_COPY;
    showAlert(title, message, [
      ...(retryable && onRetry ? [{ text: retry, onPress: onRetry }] : []),
      { text: ok, style: 'cancel' as const },
    ]);
  },

  async isOnline(): Promise<boolean> {
    try {
      const { isConnected, isInternetReachable } = await NetworkStateShim.fetch();
      return isInternetReachable ?? isConnected ?? false;
    } catch (error) {
      warnOfFailure('chat network reachability check failed', error);
      return false;
    }
  },

  generateOfflineResponse(message: string, languageCode?: string): StoredChatMessage {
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

/** What older versions kept for all conversations together goes to the first that has nothing of its own. */
async function readOrTakeOver(key: string, legacyKey: string, write: WriteChatEntry): Promise<string | null> {
  const own = await readChatEntry(key);
  if (own) return own;
  const legacy = await readChatEntry(legacyKey);
  if (legacy) {
    await write(key, legacy);
    await encryptedKeyValueStore.removeItem(legacyKey);
  }
  return legacy;
}

/** Text that is no list of messages rejects, so that nothing is written over it. */
function parseQueue(text: string | null): ChatRetryQueueItem[] {
  return text ? queueSchema.parse(JSON.parse(text)) : [];
}

function belongsTo({ sessionId }: ChatRetryQueueItem, id: string): boolean {
  return (sessionId ?? id) === id;
}
