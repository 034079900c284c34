// A report has one next step at a time: another one takes the place of what was agreed to before, even if that has not gone.
// So its person is asked first.

import { confirm } from '~/core/dialogs/dialogs';
import { offlineSyncManager } from '~/features/cases/offlineSyncManager';
import { countArrivedFiles } from '~/features/cases/state/arrivedFiles';
import { getReportState } from '~/features/cases/state/reportState';
import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { getCaseIdFor } from '~/features/drafts/record/reportCases';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { CONSENT_GATE_COPY, CONSENT_PATHWAY_OPTION_COPY } from '~/i18n/consentCopy';
import { REPORT_STATE_COPY } from '~/i18n/reportStateCopy';

const COPY = CONSENT_GATE_COPY.replaceQuestion;

/** "nothing": there was nothing to ask about. Rejects when the phone can't tell what waits. */
export async function askToReplace(draft: ReportDraft, next: ReportPathway): Promise<'nothing' | 'go_on' | 'wait'> {
  // Whoever saves a report privately expects that nothing more of it is sent.
  if (next === 'save-private' || draft.pathwayConsent?.agreedTo !== 'send') return 'nothing';
  if (!offlineSyncManager.getSendingView()) await offlineSyncManager.loadSyncQueue(true);
  const message = describeWaiting(draft, next);
  if (!message) return 'nothing';
  const { title, goOn, wait } = COPY;
  return (await confirm({ title, message, confirmLabel: goOn, cancelLabel: wait })) ? 'go_on' : 'wait';
}

function describeWaiting(draft: ReportDraft, next: ReportPathway): string | null {
  const { pathwayConsent: last } = draft;
  const sending = offlineSyncManager.getSendingView();
  if (!last || last.withdrawnAt || last.pathway === next || !sending) return null;
  const state = getReportState(draft, sending);
  if (!['waiting', 'on_its_way', 'held_back'].includes(state.kind)) return null;
  // It goes to nobody any more.
  if (state.kind === 'held_back' && state.why === 'declined') return null;
  const step = CONSENT_PATHWAY_OPTION_COPY[last.pathway].title;
  if (!getCaseIdFor(draft, last.pathway)) return COPY.report(step);
  const { arrived, all } = countArrivedFiles(draft);
  const isComplete = last.pathway !== 'escalate' || arrived >= all;
  return isComplete ? null : `${REPORT_STATE_COPY.files(arrived, all)} ${COPY.files(step)}`;
}

/**
 * Stores the choice, and that nothing more is sent under the last agreement. What KoraLune answers just now is still noted, so
 * that its case is known.
 */
export function replaceWaiting(draftId: string, choice: Partial<ReportDraft>): Promise<ReportDraft | null> {
  return draftStorage.updateExistingDraft(draftId, ({ status, pathwayConsent }) => ({
    ...choice,
    // After a failed try the report is "queued": that counts as finished, and it would still be sent.
    ...(status === 'queued' && { status: 'draft' }),
    ...(pathwayConsent && { pathwayConsent: { ...pathwayConsent, agreedTo: 'save' } }),
  }));
}
