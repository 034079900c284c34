// While the calculator stands in front, nothing else of the app may show. The hold says so to everyone who asks. It ends with
// the PIN, or when navigation has left the calculator. Android may make all views anew meanwhile: the hold outlives them.
import { useSyncExternalStore } from 'react';
import { createListeners } from './createListeners';

type NavigatorState = { index?: number; routes: readonly { name: string }[] };

/** What the hold may use of a navigator or of the app's whole navigation; every part of it may be missing. */
export type DecoyNavigation = {
  isReady?(): boolean;
  getCurrentRoute?(): { name: string } | undefined;
  getState?(): NavigatorState | undefined;
  addListener?(event: 'state', listener: () => void): () => void;
};

type DecoyProbe = () => 'decoy' | 'left' | 'unknown';
type Watch = (onChange: () => void) => (() => void) | undefined;

let held = false;
let probe: DecoyProbe | undefined;
let stopWatching: (() => void) | undefined;
let registeredContainer: DecoyNavigation | undefined;
const subscribers = createListeners<[held: boolean]>();

/** A second hold takes over from the first without telling the subscribers again. */
export function holdForDecoy(options: { probe?: DecoyProbe; watch?: Watch } = {}): void {
  endWatch();
  probe = options.probe;
  setHeld(true);
  const askAgain = () => {
    isDecoyHeld();
  };
  stopWatching = attempt(() => options.watch?.(askAgain));
}

export function releaseDecoyHold(): void {
  setHeld(false);
}

/** Also ends the hold when the calculator is no longer in front. */
export function isDecoyHeld(): boolean {
  if (held && probe && attempt(probe) === 'left') releaseDecoyHold();
  return held;
}

/** For what is drawn in another way while the calculator stands in front. */
export function useDecoyHold(): boolean {
  return useSyncExternalStore(subscribeDecoyHold, () => held);
}

export function subscribeDecoyHold(subscriber: (held: boolean) => void): () => void {
  return subscribers.add(subscriber);
}

/** Resolves at once unless the calculator stands in front. */
export function whenCalculatorIsLeft(): Promise<void> {
  return new Promise((resolve) => {
    if (!isDecoyHeld()) return resolve();
    const stop = subscribeDecoyHold((isHeld) => {
      if (isHeld) return;
      stop();
      resolve();
    });
  });
}

/** Answers only after the route has been in front once, and while there are views that can tell. */
export function createNavigationDecoyProbe(navigation: DecoyNavigation, routeName: string): DecoyProbe {
  let seen = false;
  return () => {
    if (navigation.isReady?.() === false) return 'unknown';
    const current = navigation.getCurrentRoute?.() ?? routeInFront(navigation.getState?.());
    if (current?.name === routeName) {
      seen = true;
      return 'decoy';
    }
    return current && seen ? 'left' : 'unknown';
  };
}

export function watchNavigationState(navigation: DecoyNavigation): Watch {
  return (onChange) => navigation.addListener?.('state', onChange);
}

/** The answer does nothing, so an effect can return it. */
export function registerNavigationContainer(container: DecoyNavigation | null | undefined): () => void {
  if (container) registeredContainer = container;
  return () => {};
}

/** Only a whole container can tell which route is in front; a single navigator sees its own level. */
export function pickDecoyNavigation(navigation: DecoyNavigation): DecoyNavigation {
  if (isContainer(navigation)) return navigation;
  return registeredContainer && isContainer(registeredContainer) && registeredContainer.isReady?.()
    ? registeredContainer
    : navigation;
}

function isContainer(navigation: DecoyNavigation): boolean {
  return Boolean(navigation.isReady && navigation.getCurrentRoute);
}

function routeInFront(state: NavigatorState | undefined) {
  return state?.routes[state.index ?? 0];
}

function setHeld(next: boolean) {
  if (next === held) return;
  held = next;
  if (!next) {
    probe = undefined;
    endWatch();
  }
  subscribers.tell(next);
}

function endWatch() {
  const stop = stopWatching;
  stopWatching = undefined;
  attempt(() => stop?.());
}

/** Errors of the functions that the hold calls are ignored. */
function attempt<T>(work: () => T): T | undefined {
  try {
    return work();
  } catch {
    return undefined;
  }
}
