// Signing in, signing out and changing an account. Errors reach the screen unchanged, and nothing has changed then.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import type { ConfirmOptions } from '~/core/dialogs/confirmOptions';
import { withStartupFallback } from '~/core/startupTiming';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { ACCOUNT_COPY } from '~/i18n/accountCopy';
import { chooseAccountCreationPath } from './accountFlows';
import { authClient, type Credentials, valueOrThrow } from './authClient';
import {
  isAccountUnknown,
  isAnonymousAccountRefused,
  readFailure,
  shouldUseLocalGuestForAnonymousAuthError,
} from './authErrors';
import type { AuthSession } from './authSession';
import {
  confirmGuestStartOverRememberedAccount,
  decideGuestStartConfirmation,
  type GuestEntryOutcome,
} from './guestPrompts';
import type { IdentityKeeper } from './identityKeeper';
import { isAccountOfGuest, readIdentityMarks } from './identityMarkers';
import { setLaterConnection } from './laterConnection';
import { beginOwnAct, type OwnAct, refuseOvertaken, sinceLastOwnAct } from './ownActs';
import { identityFromSession, isAnonymousAccountUser } from './sessionChange';
import { readStoredSession } from './storedSession';

/** A start without an account waits no longer for the phone than for the server. */
const KEYSTORE_PATIENCE_MS = 8000;

export type SignUpResult = { session: AuthSession | null; requiresEmailConfirmation: boolean; checkEmail: boolean };
export type AccountActions = ReturnType<typeof createAccountActions>;

export function createAccountActions(
  keeper: IdentityKeeper,
  ask: (question: ConfirmOptions) => Promise<string>,
  setConnecting: (isConnecting: boolean) => void = () => {},
) {
  /**
   * An agreement is valid until somebody is signed in, so that a start that needs two tries asks only once. It never covers
   * reports that were written after it.
   */
  let isGuestStartConfirmed = false;
  draftStorage.subscribe(({ type }) => {
    if (type === 'save') isGuestStartConfirmed = false;
  });

  async function enter(session: AuthSession, act: OwnAct) {
    try {
      await keeper.enter(session, act, {
        take: () => authClient.takeSession(session, act),
        mayRemove: isGuestStartConfirmed ? async () => true : undefined,
      });
      isGuestStartConfirmed = false;
    } catch (error) {
      // Signing in either works completely or not at all.
      await authClient.dropSession(session, keeper.getState().session?.user.id);
      throw error;
    }
  }

  async function enterAsLocalGuest(act: OwnAct): Promise<GuestEntryOutcome> {
    if (!(await keeper.enterAsLocalGuest(act, mayStartWithoutAccount))) return 'sign-in-instead';
    isGuestStartConfirmed = false;
    return 'local-guest';
  }

  async function mayStartWithoutAccount(): Promise<boolean> {
    const { session, isLocalGuest } = keeper.getState();
    if (isLocalGuest || isGuestStartConfirmed) return true;
    const isRemembered = (await readIdentityMarks()).named !== undefined;
    if (decideGuestStartConfirmation(identityFromSession(session), isRemembered) === 'proceed') return true;
    isGuestStartConfirmed = (await confirmGuestStartOverRememberedAccount(ask)) === 'remove-and-continue';
    return isGuestStartConfirmed;
  }

  /** A second tap joins the first. */
  let underWay: { act: OwnAct; outcome: Promise<GuestEntryOutcome> } | null = null;

  /** With an anonymous account if the server creates one, otherwise only on this phone. */
  async function signInAnonymously(begin = beginOwnAct, isAwaited = true): Promise<GuestEntryOutcome> {
    if (!(await mayStartWithoutAccount())) return 'sign-in-instead';
    if (underWay && !underWay.act.isOvertaken()) return underWay.outcome;
    const act = begin();
    const outcome = connect(act, isAwaited).finally(() => {
      if (underWay?.act !== act) return;
      underWay = null;
      setConnecting(false);
    });
    underWay = { act, outcome };
    setConnecting(true);
    return outcome;
  }

  /** A guest's own account, which the start may not have found yet. With another one they would lose their cases for good. */
  async function findOwnSession(): Promise<AuthSession | null | 'unreadable'> {
    const { session, isAuthProvisional } = keeper.getState();
    if (!session && !isAuthProvisional) return null;
    const marks = await readIdentityMarks();
    // What a deletion could not remove is nobody's any more.
    if (marks.leaving || !(session || marks.guest?.account)) return null;
    const unread = session ?? ('unreadable' as const);
    const reading = readStoredSession().catch(() => unread);
    const own = await withStartupFallback(reading, KEYSTORE_PATIENCE_MS, unread);
    if (own === null || own === 'unreadable') return own;
    return (session ? isAnonymousAccountUser(own.user) : isAccountOfGuest(marks, own.user.id)) ? own : null;
  }

  /** When last asked, the server said that it gives no account without a name. */
  let isRefused = false;

  async function connect(act: OwnAct, isAwaited: boolean): Promise<GuestEntryOutcome> {
    isRefused = false;
    const own = await findOwnSession();
    if (own === 'unreadable') return enterAsLocalGuest(act);
    if (own) {
      if (!keeper.getState().session) await keeper.enter(own, act);
      return 'owned-auth';
    }
    const { data, error } = await authClient.signInAnonymously(act, 'when-agreed', isAwaited);
    isRefused = error !== null && isAnonymousAccountRefused(error);
    if (!error) {
      await enter(data.session, act);
      return 'owned-auth';
    }
    refuseOvertaken(act);
    if (!shouldUseLocalGuestForAnonymousAuthError(error)) throw error;
    return enterAsLocalGuest(act);
  }

  setLaterConnection(async () => {
    // This runs without a tap, so it must not cut off somebody who is just signing in.
    const latest = sinceLastOwnAct();
    const act = { isOvertaken: () => latest.isOvertaken() || !keeper.getState().isLocalGuest };
    refuseOvertaken(act);
    const outcome = await signInAnonymously(() => act, false).catch((error) => {
      if (!isRefused) throw error;
    });
    if (outcome !== 'owned-auth' && !isRefused) throw new Error('There is no connection yet.');
    return outcome === 'owned-auth';
  });

  return {
    hasWords: keeper.hasWords,
    signInAnonymously,
    /** The same for a guest who wants to send something. */
    connectWithoutAccount: signInAnonymously,

    async startLocalGuestOnly(): Promise<GuestEntryOutcome> {
      return (await mayStartWithoutAccount()) ? enterAsLocalGuest(beginOwnAct()) : 'sign-in-instead';
    },

    async signInWithPassword(credentials: Credentials): Promise<void> {
      const act = beginOwnAct();
      await enter(valueOrThrow(await authClient.signInWithPassword(credentials, act, 'when-agreed')).session, act);
    },

    async signUpWithPassword({
      email,
      password,
      fullName,
      phone,
    }: Credentials & { fullName?: string; phone?: string }): Promise<SignUpResult> {
      const { session: current, isLocalGuest } = keeper.getState();
      const path = chooseAccountCreationPath({ isLocalGuest, user: current?.user ?? null });
      if (path === 'connect-then-upgrade' && (await signInAnonymously()) !== 'owned-auth') {
        throw new Error(ACCOUNT_COPY.upgradeNeedsConnection);
      }
      const act = beginOwnAct();
      const profile = { ...(fullName && { full_name: fullName }), ...(phone && { phone }) };
      const data = Object.keys(profile).length > 0 ? profile : undefined;
      const account = { email, password, data };
      const upgraded = path === 'signup' ? null : await authClient.upgradeGuest(account, act);
      // Nobody can sign in again to an account without a name: once its session has ended, a new one takes its place.
      const hasEnded = readFailure(upgraded?.error).status === 401 && !(await authClient.hasStoredSession());
      const created = upgraded && !hasEnded ? upgraded : await authClient.signUp(account, act, 'when-agreed');
      const { session, checkEmail } = valueOrThrow(created);
      if (session) await enter(session, act);
      return { session, requiresEmailConfirmation: !session, checkEmail };
    },

    /** Its answer never tells whether the address has an account. */
    async sendPasswordReset(email: string): Promise<void> {
      const { error } = await authClient.recoverPassword(email);
      if (error && !isAccountUnknown(error)) throw error;
    },

    async changePassword(current: string, next: string): Promise<void> {
      const act = sinceLastOwnAct();
      await keeper.enter(valueOrThrow(await authClient.changePassword(current, next)).session, act);
    },

    /** After a link from a mail has changed the account of whoever is in, such as given it a name. Never rejects. */
    async refreshAccount(): Promise<void> {
      const act = sinceLastOwnAct();
      try {
        const { session } = (await authClient.getSession()).data;
        const renewed = session && (await authClient.renewSession(session.access_token));
        if (renewed) await keeper.enter(renewed, act);
      } catch (error) {
        noteFailure('account could not be asked for again', error);
      }
    },

    async signOut(): Promise<void> {
      beginOwnAct();
      const { isLocalGuest } = keeper.getState();
      await keeper.leave(async () => {
        const { error } = await authClient.signOut();
        // A guest mostly has no session that could fail to end. They may have gone on without their account, though.
        const mayHaveAccount = async () => (await readIdentityMarks()).guest?.account !== undefined;
        if (error && (!isLocalGuest || (await authClient.hasStoredSession().catch(mayHaveAccount)))) throw error;
      });
    },

    async signOutEverywhere(): Promise<void> {
      beginOwnAct();
      await keeper.leave(async () => valueOrThrow(await authClient.signOut({ scope: 'global' })));
    },
  };
}
