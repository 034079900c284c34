// Backup, restore, export, deletion and leaving touch everything on the phone, so only one of them runs at a time.
import { useSyncExternalStore } from 'react';
import { createListeners } from './createListeners';

export type PrivacyTask = 'backup' | 'restore' | 'export' | 'delete' | 'leave';

export class PrivacyTaskBusyError extends Error {
  override name = 'PrivacyTaskBusyError';

  constructor() {
    super('Another privacy action is still running. Nothing was changed. Please try again when it has ended.');
  }
}

let running: PrivacyTask | null = null;
const listeners = createListeners();

function setRunning(task: PrivacyTask | null) {
  running = task;
  listeners.tell();
}

/** Returns the function that ends the task, or `null` if another one is running. */
export function beginPrivacyTask(task: PrivacyTask): (() => void) | null {
  if (running) return null;
  setRunning(task);
  let hasEnded = false;
  return () => {
    if (!hasEnded) setRunning(null);
    hasEnded = true;
  };
}

export async function runPrivacyTask<T>(task: PrivacyTask, work: () => Promise<T>): Promise<T> {
  const end = beginPrivacyTask(task);
  if (!end) throw new PrivacyTaskBusyError();
  try {
    return await work();
  } finally {
    end();
  }
}

/** For what must not be refused: it waits until the running task has ended. */
export async function runNextPrivacyTask<T>(task: PrivacyTask, work: () => Promise<T>): Promise<T> {
  while (running) {
    await new Promise<void>((resolve) => {
      const stop = listeners.add(() => {
        stop();
        resolve();
      });
    });
  }
  return runPrivacyTask(task, work);
}

export function useRunningPrivacyTask(): PrivacyTask | null {
  return useSyncExternalStore(listeners.add, () => running);
}
