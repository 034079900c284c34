/*
 * Runs each promise of `storageContract` as a Jest test of its own, against the faces imported
 * here and one local transfer server that all the tests share.
 */
import { runInThisContext } from 'node:vm';
import { crypto } from '~/phone/crypto';
import { files } from '~/phone/files';
import { keyValueStore } from '~/phone/keyValueStore';
import { secureStore } from '~/phone/secureStore';
import { transfers } from '~/phone/transfers';
import { storageContract } from './storageContract';
import { acceptAnyKey } from './storedKeys';
import { startTransferServer } from './transferServer';

let server: Awaited<ReturnType<typeof startTransferServer>>;
beforeAll(async () => {
  // Expo's own, which Jest finds here, need the phone's native code.
  Object.assign(globalThis, runInThisContext('({ fetch, FormData, Blob })'));
  server = await startTransferServer();
});
// The contract makes up keys such as "pin" and "long". A reset of the controls withdraws this
// permission, so it is given again before each test.
beforeEach(acceptAnyKey);
afterAll(() => server.close());

test.each(Object.entries(storageContract))('%s', async (_promise, { run, answers }) => {
  expect(await run({ crypto, files, keyValueStore, secureStore, transfers }, server.address)).toEqual(answers);
});
