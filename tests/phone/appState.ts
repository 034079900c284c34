/*
 * Plays the app's place on the screen and its wish to stay awake. A test moves the app between
 * states, which tells the listeners, while the app's own tags decide whether the phone is kept
 * awake.
 */
import type { AppState, AppStatus } from '~/phone/contracts';
import { operation } from './controls';
import { pretended, subscribe, tell } from './pretended';

const state = pretended('appState', () => ({
  status: 'active' as AppStatus,
  listeners: new Set<(status: AppStatus) => void>(),
  awake: new Set<string>(),
}));

export const appState: AppState = {
  current: () => state.status,
  onChange: (listener) => subscribe(state.listeners, listener),
  keepAwake: (tag) =>
    operation('appState.keepAwake', [tag], () => {
      // Tags form a set: asking twice with one tag is undone by a single `letSleep`, but two
      // different tags must both be released.
      state.awake.add(tag);
    }),
  letSleep: (tag) =>
    operation('appState.letSleep', [tag], () => {
      state.awake.delete(tag);
    }),
};

function change(next: AppStatus) {
  // Listeners hear of real changes only; coming back while already active tells nobody.
  if (next === state.status) return;
  state.status = next;
  tell(state.listeners, next);
}

export const pretendAppState = {
  leave: () => change('background'),
  /** In sight, but not in front yet. */
  comeCloser: () => change('inactive'),
  comeBack: () => change('active'),
  isKeptAwake: () => state.awake.size > 0,
};
