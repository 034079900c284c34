// All calls to the auth server. It stores the session on the phone and renews it when needed. It doesn't tell the
// screens: a session that the server has ended must not delete anybody's reports.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { withStartupFallback } from '~/core/startupTiming';
import { AuthRequestError, isAuthNetworkError, readFailure, shouldDiscardSessionAfterRefreshError } from './authErrors';
import { post } from './authServer';
import { type AuthReply, type AuthSession, type AuthUser, isDue, toAuthSession } from './authSession';
import { beginOwnAct, type OwnAct, refuseOvertaken, sinceLastOwnAct } from './ownActs';
import { describeStoredUser, readStoredSession, removeStoredSession, storeSession } from './storedSession';

/** Operations never reject: the screens decide what a failure means. */
export type AuthResult<Data, Failed = null> = { data: Data; error: null } | { data: Failed; error: Error };
export type Credentials = { email: string; password: string };
type SignedIn = { session: AuthSession; user: AuthUser };
/** "when-agreed": nobody has said yet that the last person may go. `takeSession` stores it then. */
type Storing = 'at-once' | 'when-agreed';

/** After this time whoever waits for it continues without an account, on this phone only. */
const GUEST_START_TIMEOUT_MS = 8000;
const LOCAL_SIGN_OUT_TIMEOUT_MS = 5000;
const SIGN_UP_REDIRECT = 'koralune://auth/callback';
const NOBODY = { session: null, user: null };

let mailLocale: 'en' | 'sw' = 'en';
/** Shared by all callers at the same time, because a refresh token works only once. */
let reading: Promise<AuthSession | null> | null = null;
/** The renewal under way: its answer holds the only token that still works. */
let renewal: Promise<AuthSession> | null = null;
/** Increases when the stored session becomes another one, or none. Renewals of earlier ones are then ignored. */
let changes = 0;
/** The session that was signed in last, until it ends. */
let entered: AuthSession | null = null;
/** The one before, which may still be renewing itself. */
let lastSession: Promise<AuthSession | null> | AuthSession | null = null;
/** Signing out everywhere was asked for, and no answer came. */
let mayBeOutEverywhere = false;

/** The language of the mails that the server sends. */
export function setAuthMailLocale(languageCode: string): void {
  mailLocale = languageCode === 'sw' ? 'sw' : 'en';
}

export function valueOrThrow<Data, Failed>(result: AuthResult<Data, Failed>): Data {
  if (result.error) throw result.error;
  return result.data;
}

export const authClient = {
  /** Rejects when the phone can't read the session, or can't remove one that the server ended. */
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

  /**
   * Takes back a sign-in that came to nothing: whoever is still here is signed in as before. A newer sign-in stays. Never rejects.
   */
  async dropSession(session: AuthSession, stillHereId?: string): Promise<void> {
    if (entered === session) {
      const last = await lastSession;
      await (last && last.user.id === stillHereId ? signInAgain(last) : forget()).catch(() => {});
    }
    await tellSignedOut(session);
  },

  /** From now on the phone belongs to this session. Rejects if somebody signed in or out since. */
  async takeSession(session: AuthSession, act: OwnAct): Promise<void> {
    if (entered === session) return;
    const stored = await readStoredSession().catch(() => null);
    if (act.isOvertaken()) void tellSignedOut(session);
    refuseOvertaken(act);
    lastSession = renewal?.catch(() => stored) ?? stored;
    await signInAgain(session);
  },

  signInAnonymously: (act = beginOwnAct(), storing?: Storing, isAwaited = true) =>
    attempt(async () => {
      const guest = { data: { provider: 'anonymous' } };
      const limit = isAwaited ? { timeoutMs: GUEST_START_TIMEOUT_MS } : {};
      return keep(await post('/signup', guest, limit), act, { storing });
    }, NOBODY),

  signInWithPassword: (credentials: Credentials, act = beginOwnAct(), storing?: Storing) =>
    attempt(async () => keep(await post('/token?grant_type=password', credentials), act, { storing }), NOBODY),

  signUp: (
    account: Credentials & { data?: Record<string, string> | undefined },
    act = beginOwnAct(),
    storing?: Storing,
  ) =>
    attempt(
      async () => {
        const reply = await post('/signup', { ...account, redirect_to: SIGN_UP_REDIRECT, locale: mailLocale });
        const session = reply.access_token ? (await keep(reply, act, { storing })).session : null;
        return { session, checkEmail: !session && typeof reply.message === 'string' };
      },
      { session: null, checkEmail: false },
    ),

  /** Gives the current anonymous account a name; its reports and cases stay with it. */
  upgradeGuest: (
    { email, password, data }: Credentials & { data?: Record<string, string> | undefined },
    act = beginOwnAct(),
  ) =>
    attempt(
      async () => {
        const reply = await postSignedIn('/upgrade', { email, password, locale: mailLocale }).catch(findGivenName);
        // The server isn't told the profile, so the session keeps it.
        if (data) await describeStoredUser(data);
        if (!reply.access_token && typeof reply.message === 'string') return { session: null, checkEmail: true };
        const { user } = await signedInSession();
        const named = { ...user, email, app_metadata: { ...user.app_metadata, is_anonymous: false } };
        return { session: (await keep(reply, act, { known: named })).session, checkEmail: false };
      },
      { session: null, checkEmail: false },
    ),

  recoverPassword: (email: string) => attemptPost('/recover', { email, locale: mailLocale }),

  /** Like `recoverPassword`, but the mailed link leads to the given address. */
  resetPasswordForEmail: (email: string, redirectTo: string) =>
    attempt(() => post('/recover', { email, redirect_to: redirectTo }), null),

  resetPassword: (token: string, password: string) => attemptPost('/reset', { token, password, locale: mailLocale }),

  verifyEmail: (token: string, password?: string) => attemptPost('/verify', { token, password: password || undefined }),

  resendVerification: (email: string) => attemptPost('/verify/resend', { email, locale: mailLocale }),

  /** Ends all other sessions of the account; this phone gets a new one. */
  changePassword: (current: string, next: string) =>
    attempt(async () => {
      const act = sinceLastOwnAct();
      const { user } = await signedInSession();
      return keep(await postSignedIn('/password', { current, new: next, locale: mailLocale }), act, { known: user });
    }, NOBODY),

  /** The address changes once the link that is sent to the new one was opened. */
  changeEmail: (password: string, newEmail: string) =>
    attempt(async () => {
      await postSignedIn('/email', { password, newEmail, locale: mailLocale });
      return null;
    }, null),

  /** Signing out on this phone works without the server. Signing out everywhere needs its confirmation. */
  signOut({ scope = 'local' }: { scope?: 'local' | 'global' } = {}) {
    beginOwnAct();
    return attempt(async () => {
      if (scope === 'global') await revokeEverywhere();
      // Only what is gone from this phone may end on the server: otherwise somebody seems to be signed in, and isn't.
      const { ended } = await endHere();
      if (scope === 'local') await withStartupFallback(tellSignedOut(ended), LOCAL_SIGN_OUT_TIMEOUT_MS, undefined);
      return null;
    }, null);
  },

  /**
   * For whoever can't wait for the server: the session has ended on this phone. What is returned gives its token to what still has
   * to be said in its name, and then ends it on the server too. That never rejects.
   */
  async signOutHere(): Promise<(sayLast: (token: string) => Promise<void>) => Promise<void>> {
    beginOwnAct();
    const { ended } = await endHere();
    return async (sayLast) => {
      const session = await ended;
      if (!session) return;
      const current = isDue(session) ? await refresh(session).catch(() => session) : session;
      await sayLast(current.access_token).catch((error) => noteFailure('the last words of a session failed', error));
      await tellSignedOut(current);
    };
  },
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

async function keep(
  reply: AuthReply,
  act: OwnAct,
  { known, storing = 'at-once' }: { known?: AuthUser; storing?: Storing | undefined } = {},
): Promise<SignedIn> {
  const session = toAuthSession(reply, known);
  if (storing === 'at-once') await authClient.takeSession(session, act);
  return { session, user: session.user };
}

async function signInAgain(session: AuthSession): Promise<void> {
  startOver(session);
  await storeSession(session);
}

/** The session may still be renewing itself, which nobody has to wait for. */
async function endHere(): Promise<{ ended: Promise<AuthSession | null> | AuthSession | null }> {
  const stored = await readStoredSession().catch(() => null);
  const ended = renewal?.catch(() => stored) ?? stored;
  await forget();
  return { ended };
}

async function forget(): Promise<void> {
  const running = renewal;
  startOver(null);
  try {
    await removeStoredSession();
  } catch (error) {
    // Somebody is still signed in, and the answer under way holds the only token that works for them.
    const renewed = await running?.catch(() => null);
    if (renewed) await storeSession(renewed);
    throw error;
  }
}

function startOver(session: AuthSession | null) {
  changes += 1;
  reading = null;
  renewal = null;
  entered = session;
  mayBeOutEverywhere = false;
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

  const running = refresh(stored);
  renewal = running;
  const [refreshed] = await Promise.allSettled([running]);
  if (changes !== before) return currentSession();
  renewal = null;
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

async function signedInSession(): Promise<AuthSession> {
  const session = await currentSession();
  if (!session) throw new AuthRequestError('Sign in again to continue', { status: 401, code: 'unauthorized' });
  return session;
}

async function postSignedIn(path: string, body: object | ((session: AuthSession) => object)): Promise<AuthReply> {
  const send = (session: AuthSession) =>
    post(path, typeof body === 'function' ? body(session) : body, { token: session.access_token });
  const session = await signedInSession();
  try {
    return await send(session);
  } catch (error) {
    const { status, code } = readFailure(error);
    if (status !== 401 || code === 'password_incorrect') throw error;
    // The server may have ended the token before its time.
    const renewed = await authClient.renewSession(session.access_token);
    const isSamePerson = renewed?.user.id === session.user.id;
    if (!renewed || !isSamePerson || renewed.access_token === session.access_token) throw error;
    return send(renewed);
  }
}

/** The answer to an earlier try may have got lost: then the account has its name, and a new token tells it. */
async function findGivenName(error: unknown): Promise<AuthReply> {
  if (readFailure(error).status !== 409) throw error;
  const { access_token } = await signedInSession();
  const session = await authClient.renewSession(access_token);
  if (!session?.user.email) throw error;
  return session;
}

/** Never rejects. The phone waits only a moment, but the request may still reach the server later. */
async function tellSignedOut(ended: AuthSession | null | Promise<AuthSession | null>): Promise<void> {
  try {
    const session = await ended;
    if (session) await post('/logout', { refresh_token: session.refresh_token }, { token: session.access_token });
  } catch (error) {
    noteFailure('local auth logout request failed', error);
  }
}

async function revokeEverywhere(): Promise<void> {
  try {
    if (!(await currentSession())) throw notConfirmed();
    const reply = await postSignedIn('/logout?scope=global', ({ refresh_token }) => ({
      refresh_token,
      scope: 'global',
    }));
    if (isGlobalLogoutConfirmed(reply)) return;
  } catch (error) {
    if (isAuthNetworkError(error)) mayBeOutEverywhere = true;
    if (!mayBeOutEverywhere || (await isStillSignedIn())) throw error;
    return;
  }
  throw notConfirmed();
}

function isGlobalLogoutConfirmed({ revoked }: AuthReply): boolean {
  return typeof revoked === 'number' && revoked >= 1 && Number.isFinite(revoked);
}

const notConfirmed = () =>
  new AuthRequestError('Sign-out of other devices was not confirmed', { code: 'logout_not_confirmed' });

/** If the server refuses a new token, the session has ended. */
async function isStillSignedIn(): Promise<boolean> {
  const session = await currentSession();
  return session !== null && (await authClient.renewSession(session.access_token)) !== null;
}
