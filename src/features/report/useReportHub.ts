import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useState } from 'react';
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { getEditableReportDrafts } from '~/features/drafts/record/wizardSteps';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { REPORT_HUB_COPY as COPY } from '~/i18n/reportCopy';
import { REPORT_OFFLINE_COPY } from '~/i18n/reportOfflineCopy';
import { useToast } from '~/ui';
import { showUnreadableDraftsNotice } from './showUnreadableDraftsNotice';

const readDrafts = async () => getEditableReportDrafts(await draftStorage.getAllDrafts());

/** The drafts that can go on, newest first; `null` until they are known. They are kept current while they are looked at. */
export function useReportHub() {
  const { show } = useToast();
  const [drafts, setDrafts] = useState<ReportDraft[] | null>(null);
  const [error, setError] = useState<string | null>(null);

  useFocusEffect(
    useCallback(() => {
      let isFocused = true;
      const apply = (next: ReportDraft[]) => {
        if (!isFocused) return;
        setDrafts(next);
        setError(draftStorage.areDraftsOutOfReach() ? COPY.outOfReach : null);
      };

      async function load() {
        try {
          apply(await readDrafts());
        } catch (failure) {
          warnOfFailure('report workspace draft load failed', failure);
          if (!isFocused) return;
          setDrafts((before) => before ?? []);
          setError(COPY.loadFailed);
          show({ title: COPY.loadFailedToast, variant: 'error' });
          return;
        }
        if (isFocused) await askAboutUnreadable();
      }

      async function askAboutUnreadable() {
        try {
          const outcome = await showUnreadableDraftsNotice({
            count: draftStorage.consumeUnreadableDraftNotice(),
            ask: (question) => confirmCenter.request(question),
            remove: () => draftStorage.removeUnreadableDrafts(),
          });
          if (outcome === 'removed') {
            show({ title: REPORT_OFFLINE_COPY.unreadableDraftsRemovedTitle, variant: 'success' });
          }
        } catch (failure) {
          warnOfFailure('unreadable draft removal failed', failure);
        }
      }

      void load();
      // If a change can't be read, the list stays as it is until the next change or visit.
      const stopFollowing = draftStorage.subscribe(() => void readDrafts().then(apply, () => {}));
      return () => {
        isFocused = false;
        stopFollowing();
      };
    }, [show]),
  );

  return { drafts, error };
}
