import { DecoyPinManager } from './DecoyPinManager';
import { QuickExitManager } from './QuickExitManager';

/**
 * Reads the gesture's settings anew and keeps it from leading to a calculator that nobody can leave. It is switched off
 * for good only when there is certainly no PIN; while that can't be read, it rests for this run.
 */
export async function armQuickExit(): Promise<'usable' | 'none' | 'unreadable'> {
  const quickExit = QuickExitManager.getInstance();
  await quickExit.rehydrateFromStorage();
  const status = await DecoyPinManager.getInstance().readPinStatus();
  if (status === 'none' && quickExit.getConfig().enabled) await quickExit.setEnabled(false);
  if (status === 'unreadable') quickExit.disarm();
  return status;
}
