/*
 * Derives key bytes with PBKDF2 over SHA-256 through the browser's Web Crypto.
 */
import type { Crypto } from '../contracts';

export const pbkdf2Sha256: Crypto['pbkdf2Sha256'] = async (password, salt, rounds, length) => {
  const { subtle } = globalThis.crypto;
  const key = await subtle.importKey('raw', password as BufferSource, 'PBKDF2', false, ['deriveBits']);
  const settings = { name: 'PBKDF2', hash: 'SHA-256', salt: salt as BufferSource, iterations: rounds };
  // `length` is in bytes but `deriveBits` counts bits: 32 becomes 256.
  return new Uint8Array(await subtle.deriveBits(settings, key, length * 8));
};
