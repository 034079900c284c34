// How the calculator and the gesture that opens it stand on this phone.
import { DecoyPinManager, type DecoyPinStorageStatus, type ExitAuthStatus } from './DecoyPinManager';
import { QuickExitManager } from './QuickExitManager';

export type DecoyFacts = {
  hasPin: boolean;
  /** `null` while unknown. */
  storage: DecoyPinStorageStatus | null;
  exitAuth: ExitAuthStatus | null;
  canUnlock: boolean;
  isGestureOn: boolean;
};

export const NOTHING_KNOWN: DecoyFacts = {
  hasPin: false,
  storage: null,
  exitAuth: null,
  canUnlock: false,
  isGestureOn: false,
};

export async function readDecoyFacts(): Promise<DecoyFacts> {
  const manager = DecoyPinManager.getInstance();
  const [status, hasPin, storage, exitAuth] = await Promise.all([
    armQuickExit(),
    manager.hasPinConfigured(),
    manager.getStorageStatus(),
    manager.getExitAuthStatus(),
  ]);
  const { enabled } = QuickExitManager.getInstance().getConfig();
  return { hasPin, storage, exitAuth, canUnlock: status === 'usable', isGestureOn: enabled };
}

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
