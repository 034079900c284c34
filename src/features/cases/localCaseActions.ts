// Closing and deleting a report of this phone. Whatever is being sent of it stops first, so that nothing brings it back.
import { noteFailure, warnOfFailure } from '~/core/diagnostics/noteFailure';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { removeCachedCaseDetail } from './caseDetailCache';
import { offlineSyncManager } from './offlineSyncManager';

/** `null` if it was deleted meanwhile. */
export async function closeLocalCase(draftId: string): Promise<ReportDraft | null> {
  const closed = await draftStorage.updateExistingDraft(draftId, ({ currentStep }) => ({
    status: 'closed',
    currentStep: currentStep ?? 'completed',
  }));
  // A closed report is not sent, even if it is still in the queue.
  await offlineSyncManager
    .removeQueueItemsForDraft(draftId)
    .catch((error) => noteFailure('local case close queue cleanup failed', error));
  return closed;
}

/**
 * Deletes the report with its evidence, except files that another report uses. Nothing is deleted while it may still be
 * sent.
 */
export async function deleteLocalCase(draftId: string): Promise<void> {
  await offlineSyncManager.removeQueueItemsForDraft(draftId);
  const draft = await draftStorage.getDraft(draftId).catch(() => null);
  await draftStorage.deleteDraft(draftId);
  if (!draft?.caseId) return;
  await removeCachedCaseDetail(draft.caseId).catch((error) => warnOfFailure('case detail cache removal failed', error));
}
