// The signed-in session as the phone keeps it. Reads wait their turn like writes, so whoever asks after a change sees it.
import { noteFailure } from '../../core/diagnostics/noteFailure';
import { secureStoreAdapter } from '../../core/storage/secureStoreAdapter';
import { createWriteQueue } from '../../core/storage/writeQueue';
import type { AuthSession } from './authSession';

const SESSION_KEY = 'koralune_local_auth_session';
const inTurn = createWriteQueue();

/** What the phone refused to store. The older record holds tokens that the server has already taken back. */
let unstored: AuthSession | null = null;

export function readStoredSession(): Promise<AuthSession | null> {
  return inTurn(async () => unstored ?? readRecord());
}

/** Never fails: the session goes on for this run. */
export function storeSession(session: AuthSession): Promise<void> {
  const set = () => secureStoreAdapter.setItem(SESSION_KEY, JSON.stringify({ provider: 'local', session }));
  return inTurn(async () => {
    try {
      await set().catch(set);
      unstored = null;
    } catch (error) {
      noteFailure('auth session could not be saved on this device', error);
      unstored = session;
      // The next start must not bring back somebody else.
      if ((await readRecord())?.user.id !== session.user.id) await removeRecord().catch(() => {});
    }
  });
}

export function removeStoredSession(): Promise<void> {
  return inTurn(async () => {
    await removeRecord();
    unstored = null;
  });
}

async function readRecord(): Promise<AuthSession | null> {
  const text = await secureStoreAdapter.getItem(SESSION_KEY);
  if (text === null) return null;
  try {
    const record = JSON.parse(text);
    return record?.provider === 'local' ? record.session : null;
  } catch {
    await removeRecord().catch(() => {});
    return null;
  }
}

const removeRecord = () => secureStoreAdapter.removeItem(SESSION_KEY);
