// Reads what the list of cases shows, and keeps it current while it is looked at.
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  devPrivacyError,
  getPrivacySafeErrorReason,
  getPrivacySafeHttpStatus,
} from '~/core/diagnostics/privacyDiagnostics';
import { useOnline } from '~/core/onlineStatus';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { useAuth } from '~/features/session/AuthProvider';
import { CASES_TRACKER_COPY as COPY } from '~/i18n/casesCopy';
import { useToast } from '~/ui';
import { shieldForAMoment } from '~/ui/actions/SecondTapShield';
import { fetchCases } from '../caseApi';
import type { CaseRecord } from '../caseRecords';
import { useForegroundRefresh } from '../foregroundRefresh';
import { offlineSyncManager } from '../offlineSyncManager';
import type { SyncQueueItem } from '../syncQueueItem';

type Read = {
  drafts: ReportDraft[];
  cases: CaseRecord[];
  queue: SyncQueueItem[];
  draftError: string | null;
  remoteError: string | null;
  hasLocalFailed: boolean;
};
const NOTHING: Read = {
  drafts: [],
  cases: [],
  queue: [],
  draftError: null,
  remoteError: null,
  hasLocalFailed: false,
};

function noteFailure(message: string, error: unknown) {
  devPrivacyError(message, { reason: getPrivacySafeErrorReason(error), status: getPrivacySafeHttpStatus(error) });
}

export function useCaseTracker() {
  const { show } = useToast();
  const { isOnline, syncStatus, queueSize, syncNow } = useOnline();
  const isSignedIn = useAuth().session !== null;
  const [read, setRead] = useState(NOTHING);
  const [isLoading, setLoading] = useState(true);
  const [isRefreshing, setRefreshing] = useState(false);
  const loads = useRef(0);
  const change = (part: Partial<Read>) => setRead((before) => ({ ...before, ...part }));

  async function readDrafts() {
    try {
      change({ drafts: await draftStorage.getAllDrafts(), draftError: null, hasLocalFailed: false });
    } catch (error) {
      noteFailure('case tracker draft refresh failed', error);
      try {
        const drafts = await draftStorage.getAllDrafts();
        change({ drafts, draftError: COPY.draftsNotRefreshed, hasLocalFailed: false });
      } catch {
        change({ drafts: [], draftError: COPY.draftsNotRefreshed, hasLocalFailed: true });
      }
    }
  }

  async function readCases() {
    if (!isSignedIn) return change({ cases: [], remoteError: null });
    try {
      change({ cases: await fetchCases(), remoteError: null });
    } catch (error) {
      noteFailure('case tracker remote case refresh failed', error);
      change({ remoteError: COPY.remoteNotRefreshed });
    }
  }

  const readQueue = () => change({ queue: offlineSyncManager.getSyncQueueItems() });

  async function load({ isQuiet = false } = {}) {
    loads.current += 1;
    if (!isQuiet) setLoading(true);
    readQueue();
    await readDrafts();
    await readCases();
    readQueue();
    setLoading(false);
    loads.current -= 1;
  }

  // When a report on this phone gives way to the server's case, other buttons stand where its own were.
  const shown = read.cases.map(({ id, status }) => `${id} ${status}`).join();
  useEffect(() => {
    if (shown) shieldForAMoment();
  }, [shown]);

  const onFocus = useEffectEvent(() => void load());
  useFocusEffect(
    useCallback(() => {
      // The list depends on who is signed in.
      void isSignedIn;
      onFocus();
    }, [isSignedIn]),
  );

  const onDraftChange = useEffectEvent(() => {
    if (loads.current === 0) void load({ isQuiet: true });
  });
  useEffect(() => draftStorage.subscribe(() => onDraftChange()), []);

  const onQueueChange = useEffectEvent(readQueue);
  useEffect(() => {
    void [queueSize, syncStatus];
    onQueueChange();
  }, [queueSize, syncStatus]);

  useForegroundRefresh(isSignedIn && isOnline ? 'cases' : null, {
    active: () => loads.current === 0,
    fetch: fetchCases,
    apply: (cases) => change({ cases, remoteError: null }),
    unavailable: () => change({ remoteError: COPY.remoteOutdated }),
  });

  async function refresh() {
    setRefreshing(true);
    await load({ isQuiet: true });
    setRefreshing(false);
  }

  async function sync() {
    setRefreshing(true);
    try {
      await syncNow();
      await load({ isQuiet: true });
      show({ ...COPY.synced, variant: 'success' });
    } catch {
      show({ ...COPY.syncFailed, variant: 'error' });
    }
    setRefreshing(false);
  }

  return { ...read, isSignedIn, isLoading, isRefreshing, load, refresh, sync };
}
