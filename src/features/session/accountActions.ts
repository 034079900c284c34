// Signing in, signing out and changing an account. Errors reach the screen unchanged, and nothing has changed then.
import type { ConfirmOptions } from '~/core/dialogs/confirmOptions';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { ACCOUNT_COPY } from '~/i18n/accountCopy';
import { chooseAccountCreationPath } from './accountFlows';
import { authClient, type Credentials, valueOrThrow } from './authClient';
import { shouldUseLocalGuestForAnonymousAuthError } from './authErrors';
import type { AuthSession } from './authSession';
import {
  confirmGuestStartOverRememberedAccount,
  decideGuestStartConfirmation,
  type GuestEntryOutcome,
} from './guestPrompts';
import type { IdentityKeeper } from './identityKeeper';
import { readIdentityMarks } from './identityMarkers';
import { identityFromSession } from './sessionChange';

export type SignUpResult = { session: AuthSession | null; requiresEmailConfirmation: boolean; checkEmail: boolean };
export type AccountActions = ReturnType<typeof createAccountActions>;

export type AccountActionsOptions = {
  ask: (question: ConfirmOptions) => Promise<string>;
  /** Tells the server of withdrawn consents while the session that gave them is still there. Never rejects. */
  sendWithdrawals: () => Promise<unknown>;
};

export function createAccountActions(keeper: IdentityKeeper, { ask, sendWithdrawals }: AccountActionsOptions) {
  /**
   * An agreement is valid until somebody is signed in, so that a start that needs two tries asks only once. It never covers
   * reports that were written after it.
   */
  let isGuestStartConfirmed = false;
  draftStorage.subscribe(({ type }) => {
    if (type === 'save') isGuestStartConfirmed = false;
  });

  async function enter(session: AuthSession) {
    try {
      await (isGuestStartConfirmed ? keeper.enter(session, async () => true) : keeper.enter(session));
      isGuestStartConfirmed = false;
    } catch (error) {
      // Signing in either works completely or not at all.
      await authClient.signOut();
      throw error;
    }
  }

  async function enterAsLocalGuest(): Promise<GuestEntryOutcome> {
    await keeper.enterAsLocalGuest();
    isGuestStartConfirmed = false;
    return 'local-guest';
  }

  async function mayStartWithoutAccount(): Promise<boolean> {
    const { session, isLocalGuest } = keeper.getState();
    if (isLocalGuest || isGuestStartConfirmed) return true;
    const isRemembered = (await readIdentityMarks()).named !== undefined;
    if (decideGuestStartConfirmation(identityFromSession(session), isRemembered) === 'proceed') return true;
    isGuestStartConfirmed = (await confirmGuestStartOverRememberedAccount(ask)) === 'remove-and-continue';
    if (isGuestStartConfirmed) await sendWithdrawals();
    return isGuestStartConfirmed;
  }

  /** With an anonymous account if the server creates one, otherwise only on this phone. */
  async function signInAnonymously(): Promise<GuestEntryOutcome> {
    if (!(await mayStartWithoutAccount())) return 'sign-in-instead';
    const { data, error } = await authClient.signInAnonymously();
    if (!error) {
      await enter(data.session);
      return 'owned-auth';
    }
    if (!shouldUseLocalGuestForAnonymousAuthError(error)) throw error;
    return enterAsLocalGuest();
  }

  return {
    hasWords: keeper.hasWords,
    signInAnonymously,
    /** The same for a guest who wants to send something. */
    connectWithoutAccount: signInAnonymously,

    async startLocalGuestOnly(): Promise<GuestEntryOutcome> {
      return (await mayStartWithoutAccount()) ? enterAsLocalGuest() : 'sign-in-instead';
    },

    async signInWithPassword(credentials: Credentials): Promise<void> {
      await sendWithdrawals();
      await enter(valueOrThrow(await authClient.signInWithPassword(credentials)).session);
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
      const profile = { ...(fullName && { full_name: fullName }), ...(phone && { phone }) };
      const data = Object.keys(profile).length > 0 ? profile : undefined;
      if (path === 'signup') await sendWithdrawals();
      const { session, checkEmail } = valueOrThrow(
        path === 'signup'
          ? await authClient.signUp({ email, password, data })
          : await authClient.upgradeGuest(email, password),
      );
      if (session) await enter(session);
      return { session, requiresEmailConfirmation: !session, checkEmail };
    },

    async sendPasswordReset(email: string): Promise<void> {
      valueOrThrow(await authClient.recoverPassword(email));
    },

    async changePassword(current: string, next: string): Promise<void> {
      await keeper.enter(valueOrThrow(await authClient.changePassword(current, next)).session);
    },

    async signOut(): Promise<void> {
      const { isLocalGuest } = keeper.getState();
      await keeper.leave(async () => isLocalGuest || valueOrThrow(await authClient.signOut()));
    },

    async signOutEverywhere(): Promise<void> {
      await keeper.leave(async () => valueOrThrow(await authClient.signOut({ scope: 'global' })));
    },
  };
}
