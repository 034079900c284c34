import type { Pbkdf2 } from 'react-native-quick-crypto/lib/typescript/specs/pbkdf2.nitro';
import type { Crypto } from '../contracts';

let native: Pbkdf2 | undefined;

/**
 * Derives on a thread of its own. The library is asked past its own JavaScript, which would bring half a megabyte of
 * polyfills for this one call; nothing of it loads before the first use.
 */
export const pbkdf2Sha256: Crypto['pbkdf2Sha256'] = async (password, salt, rounds, length) => {
  native ??= (
    require('react-native-nitro-modules') as typeof import('react-native-nitro-modules')
  ).NitroModules.createHybridObject<Pbkdf2>('Pbkdf2');
  return new Uint8Array(await native.pbkdf2(password.slice().buffer, salt.slice().buffer, rounds, length, 'sha256'));
};
