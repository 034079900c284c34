// The conversations that the maker's server holds for an account: reading, writing and deleting them, and hearing of new
// messages.
import { io } from 'socket.io-client';
import { getRuntimeConfigSnapshot } from '~/core/config/runtimeConfig';
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { request } from '~/core/server/request';
import { getOwnedApiToken, requireOwnedApiToken } from '~/features/session/ownedApiToken';

export type ChatSession = {
  id: string;
  ownerId: string;
  mode: string;
  createdAt: Date;
  lastActivity: Date;
  /** In its name. Only conversations of this phone have one. */
  number?: number;
};
/**
 * Rows carry times as text. `toChatSession` turns those of conversations into dates, while message
 * rows are handed on as they came.
 */
export type ChatSessionRow = {
  id: string;
  owner_id: string;
  mode: string;
  created_at: string;
  last_activity?: string | null;
};
export type ChatMessageRow = {
  id: string;
  session_id: string;
  role: 'user' | 'assistant';
  content: string;
  created_at: string;
  metadata: { sources?: string[]; attachments?: unknown[] } | null;
};
export type ChatMessageSubscription = { unsubscribe(): void };

const DEFAULT_MODE = 'legal-aid';

/** Null also while the phone can't tell who is signed in. */
export async function findOwnedApiToken(): Promise<string | null> {
  try {
    return await getOwnedApiToken();
  } catch (error) {
    warnOfFailure('chat API session lookup failed', error);
    return null;
  }
}

export async function hasOwnedApiSession(): Promise<boolean> {
  return (await findOwnedApiToken()) !== null;
}

async function call<Answer>(method: string, path: string, body?: object): Promise<Answer> {
  // Awaited only so that a rejection ends the call before a request goes out; its result isn't
  // passed on.
  await requireOwnedApiToken();
  // The cast checks nothing at run time. Each caller names the shape it expects, and a different
  // answer shows up only when a field is read.
  return (await request({ method, path, body })) as Answer;
}

/** The latest conversation of that kind, or a new one. */
export async function ensureChatSession(mode = DEFAULT_MODE): Promise<ChatSession> {
  return toChatSession((await call<{ session: ChatSessionRow }>('POST', '/chat/session', { mode })).session);
}

/**
 * Differs from `ensureChatSession` only in the plural path, which asks for a new conversation even
 * if there is one already.
 */
export async function createChatSession(mode = DEFAULT_MODE): Promise<ChatSession> {
  return toChatSession((await call<{ session: ChatSessionRow }>('POST', '/chat/sessions', { mode })).session);
}

export async function listChatSessions(): Promise<ChatSession[]> {
  return (await call<{ sessions: ChatSessionRow[] }>('GET', '/chat/sessions')).sessions.map(toChatSession);
}

export async function listChatMessages(sessionId: string): Promise<ChatMessageRow[]> {
  // Encoding keeps an id within one part of the path: "a/b" becomes "a%2Fb".
  const path = `/chat/session/${encodeURIComponent(sessionId)}/messages`;
  return (await call<{ messages: ChatMessageRow[] }>('GET', path)).messages;
}

export async function sendChatMessage(
  sessionId: string,
  role: 'user' | 'assistant',
  content: string,
  metadata: object | null = null,
): Promise<ChatMessageRow> {
  const body = { sessionId, role, content, metadata };
  return (await call<{ message: ChatMessageRow }>('POST', '/chat/message', body)).message;
}

export async function deleteChatSession(sessionId: string): Promise<void> {
  await call('DELETE', `/chat/session/${encodeURIComponent(sessionId)}`);
}

/** Never fails: without a connection it stays silent. */
export function subscribeToChatMessages(
  sessionId: string,
  onMessage: (row: ChatMessageRow) => void,
): ChatMessageSubscription {
  // Covers an `unsubscribe` that comes while the token is still being looked up. There is no
  // socket to close yet, so `connect` has to see this flag and open none.
  let isCancelled = false;
  // Does nothing until `connect` puts the real one in its place.
  let disconnect = () => {};

  async function connect() {
    // There is no further wait between this test and the new `disconnect`, so an `unsubscribe`
    // can't slip in between and leave a socket open.
    if (!(await findOwnedApiToken()) || isCancelled) return;
    const socket = io(getRuntimeConfigSnapshot().wsBaseUrl, {
      transports: ['websocket'],
      // Read again for each connection, because the last token may have expired.
      auth: (give) => void findOwnedApiToken().then((token) => give({ token })),
    });
    disconnect = () => {
      socket.emit('chat:leave', { sessionId });
      socket.disconnect();
    };
    // Runs again after each reconnection, because the server sees a new connection that has joined
    // nothing. Joining just once would end the messages at the first interruption.
    socket.on('connect', () => socket.emit('chat:join', { sessionId }));
    socket.on('chat:message', (row: ChatMessageRow) => {
      // Drops rows of other conversations, and an empty payload too.
      if (row?.session_id === sessionId) onMessage(row);
    });
    socket.on('connect_error', (error) => warnOfFailure('chat websocket connection failed', error));
  }

  // The caller gets its subscription at once and can't await this, so a failure is caught here and
  // only noted.
  connect().catch((error) => warnOfFailure('chat websocket subscription initialization failed', error));
  return {
    unsubscribe() {
      isCancelled = true;
      disconnect();
    },
  };
}

/**
 * A row without a last activity takes its creation time, so `lastActivity` is set even for a
 * conversation in which nothing has happened. `number` stays unset.
 */
function toChatSession({ id, owner_id, mode, created_at, last_activity }: ChatSessionRow): ChatSession {
  return {
    id,
    ownerId: owner_id,
    mode,
    createdAt: new Date(created_at),
    lastActivity: new Date(last_activity ?? created_at),
  };
}
