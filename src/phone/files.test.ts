/*
 * Checks how files removes and lists, against a mocked library whose delete throws.
 */
import { Directory, Paths } from 'expo-file-system';
import { files } from './files';

jest.mock('expo-file-system', () => {
  class Missing {
    list = jest.fn();
    delete() {
      throw new Error('does not exist');
    }
  }
  return {
    File: Missing,
    Directory: jest.fn(() => new Missing()),
    Paths: { document: { uri: 'file:///files/' }, cache: { uri: 'file:///cache/' }, info: jest.fn() },
  };
});

test('removing what is missing succeeds, and a real failure is told', async () => {
  // With nothing there, remove must not reach delete, or the mock's error would fail the test.
  jest.mocked(Paths.info).mockReturnValueOnce({ exists: false, isDirectory: null });
  await files.remove('file:///files/gone');
  // Here isDirectory picks File, and the error from its delete has to reach the caller.
  jest.mocked(Paths.info).mockReturnValueOnce({ exists: true, isDirectory: false });
  await expect(files.remove('file:///files/held')).rejects.toThrow();
});

test('a folder and a listed name make an address', async () => {
  // A folder's address ends with a slash, which must go, while %20 has to stay encoded.
  const list = () => [{ uri: 'file:///files/reports/' }, { uri: 'file:///files/a%20note.txt' }];
  jest.mocked(Directory).mockImplementationOnce(() => ({ list }) as unknown as Directory);
  expect(await files.list('file:///files/')).toEqual(['reports', 'a%20note.txt']);
});
