// Puts the preview's faces of the phone into an empty page, for phone.test.ts; never part of the app.
import { crypto } from '../../src/phone/crypto';
import { files } from '../../src/phone/files';
import { keyValueStore } from '../../src/phone/keyValueStore';
import { secureStore } from '../../src/phone/secureStore';
import { transfers } from '../../src/phone/transfers';
import { storageContract } from '../phone/storageContract';

const faces = { crypto, files, keyValueStore, secureStore, transfers };

Object.assign(globalThis, {
  keepPromise: (promise: string, server: string) => storageContract[promise]?.run(faces, server),
});
