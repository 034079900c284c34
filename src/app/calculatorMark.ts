// Whether the calculator was in front when the app was left. It needs no key, unlike the rest of the person's place: a
// keystore that is slow or fails at the next start would open the app in its stead.
import { noteFailure } from '../core/diagnostics/noteFailure';
import { keyValueStore } from '../phone/keyValueStore';

const CALCULATOR_MARK_KEY = 'kora_lune_front_screen';

export async function wasCalculatorInFront(): Promise<boolean> {
  return (await keyValueStore.get(CALCULATOR_MARK_KEY)) !== null;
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
