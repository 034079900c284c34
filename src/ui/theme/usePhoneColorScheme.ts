/*
 * Holds the phone's colour scheme in state and, while `follow` is true, refreshes it on scheme
 * changes and whenever the app becomes active.
 */
import { useEffect, useState } from 'react';
import { appearance } from '~/phone/appearance';
import { appState } from '~/phone/appState';
import { type ColorScheme, PHONE_SCHEME_SETTLE_MS, readPhoneColorScheme, toResolvedColorScheme } from './systemChrome';

/** The phone's colour scheme, kept up to date while the app follows it. */
export function usePhoneColorScheme(follow: boolean): ColorScheme {
  const [scheme, setScheme] = useState(() => toResolvedColorScheme(appearance.scheme()));
  useEffect(() => {
    // readPhoneColorScheme resets the scheme to 'unspecified', which would undo a theme the app
    // has set itself.
    if (!follow) return;
    let settle: ReturnType<typeof setTimeout> | undefined;
    const refresh = () => {
      setScheme(readPhoneColorScheme());
      clearTimeout(settle);
      // The second reading replaces an old scheme reported too early. Clearing first keeps one
      // timer pending.
      settle = setTimeout(() => setScheme(readPhoneColorScheme()), PHONE_SCHEME_SETTLE_MS);
    };
    refresh();
    const stopScheme = appearance.onSchemeChange(() => setScheme(toResolvedColorScheme(appearance.scheme())));
    const stopState = appState.onChange((state) => {
      if (state === 'active') refresh();
    });
    return () => {
      clearTimeout(settle);
      stopScheme();
      stopState();
    };
  }, [follow]);
  return scheme;
}
