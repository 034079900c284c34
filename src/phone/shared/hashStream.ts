import { bytesToHex } from '@noble/hashes/utils.js';
import { NitroModules } from 'react-native-nitro-modules';
import type { Hash } from 'react-native-quick-crypto/lib/typescript/specs/hash.nitro';
import type { Crypto } from '../contracts';

/** In native code, since whole files pass through: here gigabytes would take many minutes, and hold up the screen. */
export const sha256Stream: Crypto['sha256Stream'] = () => {
  const hash = NitroModules.createHybridObject<Hash>('Hash');
  hash.createHash('sha256');
  return {
    update: ({ buffer, byteOffset, byteLength }) =>
      hash.update(buffer.slice(byteOffset, byteOffset + byteLength) as ArrayBuffer),
    digest: () => bytesToHex(new Uint8Array(hash.digest())),
  };
};
