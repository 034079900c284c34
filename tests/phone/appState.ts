import type { AppState, AppStatus } from '../../src/phone/contracts';
import { onReset, operation } from './controls';

let status: AppStatus = 'active';
const listeners = new Set<(status: AppStatus) => void>();
const awake = new Set<string>();

onReset(() => {
  status = 'active';
  listeners.clear();
  awake.clear();
});

export const appState: AppState = {
  current: () => status,
  onChange(listener) {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
  keepAwake: (tag) => operation('appState.keepAwake', [tag], () => void awake.add(tag)),
  letSleep: (tag) => operation('appState.letSleep', [tag], () => void awake.delete(tag)),
};

function change(next: AppStatus) {
  if (next === status) return;
  status = next;
  for (const listener of [...listeners]) listener(next);
}

export const pretendAppState = {
  leave: () => change('background'),
  comeBack: () => change('active'),
  /** The tags that keep the screen on. */
  awake,
};
