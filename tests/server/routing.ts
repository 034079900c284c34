// The small web server under every protocol here: web-standard requests in, plain values or responses out.
import { createHash } from 'node:crypto';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';
import type { SeenRequest, Traffic } from './traffic.ts';

/** Gives a Response, or a value that is sent as JSON. `path` holds the named parts of the route's path. */
export type Handler = (request: Request, path: Record<string, string | undefined>) => unknown;
/** Handlers by method and path, like "GET /api/cases/:id". */
export type Routes = Record<string, Handler>;

/** Thrown by a handler to refuse a request the way the maker's servers do. */
export class Refusal extends Error {
  readonly status: number;
  readonly code: string;
  /** For the app to act on. */
  readonly details: object | undefined;

  constructor(status: number, code: string, message: string, details?: object) {
    super(message);
    this.status = status;
    this.code = code;
    this.details = details;
  }
}

export function createRouter(routes: Routes, { disturbances, seen, accent }: Traffic): Server {
  const table = Object.entries(routes).map(([route, handler]) => {
    const [method, pathname] = route.split(' ');
    return { method, pattern: new URLPattern({ pathname }), handler };
  });

  async function answer(request: Request): Promise<Response | null> {
    const { pathname } = new URL(request.url);
    const disturbed = pathname === '/control' ? [] : disturbances;
    const disturbance = disturbed.find((each) => pathname.startsWith(each.path));
    if (disturbance?.times !== undefined) {
      disturbance.times -= 1;
      if (disturbance.times <= 0) disturbances.splice(disturbances.indexOf(disturbance), 1);
    }
    if (disturbance?.delay) await wait(disturbance.delay);
    await disturbance?.until;
    // Someone who has hung up gets nothing done, so that a time-out never costs a one-time token.
    if (disturbance?.drop || request.signal.aborted) return null;
    if (disturbance?.status) return Response.json(disturbance.body ?? {}, { status: disturbance.status });

    const routesHere = table.filter((route) => route.pattern.test({ pathname }));
    const route = routesHere.find(({ method }) => method === request.method);
    if (!route) throw new Refusal(routesHere.length ? 405 : 404, 'not_found', 'Nothing is served here');
    const path = route.pattern.exec({ pathname })?.pathname.groups ?? {};
    const work = async () => route.handler(request, path);
    if (disturbance?.lose) return work().then(none, none);
    const result = await work();
    if (disturbance?.late) await wait(disturbance.late);
    if (result instanceof Response) return result;
    return result === undefined ? new Response(null, { status: 204 }) : Response.json(result);
  }

  async function serve(incoming: IncomingMessage, outgoing: ServerResponse) {
    const request = await readRequest(incoming, outgoing);
    if (request.method === 'OPTIONS') return send(outgoing, request, new Response(null, { status: 204 }));
    const note: SeenRequest = { method: request.method, path: new URL(request.url).pathname, status: null };
    seen.push(note);
    const plain = await answer(request).catch(refusal);
    const response = plain && accent.current ? await accent.current(plain, request) : plain;
    note.status = response?.status ?? null;
    if (response) await send(outgoing, request, response);
    else outgoing.destroy();
  }

  return createServer((incoming, outgoing) => {
    serve(incoming, outgoing).catch(() => outgoing.destroy());
  });
}

const none = () => null;

async function readRequest(incoming: IncomingMessage, outgoing: ServerResponse): Promise<Request> {
  const hungUp = new AbortController();
  outgoing.on('close', () => hungUp.abort());
  const headers = new Headers();
  for (const [name, value] of Object.entries(incoming.headers)) headers.set(name, String(value));
  const chunks: Buffer[] = [];
  for await (const chunk of incoming) chunks.push(chunk as Buffer);
  const method = incoming.method ?? 'GET';
  return new Request(`http://${incoming.headers.host}${incoming.url}`, {
    method,
    headers,
    signal: hungUp.signal,
    body: method === 'GET' || method === 'HEAD' ? null : Buffer.concat(chunks),
  });
}

function refusal(error: unknown): Response {
  if (error instanceof Refusal) {
    const { message, code, details, status } = error;
    return Response.json({ message, code, details }, { status });
  }
  console.error('stand-in server:', error);
  return Response.json({ message: 'Internal error' }, { status: 500 });
}

async function send(outgoing: ServerResponse, request: Request, response: Response) {
  // The preview is served from another port, which a browser takes for another site.
  outgoing.setHeader('Access-Control-Allow-Origin', '*');
  outgoing.setHeader('Access-Control-Allow-Methods', 'GET, POST, PUT, PATCH, DELETE');
  outgoing.setHeader('Access-Control-Allow-Headers', request.headers.get('access-control-request-headers') ?? '*');
  outgoing.setHeader('Access-Control-Expose-Headers', 'Content-Range, Content-Disposition, ETag');
  response.headers.forEach((value, name) => {
    outgoing.setHeader(name, value);
  });
  const body = Buffer.from(await response.arrayBuffer());
  if (![204, 304].includes(response.status)) outgoing.setHeader('Content-Length', body.length);
  outgoing.writeHead(response.status).end(body);
}

/** Answers with the value, or only says that it is what the caller already has. */
export function unlessKnown(request: Request, value: unknown): Response {
  const ETag = `"${createHash('sha256').update(JSON.stringify(value)).digest('base64url')}"`;
  if (request.headers.get('If-None-Match') === ETag) return new Response(null, { status: 304, headers: { ETag } });
  return Response.json(value, { headers: { ETag } });
}

/** The request's JSON object; anything else counts as an empty one. */
export async function readJson(request: Request): Promise<Record<string, unknown>> {
  const value: unknown = await request.json().catch(() => null);
  return typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Record<string, unknown>) : {};
}
