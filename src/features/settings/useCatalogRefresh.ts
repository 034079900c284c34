/*
 * Keeps a status line about the support lists and refreshes providers, rights tags and tips in one
 * go. The line starts as a "checking" text, is filled in from the stored catalog information, and
 * is overwritten by the outcome of each refresh. The same outcome goes into a toast.
 */
import { useEffect, useState } from 'react';
import { useOnline } from '~/core/onlineStatus';
import { getCatalogInfo, refreshLegalTags, refreshTips } from '~/features/support/directory/catalogLists';
import { buildCatalogFreshnessSummary, buildCatalogRefreshSummary } from '~/features/support/directory/catalogStatus';
import { refreshProviders } from '~/features/support/directory/supportCatalog';
import { useLanguage } from '~/i18n/LanguageProvider';
import { getSettingsCopy } from '~/i18n/settingsCopy';
import { useToast } from '~/ui';
import { shieldForAMoment } from '~/ui/actions/SecondTapShield';
import { useBusy } from '~/ui/actions/useBusy';

/** How fresh the support lists are, and the refresh of all three. */
export function useCatalogRefresh() {
  const { languageCode } = useLanguage();
  const { isOnline } = useOnline();
  const { show } = useToast();
  const [isRefreshing, run] = useBusy();
  const copy = getSettingsCopy(languageCode);
  const [statusLine, setStatusLine] = useState(copy.checkingCatalogStatus);

  // The line is stored as finished text, so it has to be built again when the language changes.
  // The cleanup stops a slower read for the previous language from overwriting the new line.
  useEffect(() => {
    let isShown = true;
    getCatalogInfo().then(
      (info) => isShown && setStatusLine(buildCatalogFreshnessSummary(info)),
      () => isShown && setStatusLine(getSettingsCopy(languageCode).catalogStatusUnavailable),
    );
    return () => {
      isShown = false;
    };
  }, [languageCode]);

  const handleUpdateCatalogs = () =>
    run(async () => {
      // Being offline doesn't prevent the attempt; it only puts a prefix before the message, both
      // in the line and in the toast.
      const prefix = isOnline ? '' : copy.offlinePrefix;
      try {
        // A refresh can fail in two ways. An `error` inside a result goes into the summary next to
        // the other lists, while a rejection of any one of them drops the summary and leads to the
        // general failure text.
        const [providers, legalTags, tips] = await Promise.all([refreshProviders(), refreshLegalTags(), refreshTips()]);
        // Reduces the three result types to one shape and passes on only the number of items: 12
        // tips become `itemCount: 12`.
        const entry = (
          label: string,
          { source, lastUpdated, error, items }: typeof providers | typeof tips | typeof legalTags,
        ) => ({
          label,
          source,
          lastUpdated,
          error,
          itemCount: items.length,
        });
        const { title, message, variant } = buildCatalogRefreshSummary([
          entry('Providers', providers),
          entry('Rights tags', legalTags),
          entry('Tips', tips),
        ]);
        // It stands above all the rows and may need another line.
        shieldForAMoment();
        setStatusLine(prefix + message);
        show({ title, message: prefix + message, variant });
      } catch {
        setStatusLine(copy.catalogUpdateFailed);
        show({ title: copy.catalogUpdateFailedTitle, message: copy.catalogUpdateFailed, variant: 'error' });
      }
    });

  return { statusLine, isRefreshing, handleUpdateCatalogs };
}
