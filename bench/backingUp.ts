/*
 * Times the sealing of a 20 MB backup against one key derivation and one encryption of the same
 * payload, and gives the ratio of their medians. Loading the module already does much of the work:
 * it fills the encrypted store with 20 records and measures a whole backup in five rounds, because
 * the row's text carries that ratio.
 */
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { phone } from './draftsOnThePhone.ts';
import { ratioOfMedians } from './ratio.ts';

/**
 * These wait for the static imports above, which register the hooks that let Node resolve the
 * app's modules.
 */
const { crypto } = await import('../tests/phone/crypto.ts');
const { encryptedKeyValueStore } = await import('../src/core/storage/encryptedKeyValueStore.ts');
const { sealBackup } = await import('../src/features/privacy/backupEnvelope.ts');
const { createLocalEncryptedBackup } = await import('../src/features/privacy/createLocalEncryptedBackup.ts');

const RECORDS = 20;
const MEGABYTE = 1_000_000;
const ROUNDS = 210_000;
const passphrase = 'seven quiet lamps';
/**
 * The sentence has 15 ASCII characters, and repeat drops the fraction: 1,333,333 times make
 * 19,999,995 bytes.
 */
const payload = new TextEncoder().encode('What happened. '.repeat((RECORDS * MEGABYTE) / 15));

for (let record = 0; record < RECORDS; record += 1) {
  await encryptedKeyValueStore.setItem(`chat_messages:${record}`, 'What happened. '.repeat(MEGABYTE / 15));
}

// The flag gives gc only to contexts made after it is set, so the function is fetched from a new
// one.
setFlagsFromString('--expose-gc');
const collectGarbage: () => void = runInNewContext('gc');

/** Removes what the measurement before has left in memory. */
async function time(work: () => Promise<unknown>) {
  collectGarbage();
  const start = performance.now();
  await work();
  const time = performance.now() - start;
  phone.files.clear();
  // The phone remembers what it was given, megabytes each time.
  for (const name of ['crypto.seal', 'crypto.open', 'crypto.digest', 'files.write']) phone.calls(name).length = 0;
  return time;
}

/** The part that can't be avoided. */
async function deriveAndEncrypt() {
  const key = await crypto.pbkdf2Sha256(new TextEncoder().encode(passphrase), crypto.randomBytes(16), ROUNDS, 32);
  await crypto.seal(key, crypto.randomBytes(12), payload, new Uint8Array());
}

const against = (work: () => Promise<unknown>, rounds?: number) =>
  ratioOfMedians(
    () => time(work),
    () => time(deriveAndEncrypt),
    rounds,
  );

const whole = await against(() => createLocalEncryptedBackup({ passphrase }), 5);

export const row = `Making a backup file of 20 MB, against deriving its key and encrypting as many bytes (with opening all that is stored, and writing: ${whole.toFixed(1)})`;

export const measure = () => against(() => sealBackup(payload, { passphrase, createdAt: '' }));
