import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useRef, useState } from 'react';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { lookUntilRead } from '~/core/storage/readAgain';
import { getEditedDraft } from '~/features/drafts/open/unsavedEdits';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';

/**
 * The report that a form changes. It is read again whenever the form comes back to the front, because something else may
 * have been decided on a later page. Until it was read, there is nothing that a form could change.
 */
export function useStoredReport(draftId: string | null) {
  const [draft, setDraft] = useState<ReportDraft | null>(null);
  const [isReading, setReading] = useState(true);
  const [hasFailed, setFailed] = useState(false);
  const stopReading = useRef(() => {});

  const readAgain = useCallback(async () => {
    stopReading.current();
    let isWanted = true;
    stopReading.current = () => {
      isWanted = false;
    };
    const take = (stored: ReportDraft | null) => {
      setDraft(stored);
      setFailed(!stored);
      setReading(false);
    };
    setReading(true);
    if (!draftId) return;
    const read = () => getEditedDraft(draftId);
    try {
      const stored = await read();
      if (isWanted) take(stored);
    } catch (error) {
      noteFailure('the report of a form could not be read', error);
      if (!isWanted) return;
      take(null);
      stopReading.current = lookUntilRead(read, take);
    }
  }, [draftId]);

  useFocusEffect(
    useCallback(() => {
      void readAgain();
      return () => stopReading.current();
    }, [readAgain]),
  );

  return {
    draft: draft?.id === draftId ? draft : null,
    isReading,
    hasFailed,
    readAgain,
    /** After the form itself has stored something. */
    hold: setDraft,
  };
}
