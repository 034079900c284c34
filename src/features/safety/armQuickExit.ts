import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { QuickExitManager } from './QuickExitManager';

/**
 * Reads the gesture's settings anew, and switches it off where there is certainly no PIN: it would lead to a calculator that
 * nobody can leave. While that can't be read it stays on, since each use asks for the PIN again.
 */
export async function armQuickExit(): Promise<'usable' | 'none' | 'unreadable'> {
  const quickExit = QuickExitManager.getInstance();
  await quickExit.rehydrateFromStorage();
  const status = await DecoyPinManager.getInstance().readPinStatus();
  if (status === 'none' && quickExit.getConfig().enabled) {
    // The next start tries again.
    await quickExit.setEnabled(false).catch((error) => noteFailure('quick exit could not be saved as off', error));
  }
  return status;
}
