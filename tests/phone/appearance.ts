/*
 * Plays the phone's colour scheme and window size. The scheme the app sees is worked out from its
 * own choice and the phone's, and both kinds of change take the same path, so listeners are told
 * by one rule. The window reaches components through a React store subscription.
 */
import { useSyncExternalStore } from 'react';
import type { Appearance } from '~/phone/contracts';
import { operationNow } from './controls';
import { pretended, subscribe, tell } from './pretended';

type Scheme = 'light' | 'dark';

const state = pretended('appearance', () => ({
  phoneScheme: 'light' as Scheme,
  appScheme: null as Scheme | null,
  window: { width: 360, height: 800, fontScale: 1 },
  schemeListeners: new Set<() => void>(),
  windowListeners: new Set<() => void>(),
}));

/**
 * The app's own choice wins; null leaves it to the phone.
 */
const scheme = () => state.appScheme ?? state.phoneScheme;

function changeScheme(change: Partial<Pick<typeof state, 'phoneScheme' | 'appScheme'>>) {
  const before = scheme();
  Object.assign(state, change);
  // Compares what the app sees, not what was set: with the app on dark, switching the phone from
  // light to dark changes nothing visible, and nobody is told.
  if (scheme() !== before) tell(state.schemeListeners);
}

export const appearance: Appearance = {
  scheme,
  onSchemeChange: (listener) => subscribe(state.schemeListeners, listener),
  setScheme: (next) =>
    operationNow('appearance.setScheme', [next], () =>
      changeScheme({ appScheme: next === 'unspecified' ? null : next }),
    ),
  setBars: (background, icons) => operationNow('appearance.setBars', [background, icons], () => {}),
  useWindow: () =>
    useSyncExternalStore(
      (listener) => subscribe(state.windowListeners, listener),
      () => state.window,
    ),
};

export const pretendAppearance = {
  /** The person switches the phone itself to dark or light. */
  switchPhone: (next: Scheme) => changeScheme({ phoneScheme: next }),
  /** Turning the phone, or larger text in its settings. Wrap it in `act` while something is on screen. */
  resize(next: Partial<typeof state.window>) {
    // Has to be a new object: `useSyncExternalStore` compares snapshots by identity, so a window
    // changed in place wouldn't render again.
    state.window = { ...state.window, ...next };
    tell(state.windowListeners);
  },
};
