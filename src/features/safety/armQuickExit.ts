import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { QuickExitManager } from './QuickExitManager';

/**
 * Reads the gesture's settings anew, and switches it off where there is certainly no PIN: it would lead to a calculator that
 * nobody can leave. While that can't be read, or the PIN waits for the phone's screen lock, it stays on: it does nothing
 * until the PIN leads back.
 */
export async function armQuickExit(): Promise<'usable' | 'none' | 'unreadable'> {
  const quickExit = QuickExitManager.getInstance();
  await quickExit.rehydrateFromStorage();
  const pin = DecoyPinManager.getInstance();
  const status = await pin.readPinStatus();
  if (status === 'none' && quickExit.getConfig().enabled && !(await pin.hasPinConfigured())) {
    // The next start tries again.
    await quickExit.setEnabled(false).catch((error) => noteFailure('quick exit could not be saved as off', error));
  }
  return status;
}
