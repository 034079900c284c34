// People and their sessions. Other protocols ask `signedIn` who is calling.
import { randomBytes, randomUUID, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import { Refusal } from './routing.ts';
import type { Clock } from './world.ts';

export type PasswordHash = { salt: Buffer; hash: Buffer };
export type Account = {
  id: string;
  /** Anonymous accounts have none. */
  email: string | null;
  password: PasswordHash | null;
  confirmedAt: string | null;
  profile: Record<string, unknown>;
  createdAt: string;
};
/**
 * `expiresAt` is in seconds, not milliseconds. `spent` keeps the refresh tokens that were already
 * exchanged, which is how a second use is recognised.
 */
type Session = { account: Account; accessToken: string; refreshToken: string; expiresAt: number; spent: Set<string> };

const SESSION_SECONDS = 3600;
const derive = promisify<string, Buffer, number, Buffer>(scrypt);

export async function hashPassword(password: string): Promise<PasswordHash> {
  const salt = randomBytes(16);
  // The 32 bytes have to stay the same as in `isPassword`, because `timingSafeEqual` throws when
  // the lengths differ.
  return { salt, hash: await derive(password, salt, 32) };
}

export async function isPassword(password: string, stored: PasswordHash | null): Promise<boolean> {
  // Takes the same time for unknown people, so that nobody can find out who has an account.
  const { salt, hash } = stored ?? { salt: Buffer.alloc(16), hash: Buffer.alloc(32) };
  // The null check stands last, so the slow derivation runs for unknown people too.
  return timingSafeEqual(await derive(password, salt, 32), hash) && stored !== null;
}

export function newToken(): string {
  return randomBytes(32).toString('base64url');
}

export function createAccounts(clock: Clock) {
  const accounts = new Map<string, Account>();
  const sessions = new Set<Session>();

  // Rounds down to whole seconds, the unit in which the replies give the expiry.
  const seconds = () => Math.floor(clock.now() / 1000);
  const renew = () => ({ accessToken: newToken(), refreshToken: newToken(), expiresAt: seconds() + SESSION_SECONDS });

  return {
    /** Everybody, for a test to look at. */
    all: accounts,
    // The details come last and override the defaults. Without any, the account is anonymous,
    // having neither email nor password.
    create(details: Partial<Account>): Account {
      const account: Account = {
        id: randomUUID(),
        email: null,
        password: null,
        confirmedAt: null,
        profile: {},
        createdAt: new Date(clock.now()).toISOString(),
        ...details,
      };
      accounts.set(account.id, account);
      return account;
    },
    byEmail: (email: string) => [...accounts.values()].find((account) => account.email === email),

    startSession(account: Account) {
      const session: Session = { account, ...renew(), spent: new Set() };
      sessions.add(session);
      return tokenReply(session);
    },
    /** A refresh token works once. If it is used again, somebody has stolen it, and the whole session ends. */
    refresh(refreshToken: string) {
      // Say a session began with token A. The first use of A moves it to `spent` and hands out B.
      // If A comes again, it is found there, the session is deleted and the call ends in the 401
      // below, after which B is refused as well.
      for (const session of sessions) {
        if (session.refreshToken === refreshToken) {
          session.spent.add(refreshToken);
          // Replaces both tokens, so the old access token stops working at once, even if its hour
          // is not over.
          Object.assign(session, renew());
          return tokenReply(session);
        }
        if (session.spent.has(refreshToken)) sessions.delete(session);
      }
      throw new Refusal(401, 'refresh_token_invalid', 'Invalid refresh token');
    },
    /** The account whose valid access token the request bears. */
    signedIn(request: Request): Account {
      const token = request.headers.get('authorization')?.replace(/^Bearer /, '');
      // The second of expiry itself no longer counts: a session begun at second 1000 expires at
      // 4600 and is last valid at 4599. A request without the header has no token and matches no
      // session.
      const session = [...sessions].find((each) => each.accessToken === token && each.expiresAt > seconds());
      if (!session) throw new Refusal(401, 'unauthorized', 'Sign in again to continue');
      return session.account;
    },
    endSession(refreshToken: unknown) {
      // Only the current refresh token ends a session. A spent or unknown one changes nothing and
      // raises no error.
      for (const session of sessions) if (session.refreshToken === refreshToken) sessions.delete(session);
    },
    /** How many sessions ended. */
    endSessionsOf(account: Account): number {
      // Compares the objects themselves, so it needs the account that the session was started
      // with, not a copy.
      const theirs = [...sessions].filter((session) => session.account === account);
      for (const session of theirs) sessions.delete(session);
      return theirs.length;
    },
  };
}

/**
 * Called right after the tokens were made, so `expires_in` can be the full hour. An account counts
 * as anonymous when its email is null, and the `email` field is then left out.
 */
function tokenReply({ account, accessToken, refreshToken, expiresAt }: Session) {
  return {
    access_token: accessToken,
    refresh_token: refreshToken,
    token_type: 'bearer',
    expires_in: SESSION_SECONDS,
    expires_at: expiresAt,
    user: {
      id: account.id,
      aud: 'authenticated',
      role: 'authenticated',
      ...(account.email === null ? {} : { email: account.email }),
      email_confirmed_at: account.confirmedAt,
      created_at: account.createdAt,
      app_metadata: {
        provider: account.email === null ? 'anonymous' : 'email',
        is_anonymous: account.email === null,
      },
      user_metadata: account.profile,
    },
  };
}
