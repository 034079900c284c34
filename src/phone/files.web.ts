/*
 * Keeps the preview's files in the browser store, as bytes and a time under their address. The
 * entries below are the storage, and createFiles builds the file calls on top of them. Addresses
 * for viewing and the free space are answered by the browser instead.
 */
import type { Files } from './contracts';
import { inBrowserStore } from './shared/browserStore';
import { createFiles, type FileEntries } from './shared/createFiles';
import { hashes } from './shared/hashes';

type Kept = { bytes: Uint8Array | null; modifiedAt: number };

const entries: FileEntries = {
  async read(uri) {
    const kept = await inBrowserStore<Kept>('files', 'readonly', (store) => store.get(uri));
    // An empty file still has a byte array, which is truthy, so only an absent entry or one with
    // null bytes gives null.
    return kept?.bytes ? { bytes: kept.bytes, modifiedAt: kept.modifiedAt } : null;
  },
  async write(uri, bytes) {
    const kept: Kept = { bytes, modifiedAt: Date.now() };
    await inBrowserStore('files', 'readwrite', (store) => store.put(kept, uri));
  },
  remove: (uris) =>
    inBrowserStore('files', 'readwrite', (store) => {
      for (const uri of uris) store.delete(uri);
      return undefined;
    }),
  addresses: async () => ((await inBrowserStore('files', 'readonly', (store) => store.getAllKeys())) ?? []).map(String),
};

const kept = createFiles(
  { documents: 'file:///preview/documents/', cache: 'file:///preview/cache/' },
  entries,
  hashes.sha256,
);

/** The page can show a file only through an address that the browser made for its bytes. */
const viewUri = async (uri: string) => URL.createObjectURL(new Blob([(await kept.readBytes(uri)) as BlobPart]));

export const files: Files = {
  ...kept,
  viewUri,
  contentUri: viewUri,
  async freeBytes() {
    // The browser may leave out either number, which then counts as 0.
    const { quota = 0, usage = 0 } = await navigator.storage.estimate();
    return quota - usage;
  },
};
