/*
 * Loads the tips once when the component mounts and gives them with a loading status and a line
 * about their age. The tips are shown before their date is asked for, so a slow or failed date
 * never holds back the list.
 */
import { useEffect, useState } from 'react';
import { type CatalogTip, getBundledTips, getCatalogInfo, getTips } from '~/features/support/directory/catalogLists';
import { TIPS_COPY as COPY } from '~/i18n/tipsCopy';

/** The guides on this phone. With `fallback` the saved list could not be read, and the built-in one is used. */
export function useCatalogTips() {
  // Kept in one state so that the list and its status change together.
  const [{ tips, status }, setCatalog] = useState<{
    tips: readonly CatalogTip[];
    status: 'loading' | 'ready' | 'fallback';
  }>({ tips: [], status: 'loading' });
  const [lastUpdated, setLastUpdated] = useState<string | Date | null | undefined>();

  useEffect(() => {
    // Checked after both waits, so nothing is set once the component is gone.
    let isShown = true;
    async function load() {
      // A failed read and an empty list end the same way, with the built-in tips.
      const found = await getTips().catch(() => []);
      if (!isShown) return;
      setCatalog(found.length > 0 ? { tips: found, status: 'ready' } : { tips: getBundledTips(), status: 'fallback' });
      const info = await getCatalogInfo().catch(() => null);
      if (isShown) setLastUpdated(info?.tipsLastUpdated);
    }
    void load();
    return () => {
      isShown = false;
    };
  }, []);

  return { tips, status, refreshedLine: refreshedLine(lastUpdated) };
}

function refreshedLine(lastUpdated: string | Date | null | undefined): string {
  // NaN stands in for a missing date, because new Date(null) would give a valid day in 1970. Until
  // a date arrives the line for built-in tips shows.
  const date = new Date(lastUpdated ?? Number.NaN);
  if (Number.isNaN(date.getTime())) return COPY.bundled;
  return COPY.refreshed(date.toLocaleDateString('en-GB', { day: '2-digit', month: 'short', year: 'numeric' }));
}
