/*
 * Checks the two ways of reading again, first with plain mocks and then through the session store
 * and the sealed texts on a simulated phone in trouble. Time is Jest's fake clock, so pauses are
 * measured exactly and cost no real waiting.
 */
import { phone } from 'tests/phone';
import { __resetEncryptedKeyValueStoreForTests } from './localDataKey';
import { decryptLocalDataString, encryptLocalDataString } from './localEncryption';
import { lookUntilRead, readAgain } from './readAgain';
import { secureStoreAdapter } from './secureStoreAdapter';

const busy = new Error('keystore busy');

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

/** What the read gave, and after how many milliseconds. */
async function timed(reading: Promise<unknown>): Promise<[value: unknown, ms: number]> {
  const start = Date.now();
  let outcome: [unknown, number] | undefined;
  const note = (value: unknown) => {
    outcome = [value, Date.now() - start];
  };
  // Success and failure end in the same note, so a rejection comes back as a value with its time.
  reading.then(note, note);
  // The fake clock stands still unless it is moved, and the read would wait forever without this.
  while (!outcome) await jest.advanceTimersByTimeAsync(50);
  return outcome;
}

test('a read that fails twice is tried after 100 and 400 ms; one that goes on failing is told apart from nothing', async () => {
  const read = jest.fn().mockRejectedValueOnce(busy).mockRejectedValueOnce(busy).mockResolvedValue(null);
  // Pauses of 100 and 400 ms come before the third try, which makes 500.
  expect(await timed(readAgain(read))).toEqual([null, 500]);
  expect(await timed(readAgain(() => Promise.reject(busy)))).toEqual([busy, 500]);
});

test('somebody who waits for a record gets it once it can be read, and nothing after they have gone', async () => {
  const read = jest.fn().mockRejectedValueOnce(busy).mockResolvedValue('report');
  const onRead = jest.fn();
  lookUntilRead(read, onRead);
  // Ended at once, this one never reads, so the report arrives only for the first.
  lookUntilRead(read, onRead)();
  // The look at 2000 ms fails and the next comes at 4000, one millisecond from here.
  await jest.advanceTimersByTimeAsync(3999);
  expect(onRead).not.toHaveBeenCalled();
  await jest.advanceTimersByTimeAsync(10_000);
  expect(onRead.mock.calls).toEqual([['report']]);
});

describe.each([
  ['fails', 'secureStore.get'],
  ['finds nothing', 'keystore.use'],
])('a keystore that %s for a moment', (_, trouble) => {
  test('doesn’t hide who is signed in', async () => {
    await secureStoreAdapter.setItem('koralune_local_auth_session', 'token');
    phone.fail(trouble, busy, { times: 3 });
    expect((await timed(secureStoreAdapter.readItem('koralune_local_auth_session')))[0]).toBe('token');
    phone.fail(trouble, busy);
    expect((await timed(secureStoreAdapter.readItem('koralune_local_auth_session')))[0]).toBeInstanceOf(Error);
  });

  test('doesn’t close what is sealed, and a longer trouble is waited for only once', async () => {
    const sealed = await encryptLocalDataString('k', 'text');
    __resetEncryptedKeyValueStoreForTests();
    phone.fail(trouble, busy, { times: 3 });
    expect((await timed(decryptLocalDataString('k', sealed)))[0]).toBe('text');
    __resetEncryptedKeyValueStoreForTests();
    phone.fail(trouble, busy);
    const opening = () => timed(decryptLocalDataString('k', sealed));
    // The failed lookup is kept, so the second opening rejects without any pause until a restart.
    expect([await opening(), await opening()]).toEqual([
      [expect.any(Error), 500],
      [expect.any(Error), 0],
    ]);
  });
});
