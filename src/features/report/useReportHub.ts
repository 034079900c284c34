/*
 * Supplies the report hub with its list of drafts and the error text that belongs to it. Each
 * successful read also starts the question about unreadable drafts, without holding up the list.
 */
import { warnOfFailure } from '~/core/diagnostics/noteFailure';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { useEditableDrafts } from '~/features/drafts/open/useEditableDrafts';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { REPORT_HUB_COPY as COPY } from '~/i18n/reportCopy';
import { REPORT_OFFLINE_COPY } from '~/i18n/reportOfflineCopy';
import { useToast } from '~/ui';
import { showUnreadableDraftsNotice } from './showUnreadableDraftsNotice';

/** The drafts that can go on, newest first, and what to say of those that can't be read. */
export function useReportHub() {
  const { show } = useToast();

  async function askAboutUnreadable() {
    try {
      const outcome = await showUnreadableDraftsNotice({
        count: draftStorage.consumeUnreadableDraftNotice(),
        ask: (question) => confirmCenter.request(question),
        remove: () => draftStorage.removeUnreadableDrafts(),
      });
      // The outcomes 'none' and 'kept' pass without a message.
      if (outcome === 'removed') show({ title: REPORT_OFFLINE_COPY.unreadableDraftsRemovedTitle, variant: 'success' });
    } catch (failure) {
      // Caught here because the caller doesn't wait for the promise; the failure is noted, but not
      // shown to the person.
      warnOfFailure('unreadable draft removal failed', failure);
    }
  }

  const { drafts, outOfReach, hasFinished } = useEditableDrafts({
    onRead: () => void askAboutUnreadable(),
    onFailed: () => show({ title: COPY.loadFailedToast, variant: 'error' }),
  });
  // A falsy `outOfReach` is passed through as it is; otherwise it picks the text, 'failed' or
  // 'some'.
  return { drafts, hasFinished, error: outOfReach && { failed: COPY.loadFailed, some: COPY.outOfReach }[outOfReach] };
}
