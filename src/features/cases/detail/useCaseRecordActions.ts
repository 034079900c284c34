/*
 * Carries out what a person can do with one record: edit, close or delete it, and answers with a
 * message where that isn't possible. Whether `draft` is there decides the path for these three,
 * because they work on this phone's report alone. Closing and deleting first ask, then change the
 * stored report, then show a toast. After closing, the new report goes to `onClosed` and the page
 * stays; after deleting, the page itself is left.
 */
import { StackActions } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { isDecoyHeld } from '~/core/decoyHold';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import {
  CASE_DETAIL_COPY,
  CASE_SUMMARY_CARD_COPY,
  CASE_ACTION_COPY as COPY,
  PROTECTED_CASE_EXPORT_UNAVAILABLE_MESSAGE,
} from '~/i18n/casesCopy';
import { resetReportStackToRoute } from '~/navigation/reportNavigation';
import type { RootStackParamList } from '~/navigation/routes';
import { useToast } from '~/ui';
import { askToClose, askToDelete } from '../askAboutCases';
import { closeLocalCase, deleteLocalCase } from '../localCaseActions';

/**
 * Each action returns nothing, so a caller can't wait for it or catch its errors; the outcome is
 * told by toasts.
 */
export type CaseRecordActions = Record<'edit' | 'close' | 'remove' | 'exportRecord' | 'redact', () => void>;

/** `draft` is the report if it is still on this phone. Without it the case was sent and can't be changed here. */
export function useCaseRecordActions({
  draft,
  navigation,
  onClosed,
}: {
  draft: ReportDraft | null;
  navigation: NativeStackNavigationProp<RootStackParamList>;
  onClosed: (draft: ReportDraft) => void;
}): CaseRecordActions {
  const { show } = useToast();

  async function close() {
    if (!draft) return show({ ...COPY.close.unavailable, variant: 'info' });
    if (draft.status === 'closed') return show({ ...COPY.close.alreadyClosed, variant: 'info' });
    // Declining ends here without a toast, since nothing has changed.
    if (!(await askToClose(draft))) return;
    try {
      const closed = await closeLocalCase(draft.id);
      // This stands inside the `try`, so an error thrown by `onClosed` is also told as a failed
      // close.
      if (closed) onClosed(closed);
      show({ ...COPY.close.done, variant: 'success' });
    } catch (error) {
      noteFailure('local case close failed', error);
      show({ ...COPY.close.failed, variant: 'error' });
    }
  }

  async function remove() {
    const { sentReportDeletionTitle, sentReportDeletionBody, sentReportDeletionLocalPointer } = CASE_DETAIL_COPY;
    if (!draft) {
      const message = `${sentReportDeletionBody} ${sentReportDeletionLocalPointer}`;
      return show({ title: sentReportDeletionTitle, message, variant: 'info' });
    }
    const question = {
      title: draft.status === 'closed' ? COPY.delete.closedTitle : COPY.delete.localTitle,
      message: COPY.delete.detailMessage,
      draft,
    };
    if (!(await askToDelete(question))) return;
    try {
      await deleteLocalCase(draft.id);
    } catch (error) {
      noteFailure('local case deletion failed', error);
      show({ ...COPY.delete.incomplete, variant: 'error' });
      // The page stays open after a failure, so that deletion can be tried again.
      return;
    }
    // `draft` is still the object from before the deletion, so its step can be read although the
    // stored report is gone.
    const title = draft.currentStep === 'completed' ? COPY.delete.localDone : COPY.delete.draftDone;
    show({ title, message: COPY.delete.doneMessage, variant: 'warning', endsWithScreen: true });
    // The person may have moved on during the question or the deletion. Popping then would take
    // away a screen that has nothing to do with this one.
    if (isDecoyHeld() || !navigation.isFocused()) return;
    // "Report status" below would tell of a report that is gone.
    const isBelow = navigation.getState().routes.at(-2)?.name === 'EscalationConfirmation';
    navigation.dispatch(StackActions.pop(isBelow ? 2 : 1));
  }

  return {
    edit() {
      if (draft) resetReportStackToRoute(navigation, 'WhatHappened', { draftId: draft.id, editCompleted: true });
      else show({ ...COPY.editUnavailable, variant: 'info' });
    },
    close: () => void close(),
    remove: () => void remove(),
    exportRecord: () =>
      void show({
        title: CASE_SUMMARY_CARD_COPY.exportUnavailable,
        message: PROTECTED_CASE_EXPORT_UNAVAILABLE_MESSAGE,
        variant: 'info',
      }),
    redact: () => void show({ ...CASE_SUMMARY_CARD_COPY.redactionUnavailable, variant: 'info' }),
  };
}
