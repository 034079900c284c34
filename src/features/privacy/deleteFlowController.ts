// The steps from "Delete now" to the end of the deletion. There is one for the whole app, so it continues whatever
// screen is open. The wish is stored at once: only "Undo" takes it back, and a closed app goes on at its next start.
import { createListeners } from '~/core/createListeners';
import { beginPrivacyTask } from '~/core/privacyTask';
import { offlineSyncManager } from '~/features/cases/offlineSyncManager';
import { appState } from '~/phone/appState';
import type { PrivacyDeleteReport } from './deleteLocalPrivacyData';
import { deleteAndTell, dropDeleteWish, keepDeleteWish } from './deleteOutcome';

export type PrivacyDeleteFlowSnapshot = {
  status: 'idle' | 'countdown' | 'deleting' | 'completed' | 'failed';
  /** Whole seconds; 0 unless counting down. */
  countdownRemaining: number;
  result?: PrivacyDeleteReport;
  error?: unknown;
};
type Listener = (snapshot: PrivacyDeleteFlowSnapshot) => void;

const COUNTDOWN_SECONDS = 10;
const SECOND = 1000;

export function createPrivacyDeleteFlowController({
  pauseForPrivacyDelete = () => offlineSyncManager.pauseForPrivacyDelete(),
  resumeAfterPrivacyDeleteCancel = () => offlineSyncManager.resumeAfterPrivacyDeleteCancel(),
  deleteLocalData = () => deleteAndTell(),
  countdownSeconds = COUNTDOWN_SECONDS,
}: {
  pauseForPrivacyDelete?: () => void;
  resumeAfterPrivacyDeleteCancel?: () => void;
  deleteLocalData?: () => Promise<PrivacyDeleteReport>;
  countdownSeconds?: number;
} = {}) {
  let snapshot: PrivacyDeleteFlowSnapshot = { status: 'idle', countdownRemaining: 0 };
  let timer: ReturnType<typeof setTimeout> | undefined;
  let endTask = () => {};
  let stopWatching = () => {};
  const listeners = createListeners<[snapshot: PrivacyDeleteFlowSnapshot]>();

  function show(next: PrivacyDeleteFlowSnapshot) {
    snapshot = next;
    listeners.tell({ ...next });
  }

  function countDown(countdownRemaining: number) {
    show({ status: 'countdown', countdownRemaining });
    timer = setTimeout(() => {
      if (countdownRemaining > 1) countDown(countdownRemaining - 1);
      else void run();
    }, SECOND);
  }

  async function run() {
    clearTimeout(timer);
    stopWatching();
    show({ status: 'deleting', countdownRemaining: 0 });
    let end: PrivacyDeleteFlowSnapshot;
    try {
      end = { status: 'completed', countdownRemaining: 0, result: await deleteLocalData() };
    } catch (error) {
      resumeAfterPrivacyDeleteCancel();
      end = { status: 'failed', countdownRemaining: 0, error };
    }
    endTask();
    show(end);
  }

  return {
    getSnapshot: () => ({ ...snapshot }),

    /** Calls the listener at once with the current state. */
    subscribe(listener: Listener): () => void {
      const stop = listeners.add(listener);
      listener({ ...snapshot });
      return stop;
    },

    /** Returns false while this or another task that uses all data is running. */
    startCountdown(): boolean {
      const end = beginPrivacyTask('delete');
      if (!end) return false;
      endTask = end;
      pauseForPrivacyDelete();
      void keepDeleteWish();
      // Whoever leaves now counts on it, and Android may not let the countdown go on.
      stopWatching = appState.onChange((state) => {
        if (state === 'background') void run();
      });
      countDown(Math.max(1, countdownSeconds));
      return true;
    },

    /** Returns false if it is too late or nothing is running. */
    cancelCountdown(): boolean {
      if (snapshot.status !== 'countdown') return false;
      clearTimeout(timer);
      stopWatching();
      void dropDeleteWish();
      resumeAfterPrivacyDeleteCancel();
      endTask();
      show({ status: 'idle', countdownRemaining: 0 });
      return true;
    },

    resetTerminalState(): void {
      if (snapshot.status === 'completed' || snapshot.status === 'failed') {
        show({ status: 'idle', countdownRemaining: 0 });
      }
    },
  };
}

export const privacyDeleteFlowController = createPrivacyDeleteFlowController();
