// Small marks in the keystore that tell, after a restart, whose reports are on the phone. A named account is only
// recognised: its id cannot be read back.
import { z } from 'zod';
import { noteFailure } from '../../core/diagnostics/noteFailure';
import { parseStored } from '../../core/storage/parseStored';
import { secureMarkerStore } from '../../core/storage/secureMarkerStore';
import { crypto } from '../../phone/crypto';
import type { NamedIdentityComparison } from './sessionChange';

const NAMED_IDENTITY_KEY = 'koralune_last_named_identity_v1';
const LOCAL_GUEST_KEY = 'koralune_local_guest_session';
const CLEAR_PENDING_KEY = 'koralune_identity_clear_pending_v1';

const namedIdentitySchema = z.object({ v: z.literal(1), salt: z.string(), hash: z.string() });
const localGuestSchema = z.object({
  provider: z.literal('local-guest'),
  version: z.literal(1),
  startedAt: z.string().refine((text) => !Number.isNaN(Date.parse(text))),
});

export type LocalGuestSession = z.infer<typeof localGuestSchema>;

const hashOf = (salt: string, userId: string) => crypto.sha256(`${salt}:${userId}`);

async function readNamedIdentity() {
  const stored = await secureMarkerStore.getItem(NAMED_IDENTITY_KEY);
  return stored === null ? null : parseStored(namedIdentitySchema, stored);
}

export async function hasRememberedNamedIdentity(): Promise<boolean> {
  return (await readNamedIdentity()) !== null;
}

export async function compareWithRememberedNamedIdentity(userId: string): Promise<NamedIdentityComparison> {
  const marker = await readNamedIdentity();
  if (!marker) return 'none';
  return hashOf(marker.salt, userId) === marker.hash ? 'same' : 'different';
}

/** Never fails: without the mark the phone only asks less. */
export async function rememberNamedIdentity(userId: string): Promise<void> {
  const salt = [...crypto.randomBytes(16)].map((byte) => byte.toString(16).padStart(2, '0')).join('');
  const marker = { v: 1, salt, hash: hashOf(salt, userId) } satisfies z.infer<typeof namedIdentitySchema>;
  await secureMarkerStore
    .setItem(NAMED_IDENTITY_KEY, JSON.stringify(marker))
    .catch((error) => noteFailure('named identity marker could not be saved', error));
}

export async function forgetNamedIdentity(): Promise<void> {
  await secureMarkerStore
    .removeItem(NAMED_IDENTITY_KEY)
    .catch((error) => noteFailure('named identity marker could not be removed', error));
}

/** A mark that cannot be understood is removed. */
export async function readLocalGuestSession(): Promise<LocalGuestSession | null> {
  const stored = await secureMarkerStore.getItem(LOCAL_GUEST_KEY);
  if (stored === null) return null;
  const marker = parseStored(localGuestSchema, stored);
  if (!marker) await clearLocalGuestSession();
  return marker;
}

export async function persistLocalGuestSession(startedAt = new Date()): Promise<void> {
  const marker: LocalGuestSession = { provider: 'local-guest', version: 1, startedAt: startedAt.toISOString() };
  await secureMarkerStore.setItem(LOCAL_GUEST_KEY, JSON.stringify(marker));
}

export function clearLocalGuestSession(): Promise<void> {
  return secureMarkerStore.removeItem(LOCAL_GUEST_KEY);
}

/** Set while the last person's reports are being removed, and for as long as that has not succeeded. */
export async function isClearPending(): Promise<boolean> {
  return (await secureMarkerStore.getItem(CLEAR_PENDING_KEY)) !== null;
}

export function markClearPending(): Promise<void> {
  return secureMarkerStore.setItem(CLEAR_PENDING_KEY, 'true');
}

export function unmarkClearPending(): Promise<void> {
  return secureMarkerStore.removeItem(CLEAR_PENDING_KEY);
}
