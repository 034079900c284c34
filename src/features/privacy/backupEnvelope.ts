// The file format of an encrypted backup: a readable header, followed by everything else, encrypted with a key from the
// passphrase. Saved files depend on every constant and on the order of the fields here.
import { toByteArray } from 'base64-js';
import { z } from 'zod';
import { bytesToBase64 } from '~/core/storage/base64';
import { crypto } from '~/phone/crypto';
import { LocalBackupError } from './backupError';
import { type BackupProgress, runStep } from './backupProgress';

const FILE_TYPE = 'KoraLune_LocalEncryptedBackup';
/**
 * Part of every key check, so another label would make files saved before fail with
 * `wrong_passphrase` even when the passphrase is right.
 */
const KEY_CHECK_LABEL = 'koralune-backup-key-check';

/**
 * Counted in UTF-16 units, whereas the upper limit counts UTF-8 bytes.
 */
export const MIN_PASSPHRASE_LENGTH = 8;
const MAX_PASSPHRASE_BYTES = 1024;
/**
 * Both the default for new files and the lowest count accepted from a file. Raising it would
 * refuse the backups that were saved with the default.
 */
const MIN_ITERATIONS = 210_000;
/**
 * Limits how long a file's header can keep the phone busy, because the key has to be derived
 * before the passphrase can be checked.
 */
const MAX_ITERATIONS = 1_000_000;
const SALT_LENGTH = 16;
const NONCE_LENGTH = 12;
const TAG_LENGTH = 16;
const KEY_LENGTH = 32;
/**
 * Leaves room for Base64, which turns 3 bytes into 4 characters: 40 MiB become about 55.9 million
 * characters, below the 67,108,864 of `MAX_FILE_BYTES`.
 */
export const MAX_PAYLOAD_BYTES = 40 * 1024 ** 2;
export const MAX_FILE_BYTES = 64 * 1024 ** 2;

const CIPHER = { algorithm: 'AES-256-GCM', ivLength: NONCE_LENGTH, tagLength: TAG_LENGTH } as const;

/**
 * `Head` is what `buildAad` binds to the ciphertext. The fields that `Envelope` adds are not bound
 * that way; `openBackup` compares the two hashes itself.
 */
type Head = { type: string; version: number; createdAt: string; kdf: object; cipher: object };
type Envelope = Head & {
  kdf: { iterations: number; salt: string };
  payloadSha256: string;
  keyCheckSha256: string;
  ciphertext: string;
};

const corrupt = (message: string) => new LocalBackupError('corrupt_file', message);

export function validatePassphrase(passphrase: string | null | undefined): void {
  if (!passphrase || passphrase.length < MIN_PASSPHRASE_LENGTH) {
    throw new LocalBackupError(
      'passphrase_required',
      `Use a passphrase with at least ${MIN_PASSPHRASE_LENGTH} characters.`,
    );
  }
  if (isLongerThan(passphrase, MAX_PASSPHRASE_BYTES)) {
    throw new LocalBackupError('passphrase_required', 'The backup passphrase is too long.');
  }
}

/**
 * Accepts whole numbers from 210,000 to 1,000,000, both included. `NaN` and fractions fail the
 * integer test.
 */
export function validateKdfIterations(iterations: number): void {
  if (!Number.isInteger(iterations) || iterations < MIN_ITERATIONS || iterations > MAX_ITERATIONS) {
    throw corrupt('The backup key-strength settings are outside supported bounds.');
  }
}

/** Whether the text takes more bytes than that in UTF-8. */
export function isLongerThan(text: string, bytes: number): boolean {
  // Each UTF-16 unit takes at least one byte, so a text with more units than the limit is too long
  // without encoding it.
  if (text.length > bytes) return true;
  // A unit takes at most three bytes, so short texts needn't be encoded either. With a limit of
  // 1024, 341 units (at most 1023 bytes) pass at once, and 342 to 1024 units are encoded and
  // counted.
  return text.length * 3 > bytes && new TextEncoder().encode(text).length > bytes;
}

/** Returns the file's text. */
export async function sealBackup(
  payload: Uint8Array,
  {
    passphrase,
    createdAt,
    iterations = MIN_ITERATIONS,
    ...progress
  }: BackupProgress & { passphrase: string; createdAt: string; iterations?: number },
): Promise<string> {
  // Both are new for each file: the salt gives the same passphrase another key, and AES-GCM must
  // not use a nonce twice with one key.
  const saltBytes = crypto.randomBytes(SALT_LENGTH);
  const nonce = crypto.randomBytes(NONCE_LENGTH);
  const salt = bytesToBase64(saltBytes);
  // Passphrase and iterations are not checked here; `createLocalEncryptedBackup` does that before
  // it reads anything.
  const key = await runStep(progress, 'deriving', () => deriveBackupKey(passphrase, saltBytes, iterations));
  const head = {
    type: FILE_TYPE,
    version: 1,
    createdAt,
    kdf: { algorithm: 'PBKDF2-SHA256', iterations, salt, keyLength: KEY_LENGTH },
    cipher: CIPHER,
  };
  return runStep(progress, 'locking', async () => {
    // Upper case, because `DIGEST` accepts no lower-case digits when the file is opened.
    const payloadSha256 = (await crypto.digest(payload)).toUpperCase();
    const keyCheckSha256 = buildKeyCheck(key, salt, iterations);
    const ciphertext = await crypto.seal(key, nonce, payload, buildAad(head));
    // Written by hand, because `JSON.stringify` would take longer to search megabytes of Base64 for characters to
    // escape than the encryption takes.
    const text = `${JSON.stringify({ ...head, payloadSha256, keyCheckSha256 }).slice(0, -1)},"ciphertext":"${ciphertext}"}`;
    // The text contains only ASCII characters.
    if (text.length > MAX_FILE_BYTES) {
      throw new LocalBackupError('backup_too_large', 'The encrypted backup exceeds the supported file size.');
    }
    return text;
  });
}

/** Returns the payload's text, or throws an error that says what is wrong with the file or the passphrase. */
export async function openBackup(
  text: string,
  { passphrase, ...progress }: BackupProgress & { passphrase: string },
): Promise<string> {
  validatePassphrase(passphrase);
  // Comes before parsing, so that an oversized text is never turned into objects.
  if (isLongerThan(text, MAX_FILE_BYTES)) throw corrupt('The selected backup file is too large.');
  const { envelope, salt } = readEnvelope(text);
  const { iterations } = envelope.kdf;
  const key = await runStep(progress, 'deriving', () => deriveBackupKey(passphrase, salt, iterations));
  // Compared before decrypting, so that a wrong passphrase gets its own error. The salt and the
  // iterations feed the key too: if one was altered but is still valid, the file also ends here.
  if (buildKeyCheck(key, envelope.kdf.salt, iterations) !== envelope.keyCheckSha256) {
    throw new LocalBackupError('wrong_passphrase', 'The passphrase does not unlock this backup.');
  }
  return runStep(progress, 'unlocking', async () => {
    // The header is serialized again from the parsed file, so the fields inside `kdf` and `cipher`
    // must still be in the order they were saved in.
    const payload = await crypto.open(key, envelope.ciphertext, buildAad(envelope)).catch(() => {
      throw corrupt('The backup could not be verified. The file may be damaged.');
    });
    if ((await crypto.digest(payload)).toUpperCase() !== envelope.payloadSha256) {
      throw corrupt('The backup integrity check failed.');
    }
    // Despite its name, `ignoreBOM: true` keeps a leading byte order mark in the text, so nothing
    // of the payload is dropped.
    return new TextDecoder('utf-8', { ignoreBOM: true }).decode(payload);
  });
}

function deriveBackupKey(passphrase: string, salt: Uint8Array, iterations: number): Promise<Uint8Array> {
  return crypto.pbkdf2Sha256(new TextEncoder().encode(passphrase), salt, iterations, KEY_LENGTH);
}

/** Any change in the header, even of the order of its fields, keeps the file from opening. */
function buildAad({ type, version, createdAt, kdf, cipher }: Head): Uint8Array {
  return new TextEncoder().encode(JSON.stringify({ type, version, createdAt, kdf, cipher }));
}

/** Tells a wrong passphrase from a damaged file. */
function buildKeyCheck(key: Uint8Array, salt: string, iterations: number): string {
  return crypto.sha256([KEY_CHECK_LABEL, bytesToBase64(key), salt, iterations].join(':')).toUpperCase();
}

/**
 * The literals allow one algorithm and one key length: the file states its settings but can't
 * choose others. Only the iterations and the salt vary.
 */
const kdfSchema = z.looseObject({
  algorithm: z.literal('PBKDF2-SHA256'),
  iterations: z.number(),
  salt: z.string(),
  keyLength: z.literal(KEY_LENGTH),
});
const cipherSchema = z.looseObject({
  algorithm: z.literal(CIPHER.algorithm),
  ivLength: z.literal(NONCE_LENGTH),
  tagLength: z.literal(TAG_LENGTH),
});
const requiredSchema = z.object({
  createdAt: z.string(),
  payloadSha256: z.string(),
  keyCheckSha256: z.string(),
  ciphertext: z.string(),
});
const DIGEST = /^[0-9A-F]{64}$/;

/**
 * Type and version are checked first, so that a file of another version is reported as unsupported
 * and not as corrupt. The cheap checks all run before `openBackup` derives a key.
 */
function readEnvelope(text: string): { envelope: Envelope; salt: Uint8Array } {
  const file = parseJson(text, 'The selected file is not readable JSON.');
  if (!isRecord(file) || file.type !== FILE_TYPE) throw corrupt('The selected file is not a KoraLune backup.');
  if (file.version !== 1) {
    throw new LocalBackupError(
      'unsupported_version',
      'This KoraLune backup version is not supported by this app build.',
    );
  }
  const kdf = kdfSchema.safeParse(file.kdf).data;
  if (!kdf) throw corrupt('The backup key settings are missing or invalid.');
  validateKdfIterations(kdf.iterations);
  if (measureCanonicalBase64('salt', kdf.salt) !== SALT_LENGTH) throw corrupt('The backup salt has an invalid length.');
  if (!cipherSchema.safeParse(file.cipher).success) {
    throw corrupt('The backup encryption settings are missing or invalid.');
  }
  const required = requiredSchema.safeParse(file).data;
  if (!required) throw corrupt('The backup file is missing required data.');
  const { createdAt, payloadSha256, keyCheckSha256, ciphertext } = required;
  if (!isTime(createdAt) || !DIGEST.test(payloadSha256) || !DIGEST.test(keyCheckSha256)) {
    throw corrupt('The backup metadata or integrity fields are invalid.');
  }
  // Measured from the length of the text, without decoding megabytes just to count them.
  const length = measureCanonicalBase64('ciphertext', ciphertext);
  // The nonce and the tag take 28 bytes, so at least one byte of content has to follow.
  if (length <= NONCE_LENGTH + TAG_LENGTH || length > MAX_FILE_BYTES) {
    throw corrupt('The backup ciphertext size is invalid.');
  }
  // Taken in the file's order, because a schema would reorder the fields.
  return { envelope: file as Envelope, salt: toByteArray(kdf.salt) };
}

/** Returns the number of bytes. Only the last group can encode the same bytes in several ways. */
function measureCanonicalBase64(field: 'salt' | 'ciphertext', text: string): number {
  if (text.length % 4 !== 0 || !/^[A-Za-z0-9+/]*={0,2}$/.test(text)) {
    throw corrupt(`The backup ${field} encoding is invalid.`);
  }
  const lastGroup = text.slice(-4);
  const lastBytes = toByteArray(lastGroup);
  // `QQ==` and `QR==` both decode to the byte 0x41, but only `QQ==` is what encoding gives back,
  // so `QR==` is refused.
  if (bytesToBase64(lastBytes) !== lastGroup) throw corrupt(`The backup ${field} encoding is not canonical.`);
  // Every group but the last holds 3 bytes. A salt of 24 characters has 6 groups: 5 * 3 + 1 = 16
  // bytes. Empty text would count as -3, which both callers refuse.
  return (text.length / 4 - 1) * 3 + lastBytes.length;
}

export function parseJson(text: string, message: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw corrupt(message);
  }
}

/**
 * `typeof` also says "object" for `null` and for arrays, so both are excluded by hand.
 */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

export function isTime(value: unknown): value is string {
  return typeof value === 'string' && !Number.isNaN(Date.parse(value));
}
