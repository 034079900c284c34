// The stored session. Reads and writes run one after the other, so that a read after a change returns the new value.
// A keystore that doesn't answer for a moment makes Android delete the item, and a guest would lose their cases for good: so
// there is a sealed copy beside it.
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { readSpareCopy } from '~/core/storage/readSpareCopy';
import { secureStoreAdapter } from '~/core/storage/secureStoreAdapter';
import { SESSION_SPARE_KEY } from '~/core/storage/storageKeys';
import { createWriteQueue } from '~/core/storage/writeQueue';
import type { AuthSession } from './authSession';

const SESSION_KEY = 'koralune_local_auth_session';
const inTurn = createWriteQueue();

/**
 * A session that the phone could not store: each read tries it again. The stored, older one contains tokens that the server
 * no longer accepts.
 */
let unstored: AuthSession | null = null;
/** The sealed copy is there, and no older one. Otherwise each read stores it. */
let isSpared = true;

/** Rejects while the phone can't read it: whoever takes that for "nobody" signs the person out. */
export function readStoredSession(): Promise<AuthSession | null> {
  return inTurn(async () => {
    if (!unstored) return readRecord();
    const session = unstored;
    await write(session).catch(() => {});
    return session;
  });
}

/** After a start: the app may have been closed before the copy was stored. */
export async function renewSpareSession(): Promise<void> {
  isSpared = false;
  await readStoredSession();
}

async function write(session: AuthSession): Promise<void> {
  const text = JSON.stringify({ provider: 'local', session });
  // The older copy goes first: from it somebody else, or a token that is used up, would come back. If it can't, it is
  // written over below, or at the next read.
  isSpared = false;
  await encryptedKeyValueStore.removeItem(SESSION_SPARE_KEY).catch(() => {});
  await secureStoreAdapter.setItem(SESSION_KEY, text);
  unstored = null;
  await keepSpare(text);
}

async function keepSpare(text: string): Promise<void> {
  try {
    await encryptedKeyValueStore.setItem(SESSION_SPARE_KEY, text);
    isSpared = true;
  } catch (error) {
    noteFailure('spare copy of the session could not be stored', error);
  }
}

/** Never fails: the session is valid until the app is closed, even if the phone stores nothing. */
export function storeSession(session: AuthSession): Promise<void> {
  return inTurn(async () => {
    try {
      await write(session).catch(() => write(session));
    } catch (error) {
      noteFailure('auth session could not be saved on this device', error);
      unstored = session;
      // The next start must not sign in somebody else.
      const stored = await readRecord().catch(() => null);
      if (stored?.user.id !== session.user.id) await removeRecord().catch(() => {});
    }
  });
}

/** What the person said of themselves. Never fails. */
export function describeStoredUser(profile: Record<string, string>): Promise<void> {
  return inTurn(async () => {
    const session = unstored ?? (await readRecord());
    if (!session) return;
    const { user } = session;
    await write({ ...session, user: { ...user, user_metadata: { ...user.user_metadata, ...profile } } });
  }).catch((error) => noteFailure('profile could not be saved on this device', error));
}

export function removeStoredSession(): Promise<void> {
  return inTurn(async () => {
    await removeRecord();
    unstored = null;
  });
}

async function readRecord(): Promise<AuthSession | null> {
  const text = (await secureStoreAdapter.readItem(SESSION_KEY)) ?? (await bringBackSpare());
  if (text === null) return null;
  try {
    const record = JSON.parse(text);
    if (record?.provider !== 'local') return null;
    if (!isSpared) await keepSpare(text);
    return record.session;
  } catch {
    await removeRecord().catch(() => {});
    return null;
  }
}

async function bringBackSpare(): Promise<string | null> {
  const spare = await readSpareCopy(SESSION_SPARE_KEY);
  if (spare !== null) {
    await secureStoreAdapter
      .setItem(SESSION_KEY, spare)
      .catch((error) => noteFailure('session could not be put back into the keystore', error));
  }
  return spare;
}

async function removeRecord(): Promise<void> {
  isSpared = false;
  const removeSpare = () => encryptedKeyValueStore.removeItem(SESSION_SPARE_KEY);
  await removeSpare().catch(removeSpare);
  await secureStoreAdapter.removeItem(SESSION_KEY);
}
