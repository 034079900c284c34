import { appState } from '~/phone/appState';
import { isDecoyHeld, subscribeDecoyHold } from './decoyHold';
import { warnOfFailure } from './diagnostics/noteFailure';
import { createWriteQueue } from './storage/writeQueue';

const TAG = 'koralune-transfer';

let running = 0;
let isAwake = false;
const inTurn = createWriteQueue();

/** Behind the calculator the phone goes dark like any other. It can be kept awake only by an app in front. */
const adjust = () =>
  inTurn(async () => {
    const isWanted = running > 0 && !isDecoyHeld() && appState.current() === 'active';
    if (isWanted === isAwake) return;
    await (isWanted ? appState.keepAwake(TAG) : appState.letSleep(TAG));
    isAwake = isWanted;
  }).catch((error) => warnOfFailure('the phone could not be kept awake', error));

/** For what stops when the screen goes dark, and begins anew afterwards. The work never waits for it. */
export async function keepAwakeDuring<T>(work: () => Promise<T>): Promise<T> {
  const look = () => void adjust();
  const stops = [subscribeDecoyHold(look), appState.onChange(look)];
  running += 1;
  void adjust();
  try {
    return await work();
  } finally {
    running -= 1;
    for (const stop of stops) stop();
    void adjust();
  }
}
