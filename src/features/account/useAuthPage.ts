// What stands on the sign-in screen beside the typed texts: its mode, and what its last attempt came to.
import { useState } from 'react';
import type { AuthFormErrors, AuthMode } from './authForm';

type AuthPage = {
  mode: AuthMode;
  errors: AuthFormErrors;
  failure: string | null;
  /** A link in a mail has to be opened first. */
  awaitsEmail: boolean;
};

const fresh = (mode: AuthMode): AuthPage => ({ mode, errors: {}, failure: null, awaitsEmail: false });

/** A link may ask for anything. */
const isMode = (asked?: string): asked is AuthMode => asked === 'sign-in' || asked === 'sign-up';

/** `asked` is the mode that the screen was opened for; asked for the other one later, the screen follows. */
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
    switchMode: (mode: AuthMode) => setPage((before) => (before.mode === mode ? before : fresh(mode))),
    clearError: (field: keyof AuthFormErrors) =>
      setPage((before) => ({ ...before, errors: { ...before.errors, [field]: undefined } })),
  };
}
