// Whether the calculator was in front when the app was left. It needs no key, unlike the rest of the person's place, and it
// holds whoever is signed in: whatever fails at the next start, the app doesn't open in the calculator's stead.
import { noteFailure } from '../core/diagnostics/noteFailure';
import { wait, withStartupFallback } from '../core/startupTiming';
import { CALCULATOR_MARK_KEY } from '../core/storage/storageKeys';
import { keyValueStore } from '../phone/keyValueStore';

const READ_BUDGET_MS = 450;
const FIRST_RETRY_MS = 100;
const LONGEST_RETRY_MS = 5000;

/** What the mark shall say, while the phone has not stored it yet. */
let wanted: { isInFront: boolean } | undefined;

/** Never fails, and never takes long: the start waits for it. What can't be told counts as hidden. */
export function wasCalculatorInFront(): Promise<boolean> {
  if (wanted) return Promise.resolve(wanted.isInFront);
  const read = keyValueStore.get(CALCULATOR_MARK_KEY).then(
    (mark) => mark !== null,
    () => true,
  );
  return withStartupFallback(read, READ_BUDGET_MS, true);
}

/** Never fails: it is tried until the phone has stored it. */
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
