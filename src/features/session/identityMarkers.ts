// Stores whose reports are on the phone, so that it is known after a restart. A named account can be recognised, but
// its id can't be read back. All marks are in one record, so that they change together; the keystore holds a second
// copy.
import { z } from 'zod';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { isPhoneFull } from '~/core/storage/isPhoneFull';
import { parseStored } from '~/core/storage/parseStored';
import { readAgain } from '~/core/storage/readAgain';
import { resilientGetItem } from '~/core/storage/resilientSecureStore';
import { secureMarkerStore } from '~/core/storage/secureMarkerStore';
import { assertKeystoreAnswers } from '~/core/storage/spareDataKey';
import { IDENTITY_MARKS_KEY } from '~/core/storage/storageKeys';
import { createWriteQueue } from '~/core/storage/writeQueue';
import { AUTH_ERROR_COPY } from '~/i18n/accountCopy';
import { crypto } from '~/phone/crypto';
import { keyValueStore } from '~/phone/keyValueStore';
import type { NamedIdentityComparison } from './sessionChange';

const NAMED_IDENTITY_KEY = 'koralune_last_named_identity_v1';
const LOCAL_GUEST_KEY = 'koralune_local_guest_session';
const OLD_LEAVING_KEY = 'koralune_identity_clear_pending_v1';
const AUTH_ITEM_PREFIX = 'koralune_auth_';

const namedIdentitySchema = z.object({ v: z.literal(1), salt: z.string(), hash: z.string() });
const localGuestSchema = z.object({
  provider: z.literal('local-guest'),
  version: z.literal(1),
  startedAt: z.string().refine((text) => !Number.isNaN(Date.parse(text))),
  /** The guest's anonymous account. It has no password: once its session has ended, only the guest is left. */
  account: namedIdentitySchema.optional(),
});
export const marksSchema = z.object({
  /** The last named account. */
  named: namedIdentitySchema.optional(),
  guest: localGuestSchema.optional(),
  /**
   * The last person's reports still have to be deleted before anybody else gets in. Some of these files may still
   * exist.
   */
  leaving: z.array(z.string()).optional(),
});

export type LocalGuestSession = z.infer<typeof localGuestSchema>;
export type IdentityMarks = z.infer<typeof marksSchema>;

const inTurn = createWriteQueue();

/** Rejects with a message for the person if it can't be found out whose reports are here. */
export function readIdentityMarks(): Promise<IdentityMarks> {
  return inTurn(() => read().catch(refuse));
}

/** Rejects in the same way if the marks could not be stored. */
export function changeIdentityMarks(change: (marks: IdentityMarks) => IdentityMarks): Promise<void> {
  return inTurn(async () => {
    try {
      const marks = change(await read());
      await keyValueStore.set(IDENTITY_MARKS_KEY, JSON.stringify(marks));
      await copyToKeystore(NAMED_IDENTITY_KEY, marks.named);
      await copyToKeystore(LOCAL_GUEST_KEY, marks.guest);
    } catch (error) {
      refuse(error);
    }
  });
}

function refuse(error: unknown): never {
  noteFailure('identity marks are out of reach', error);
  throw noRoomError(error);
}

/** Nobody can be let in while the phone refuses to store or remove what that takes. */
export const noRoomError = (cause: unknown) =>
  new Error(isPhoneFull(cause) ? AUTH_ERROR_COPY.phoneFull : AUTH_ERROR_COPY.notCleared, { cause });

async function read(): Promise<IdentityMarks> {
  const stored = await readAgain(() => keyValueStore.get(IDENTITY_MARKS_KEY));
  return (stored !== null && parseStored(marksSchema, stored)) || readKeystore();
}

/** The places where older versions stored the marks. */
async function readKeystore(): Promise<IdentityMarks> {
  const [named, guest, leaving] = await Promise.all(
    [NAMED_IDENTITY_KEY, LOCAL_GUEST_KEY, OLD_LEAVING_KEY].map((key) => resilientGetItem(AUTH_ITEM_PREFIX + key)),
  );
  if (!named && !guest) await assertKeystoreAnswers();
  return {
    named: parseStored(namedIdentitySchema, named ?? '') ?? undefined,
    guest: parseStored(localGuestSchema, guest ?? '') ?? undefined,
    leaving: leaving ? [] : undefined,
  };
}

/** Errors are ignored: this copy is used only when the record can't be read. */
async function copyToKeystore(key: string, mark: object | undefined): Promise<void> {
  const copying = mark ? secureMarkerStore.setItem(key, JSON.stringify(mark)) : secureMarkerStore.removeItem(key);
  await copying.catch((error) => noteFailure('identity mark could not be copied', error));
}

/**
 * From now on nobody else gets in before the last person's reports and these files are gone. Returns the files of earlier tries,
 * too.
 */
export async function markLeaving(files: Iterable<string>): Promise<string[]> {
  const all = new Set(files);
  await changeIdentityMarks((marks) => {
    for (const uri of marks.leaving ?? []) all.add(uri);
    return { ...marks, leaving: [...all] };
  });
  return [...all];
}

const hashOf = (salt: string, userId: string) => crypto.sha256(`${salt}:${userId}`);

function markAccount(userId: string) {
  const salt = [...crypto.randomBytes(16)].map((byte) => byte.toString(16).padStart(2, '0')).join('');
  return { v: 1, salt, hash: hashOf(salt, userId) } as const;
}

export const markNamedIdentity = (userId: string): IdentityMarks => ({ named: markAccount(userId) });

export function markGuest(anonymousUserId?: string): IdentityMarks {
  const guest: LocalGuestSession = { provider: 'local-guest', version: 1, startedAt: new Date().toISOString() };
  return { guest: { ...guest, ...(anonymousUserId && { account: markAccount(anonymousUserId) }) } };
}

/** A guest who is marked already stays who they are: their own account may only not have been found yet. */
export const persistLocalGuestSession = () => changeIdentityMarks(({ guest }) => (guest ? { guest } : markGuest()));

/** An anonymous account stays the same when it gets a name. */
export function compareWithNamedIdentity({ named, guest }: IdentityMarks, userId: string): NamedIdentityComparison {
  const isSame = [named, guest?.account].some((mark) => mark && hashOf(mark.salt, userId) === mark.hash);
  return isSame ? 'same' : named ? 'different' : 'none';
}

/** Only this proves that a session without a name is theirs: a sign-out or a deletion may have left somebody's behind. */
export function isAccountOfGuest({ guest, leaving }: IdentityMarks, userId: string): boolean {
  const account = guest?.account;
  return !leaving && account !== undefined && hashOf(account.salt, userId) === account.hash;
}

/** While a guest is signing out, they don't count as present any more. */
export async function readLocalGuestSession(): Promise<LocalGuestSession | null> {
  const { guest, leaving } = await readIdentityMarks();
  return (!leaving && guest) || null;
}
