// Follows what became of a report while a screen shows it.
import { useEffect, useSyncExternalStore } from 'react';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { offlineSyncManager } from './offlineSyncManager';
import { getReportState, type ReportState, type SendingView } from './reportState';

const follow = (listener: () => void) => offlineSyncManager.followQueue(listener);
const look = () => offlineSyncManager.getSendingView();

/** The sending queue, for a list that asks `getReportState` about many reports. `null` until it could be read. */
export function useSendingView(): SendingView | null {
  const view = useSyncExternalStore(follow, look);
  useEffect(() => {
    if (!view) void offlineSyncManager.loadSyncQueue();
  }, [view]);
  return view;
}

/** `null` while it isn't known yet. The draft itself is the caller's to follow (`draftStorage.subscribe`). */
export function useReportState(draft: ReportDraft | null | undefined): ReportState | null {
  const view = useSendingView();
  return draft && view ? getReportState(draft, view) : null;
}
