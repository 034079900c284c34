import { createHash } from 'node:crypto';
import type { Files } from '~/phone/contracts';
import { createFiles } from '~/phone/shared/createFiles';
import { lasting, onReset, operations } from './controls';

export const documents = 'file:///data/user/0/app.koralune/files/';
export const cache = 'file:///data/user/0/app.koralune/cache/';

/** Bytes by file address. A test may put files here; their folders exist then. */
export const fileBytes = lasting('files.bytes', () => new Map<string, Uint8Array>());
/** Files of other apps, such as the gallery: the app reads them where they lie. */
export const othersFiles = lasting('files.others', () => new Map<string, Uint8Array>());
const folders = lasting('files.folders', () => new Set<string>());
const modifiedAt = lasting('files.modifiedAt', () => new Map<string, number>());

/** Written by the phone itself, not by the app. */
export function putFile(uri: string, bytes: Uint8Array) {
  fileBytes.set(uri, bytes);
  modifiedAt.set(uri, Date.now());
}

const held = createFiles(
  { documents, cache },
  {
    async read(uri) {
      const bytes = fileBytes.get(uri) ?? othersFiles.get(uri);
      return bytes ? { bytes, modifiedAt: modifiedAt.get(uri) ?? 0 } : null;
    },
    async write(uri, bytes) {
      if (bytes) fileBytes.set(uri, bytes);
      else folders.add(uri);
      modifiedAt.set(uri, Date.now());
    },
    async remove(uris) {
      for (const uri of uris) {
        fileBytes.delete(uri);
        othersFiles.delete(uri);
        folders.delete(uri);
      }
    },
    addresses: async () => [...fileBytes.keys(), ...folders],
  },
  (data) => createHash('sha256').update(data).digest('hex'),
);

export const files: Files = operations('files', {
  ...held,
  // Reading on is the operation "files.read".
  open: async (uri) => operations('files', await held.open(uri)),
  contentUri: async (uri) => uri.replace('file:///data/user/0/app.koralune/', 'content://app.koralune.files/'),
});

onReset(() => {
  fileBytes.clear();
  othersFiles.clear();
  folders.clear();
  modifiedAt.clear();
  Object.assign(files, { documents, cache });
});
