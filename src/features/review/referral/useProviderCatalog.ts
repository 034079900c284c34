/*
 * Loads the provider directory into state and reports problems as a notice and a toast. The first
 * read runs on mount; if it fails, the hook goes on looking and hands a later result to the same
 * take function. refresh replaces the catalogue only when it gets a result, so the listings shown
 * stay when it throws. Both paths drop answers that arrive after the screen is gone.
 */
import { useEffect, useState } from 'react';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { lookUntilRead } from '~/core/storage/readAgain';
import { useIsHere } from '~/core/useIsHere';
import {
  getProvidersWithInfo,
  type ProviderCatalogResult,
  refreshProviders,
} from '~/features/support/directory/supportCatalog';
import { REFERRAL_PICKER_COPY } from '~/i18n/referralPickerCopy';
import { useToast } from '~/ui';

const COPY = REFERRAL_PICKER_COPY.toasts;
const ERRORS: Readonly<Record<string, string>> = REFERRAL_PICKER_COPY.catalogErrors;

export type ProviderCatalog = Omit<Partial<ProviderCatalogResult>, 'error'> &
  Pick<ProviderCatalogResult, 'items' | 'source'>;

const NOTHING: ProviderCatalog = { items: [], source: 'seed' };

export function catalogErrorMessage(error: unknown): string {
  const code = error && typeof error === 'object' && 'code' in error ? String(error.code) : '';
  // Object.hasOwn keeps inherited names out: a code such as 'constructor' gets the general message
  // and not a function.
  return (Object.hasOwn(ERRORS, code) && ERRORS[code]) || REFERRAL_PICKER_COPY.catalogErrors.other;
}

/** The directory that is saved on the phone, refreshed when the person asks for it. */
export function useProviderCatalog() {
  const { show } = useToast();
  const isHere = useIsHere();
  const [catalog, setCatalog] = useState(NOTHING);
  const [isLoading, setLoading] = useState(true);
  const [notice, setNotice] = useState<string | null>(null);

  useEffect(() => {
    // Belongs to this run of the effect; once the cleanup sets it to false, a late answer changes
    // no state.
    let isWanted = true;
    let stopLooking = () => {};
    const take = (result: ProviderCatalogResult) => {
      if (!isWanted) return;
      setCatalog(result);
      setNotice(result.error ? catalogErrorMessage(result.error) : null);
      setLoading(false);
    };
    getProvidersWithInfo().then(take, (error) => {
      noteFailure('provider listings could not be read', error);
      if (!isWanted) return;
      setNotice(COPY.listUnavailable);
      show({ title: COPY.loadFailed, variant: 'error' });
      setLoading(false);
      // Loading has ended by now, so the page is usable while this goes on; the cleanup stops it.
      stopLooking = lookUntilRead(getProvidersWithInfo, take);
    });
    return () => {
      isWanted = false;
      stopLooking();
    };
  }, [show]);

  async function refresh() {
    setLoading(true);
    setNotice(null);
    try {
      const result = await refreshProviders();
      if (!isHere()) return;
      setCatalog(result);
      // Used only when updated is false; a result that carries no error then gets the general
      // message.
      const message = catalogErrorMessage(result.error);
      if (!result.updated) setNotice(message);
      show(
        result.updated
          ? { title: COPY.updated, variant: 'success' }
          : { title: COPY.notActivated, message, variant: 'info' },
      );
    } catch (error) {
      noteFailure('provider listings could not be refreshed', error);
      if (!isHere()) return;
      setNotice(REFERRAL_PICKER_COPY.catalogErrors.other);
      show({ title: COPY.updateFailed, variant: 'error' });
    }
    setLoading(false);
  }

  return { catalog, isLoading, notice, dismissNotice: () => setNotice(null), refresh };
}
