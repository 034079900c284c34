import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { buildCatalogStatusLine } from '~/features/support/directory/catalogStatus';
import { HOME_COPY } from '~/i18n/homeCopy';
import { providerPreviewLine } from './homeRules';

const COPY = HOME_COPY.providers;
/** Checking the directory takes a moment on a slow phone, so it waits until Home is shown. */
const CHECK_DELAY_MS = 1000;
const NONE = { line: providerPreviewLine([]), status: '', problem: '' };

/** What the information window says about the support listings, read again each time Home is opened. */
export function useProviderPreview() {
  const [preview, setPreview] = useState({ isLoading: true, ...NONE });
  useFocusEffect(
    useCallback(() => {
      let isFocused = true;
      setPreview((before) => ({ ...before, isLoading: true }));
      const timer = setTimeout(async () => {
        const read = await readPreview();
        if (isFocused) setPreview({ isLoading: false, ...read });
      }, CHECK_DELAY_MS);
      return () => {
        isFocused = false;
        clearTimeout(timer);
      };
    }, []),
  );
  return preview;
}

async function readPreview() {
  const label = COPY.label;
  try {
    const { getProvidersWithInfo } = await import('~/features/support/directory/supportCatalog');
    const { items, error, ...catalog } = await getProvidersWithInfo();
    return {
      line: providerPreviewLine(items.map(({ name }) => name)),
      status: buildCatalogStatusLine({ label, ...catalog, itemCount: items.length, error }),
      problem: error ? COPY.updateFailed : '',
    };
  } catch (error) {
    return {
      ...NONE,
      status: buildCatalogStatusLine({ label, source: 'seed', itemCount: 0, error }),
      problem: COPY.loadFailed,
    };
  }
}
