// The messages that a conversation's server has yet to receive.
import { z } from 'zod';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { devPrivacyWarn, getPrivacySafeErrorReason } from '~/core/diagnostics/privacyDiagnostics';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { MESSAGE_RETRY_QUEUE_KEY, MESSAGE_RETRY_QUEUE_KEY_PREFIX } from '~/core/storage/storageKeys';
import { inTurn, readChatEntry } from './chatEntries';
import { readOrTakeOver } from './takeOver';

export type QueuedMessage = { content: string; retryCount?: number; [field: string]: unknown };
export type ChatRetryQueueItem = QueuedMessage & { queuedAt?: number; sessionId?: string };
type Send = (content: string) => Promise<unknown>;

export const MAX_RETRY_COUNT = 3;
const queueSchema = z.array(
  z.looseObject({
    content: z.string(),
    retryCount: z.number().optional(),
    queuedAt: z.number().optional(),
    sessionId: z.string().optional(),
  }),
);

const retryQueueKey = (id: string) => MESSAGE_RETRY_QUEUE_KEY_PREFIX + id;

/** Never rejects; true once the message is sure to be sent later. */
export async function queueMessageForRetry(id: string, message: QueuedMessage): Promise<boolean> {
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
}

export async function getRetryQueueCount(id: string): Promise<number> {
  try {
    const text = (await readChatEntry(retryQueueKey(id))) ?? (await readChatEntry(MESSAGE_RETRY_QUEUE_KEY));
    return parseQueue(text).filter((item) => belongsTo(item, id)).length;
  } catch (error) {
    noteFailure('chat retry queue count failed', error);
    return 0;
  }
}

/** Sends what waits, one after the other; gives how many were sent. `onSettled` hears of each that won't be tried again. */
export async function processRetryQueue(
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
}

/** Rejects when the queue stays. */
export function clearRetryQueue(id: string): Promise<void> {
  const key = retryQueueKey(id);
  return inTurn(key, () => encryptedKeyValueStore.multiRemove([key, MESSAGE_RETRY_QUEUE_KEY]));
}

/** One more attempt for a single message; notes a failed one in the item. */
export async function retryMessage(item: ChatRetryQueueItem, send: Send): Promise<boolean> {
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
}

/** Text that is no list of messages rejects, so that nothing is written over it. */
function parseQueue(text: string | null): ChatRetryQueueItem[] {
  return text ? queueSchema.parse(JSON.parse(text)) : [];
}

function belongsTo({ sessionId }: ChatRetryQueueItem, id: string): boolean {
  return (sessionId ?? id) === id;
}
