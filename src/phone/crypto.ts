/*
 * Hashing, random values and AES encryption over expo-crypto, with the streaming hash and PBKDF2
 * taken from shared code. Sealing and opening send their key through the same length check, and a
 * sealed text opens only with the key and the context it was sealed with.
 */
import { bytesToHex } from '@noble/hashes/utils.js';
import {
  AESEncryptionKey,
  AESSealedData,
  aesDecryptAsync,
  aesEncryptAsync,
  CryptoDigestAlgorithm,
  digest,
  getRandomValues,
  randomUUID,
} from 'expo-crypto';
import type { Crypto } from './contracts';
import { hashes } from './shared/hashes';
import { sha256Stream } from './shared/hashStream';
import { pbkdf2Sha256 } from './shared/pbkdf2';

export const crypto: Crypto = {
  sha256: hashes.sha256,
  sha256Stream: () => sha256Stream(),
  // Not the library's getRandomBytes: development builds may get Math.random from it.
  randomBytes: (count) => getRandomValues(new Uint8Array(count)),
  randomUUID: () => randomUUID(),
  digest: async (data) => bytesToHex(new Uint8Array(await digest(CryptoDigestAlgorithm.SHA256, data as BufferSource))),
  async seal(key, nonce, plain, context) {
    // Checks the length alone. AES-GCM also needs a nonce that was not used before with this key,
    // and that is up to the caller.
    if (nonce.length !== 12) throw new RangeError(`A nonce has 12 bytes, not ${nonce.length}`);
    const sealed = await aesEncryptAsync(plain, await imported(key), {
      nonce: { bytes: nonce },
      additionalData: context,
    });
    // The combined form holds nonce, ciphertext and tag together, so open needs no separate nonce.
    return sealed.combined('base64');
  },
  open: async (key, sealed, context) =>
    aesDecryptAsync(AESSealedData.fromCombined(sealed), await imported(key), { additionalData: context }),
  pbkdf2Sha256,
};

/** The library would take shorter keys as well, and seal with less than was promised. */
async function imported(key: Uint8Array): Promise<AESEncryptionKey> {
  if (key.length !== 32) throw new RangeError(`A key has 32 bytes, not ${key.length}`);
  return AESEncryptionKey.import(key);
}
