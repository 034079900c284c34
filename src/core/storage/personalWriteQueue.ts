import { registerAppResetHandler } from '../appReset';
import { createWriteQueue } from './writeQueue';

/**
 * For records that go with their person. Who leaves while a slow phone still writes waits for that, so that it is removed with the
 * rest and doesn't land afterwards.
 */
export function createPersonalWriteQueue(): ReturnType<typeof createWriteQueue> {
  const inTurn = createWriteQueue();
  registerAppResetHandler(() => inTurn(async () => {}));
  return inTurn;
}
