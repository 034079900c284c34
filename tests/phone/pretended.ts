import { lasting, onClose, onReset } from './controls';

/** The state of a capability: reset before every test, and kept when the app's modules are loaded again. */
export function pretended<State extends object>(name: string, fresh: () => State): State {
  const state = lasting(name, fresh);
  onReset(() => Object.assign(state, fresh()));
  return state;
}

type Listeners<News extends unknown[]> = Set<(...news: News) => void>;

export function subscribe<News extends unknown[]>(listeners: Listeners<News>, listener: (...news: News) => void) {
  const stop = () => {
    listeners.delete(listener);
  };
  listeners.add(listener);
  onClose(stop);
  return stop;
}

export function tell<News extends unknown[]>(listeners: Listeners<News>, ...news: News) {
  for (const listener of [...listeners]) listener(...news);
}
