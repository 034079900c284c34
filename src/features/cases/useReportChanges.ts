import { useEffect, useEffectEvent } from 'react';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { joinSaves } from '~/features/drafts/store/joinSaves';
import { isGuestHere } from '~/features/session/ownedApiToken';
import { offlineSyncManager } from './offlineSyncManager';
import type { SendingView } from './state/reportState';

/**
 * Calls back whenever a report or the sending queue has changed, to read both again. Of the changes that come during a read
 * only the last one counts: a hundred reports deleted at once are not read a hundred times.
 */
export function useReportChanges(read: () => unknown): void {
  const readNow = useEffectEvent(read);
  useEffect(() => {
    const onChange = joinSaves(async () => readNow());
    if (!offlineSyncManager.getSendingView()) void offlineSyncManager.loadSyncQueue();
    const ends = [draftStorage.subscribe(() => void onChange()), offlineSyncManager.followQueue(() => void onChange())];
    return () => {
      for (const end of ends) end();
    };
  }, []);
}

/**
 * The queue is looked at first: a report leaves it only after its arrival was noted, so that one just sent is never called
 * unsent for a moment.
 */
export async function readWithSending<Value>(
  read: () => Promise<Value>,
): Promise<{ value: Value; sending: SendingView | null }> {
  const sending = offlineSyncManager.getSendingView();
  return { value: await read(), sending: sending && { ...sending, isGuest: isGuestHere() } };
}
