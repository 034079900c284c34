import { whenCalculatorIsLeft } from '~/core/decoyHold';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { notify } from '~/core/dialogs/dialogs';
import { afterFirstScreen } from '~/core/startupTiming';
import { readAgain } from '~/core/storage/readAgain';
import { PRIVACY_DELETE_OUTCOME_KEY } from '~/core/storage/storageKeys';
import { keyValueStore } from '~/phone/keyValueStore';
import { cutOffRestoreIsUndone } from './startup';

let hasBegun = false;

/**
 * Once in a run of the app, and only when it is certain whether the calculator stands in front: a deletion that was cut short
 * goes on, and what came of the last one, or of a restore, is told if nobody has read it yet.
 */
export function finishWhatWasLeft(): void {
  if (hasBegun) return;
  hasBegun = true;
  void finish().catch((error) => noteFailure('what the last run left could not be finished', error));
}

async function finish() {
  await afterFirstScreen();
  void cutOffRestoreIsUndone.then(async () => {
    await whenCalculatorIsLeft();
    const { undoneTitle: title, undoneMessage: message } = (await import('~/i18n/privacyCopy')).RESTORE_COPY;
    await notify({ title, message });
  });
  if ((await readAgain(() => keyValueStore.get(PRIVACY_DELETE_OUTCOME_KEY))) === null) return;
  const { finishPrivacyDelete } = await import('~/features/privacy/deleteOutcome');
  await finishPrivacyDelete();
}
