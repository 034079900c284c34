// A file system on top of a list of entries. The preview keeps the list in the browser, the tests in memory.
import type { Crypto, Files } from '../contracts';

/** The entries by address. A folder's address ends in "/", and its bytes are `null`. */
export interface FileEntries {
  read(uri: string): Promise<{ bytes: Uint8Array; modifiedAt: number } | null>;
  write(uri: string, bytes: Uint8Array | null): Promise<void>;
  remove(uris: string[]): Promise<void>;
  addresses(): Promise<string[]>;
}

export function createFiles(
  roots: { documents: string; cache: string },
  entries: FileEntries,
  sha256: Crypto['sha256'],
): Files {
  // Prefixes are compared with the trailing slash, so `docs/a` does not match `docs/ab/x`. A made
  // folder's own address matches as well, which is how an empty folder is found to exist.
  const within = async (folder: string) =>
    [...Object.values(roots), ...(await entries.addresses())].filter((uri) => uri.startsWith(asFolder(folder)));
  const isFolder = async (uri: string) => (await within(uri)).length > 0;

  async function read(uri: string): Promise<Uint8Array> {
    const entry = await entries.read(uri);
    if (!entry) throw new Error(`No such file: ${uri}`);
    // Handed out without a copy. Callers that pass the bytes outside take a `slice` first, so that
    // nobody can change the stored entry through them.
    return entry.bytes;
  }

  async function write(uri: string, bytes: Uint8Array) {
    // For `docs/a/b.txt` this is `docs/a/`. A write into a folder that neither stands in the list
    // nor has anything below it is refused.
    const parent = uri.slice(0, uri.lastIndexOf('/') + 1);
    if (!(await isFolder(parent))) throw new Error(`No such folder: ${parent}`);
    if (await isFolder(uri)) throw new Error(`A folder is in the way: ${uri}`);
    await entries.write(uri, bytes);
  }

  return {
    ...roots,
    async info(uri) {
      const file = await entries.read(uri);
      if (file) return { exists: true, isDirectory: false, size: file.bytes.length, modifiedAt: file.modifiedAt };
      const folder = await isFolder(uri);
      return { exists: folder, isDirectory: folder };
    },
    async list(folder) {
      // With the folder `docs`, the address `docs/a/b.txt` is cut to `a/b.txt` and gives `a`. The
      // folder's own entry gives an empty name, dropped below, and the set names a subfolder once
      // however much lies in it.
      const names = (await within(folder)).map((uri) => uri.slice(asFolder(folder).length).split('/')[0] ?? '');
      return [...new Set(names)].filter((name) => name !== '');
    },
    async makeFolder(uri) {
      if (await entries.read(withoutSlash(uri))) throw new Error(`A file is in the way: ${uri}`);
      await entries.write(asFolder(uri), null);
    },
    copy: async (from, to) => write(to, (await read(from)).slice()),
    async move(from, to) {
      // Written before the old entry goes, so a refused write leaves the source in place.
      await write(to, await read(from));
      await entries.remove([from]);
    },
    // Takes the address itself, for a file, and whatever lies below it, for a folder.
    remove: async (uri) => entries.remove([uri, ...(await within(uri))]),
    readText: async (uri) => new TextDecoder().decode(await read(uri)),
    readBytes: async (uri) => (await read(uri)).slice(),
    write: (uri, content) =>
      write(uri, typeof content === 'string' ? new TextEncoder().encode(content) : content.slice()),
    async append(uri, bytes) {
      // A missing file counts as empty, so the first append creates it. Each append rewrites the
      // whole content, so its cost grows with the file.
      const before = (await entries.read(uri))?.bytes ?? new Uint8Array();
      const all = new Uint8Array(before.length + bytes.length);
      all.set(before);
      all.set(bytes, before.length);
      await write(uri, all);
    },
    async open(uri) {
      const bytes = await read(uri);
      let position = 0;
      return {
        async read(length) {
          const part = bytes.slice(position, position + length);
          // Moves on by what was really read. A file of 5 bytes read in twos gives 2, 2, 1 and
          // then 0 bytes, and that empty piece is the sign of the end for `readAsBlob`.
          position += part.length;
          return part;
        },
        close() {},
      };
    },
    sha256: async (uri) => sha256(await read(uri)),
    contentUri: async (uri) => uri,
    viewUri: async (uri) => uri,
    freeBytes: async () => 8 * 1024 ** 3,
  };
}

const withoutSlash = (uri: string) => uri.replace(/\/+$/, '');
/**
 * Ends in exactly one slash, whether the address came with none, one or several.
 */
const asFolder = (uri: string) => `${withoutSlash(uri)}/`;
