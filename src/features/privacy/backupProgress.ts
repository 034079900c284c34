import { LocalBackupError } from './backupError';

/** In the order in which they come, each only where it belongs. */
export type BackupStep = 'reading' | 'deriving' | 'locking' | 'unlocking' | 'checking' | 'writing';

export type BackupProgress = {
  onStep?: ((step: BackupStep) => void) | undefined;
  /** Ends the work at once; from "writing" on it changes nothing. */
  signal?: AbortSignal | undefined;
};

/** Begins the step, and gives up on it as soon as the person does. */
export async function runStep<T>({ onStep, signal }: BackupProgress, step: BackupStep, work: () => Promise<T>) {
  assertWanted(signal);
  onStep?.(step);
  // So that the screen shows the step before the phone is busy with it.
  await new Promise((resolve) => setTimeout(resolve, 0));
  const result = await work();
  if (step !== 'writing') assertWanted(signal);
  return result;
}

function assertWanted(signal: AbortSignal | undefined) {
  if (signal?.aborted) throw new LocalBackupError('cancelled', 'The action was cancelled. Nothing was written.');
}
