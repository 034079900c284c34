// Decides what happens to the data on the phone when another person signs in. It only decides; `identityKeeper.ts`
// carries it out.
import type { AppResetReason } from '~/core/appReset';
import type { AuthSession, AuthUser } from './authSession';

export type SessionIdentity = { kind: 'account'; userId: string; anonymous: boolean } | { kind: 'local-guest' } | null;

/** Whether this is the last named account that was used on the phone. */
export type NamedIdentityComparison = 'none' | 'same' | 'different';

type IdentityReset = Exclude<AppResetReason, 'privacy-delete'> | null;
export type SessionChangePlan = {
  reset: IdentityReset;
  /** Ask whether reports that were written without an account are kept. */
  promptKeepReports: boolean;
};

export function isAnonymousAccountUser(user: AuthUser | null | undefined): boolean {
  return user?.app_metadata.is_anonymous === true;
}

export function identityFromSession(session: AuthSession | null): SessionIdentity {
  if (!session?.user.id) return null;
  return { kind: 'account', userId: session.user.id, anonymous: isAnonymousAccountUser(session.user) };
}

export function isNamed(identity: SessionIdentity): boolean {
  return identity?.kind === 'account' && !identity.anonymous;
}

export function planSessionChange(
  previous: SessionIdentity,
  next: SessionIdentity,
  comparison: NamedIdentityComparison = 'none',
): SessionChangePlan {
  const reset = decideSessionChangeReset(previous, next, comparison);
  const getsName = previous !== null && !isNamed(previous) && isNamed(next) && !isSameAccount(previous, next);
  return { reset, promptKeepReports: reset === null && getsName };
}

function decideSessionChangeReset(
  previous: SessionIdentity,
  next: SessionIdentity,
  comparison: NamedIdentityComparison,
): IdentityReset {
  if (next?.kind === 'account' && comparison === 'different') return 'user-switch';
  if (!previous) return null;
  if (!next) return 'sign-out';
  return isNamed(previous) && !isSameAccount(previous, next) ? 'user-switch' : null;
}

function isSameAccount(one: SessionIdentity, other: SessionIdentity): boolean {
  return one?.kind === 'account' && other?.kind === 'account' && one.userId === other.userId;
}

export function decideLocalGuestStartReset(
  previous: SessionIdentity,
  isNamedIdentityRemembered = false,
): IdentityReset {
  if (isNamed(previous)) return 'user-switch';
  return isNamedIdentityRemembered ? 'sign-out' : null;
}

/** A late answer from the start never overrides what the person did meanwhile. */
export function planLateResolution(
  current: SessionIdentity,
  late: { session: AuthSession | null; hasGuest: boolean; isOfGuest?: boolean },
): 'apply-session' | 'discard-session' | 'adopt-guest' | 'nothing' {
  if (!current) return late.session ? 'apply-session' : late.hasGuest ? 'adopt-guest' : 'nothing';
  // A guest has started anew before their own account was found: nothing else leads to its cases.
  if (current.kind === 'local-guest' && late.isOfGuest) return 'apply-session';
  // The read may have found the session that was signed in while it was running.
  const isAnother = late.session !== null && !isSameAccount(current, identityFromSession(late.session));
  return isAnother && !isNamed(current) ? 'discard-session' : 'nothing';
}
