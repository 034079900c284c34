// All questions about using the app without an account. Closing a question without an answer never changes anything.
import type { ConfirmOptions } from '~/core/dialogs/confirmOptions';
import { getDialogCopy } from '~/core/dialogs/dialogs';
import {
  AUTH_ERROR_COPY,
  GUEST_REPORTS_LEFT,
  LEAVE_CASES_QUESTION,
  OTHER_ACCOUNT_QUESTION,
  WITHDRAWAL_UNHEARD_BEFORE_QUESTION,
} from '~/i18n/accountCopy';
import { CASE_SUBMISSION_COPY, CONNECT_TO_SEND } from '~/i18n/caseSubmissionCopy';
import { REPORT_OFFLINE_COPY as copy } from '~/i18n/reportOfflineCopy';
import type { ToastRequest } from '~/ui/states/toastStack';
import { isAuthServiceMisconfigured, readFailure } from './authErrors';
import { isNamed, type SessionIdentity } from './sessionChange';

/**
 * Resolves to the id of the chosen action. The functions below compare it with the ids that change
 * something, so a dismissal or an unknown id ends harmlessly.
 */
type Ask = (question: ConfirmOptions) => Promise<string>;

/** The result of a start without an account. */
export type GuestEntryOutcome = 'owned-auth' | 'local-guest' | 'sign-in-instead' | 'try-again';
/** "overtaken": they have signed in, or out, since. */
export type ConnectOutcome = 'connected' | 'still-local' | 'signed-in' | 'overtaken' | 'unavailable';

/**
 * An id has to be unique only within its own prompt: `KEEP_ON_PHONE_ACTION` is 'keep' as well, but
 * belongs to another question.
 */
const KEEP_REPORTS_ACTION = 'keep';
const REMOVE_REPORTS_ACTION = 'remove';
/**
 * Differs from 'remove', so the answer to the first question can't pass as the answer to the
 * second.
 */
const CONFIRM_REMOVE_REPORTS_ACTION = 'confirm-remove';
export const SIGN_IN_ACTION = 'sign-in';
export const KEEP_ON_PHONE_ACTION = 'keep';
export const CONNECT_ACTION = 'connect';
const NOT_NOW_ACTION = 'not-now';
const SIGN_IN_INSTEAD_ACTION = 'sign-in-instead';
const REMOVE_AND_CONTINUE_ACTION = 'remove-and-continue';
const KEEP_CASES_ACTION = 'keep-cases';
const LEAVE_CASES_ACTION = 'leave-cases';
const STAY_ACTION = 'stay';
const LEAVE_ACTION = 'leave';
const CONTINUE_LOCAL_ACTION = 'continue-local';
const TRY_AGAIN_ACTION = 'try-again';

/**
 * `as const` keeps the role a literal type; otherwise TypeScript would widen it to `string`. The
 * role is secondary here, and `buildGuestSignInPrompt` raises it to primary for a guest.
 */
const connectAction = { id: CONNECT_ACTION, label: copy.connectWithoutAccount, role: 'secondary' } as const;
const signInAction = { id: SIGN_IN_ACTION, label: copy.signInOrCreateAccount, role: 'secondary' } as const;

/**
 * First of two questions. Closing it gives 'keep', as the cancel action is the one that removes
 * nothing.
 */
const KEEP_GUEST_REPORTS_PROMPT: ConfirmOptions = {
  title: copy.keepReportsTitle,
  message: copy.keepReportsBody,
  actions: [
    { id: KEEP_REPORTS_ACTION, label: copy.keepReportsKeep, role: 'primary' },
    { id: REMOVE_REPORTS_ACTION, label: copy.keepReportsRemove, role: 'destructive' },
  ],
  cancelActionId: KEEP_REPORTS_ACTION,
};

/**
 * Shown only after 'remove' was chosen in the prompt before. Closing this one still keeps the
 * reports.
 */
const CONFIRM_REMOVE_GUEST_REPORTS_PROMPT: ConfirmOptions = {
  title: copy.keepReportsRemoveConfirmTitle,
  message: copy.keepReportsRemoveConfirmBody,
  actions: [
    { id: KEEP_REPORTS_ACTION, label: copy.keepReportsKeep, role: 'primary' },
    { id: CONFIRM_REMOVE_REPORTS_ACTION, label: copy.keepReportsRemoveConfirm, role: 'destructive' },
  ],
  cancelActionId: KEEP_REPORTS_ACTION,
};

/** Shown if reports remain although the person has confirmed twice that they are deleted. */
export const GUEST_REPORTS_LEFT_NOTICE: ConfirmOptions = {
  ...GUEST_REPORTS_LEFT,
  actions: [{ id: 'ok', label: getDialogCopy().ok, role: 'primary' }],
};

/**
 * "Not now" is both the primary and the cancel action, and `handleLocalGuestIndicatorPress` turns
 * it into 'dismissed'.
 */
const LOCAL_GUEST_CONNECT_PROMPT: ConfirmOptions = {
  title: copy.connectTitle,
  message: copy.connectBody,
  actions: [connectAction, signInAction, { id: NOT_NOW_ACTION, label: copy.notNow, role: 'primary' }],
  cancelActionId: NOT_NOW_ACTION,
};

/**
 * For a start without an account. The way out is signing in instead, which leaves the reports
 * where they are.
 */
const REMEMBERED_ACCOUNT_PROMPT: ConfirmOptions = {
  title: copy.rememberedAccountWipeTitle,
  message: copy.rememberedAccountWipeBody,
  actions: [
    { id: SIGN_IN_INSTEAD_ACTION, label: copy.signInInstead, role: 'primary' },
    { id: REMOVE_AND_CONTINUE_ACTION, label: copy.removeAndContinue, role: 'destructive' },
  ],
  cancelActionId: SIGN_IN_INSTEAD_ACTION,
};

/**
 * Shares its title and its remove button with the prompt above, but comes up during a sign-in, so
 * the way out is to keep the reports.
 */
const OTHER_ACCOUNT_PROMPT: ConfirmOptions = {
  title: copy.rememberedAccountWipeTitle,
  message: OTHER_ACCOUNT_QUESTION.message,
  actions: [
    { id: KEEP_REPORTS_ACTION, label: OTHER_ACCOUNT_QUESTION.keep, role: 'primary' },
    { id: REMOVE_AND_CONTINUE_ACTION, label: copy.removeAndContinue, role: 'destructive' },
  ],
  cancelActionId: KEEP_REPORTS_ACTION,
};

/**
 * The destructive action here is signing in, since that gives up the cases. Closing the question
 * keeps them.
 */
const LEAVE_CASES_PROMPT: ConfirmOptions = {
  title: LEAVE_CASES_QUESTION.title,
  message: LEAVE_CASES_QUESTION.message,
  actions: [
    { id: KEEP_CASES_ACTION, label: LEAVE_CASES_QUESTION.keep, role: 'primary' },
    { id: LEAVE_CASES_ACTION, label: LEAVE_CASES_QUESTION.signIn, role: 'destructive' },
  ],
  cancelActionId: KEEP_CASES_ACTION,
};

const UNHEARD_WITHDRAWAL_PROMPT: ConfirmOptions = {
  title: WITHDRAWAL_UNHEARD_BEFORE_QUESTION.title,
  message: WITHDRAWAL_UNHEARD_BEFORE_QUESTION.message,
  actions: [
    { id: STAY_ACTION, label: WITHDRAWAL_UNHEARD_BEFORE_QUESTION.stay, role: 'primary' },
    { id: LEAVE_ACTION, label: WITHDRAWAL_UNHEARD_BEFORE_QUESTION.leave, role: 'destructive' },
  ],
  cancelActionId: STAY_ACTION,
};

/**
 * The cancel action is not the primary one here: going on with the phone only needs a tap on its
 * button, while closing the question counts as "try again".
 */
const AUTH_UNAVAILABLE_PROMPT: ConfirmOptions = {
  title: copy.authUnavailableTitle,
  message: copy.authUnavailableBody,
  actions: [
    { id: TRY_AGAIN_ACTION, label: copy.tryAgain, role: 'secondary' },
    { id: CONTINUE_LOCAL_ACTION, label: copy.continueOnPhoneOnly, role: 'primary' },
  ],
  cancelActionId: TRY_AGAIN_ACTION,
};

/** Asked when a report is to be sent and nobody is signed in. A guest only has to connect. */
export function buildGuestSignInPrompt(isLocalGuest = false): ConfirmOptions {
  // A guest gets three actions with connecting as the primary one, anybody else two with keeping
  // as the primary one. Either way there is one primary button, and closing the question keeps the
  // report on the phone.
  const { signInTitle, signInBody, signInHint, signInKeep } = CASE_SUBMISSION_COPY;
  return {
    title: isLocalGuest ? CONNECT_TO_SEND.title : signInTitle,
    message: `${isLocalGuest ? CONNECT_TO_SEND.body : signInBody}\n\n${signInHint}`,
    actions: [
      ...(isLocalGuest ? [{ ...connectAction, role: 'primary' } as const] : []),
      signInAction,
      { id: KEEP_ON_PHONE_ACTION, label: signInKeep, role: isLocalGuest ? 'secondary' : 'primary' },
    ],
    cancelActionId: KEEP_ON_PHONE_ACTION,
  };
}

/** Asked when somebody who wrote reports without a name has just got one. Removing takes two clear answers. */
export async function promptKeepGuestReports(options: {
  countReports: () => Promise<number>;
  ask: Ask;
  removeReports: () => Promise<unknown>;
}): Promise<'none' | 'kept' | 'removed'> {
  // A count that fails is taken as 0: no question is asked and nothing is removed.
  const count = await options.countReports().catch(() => 0);
  if (count <= 0) return 'none';
  if ((await options.ask(KEEP_GUEST_REPORTS_PROMPT)) !== REMOVE_REPORTS_ACTION) return 'kept';
  // Only 'remove' followed by 'confirm-remove' gets past this line; 'remove' and then a dismissal
  // ends as 'kept'.
  if ((await options.ask(CONFIRM_REMOVE_GUEST_REPORTS_PROMPT)) !== CONFIRM_REMOVE_REPORTS_ACTION) return 'kept';
  // A failure here reaches the caller, so 'removed' is returned only after the removal has
  // resolved.
  await options.removeReports();
  return 'removed';
}

/** Reports of a named account are never deleted without asking, whether it is signed in or was the last one here. */
export function decideGuestStartConfirmation(
  identity: SessionIdentity,
  isNamedIdentityRemembered: boolean,
): 'proceed' | 'confirm' {
  // The remembered name counts only while nobody is here. Somebody present without a name proceeds
  // even if a named account is remembered; with no identity and a remembered name, the answer is
  // 'confirm'.
  return isNamed(identity) || (!identity && isNamedIdentityRemembered) ? 'confirm' : 'proceed';
}

export async function confirmGuestStartOverRememberedAccount(
  ask: Ask,
): Promise<'remove-and-continue' | 'sign-in-instead'> {
  // Only the id of the destructive button leads to removal; whatever else comes back means signing
  // in instead.
  const answer = await ask(REMEMBERED_ACCOUNT_PROMPT);
  return answer === REMOVE_AND_CONTINUE_ACTION ? 'remove-and-continue' : 'sign-in-instead';
}

/** Asked of somebody who signs in where another account has left reports. */
export async function confirmReportRemoval(ask: Ask): Promise<'remove-and-continue' | 'keep'> {
  const answer = await ask(OTHER_ACCOUNT_PROMPT);
  return answer === REMOVE_AND_CONTINUE_ACTION ? 'remove-and-continue' : 'keep';
}

/** Asked of a guest who has sent reports, before they sign in to an account that can't reach those cases. */
export async function confirmLeavingCases(ask: Ask): Promise<boolean> {
  // True only for the clear choice to leave; a dismissal gives 'keep-cases' and so false.
  return (await ask(LEAVE_CASES_PROMPT)) === LEAVE_CASES_ACTION;
}

/** Asked of somebody who stopped sharing, before they become somebody else. */
export async function confirmUnheardWithdrawal(ask: Ask): Promise<boolean> {
  // The same rule: false, and so no change of person, unless 'leave' was chosen.
  return (await ask(UNHEARD_WITHDRAWAL_PROMPT)) === LEAVE_ACTION;
}

/** Starts without an account. Errors that don't lead to a question reach the caller. */
export async function runGuestEntry(start: {
  signInAnonymously: () => Promise<GuestEntryOutcome>;
  startLocalGuestOnly: () => Promise<GuestEntryOutcome>;
  ask: Ask;
}): Promise<GuestEntryOutcome> {
  try {
    // Without `await` here a rejection would skip the `catch` below, and the question would not be
    // asked.
    return await start.signInAnonymously();
  } catch (error) {
    if (!isAuthServiceMisconfigured(error)) throw error;
    const answer = await start.ask(AUTH_UNAVAILABLE_PROMPT);
    // The local start happens only after a clear yes. If it fails itself, that error goes to the
    // caller and not back into this question.
    return answer === CONTINUE_LOCAL_ACTION ? start.startLocalGuestOnly() : 'try-again';
  }
}

/**
 * Turns errors of `connect` into outcomes, so callers need no `catch` of their own. 'local-guest'
 * and 'try-again' both end as 'still-local'.
 */
export async function connectLocalGuest(connect: () => Promise<GuestEntryOutcome>): Promise<ConnectOutcome> {
  try {
    const outcome = await connect();
    // Somebody has signed in while the connection was being made, so there is no guest left to
    // connect.
    if (outcome === 'sign-in-instead') return 'signed-in';
    return outcome === 'owned-auth' ? 'connected' : 'still-local';
  } catch (error) {
    // Recognised by its text: whoever rejects an overtaken attempt has to use exactly this copy,
    // or the person is told that the service is unavailable.
    return readFailure(error).message === AUTH_ERROR_COPY.overtaken ? 'overtaken' : 'unavailable';
  }
}

export async function handleLocalGuestIndicatorPress(options: {
  ask: Ask;
  connect: () => Promise<GuestEntryOutcome>;
  openSignIn: () => void;
}): Promise<ConnectOutcome | 'sign-in' | 'dismissed'> {
  const answer = await options.ask(LOCAL_GUEST_CONNECT_PROMPT);
  if (answer === CONNECT_ACTION) return connectLocalGuest(options.connect);
  // Connecting was handled above, so everything but 'sign-in' counts as a dismissal, "not now"
  // included.
  if (answer !== SIGN_IN_ACTION) return 'dismissed';
  options.openSignIn();
  return 'sign-in';
}

/** The same message wherever a guest connects; none if the result is obvious. */
export function connectOutcomeToast(outcome: string): ToastRequest | null {
  // Takes any string, so that results such as 'sign-in' and 'dismissed' can be passed in unsorted.
  // They get no toast, and neither do 'signed-in' and 'overtaken'.
  switch (outcome) {
    case 'connected':
      return { title: copy.connectedTitle, variant: 'success' };
    case 'still-local':
      return { title: copy.stillOfflineTitle, message: copy.stillOfflineBody, variant: 'info' };
    case 'unavailable':
      return { title: copy.authUnavailableTitle, message: copy.authUnavailableBody, variant: 'error' };
    default:
      return null;
  }
}
