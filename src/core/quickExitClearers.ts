// Code that shows or queues something registers here how to remove it before the calculator appears.

const clearers = new Set<() => void>();

/** Returns the function that unregisters the clearer. */
export function registerQuickExitClearer(clearer: () => void): () => void {
  clearers.add(clearer);
  return () => {
    clearers.delete(clearer);
  };
}

export function runQuickExitClear(): void {
  for (const clear of [...clearers]) {
    try {
      clear();
    } catch {
      // The app must be hidden at once: a clearer that fails must not stop the next one or the calculator.
    }
  }
}
