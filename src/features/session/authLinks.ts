// Links from the auth server's e-mails. Each contains a token that works once, so the link is kept in memory and used
// only when the person agrees on the screen that it opens.
import { createListeners } from '~/core/createListeners';
import type { ConfirmOptions } from '~/core/dialogs/confirmOptions';
import { isAccountUnknown, isAuthNetworkError, readFailure } from './authErrors';

export const APP_LINK_PREFIXES = ['koralune://'] as const;

/** "unusable": cut short, or made for another app. It only gets its page. */
export type AuthLinkKind = 'confirm' | 'verify' | 'reset' | 'unusable';
/** The information about the kept link that other code may see; its token stays in this file. */
export type HeldAuthLinkInfo = { kind: AuthLinkKind; receivedAt: number };

const AUTH_LINK = /^koralune:\/\/auth\/(confirm|verify|reset)\/?(?:\?[^#]*)?#(.*)$/i;
const TOKEN = /^[\w-]{16,512}$/;
const ANY_AUTH_LINK = /^koralune:\/\/auth\b/i;
/** The sign-in form, and the place to which the server's own pages lead back. */
const PLAIN_LINK = /^koralune:\/\/auth\/?(?:(?:sign-in|sign-up|callback)\/?)?$/i;
const WAY_BACK = /^koralune:\/\/auth\/callback\b/i;

type HeldAuthLink = HeldAuthLinkInfo & {
  token: string;
  failedTries: number;
  /** A try got no answer. */
  mayBeUsed: boolean;
};

let held: HeldAuthLink | null = null;
const listeners = createListeners<[kind: AuthLinkKind]>();

/** `null` for all other links. */
export function parseAuthDeepLink(url: string): { kind: AuthLinkKind; token: string } | null {
  const [, kind, fragment] = AUTH_LINK.exec(url.trim()) ?? [];
  const token = new URLSearchParams(fragment).get('t');
  return kind && token && TOKEN.test(token) ? { kind: kind.toLowerCase() as AuthLinkKind, token } : null;
}

/** Navigation never gets a link that may contain a token, not even a broken one. */
export function shouldLetNavigationHandleUrl(url: string): boolean {
  return !ANY_AUTH_LINK.test(url.trim()) || PLAIN_LINK.test(url.trim());
}

/**
 * Whoever taps a link from a mail hears what came of it, also when nothing can. One that works is never lost to such a one,
 * which any other app or page could open.
 */
export function holdIncomingAuthLink(url: string): void {
  const link = parseAuthDeepLink(url);
  if (link) holdAuthLink(link.kind, link.token);
  else if (!held && !shouldLetNavigationHandleUrl(url) && !WAY_BACK.test(url.trim())) holdAuthLink('unusable', '');
}

export function holdAuthLink(kind: AuthLinkKind, token: string, receivedAt = Date.now()): void {
  held = { kind, token, receivedAt, failedTries: 0, mayBeUsed: false };
  listeners.tell(kind);
}

export function onAuthLinkHeld(listener: (kind: AuthLinkKind) => void): () => void {
  return listeners.add(listener);
}

export function heldAuthLinkKind(): AuthLinkKind | null {
  return held?.kind ?? null;
}

export function heldAuthLinkInfo(): HeldAuthLinkInfo | null {
  return held && { kind: held.kind, receivedAt: held.receivedAt };
}

export function clearHeldAuthLink(): void {
  held = null;
}

export function screenForHeldLink(kind: AuthLinkKind): 'ResetPassword' | 'VerifyEmail' | 'UnusableLink' {
  if (kind === 'unusable') return 'UnusableLink';
  return kind === 'reset' ? 'ResetPassword' : 'VerifyEmail';
}

/** Whether the screen for the kept link opens now, later, or not (again). */
export function decideHeldLinkOpen(now: {
  link: HeldAuthLinkInfo | null;
  /** When the last link that opened a screen had arrived. */
  openedAt: number | null;
  isNavigationReady: boolean;
  currentRoute: string | undefined;
  isDecoyActive: boolean;
}): 'none' | 'wait' | 'open' {
  if (!now.link || now.link.receivedAt === now.openedAt) return 'none';
  return now.isNavigationReady && !now.isDecoyActive && now.currentRoute !== 'Calculator' ? 'open' : 'wait';
}

export type SpendOutcome<T> =
  | { status: 'no-link' | 'cancelled' | 'link-invalid' }
  /** The link's account is gone. */
  | { status: 'no-account' }
  /** The link no longer works, but an earlier try that got no answer may have used it. */
  | { status: 'maybe-done' }
  | { status: 'done'; value: T }
  | { status: 'failed'; error: unknown };

/** Asks the person, and passes the token to `use` only after a clear "yes". Any other answer drops the link. */
export async function spendHeldAuthLinkToken<T>(
  kind: AuthLinkKind,
  options: {
    confirm: ConfirmOptions;
    /** The id of the answer that means "yes". */
    confirmActionId: string;
    ask: (question: ConfirmOptions) => Promise<string>;
    use: (token: string) => Promise<T>;
    /** After `maxTries` such failures the link is dropped. */
    isTryFailure?: (error: unknown) => boolean;
    maxTries?: number;
  },
): Promise<SpendOutcome<T>> {
  const asked = held;
  if (asked?.kind !== kind) return { status: 'no-link' };
  if ((await options.ask(options.confirm)) !== options.confirmActionId) {
    drop(asked);
    return { status: 'cancelled' };
  }
  // Another link or a reset may have come while the question was open.
  const link = held;
  if (link?.kind !== kind) return { status: 'no-link' };
  try {
    const value = await options.use(link.token);
    drop(link);
    return { status: 'done', value };
  } catch (error) {
    if (isAuthNetworkError(error)) link.mayBeUsed = true;
    if (options.isTryFailure?.(error)) link.failedTries += 1;
    if (isAccountUnknown(error)) {
      drop(link);
      return { status: 'no-account' };
    }
    const isSpent = options.maxTries !== undefined && link.failedTries >= options.maxTries;
    if (!isSpent && readFailure(error).code !== 'token_invalid') return { status: 'failed', error };
    drop(link);
    return { status: link.mayBeUsed ? 'maybe-done' : 'link-invalid' };
  }
}

/** A newer link stays. */
function drop(link: HeldAuthLink): void {
  if (held === link) held = null;
}
