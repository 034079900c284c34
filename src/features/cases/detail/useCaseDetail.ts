// Reads one record and keeps it current: a case from the server or its saved copy, or a report of this phone.
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';
import { noteFailure, warnOfFailure } from '~/core/diagnostics/noteFailure';
import { useOnline } from '~/core/onlineStatus';
import { isValidUuid } from '~/core/uuid';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { CASE_DETAIL_LOAD_COPY, CASE_SCREEN_COPY as COPY } from '~/i18n/casesCopy';
import { useToast } from '~/ui';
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
import { offlineSyncManager } from '../offlineSyncManager';
import type { SyncQueueItem } from '../syncQueueItem';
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
  queue: SyncQueueItem[];
  info: CaseAdditionalInfoEntry[];
};
const EMPTY = { record: null, attachments: [], events: [] };
const NOTHING: Shown = { ...EMPTY, kind: 'live', savedAt: null, error: null, draft: null, queue: [], info: [] };

/** The server doesn't know the phone's id for a report, so the report is also searched by the case's id. */
async function findDraftOf({ id, draftId }: CaseRecord): Promise<ReportDraft | null> {
  const named = draftId ? await draftStorage.getDraft(draftId) : null;
  return named ?? (await draftStorage.getAllDrafts()).find(({ caseId }) => caseId === id) ?? null;
}

export function useCaseDetail(caseId: string) {
  const { isOnline } = useOnline();
  const { show } = useToast();
  const isRemote = isValidUuid(caseId);
  const [shown, setShown] = useState(NOTHING);
  const [isLoading, setLoading] = useState(true);
  const [isRefreshing, setRefreshing] = useState(false);
  /** Increases with each load, so that an older one that finishes later is ignored. */
  const loads = useRef(0);
  /** Encrypting and writing the same copy every half a minute would only wear out the phone. */
  const lastSaved = useRef('');
  const change = (part: Partial<Shown>) => setShown((before) => ({ ...before, ...part }));
  const readQueue = () => change({ queue: offlineSyncManager.getSyncQueueItems() });

  function applyLive({ caseRecord, attachments, events }: CaseDetail, generation: number) {
    change({ record: caseRecord, attachments, events, kind: 'live', savedAt: null, error: null });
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
        change({ record, attachments, events, kind, savedAt: copy.savedAt, error: null });
      } else if (kind === 'not-found') change({ ...EMPTY, kind, savedAt: null, error: null });
      else change({ kind, savedAt: null, error: COPY.mayBeOutdated(CASE_DETAIL_LOAD_COPY.unreachableTitle) });
    }
  }

  async function loadLocal(isCurrent: () => boolean) {
    const draft = await draftStorage.getDraft(caseId);
    if (!isCurrent()) return;
    if (draft) change({ ...EMPTY, record: buildLocalCaseRecordFromDraft(draft), draft, error: null });
    else change({ ...EMPTY, draft: null, error: COPY.draftGone });
  }

  async function load(isCurrent: () => boolean) {
    try {
      await (isRemote ? loadRemote(isCurrent) : loadLocal(isCurrent));
    } catch (error) {
      noteFailure('local case detail load failed', error);
      if (isCurrent()) change({ error: COPY.localUnavailable });
    }
  }

  async function start() {
    loads.current += 1;
    const own = loads.current;
    setLoading(true);
    change({ error: null });
    readQueue();
    await load(() => own === loads.current);
    if (own === loads.current) setLoading(false);
  }

  const onFocus = useEffectEvent(() => {
    void start();
    void getCaseAdditionalInfo(caseId).then((info) => change({ info }));
  });
  useFocusEffect(
    useCallback(() => {
      void caseId;
      onFocus();
      return () => {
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
    readQueue();
    try {
      await (isRemote ? loadRemote : loadLocal)(() => own === loads.current);
    } catch (error) {
      noteFailure('case detail refresh failed', error);
      const message = isRemote ? COPY.unavailable : COPY.localUnavailable;
      change({ error: message });
      show({ title: COPY.refreshFailed, message, variant: 'error' });
    }
    readQueue();
    setRefreshing(false);
  }

  const { record } = shown;
  const isSent = isRemote && record !== null;
  async function readDraft() {
    if (!isSent) return isRemote ? undefined : loadLocal(() => true);
    try {
      change({ draft: await findDraftOf(record) });
    } catch (error) {
      noteFailure('case local draft hydration failed', error);
      change({ draft: null });
    }
  }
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
