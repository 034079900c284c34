// Shows the result of the deletion wherever the person is then. Signing out replaces the screen that started it, the
// app may have been closed, and nothing may appear over the calculator.
import { z } from 'zod';
import { whenCalculatorIsLeft } from '~/core/decoyHold';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { showDialog } from '~/core/dialogs/dialogs';
import { parseStored } from '~/core/storage/parseStored';
import { PRIVACY_DELETE_OUTCOME_KEY } from '~/core/storage/storageKeys';
import { retryPendingWithdrawals } from '~/features/consents/withdrawal';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { PRIVACY_DELETE_COPY as COPY } from '~/i18n/privacyCopy';
import { keyValueStore } from '~/phone/keyValueStore';
import { deleteLocalPrivacyData, type PrivacyDeleteReport } from './deleteLocalPrivacyData';
import { removeOwnFolders } from './localFiles';
import { runPrivacyTask } from './privacyTask';

const outcomeSchema = z.object({
  status: z.enum(['deleting', 'completed', 'failed']),
  failures: z.array(z.string()).catch([]),
  /** The PIN was kept so that the person could leave the calculator. */
  hasPin: z.boolean().catch(false),
  /** The server has not heard of a withdrawn consent, and nobody can tell it any more. */
  isWithdrawalUnheard: z.boolean().catch(false),
  begunAt: z.number().catch(Number.POSITIVE_INFINITY),
});
type Outcome = z.infer<typeof outcomeSchema>;

/** Rejects only when no stored record was deleted. */
export async function deleteAndTell(wasWithdrawalUnheard = false): Promise<PrivacyDeleteReport> {
  const begun: Outcome = {
    status: 'deleting',
    failures: [],
    hasPin: false,
    isWithdrawalUnheard: wasWithdrawalUnheard,
    begunAt: Date.now(),
  };
  if (!(await remember(begun))) {
    // A full phone could not finish the deletion after a restart. These files are to go anyway, and removing them makes room.
    await removeOwnFolders().catch((error) => noteFailure('no room could be made for the delete outcome', error));
    await remember(begun);
  }
  const isWithdrawalUnheard = (await retryPendingWithdrawals()) > 0 || wasWithdrawalUnheard;
  // After a restart the consents may be gone already.
  if (isWithdrawalUnheard !== wasWithdrawalUnheard) await remember({ ...begun, isWithdrawalUnheard });
  try {
    const report = await deleteLocalPrivacyData();
    const { failures } = report;
    const hasPin = await DecoyPinManager.getInstance().hasPinConfigured();
    void tell({ ...begun, status: 'completed', failures, hasPin, isWithdrawalUnheard });
    return report;
  } catch (error) {
    void tell({ ...begun, status: 'failed' });
    throw error;
  }
}

/** After a restart: finishes a deletion that was interrupted, and shows a result that nobody has read. */
export async function finishPrivacyDelete(): Promise<void> {
  const text = await keyValueStore.get(PRIVACY_DELETE_OUTCOME_KEY);
  if (text === null) return;
  const outcome = parseStored(outcomeSchema, text);
  if (outcome && outcome.status !== 'deleting') await tell(outcome);
  else if (outcome && (await hasReportsSince(outcome.begunAt))) await tell({ ...outcome, status: 'failed' });
  else await runPrivacyTask('delete', () => deleteAndTell(outcome?.isWithdrawalUnheard));
}

/** They are written after the person wished everything gone, so only a new wish may delete them. */
async function hasReportsSince(time: number): Promise<boolean> {
  const drafts = await draftStorage.getAllDrafts().catch(() => []);
  return drafts.some(({ createdAt }) => createdAt.getTime() > time);
}

async function tell(outcome: Outcome): Promise<void> {
  await remember(outcome);
  let { hasPin, failures } = outcome;
  let hasRead = false;
  while (!hasRead) {
    await whenCalculatorIsLeft();
    if (hasPin) {
      try {
        hasPin = !(await DecoyPinManager.getInstance().removeWithPerson());
      } catch {
        hasPin = false;
        failures = [...new Set([...failures, 'secure store'])];
      }
      await remember({ ...outcome, failures, hasPin });
    }
    // If quick exit closed the message, it is shown again later.
    hasRead = (await showDialog(wordsFor({ ...outcome, failures }))) !== null;
  }
  await keyValueStore
    .remove(PRIVACY_DELETE_OUTCOME_KEY)
    .catch((error) => noteFailure('delete outcome could not be removed', error));
}

function wordsFor({ status, failures, isWithdrawalUnheard }: Outcome) {
  if (status === 'failed') return { title: COPY.failedTitle, message: COPY.failedMessage };
  const rest = failures.length > 0 ? COPY.unfinished(failures) : '';
  return {
    title: COPY.completedTitle,
    message: COPY.completedMessage + rest + (isWithdrawalUnheard ? COPY.withdrawalUnheard : ''),
  };
}

/** Returns whether a restart will find it. */
async function remember(outcome: Outcome): Promise<boolean> {
  try {
    await keyValueStore.set(PRIVACY_DELETE_OUTCOME_KEY, JSON.stringify(outcome));
    return true;
  } catch (error) {
    noteFailure('delete outcome could not be kept', error);
    return false;
  }
}
