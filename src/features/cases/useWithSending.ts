import { useFocusEffect, useIsFocused } from '@react-navigation/native';
import { useCallback, useEffectEvent, useState } from 'react';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { readAgain } from '~/core/storage/readAgain';
import type { SendingView } from './state/reportState';
import { readWithSending, useReportChanges } from './useReportChanges';

/**
 * Reports, with the sending queue beside them, for a page that asks `getReportState` about them: read again with each change
 * while the page is looked at. `about` names what is read. `null` until it is known; what can't be read again stays as it was.
 */
export function useWithSending<Reports>(about: string, read: () => Promise<Reports>) {
  'use no memo';
  const isFocused = useIsFocused();
  const [known, setKnown] = useState<{ about: string; reports: Reports; sending: SendingView | null } | null>(null);

  async function look() {
    try {
      const { value: reports, sending } = await readWithSending(() => readAgain(read));
      setKnown({ about, reports, sending });
    } catch (error) {
      noteFailure('what became of a report could not be read', error);
    }
  }
  const onFocus = useEffectEvent(look);
  useFocusEffect(
    useCallback(() => {
      // The screen may be given another report while it is in front.
      void about;
      void onFocus();
    }, [about]),
  );
  useReportChanges(() => isFocused && look());
  return known?.about === about ? known : null;
}
