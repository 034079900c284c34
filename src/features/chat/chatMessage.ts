// A message of the chat, as the screen holds it and as the phone and the chat server keep it.
import { z } from 'zod';

export type ChatDeliveryStatus = 'queued' | 'local-only' | 'sent-online' | 'sent' | 'failed';

/** A file that the person added, copied into the app's own folder. */
export type ChatAttachment = {
  id: string;
  uri: string;
  fileName: string;
  mimeType?: string;
  size?: number;
  createdAt: string;
  localOnly: boolean;
};

export type ChatMessage = {
  id: string;
  role: 'user' | 'assistant';
  content: string;
  createdAt: Date;
  attachments?: ChatAttachment[];
  /** Shown under a reply. */
  sources?: readonly string[];
  /** Created or stored on this phone. */
  isOffline?: boolean;
  /** Only for messages that the person wrote. */
  deliveryStatus?: ChatDeliveryStatus;
  replySource?: 'online';
  /** A question that went online with other words, before it was changed. */
  wasSentBefore?: true;
};

export type StoredChatMessage = Omit<ChatMessage, 'createdAt'> & { timestamp: string };

const WELCOME_SUFFIX = '-welcome';
const UPLOAD_SUFFIX = '-attachment-upload';

export const welcomeMessageId = (conversationId: string) => conversationId + WELCOME_SUFFIX;
export const uploadMessageId = (uploadedAt: number) => uploadedAt + UPLOAD_SUFFIX;

/** The app's own welcome message, which is never sent to an assistant. */
export function isWelcomeMessage({ id }: Pick<ChatMessage, 'id'>): boolean {
  return id.endsWith(WELCOME_SUFFIX);
}

/** Something that the person asked; a message that only tells of an upload asks nothing. */
export function isPrompt({ id, role }: Pick<ChatMessage, 'id' | 'role'>): boolean {
  return role === 'user' && !isWelcomeMessage({ id }) && !id.endsWith(UPLOAD_SUFFIX);
}

/** The time, or the next one that is free: of two messages with one id, the second would be taken for the first. */
export function newPromptId(messages: readonly ChatMessage[]): string {
  let time = Date.now();
  while (messages.some(({ id }) => id === String(time))) time += 1;
  return String(time);
}

export function newPrompt(id: string, content: string, deliveryStatus: ChatDeliveryStatus): ChatMessage {
  return { id, role: 'user', content, createdAt: new Date(), isOffline: true, deliveryStatus };
}

/** The time as text; the current time if it is invalid. */
export function serializeTimestamp(value: unknown): string {
  return toValidDate(value).toISOString();
}

export function toValidDate(value: unknown): Date {
  const time = value instanceof Date ? value : new Date(typeof value === 'number' ? value : String(value ?? ''));
  return Number.isNaN(time.getTime()) ? new Date() : time;
}

const text = z.string().optional().catch(undefined);
const attachmentSchema = z.object({
  id: z.string().min(1),
  uri: z.string().min(1),
  fileName: z.string().min(1),
  mimeType: text,
  size: z.number().optional().catch(undefined),
  createdAt: text,
  localOnly: z
    .unknown()
    .optional()
    .transform((value) => value === true),
});
const storedMessageSchema = z.object({
  id: z.string(),
  role: z.enum(['user', 'assistant']).catch('assistant'),
  content: z.string().catch(''),
  timestamp: z.unknown().optional(),
  attachments: z.unknown().optional(),
  sources: z.array(z.string()).optional().catch(undefined),
  isOffline: z.boolean().optional().catch(undefined),
  deliveryStatus: z.enum(['queued', 'local-only', 'sent-online', 'sent', 'failed']).optional().catch(undefined),
  replySource: z.literal('online').optional().catch(undefined),
  wasSentBefore: z.literal(true).optional().catch(undefined),
});

/** `defaultStatus` is used for old messages without a delivery status. Returns `null` if the value is no message. */
export function mapStoredChatMessage(stored: unknown, defaultStatus: ChatDeliveryStatus): ChatMessage | null {
  const { data } = storedMessageSchema.safeParse(stored);
  if (!data) return null;
  const { timestamp, attachments, ...message } = data;
  const deliveryStatus = message.deliveryStatus ?? (message.role === 'user' ? defaultStatus : undefined);
  return withoutAbsent({
    ...message,
    createdAt: toValidDate(timestamp),
    attachments: cleanAttachments(attachments),
    isOffline: message.isOffline ?? deliveryStatus !== undefined,
    deliveryStatus,
  });
}

const rowSchema = z.object({
  id: z.string(),
  role: z.enum(['user', 'assistant']).catch('assistant'),
  content: z.string().catch(''),
  created_at: z.unknown().optional(),
  metadata: z
    .object({ sources: z.array(z.string()).optional().catch(undefined), attachments: z.unknown().optional() })
    .nullish()
    .catch(null),
});

/** A message as the chat server sends it. Null for what is none. */
export function mapRowToMessage(row: unknown): ChatMessage | null {
  const { data } = rowSchema.safeParse(row);
  if (!data) return null;
  const { id, role, content, created_at, metadata } = data;
  return withoutAbsent({
    id,
    role,
    content,
    createdAt: toValidDate(created_at),
    attachments: cleanAttachments(metadata?.attachments),
    sources: metadata?.sources,
  });
}

/** Files that can't be found are left out; `undefined` if none is left. */
function cleanAttachments(value: unknown): ChatAttachment[] | undefined {
  const entries = (Array.isArray(value) ? value : []).flatMap((entry) => {
    const { data } = attachmentSchema.safeParse(entry);
    return data ? withoutAbsent({ ...data, createdAt: data.createdAt ?? new Date().toISOString() }) : [];
  });
  return entries.length > 0 ? entries : undefined;
}

function withoutAbsent<T extends object>(record: T): T {
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as T;
}
