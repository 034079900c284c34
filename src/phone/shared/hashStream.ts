/*
 * Computes SHA-256 over a stream of pieces in native code and gives the digest as hex.
 */
import { bytesToHex } from '@noble/hashes/utils.js';
import { NitroModules } from 'react-native-nitro-modules';
import type { Hash } from 'react-native-quick-crypto/lib/typescript/specs/hash.nitro';
import type { Crypto } from '../contracts';

/** Native code: hashing gigabytes here would take minutes and block the screen. */
export const sha256Stream: Crypto['sha256Stream'] = () => {
  const hash = NitroModules.createHybridObject<Hash>('Hash');
  hash.createHash('sha256');
  return {
    // A view may cover just part of its buffer, so its own range is cut out: 4 bytes at offset 8
    // become `slice(8, 12)`.
    update: ({ buffer, byteOffset, byteLength }) =>
      hash.update(buffer.slice(byteOffset, byteOffset + byteLength) as ArrayBuffer),
    digest: () => bytesToHex(new Uint8Array(hash.digest())),
  };
};
