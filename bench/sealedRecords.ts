/*
 * Compares sending 1,000 records through the encrypted store and back with the bare encryption,
 * writes and decryption of as many. Each run starts on a phone reset before the clock does.
 */
import './onPretendedPhone.ts';
import { ratioOfMedians } from './ratio.ts';

const { phone } = await import('../tests/phone/index.ts');
const { crypto } = await import('../tests/phone/crypto.ts');
const { keyValueStore } = await import('../tests/phone/keyValueStore.ts');
const { encryptedKeyValueStore } = await import('../src/core/storage/encryptedKeyValueStore.ts');

const KEYS = Array.from({ length: 1000 }, (_, index) => `@offline_${index}`);
/**
 * 137 times 15 characters are 2,055, cut to 2,048: exactly 2 KB, as all are ASCII.
 */
const TEXT = 'What happened. '.repeat(137).slice(0, 2048);

async function throughTheStore() {
  await Promise.all(KEYS.map((key) => encryptedKeyValueStore.setItem(key, TEXT)));
  await encryptedKeyValueStore.multiGet(KEYS);
}

/** The part that can't be avoided: each record is encrypted, written and decrypted. */
async function alone() {
  const key = crypto.randomBytes(32);
  const plain = new TextEncoder().encode(TEXT);
  const context = new TextEncoder().encode('context');
  // A ready-made text is written in place of the sealed bytes, so turning bytes into text is not
  // part of this side.
  const stored = 'A'.repeat(3000);
  const sealed = KEYS.map(async (name) => {
    const bytes = await crypto.seal(key, crypto.randomBytes(12), plain, context);
    await keyValueStore.set(name, stored);
    return bytes;
  });
  await Promise.all((await Promise.all(sealed)).map((bytes) => crypto.open(key, bytes, context)));
}

async function time(work: () => Promise<void>) {
  phone.reset();
  const start = performance.now();
  await work();
  return performance.now() - start;
}

await time(throughTheStore);
/**
 * The phone is reset before a run and not after it, so the calls of the run above can still be
 * counted.
 */
const reads = phone.calls('secureStore.get').length;

export const row = `Sealing and opening 1,000 records of 2 KB, against AES-GCM and the writes alone (${reads} keystore reads)`;

export const measure = () =>
  ratioOfMedians(
    () => time(throughTheStore),
    () => time(alone),
    25,
  );
