// What has to be put in order when the app starts, without ever keeping a person waiting for it.
import { hydrateRuntimeConfig } from '../core/config/runtimeConfig';
import { noteFailure } from '../core/diagnostics/noteFailure';
import { devPrivacyInfo } from '../core/diagnostics/privacyDiagnostics';
import { withStartupFallback } from '../core/startupTiming';
import { removeRetiredStorageKeys } from '../core/storage/storageKeys';
import { removeLegacyCalculatorState } from '../features/safety/legacyCalculatorState';

export const STARTUP_MAINTENANCE_DELAY_MS = 50;
const STARTUP_MAINTENANCE_BUDGET_MS = 600;

/** Home already shows the drafts of older versions. */
async function moveOldDrafts() {
  const { migrateSecureStoreDraftsIfNeeded } = await import('../features/drafts/legacyDraftMigration');
  await migrateSecureStoreDraftsIfNeeded();
}

/** What no first screen needs. Above all it never waits for the server. */
async function tidyUp() {
  await hydrateRuntimeConfig();
  await removeRetiredStorageKeys();
  await removeLegacyCalculatorState();
}

/** Resolves when the launch may go on: the work is done, has failed, or takes longer than people should wait. */
export async function runStartupMaintenance(): Promise<void> {
  await withStartupFallback(
    moveOldDrafts().catch((error) => noteFailure('old drafts could not be moved', error)),
    STARTUP_MAINTENANCE_BUDGET_MS,
    undefined,
    () => devPrivacyInfo('startup maintenance released after budget', { reason: 'startup-budget-expired' }),
  );
  void tidyUp().catch((error) => noteFailure('background startup maintenance failed', error));
}
