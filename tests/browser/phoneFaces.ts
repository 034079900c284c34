// Puts the preview's faces of the phone into an empty page, for phone.test.ts; never part of the app.
import { crypto } from '~/phone/crypto';
import { files } from '~/phone/files';
import { keyValueStore } from '~/phone/keyValueStore';
import { secureStore } from '~/phone/secureStore';
import { transfers } from '~/phone/transfers';
import { storageContract } from '../phone/storageContract';

const faces = { crypto, files, keyValueStore, secureStore, transfers };

Object.assign(globalThis, {
  keepPromise: (promise: string, server: string) => storageContract[promise]?.run(faces, server),
});
