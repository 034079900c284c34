// All calls to the auth server. It stores the session on the phone and renews it when needed. It doesn't tell the
// screens: a session that the server has ended must not delete anybody's reports.
import { getRuntimeConfigSnapshot } from '~/core/config/runtimeConfig';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { abortAfter } from '~/core/server/abortAfter';
import { withStartupFallback } from '~/core/startupTiming';
import { AuthRequestError, shouldDiscardSessionAfterRefreshError } from './authErrors';
import { type AuthReply, type AuthSession, type AuthUser, toAuthSession, toRecord } from './authSession';
import { readStoredSession, removeStoredSession, storeSession } from './storedSession';

/** Operations never reject: the screens decide what a failure means. */
export type AuthResult<Data, Failed = null> = { data: Data; error: null } | { data: Failed; error: Error };
export type Credentials = { email: string; password: string };
type SignedIn = { session: AuthSession; user: AuthUser };

const REQUEST_TIMEOUT_MS = 15_000;
/** After this time the person continues without an account, on this phone only. */
const GUEST_START_TIMEOUT_MS = 8000;
const LOCAL_SIGN_OUT_TIMEOUT_MS = 5000;
const REFRESH_MARGIN_SECONDS = 60;
const SIGN_UP_REDIRECT = 'koralune://auth/callback';
const NOBODY = { session: null, user: null };

let mailLocale: 'en' | 'sw' = 'en';
/** Shared by all callers at the same time, because a refresh token works only once. */
let reading: Promise<AuthSession | null> | null = null;
/** Increases when somebody signs in or out. Answers to earlier requests are then ignored. */
let changes = 0;

/** The language of the mails that the server sends. */
export function setAuthMailLocale(languageCode: string): void {
  mailLocale = languageCode === 'sw' ? 'sw' : 'en';
}

export function valueOrThrow<Data, Failed>(result: AuthResult<Data, Failed>): Data {
  if (result.error) throw result.error;
  return result.data;
}

export const authClient = {
  /** Rejects only when a session that the server ended can't be removed. */
  async getSession(): Promise<{ data: { session: AuthSession | null }; error: null }> {
    return { data: { session: await currentSession() }, error: null };
  },

  /**
   * For a token that the server has refused. Returns the session with a new token, with the same one if the result is
   * unknown, or `null` if the session has really ended.
   */
  async renewSession(refusedToken: string): Promise<AuthSession | null> {
    const session = await currentSession();
    return session?.access_token === refusedToken ? currentSession(refusedToken) : session;
  },

  /** Asks only the phone, not the server. */
  async hasStoredSession(): Promise<boolean> {
    return (await readStoredSession()) !== null;
  },

  /** Returns true if the stored session belonged to that user and is now deleted. */
  async discardStoredSession(userId: string): Promise<boolean> {
    if ((await readStoredSession())?.user.id !== userId) return false;
    await forget();
    return true;
  },

  signInAnonymously: () =>
    attempt(
      async () =>
        keep(await post('/signup', { data: { provider: 'anonymous' } }, { timeoutMs: GUEST_START_TIMEOUT_MS })),
      NOBODY,
    ),

  signInWithPassword: (credentials: Credentials) =>
    attempt(async () => keep(await post('/token?grant_type=password', credentials)), NOBODY),

  signUp: (account: Credentials & { data?: Record<string, string> | undefined }) =>
    attempt(
      async () => {
        const reply = await post('/signup', { ...account, redirect_to: SIGN_UP_REDIRECT, locale: mailLocale });
        const session = reply.access_token ? (await keep(reply)).session : null;
        return { session, checkEmail: !session && typeof reply.message === 'string' };
      },
      { session: null, checkEmail: false },
    ),

  /** Gives the current anonymous account a name; its reports and cases stay with it. */
  upgradeGuest: (email: string, password: string) =>
    attempt(
      async () => {
        const reply = await postSignedIn('/upgrade', { email, password, locale: mailLocale });
        if (!reply.access_token && typeof reply.message === 'string') return { session: null, checkEmail: true };
        return { session: (await keep(reply)).session, checkEmail: false };
      },
      { session: null, checkEmail: false },
    ),

  recoverPassword: (email: string) => attemptPost('/recover', { email, locale: mailLocale }),

  resetPassword: (token: string, password: string) => attemptPost('/reset', { token, password, locale: mailLocale }),

  verifyEmail: (token: string, password?: string) => attemptPost('/verify', { token, password: password || undefined }),

  resendVerification: (email: string) => attemptPost('/verify/resend', { email, locale: mailLocale }),

  /** Ends all other sessions of the account; this phone gets a new one. */
  changePassword: (current: string, next: string) =>
    attempt(async () => {
      const { user } = await signedInSession();
      return keep(await postSignedIn('/password', { current, new: next, locale: mailLocale }), user);
    }, NOBODY),

  /** The address changes once the link that is sent to the new one was opened. */
  changeEmail: (password: string, newEmail: string) =>
    attempt(async () => {
      await postSignedIn('/email', { password, newEmail, locale: mailLocale });
      return null;
    }, null),

  /** Signing out on this phone works without the server. Signing out everywhere needs its confirmation. */
  signOut: ({ scope = 'local' }: { scope?: 'local' | 'global' } = {}) =>
    attempt(async () => {
      if (scope === 'global') await revokeEverywhere();
      else await withStartupFallback(revokeHere(), LOCAL_SIGN_OUT_TIMEOUT_MS, undefined);
      await forget();
      return null;
    }, null),
};

async function attempt<Data, Failed>(work: () => Promise<Data>, failed: Failed): Promise<AuthResult<Data, Failed>> {
  try {
    return { data: await work(), error: null };
  } catch (error) {
    return { data: failed, error: error as Error };
  }
}

const attemptPost = (path: string, body: object) =>
  attempt(async () => {
    await post(path, body);
    return null;
  }, null);

async function keep(reply: AuthReply, known?: AuthUser): Promise<SignedIn> {
  const session = toAuthSession(reply, known);
  startOver();
  await storeSession(session);
  return { session, user: session.user };
}

function forget(): Promise<void> {
  startOver();
  return removeStoredSession();
}

function startOver() {
  changes += 1;
  reading = null;
}

function currentSession(refusedToken?: string): Promise<AuthSession | null> {
  if (reading) return reading;
  const run = readOrRefresh(refusedToken).finally(() => {
    if (reading === run) reading = null;
  });
  reading = run;
  return run;
}

async function readOrRefresh(refusedToken?: string): Promise<AuthSession | null> {
  const before = changes;
  const stored = await readStoredSession();
  if (!stored || (!isDue(stored) && stored.access_token !== refusedToken)) return stored;

  const [refreshed] = await Promise.allSettled([refresh(stored)]);
  if (changes !== before) return currentSession();
  if (refreshed.status === 'fulfilled') {
    await storeSession(refreshed.value);
    return refreshed.value;
  }
  if (!shouldDiscardSessionAfterRefreshError(refreshed.reason)) {
    noteFailure('local auth session refresh failed; keeping the session to retry later', refreshed.reason);
    return stored;
  }
  noteFailure('local auth session refresh rejected; removing the saved session', refreshed.reason);
  await removeStoredSession();
  return null;
}

async function refresh({ refresh_token, user }: AuthSession): Promise<AuthSession> {
  return toAuthSession(await post('/token?grant_type=refresh_token', { refresh_token }), user);
}

function isDue({ expires_at }: AuthSession): boolean {
  return expires_at > 0 && expires_at - REFRESH_MARGIN_SECONDS <= Math.floor(Date.now() / 1000);
}

async function signedInSession(): Promise<AuthSession> {
  const session = await currentSession();
  if (!session) throw new AuthRequestError('Sign in again to continue', { status: 401, code: 'unauthorized' });
  return session;
}

async function postSignedIn(path: string, body: object): Promise<AuthReply> {
  return post(path, body, { token: (await signedInSession()).access_token });
}

/** The phone waits only a moment, but the request may still reach the server later. */
async function revokeHere(): Promise<void> {
  const before = changes;
  try {
    // A running refresh replaces the token that the server has to invalidate.
    await reading;
    const session = changes === before ? await readStoredSession() : null;
    if (session) await post('/logout', { refresh_token: session.refresh_token }, { token: session.access_token });
  } catch (error) {
    noteFailure('local auth logout request failed', error);
  }
}

async function revokeEverywhere(): Promise<void> {
  const session = await currentSession().catch(() => null);
  const reply =
    session &&
    (await post(
      '/logout?scope=global',
      { refresh_token: session.refresh_token, scope: 'global' },
      { token: session.access_token },
    ));
  if (!reply || !isGlobalLogoutConfirmed(reply)) {
    throw new AuthRequestError('Sign-out of other devices was not confirmed', { code: 'logout_not_confirmed' });
  }
}

function isGlobalLogoutConfirmed({ revoked }: AuthReply): boolean {
  return typeof revoked === 'number' && revoked >= 1 && Number.isFinite(revoked);
}

async function post(
  path: string,
  body: object,
  { token, timeoutMs = REQUEST_TIMEOUT_MS }: { token?: string; timeoutMs?: number } = {},
): Promise<AuthReply> {
  const { authBaseUrl } = getRuntimeConfigSnapshot();
  const { signal, stop } = abortAfter(timeoutMs);
  try {
    const response = await fetch(authBaseUrl.replace(/\/$/, '') + path, {
      method: 'POST',
      headers: {
        Accept: 'application/json',
        'Content-Type': 'application/json',
        ...(token && { Authorization: `Bearer ${token}` }),
      },
      body: JSON.stringify(body),
      signal,
    });
    return readReply(response, await readText(response));
  } catch (error) {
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
    reply = toRecord(JSON.parse(text || '{}'));
  } catch {
    if (ok) throw new AuthRequestError('Authentication response could not be read', { status });
  }
  if (ok) return reply;
  const { msg, message, error_description, error } = reply;
  throw new AuthRequestError(String(msg ?? message ?? error_description ?? error ?? statusText), {
    status,
    code: [reply.code, reply.error_code, error].find((code) => typeof code === 'string'),
  });
}
