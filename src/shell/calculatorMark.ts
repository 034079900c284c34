// Whether the calculator was in front when the app was left. A file stands for the app, and its folder is removed when the
// calculator comes: even a full phone can do that, and a slow write that arrives afterwards finds no place. It needs no key and
// no account, and while it can't be found the app counts as hidden, so whatever fails at the next start, the app doesn't open in
// the calculator's stead.
import { holdForDecoy, isDecoyHeld, releaseDecoyHold, subscribeDecoyHold } from '~/core/decoyHold';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { wait, withStartupFallback } from '~/core/startupTiming';
import { files } from '~/phone/files';

const FOLDER = `${files.documents}in-front/`;
const APP_IN_FRONT_FILE = `${FOLDER}app`;
const READ_BUDGET_MS = 450;
/**
 * The screen stays blank while this is read. A person without a PIN must not see a calculator only because the phone is
 * slow.
 */
const PIN_BUDGET_MS = 2000;
const FIRST_RETRY_MS = 100;
const LONGEST_RETRY_MS = 5000;

type Resumed = {
  /** Resolves when it is certain that the calculator can be left, or has taken too long to find out. */
  isSure: Promise<unknown>;
};
let resumed: Promise<Resumed> | undefined;

/**
 * Before anything of the app runs or shows: the calculator that was in front hides it again. Never fails and answers quickly,
 * because the start waits for it. Views that are made anew in the same run change nothing.
 */
export function resumeHold(): Promise<Resumed> {
  resumed ??= resume();
  return resumed;
}

async function resume(): Promise<Resumed> {
  if (!(await wasCalculatorInFront())) return { isSure: Promise.resolve() };
  holdForDecoy();
  return { isSure: mayCalculatorStay().then((mayStay) => mayStay || releaseDecoyHold()) };
}

export function wasCalculatorInFront(): Promise<boolean> {
  const read = files.info(APP_IN_FRONT_FILE).then(
    ({ exists }) => !exists,
    () => true,
  );
  return withStartupFallback(read, READ_BUDGET_MS, true);
}

/** The calculator is left out only if there is certainly no PIN: without one nobody could leave it. */
export function mayCalculatorStay(): Promise<boolean> {
  return withStartupFallback(DecoyPinManager.getInstance().hasPinConfigured(), PIN_BUDGET_MS, true);
}

/** Never fails: it tries again until the phone has done it. What came meanwhile counts, however slow the phone was. */
async function storeMark(): Promise<void> {
  for (let pause = FIRST_RETRY_MS; ; pause = Math.min(pause * 2, LONGEST_RETRY_MS)) {
    const isHidden = isDecoyHeld();
    try {
      if (isHidden) await files.remove(FOLDER);
      else await files.makeFolder(FOLDER);
      if (!isHidden && !isDecoyHeld()) await files.write(APP_IN_FRONT_FILE, '');
      if (isHidden === isDecoyHeld()) return;
    } catch (error) {
      noteFailure('calculator mark could not be changed', error);
      await wait(pause);
    }
  }
}
subscribeDecoyHold(() => void storeMark());
