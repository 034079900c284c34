// The sealed form of everything sensitive that stays on the phone.
import { z } from 'zod';
import { crypto } from '~/phone/crypto';
import { getOpeningKey, getSealingKey } from './localDataKey';
import { parseStored } from './parseStored';
import { answersFor } from './storageKeys';

const NONCE_LENGTH = 12;
/** Every sealed value is bound to it: it can never change. */
const CONTEXT_LABEL = 'koralune:1';

const envelopeSchema = z.object({
  __koraluneEncrypted: z.literal(true),
  version: z.literal(1),
  algorithm: z.literal('AES-256-GCM'),
  keyName: z.string().regex(/^koralune_local_data_aes_key_v1(_g[1-9][0-9]*)?$/),
  data: z.string(),
});
export type EncryptedStorageEnvelope = z.infer<typeof envelopeSchema> & { createdAt: string };

/** Seals under the newest key; what comes out opens only under the same context. */
export async function encryptLocalDataString(context: string, plaintext: string): Promise<string> {
  const { keyName, key } = await getSealingKey();
  const nonce = crypto.randomBytes(NONCE_LENGTH);
  const envelope: EncryptedStorageEnvelope = {
    __koraluneEncrypted: true,
    version: 1,
    algorithm: 'AES-256-GCM',
    keyName,
    data: await crypto.seal(key, nonce, new TextEncoder().encode(plaintext), boundTo(context)),
    createdAt: new Date().toISOString(),
  };
  return JSON.stringify(envelope);
}

/** Text that is not sealed comes back as it is. */
export async function decryptLocalDataString(context: string, stored: string): Promise<string> {
  const envelope = parseEnvelope(stored);
  if (!envelope) return stored;
  const key = await getOpeningKey(envelope.keyName);
  const plain = await crypto.open(key, envelope.data, boundTo(context));
  return new TextDecoder('utf-8', { ignoreBOM: true }).decode(plain);
}

/** Rejects while nothing can be sealed or opened: what doesn't open then may not be damaged. */
export async function assertLocalEncryptionWorks(): Promise<void> {
  await decryptLocalDataString('test', await encryptLocalDataString('test', ''));
}

function boundTo(context: string): Uint8Array {
  return new TextEncoder().encode(`${CONTEXT_LABEL}:${context}`);
}

export function isEncryptedKeyValueStoreEnvelope(value: unknown): value is string {
  return parseEnvelope(value) !== null;
}

/** The key that a sealed text needs, or `null` for any other value. */
export function getEnvelopeKeyName(value: unknown): string | null {
  return parseEnvelope(value)?.keyName ?? null;
}

function parseEnvelope(value: unknown) {
  return typeof value === 'string' ? parseStored(envelopeSchema, value) : null;
}

/** Whether a storage key's value may only be read or written while the phone's own key is in reach. */
export function isEncryptedActivePersistenceKey(storageKey: string): boolean {
  return answersFor(storageKey)?.sealing === 'sealed';
}
