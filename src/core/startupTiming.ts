// The first screen waits only so long for each read, and other work waits for the first screen.

export function wait(ms: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, ms));
}

/** The budget is counted in these steps. */
const STEP_MS = 50;

/**
 * Settles as the operation does, or with `fallback` once the budget has passed. Only time in which the app could have
 * taken the answer counts: a slow phone that is drawing has not let the operation finish. The operation itself goes on:
 * whoever needs its late result keeps their own hold on it.
 */
export function withStartupFallback<T, F>(
  operation: Promise<T>,
  budgetMs: number,
  fallback: F,
  onExpiry?: () => void,
): Promise<T | F> {
  return new Promise((resolve, reject) => {
    let timer: ReturnType<typeof setTimeout>;
    function count(left: number) {
      const step = Math.min(left, STEP_MS);
      timer = setTimeout(() => {
        if (left > step) return count(left - step);
        onExpiry?.();
        resolve(fallback);
      }, step);
    }
    count(budgetMs);
    // After the time limit these calls have no effect.
    operation.finally(() => clearTimeout(timer)).then(resolve, reject);
  });
}

const LONGEST_START_MS = 5000;
/** Until then the screen is still being drawn on a slow phone. */
const DRAWN_AFTER_MS = 500;

let noteShown = () => {};
const firstScreen = new Promise<void>((resolve) => {
  noteShown = resolve;
});
export const noteFirstScreen = () => noteShown();

/** For whatever the first screen doesn't need. It waits for a slow start, but not for ever. */
export async function afterFirstScreen(): Promise<void> {
  await withStartupFallback(firstScreen, LONGEST_START_MS, undefined);
  await wait(DRAWN_AFTER_MS);
}

/** Starts what the first screen doesn't need once that is drawn, and returns how to end it. */
export function startAfterFirstScreen(start: () => () => void): () => void {
  let isWanted = true;
  let end = () => {};
  void afterFirstScreen().then(() => {
    if (isWanted) end = start();
  });
  return () => {
    isWanted = false;
    end();
  };
}
