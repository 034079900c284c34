// The conversations that the server holds, and the socket that tells of new messages.
import { randomUUID } from 'node:crypto';
import type { Server as HttpServer } from 'node:http';
import { Server } from 'socket.io';
import { Refusal, type Routes, readJson } from './routing.ts';
import type { World } from './world.ts';

type Row = Record<string, unknown>;
/**
 * `messages` is in order of arrival, and `last_activity` takes the time of the newest one.
 */
export type HeldChat = {
  id: string;
  owner_id: string;
  mode: string;
  created_at: string;
  last_activity: string;
  messages: Row[];
};

/** Who hears of a new message; the socket joins in. */
export const newChatRoom = () => ({
  chats: [] as HeldChat[],
  listeners: new Set<(message: Row) => void>(),
  /** The conversations that somebody has open. */
  joined: new Set<string>(),
});

export function chat({ clock, accounts, chatRoom }: World): Routes {
  const now = () => new Date(clock.now()).toISOString();
  const chatsOf = (request: Request) => {
    const { id } = accounts.signedIn(request);
    return chatRoom.chats.filter(({ owner_id }) => owner_id === id);
  };
  // Searches the caller's own conversations, so somebody else's id gives the same 404 as an
  // unknown one.
  const find = (request: Request, id: unknown): HeldChat => {
    const found = chatsOf(request).find((each) => each.id === id);
    if (!found) throw new Refusal(404, 'not_found', 'There is no such conversation');
    return found;
  };
  async function open(request: Request): Promise<HeldChat> {
    const { mode } = await readJson(request);
    const time = now();
    const owner_id = accounts.signedIn(request).id;
    const made = {
      id: randomUUID(),
      owner_id,
      mode: String(mode),
      created_at: time,
      last_activity: time,
      messages: [],
    };
    chatRoom.chats.push(made);
    return made;
  }

  return {
    'POST /api/chat/session': async (request) => {
      // A request's body can be read once, and `open` reads it again, so this has to read a clone.
      const { mode } = await readJson(request.clone());
      // New conversations are added at the end, so this finds the one of this mode that was
      // created last, whatever its latest activity. Without one, a new conversation is opened.
      const latest = chatsOf(request).findLast((each) => each.mode === mode);
      return { session: sessionRow(latest ?? (await open(request))) };
    },
    'POST /api/chat/sessions': async (request) => ({ session: sessionRow(await open(request)) }),
    'GET /api/chat/sessions': (request) => ({ sessions: chatsOf(request).map(sessionRow) }),
    'GET /api/chat/session/:id/messages': (request, { id = '' }) => ({
      messages: find(request, decodeURIComponent(id)).messages,
    }),
    'POST /api/chat/message': async (request) => {
      const { sessionId, role, content, metadata } = await readJson(request);
      // Ownership comes first: a message to somebody else's conversation gets 404 even when its
      // content is invalid too.
      const to = find(request, sessionId);
      if ((role !== 'user' && role !== 'assistant') || typeof content !== 'string' || !content) {
        throw new Refusal(400, 'invalid_message', 'There is nothing to keep');
      }
      const created_at = now();
      const message = { id: randomUUID(), session_id: to.id, role, content, created_at, metadata: metadata ?? null };
      to.messages.push(message);
      to.last_activity = created_at;
      // Called one after another before the answer goes out, with the message already kept. A
      // listener that throws would fail the request but leave the message in place.
      for (const tell of chatRoom.listeners) tell(message);
      return { message };
    },
    'DELETE /api/chat/session/:id': (request, { id = '' }) => {
      // `find` throws for an unknown id, so `indexOf` can't give -1 below, which `splice` would
      // take as the last conversation.
      const gone = find(request, decodeURIComponent(id));
      chatRoom.chats.splice(chatRoom.chats.indexOf(gone), 1);
    },
  };
}

/** Tells a conversation's new messages to its owner, wherever they have it open. */
export function openChatSocket(server: HttpServer, { accounts, chatRoom }: World): Server {
  const sockets = new Server(server, { transports: ['websocket'] });
  // The token comes in the handshake, not in a header. Wrapping it in a request lets the same
  // `signedIn` judge sockets and routes; an error passed to `next` refuses the connection.
  sockets.use((socket, next) => {
    const headers = { authorization: `Bearer ${socket.handshake.auth.token}` };
    try {
      socket.data.accountId = accounts.signedIn(new Request('http://localhost', { headers })).id;
      next();
    } catch (error) {
      next(error as Error);
    }
  });
  sockets.on('connection', (socket) => {
    socket.on('chat:join', ({ sessionId }) => {
      // Being in the room is what brings the messages, so ownership is checked before joining. An
      // unknown or foreign id is ignored without an answer.
      const owned = chatRoom.chats.some(({ id, owner_id }) => id === sessionId && owner_id === socket.data.accountId);
      if (!owned) return;
      void socket.join(sessionId);
      chatRoom.joined.add(sessionId);
    });
    socket.on('chat:leave', ({ sessionId }) => void socket.leave(sessionId));
  });
  // Rooms are named after conversation ids, so a message reaches just the sockets that joined its
  // conversation. This is how a message posted over HTTP gets to the socket.
  chatRoom.listeners.add((message) => sockets.to(String(message.session_id)).emit('chat:message', message));
  return sockets;
}

/**
 * Leaves out `messages`, which have a route of their own, and passes on the other fields.
 */
function sessionRow({ messages, ...row }: HeldChat): Row {
  return row;
}
