// The sign-in screen's state apart from the typed texts: its mode and the result of the last attempt.
import { useState } from 'react';
import { AUTH_COPY, AUTH_ERROR_COPY } from '~/i18n/accountCopy';
import type { AuthFormErrors, AuthMode } from './authForm';

type AuthPage = {
  mode: AuthMode;
  errors: AuthFormErrors;
  failure: string | null;
  /** The person first has to open the link in an e-mail. */
  awaitsEmail: boolean;
};

const fresh = (mode: AuthMode): AuthPage => ({ mode, errors: {}, failure: null, awaitsEmail: false });

/** What these tell of is what the person wanted, so they have no title that says otherwise. */
const NO_FAILURES: readonly string[] = [
  AUTH_ERROR_COPY.overtaken,
  AUTH_ERROR_COPY.reportsKept,
  AUTH_ERROR_COPY.casesKept,
  AUTH_ERROR_COPY.withdrawalUnheard,
];

/** After a sign-up the account is there, though this phone could not let its person in. */
const TROUBLES_OF_PHONE: readonly string[] = [AUTH_ERROR_COPY.notCleared, AUTH_ERROR_COPY.phoneFull];

function withTitle(title: string, message: string): string {
  const isUntrue = title === AUTH_COPY.signUpFailedTitle && TROUBLES_OF_PHONE.includes(message);
  return isUntrue || NO_FAILURES.includes(message) ? message : `${title}\n${message}`;
}

/** The value comes from a link, so it can be anything. */
const isMode = (asked?: string): asked is AuthMode => asked === 'sign-in' || asked === 'sign-up';

/** `asked` is the mode that the screen was opened with. If it changes later, the screen follows. */
export function useAuthPage(asked?: string) {
  const [page, setPage] = useState(() => fresh(isMode(asked) ? asked : 'sign-in'));
  const [followed, setFollowed] = useState(asked);
  const change = (part: Partial<AuthPage>) => setPage((before) => ({ ...before, ...part }));
  if (asked !== followed) {
    setFollowed(asked);
    if (isMode(asked)) change({ mode: asked });
  }

  return {
    ...page,
    change,
    fail: (title: string, message: string) => change({ failure: withTitle(title, message) }),
    switchMode: (mode: AuthMode) => setPage((before) => (before.mode === mode ? before : fresh(mode))),
    clearError: (field: keyof AuthFormErrors) =>
      setPage((before) => ({ ...before, errors: { ...before.errors, [field]: undefined } })),
  };
}
