// Tells every screen what waits to be sent, and lets it send a report. The queue's code is loaded only if reports may
// be sent.
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { subscribeToRuntimeConfig } from '~/core/config/runtimeConfig';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import type { OnlineStatus, SubmitRequest, SyncStatus } from '~/core/onlineStatus';
import { randomText } from '~/features/drafts/files/randomText';
import { isCaseSubmissionEnabled } from './caseSubmission';
import type { OfflineSyncManager } from './offlineSyncManager';

const SWITCH_CHECK_MS = 60_000;
const MAX_RETRIES = 3;

type Queue = Pick<OnlineStatus, 'queueSize' | 'syncStatus' | 'syncMessage'>;
const NOTHING: Queue = { queueSize: 0, syncStatus: 'idle' };

async function loadManager(): Promise<OfflineSyncManager> {
  const { offlineSyncManager }: typeof import('./offlineSyncManager') = require('./offlineSyncManager');
  return offlineSyncManager;
}

/** For moments when sending may work again. */
export async function sendWaitingReports(): Promise<void> {
  if (isCaseSubmissionEnabled()) (await loadManager()).sendWaiting();
}

/** Runs what it is given, perhaps later, and returns how to end it. */
export type StartFollowing = (follow: () => () => void) => () => void;

/** Nothing may be sent before the server was first asked, so whether it may be is followed only when the start is over. */
export function useSending(startFollowing: StartFollowing): Omit<OnlineStatus, 'isOnline'> {
  const [caseSubmissionEnabled, setEnabled] = useState(false);
  const [queue, setQueue] = useState(NOTHING);
  /** Stops listening to the queue, which is loaded only when needed. */
  const stopListening = useRef<(() => void) | null>(null);
  const isShown = useRef(false);

  useEffect(() => {
    isShown.current = true;
    const look = () => setEnabled(isCaseSubmissionEnabled());
    const stopFollowing = startFollowing(() => subscribeToRuntimeConfig(look));
    const timer = setInterval(look, SWITCH_CHECK_MS);
    return () => {
      isShown.current = false;
      stopFollowing();
      clearInterval(timer);
      stopListening.current?.();
      stopListening.current = null;
    };
  }, [startFollowing]);

  function show(manager: OfflineSyncManager, syncStatus?: SyncStatus) {
    if (!isShown.current) return;
    const now = { queueSize: manager.getSyncQueueSize(), syncMessage: manager.getSyncQueueRecoveryMessage() };
    setQueue((before) => ({ ...now, syncStatus: syncStatus ?? before.syncStatus }));
  }

  async function attach(): Promise<OfflineSyncManager> {
    const manager = await loadManager();
    await manager.loadSyncQueue();
    if (isShown.current) stopListening.current ??= manager.addSyncCallback((status) => show(manager, status));
    show(manager);
    return manager;
  }

  const onSwitchedOn = useEffectEvent(async () => {
    try {
      (await attach()).sendWaiting();
    } catch (error) {
      noteFailure('sending queue could not be reached', error);
    }
  });
  useEffect(() => {
    if (caseSubmissionEnabled) void onSwitchedOn();
  }, [caseSubmissionEnabled]);

  return {
    ...queue,
    caseSubmissionEnabled,

    async syncNow() {
      const isOn = isCaseSubmissionEnabled();
      if (!isOn && !stopListening.current) return setQueue(NOTHING);
      const manager = await loadManager();
      if (isOn) show(manager, 'syncing');
      let hasFailed = false;
      try {
        await manager.startSync(true);
      } catch {
        // The queue remembers the reason and explains it in its status text.
        hasFailed = isOn;
      }
      const isLeft = manager.getSyncQueueSize() > 0;
      show(manager, hasFailed || isLeft ? 'error' : isOn ? 'success' : 'idle');
    },

    async enqueueSubmit({ draftId, pathway, payload }: SubmitRequest) {
      if (!isCaseSubmissionEnabled()) return 'sending_off';
      try {
        const manager = await attach();
        await manager.addToSyncQueue({
          id: `submit_${Date.now()}_${randomText(6)}`,
          type: 'submit',
          data: { ...payload, draftId, pathway },
          maxRetries: MAX_RETRIES,
        });
        show(manager);
        return 'queued';
      } catch (error) {
        noteFailure('report could not be queued', error);
        throw error;
      }
    },
  };
}
