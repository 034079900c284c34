/*
 * Works on files and folders by their address, through the classes of expo-file-system. Info and
 * remove first ask Paths what an address names; reading, writing, copying and moving take it for a
 * file. The functions are async, so an error thrown by the library reaches callers as a rejected
 * promise.
 */
import { Directory, File, FileMode, Paths } from 'expo-file-system';
import type { Files } from './contracts';

export const files: Files = {
  documents: Paths.document.uri,
  cache: Paths.cache.uri,
  async info(uri) {
    // Only this call tells folders from files; the classes throw for the wrong kind.
    const { exists, isDirectory } = Paths.info(uri);
    // isDirectory is null when nothing is there, and the comparison turns that into false.
    if (!exists || isDirectory) return { exists, isDirectory: isDirectory === true };
    const { size, modificationTime } = new File(uri).info();
    return { exists, isDirectory: false, size, modifiedAt: modificationTime };
  },
  async list(folder) {
    const entries = new Directory(folder).list();
    // Encoded as in an address, so that folder and name together give an address again.
    return entries.map(({ uri }) => uri.replace(/\/$/, '').replace(/^.*\//, ''));
  },
  async makeFolder(uri) {
    new Directory(uri).create({ intermediates: true, idempotent: true });
  },
  copy: async (from, to) => new File(from).copy(new File(to), { overwrite: true }),
  move: async (from, to) => new File(from).move(new File(to), { overwrite: true }),
  async remove(uri) {
    const { exists, isDirectory } = Paths.info(uri);
    // Nothing at the address counts as removed already, but a delete that fails still rejects.
    if (exists) (isDirectory ? new Directory(uri) : new File(uri)).delete();
  },
  readText: async (uri) => new File(uri).text(),
  readBytes: async (uri) => new File(uri).bytes(),
  write: async (uri, content) => new File(uri).write(content),
  append: async (uri, bytes) => new File(uri).write(bytes, { append: true }),
  async open(uri) {
    const handle = new File(uri).open(FileMode.ReadOnly);
    // Reads continue where the last one stopped, and the file stays open until the caller closes
    // it.
    return { read: (length) => handle.readBytes(length), close: () => handle.close() };
  },
  sha256: async (uri) => new File(uri).digest('SHA-256'),
  contentUri: async (uri) => new File(uri).contentUri,
  viewUri: async (uri) => uri,
  freeBytes: async () => Paths.availableDiskSpace,
};
