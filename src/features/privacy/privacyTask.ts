// Backup, restore, export and deletion touch everything on the phone, so only one of them runs at a time.

import { useSyncExternalStore } from 'react';
import { createListeners } from '~/core/createListeners';

export type PrivacyTask = 'backup' | 'restore' | 'export' | 'delete';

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

export function useRunningPrivacyTask(): PrivacyTask | null {
  return useSyncExternalStore(subscribe, () => running);
}

function subscribe(listener: () => void) {
  return listeners.add(listener);
}
