// The state of the calculator and of the gesture that opens it.

import { DecoyPinManager, type DecoyPinStorageStatus, type ExitAuthStatus } from '~/core/decoyPin/DecoyPinManager';
import { armQuickExit } from './armQuickExit';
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

/**
 * Rejects as soon as one of the four reads rejects, so a caller never gets half of the facts.
 */
export async function readDecoyFacts(): Promise<DecoyFacts> {
  const manager = DecoyPinManager.getInstance();
  const [status, hasPin, storage, exitAuth] = await Promise.all([
    armQuickExit(),
    manager.hasPinConfigured(),
    manager.getStorageStatus(),
    manager.getExitAuthStatus(),
  ]);
  // Read only after the await, because armQuickExit reloads the gesture's settings and may switch
  // it off. With 'none' the gesture counts as off even if that could not be saved; with
  // 'unreadable' its own setting decides.
  const isGestureOn = status !== 'none' && QuickExitManager.getInstance().isQuickExitEnabled();
  return { hasPin, storage, exitAuth, canUnlock: status === 'usable', isGestureOn };
}
