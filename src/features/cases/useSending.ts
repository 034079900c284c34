// Tells every screen what waits to be sent, and lets it send a report. The queue's code is loaded only if reports may
// be sent.
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { isRuntimeConfigHydrated, subscribeToRuntimeConfig } from '~/core/config/runtimeConfig';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import type { OnlineStatus, SubmitRequest, SyncStatus } from '~/core/onlineStatus';
import { appState } from '~/phone/appState';
import { network } from '~/phone/network';
import { askWhetherReportsMayLeave, isCaseSubmissionEnabled, mayReportsWait } from './caseSubmission';
import { offlineSyncManager } from './offlineSyncManager';
import { needsAttention, waitsForDecision } from './syncQueueItem';

const SWITCH_CHECK_MS = 60_000;

type Queue = Pick<OnlineStatus, 'queueSize' | 'syncStatus' | 'syncMessage'>;
const NOTHING: Queue = { queueSize: 0, syncStatus: 'idle' };

/** What goes by itself, or with another try. */
const goingItems = () => offlineSyncManager.getSyncQueueItems().filter((item) => !waitsForDecision(item));

/** For moments when sending may work again. */
export async function sendWaitingReports(): Promise<void> {
  const mayLeave = isRuntimeConfigHydrated() ? await askWhetherReportsMayLeave() : isCaseSubmissionEnabled();
  if (mayLeave) offlineSyncManager.sendWaiting();
}

/** Runs what it is given, perhaps later, and returns how to end it. */
export type StartFollowing = (follow: () => () => void) => () => void;

/** Nothing may be sent before the server was first asked, so whether it may be is followed only when the start is over. */
export function useSending(startFollowing: StartFollowing): Omit<OnlineStatus, 'isOnline'> {
  /** Whether reports may leave now, or at least wait for that. */
  const [may, setMay] = useState<'leave' | 'wait' | null>(null);
  const [queue, setQueue] = useState(NOTHING);
  /** Stops listening to the queue, which is loaded only when needed. */
  const stopListening = useRef<(() => void) | null>(null);
  const isShown = useRef(false);

  useEffect(() => {
    isShown.current = true;
    const look = () => setMay(isCaseSubmissionEnabled() ? 'leave' : mayReportsWait() ? 'wait' : null);
    const stopFollowing = startFollowing(() => subscribeToRuntimeConfig(look));
    const timer = setInterval(look, SWITCH_CHECK_MS);
    const stopsWaiting = [
      network.onChange(({ isConnected }) => isConnected !== false && void sendWaitingReports()),
      appState.onChange((state) => state === 'active' && void sendWaitingReports()),
    ];
    return () => {
      isShown.current = false;
      stopFollowing();
      clearInterval(timer);
      for (const stop of stopsWaiting) stop();
      stopListening.current?.();
      stopListening.current = null;
    };
  }, [startFollowing]);

  function show(syncStatus?: SyncStatus) {
    if (!isShown.current) return;
    const now = {
      queueSize: goingItems().length,
      syncMessage: offlineSyncManager.getSyncQueueRecoveryMessage(),
    };
    setQueue((before) => {
      const next = { ...now, syncStatus: syncStatus ?? before.syncStatus };
      const isSame = (Object.keys(next) as (keyof Queue)[]).every((key) => next[key] === before[key]);
      return isSame ? before : next;
    });
  }

  async function attach(): Promise<void> {
    await offlineSyncManager.loadSyncQueue();
    if (isShown.current && !stopListening.current) {
      const stops = [
        // A run may end without success only because the line is down: then the report just waits.
        offlineSyncManager.addSyncCallback((status) =>
          show(status === 'error' && !goingItems().some(needsAttention) ? 'idle' : status),
        ),
        offlineSyncManager.followQueue(() => show()),
      ];
      stopListening.current = () => {
        for (const stop of stops) stop();
      };
    }
    show();
  }

  const onSwitchedOn = useEffectEvent(async () => {
    try {
      await attach();
      offlineSyncManager.sendWaiting();
    } catch (error) {
      noteFailure('sending queue could not be reached', error);
    }
  });
  useEffect(() => {
    if (may) void onSwitchedOn();
  }, [may]);

  return {
    ...queue,
    caseSubmissionEnabled: may !== null,

    async syncNow() {
      const tried = goingItems().map(({ id }) => id);
      show('syncing');
      const isOn = await askWhetherReportsMayLeave();
      if (!isOn && !stopListening.current) {
        setQueue(NOTHING);
        return tried.length === 0;
      }
      let hasFailed = false;
      try {
        await offlineSyncManager.startSync(true);
      } catch {
        // The queue remembers the reason and explains it in its status text.
        hasFailed = isOn;
      }
      const isDone = !hasFailed && goingItems().length === 0;
      show(isDone ? (isOn ? 'success' : 'idle') : 'error');
      // One that was refused again may wait for its person's decision by now, and isn't among those that go.
      return isDone && !offlineSyncManager.getSyncQueueItems().some(({ id }) => tried.includes(id));
    },

    async enqueueSubmit({ draftId, pathway, payload }: SubmitRequest) {
      if (!mayReportsWait()) return 'sending_off';
      await attach();
      await offlineSyncManager.sendReport({ ...payload, draftId, pathway });
      return 'queued';
    },
  };
}
