// Filters and sorts the list of cases, and explains what is wrong if it may be incomplete.
import type { SyncStatus } from '~/core/onlineStatus';
import { CASE_TRACKER_SYNC_ERROR_FALLBACK, CASES_TRACKER_COPY as COPY } from '~/i18n/casesCopy';
import type { CaseListItem } from './caseListModel';

export type CaseSortKey = keyof typeof COPY.sorts;
export type CaseTrackerViewState = 'loading' | 'list' | 'noResults' | 'loadError' | 'empty';
export type CaseTrackerBanner = {
  key: string;
  title: string;
  message: string;
  tone: 'destructive' | 'warning';
  action: 'retrySync' | 'retryLoad';
  actionLabel: string;
};

export const isSearchActive = (query: string) => query.trim() !== '';

export const selectTabEmptyKind = (query: string) => (isSearchActive(query) ? 'noResults' : 'empty');

export function selectCaseTrackerViewState({
  isLoading,
  localLoadFailed,
  remoteLoadFailed,
  totalRecords,
  visibleRecords,
  searchQuery,
}: {
  isLoading: boolean;
  localLoadFailed: boolean;
  remoteLoadFailed: boolean;
  totalRecords: number;
  visibleRecords: number;
  searchQuery: string;
}): CaseTrackerViewState {
  if (isLoading) return 'loading';
  // With no records at all the search plays no part: 0 records and the query "park" give 'empty',
  // or 'loadError' if either read failed. Once there are records, a failed read no longer changes
  // the view.
  if (totalRecords === 0) return localLoadFailed || remoteLoadFailed ? 'loadError' : 'empty';
  // With 5 records, 0 visible and a blank query this stays 'list'; 'noResults' needs typed text.
  return visibleRecords > 0 || !isSearchActive(searchQuery) ? 'list' : 'noResults';
}

/**
 * Gives one banner at most: a sync error goes before a failed read of the drafts, and that before
 * one of the remote cases. The message is part of the key, so a new text makes a new key.
 */
export function selectCaseTrackerBanner({
  syncStatus,
  syncMessage,
  draftFetchError,
  remoteFetchError,
}: {
  syncStatus: SyncStatus;
  syncMessage?: string | undefined;
  draftFetchError?: string | null;
  remoteFetchError?: string | null;
}): CaseTrackerBanner | null {
  const { syncTitle, syncAction, draftsTitle, remoteTitle } = COPY.banner;
  if (syncStatus === 'error') {
    // `||` instead of `??`, so that a message of spaces, trimmed to nothing, also gets the
    // fallback.
    const message = syncMessage?.trim() || CASE_TRACKER_SYNC_ERROR_FALLBACK;
    return {
      key: `sync-error:${message}`,
      title: syncTitle,
      message,
      tone: 'destructive',
      action: 'retrySync',
      actionLabel: syncAction,
    };
  }
  const reload = { action: 'retryLoad', actionLabel: COPY.retry } as const;
  if (draftFetchError) {
    const key = `draft:${draftFetchError}`;
    return { key, title: draftsTitle, message: draftFetchError, tone: 'destructive', ...reload };
  }
  if (remoteFetchError) {
    const key = `remote:${remoteFetchError}`;
    return { key, title: remoteTitle, message: remoteFetchError, tone: 'warning', ...reload };
  }
  return null;
}

export function filterCases(items: readonly CaseListItem[], query: string): readonly CaseListItem[] {
  const needle = query.trim().toLowerCase();
  // A blank search hands back the same array, not a copy, so callers must not change it.
  if (!needle) return items;
  // The needle is trimmed, so the split yields no empty word. "night park" becomes two words and
  // finds a case titled "Park" with the tag "night".
  const typed = needle.split(/\s+/);
  return items.filter(({ title, location, tags, words, caseId, pathway, presentation }) => {
    const told = [title, location, ...tags, words].join(' ').toLowerCase();
    // In any order. The other texts must hold the whole search: "not sent" must not find what was sent.
    const isTold = typed.every((word) => told.includes(word));
    return isTold || [caseId ?? '', pathway, presentation.label].some((text) => text.toLowerCase().includes(needle));
  });
}

const COMPARE: Readonly<Record<CaseSortKey, (a: CaseListItem, b: CaseListItem) => number>> = {
  recent: (a, b) => b.updatedAt.getTime() - a.updatedAt.getTime(),
  status: (a, b) => a.presentation.label.localeCompare(b.presentation.label),
  pathway: (a, b) => a.pathway.localeCompare(b.pathway),
};

export function sortCases(items: readonly CaseListItem[], key: CaseSortKey): CaseListItem[] {
  // `sort` works in place, so it gets a copy and `items` keeps its order. Ties stay in their
  // incoming order, as the sort is stable.
  return [...items].sort(COMPARE[key]);
}
