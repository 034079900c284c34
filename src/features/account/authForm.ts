// What the sign-in and sign-up form checks before it asks the server.

import { EMAIL_PATTERN } from '~/features/session/accountFlows';
import { passwordProblem, passwordProblemMessage } from '~/features/session/passwordPolicy';
import { AUTH_COPY } from '~/i18n/accountCopy';

export type AuthMode = 'sign-in' | 'sign-up';
export type AuthForm = { fullName: string; email: string; password: string; confirmPassword: string };
export type AuthFormErrors = Partial<Record<keyof AuthForm, string>>;

export const toAddress = (typed: string) => typed.trim().toLowerCase();

/** All errors at once, in the order of the fields, so that people don't have to fix them one by one. */
export function findAuthFormErrors(mode: AuthMode, form: AuthForm): AuthFormErrors {
  const errors: AuthFormErrors = {};
  const email = toAddress(form.email);
  if (!EMAIL_PATTERN.test(email)) errors.email = AUTH_COPY.emailInvalid;
  if (mode === 'sign-in') {
    // Signing in accepts any password: an old one may be weaker than new ones have to be.
    if (form.password.length < 8) errors.password = AUTH_COPY.passwordTooShort;
    return errors;
  }
  const problem = passwordProblem(form.password, email);
  if (problem) errors.password = passwordProblemMessage(problem);
  if (form.confirmPassword !== form.password) errors.confirmPassword = AUTH_COPY.passwordsDiffer;
  return errors;
}
