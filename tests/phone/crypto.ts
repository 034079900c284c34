/*
 * Computes real hashes, random bytes and ciphertexts with Node, so that what the app seals here
 * truly opens or fails to. `seal` and `open` share one layout, and `open` finds the parts by the
 * two lengths below alone. Calls pass through the controls, at once or by promise, except those on
 * a hash stream.
 */
import {
  createCipheriv,
  createDecipheriv,
  createHash,
  randomBytes as nodeRandomBytes,
  randomUUID as nodeRandomUUID,
  pbkdf2,
} from 'node:crypto';
import { promisify } from 'node:util';
import type { Crypto } from '~/phone/contracts';
import { operation, operationNow } from './controls';

const NONCE_LENGTH = 12;
const TAG_LENGTH = 16;

export const crypto: Crypto = {
  randomBytes: (count) => operationNow('crypto.randomBytes', [count], () => new Uint8Array(nodeRandomBytes(count))),
  randomUUID: () => operationNow('crypto.randomUUID', [], () => nodeRandomUUID()),
  sha256: (data) => operationNow('crypto.sha256', [data], () => createHash('sha256').update(data).digest('hex')),
  sha256Stream: () => {
    const hash = createHash('sha256');
    return {
      update(bytes) {
        hash.update(bytes);
      },
      digest: () => hash.digest('hex'),
    };
  },
  digest: (data) => operation('crypto.digest', [data], () => createHash('sha256').update(data).digest('hex')),
  seal: (key, nonce, plain, context) =>
    operation('crypto.seal', [key, nonce, plain, context], () => {
      if (nonce.length !== NONCE_LENGTH) throw new Error(`A nonce has ${NONCE_LENGTH} bytes`);
      const cipher = createCipheriv('aes-256-gcm', key, nonce).setAAD(context);
      // The tag exists only after `final`, so the order of this list matters. Five bytes of
      // `plain` give 12 + 5 + 16 = 33 bytes, which are 44 characters in base64.
      return Buffer.concat([nonce, cipher.update(plain), cipher.final(), cipher.getAuthTag()]).toString('base64');
    }),
  open: (key, sealed, context) =>
    operation('crypto.open', [key, sealed, context], () => {
      const bytes = Buffer.from(sealed, 'base64');
      const end = bytes.length - TAG_LENGTH;
      const cipher = createDecipheriv('aes-256-gcm', key, bytes.subarray(0, NONCE_LENGTH), {
        authTagLength: TAG_LENGTH,
      });
      cipher.setAAD(context).setAuthTag(bytes.subarray(end));
      // With those 33 bytes `end` is 17, and the ciphertext lies from 12 up to 17. `final` throws
      // if the key or the context is not the one used for sealing, so the caller gets no bytes
      // then.
      return new Uint8Array(Buffer.concat([cipher.update(bytes.subarray(NONCE_LENGTH, end)), cipher.final()]));
    }),
  pbkdf2Sha256: (password, salt, rounds, length) =>
    operation(
      'crypto.pbkdf2Sha256',
      [password, salt, rounds, length],
      async () => new Uint8Array(await promisify(pbkdf2)(password, salt, rounds, length, 'sha256')),
    ),
};
