/*
 * Shows a passing toast about the waiting queue, the missing sign-in or the lost connection. An
 * effect runs when one of these changes and picks one notice at most. A ref holds the key and
 * toast id of the last one, by which a repeat is held back and an outdated toast is taken down.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import { useOnline } from '~/core/onlineStatus';
import { CASES_TRACKER_COPY as COPY, SYNC_RECOVERY_COPY } from '~/i18n/casesCopy';
import { REPORT_OFFLINE_COPY } from '~/i18n/reportOfflineCopy';
import { useToast } from '~/ui';

const NOTICE_MS = 5000;

/** Says once why the list may be incomplete, unless a banner already does. */
export function useCaseNotice({ isSignedIn, hasBanner }: { isSignedIn: boolean; hasBanner: boolean }) {
  'use no memo';
  const { show, dismiss } = useToast();
  const { isOnline, queueSize, syncStatus, syncMessage } = useOnline();
  const last = useRef<{ key: string; id: string } | null>(null);
  const queueText = syncMessage ?? SYNC_RECOVERY_COPY.waiting(queueSize);
  const isWaiting = queueSize > 0 && syncStatus !== 'error' && !syncMessage;

  const tell = useEffectEvent(() => {
    const notice = pickNotice();
    // The ref is not cleared when there is nothing to tell, so going offline, online and offline
    // again gives one toast, not two.
    if (notice?.key === last.current?.key) return;
    // What it said is no longer true.
    if (last.current) dismiss(last.current.id);
    if (!notice) return;
    const { key, ...request } = notice;
    last.current = { key, id: show({ ...request, duration: NOTICE_MS }) };
  });

  function pickNotice() {
    // The order is the priority: a waiting queue is told before a missing sign-in, and that before
    // being offline.
    if (hasBanner) return null;
    if (isWaiting) {
      return { key: `queue:${queueText}`, title: COPY.notices.queued, message: queueText, variant: 'info' } as const;
    }
    if (!isSignedIn) {
      const { savedOnPhoneTitle: title, savedOnPhoneBody: message } = REPORT_OFFLINE_COPY;
      return { key: 'saved-on-phone', title, message, variant: 'info' } as const;
    }
    const { offlineTitle: title, offlineBody: message } = COPY.notices;
    return isOnline ? null : ({ key: 'offline', title, message, variant: 'warning' } as const);
  }

  useEffect(() => {
    void [hasBanner, isSignedIn, isOnline, queueText, isWaiting];
    tell();
  }, [hasBanner, isSignedIn, isOnline, queueText, isWaiting]);
}
