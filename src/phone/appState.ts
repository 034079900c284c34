/*
 * Gives the app's state, now and on each change, as one of three statuses, and passes the
 * keep-awake calls straight to the library.
 */
import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake';
import { AppState as NativeAppState } from 'react-native';
import type { AppState, AppStatus } from './contracts';

/**
 * Anything but 'active' and 'inactive' becomes 'background', null and undefined too, so a state
 * that isn't known counts as left.
 */
const toStatus = (state: string | null | undefined): AppStatus =>
  state === 'active' || state === 'inactive' ? state : 'background';

export const appState: AppState = {
  current: () => toStatus(NativeAppState.currentState),
  onChange(listener) {
    const subscription = NativeAppState.addEventListener('change', (state) => listener(toStatus(state)));
    return () => subscription.remove();
  },
  keepAwake: activateKeepAwakeAsync,
  letSleep: deactivateKeepAwake,
};
