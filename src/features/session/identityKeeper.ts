// Who uses the app on this phone. Every change of person passes here, one after the other, and what the last person
// wrote is gone before the next one is let in.
import { type AppResetReason, registerAppResetHandler } from '../../core/appReset';
import { noteFailure } from '../../core/diagnostics/noteFailure';
import type { ConfirmOptions } from '../../core/dialogs/confirmOptions';
import { setAuthToken } from '../../core/server/request';
import { withStartupFallback } from '../../core/startupTiming';
import { createWriteQueue } from '../../core/storage/writeQueue';
import { AUTH_ERROR_COPY } from '../../i18n/accountCopy';
import { draftStorage } from '../drafts/draftStorage';
import { authClient, valueOrThrow } from './authClient';
import type { AuthSession } from './authSession';
import { clearLastPerson } from './clearLastPerson';
import { GUEST_REPORTS_LEFT_NOTICE, promptKeepGuestReports } from './guestPrompts';
import {
  clearLocalGuestSession,
  compareWithRememberedNamedIdentity,
  hasRememberedNamedIdentity,
  isClearPending,
  persistLocalGuestSession,
  readLocalGuestSession,
  rememberNamedIdentity,
  unmarkClearPending,
} from './identityMarkers';
import { type Found, resolveInitialAuthState } from './resolveInitialAuthState';
import {
  decideLocalGuestStartReset,
  identityFromSession,
  isNamed,
  planLateResolution,
  planSessionChange,
  type SessionIdentity,
} from './sessionChange';
import { readStoredSession } from './storedSession';

export type IdentityState = {
  session: AuthSession | null;
  isLocalGuest: boolean;
  /** The start could not find out in time who is here: nobody is shown for now, and nobody was signed out. */
  isAuthProvisional: boolean;
  isHydrated: boolean;
};

export type IdentityKeeperOptions = {
  ask: (question: ConfirmOptions) => Promise<string>;
  /** Empties what waits to be sent and the saved copies of cases; rejects when something stays. */
  resetOfflineData: () => Promise<void>;
  /** Gives what could not be removed. */
  deleteLocalReports: () => Promise<{ failures: string[] }>;
};

export type IdentityKeeper = ReturnType<typeof createIdentityKeeper>;

const REFRESH_PATIENCE_MS = 800;

/** A line that is slow counts as one that is down: who is here is known without it. */
async function readSession(): Promise<AuthSession | null> {
  const current = authClient.getSession().then(({ data }) => data.session);
  const session = await withStartupFallback(current, REFRESH_PATIENCE_MS, undefined);
  return session === undefined ? readStoredSession() : session;
}

export function createIdentityKeeper({ ask, resetOfflineData, deleteLocalReports }: IdentityKeeperOptions) {
  let state: IdentityState = { session: null, isLocalGuest: false, isAuthProvisional: false, isHydrated: false };
  const listeners = new Set<() => void>();
  const inTurn = createWriteQueue();

  function update(change: Partial<IdentityState>) {
    state = { ...state, ...change };
    for (const tell of [...listeners]) tell();
  }

  function show(session: AuthSession | null, isLocalGuest = false) {
    setAuthToken(session?.access_token ?? null);
    update({ session, isLocalGuest });
  }

  function whoIsHere(): SessionIdentity {
    return state.isLocalGuest ? { kind: 'local-guest' } : identityFromSession(state.session);
  }

  /** The last person's screens close first, so that none of them writes a report again. */
  async function clearTheWay(reason: AppResetReason) {
    show(null);
    try {
      await clearLastPerson(reason, resetOfflineData);
    } catch (error) {
      noteFailure('reports of the last person could not be removed', error);
      throw new Error(AUTH_ERROR_COPY.notCleared);
    }
  }

  const forgetLocalGuest = () =>
    clearLocalGuestSession().catch((error) => noteFailure('local guest marker could not be removed', error));

  async function letIn(session: AuthSession) {
    const next = identityFromSession(session);
    const [comparison, isPending] = await Promise.all([
      compareWithRememberedNamedIdentity(session.user.id),
      isClearPending(),
    ]);
    const { reset, promptKeepReports } = planSessionChange(whoIsHere(), next, comparison);
    if (reset || (isPending && comparison !== 'same')) await clearTheWay(reset ?? 'sign-out');
    // Whoever comes back to their own reports keeps what a failed removal has left.
    else if (isPending) await unmarkClearPending();

    if (isNamed(next) && comparison !== 'same') await rememberNamedIdentity(session.user.id);
    show(session);
    // The next start asks for a session first, so nobody has to wait for this.
    void inTurn(forgetLocalGuest);
    if (promptKeepReports) void askAboutGuestReports();
  }

  async function letLocalGuestIn() {
    const previous = whoIsHere();
    if (previous?.kind === 'local-guest') return;
    // Or the next start would bring the account back, to a guest's reports.
    if (isNamed(previous)) valueOrThrow(await authClient.signOut());
    const reset = decideLocalGuestStartReset(previous, await hasRememberedNamedIdentity());
    if (reset || (await isClearPending())) await clearTheWay(reset ?? 'sign-out');
    await persistLocalGuestSession().catch((error) => noteFailure('local guest marker could not be saved', error));
    show(null, true);
  }

  /** Leaving always succeeds; what could not be removed goes before anybody else is let in. */
  async function letOut() {
    if (!whoIsHere() && !(await isClearPending())) return;
    await clearTheWay('sign-out').catch(() => {});
  }

  /** Never rejects: without an answer everything stays. */
  async function askAboutGuestReports() {
    const countReports = async () => (await draftStorage.getAllDrafts()).length;
    const removeReports = async () => {
      const { failures } = await deleteLocalReports();
      if (failures.length > 0) await ask(GUEST_REPORTS_LEFT_NOTICE);
    };
    await promptKeepGuestReports({ countReports, ask, removeReports }).catch((error) =>
      noteFailure('guest reports could not be removed', error),
    );
  }

  async function findOut(isStopped: () => boolean) {
    const { initial, late } = await resolveInitialAuthState({
      getSession: readSession,
      hasStoredSession: authClient.hasStoredSession,
      readLocalGuestSession,
    });
    if (isStopped()) return;
    if (late) void followLate(late, isStopped);
    if (initial === 'undetermined') update({ isAuthProvisional: true });
    else if (initial.session) await letIn(initial.session);
    else if (initial.guest) show(null, true);
    else await letOut();
  }

  async function followLate(late: Promise<Found>, isStopped: () => boolean) {
    try {
      const { session, guest } = await late;
      if (!isStopped()) await inTurn(() => takeLate(session, guest !== null));
    } catch (error) {
      noteFailure('late start-up read could not be applied', error);
    }
    if (!isStopped()) update({ isAuthProvisional: false });
  }

  async function takeLate(session: AuthSession | null, hasGuest: boolean) {
    const plan = planLateResolution(whoIsHere(), { session, hasGuest });
    if (plan === 'adopt-guest') show(null, true);
    if (plan === 'apply-session' && session) await letIn(session);
    if (plan === 'discard-session' && session) await authClient.discardStoredSession(session.user.id);
  }

  return {
    getState: () => state,
    subscribe(listener: () => void) {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },

    /** Finds out who is here; gives the function that ends the keeper's work. */
    start() {
      let stopped = false;
      const isStopped = () => stopped;
      const stopResets = registerAppResetHandler(async (reason) => {
        if (reason !== 'privacy-delete') return;
        show(null);
        await clearLocalGuestSession();
      });
      void inTurn(() => findOut(isStopped))
        .catch((error) => noteFailure('auth hydration failed', error))
        .then(() => stopped || update({ isHydrated: true }));
      return () => {
        stopped = true;
        stopResets();
      };
    },

    /** Rejects when the last person's reports can't be removed: then nobody is let in. */
    enter: (session: AuthSession) => inTurn(() => letIn(session)),
    enterAsLocalGuest: () => inTurn(letLocalGuestIn),
    leave: () => inTurn(letOut),
  };
}
