// How the screens for links from e-mails work: first check the link, then ask the person, and only then use the link's
// token.
import type { ConfirmOptions } from '~/core/dialogs/confirmOptions';
import { accountErrorMessage } from '~/features/session/accountFlows';
import { AuthRequestError, readFailure } from '~/features/session/authErrors';
import {
  type AuthLinkKind,
  heldAuthLinkKind,
  onAuthLinkHeld,
  type SpendOutcome,
  spendHeldAuthLinkToken,
} from '~/features/session/authLinks';
import { passwordProblem, passwordProblemMessage } from '~/features/session/passwordPolicy';
import { ACCOUNT_COPY } from '~/i18n/accountCopy';

/**
 * "link-invalid": there was no link (`noLink`), or it was useless and is dropped. "error": the link is kept for
 * another try.
 */
export type AuthLinkFlowResult =
  | { state: 'done' | 'maybe-done' | 'cancelled' | 'no-account' }
  | { state: 'link-invalid'; noLink: boolean }
  | { state: 'error'; message: string };

type Ask = (question: ConfirmOptions) => Promise<string>;

/** How many wrong passwords a confirmation link allows. */
const CONFIRM_PASSWORD_ATTEMPTS = 5;
const CONFIRM_LINK_ACTION = 'confirm-link';
const CANCEL_LINK_ACTION = 'cancel-link';

const RESET_QUESTION: ConfirmOptions = {
  title: ACCOUNT_COPY.resetConfirmTitle,
  message: ACCOUNT_COPY.resetConfirmBody,
  actions: [
    { id: CANCEL_LINK_ACTION, label: ACCOUNT_COPY.cancel, role: 'cancel' },
    { id: CONFIRM_LINK_ACTION, label: ACCOUNT_COPY.resetConfirm, role: 'destructive' },
  ],
};
const VERIFY_QUESTION: ConfirmOptions = {
  title: ACCOUNT_COPY.verifyConfirmTitle,
  message: ACCOUNT_COPY.verifyConfirmBody,
  actions: [
    { id: CANCEL_LINK_ACTION, label: ACCOUNT_COPY.cancel, role: 'cancel' },
    { id: CONFIRM_LINK_ACTION, label: ACCOUNT_COPY.verifyConfirm, role: 'secondary' },
  ],
};

const NO_LINK: AuthLinkFlowResult = { state: 'link-invalid', noLink: true };
const failed = (message: string): AuthLinkFlowResult => ({ state: 'error', message });

export async function runResetPassword(form: {
  password: string;
  confirmPassword: string;
  ask: Ask;
  /** Rejects with what the server says. */
  reset: (token: string, password: string) => Promise<unknown>;
  hadSignal?: boolean;
}): Promise<AuthLinkFlowResult> {
  if (heldAuthLinkKind() !== 'reset') return NO_LINK;
  const problem = passwordProblem(form.password);
  if (problem) return failed(passwordProblemMessage(problem));
  if (form.confirmPassword !== form.password) return failed(ACCOUNT_COPY.passwordsDontMatch);
  return toResult(
    await spendHeldAuthLinkToken('reset', {
      confirm: RESET_QUESTION,
      confirmActionId: CONFIRM_LINK_ACTION,
      ask: form.ask,
      use: (token) => form.reset(token, form.password),
    }),
    form.hadSignal,
  );
}

export async function runVerifyEmail(form: {
  password: string;
  ask: Ask;
  /** Rejects with what the server says; gets a password only when the link needs one. */
  verify: (token: string, password?: string) => Promise<unknown>;
}): Promise<AuthLinkFlowResult> {
  const kind = heldAuthLinkKind();
  if (kind !== 'verify' && kind !== 'confirm') return NO_LINK;
  const needsPassword = linkNeedsPassword(kind);
  if (needsPassword && !form.password) return failed(ACCOUNT_COPY.verifyPasswordMissing);
  return toResult(
    await spendHeldAuthLinkToken(kind, {
      confirm: VERIFY_QUESTION,
      confirmActionId: CONFIRM_LINK_ACTION,
      ask: form.ask,
      use: (token) => (needsPassword ? form.verify(token, form.password) : verifyWithoutPassword(token, form.verify)),
      isTryFailure: isVerifyFailedError,
      maxTries: CONFIRM_PASSWORD_ATTEMPTS,
    }),
  );
}

/** If no password was asked for, the link itself must be wrong. */
async function verifyWithoutPassword(token: string, verify: (token: string) => Promise<unknown>) {
  try {
    await verify(token);
  } catch (error) {
    if (!isVerifyFailedError(error)) throw error;
    throw new AuthRequestError('This link is no longer valid.', { status: 400, code: 'token_invalid' });
  }
}

function toResult(outcome: SpendOutcome<unknown>, hadSignal?: boolean): AuthLinkFlowResult {
  switch (outcome.status) {
    case 'no-link':
      return NO_LINK;
    case 'link-invalid':
      return { state: 'link-invalid', noLink: false };
    case 'failed':
      return failed(accountErrorMessage(outcome.error, hadSignal));
    default:
      return { state: outcome.status };
  }
}

export function linkNeedsPassword(kind: AuthLinkKind | null): boolean {
  return kind === 'confirm';
}

/** Calls the listener at once and for every new link. */
export function watchLinkNeedsPassword(listener: (needsPassword: boolean) => void): () => void {
  listener(linkNeedsPassword(heldAuthLinkKind()));
  return onAuthLinkHeld((kind) => listener(linkNeedsPassword(kind)));
}

function isVerifyFailedError(error: unknown): boolean {
  return readFailure(error).code === 'verify_failed';
}
