/*
 * Checks that a call to the store waits for the one before it, using a batch that the test ends by
 * hand.
 */
import Storage from 'expo-sqlite/kv-store';
import { keyValueStore } from './keyValueStore';

jest.mock('expo-sqlite/kv-store', () => ({ __esModule: true, default: { multiSet: jest.fn(), getItem: jest.fn() } }));

test('a call waits for the batch before it, even for one that fails', async () => {
  let fail = (_error: Error) => {};
  const batch = new Promise<void>((_resolve, reject) => {
    fail = reject;
  });
  jest.mocked(Storage.multiSet).mockReturnValueOnce(batch);
  jest.mocked(Storage.getItem).mockResolvedValueOnce('before');

  const writing = keyValueStore.setMany([['draft', 'after']]);
  const reading = keyValueStore.get('draft');
  // Lets the pending promise callbacks run first, so a read that didn't wait would show here.
  await new Promise(setImmediate);
  expect(Storage.getItem).not.toHaveBeenCalled();

  // The error belongs to the writer alone; the read then starts and gets its own value.
  fail(new Error('disk full'));
  await expect(writing).rejects.toThrow('disk full');
  expect(await reading).toBe('before');
});
