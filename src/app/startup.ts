// What has to be put in order before the app is used, without ever keeping a person waiting for it.
import { hydrateRuntimeConfig } from '../core/config/runtimeConfig';
import { devPrivacyInfo, devPrivacyWarn, getPrivacySafeErrorReason } from '../core/diagnostics/privacyDiagnostics';
import { wait } from '../core/startupTiming';
import { removeRetiredStorageKeys } from '../core/storage/storageKeys';

export const STARTUP_MAINTENANCE_DELAY_MS = 50;
export const STARTUP_MAINTENANCE_BUDGET_MS = 600;

const warn = (message: string, error: unknown) => devPrivacyWarn(message, { reason: getPrivacySafeErrorReason(error) });

async function maintain() {
  void removeOldCalculatorState();
  await removeRetiredStorageKeys();
  await hydrateRuntimeConfig();
  const { migrateSecureStoreDraftsIfNeeded } = await import('../features/drafts/legacyDraftMigration');
  await migrateSecureStoreDraftsIfNeeded();
}

/** Nobody waits for it, and a failure only leaves an unused entry behind. */
async function removeOldCalculatorState() {
  try {
    const { removeLegacyCalculatorState } = await import('../features/safety/legacyCalculatorState');
    await removeLegacyCalculatorState();
  } catch {}
}

/** Resolves when the launch may go on: the work is done, has failed, or takes longer than people should wait. */
export async function runStartupMaintenance(work = maintain): Promise<void> {
  let isReleased = false;
  const running = work().then(
    () => 'done' as const,
    (error) => {
      warn(isReleased ? 'background startup maintenance failed' : 'startup maintenance failed before launch', error);
      return 'failed' as const;
    },
  );
  const first = await Promise.race([running, wait(STARTUP_MAINTENANCE_BUDGET_MS)]);
  isReleased = true;
  if (!first) devPrivacyInfo('startup maintenance released after budget', { reason: 'startup-budget-expired' });
}
