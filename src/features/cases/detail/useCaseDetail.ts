// Reads one record and keeps it current: a case from the server or its saved copy, or a report of this phone.
import { useFocusEffect, useIsFocused } from '@react-navigation/native';
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { noteFailure, warnOfFailure } from '~/core/diagnostics/noteFailure';
import { useOnline } from '~/core/onlineStatus';
import { lookUntilRead } from '~/core/storage/readAgain';
import { isValidUuid } from '~/core/uuid';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { getPathwayOf, hasCase } from '~/features/drafts/record/reportCases';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { NotSignedInError } from '~/features/session/ownedApiToken';
import { CASE_DETAIL_LOAD_COPY, CASE_SCREEN_COPY as COPY } from '~/i18n/casesCopy';
import { useToast } from '~/ui';
import { shieldForAMoment } from '~/ui/actions/SecondTapShield';
import { fetchCaseDetail } from '../caseApi';
import {
  getCaseDetailCacheGeneration,
  readCachedCaseDetail,
  removeCachedCaseDetail,
  saveCachedCaseDetail,
} from '../caseDetailCache';
import type { CaseAttachment, CaseDetail, CaseEvent, CaseRecord } from '../caseRecords';
import { useForegroundRefresh } from '../foregroundRefresh';
import { buildLocalCaseRecordFromDraft } from '../localCase';
import type { SendingView } from '../state/reportState';
import { readWithSending, useReportChanges } from '../useReportChanges';
import { type CaseAdditionalInfoEntry, getCaseAdditionalInfo, newestFirst } from './caseAdditionalInfo';
import { type CaseDetailLoadKind, decideCaseDetailLoad } from './caseDetailLoad';

type Shown = {
  record: CaseRecord | null;
  attachments: CaseAttachment[];
  events: CaseEvent[];
  kind: CaseDetailLoadKind;
  savedAt: Date | null;
  error: string | null;
  /** The report behind the record, while it is on this phone. */
  draft: ReportDraft | null;
  /** The sending queue; `null` until it was read. */
  sending: SendingView | null;
  /** Nobody but this phone tells of the case now: its server can't be reached, and never was from here. */
  isFromReport: boolean;
  info: CaseAdditionalInfoEntry[];
};
const EMPTY = { record: null, attachments: [], events: [] };
const NOTHING: Shown = {
  ...EMPTY,
  kind: 'live',
  savedAt: null,
  error: null,
  draft: null,
  sending: null,
  isFromReport: false,
  info: [],
};

/** The server doesn't know the phone's id for a report, so the report is also searched by the case's id. */
async function findDraftOf({ id, draftId }: Pick<CaseRecord, 'id'> & Partial<CaseRecord>): Promise<ReportDraft | null> {
  const named = draftId ? await draftStorage.getDraft(draftId) : null;
  return named ?? (await draftStorage.getAllDrafts()).find((draft) => hasCase(draft, id)) ?? null;
}

export function useCaseDetail(caseId: string) {
  'use no memo';
  const { isOnline } = useOnline();
  const { show } = useToast();
  const isFocused = useIsFocused();
  const isRemote = isValidUuid(caseId);
  const [shown, setShown] = useState(NOTHING);
  const [isLoading, setLoading] = useState(true);
  const [isRefreshing, setRefreshing] = useState(false);
  /** Increases with each load, so that an older one that finishes later is ignored. */
  const loads = useRef(0);
  /** A link may open another case on the same page, and late answers about the one before are ignored. */
  const opened = useRef(caseId);
  const stopLooking = useRef(() => {});
  /** Encrypting and writing the same copy every half a minute would only wear out the phone. */
  const lastSaved = useRef('');
  const change = (part: Partial<Shown>) => setShown((before) => ({ ...before, ...part }));

  function applyLive({ caseRecord, attachments, events }: CaseDetail, generation: number) {
    change({ record: caseRecord, attachments, events, kind: 'live', savedAt: null, error: null, isFromReport: false });
    const content = JSON.stringify([generation, caseRecord, attachments, events]);
    if (content === lastSaved.current) return;
    lastSaved.current = content;
    saveCachedCaseDetail(caseId, { caseRecord, attachments, events }, new Date(), generation).catch((error) => {
      lastSaved.current = '';
      warnOfFailure('case detail cache save failed', error);
    });
  }

  async function fetchLive() {
    const generation = getCaseDetailCacheGeneration();
    return { detail: await fetchCaseDetail(caseId), generation };
  }

  /** Also a report that has just become this case: it stays on screen. */
  const isShown = () =>
    shown.record !== null &&
    (shown.record.id === caseId ||
      (shown.draft !== null && hasCase(shown.draft, caseId) && !isValidUuid(shown.record.id)));

  function ofReport(draft: ReportDraft, sending: SendingView | null) {
    // Another next step may have been chosen since.
    const selectedPathway = getPathwayOf(draft, caseId) ?? draft.selectedPathway;
    const record = buildLocalCaseRecordFromDraft({ ...draft, ...(selectedPathway && { selectedPathway }) });
    return { ...EMPTY, record: { ...record, id: caseId }, draft, sending, isFromReport: true };
  }

  /** What this phone knows of the case, until the server has answered. */
  async function showCopy() {
    const copy = await readCachedCaseDetail(caseId);
    const { value: draft, sending } = await readWithSending(() => findDraftOf({ id: caseId }).catch(() => null));
    if (opened.current !== caseId || !(copy || draft)) return;
    const own = draft && ofReport(draft, sending);
    const { caseRecord: record, attachments = [], events = [] } = copy?.detail ?? {};
    const known = record ? { record, attachments, events, draft, sending } : own;
    setShown((before) => (before.record || before.kind !== 'live' ? before : { ...before, ...known }));
    setLoading(false);
  }

  async function loadRemote(isCurrent: () => boolean) {
    try {
      const { detail, generation } = await fetchLive();
      if (isCurrent()) applyLive(detail, generation);
    } catch (error) {
      noteFailure('case detail load failed', error);
      const copy = await readCachedCaseDetail(caseId);
      if (!isCurrent()) return;
      const { kind, showCached, dropCache } = decideCaseDetailLoad({ fetched: false, error, hasCache: copy !== null });
      if (dropCache) removeCachedCaseDetail(caseId).catch(() => {});
      if (showCached && copy) {
        const { caseRecord: record, attachments, events } = copy.detail;
        change({ record, attachments, events, kind, savedAt: copy.savedAt, error: null, isFromReport: false });
        return;
      }
      // Once a report was sent, its person can still read it here.
      const { value: draft, sending } = await readWithSending(() => findDraftOf({ id: caseId }).catch(() => null));
      if (!isCurrent()) return;
      const isGone = kind === 'not-found';
      const hasSaid = isShown() && !shown.isFromReport;
      if (draft && (isGone || !hasSaid)) {
        const isSignedOut = error instanceof NotSignedInError;
        const notice = isGone ? COPY.ownReportOnly : isSignedOut ? COPY.ownReportSignedOut : COPY.ownReportMeanwhile;
        change({ ...ofReport(draft, sending), kind, savedAt: null, error: notice });
      } else if (isGone) change({ ...EMPTY, kind, savedAt: null, error: null });
      else change({ kind, savedAt: null, error: COPY.mayBeOutdated(CASE_DETAIL_LOAD_COPY.unreachableTitle) });
    }
  }

  async function loadLocal(isCurrent: () => boolean) {
    const { value: draft, sending } = await readWithSending(() => draftStorage.getDraft(caseId));
    if (!isCurrent()) return;
    if (draft) change({ ...EMPTY, record: buildLocalCaseRecordFromDraft(draft), draft, sending, error: null });
    else change({ ...EMPTY, draft: null, error: COPY.draftGone });
  }

  async function load(isCurrent: () => boolean) {
    try {
      await (isRemote ? loadRemote(isCurrent) : loadLocal(isCurrent));
    } catch (error) {
      noteFailure('local case detail load failed', error);
      if (!isCurrent()) return;
      change({ error: COPY.localUnavailable });
      stopLooking.current = lookUntilRead(
        () => draftStorage.getDraft(caseId),
        () => void start(),
      );
    }
  }

  async function start() {
    stopLooking.current();
    loads.current += 1;
    const own = loads.current;
    const wasShown = isShown();
    if (wasShown) change({ error: null });
    else {
      setLoading(true);
      setShown(NOTHING);
      if (isRemote) void showCopy();
    }
    await load(() => own === loads.current);
    if (own !== loads.current) return;
    // The answer may stand where the phone's copy stood a moment ago.
    if (!wasShown) shieldForAMoment();
    setLoading(false);
  }

  const onFocus = useEffectEvent(() => {
    opened.current = caseId;
    void start();
    if (isShown()) void readDraft();
    void getCaseAdditionalInfo(caseId).then((info) => opened.current === caseId && change({ info }));
  });
  useFocusEffect(
    useCallback(() => {
      // The page may be given another case while it is in front.
      void caseId;
      onFocus();
      return () => {
        stopLooking.current();
        loads.current += 1;
      };
    }, [caseId]),
  );

  useForegroundRefresh(isRemote && isOnline ? caseId : null, {
    active: () => true,
    fetch: fetchLive,
    apply: ({ detail, generation }) => applyLive(detail, generation),
    unavailable: () => change({ error: COPY.updatesUnavailable }),
  });

  async function refresh() {
    const own = loads.current;
    setRefreshing(true);
    change({ error: null });
    try {
      await (isRemote ? loadRemote : loadLocal)(() => own === loads.current);
    } catch (error) {
      noteFailure('case detail refresh failed', error);
      const message = isRemote ? COPY.unavailable : COPY.localUnavailable;
      change({ error: message });
      show({ title: COPY.refreshFailed, message, variant: 'error' });
    }
    setRefreshing(false);
  }

  const { record } = shown;
  const isSent = isRemote && record !== null;
  /** What can't be read now, or was deleted on this very page, stays on screen. */
  async function readDraft() {
    if (isRemote && !record) return;
    try {
      const read = () => (isSent ? findDraftOf(record) : draftStorage.getDraft(caseId));
      const { value: draft, sending } = await readWithSending(read);
      if (opened.current !== caseId) return;
      if (isSent) change({ draft, sending });
      else if (draft) change({ record: buildLocalCaseRecordFromDraft(draft), draft, sending });
    } catch (error) {
      noteFailure('case local draft hydration failed', error);
    }
  }
  useReportChanges(() => isFocused && readDraft());
  const onRecord = useEffectEvent(readDraft);
  const sentId = isSent ? record.id : null;
  useEffect(() => {
    if (sentId) void onRecord();
  }, [sentId]);

  return {
    ...shown,
    isRemote,
    isLoading,
    isRefreshing,
    retry: () => void start(),
    refresh: () => void refresh(),
    readDraft,
    addInfo: (entry: CaseAdditionalInfoEntry) =>
      setShown((before) => ({ ...before, info: newestFirst([entry, ...before.info]) })),
    showDraft: (draft: ReportDraft) => change({ ...EMPTY, record: buildLocalCaseRecordFromDraft(draft), draft }),
  };
}
