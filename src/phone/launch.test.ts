/*
 * Checks that loadFonts still resolves and asks for the good font when the first one rejects.
 */
import { loadAsync } from 'expo-font';
import { launch } from './launch';

jest.mock('expo-font');

test('a font that fails keeps neither the app nor the other fonts waiting', async () => {
  jest.mocked(loadAsync).mockRejectedValueOnce(new Error('broken font'));
  await launch.loadFonts({ broken: 1, good: 2 });
  expect(loadAsync).toHaveBeenCalledWith('good', 2);
});
