// Errors between the app and the auth server, and their meaning. They are recognised by status, code and message.
import { isPhoneFull } from '~/core/storage/isPhoneFull';
import { AUTH_ERROR_COPY } from '~/i18n/accountCopy';

export const UNREADABLE_ANSWER = 'Authentication response could not be read';

export class AuthRequestError extends Error {
  override name = 'AuthRequestError';
  /** Absent when the server never answered. */
  readonly status?: number;
  readonly code?: string;

  constructor(message: string, { status, code }: { status?: number; code?: string } = {}) {
    super(message);
    this.status = status;
    this.code = code;
  }
}

type Failure = { status: number | undefined; code: string; message: string };

export function readFailure(value: unknown): Failure {
  if (typeof value !== 'object' || value === null)
    return { status: undefined, code: '', message: String(value).trim() };
  const { status, code, message } = value as Record<string, unknown>;
  return {
    status: typeof status === 'number' ? status : undefined,
    code: String(code ?? ''),
    message: String(message ?? value).trim(),
  };
}

const NETWORK_PHRASES = [
  'failed to fetch',
  'fetch failed',
  'network request failed',
  'networkerror',
  'load failed',
  'internet connection appears to be offline',
  'could not connect to the server',
  'connection timed out',
  'request timed out',
  'network connection was lost',
  'offline',
];

/** The server never answered. */
export function isAuthNetworkError(error: unknown): boolean {
  const { status, message } = readFailure(error);
  return status === undefined && containsAny(message, NETWORK_PHRASES);
}

/** A Wi-Fi that wants a login first sends its own page, which often says that all is well. */
export function isAnsweredByWifi(error: unknown): boolean {
  const { status, message } = readFailure(error);
  return status === 511 || (status === 200 && message === UNREADABLE_ANSWER);
}

/** The message that a person sees after a failed sign-in. */
export function getAuthErrorMessage(error: unknown): string {
  if (isAuthNetworkError(error)) return AUTH_ERROR_COPY.offline;
  if (isAnsweredByWifi(error)) return AUTH_ERROR_COPY.wifiFirst;
  if (isPhoneFull(error)) return AUTH_ERROR_COPY.phoneFull;
  const { status = 0, message } = readFailure(error);
  const known = AUTH_ERROR_COPY.byPhrase.find(({ phrase }) => containsAny(message, [phrase]));
  if (known) return known.text;
  return status >= 500 ? AUTH_ERROR_COPY.serviceDown : message || AUTH_ERROR_COPY.failed;
}

const REUSED_PHRASES = ['revoked', 'reused', 'token_reuse'];
const INVALID_PHRASES = [
  'invalid or expired token',
  'invalid refresh token',
  'invalid_grant',
  'invalid token',
  'token expired',
];

/** Only a clear answer of the server ends a session; other errors never sign anybody out. */
export function shouldDiscardSessionAfterRefreshError(error: unknown): boolean {
  const { status, code, message } = readFailure(error);
  const text = `${message} ${code}`;
  if (code === 'refresh_token_invalid' || containsAny(text, REUSED_PHRASES)) return true;
  return (status === 400 || status === 401) && containsAny(text, INVALID_PHRASES);
}

/** The server's address leads somewhere else. Trying again won't help, but the person can start without an account. */
export function isAuthServiceMisconfigured(error: unknown): boolean {
  return readFailure(error).status === 404;
}

const UNKNOWN_ACCOUNT = /\b(?:(?:user|account)[ _]not[ _]found|no[ _]such[ _](?:user|account))\b/i;

/** Only whoever has a link from a mail may hear of it: others could find out who has an account. */
export function isAccountUnknown(error: unknown): boolean {
  const { status = 0, code, message } = readFailure(error);
  return status >= 400 && status < 500 && UNKNOWN_ACCOUNT.test(`${code} ${message}`);
}

const ANONYMOUS_ACCOUNTS_OFF_PHRASES = ['anonymous sign-ins are disabled', 'remote account creation is disabled'];
const NO_ANONYMOUS_ACCOUNT_PHRASES = [
  ...ANONYMOUS_ACCOUNTS_OFF_PHRASES,
  'timed out',
  'timeout',
  'aborted',
  'response could not be read',
  'did not include a complete session',
  'did not return a session',
  'unexpected token',
];

/** Whether a person who wants no account continues on this phone only. */
export function shouldUseLocalGuestForAnonymousAuthError(error: unknown): boolean {
  const { status, message } = readFailure(error);
  if (containsAny(message, NO_ANONYMOUS_ACCOUNT_PHRASES)) return true;
  if (['AbortError', 'TimeoutError', 'SyntaxError'].includes((error as Error | undefined)?.name ?? '')) return true;
  if (status !== undefined) return status >= 500 || status === 408 || status === 429;
  return isAuthNetworkError(error);
}

/** The server gives no account without a name, and another try won't help. */
export function isAnonymousAccountRefused(error: unknown): boolean {
  const { status, message } = readFailure(error);
  if (containsAny(message, ANONYMOUS_ACCOUNTS_OFF_PHRASES)) return true;
  return status !== undefined && !shouldUseLocalGuestForAnonymousAuthError(error);
}

function containsAny(text: string, phrases: readonly string[]): boolean {
  const lower = text.toLowerCase();
  return phrases.some((phrase) => lower.includes(phrase));
}
