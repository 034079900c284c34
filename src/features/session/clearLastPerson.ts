import { type AppResetReason, runAppReset } from '../../core/appReset';
import { noteFailure } from '../../core/diagnostics/noteFailure';
import { draftStorage } from '../drafts/draftStorage';
import { findReportFiles, removeReportFiles } from '../drafts/reportFiles';
import { forgetNamedIdentity, markClearPending, unmarkClearPending } from './identityMarkers';

/**
 * Removes what the last person left: reports, their files, what waits to be sent, and what the app holds in memory.
 * Rejects when something may still be there. Then the mark stays, and whoever comes next finds the job finished first,
 * even after the app was closed in the middle of it.
 */
export async function clearLastPerson(reason: AppResetReason, resetOfflineData: () => Promise<void>): Promise<void> {
  await markClearPending().catch((error) => noteFailure('pending clear could not be marked', error));
  const reportFiles = await findReportFiles().catch(() => []);
  const outcomes = await Promise.allSettled([draftStorage.clearAll(), resetOfflineData(), runAppReset(reason)]);
  const failure = outcomes.find((outcome) => outcome.status === 'rejected');
  if (failure) throw failure.reason;
  await removeReportFiles(reportFiles);
  await unmarkClearPending();
  await forgetNamedIdentity();
}
