// Shows the result of the deletion wherever the person is then. Signing out replaces the screen that started it, the
// app may have been closed, and nothing may appear over the calculator.
import { z } from 'zod';
import { isDecoyHeld, whenCalculatorIsLeft } from '../../core/decoyHold';
import { noteFailure } from '../../core/diagnostics/noteFailure';
import { showDialog } from '../../core/dialogs/dialogs';
import { parseStored } from '../../core/storage/parseStored';
import { PRIVACY_DELETE_OUTCOME_KEY } from '../../core/storage/storageKeys';
import { PRIVACY_DELETE_COPY as COPY } from '../../i18n/privacyCopy';
import { keyValueStore } from '../../phone/keyValueStore';
import { deleteLocalPrivacyData, type PrivacyDeleteReport, removeCalculatorPin } from './deleteLocalPrivacyData';
import { runPrivacyTask } from './privacyTask';

const outcomeSchema = z.object({
  status: z.enum(['deleting', 'completed', 'failed']),
  failures: z.array(z.string()).catch([]),
  /** The PIN was kept so that the person could leave the calculator. */
  hasPin: z.boolean().catch(false),
});
type Outcome = z.infer<typeof outcomeSchema>;

/** Rejects only when nothing was deleted. */
export async function deleteAndTell(): Promise<PrivacyDeleteReport> {
  await remember({ status: 'deleting', failures: [], hasPin: false });
  try {
    const report = await deleteLocalPrivacyData();
    void tell({ status: 'completed', failures: report.failures, hasPin: isDecoyHeld() });
    return report;
  } catch (error) {
    void tell({ status: 'failed', failures: [], hasPin: false });
    throw error;
  }
}

/** After a restart: finishes a deletion that was interrupted, and shows a result that nobody has read. */
export async function finishPrivacyDelete(): Promise<void> {
  const text = await keyValueStore.get(PRIVACY_DELETE_OUTCOME_KEY);
  if (text === null) return;
  const outcome = parseStored(outcomeSchema, text);
  if (outcome && outcome.status !== 'deleting') await tell(outcome);
  else await runPrivacyTask('delete', deleteAndTell);
}

async function tell(outcome: Outcome): Promise<void> {
  await remember(outcome);
  let { hasPin, failures } = outcome;
  let hasRead = false;
  while (!hasRead) {
    await whenCalculatorIsLeft();
    if (hasPin) {
      hasPin = false;
      await removeCalculatorPin().catch(() => {
        failures = [...failures, 'secure store'];
      });
      await remember({ ...outcome, failures, hasPin });
    }
    // If quick exit closed the message, it is shown again later.
    hasRead = (await showDialog(wordsFor(outcome.status, failures))) !== null;
  }
  await keyValueStore
    .remove(PRIVACY_DELETE_OUTCOME_KEY)
    .catch((error) => noteFailure('delete outcome could not be removed', error));
}

function wordsFor(status: Outcome['status'], failures: readonly string[]) {
  if (status === 'failed') return { title: COPY.failedTitle, message: COPY.failedMessage };
  const rest = failures.length > 0 ? COPY.unfinished(failures) : '';
  return { title: COPY.completedTitle, message: COPY.completedMessage + rest };
}

/** May fail without a message, because it only matters after a restart. */
function remember(outcome: Outcome): Promise<void> {
  return keyValueStore
    .set(PRIVACY_DELETE_OUTCOME_KEY, JSON.stringify(outcome))
    .catch((error) => noteFailure('delete outcome could not be kept', error));
}
