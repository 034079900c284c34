/*
 * Computes SHA-256 in JavaScript as hex, at once or piece by piece.
 */
import { sha256 as hash } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import type { Crypto } from '../contracts';

/** Synchronous hashes, which neither the phone nor the browser offers. */
export const hashes: Pick<Crypto, 'sha256' | 'sha256Stream'> = {
  // Text is hashed as its UTF-8 bytes, so both forms give the same result.
  sha256: (data) => bytesToHex(hash(typeof data === 'string' ? utf8ToBytes(data) : data)),
  sha256Stream() {
    const stream = hash.create();
    return {
      update(bytes) {
        stream.update(bytes);
      },
      digest: () => bytesToHex(stream.digest()),
    };
  },
};
