// The state of the assistant on the phone, for everything that shows it.

import { registerAppResetHandler } from '~/core/appReset';
import { createListeners } from '~/core/createListeners';

export type LocalAssistantState =
  | 'idle'
  | 'checking'
  | 'downloading'
  | 'verifying'
  | 'configuring'
  /** The file is complete and verified, but the model is not loaded. */
  | 'downloaded'
  /** The model is loaded and has answered: replies can run. */
  | 'ready'
  | 'error';

export type LocalAssistantStatus = {
  state: LocalAssistantState;
  percent: number;
  /** To be shown as it stands. */
  error?: string;
  modelDownloaded: boolean;
  resumable: boolean;
  receivedBytes?: number;
  totalBytes?: number;
};

type Listener = (status: LocalAssistantStatus) => void;

const PREPARING: readonly LocalAssistantState[] = ['checking', 'downloading', 'verifying', 'configuring'];

const NOTHING_YET: LocalAssistantStatus = { state: 'idle', percent: 0, modelDownloaded: false, resumable: false };

let status = NOTHING_YET;
const listeners = createListeners<[status: LocalAssistantStatus]>();

/** Calls the listener at once, and on every change until the returned function is called. */
export function subscribeToAssistantState(listener: Listener): () => void {
  const stop = listeners.add(listener);
  listener({ ...status });
  return stop;
}

export function getLocalAssistantStatus(): LocalAssistantStatus {
  return { ...status };
}

export function isPreparing({ state } = status): boolean {
  return PREPARING.includes(state);
}

/** Fields that the change doesn't name keep their value, except the error, which is cleared. */
export function emitState(change: Partial<LocalAssistantStatus> & { state: LocalAssistantState }): void {
  status = { ...status, error: undefined, ...change };
  listeners.tell({ ...status });
}

/** The model is loaded and has answered. */
export function emitReady(change: Partial<LocalAssistantStatus> = {}): void {
  emitState({ state: 'ready', percent: 100, modelDownloaded: true, resumable: false, ...change });
}

/** The model may not run, and none of its files are on the phone. */
export function emitWithheld(error: string, totalBytes: number): void {
  emitState({ ...NOTHING_YET, state: 'error', receivedBytes: 0, totalBytes, error });
}

// The model is deleted together with everything else.
registerAppResetHandler((reason) => {
  if (reason === 'privacy-delete') emitState({ ...NOTHING_YET, receivedBytes: undefined, totalBytes: undefined });
});
