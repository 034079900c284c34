// The PIN has to be entered before it is changed or removed in the settings. This check counts its own failures, and
// they don't expire.
import { CURRENT_PIN_LOCKED_MESSAGE, CURRENT_PIN_WRONG_MESSAGE } from '~/i18n/safetyCopy';
import { warnOfFailure } from '../diagnostics/noteFailure';
import { deleteEverywhere, resilientGetItem, resilientSetItem } from '../storage/resilientSecureStore';
import { SETTINGS_PIN_ATTEMPTS_STORE_KEY } from '../storage/storageKeys';
import { createWriteQueue } from '../storage/writeQueue';
import { DecoyPinManager } from './DecoyPinManager';
import { isPinFormat, matches } from './decoyPinVerifier';
import { afterFailure, isLockedOut, type PinAttemptRecord, parseAttempts, withoutFuture } from './pinAttempts';

export type SettingsPinOutcome = 'ok' | 'no-pin' | 'locked' | 'wrong';

const inTurn = createWriteQueue();

/** Never fails: if the PIN can't be read or the failure can't be counted, the answer is "wrong". */
export function checkSettingsPin(pin: string): Promise<SettingsPinOutcome> {
  return inTurn(() =>
    check(pin).catch((error) => {
      warnOfFailure('settings pin check failed', error);
      return 'wrong';
    }),
  );
}

async function check(pin: string): Promise<SettingsPinOutcome> {
  const config = await DecoyPinManager.getInstance().getPinConfig();
  if (!config) return 'no-pin';
  const now = Date.now();
  const stored = parseAttempts(await resilientGetItem(SETTINGS_PIN_ATTEMPTS_STORE_KEY));
  const attempts = withoutFuture(stored, now);
  if (attempts !== stored) await write(attempts);
  if (isLockedOut(attempts, now)) return 'locked';
  if (!isPinFormat(pin) || !(await matches(pin, config))) {
    const next = afterFailure(attempts, now);
    await write(next);
    return isLockedOut(next, now) ? 'locked' : 'wrong';
  }
  if (attempts.failedAttempts > 0) await resetSettingsPinAttempts();
  return 'ok';
}

const write = (attempts: PinAttemptRecord) =>
  resilientSetItem(SETTINGS_PIN_ATTEMPTS_STORE_KEY, JSON.stringify(attempts));

/** If they can't be deleted, only the next wrong PIN takes longer. */
export async function resetSettingsPinAttempts(): Promise<void> {
  try {
    await deleteEverywhere(SETTINGS_PIN_ATTEMPTS_STORE_KEY);
  } catch (error) {
    warnOfFailure('settings pin attempt reset failed', error);
  }
}

export function describeCurrentPinCheck(
  outcome: SettingsPinOutcome,
): { proceed: true } | { proceed: false; error: string } {
  if (outcome === 'ok' || outcome === 'no-pin') return { proceed: true };
  return { proceed: false, error: outcome === 'locked' ? CURRENT_PIN_LOCKED_MESSAGE : CURRENT_PIN_WRONG_MESSAGE };
}
