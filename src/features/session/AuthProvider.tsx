// Gives every screen who is signed in, and what they can do about it.
import { createContext, type ReactNode, useContext, useEffect, useState, useSyncExternalStore } from 'react';
import { useAppReset } from '~/core/appReset';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { useLanguage } from '~/i18n/LanguageProvider';
import { links } from '~/phone/links';
import { type AccountActions, createAccountActions } from './accountActions';
import { setAuthMailLocale } from './authClient';
import { clearHeldAuthLink, holdIncomingAuthLink } from './authLinks';
import type { AuthUser } from './authSession';
import { createIdentityKeeper, type IdentityKeeperOptions, type IdentityState } from './identityKeeper';

/**
 * What a screen gets from useAuth: the keeper's state, the actions on it, and three values worked
 * out at each render.
 */
export type AuthContextValue = IdentityState &
  AccountActions & {
    user: AuthUser | null;
    isLoading: boolean;
    /** An account without a name is being asked for, from whatever screen. */
    isConnecting: boolean;
  };

const AuthContext = createContext<AuthContextValue | null>(null);

type AuthProviderProps = Omit<IdentityKeeperOptions, 'ask'> & { children: ReactNode };

/**
 * The keeper holds who is in, outside React, and this component passes its state on. The options
 * count only at the first render, because the keeper is made once.
 */
export function AuthProvider({ children, ...options }: AuthProviderProps) {
  /** Who is being connected. Whoever comes next isn't. */
  const [connectingPerson, setConnectingPerson] = useState<number>();
  // The initialiser runs once per mount. A second keeper would have its own state, and the actions
  // would work on a different one from the screens.
  const [{ keeper, actions }] = useState(() => {
    const ask = confirmCenter.request.bind(confirmCenter);
    const keeper = createIdentityKeeper({ ...options, ask });
    // Stores the number of the person who is in at this moment instead of a plain true. A change
    // of person then ends the waiting by itself, even if the request never answers.
    const setConnecting = (is: boolean) => setConnectingPerson(is ? keeper.getState().person : undefined);
    return { keeper, actions: createAccountActions(keeper, ask, setConnecting) };
  });
  const state = useSyncExternalStore(keeper.subscribe, keeper.getState);
  const { languageCode } = useLanguage();

  useEffect(() => keeper.start(), [keeper]);
  useEffect(() => setAuthMailLocale(languageCode), [languageCode]);
  // The function stands outside the component and needs nothing from it, so it runs once per
  // mount. What it returns ends the listening.
  useEffect(holdIncomingAuthLinks, []);
  useAppReset(clearHeldAuthLink);

  const user = state.session?.user ?? null;
  // If person 4 began to connect and person 5 is in now, 4 === 5 is false and nobody seems to be
  // connecting. After a finished try the stored value is undefined, which matches no number.
  const isConnecting = connectingPerson === state.person;
  const value = { ...state, ...actions, user, isLoading: !state.isHydrated, isConnecting };
  return <AuthContext value={value}>{children}</AuthContext>;
}

export function useAuth(): AuthContextValue {
  const value = useContext(AuthContext);
  // The default of the context is null, so a missing provider shows here and not later as a
  // missing field.
  if (!value) throw new Error('useAuth must be used within an AuthProvider');
  return value;
}

function holdIncomingAuthLinks() {
  const hold = (url: string | null) => {
    if (url !== null) holdIncomingAuthLink(url);
  };
  // A failed read is only noted. Links that come while the app runs are still heard through the
  // listener below.
  void links.initial().then(hold, (error) => noteFailure('initial link could not be read', error));
  return links.onOpened(hold);
}
