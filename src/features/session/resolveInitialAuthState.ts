// Finds out at the start who uses the app, without keeping anybody waiting for long and without taking a slow answer
// for "nobody".
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { withStartupFallback } from '~/core/startupTiming';
import { lookUntilRead } from '~/core/storage/readAgain';
import type { AuthSession } from './authSession';
import type { LocalGuestSession } from './identityMarkers';

const SESSION_BUDGET_MS = 900;
/** The time limit for the whole decision. */
const GUEST_MARKER_CEILING_MS = 10_000;

export type Found = { session: AuthSession | null; guest: LocalGuestSession | null };
type InitialAuthResolution = {
  /** Nobody was found so far, so the app shows the first screen for now. */
  initial: Found | 'undetermined';
  /** The results of reads that were too slow. */
  late: Promise<Found> | null;
};

const PENDING = Symbol('pending');

/** Never rejects: a read that fails goes on until it doesn't, like one that is slow. */
export async function resolveInitialAuthState(reads: {
  getSession: () => Promise<AuthSession | null>;
  readLocalGuestSession: () => Promise<LocalGuestSession | null>;
  /** Answers without the network. */
  hasStoredSession: () => Promise<boolean>;
}): Promise<InitialAuthResolution> {
  const ceiling = Date.now() + GUEST_MARKER_CEILING_MS;
  const upToCeiling = <T, F>(read: Promise<T>, fallback: F) =>
    withStartupFallback(read, Math.max(0, ceiling - Date.now()), fallback);
  const session = untilRead(reads.getSession, 'stored session read failed');
  const guest = untilRead(reads.readLocalGuestSession, 'local guest read failed');

  let found = await withStartupFallback(session, SESSION_BUDGET_MS, PENDING);
  if (found === PENDING) {
    const hasStored = reads.hasStoredSession().catch(() => true);
    // Somebody may be signed in, so it is worth waiting for their session.
    if (await upToCeiling(hasStored, true)) {
      found = await upToCeiling(session, PENDING);
      if (found === PENDING) return { initial: 'undetermined', late: findEither(session, guest) };
    }
  }
  if (found !== PENDING && found !== null) return { initial: { session: found, guest: null }, late: null };

  const marker = await upToCeiling(guest, PENDING);
  if (marker === PENDING) return { initial: 'undetermined', late: findEither(session, guest) };
  const late = found === PENDING ? session.then((lateSession) => ({ session: lateSession, guest: null })) : null;
  return { initial: { session: null, guest: marker }, late };
}

async function findEither(session: Promise<AuthSession | null>, guest: Promise<LocalGuestSession | null>) {
  const found = await session;
  return { session: found, guest: found ? null : await guest };
}

function untilRead<T>(read: () => Promise<T>, message: string): Promise<T> {
  return read().catch((error) => {
    noteFailure(message, error);
    return new Promise((resolve) => lookUntilRead(read, resolve));
  });
}
