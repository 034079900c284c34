/*
 * Runs six named steps in a fixed order while the draft store is told that a deletion is going on.
 * The addresses of the report files are gathered first and used only after the drafts are gone.
 * Failures collect in one list, which is both logged and returned.
 */
import { devPrivacyError } from '~/core/diagnostics/privacyDiagnostics';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { answersFor } from '~/core/storage/storageKeys';
import { offlineSyncManager } from '~/features/cases/offlineSyncManager';
import { findReportFiles, removeReportFiles } from '~/features/drafts/files/reportFiles';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { createDeleteSteps } from './deleteSteps';
import { removeGeneratedFiles } from './localFiles';

/**
 * Removes every report with its files, and nothing else: the person stays signed in and keeps their settings. Goes on past
 * a step that fails and gives the names of those steps.
 */
export async function deleteLocalReportData(): Promise<{ failures: string[] }> {
  const { step, failures } = createDeleteSteps();
  let reportFiles: string[] = [];
  draftStorage.beginPrivacyDelete();
  try {
    // If this step fails, the list stays empty and the media step below is given nothing to
    // remove.
    await step('draft media inventory', async () => {
      reportFiles = await findReportFiles();
    });
    await step('draft storage', () => draftStorage.clearAll({ purgeSqliteRemnants: true }));
    await step('offline queue/cache', () => offlineSyncManager.reset({ throwOnFailure: true }));
    await step('report stores', removeReportEntries);
    await step('media files', () => removeReportFiles(reportFiles));
    await step('generated files', async () => {
      const { failure } = await removeGeneratedFiles();
      // The helper returns its first error instead of rejecting, so it has to be thrown for the
      // step to note it.
      if (failure) throw failure;
    });
  } finally {
    draftStorage.endPrivacyDelete();
  }
  if (failures.length > 0)
    devPrivacyError('report data delete completed with failures', { steps: failures.join('; ') });
  return { failures };
}

async function removeReportEntries(): Promise<void> {
  const keys = await encryptedKeyValueStore.getAllKeys();
  // A key without an entry gives undefined here and is therefore kept.
  await encryptedKeyValueStore.multiRemove(keys.filter((key) => answersFor(key)?.goesWith === 'report'));
}
