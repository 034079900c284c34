// What has to be put in order when the app starts, without ever keeping a person waiting for it.
import { hydrateRuntimeConfig } from '~/core/config/runtimeConfig';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { devPrivacyInfo } from '~/core/diagnostics/privacyDiagnostics';
import { runNextPrivacyTask } from '~/core/privacyTask';
import { removeKeptAnswers } from '~/core/server/removeKeptAnswers';
import { afterFirstScreen, withStartupFallback } from '~/core/startupTiming';
import { readLegacyDraftsText } from '~/core/storage/legacyDrafts';
import { lookUntilRead, readAgain } from '~/core/storage/readAgain';
import { removeRetiredStorageKeys } from '~/core/storage/removeRetiredRecords';
import { renewSpareSettings } from '~/core/storage/settingsText';
import { DRAFT_MIGRATION_V1_FLAG_KEY, RESTORE_UNDO_KEY } from '~/core/storage/storageKeys';
import { removeLegacyCalculatorState } from '~/features/safety/legacyCalculatorState';
import { renewSpareSession } from '~/features/session/storedSession';
import { keyValueStore } from '~/phone/keyValueStore';
import { watchForWithdrawnModels } from './withdrawnModels';

export const STARTUP_MAINTENANCE_DELAY_MS = 50;
const STARTUP_MAINTENANCE_BUDGET_MS = 600;
const LONGEST_UNDO_MS = 8000;

/** Checked first: few phones have any, and moving them loads much code. */
async function mayHaveOldDrafts(): Promise<boolean> {
  try {
    if ((await keyValueStore.get(DRAFT_MIGRATION_V1_FLAG_KEY)) === 'true') return false;
    return (await readLegacyDraftsText()) !== null;
  } catch {
    return true;
  }
}

let tellUndone = () => {};
/** Pending when there was nothing to undo. */
export const cutOffRestoreIsUndone = new Promise<void>((resolve) => {
  tellUndone = resolve;
});

/**
 * Nobody should see, and write into, what a restore that was cut off left. If the phone refuses for now, it goes on trying beside
 * whatever the person does.
 */
async function undoCutOffRestore() {
  const look = async () => (await keyValueStore.get(RESTORE_UNDO_KEY)) !== null;
  const isThere = readAgain(look).catch((error) => {
    noteFailure('whether a restore was cut off can’t be read yet', error);
    lookUntilRead(look, (isLeft) => void (isLeft && undoNow()));
    return false;
  });
  const undoing = isThere.then((isLeft) => (isLeft ? undoNow() : undefined));
  // Storage that never answers must not keep the numbers to call away.
  if (await withStartupFallback(isThere, STARTUP_MAINTENANCE_BUDGET_MS, false))
    await withStartupFallback(undoing, LONGEST_UNDO_MS, false);
}

async function undoNow() {
  const { undoInterruptedRestore } = await import('~/features/privacy/phoneContent');
  const undo = () => runNextPrivacyTask('restore', undoInterruptedRestore);
  const note = (wasUndone: boolean) => wasUndone && tellUndone();
  await undo().then(note, (error) => {
    noteFailure('cut-off restore could not be undone yet', error);
    lookUntilRead(undo, note);
  });
}

async function moveOldDrafts() {
  const { migrateSecureStoreDraftsIfNeeded } = await import('~/features/drafts/store/legacyDraftMigration');
  await migrateSecureStoreDraftsIfNeeded();
}

async function loadErrorLog() {
  const { errorHandler } = await import('~/core/diagnostics/errorHandler');
  await errorHandler.loadErrorLog();
}

/** Work that no first screen needs. It never waits for the server. */
async function tidyUp() {
  await afterFirstScreen();
  const note = (error: unknown) => noteFailure('a step of the tidying failed', error);
  // Asked first, because a review may wait for the answer. Here only the watch for withdrawn models does.
  void hydrateRuntimeConfig().catch(note).then(watchForWithdrawnModels).catch(note);
  const { removeLeftFiles } = await import('~/features/drafts/files/leftFiles');
  await removeLeftFiles().catch((error) => noteFailure('left files could not be removed', error));
  // Nothing waits for a keystore that may never answer.
  for (const renew of [renewSpareSession, renewSpareSettings]) void renew().catch(note);
  const steps = [removeKeptAnswers, loadErrorLog, removeRetiredStorageKeys, removeLegacyCalculatorState];
  for (const step of steps) {
    await Promise.resolve(step()).catch(note);
  }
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
  await withStartupFallback(hasMoved, STARTUP_MAINTENANCE_BUDGET_MS, undefined, () =>
    devPrivacyInfo('startup maintenance released after budget', { reason: 'startup-budget-expired' }),
  );
  await restoreIsUndone;
  void tidyUp()
    // Called without old drafts too, to note that there are none.
    .then(async () => (await hasMoved) || moveOldDrafts())
    .catch((error) => noteFailure('background startup maintenance failed', error));
}
