import { deleteItemAsync, setItemAsync } from 'expo-secure-store';
import { Platform } from 'react-native';
import { secureStore } from './secureStore';

jest.mock('expo-secure-store', () => ({ setItemAsync: jest.fn(), deleteItemAsync: jest.fn() }));

test('a write that a full disk did not take is told, though the library calls it done', async () => {
  jest.mocked(setItemAsync).mockResolvedValue();
  jest.mocked(deleteItemAsync).mockRejectedValueOnce(new Error('Could not delete'));
  await expect(secureStore.set('pin', '1')).rejects.toThrow('Could not delete');
  await secureStore.set('pin', '1');
  expect(jest.mocked(deleteItemAsync).mock.calls.flat()).not.toContain('pin');
});

test('before Android 8 something is there to remove, or nothing would be tried', async () => {
  const { Version } = Platform;
  Object.assign(Platform.constants, { Version: 25 });
  jest.mocked(setItemAsync).mockClear();
  await secureStore.set('pin', '1');
  Object.assign(Platform.constants, { Version });
  const [removed] = jest.mocked(deleteItemAsync).mock.lastCall ?? [];
  expect(jest.mocked(setItemAsync).mock.calls.map(([key]) => key)).toEqual(['pin', removed]);
});
