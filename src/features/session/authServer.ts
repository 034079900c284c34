// One request to the auth server, and its answer.
import { getRuntimeConfigSnapshot } from '~/core/config/runtimeConfig';
import { abortAfter } from '~/core/server/abortAfter';
import { plainFetch } from '~/core/server/plainFetch';
import { AuthRequestError, UNREADABLE_ANSWER } from './authErrors';
import { type AuthReply, toRecord } from './authSession';

/**
 * Holds for a call that passes no `timeoutMs` of its own.
 */
const REQUEST_TIMEOUT_MS = 15_000;

export async function post(
  path: string,
  body: object,
  { token, timeoutMs = REQUEST_TIMEOUT_MS }: { token?: string; timeoutMs?: number } = {},
): Promise<AuthReply> {
  const { authBaseUrl } = getRuntimeConfigSnapshot();
  const { signal, stop } = abortAfter(timeoutMs);
  try {
    // One trailing slash of the base goes, so a base ending in "/auth/" and the path "/token" give
    // "/auth/token".
    const response = await plainFetch(authBaseUrl.replace(/\/$/, '') + path, {
      method: 'POST',
      headers: {
        Accept: 'application/json',
        'Content-Type': 'application/json',
        ...(token && { Authorization: `Bearer ${token}` }),
      },
      body: JSON.stringify(body),
      signal,
    });
    // The body is awaited inside the `try`, so the time limit covers reading it too; `stop` runs
    // only afterwards.
    return readReply(response, await readText(response));
  } catch (error) {
    // An abort also makes `readText` fail with its network message, so the signal is asked first
    // and the caller hears of a timeout.
    if (signal.aborted) throw new AuthRequestError('Request timed out');
    throw error;
  } finally {
    stop();
  }
}

/** If the connection breaks during an answer, there is no answer. The libraries have many messages for this. */
async function readText(response: Response): Promise<string> {
  try {
    return await response.text();
  } catch {
    throw new AuthRequestError('Network request failed');
  }
}

function readReply({ ok, status, statusText }: Response, text: string): AuthReply {
  let reply: AuthReply = {};
  try {
    // An empty body, `null` and a bare number all end as an empty reply.
    reply = toRecord(JSON.parse(text || '{}'));
  } catch {
    // An unreadable body matters only for a success. A 502 with an HTML page goes on with the
    // empty reply and is reported by its status and `statusText`.
    if (ok) throw new AuthRequestError(UNREADABLE_ANSWER, { status });
  }
  if (ok) return reply;
  const { msg, message, error_description, error } = reply;
  // A `code` that is a number is passed over: `{ code: 422, error_code: 'x' }` gives 'x'.
  throw new AuthRequestError(String(msg ?? message ?? error_description ?? error ?? statusText), {
    status,
    code: [reply.code, reply.error_code, error].find((code) => typeof code === 'string'),
  });
}
