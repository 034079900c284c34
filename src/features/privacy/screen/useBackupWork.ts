/*
 * Runs one piece of backup or restore work at a time and turns its reported steps into what a
 * dialog shows. The abort controller marks that work is under way, and the step drives the status
 * text and whether cancelling is allowed.
 */
import { useEffect, useRef, useState } from 'react';
import { failureMessage } from '~/core/storage/failureMessage';
import { BACKUP_COPY as COPY } from '~/i18n/privacyCopy';
import { LocalBackupError } from '../backupError';
import type { BackupProgress, BackupStep } from '../backupProgress';

/** Follows one backup or restore, and stops it when the person cancels or leaves. */
export function useBackupWork() {
  // Null means idle. "starting" covers the time before the first reported step: it counts as
  // running and can be cancelled, but has no status text.
  const [step, setStep] = useState<BackupStep | 'starting' | null>(null);
  // A ref and not state, because a second call of run must see it at once, before any new render.
  const stop = useRef<AbortController | null>(null);
  useEffect(() => () => stop.current?.abort(), []);

  async function run(work: (progress: BackupProgress) => Promise<void>) {
    if (stop.current) return;
    const controller = new AbortController();
    stop.current = controller;
    setStep('starting');
    try {
      await work({ onStep: setStep, signal: controller.signal });
    } finally {
      // Also reached when the work throws; otherwise run would refuse all later calls. The error
      // itself goes on to the caller.
      stop.current = null;
      setStep(null);
    }
  }

  return {
    run,
    isRunning: step !== null,
    status: step === null || step === 'starting' ? '' : COPY.steps[step],
    canCancel: step !== null && step !== 'writing',
    cancel: () => stop.current?.abort(),
  };
}

/** The message for a failed backup or restore. */
export function getBackupErrorMessage(error: unknown): string {
  // A code without a text in COPY.errors falls back to the error's own message.
  if (error instanceof LocalBackupError) {
    const known: Partial<Record<string, string>> = COPY.errors;
    return known[error.code] ?? error.message;
  }
  return failureMessage(error, COPY.actionFailed);
}
