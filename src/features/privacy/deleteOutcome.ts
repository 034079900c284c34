// Remembers that everything is to be deleted, until it is gone and the person knows. Signing out replaces the screen that
// started it, the app may be closed at any moment, and nothing may appear over the calculator.
import { z } from 'zod';
import { whenCalculatorIsLeft } from '~/core/decoyHold';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { showDialog } from '~/core/dialogs/dialogs';
import { runNextPrivacyTask } from '~/core/privacyTask';
import { wait } from '~/core/startupTiming';
import { parseStored } from '~/core/storage/parseStored';
import { readAgain } from '~/core/storage/readAgain';
import { PRIVACY_DELETE_OUTCOME_KEY } from '~/core/storage/storageKeys';
import { createWriteQueue } from '~/core/storage/writeQueue';
import { getAllCaseAdditionalInfo } from '~/features/cases/detail/caseAdditionalInfo';
import { listUnheardWithdrawals } from '~/features/consents/partnerConsents';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { compareWithNamedIdentity, marksSchema, readIdentityMarks } from '~/features/session/identityMarkers';
import { readStoredSession } from '~/features/session/storedSession';
import { PRIVACY_DELETE_COPY as COPY } from '~/i18n/privacyCopy';
import { keyValueStore } from '~/phone/keyValueStore';
import { deleteLocalPrivacyData, type PrivacyDeleteReport, removeOwner, SESSION_STEP } from './deleteLocalPrivacyData';
import { removeOwnFolders } from './localFiles';

const outcomeSchema = z.object({
  status: z.enum(['deleting', 'completed', 'failed']),
  /** What is left, to be tried again at the next start. */
  failures: z.array(z.string()).catch([]),
  /** The person has read the outcome. Only what is left keeps the record. */
  isRead: z.boolean().catch(false),
  /** The PIN was kept so that the person could leave the calculator. */
  hasPin: z.boolean().catch(false),
  /** The server has not heard of a withdrawn consent, and nobody can tell it any more. */
  isWithdrawalUnheard: z.boolean().catch(false),
  /** Whoever has a session now has signed in since. */
  isSignedOut: z.boolean().catch(false),
  begunAt: z.number().catch(Number.POSITIVE_INFINITY),
  /** Who wished it. */
  owner: marksSchema.catch({}),
});
type Outcome = z.infer<typeof outcomeSchema>;

const inTurn = createWriteQueue();
const UNDO_PAUSE_MS = 300;
let wish = 0;

async function newOutcome(): Promise<Outcome> {
  const owner = await readIdentityMarks().catch(() => ({}));
  return {
    status: 'deleting',
    failures: [],
    isRead: false,
    hasPin: false,
    isWithdrawalUnheard: false,
    isSignedOut: false,
    begunAt: Date.now(),
    owner,
  };
}

/** From now on the deletion takes place, whatever happens to the app. Never rejects. */
export async function keepDeleteWish(): Promise<void> {
  wish += 1;
  const mine = wish;
  const begun = await newOutcome();
  if (mine === wish) await remember(begun);
}

/** Never rejects: it tries until the phone has forgotten the wish. */
export async function dropDeleteWish(): Promise<void> {
  wish += 1;
  const mine = wish;
  while (mine === wish && !(await forget())) await wait(UNDO_PAUSE_MS);
}

/** Rejects only when no stored record was deleted. */
export async function deleteAndTell(before?: Outcome): Promise<PrivacyDeleteReport> {
  wish += 1;
  const withdrawals = await listUnheardWithdrawals().catch(() => []);
  const isWithdrawalUnheard = withdrawals.length > 0 || (before?.isWithdrawalUnheard ?? false);
  const asBefore = before && { owner: before.owner, isSignedOut: before.isSignedOut };
  const begun: Outcome = { ...(await newOutcome()), ...asBefore, isWithdrawalUnheard };
  if (!(await remember(begun))) {
    // A full phone could not finish the deletion after a restart. These files are to go anyway, and removing them makes room.
    await removeOwnFolders().catch((error) => noteFailure('no room could be made for the delete outcome', error));
    await remember(begun);
  }
  try {
    const report = await deleteLocalPrivacyData();
    const { failures, isWithdrawalHeard } = report;
    const isUnheard = !isWithdrawalHeard || (before?.isWithdrawalUnheard ?? false);
    const hasPin = await DecoyPinManager.getInstance().hasPinConfigured();
    const isSignedOut = begun.isSignedOut || !failures.includes(SESSION_STEP);
    void tell({ ...begun, status: 'completed', failures, hasPin, isSignedOut, isWithdrawalUnheard: isUnheard });
    return report;
  } catch (error) {
    void tell({ ...begun, status: 'failed' });
    throw error;
  }
}

/** After a restart: goes on with a deletion that was interrupted or left something, and shows a result that nobody has read. */
export async function finishPrivacyDelete(): Promise<void> {
  const wishBefore = wish;
  const text = await inTurn(() => readAgain(() => keyValueStore.get(PRIVACY_DELETE_OUTCOME_KEY)));
  if (text === null) return;
  const outcome = parseStored(outcomeSchema, text) ?? undefined;
  const isLeft = !outcome || outcome.status === 'deleting' || outcome.failures.length > 0;
  if (isLeft && !(await isSomethingNewHere(outcome))) {
    await runNextPrivacyTask('delete', async () => {
      // It may be a wish of this run, which was taken back or carried out meanwhile.
      if (wish === wishBefore) await deleteAndTell(outcome);
    });
  } else if (outcome?.isRead) await forget();
  else if (outcome) await tell(outcome.status === 'deleting' ? { ...outcome, status: 'failed' } : outcome);
}

/** What was written after the person wished everything gone, or by somebody else, may go only by a new wish. */
async function isSomethingNewHere(outcome?: Outcome): Promise<boolean> {
  if (!outcome) return false;
  const { named, guest, leaving } = await readIdentityMarks();
  // As long as this is marked, nobody else has come in.
  if (leaving) return false;
  const written = [...(await draftStorage.getAllDrafts().catch(() => [])), ...(await getAllCaseAdditionalInfo())];
  if (written.some(({ createdAt }) => createdAt.getTime() > outcome.begunAt)) return true;
  const session = await readStoredSession().catch(() => null);
  if (session && outcome.isSignedOut) return true;
  const { owner } = outcome;
  if (!(named || guest) || !(owner.named || owner.guest)) return false;
  if (session) return compareWithNamedIdentity(owner, session.user.id) !== 'same';
  return JSON.stringify([named, guest]) !== JSON.stringify([owner.named, owner.guest]);
}

async function tell(outcome: Outcome): Promise<void> {
  await remember(outcome);
  let { hasPin, failures } = outcome;
  let hasRead = false;
  while (!hasRead) {
    await whenCalculatorIsLeft();
    if (hasPin) {
      try {
        hasPin = !(await removeOwner(failures.length === 0));
      } catch {
        hasPin = false;
        failures = [...new Set([...failures, 'secure store'])];
      }
      await remember({ ...outcome, failures, hasPin });
    }
    // If quick exit closed the message, it is shown again later.
    hasRead = (await showDialog(wordsFor({ ...outcome, failures }))) !== null;
  }
  if (failures.length > 0) await remember({ ...outcome, failures, hasPin, isRead: true });
  else await forget();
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
function remember(outcome: Outcome): Promise<boolean> {
  return succeeds('delete outcome could not be kept', () =>
    keyValueStore.set(PRIVACY_DELETE_OUTCOME_KEY, JSON.stringify(outcome)),
  );
}

const forget = () =>
  succeeds('delete outcome could not be removed', () => keyValueStore.remove(PRIVACY_DELETE_OUTCOME_KEY));

function succeeds(failure: string, write: () => Promise<void>): Promise<boolean> {
  return inTurn(() =>
    write().then(
      () => true,
      (error) => {
        noteFailure(failure, error);
        return false;
      },
    ),
  );
}
