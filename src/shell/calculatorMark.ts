// Whether the calculator was in front when the app was left. It needs no key, unlike the rest of the person's place: a
// keystore that is slow or fails at the next start would open the app in its stead.
import { noteFailure } from '../core/diagnostics/noteFailure';
import { withStartupFallback } from '../core/startupTiming';
import { CALCULATOR_MARK_KEY } from '../core/storage/storageKeys';
import { keyValueStore } from '../phone/keyValueStore';

const READ_BUDGET_MS = 450;

/** Never fails, and never takes long: the start waits for it. */
export function wasCalculatorInFront(): Promise<boolean> {
  const read = keyValueStore.get(CALCULATOR_MARK_KEY).then(
    (mark) => mark !== null,
    () => false,
  );
  return withStartupFallback(read, READ_BUDGET_MS, false);
}

/** May fail in silence: the next change of screen tries again. */
export async function markCalculator(isInFront: boolean): Promise<void> {
  try {
    if (isInFront) await keyValueStore.set(CALCULATOR_MARK_KEY, 'calculator');
    else await keyValueStore.remove(CALCULATOR_MARK_KEY);
  } catch (error) {
    noteFailure('calculator mark could not be changed', error);
  }
}
