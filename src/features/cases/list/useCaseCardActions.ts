/*
 * Turns a tap on a case card into navigation, a dialog or a change to the stored report. `act`
 * looks the action up in one table and starts its handler without waiting for it, while
 * `removeAll` works on a whole list. Closing and deleting share one course: ask first, change the
 * report, reload the tracker quietly, then tell the outcome in a toast. `drafts`, `load` and
 * `sync` come from the caller, so the hook holds no case data of its own.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native';
import { isDecoyHeld } from '~/core/decoyHold';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { showAlert } from '~/core/dialogs/dialogs';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { getDraftResumeDecision } from '~/features/drafts/record/wizardSteps';
import { CASES_TRACKER_COPY, CASE_ACTION_COPY as COPY } from '~/i18n/casesCopy';
import { resetReportStackToRoute } from '~/navigation/reportNavigation';
import type { RootStackParamList } from '~/navigation/routes';
import { useToast } from '~/ui';
import { askToClose, askToDelete } from '../askAboutCases';
import { closeLocalCase, deleteLocalCase } from '../localCaseActions';
import { useRemedy } from '../useRemedy';
import { type CaseCardAction, canAddInfo, isLocalCaseItem } from './caseCardActions';
import type { CaseListItem } from './caseListModel';

type Tracker = {
  drafts: readonly ReportDraft[];
  load(options?: { isQuiet?: boolean }): Promise<void>;
  sync(): Promise<void>;
};

export function useCaseCardActions({ drafts, load, sync }: Tracker) {
  const navigation = useNavigation<NavigationProp<RootStackParamList>>();
  const { show } = useToast();
  const applyRemedy = useRemedy(navigation);
  const openCase = (caseId: string) => navigation.navigate('CaseDetail', { caseId });

  function resume({ draftId, detailId }: CaseListItem) {
    const draft = drafts.find(({ id }) => id === draftId);
    // The item can name a draft that is not among those read. The report then opens at
    // 'WhatHappened', with the id passed on if there is one.
    if (!draft) return resetReportStackToRoute(navigation, 'WhatHappened', draftId ? { draftId } : undefined);
    const decision = getDraftResumeDecision(draft);
    if (decision.kind === 'cases') openCase(detailId);
    else resetReportStackToRoute(navigation, decision.target.route, decision.target.params);
  }

  async function close(item: CaseListItem) {
    if (!isLocalCaseItem(item)) return show({ ...COPY.close.unavailable, variant: 'info' });
    if (!(await askToClose(drafts.find(({ id }) => id === item.draftId)))) return;
    try {
      await closeLocalCase(item.draftId);
      await load({ isQuiet: true });
      show({ ...COPY.close.done, variant: 'success' });
    } catch (error) {
      noteFailure('local case close failed', error);
      show({ ...COPY.close.failed, variant: 'error' });
    }
  }

  async function remove(item: CaseListItem) {
    if (!isLocalCaseItem(item)) return show({ ...COPY.delete.unavailable, variant: 'info' });
    // Read before the deletion, because the question and the final toast must speak of the same
    // thing, a draft or a local case.
    const isDraft = item.presentation.state === 'draft';
    const question = { title: isDraft ? COPY.delete.draftTitle : COPY.delete.localTitle, message: COPY.delete.message };
    if (!(await askToDelete({ ...question, draft: drafts.find(({ id }) => id === item.draftId) }))) return;
    try {
      await deleteLocalCase(item.draftId);
    } catch {
      // After a failed deletion the list is not reloaded and the toast for success is not reached.
      show({ ...COPY.delete.failed, variant: 'error' });
      return;
    }
    await load({ isQuiet: true });
    const title = isDraft ? COPY.delete.draftDone : COPY.delete.localDone;
    show({ title, message: COPY.delete.doneMessage, variant: 'warning', endsWithScreen: true });
  }

  async function removeAll(items: readonly CaseListItem[]) {
    const { none, title, message, cancel, confirm, done, doneMessage, failed } = CASES_TRACKER_COPY.deleteAll;
    // Cases without a `draftId` drop out, since they name no report to delete: the ids 'a', null
    // and 'b' leave 2, and 2 is the number the question is built with.
    const ids = items.flatMap(({ draftId }) => draftId ?? []);
    if (ids.length === 0) return show({ ...none, variant: 'info' });
    if (!(await askToDelete({ title, message: message(ids.length) }, { confirm, cancel }))) return;
    // `allSettled` lets the other deletions run on when one fails. The reload below follows either
    // way, because some reports may be gone, and a single rejection is enough for the failure
    // toast.
    const outcomes = await Promise.allSettled(ids.map(deleteLocalCase));
    await load({ isQuiet: true });
    if (outcomes.some(({ status }) => status === 'rejected')) show({ ...failed, variant: 'error' });
    else show({ title: done, message: doneMessage(ids.length), variant: 'warning', endsWithScreen: true });
  }

  const actions: Record<CaseCardAction, (item: CaseListItem) => unknown> = {
    continue: resume,
    remedy: ({ draftId, presentation }) => draftId && applyRemedy(presentation.remedy, draftId, sync),
    view: (item) => (item.presentation.state === 'draft' ? resume(item) : openCase(item.detailId)),
    edit(item) {
      if (!isLocalCaseItem(item)) return show({ ...COPY.editUnavailable, variant: 'info' });
      resetReportStackToRoute(navigation, 'WhatHappened', { draftId: item.draftId, editCompleted: true });
    },
    addInfo(item) {
      const { title, message } = COPY.addInfoUnavailable;
      if (!item.caseId || !canAddInfo(item)) return showAlert(title, message);
      navigation.navigate('CaseDetail', { caseId: item.caseId, openAddInfo: true });
    },
    retrySync: sync,
    close,
    delete: remove,
  };
  return {
    act(action: CaseCardAction, item: CaseListItem) {
      // Asked at each tap, not when the hook runs, so a hold that begins while the list is on
      // screen counts at once. `void` drops the promise, so a handler has to deal with its own
      // failures.
      if (!isDecoyHeld()) void actions[action](item);
    },
    removeAll,
  };
}
