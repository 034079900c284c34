// Whoever queues or shows something that must be gone before the calculator stands in front registers here.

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
      // Leaving comes first: the next clearer and the calculator must not wait for this one.
    }
  }
}
