// Reads what the list of cases shows, and keeps it current while it is looked at.
import { useFocusEffect, useIsFocused } from '@react-navigation/native';
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  devPrivacyError,
  getPrivacySafeErrorReason,
  getPrivacySafeHttpStatus,
} from '~/core/diagnostics/privacyDiagnostics';
import { useOnline } from '~/core/onlineStatus';
import { lookUntilRead } from '~/core/storage/readAgain';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { useAuth } from '~/features/session/AuthProvider';
import { CASES_TRACKER_COPY as COPY } from '~/i18n/casesCopy';
import { useToast } from '~/ui';
import { shieldForAMoment } from '~/ui/actions/SecondTapShield';
import { fetchCases } from '../caseApi';
import type { CaseRecord } from '../caseRecords';
import { useForegroundRefresh } from '../foregroundRefresh';
import type { SendingView } from '../state/reportState';
import { readWithSending, useReportChanges } from '../useReportChanges';

type Read = {
  drafts: ReportDraft[];
  cases: CaseRecord[];
  /** `null` until the queue was read. */
  sending: SendingView | null;
  draftError: string | null;
  remoteError: string | null;
  hasLocalFailed: boolean;
};
const NOTHING: Read = {
  drafts: [],
  cases: [],
  sending: null,
  draftError: null,
  remoteError: null,
  hasLocalFailed: false,
};

function noteFailure(message: string, error: unknown) {
  devPrivacyError(message, { reason: getPrivacySafeErrorReason(error), status: getPrivacySafeHttpStatus(error) });
}

export function useCaseTracker() {
  'use no memo';
  const { show, dismiss } = useToast();
  /** What the last try came to. The next one ends it. */
  const result = useRef('');
  const { isOnline, syncNow } = useOnline();
  const isFocused = useIsFocused();
  const isSignedIn = useAuth().session !== null;
  const [read, setRead] = useState(NOTHING);
  const [isLoading, setLoading] = useState(true);
  const [isRefreshing, setRefreshing] = useState(false);
  const loads = useRef(0);
  /** Increases with each read, so that an older one that finishes later is ignored. */
  const draftReads = useRef(0);
  const change = (part: Partial<Read>) => setRead((before) => ({ ...before, ...part }));

  async function readDrafts() {
    draftReads.current += 1;
    const own = draftReads.current;
    const apply = (part: Partial<Read>) => own === draftReads.current && change(part);
    const readAll = () => readWithSending(() => draftStorage.getAllDrafts());
    try {
      const { value: drafts, sending } = await readAll();
      apply({ drafts, sending, draftError: null, hasLocalFailed: false });
    } catch (error) {
      noteFailure('case tracker draft refresh failed', error);
      try {
        const { value: drafts, sending } = await readAll();
        apply({ drafts, sending, draftError: COPY.draftsNotRefreshed, hasLocalFailed: false });
      } catch {
        // What was read before stays on screen.
        apply({ draftError: COPY.draftsNotRefreshed, hasLocalFailed: true });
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

  async function load({ isQuiet = false } = {}) {
    loads.current += 1;
    if (!isQuiet) setLoading(true);
    await readDrafts();
    await readCases();
    setLoading(false);
    loads.current -= 1;
  }

  // When a report on this phone goes on its way, or gives way to the server's case, other buttons stand where its own were.
  const shown = [
    ...read.cases.map(({ id, status }) => `${id} ${status}`),
    ...(read.sending?.items ?? []).map(({ id, blockedReason }) => `${id} ${blockedReason}`),
  ].join();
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

  const readAgain = useEffectEvent(() => void readDrafts());
  useEffect(() => {
    if (!read.hasLocalFailed || !isFocused) return;
    return lookUntilRead(
      () => draftStorage.getAllDrafts(),
      () => readAgain(),
    );
  }, [read.hasLocalFailed, isFocused]);

  // Below another screen it would read every report at each typed word. It reads them when it comes back.
  useReportChanges(() => isFocused && readDrafts());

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
    dismiss(result.current);
    const isDone = await syncNow();
    await load({ isQuiet: true });
    result.current = show(isDone ? { ...COPY.synced, variant: 'success' } : { ...COPY.syncFailed, variant: 'error' });
    setRefreshing(false);
  }

  return { ...read, isSignedIn, isLoading, isRefreshing, load, refresh, sync };
}
