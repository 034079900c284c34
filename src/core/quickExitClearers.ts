// Code that shows or queues something registers here how to remove it before the calculator appears.

import { createListeners } from './createListeners';

const clearers = createListeners();

/** Returns the function that unregisters the clearer. */
export function registerQuickExitClearer(clearer: () => void): () => void {
  return clearers.add(clearer);
}

export function runQuickExitClear(): void {
  clearers.tell();
}
