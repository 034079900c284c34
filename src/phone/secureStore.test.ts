/*
 * Plays a full disk by letting the library's delete fail after a write that seemed to succeed. The
 * tests check that the store passes the failure on and puts back what was there before. The last
 * one swaps the bare mocks for a map, to see what is left behind.
 */
import { deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';
import { Platform } from 'react-native';
import { secureStore } from './secureStore';

jest.mock('expo-secure-store', () => ({
  getItemAsync: jest.fn(async () => undefined),
  setItemAsync: jest.fn(),
  deleteItemAsync: jest.fn(),
}));

test('a write that a full disk did not take is told, though the library calls it done', async () => {
  jest.mocked(setItemAsync).mockResolvedValue();
  jest.mocked(deleteItemAsync).mockRejectedValueOnce(new Error('Could not delete'));
  await expect(secureStore.set('pin', '1')).rejects.toThrow('Could not delete');
  await secureStore.set('pin', '1');
  // The mocked read gives `undefined`, neither a value nor `null`. What was there before is then
  // unknown, so the failed write must not delete the key.
  expect(jest.mocked(deleteItemAsync).mock.calls.flat()).not.toContain('pin');
});

test('before Android 8 something is there to remove, or nothing would be tried', async () => {
  const { Version } = Platform;
  Object.assign(Platform.constants, { Version: 25 });
  // Calls from the test before would be counted too.
  jest.mocked(setItemAsync).mockClear();
  await secureStore.set('pin', '1');
  Object.assign(Platform.constants, { Version });
  // The last key deleted is the marker; below version 26 it has to be written first, right after
  // the item itself.
  const [removed] = jest.mocked(deleteItemAsync).mock.lastCall ?? [];
  expect(jest.mocked(setItemAsync).mock.calls.map(([key]) => key)).toEqual(['pin', removed]);
});

test('what a full disk refused does not hold in memory either', async () => {
  // Plays what the library holds in memory, where a change counts even if the disk refuses it.
  const held = new Map([['pin', 'old']]);
  jest.mocked(getItemAsync).mockImplementation(async (key) => held.get(key) ?? null);
  jest.mocked(setItemAsync).mockImplementation(async (key, value) => void held.set(key, value));
  jest.mocked(deleteItemAsync).mockImplementation(async (key) => {
    // Deletes first and fails afterwards, so the refused `remove` below leaves a gap that only
    // writing 'old' back can fill.
    held.delete(key);
    throw new Error('Could not delete');
  });
  await expect(secureStore.set('pin', 'new')).rejects.toThrow('Could not delete');
  // Nothing was there before, so the way back is a delete. That one fails as well, but the caller
  // still hears the error of the change itself.
  await expect(secureStore.set('first', '1')).rejects.toThrow('Could not delete');
  expect([...held]).toEqual([['pin', 'old']]);
  await expect(secureStore.remove('pin')).rejects.toThrow('Could not delete');
  expect([...held]).toEqual([['pin', 'old']]);
});
