// Whether the calculator was in front when the app was left. It needs no key, unlike the rest of the person's place, and it
// holds whoever is signed in: whatever fails at the next start, the app doesn't open in the calculator's stead.
import { noteFailure } from '../core/diagnostics/noteFailure';
import { wait, withStartupFallback } from '../core/startupTiming';
import { CALCULATOR_MARK_KEY } from '../core/storage/storageKeys';
import { keyValueStore } from '../phone/keyValueStore';

const READ_BUDGET_MS = 450;
const FIRST_RETRY_MS = 100;
const LONGEST_RETRY_MS = 5000;

/** The value to store, until the phone has stored it. */
let wanted: { isInFront: boolean } | undefined;

/** Never fails and answers quickly, because the start waits for it. If it can't be read, the app counts as hidden. */
export function wasCalculatorInFront(): Promise<boolean> {
  if (wanted) return Promise.resolve(wanted.isInFront);
  const read = keyValueStore.get(CALCULATOR_MARK_KEY).then(
    (mark) => mark !== null,
    () => true,
  );
  return withStartupFallback(read, READ_BUDGET_MS, true);
}

/** Never fails: it tries again until the phone has stored the mark. */
export async function markCalculator(isInFront: boolean): Promise<void> {
  if (wanted?.isInFront === isInFront) return;
  const mine = { isInFront };
  wanted = mine;
  for (let pause = FIRST_RETRY_MS; wanted === mine; pause = Math.min(pause * 2, LONGEST_RETRY_MS)) {
    try {
      if (isInFront) await keyValueStore.set(CALCULATOR_MARK_KEY, 'calculator');
      else await keyValueStore.remove(CALCULATOR_MARK_KEY);
      if (wanted === mine) wanted = undefined;
    } catch (error) {
      noteFailure('calculator mark could not be changed', error);
      await wait(pause);
    }
  }
}
