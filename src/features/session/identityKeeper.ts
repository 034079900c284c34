// Knows who uses the app on this phone. Changes of person run here one after the other, and the last person's data is
// deleted before the next one gets in.

import { type AppResetReason, registerAppResetHandler } from '~/core/appReset';
import { createListeners } from '~/core/createListeners';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import type { ConfirmOptions } from '~/core/dialogs/confirmOptions';
import { runNextPrivacyTask } from '~/core/privacyTask';
import { withStartupFallback } from '~/core/startupTiming';
import { lookUntilRead } from '~/core/storage/readAgain';
import { CASE_NOTES_KEY_PREFIX } from '~/core/storage/storageKeys';
import { createWriteQueue } from '~/core/storage/writeQueue';
import { listCaptures } from '~/features/drafts/files/captureNames';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { AUTH_ERROR_COPY } from '~/i18n/accountCopy';
import { cookies } from '~/phone/cookies';
import { keyValueStore } from '~/phone/keyValueStore';
import { authClient, valueOrThrow } from './authClient';
import type { AuthSession } from './authSession';
import { clearLastPerson } from './clearLastPerson';
import {
  confirmLeavingCases,
  confirmReportRemoval,
  confirmUnheardWithdrawal,
  GUEST_REPORTS_LEFT_NOTICE,
  promptKeepGuestReports,
} from './guestPrompts';
import {
  changeIdentityMarks,
  compareWithNamedIdentity,
  type IdentityMarks,
  isAccountOfGuest,
  markGuest,
  markLeaving,
  markNamedIdentity,
  noRoomError,
  persistLocalGuestSession,
  readIdentityMarks,
  readLocalGuestSession,
} from './identityMarkers';
import { leaveUnfinishedCases } from './leaveUnfinishedCases';
import { beginOwnAct, type OwnAct, refuseOvertaken } from './ownActs';
import { speakFor } from './ownedApiToken';
import { type Found, resolveInitialAuthState } from './resolveInitialAuthState';
import {
  decideLocalGuestStartReset,
  identityFromSession,
  isAnonymousAccountUser,
  isNamed,
  planLateResolution,
  planSessionChange,
  type SessionIdentity,
} from './sessionChange';
import { readStoredSession } from './storedSession';

export type IdentityState = {
  session: AuthSession | null;
  isLocalGuest: boolean;
  /** Increases when a person's things are cleared away for the next one, who must not see what they had open. */
  person: number;
  /** The start could not find out in time who uses the app. Nobody is shown for now, and nobody was signed out. */
  isAuthProvisional: boolean;
  isHydrated: boolean;
};

export type IdentityKeeperOptions = {
  ask: (question: ConfirmOptions) => Promise<string>;
  /** Empties the sending queue and the saved copies of cases; rejects if something remains. */
  resetOfflineData: () => Promise<void>;
  /** Whether there are chats that `resetOfflineData` would remove. */
  hasChatWords: () => Promise<boolean>;
  /** Of the reports on this phone; rejects while they can't be read. */
  countSentCases: () => Promise<number>;
  /** Tells the server of withdrawn consents. Returns how many it still has to hear of, and never rejects. */
  sendWithdrawals: () => Promise<number>;
  /** Returns what could not be deleted. */
  deleteLocalReports: () => Promise<{ failures: string[] }>;
  /** No report is sent until the function that it returns is called. */
  holdSending: () => () => void;
};

export type IdentityKeeper = ReturnType<typeof createIdentityKeeper>;

type Entry = {
  /** Asked before reports or chats are deleted that nobody has agreed to lose. */
  mayRemove?: (() => Promise<boolean>) | undefined;
  /** Stores the session, once nothing is left to ask: whoever closes the app before is still who they were. */
  take?: () => Promise<void>;
};

const REFRESH_PATIENCE_MS = 800;

const noteUnfinished = (error: unknown) => noteFailure('files on their way could not change their case', error);

/** A slow connection counts as none, because the phone knows who is signed in. */
async function readSession(): Promise<AuthSession | null> {
  const current = authClient.getSession().then(({ data }) => data.session);
  const session = await withStartupFallback(current, REFRESH_PATIENCE_MS, undefined);
  return session === undefined ? readStoredSession() : session;
}

export function createIdentityKeeper({
  ask,
  resetOfflineData,
  hasChatWords,
  countSentCases,
  sendWithdrawals,
  deleteLocalReports,
  holdSending,
}: IdentityKeeperOptions) {
  let state: IdentityState = {
    session: null,
    isLocalGuest: false,
    person: 0,
    isAuthProvisional: false,
    isHydrated: false,
  };
  const listeners = createListeners();
  const inTurn = createWriteQueue();
  /** How often everything was deleted. That doesn't wait until somebody has been let in. */
  let deletions = 0;

  function update(change: Partial<IdentityState>) {
    state = { ...state, ...change };
    listeners.tell();
  }

  function show(session: AuthSession | null, isLocalGuest = false) {
    speakFor(session);
    update({ session, isLocalGuest });
  }

  function showNobody() {
    speakFor(null);
    update({ session: null, isLocalGuest: false, person: state.person + 1 });
  }

  function whoIsHere(): SessionIdentity {
    return state.isLocalGuest ? { kind: 'local-guest' } : identityFromSession(state.session);
  }

  /** The last person's screens are closed first, so that none of them saves a report again. */
  async function clearTheWay(reason: AppResetReason) {
    showNobody();
    try {
      // A backup or restore under way would read, or write, what is on its way out.
      await runNextPrivacyTask('leave', () => clearLastPerson(reason, resetOfflineData));
    } catch (error) {
      noteFailure('reports of the last person could not be removed', error);
      throw noRoomError(error);
    }
  }

  async function letIn(session: AuthSession, { mayRemove = askToRemove, take }: Entry, act?: OwnAct) {
    if (act) refuseOvertaken(act);
    const deletionsBefore = deletions;
    const refuseDeleted = () => {
      if (deletions !== deletionsBefore) throw new Error(AUTH_ERROR_COPY.overtaken);
    };
    const next = identityFromSession(session);
    const marks = await readIdentityMarks();
    const comparison = compareWithNamedIdentity(marks, session.user.id);
    // If the guest's mark could not be read at the start, the guest is still here.
    const previous = whoIsHere() ?? (marks.guest && comparison !== 'same' ? { kind: 'local-guest' } : null);
    const { reset, promptKeepReports } = planSessionChange(previous, next, comparison);
    if (reset && !marks.leaving && (await hasWords()) && !(await mayRemove())) {
      throw new Error(AUTH_ERROR_COPY.reportsKept);
    }
    if (
      isNamed(next) &&
      comparison !== 'same' &&
      (await hasCasesOfItsOwn(marks)) &&
      !(await confirmLeavingCases(ask))
    ) {
      throw new Error(AUTH_ERROR_COPY.casesKept);
    }
    if (comparison !== 'same') await sayLast();
    if (act) refuseOvertaken(act);
    await take?.();
    // If the same person returns, they keep what a failed deletion has left.
    if (reset || (marks.leaving && comparison !== 'same')) await clearTheWay(reset ?? 'sign-out');
    else if (comparison !== 'same') await leaveUnfinishedCases().catch(noteUnfinished);

    refuseDeleted();
    const marking = markOwner(session.user.id, isNamed(next));
    // Signing in again ends an earlier leave: with its mark still there, the next start could take what they write now.
    const mustBeMarked = comparison !== 'same' || (marks.leaving && take);
    // Otherwise errors are ignored, because the stored session leads to the same result.
    await (isNamed(next) && mustBeMarked ? marking : marking.catch(() => undefined));
    refuseDeleted();
    show(session);
    if (promptKeepReports) void askAboutGuestReports();
  }

  const askToRemove = async () => (await confirmReportRemoval(ask)) === 'remove-and-continue';

  /** An account without a name takes its cases along for good: nobody can sign in to it again. */
  async function hasCasesOfItsOwn({ guest }: IdentityMarks): Promise<boolean> {
    // The start may not have found it yet. While it can't be read, the guest's mark tells of it.
    const isNameless = await readStoredSession().then(
      (stored) => isAnonymousAccountUser(stored?.user),
      () => guest?.account !== undefined,
    );
    if (!isNameless) return false;
    return countSentCases().then(
      (count) => count > 0,
      () => true,
    );
  }

  /** Only the session that gave a consent can withdraw it: whoever goes without that leaves an organisation its access. */
  async function sayLast() {
    if (!state.session || (await sendWithdrawals()) === 0 || (await confirmUnheardWithdrawal(ask))) return;
    throw new Error(AUTH_ERROR_COPY.withdrawalUnheard);
  }

  async function markOwner(userId: string, hasName: boolean) {
    const marks = await readIdentityMarks();
    const isMarked = compareWithNamedIdentity(marks, userId) === 'same' && !marks.leaving;
    if (isMarked && hasName === !marks.guest) return;
    await changeIdentityMarks(() => (hasName ? markNamedIdentity(userId) : markGuest(userId)));
  }

  /** Returns whether the guest is in. */
  async function letLocalGuestIn(act: OwnAct, mayReplace: () => Promise<boolean>): Promise<boolean> {
    refuseOvertaken(act);
    const previous = whoIsHere();
    if (previous?.kind === 'local-guest') return true;
    // They may have signed in since the last question.
    if (isNamed(previous) && !(await mayReplace())) return false;
    // Otherwise the next start would sign the account in again and show it a guest's reports.
    if (isNamed(previous)) {
      await sayLast();
      valueOrThrow(await authClient.signOut());
    }
    const { named, leaving } = await readIdentityMarks();
    // A deletion may have had to leave the last person's session: the next start would bring them back.
    if (leaving && (await authClient.signOut()).error) lookUntilRead(discardLeftSession, () => {});
    const reset = decideLocalGuestStartReset(previous, named !== undefined);
    if (reset || leaving) await clearTheWay(reset ?? 'sign-out');
    await persistLocalGuestSession();
    show(null, true);
    return true;
  }

  /** Rejects while the phone can't remove it. */
  const discardLeftSession = () =>
    inTurn(async () => {
      if (state.isLocalGuest) await takeLate(await readStoredSession(), false);
    });

  /**
   * Signing out succeeds once the session has ended. Data that could not be deleted is deleted before anybody else gets
   * in.
   */
  async function letOut(endSession?: () => Promise<unknown>) {
    const person = whoIsHere();
    if (!person && !(await readIdentityMarks()).leaving) return;
    if (endSession) {
      const marking = changeIdentityMarks((marks) => ({ ...marks, leaving: marks.leaving ?? [] }));
      const isMarked = await marking.then(
        () => true,
        () => false,
      );
      if (!isMarked && !isNamed(person)) return letOutUnmarked(endSession);
      try {
        await endSession();
      } catch (error) {
        const isHereAgain = await changeIdentityMarks(({ leaving: _, ...marks }) => marks).then(
          () => true,
          () => false,
        );
        // With the mark still there, the next start would take what somebody without a name writes now.
        if (isHereAgain || isNamed(person)) throw error;
      }
    }
    // Without the mark, no later start would remove what is left. Once something is gone, a full phone may have room for it.
    // Nothing is gone yet if the reports could not be read.
    await clearTheWay('sign-out')
      .catch(() => markLeaving([]))
      .catch(() => resetOfflineData().finally(() => markLeaving([])))
      .catch(() => {});
  }

  /** Nothing else says who the reports of an anonymous account belong to. */
  async function letOutUnmarked(endSession: () => Promise<unknown>) {
    const { session, isLocalGuest } = state;
    try {
      await clearTheWay('sign-out');
    } catch (error) {
      // The mark may have been stored after all: then a later start removes what is left, and nothing new may join it.
      const isLeaving = await readIdentityMarks().then(
        ({ leaving }) => leaving !== undefined,
        () => true,
      );
      if (!isLeaving) {
        show(session, isLocalGuest);
        throw error;
      }
    }
    await endSession();
  }

  /** Whether the person has written or recorded anything here. What can't be looked up counts as there. */
  async function hasWords(): Promise<boolean> {
    const isAnythingElseHere = async () =>
      (await listCaptures()).length > 0 ||
      (await keyValueStore.keys()).some((key) => key.startsWith(CASE_NOTES_KEY_PREFIX));
    return (
      (await draftStorage.hasDrafts().catch(() => true)) ||
      (await isAnythingElseHere().catch(() => true)) ||
      hasChatWords()
    );
  }

  /** Never rejects. Without an answer nothing is deleted. What waits to be sent may be removed, so it stays here until then. */
  async function askAboutGuestReports() {
    const letSendingGoOn = holdSending();
    const countReports = async () => (await draftStorage.getAllDrafts()).length;
    const removeReports = async () => {
      const { failures } = await deleteLocalReports();
      if (failures.length > 0) await ask(GUEST_REPORTS_LEFT_NOTICE);
    };
    await promptKeepGuestReports({ countReports, ask, removeReports }).catch((error) =>
      noteFailure('guest reports could not be removed', error),
    );
    letSendingGoOn();
  }

  async function findOut(isStopped: () => boolean) {
    const { initial, late } = await resolveInitialAuthState({
      async getSession() {
        const session = await readSession();
        // Whether it is theirs, the marks alone tell.
        if (session) await readIdentityMarks();
        return session;
      },
      hasStoredSession: authClient.hasStoredSession,
      readLocalGuestSession,
    });
    if (isStopped()) return;
    if (late) void followLate(late, isStopped);
    if (initial === 'undetermined') update({ isAuthProvisional: true });
    else if (initial.session) await letBackIn(initial.session);
    else if (initial.guest) show(null, true);
    else await letOut();
  }

  /** During the start no question can be shown. A person who was not let in signs in again and is asked then. */
  async function letBackIn(session: AuthSession) {
    const discard = () => authClient.discardStoredSession(session.user.id);
    const marks = await readIdentityMarks();
    const isStranger = compareWithNamedIdentity(marks, session.user.id) !== 'same';
    if (marks.guest && !marks.leaving && isStranger && isNamed(identityFromSession(session))) {
      // A session that could not be found or deleted when the guest started must not open the guest's reports.
      await discard();
      return show(null, true);
    }
    await letIn(session, {
      async mayRemove() {
        await discard();
        return false;
      },
    });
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
    const isOfGuest = session !== null && isAccountOfGuest(await readIdentityMarks(), session.user.id);
    const plan = planLateResolution(whoIsHere(), { session, hasGuest, isOfGuest });
    // Somebody may have come and gone since it was read.
    if (plan === 'adopt-guest' && (await readLocalGuestSession())) show(null, true);
    if (plan === 'apply-session' && session && (await authClient.hasStoredSession())) await letBackIn(session);
    if (plan === 'discard-session' && session) await authClient.discardStoredSession(session.user.id);
  }

  return {
    hasWords,
    getState: () => state,
    subscribe(listener: () => void) {
      return listeners.add(listener);
    },

    /** Finds out who uses the app. Returns the function that stops this. */
    start() {
      let stopped = false;
      const isStopped = () => stopped;
      speakFor(null);
      const stopResets = registerAppResetHandler(async (reason) => {
        cookies.clear();
        if (reason !== 'privacy-delete') return;
        beginOwnAct();
        deletions += 1;
        showNobody();
        // The marks themselves go last, when nothing is left that they could say whose it is.
        await markLeaving([]);
      });
      void inTurn(() => findOut(isStopped))
        .catch((error) => {
          noteFailure('auth hydration failed', error);
          // Whoever starts without an account now may have one.
          if (!stopped) update({ isAuthProvisional: true });
        })
        .then(() => stopped || update({ isHydrated: true }));
      return () => {
        stopped = true;
        stopResets();
      };
    },

    /**
     * Rejects if the last person's reports can't or may not be deleted, or if somebody signed in or out since; then nobody is
     * signed in by it.
     */
    enter: (session: AuthSession, act: OwnAct, entry: Entry = {}) => inTurn(() => letIn(session, entry, act)),
    enterAsLocalGuest: (act: OwnAct, mayReplace: () => Promise<boolean>) =>
      inTurn(() => letLocalGuestIn(act, mayReplace)),
    /** Rejects if the session can't be ended; then nothing changes. */
    leave: (endSession: () => Promise<unknown>) => inTurn(() => letOut(endSession)),
  };
}
