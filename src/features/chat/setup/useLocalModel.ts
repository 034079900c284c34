// Follows the model on the phone for as long as the chat is there, and loads one that is saved.
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { getLocalAssistantDescriptor } from '~/features/localAi/assistant/activeModel';
import {
  getLocalAssistantStatus,
  type LocalAssistantStatus,
  subscribeToAssistantState,
} from '~/features/localAi/assistant/assistantStatus';
import {
  hydrateLocalAssistantPreparationState,
  pauseLocalAssistantPreparation,
  refreshLocalAssistantStatus,
  setLocalAssistantForegroundActive,
  startAutomaticLocalAssistantPreparation,
} from '~/features/localAi/assistant/preparation';
import { loadLocalAiDeviceFacts } from '~/features/localAi/deviceFacts';
import { localAssistantConfig } from '~/features/localAi/localAssistantConfig';
import { checkAiPilotInterruptions } from '~/features/localAi/pilot/pilotDiagnostics';
import { captureMeasurementEvent } from '~/features/measurement/measurement';
import { appState } from '~/phone/appState';
import { NO_ESTIMATE, updateDownloadEstimate } from './downloadEstimate';
import { formatRemainingDownloadTime } from './formatRemainingDownloadTime';
import type { LocalModelFacts } from './localModelLabels';

const { enabled } = localAssistantConfig;

export type LocalModel = LocalModelFacts & {
  descriptor: ReturnType<typeof getLocalAssistantDescriptor>;
  /** The first look at the phone has ended. */
  isHydrated: boolean;
  onPreparationProgress: (percent: number) => void;
};

/**
 * Reports from the subscription and the results of `look` both pass through `follow`, which keeps
 * status, percentage and time left in step. `look` runs at the start and each time the app comes
 * back to the foreground; leaving the foreground or the chat pauses a running download.
 */
export function useLocalModel(): LocalModel {
  const [descriptor] = useState(getLocalAssistantDescriptor);
  const [status, setStatus] = useState(getLocalAssistantStatus);
  const [percent, setPercent] = useState(() => getLocalAssistantStatus().percent);
  // Where the assistant is disabled no first look takes place, so nothing would set this to true
  // later.
  const [isHydrated, setHydrated] = useState(!enabled);
  const [timeLeft, setTimeLeft] = useState<string>();
  // Each estimate builds on the one before it. It is kept in a ref because only the formatted time
  // has to redraw the screen.
  const estimate = useRef(NO_ESTIMATE);
  const isProgressNoted = useRef(false);

  // Sends the 'started' event at most once while the chat is there, at the first percentage above
  // 0. A report of 0 moves the percentage but sends nothing.
  function onPreparationProgress(now: number) {
    if (now > 0 && !isProgressNoted.current) {
      isProgressNoted.current = true;
      captureMeasurementEvent({
        name: 'ai_preparation',
        screenId: 'chat-legal-aid',
        taskId: 'ai-setup',
        outcome: 'started',
      });
    }
    setPercent(now);
  }

  const follow = useEffectEvent((next: LocalAssistantStatus) => {
    estimate.current = updateDownloadEstimate(estimate.current, next, Date.now());
    setTimeLeft(formatRemainingDownloadTime(estimate.current.secondsLeft));
    setPercent(next.percent);
    // A download reports every piece, but the screen is redrawn only for visible changes.
    setStatus((held) => (isSame(held, next) ? held : next));
  });

  const look = useEffectEvent(async (isWanted: () => boolean) => {
    await hydrateLocalAssistantPreparationState();
    const found = await refreshLocalAssistantStatus();
    // The chat may have closed during the two waits above; then nothing is shown and no model is
    // loaded.
    if (!isWanted()) return;
    follow(found);
    // Only a model that is already saved is prepared from here. One that is missing or partly
    // downloaded waits for the person's choice.
    if (found.state === 'downloaded' && found.modelDownloaded) {
      await startAutomaticLocalAssistantPreparation(onPreparationProgress);
    }
  });

  useEffect(() => {
    void loadLocalAiDeviceFacts();
    checkAiPilotInterruptions();
  }, []);

  useEffect(() => {
    if (!enabled) return;
    let isShown = true;
    const isWanted = () => isShown;
    const note = (error: unknown) => noteFailure('local assistant status refresh failed', error);
    // Subscribes before the first look, so that a change during the look is not missed.
    const stopStatus = subscribeToAssistantState((next) => follow(next));
    let isActive = appState.current() === 'active';
    void setLocalAssistantForegroundActive(isActive);
    // The catch stands before the finally, so a failed look also counts as ended and the screen
    // doesn't wait for it forever.
    look(isWanted)
      .catch(note)
      .finally(() => isShown && setHydrated(true));
    const stopAppState = appState.onChange((next) => {
      // Only the crossing between active and not active counts. In 'active', 'inactive',
      // 'background' the pause comes at the first step, and the second does nothing.
      const wasActive = isActive;
      isActive = next === 'active';
      if (wasActive && !isActive) pauseForNonForeground().catch(note);
      if (!wasActive && isActive) {
        void setLocalAssistantForegroundActive(true);
        look(isWanted).catch(note);
      }
    });
    return () => {
      // Set before the rest, so that a look still under way stops at its next check of `isWanted`.
      isShown = false;
      stopStatus();
      stopAppState();
      pauseForNonForeground().catch(note);
    };
  }, []);

  return {
    enabled,
    appReady: descriptor.appReady,
    label: descriptor.label,
    descriptor,
    status,
    percent,
    timeLeft: status.state === 'downloading' ? timeLeft : undefined,
    isHydrated,
    onPreparationProgress,
  };
}

/** Otherwise a download would continue unseen and keep the screen on. */
async function pauseForNonForeground(): Promise<void> {
  await setLocalAssistantForegroundActive(false);
  if (getLocalAssistantStatus().state === 'downloading') await pauseLocalAssistantPreparation();
}

/**
 * Compares the joined text of five fields, such as 'downloading,41,,false,true'. Null and
 * undefined both become empty there and count as equal, and a change in a field that is not listed
 * leaves the held status in place.
 */
function isSame(one: LocalAssistantStatus, other: LocalAssistantStatus): boolean {
  const seen = ({ state, percent, error, modelDownloaded, resumable }: LocalAssistantStatus) =>
    [state, percent, error, modelDownloaded, resumable].join();
  return seen(one) === seen(other);
}
