import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { HOME_COPY } from '../../i18n/homeCopy';
import { getProvidersWithInfo } from '../support/supportCatalog';
import { providerPreviewLine } from './homeRules';

/** What the information window tells about the support listings, read afresh each time Home comes to the front. */
export function useProviderPreview() {
  const [preview, setPreview] = useState({ isLoading: true, names: [] as string[], problem: '' });
  useFocusEffect(
    useCallback(() => {
      let isFocused = true;
      const show = (names: string[], problem: string) => isFocused && setPreview({ isLoading: false, names, problem });
      setPreview((before) => ({ ...before, isLoading: true }));
      getProvidersWithInfo().then(
        ({ items, error }) =>
          show(
            items.map(({ name }) => name),
            error ? HOME_COPY.providers.updateFailed : '',
          ),
        () => show([], HOME_COPY.providers.loadFailed),
      );
      return () => {
        isFocused = false;
      };
    }, []),
  );
  return { isLoading: preview.isLoading, problem: preview.problem, line: providerPreviewLine(preview.names) };
}
