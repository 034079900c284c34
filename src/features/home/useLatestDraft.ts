import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { getEditableReportDrafts } from '~/features/drafts/record/wizardSteps';
import { draftStorage } from '~/features/drafts/store/draftStorage';

const UNKNOWN: { latest: ReportDraft | null; count: number; isKnown: boolean } = {
  latest: null,
  count: 0,
  isKnown: false,
};

/** The draft that was last worked on; it follows every change while it is looked at. */
export function useLatestDraft(onUnavailable: () => void) {
  const [drafts, setDrafts] = useState(UNKNOWN);

  const load = useCallback(async () => {
    const editable = getEditableReportDrafts(await draftStorage.getAllDrafts());
    setDrafts({ latest: editable[0] ?? null, count: editable.length, isKnown: true });
  }, []);

  useFocusEffect(
    useCallback(() => {
      let isFocused = true;
      load().catch(() => {
        setDrafts((before) => ({ ...before, isKnown: true }));
        if (isFocused) onUnavailable();
      });
      // A reload that fails after a change keeps what is shown; the next one tries again.
      const stopFollowing = draftStorage.subscribe(() => void load().catch(() => {}));
      return () => {
        isFocused = false;
        stopFollowing();
      };
    }, [load, onUnavailable]),
  );
  return drafts;
}
