/*
 * Turns the state of the catalog lists into text for the screen. Each list is described by one
 * sentence, chosen from its count, source and error; the summary after a refresh joins these
 * sentences and picks a title and variant from all entries together. The freshness line works from
 * saved dates alone. All functions are pure, and the wording comes from the copy files.
 */
import { CATALOG_DATES_COPY, CATALOG_REFRESH_COPY, CATALOG_STATUS_COPY } from '~/i18n/catalogCopy';
import type { CatalogInfo } from './catalogLists';
import { formatCatalogTimestamp } from './formatCatalogTimestamp';
import type { CatalogSource } from './supportProvider';

export type CatalogStatusEntry = {
  /** The list's name, as in "Tips". */
  label: string;
  /**
   * `rollback` is worded like `cache`: both are lists saved earlier.
   */
  source: CatalogSource;
  lastUpdated?: string | null;
  itemCount: number;
  /** Only whether it is set matters. */
  error?: unknown;
};

export type CatalogRefreshSummary = {
  title: string;
  message: string;
  variant: 'success' | 'info' | 'warning' | 'error';
};

/**
 * An absent or empty time becomes `undefined`, for which the copy has a wording without a date.
 */
const timeOf = (text: string | null | undefined) => (text ? formatCatalogTimestamp(text) : undefined);

export function buildCatalogStatusLine(entry: CatalogStatusEntry): string {
  return `${entry.label.trim() || CATALOG_STATUS_COPY.unnamed}: ${statusOf(entry)}`;
}

function statusOf({ source, lastUpdated, itemCount, error }: CatalogStatusEntry): string {
  const { unavailable, empty, refreshed, saved, updateFailed, bundled } = CATALOG_STATUS_COPY;
  // Comes first because an empty list has nothing to show, whatever its source says.
  if (itemCount === 0) return error ? unavailable : empty;
  if (source === 'remote') return refreshed(timeOf(lastUpdated));
  if (source === 'cache' || source === 'rollback') return saved(timeOf(lastUpdated));
  // What is left is the built-in list, the one filled case where an error changes the sentence.
  return error ? updateFailed : bundled;
}

/** The message after the person refreshed all lists. */
export function buildCatalogRefreshSummary(entries: readonly CatalogStatusEntry[]): CatalogRefreshSummary {
  const COPY = CATALOG_REFRESH_COPY;
  if (entries.length === 0) return { title: COPY.notChecked, message: COPY.notCheckedMessage, variant: 'error' };
  const message = entries.map(buildCatalogStatusLine).join(' ');
  const filled = entries.filter(({ itemCount }) => itemCount > 0);
  // Looks at all entries, so a failed list counts even when it is empty and not among the filled
  // ones.
  const hasError = entries.some(({ error }) => error);
  if (filled.length === 0) return { title: COPY.unavailable, message, variant: 'error' };
  // Comparing the lengths keeps an empty list from passing as success: with five tips and no tags,
  // both `remote`, one of two lists is filled and the result is "updated" with variant `info`.
  if (filled.length === entries.length && filled.every(({ source }) => source === 'remote')) {
    return { title: COPY.refreshed, message, variant: 'success' };
  }
  // Freshly fetched lists count here too, so one failed built-in list beside a `remote` one gives
  // the title for saved lists.
  const isSaved = filled.some(({ source }) => source !== 'seed');
  if (hasError) return { title: isSaved ? COPY.savedShown : COPY.notRefreshed, message, variant: 'warning' };
  const isBundled = filled.some(({ source }) => source === 'seed');
  return { title: COPY.updated, message, variant: isBundled ? 'warning' : 'info' };
}

export function buildCatalogFreshnessSummary(info: CatalogInfo): string {
  const { bundled, saved, providers, tips, rightsTags } = CATALOG_DATES_COPY;
  const dates = [
    [providers, info.providersLastUpdated],
    [tips, info.tipsLastUpdated],
    [rightsTags, info.legalTagsLastUpdated],
  ] as const;
  // A list without a date adds nothing; if none has one, the sentence about bundled entries is
  // used.
  const parts = dates.flatMap(([format, time]) => (time ? [format(formatCatalogTimestamp(time))] : []));
  return parts.length > 0 ? saved(parts.join('; ')) : bundled;
}
