// What the account screens share: the checks before the server is asked, and plain words for its refusals.
import type { ConfirmOptions } from '~/core/dialogs/confirmOptions';
import { isPhoneFull } from '~/core/storage/isPhoneFull';
import { ACCOUNT_COPY, AUTH_ERROR_COPY, CURRENT_PASSWORD_MISSING, LOST_ANSWER_COPY } from '~/i18n/accountCopy';
import { formatCopy } from '~/i18n/formatCopy';
import { isAnsweredByWifi, isAuthNetworkError, readFailure } from './authErrors';
import type { AuthUser } from './authSession';
import { passwordProblem, passwordProblemMessage } from './passwordPolicy';
import { isAnonymousAccountUser } from './sessionChange';

/**
 * The `state` field tells the outcomes apart, and `message` exists in the error case alone. The
 * flows below return failed requests as values of this type, so a screen shows `message` as it is.
 */
export type AccountFlowResult<State extends string = string> = { state: State } | { state: 'error'; message: string };

export const EMAIL_PATTERN = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

/** The server's text for a refused password, and ours. */
const PASSWORD_REFUSALS: readonly (readonly [RegExp, string])[] = [
  [/^use at least \d+ characters/i, ACCOUNT_COPY.passwordTooShort],
  [/^use at most \d+ characters/i, ACCOUNT_COPY.passwordTooLong],
  [/email address in the password/i, ACCOUNT_COPY.passwordContainsEmail],
  [/less repetitive/i, ACCOUNT_COPY.passwordTooRepetitive],
  [/too easy to guess/i, ACCOUNT_COPY.passwordTooEasy],
];

/** Errors that this phone raises already have a text for the person. */
const OWN_MESSAGES: readonly string[] = [
  ACCOUNT_COPY.upgradeNeedsConnection,
  AUTH_ERROR_COPY.notCleared,
  AUTH_ERROR_COPY.overtaken,
  AUTH_ERROR_COPY.phoneFull,
  AUTH_ERROR_COPY.reportsKept,
  AUTH_ERROR_COPY.withdrawalUnheard,
];

/** `hadSignal`: without one, nothing has left the phone. */
export function accountErrorMessage(error: unknown, hadSignal = true): string {
  // Comes first because a connection failure has no server answer to interpret. With a signal, the
  // request may have reached the server before the connection broke, hence the separate text.
  if (isAuthNetworkError(error)) return hadSignal ? AUTH_ERROR_COPY.offlineChange : AUTH_ERROR_COPY.offline;
  if (isAnsweredByWifi(error)) return AUTH_ERROR_COPY.wifiFirst;
  if (isPhoneFull(error)) return AUTH_ERROR_COPY.phoneFull;
  const { status, code, message } = readFailure(error);
  // Tested before the codes and statuses, so that a text meant for the person isn't replaced by a
  // more general one.
  if (OWN_MESSAGES.includes(message)) return message;
  if (code === 'token_invalid') return ACCOUNT_COPY.linkInvalidTitle;
  if (code === 'verify_failed') return ACCOUNT_COPY.verifyFailed;
  if (code === 'password_incorrect') return ACCOUNT_COPY.currentPasswordWrong;
  if (status === 429 || code === 'rate_limited') return ACCOUNT_COPY.tooManyAttempts;
  if (code === 'auth_busy') return ACCOUNT_COPY.busy;
  // Stands after the codes: a 401 with `password_incorrect` must speak of the wrong password, not
  // ask for a new sign-in.
  if (status === 401) return ACCOUNT_COPY.signInAgainNeeded;
  // In this case the server's message is meant for the person.
  if (['signup_not_completed', 'upgrade_not_completed'].includes(code) && message) return message;
  // `refusal` is false for any status but 400 and undefined when no pattern fits; both end in the
  // generic text. A 400 with "Use at least 10 characters" gives `passwordTooShort`, the same words
  // with a 422 don't.
  const refusal = status === 400 && PASSWORD_REFUSALS.find(([words]) => words.test(message));
  return refusal ? refusal[1] : ACCOUNT_COPY.genericError;
}

/** Whether signing in again helps, after this message. */
export function isMendedBySignIn(message: string): boolean {
  // Compares finished texts, because an error result carries no code. Pass the message unchanged:
  // a trimmed or extended one no longer matches.
  return message === ACCOUNT_COPY.signInAgainNeeded || message === LOST_ANSWER_COPY.newPassword;
}

export function isEmailUnconfirmedError(error: unknown): boolean {
  return readFailure(error).code === 'email_unconfirmed';
}

/** The server can't send e-mail yet. A busy server answers with the same status. */
function isMailUnavailableError(error: unknown): boolean {
  const { status, code } = readFailure(error);
  // Without the second condition, a busy server would make `runChangeEmail` report that mail is
  // unavailable instead of showing the busy text.
  return status === 503 && code !== 'auth_busy';
}

export function signUpOutcome(result: { session: unknown; checkEmail: boolean }): 'signed-in' | 'check-email' {
  // A session outweighs `checkEmail`: whoever already has one is not sent to the mailbox.
  return !result.session && result.checkEmail ? 'check-email' : 'signed-in';
}

/** A person with an anonymous account gives it a name; reports and cases stay with it. */
export function chooseAccountCreationPath(person: {
  isLocalGuest: boolean;
  user: AuthUser | null;
}): 'upgrade' | 'connect-then-upgrade' | 'signup' {
  // The anonymous account is checked first, so `isLocalGuest` counts only for someone without one.
  // Such a guest has nothing on the server to upgrade yet and must connect first.
  if (isAnonymousAccountUser(person.user)) return 'upgrade';
  return person.isLocalGuest ? 'connect-then-upgrade' : 'signup';
}

const HOUR_MS = 3_600_000;
const RESEND_COOLDOWN_MS = 60_000;
const MOST_RESENDS_AN_HOUR = 3;

export type ResendCheck =
  { allowed: true } | { allowed: false; reason: 'limit' } | { allowed: false; reason: 'cooldown'; waitSeconds: number };
export type ResendLimiter = ReturnType<typeof createResendLimiter>;

/** Limits how often another e-mail can be requested while a screen is open. */
export function createResendLimiter() {
  // Kept in memory for this limiter alone; a new limiter starts empty. Times must be recorded in
  // order, since `check` takes the last one as the newest.
  const sent: number[] = [];
  return {
    check(now = Date.now()): ResendCheck {
      // The hour slides with `now`, and an e-mail sent exactly an hour ago no longer counts. The
      // limit is tested before the cooldown, so a third request gives 'limit' even while its
      // minute still runs.
      const recent = sent.filter((at) => now - at < HOUR_MS);
      if (recent.length >= MOST_RESENDS_AN_HOUR) return { allowed: false, reason: 'limit' };
      // If the last e-mail went out 12,500 ms ago, 47,500 ms remain, shown as 48 seconds. With
      // none recorded, the wait becomes minus infinity and the request is allowed. Rounding up
      // keeps a refused check from showing 0 seconds.
      const wait = RESEND_COOLDOWN_MS - (now - (recent.at(-1) ?? Number.NEGATIVE_INFINITY));
      return wait > 0 ? { allowed: false, reason: 'cooldown', waitSeconds: Math.ceil(wait / 1000) } : { allowed: true };
    },
    /** Call this just before each request, whatever its result. */
    record(now = Date.now()): void {
      sent.push(now);
    },
  };
}

export function resendCheckMessage(check: ResendCheck): string | null {
  if (check.allowed) return null;
  if (check.reason === 'limit') return ACCOUNT_COPY.resendLimit;
  return formatCopy(ACCOUNT_COPY.resendWait, { seconds: check.waitSeconds });
}

export async function runChangePassword(form: {
  current: string;
  next: string;
  confirm: string;
  email: string | null;
  change: (current: string, next: string) => Promise<unknown>;
  hadSignal: boolean;
}): Promise<AccountFlowResult<'changed'>> {
  const problem = passwordProblem(form.next, form.email);
  if (!form.current) return failed(CURRENT_PASSWORD_MISSING);
  // Problems are reported one at a time: missing current password, then the rules for the new one,
  // then the mismatch. The server isn't asked until all three pass.
  if (problem) return failed(passwordProblemMessage(problem));
  if (form.next !== form.confirm) return failed(ACCOUNT_COPY.passwordsDontMatch);
  try {
    await form.change(form.current, form.next);
    return { state: 'changed' };
  } catch (error) {
    if (!isAuthNetworkError(error)) return failed(accountErrorMessage(error));
    // The change may have gone through although its answer was lost. That text is one that
    // `isMendedBySignIn` recognises, unlike the offline text `accountErrorMessage` would give.
    return failed(form.hadSignal ? LOST_ANSWER_COPY.newPassword : ACCOUNT_COPY.genericError);
  }
}

export async function runChangeEmail(form: {
  password: string;
  newEmail: string;
  change: (password: string, newEmail: string) => Promise<unknown>;
}): Promise<AccountFlowResult<'check-new-address' | 'mail-unavailable'>> {
  const newEmail = form.newEmail.trim().toLowerCase();
  if (!EMAIL_PATTERN.test(newEmail)) return failed(ACCOUNT_COPY.invalidEmail);
  if (!form.password) return failed(ACCOUNT_COPY.currentPasswordWrong);
  try {
    await form.change(form.password, newEmail);
    return { state: 'check-new-address' };
  } catch (error) {
    return isMailUnavailableError(error) ? { state: 'mail-unavailable' } : failed(accountErrorMessage(error));
  }
}

const KEEP_SIGNED_IN_ACTION = 'keep-signed-in';
const SIGN_OUT_EVERYWHERE_ACTION = 'sign-out-everywhere';

const SIGN_OUT_EVERYWHERE_PROMPT: ConfirmOptions = {
  title: ACCOUNT_COPY.signOutEverywhereConfirmTitle,
  message: ACCOUNT_COPY.signOutEverywhereConfirmBody,
  actions: [
    { id: KEEP_SIGNED_IN_ACTION, label: ACCOUNT_COPY.cancel, role: 'cancel' },
    { id: SIGN_OUT_EVERYWHERE_ACTION, label: ACCOUNT_COPY.signOutEverywhereConfirm, role: 'destructive' },
  ],
};

export async function runSignOutEverywhere(flow: {
  ask: (question: ConfirmOptions) => Promise<string>;
  signOutEverywhere: () => Promise<unknown>;
  hadSignal: boolean;
}): Promise<AccountFlowResult<'signed-out' | 'cancelled'>> {
  // Any answer but the destructive id counts as a cancellation. The question is asked outside the
  // `try`, so a rejection from `ask` reaches the caller instead of becoming an error result.
  if ((await flow.ask(SIGN_OUT_EVERYWHERE_PROMPT)) !== SIGN_OUT_EVERYWHERE_ACTION) return { state: 'cancelled' };
  try {
    await flow.signOutEverywhere();
    return { state: 'signed-out' };
  } catch (error) {
    if (isAuthNetworkError(error)) {
      return failed(flow.hadSignal ? LOST_ANSWER_COPY.signedOutEverywhere : ACCOUNT_COPY.genericError);
    }
    if (isPhoneFull(error)) return failed(AUTH_ERROR_COPY.phoneFull);
    const hasEnded = readFailure(error).status === 401;
    // Everything not singled out above, a 429 included, says that signing out everywhere failed;
    // only a 401 asks for a new sign-in.
    return failed(hasEnded ? ACCOUNT_COPY.signInAgainNeeded : ACCOUNT_COPY.signOutEverywhereFailed);
  }
}

function failed(message: string) {
  // `as const` keeps 'error' a literal type. As a plain string it would not fit
  // `AccountFlowResult`.
  return { state: 'error', message } as const;
}
