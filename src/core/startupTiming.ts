// Bounds every read that the first screen waits for, so that a slow store never holds the launch screen.

export function wait(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}

/**
 * Settles as the operation does, or with `fallback` once the budget has passed. The operation itself goes on: whoever
 * needs its late result keeps their own hold on it.
 */
export function withStartupFallback<T, F>(
  operation: Promise<T>,
  budgetMs: number,
  fallback: F,
  onExpiry?: () => void,
): Promise<T | F> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      onExpiry?.();
      resolve(fallback);
    }, budgetMs);
    // After the time limit these calls have no effect.
    operation.finally(() => clearTimeout(timer)).then(resolve, reject);
  });
}
