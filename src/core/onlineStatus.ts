// The connection and the sending queue, as screens see them. This file doesn't import the sending code, which fills
// these values.
import { createContext, useContext } from 'react';

export type SyncStatus = 'idle' | 'syncing' | 'success' | 'error';

export type SubmitRequest = {
  draftId: string;
  /** How the person agreed to have it sent. */
  pathway: 'save-private' | 'anonymous-map' | 'referral' | 'escalate';
  payload?: Record<string, unknown>;
};

export type OnlineStatus = {
  /** True until the network says otherwise. */
  isOnline: boolean;
  /** Reports waiting to be sent. */
  queueSize: number;
  syncStatus: SyncStatus;
  /** One sentence about what waits; none when nothing does. */
  syncMessage?: string;
  /** Whether reports may be sent, or wait for that until the server answers. */
  caseSubmissionEnabled: boolean;
  /** Sends what waits, now; never fails. Gives `false` if something is still here that should have gone. */
  syncNow(): Promise<boolean>;
  /** "sending_off": nothing was queued, the report stays on this phone. */
  enqueueSubmit(report: SubmitRequest): Promise<'queued' | 'sending_off'>;
};

/** For components that show the status but can't send. */
export const NOTHING_TO_SEND: OnlineStatus = {
  isOnline: true,
  queueSize: 0,
  syncStatus: 'idle',
  caseSubmissionEnabled: false,
  syncNow: async () => true,
  enqueueSubmit: async () => 'sending_off',
};

export const OnlineStatusContext = createContext<OnlineStatus | null>(null);

export function useOnline(): OnlineStatus {
  const status = useContext(OnlineStatusContext);
  if (!status) throw new Error('useOnline must be used within OnlineProvider');
  return status;
}
