import { LocalBackupError } from './backupError';

/** The steps in their order; not every task has all of them. */
export type BackupStep = 'reading' | 'deriving' | 'locking' | 'unlocking' | 'checking' | 'writing';

export type BackupProgress = {
  onStep?: ((step: BackupStep) => void) | undefined;
  /** Cancels the work. Once it is "writing" this has no effect. */
  signal?: AbortSignal | undefined;
};

/** Starts a step, and throws if the person cancels it. */
export async function runStep<T>({ onStep, signal }: BackupProgress, step: BackupStep, work: () => Promise<T>) {
  assertWanted(signal);
  onStep?.(step);
  // Gives the screen time to show the step before the phone is busy.
  await new Promise((resolve) => setTimeout(resolve, 0));
  const result = await work();
  if (step !== 'writing') assertWanted(signal);
  return result;
}

function assertWanted(signal: AbortSignal | undefined) {
  if (signal?.aborted) throw new LocalBackupError('cancelled', 'The action was cancelled. Nothing was written.');
}
