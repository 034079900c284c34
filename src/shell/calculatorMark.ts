// Whether the calculator was in front when the app was left. A file stands for the app and is removed when the calculator
// comes: even a full phone can do that. It needs no key and no account, and while it can't be found the app counts as
// hidden, so whatever fails at the next start, the app doesn't open in the calculator's stead.
import { holdForDecoy } from '~/core/decoyHold';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { wait, waitAtMost } from '~/core/startupTiming';
import { files } from '~/phone/files';

const APP_IN_FRONT_FILE = `${files.documents}front-screen`;
const READ_BUDGET_MS = 450;
/**
 * The screen stays blank while this is read. A person without a PIN must not see a calculator only because the phone is
 * slow.
 */
const PIN_BUDGET_MS = 2000;
const FIRST_RETRY_MS = 100;
const LONGEST_RETRY_MS = 5000;

/** What was marked last in this run. */
let marked: { isInFront: boolean } | undefined;

/** Never fails and answers quickly, because the start waits for it. */
export async function isCalculatorToStay(): Promise<boolean> {
  return (await wasCalculatorInFront()) && (await mayCalculatorStay());
}

export function wasCalculatorInFront(): Promise<boolean> {
  if (marked) return Promise.resolve(marked.isInFront);
  const read = files.info(APP_IN_FRONT_FILE).then(
    ({ exists }) => !exists,
    () => true,
  );
  return waitAtMost(read, READ_BUDGET_MS, true);
}

/** The calculator is left out only if there is certainly no PIN: without one nobody could leave it. */
export function mayCalculatorStay(): Promise<boolean> {
  return waitAtMost(DecoyPinManager.getInstance().hasPinConfigured(), PIN_BUDGET_MS, true);
}

/** Never fails: it tries again until the phone has done it. */
export async function markCalculator(isInFront: boolean): Promise<void> {
  if (marked?.isInFront === isInFront) return;
  const mine = { isInFront };
  marked = mine;
  for (let pause = FIRST_RETRY_MS; marked === mine; pause = Math.min(pause * 2, LONGEST_RETRY_MS)) {
    try {
      if (isInFront) await files.remove(APP_IN_FRONT_FILE);
      else await files.write(APP_IN_FRONT_FILE, '');
      return;
    } catch (error) {
      noteFailure('calculator mark could not be changed', error);
      await wait(pause);
    }
  }
}

/** For an app that has no screen yet. The hold begins before there is a container that can tell when the calculator is left. */
export function openAsCalculator(): void {
  holdForDecoy();
  void markCalculator(true);
}
