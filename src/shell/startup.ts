// What has to be put in order when the app starts, without ever keeping a person waiting for it.
import { hydrateRuntimeConfig } from '~/core/config/runtimeConfig';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { devPrivacyInfo } from '~/core/diagnostics/privacyDiagnostics';
import { afterFirstScreen, waitAtMost } from '~/core/startupTiming';
import { removeRetiredStorageKeys } from '~/core/storage/removeRetiredRecords';
import { DRAFT_MIGRATION_V1_FLAG_KEY, LEGACY_DRAFTS_KEY, RESTORE_UNDO_KEY } from '~/core/storage/storageKeys';
import { removeLegacyCalculatorState } from '~/features/safety/legacyCalculatorState';
import { keyValueStore } from '~/phone/keyValueStore';
import { secureStore } from '~/phone/secureStore';
import { watchForWithdrawnModels } from './withdrawnModels';

export const STARTUP_MAINTENANCE_DELAY_MS = 50;
const STARTUP_MAINTENANCE_BUDGET_MS = 600;

/** Checked first: few phones have any, and moving them loads much code. */
async function mayHaveOldDrafts(): Promise<boolean> {
  try {
    if ((await keyValueStore.get(DRAFT_MIGRATION_V1_FLAG_KEY)) === 'true') return false;
    return (await secureStore.get(LEGACY_DRAFTS_KEY)) !== null;
  } catch {
    return true;
  }
}

let wasRestoreUndone = false;
export const wasCutOffRestoreUndone = () => wasRestoreUndone;

/** Nobody should see, and write into, what a restore that was cut off left. */
async function undoCutOffRestore() {
  if ((await keyValueStore.get(RESTORE_UNDO_KEY)) === null) return;
  const { undoInterruptedRestore } = await import('~/features/privacy/phoneContent');
  wasRestoreUndone = await undoInterruptedRestore();
}

async function moveOldDrafts() {
  const { migrateSecureStoreDraftsIfNeeded } = await import('~/features/drafts/store/legacyDraftMigration');
  await migrateSecureStoreDraftsIfNeeded();
}

/** Work that no first screen needs. It never waits for the server. */
async function tidyUp() {
  await afterFirstScreen();
  const { removeLeftFiles } = await import('~/features/drafts/files/leftFiles');
  await removeLeftFiles().catch((error) => noteFailure('left files could not be removed', error));
  await hydrateRuntimeConfig();
  await removeRetiredStorageKeys();
  await removeLegacyCalculatorState();
  await watchForWithdrawnModels();
}

/** Resolves when the launch may go on: the work is done, has failed, or takes longer than people should wait. */
export async function runStartupMaintenance(): Promise<void> {
  const restoreIsUndone = undoCutOffRestore().catch((error) =>
    noteFailure('cut-off restore could not be undone', error),
  );
  const noteFailedMove = (error: unknown) => noteFailure('old drafts could not be moved', error);
  // Home already shows the drafts of older versions.
  const hasMoved = mayHaveOldDrafts().then(async (may) => {
    if (may) await moveOldDrafts().catch(noteFailedMove);
    return may;
  });
  await waitAtMost(hasMoved, STARTUP_MAINTENANCE_BUDGET_MS, undefined, () =>
    devPrivacyInfo('startup maintenance released after budget', { reason: 'startup-budget-expired' }),
  );
  await restoreIsUndone;
  void tidyUp()
    // Called without old drafts too, to note that there are none.
    .then(async () => (await hasMoved) || moveOldDrafts())
    .catch((error) => noteFailure('background startup maintenance failed', error));
}
