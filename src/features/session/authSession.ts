// The session as the auth server describes it.
import { AuthRequestError } from './authErrors';

export type AuthUser = {
  id: string;
  app_metadata: Record<string, unknown>;
  user_metadata: Record<string, unknown>;
  aud: string;
  created_at: string;
  email?: string;
  role?: string;
  email_confirmed_at: string | null;
};

export type AuthSession = {
  access_token: string;
  refresh_token: string;
  /** Seconds. */
  expires_in: number;
  /** Seconds since 1970 by the phone's own clock, which may be hours off the server's. */
  expires_at: number;
  token_type: string;
  user: AuthUser;
};

export type AuthReply = Record<string, unknown>;

const SESSION_SECONDS = 3600;
const RENEWAL_MARGIN_SECONDS = 60;

/**
 * Throws for a reply that lacks a token. Nor does a session without its owner count: nobody could tell any more whose
 * reports are on the phone. `known` is the owner where the server only renews a session.
 */
export function toAuthSession(reply: AuthReply, known?: AuthUser, now = Date.now()): AuthSession {
  const { access_token, refresh_token, expires_in, expires_at, token_type } = reply;
  const user = toAuthUser(reply.user, now);
  if (known?.id === user.id) user.user_metadata = { full_name: known.user_metadata.full_name, ...user.user_metadata };
  const owner = user.id ? user : known;
  if (!isFilled(access_token) || !isFilled(refresh_token) || !owner) {
    throw new AuthRequestError('Auth response did not include a complete session');
  }
  const seconds = isNumber(expires_in) ? expires_in : SESSION_SECONDS;
  const end = isNumber(expires_at) && !isNumber(expires_in) ? expires_at : Math.floor(now / 1000) + seconds;
  return {
    access_token,
    refresh_token,
    expires_in: seconds,
    expires_at: end,
    token_type: toText(token_type, 'bearer'),
    user: owner,
  };
}

/** Also when the clock was put back since: then nobody knows how old the token is. */
export function isDue({ expires_at, expires_in }: AuthSession, now = Date.now()): boolean {
  const left = expires_at - Math.floor(now / 1000);
  return expires_at > 0 && (left <= RENEWAL_MARGIN_SECONDS || left > expires_in);
}

function toAuthUser(value: unknown, now: number): AuthUser {
  const user = toRecord(value);
  return {
    id: toText(user.id ?? user.sub, ''),
    app_metadata: toRecord(user.app_metadata),
    user_metadata: toRecord(user.user_metadata),
    aud: toText(user.aud, 'authenticated'),
    created_at: toText(user.created_at, new Date(now).toISOString()),
    ...(typeof user.email === 'string' && { email: user.email }),
    ...(typeof user.role === 'string' && { role: user.role }),
    email_confirmed_at: typeof user.email_confirmed_at === 'string' ? user.email_confirmed_at : null,
  };
}

export function toRecord(value: unknown): Record<string, unknown> {
  return typeof value === 'object' && value !== null ? { ...value } : {};
}

const isFilled = (value: unknown): value is string => typeof value === 'string' && value !== '';
const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);
const toText = (value: unknown, missing: string) => (value === undefined || value === null ? missing : String(value));
