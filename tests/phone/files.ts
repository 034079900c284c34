import { createHash } from 'node:crypto';
import type { Files } from '../../src/phone/contracts';
import { lasting, onReset, operation } from './controls';

export const documents = 'file:///data/user/0/app.koralune/files/';
export const cache = 'file:///data/user/0/app.koralune/cache/';

/** Bytes by file address. A test may put files here; their folders exist then. */
export const fileBytes = lasting('files.bytes', () => new Map<string, Uint8Array>());
const folders = lasting('files.folders', () => new Set<string>());
const modifiedAt = lasting('files.modifiedAt', () => new Map<string, number>());
const PLENTY = 8 * 1024 ** 3;

export const files: Files = {
  documents,
  cache,
  info: (uri) =>
    operation('files.info', [uri], () => {
      const bytes = fileBytes.get(uri);
      if (bytes) {
        return { exists: true, isDirectory: false, size: bytes.length, modifiedAt: modifiedAt.get(uri) ?? 0 };
      }
      return isFolder(uri) ? { exists: true, isDirectory: true } : { exists: false, isDirectory: false };
    }),
  list: (folder) =>
    operation('files.list', [folder], () => {
      if (!isFolder(folder)) throw new Error(`No such folder: ${folder}`);
      const start = asFolder(folder);
      const inside = [...fileBytes.keys(), ...folders].filter((uri) => uri.startsWith(start) && uri !== start);
      return [...new Set(inside.map((uri) => uri.slice(start.length).split('/')[0] as string))];
    }),
  makeFolder: (uri) =>
    operation('files.makeFolder', [uri], () => {
      if (fileBytes.has(withoutSlash(uri))) throw new Error(`A file is in the way: ${uri}`);
      folders.add(asFolder(uri));
    }),
  copy: (from, to) => operation('files.copy', [from, to], () => put(to, existing(from).slice())),
  remove: (uri) =>
    operation('files.remove', [uri], () => {
      fileBytes.delete(uri);
      for (const other of [...fileBytes.keys(), ...folders]) {
        if (!other.startsWith(asFolder(uri))) continue;
        fileBytes.delete(other);
        folders.delete(other);
      }
    }),
  readText: (uri) => operation('files.readText', [uri], () => new TextDecoder().decode(existing(uri))),
  readBytes: (uri) => operation('files.readBytes', [uri], () => existing(uri).slice()),
  write: (uri, content) =>
    operation('files.write', [uri, content], () =>
      put(uri, typeof content === 'string' ? new TextEncoder().encode(content) : content.slice()),
    ),
  append: (uri, bytes) =>
    operation('files.append', [uri, bytes], () => put(uri, new Uint8Array([...(fileBytes.get(uri) ?? []), ...bytes]))),
  open: (uri) =>
    operation('files.open', [uri], () => {
      const bytes = existing(uri);
      let position = 0;
      return {
        read: (length: number) =>
          operation('files.open.read', [length], () => {
            const part = bytes.slice(position, position + length);
            position += part.length;
            return part;
          }),
        close() {},
      };
    }),
  sha256: (uri) => operation('files.sha256', [uri], () => createHash('sha256').update(existing(uri)).digest('hex')),
  contentUri: (uri) =>
    operation('files.contentUri', [uri], () => {
      existing(uri);
      return uri.replace('file:///data/user/0/app.koralune/', 'content://app.koralune.files/');
    }),
  viewUri: (uri) => operation('files.viewUri', [uri], () => uri),
  freeBytes: () => operation('files.freeBytes', [], () => PLENTY),
};

function existing(uri: string) {
  const bytes = fileBytes.get(uri);
  if (!bytes) throw new Error(`No such file: ${uri}`);
  return bytes;
}

function put(uri: string, bytes: Uint8Array) {
  const parent = uri.slice(0, uri.lastIndexOf('/') + 1);
  if (!isFolder(parent)) throw new Error(`No such folder: ${parent}`);
  if (isFolder(uri)) throw new Error(`A folder is in the way: ${uri}`);
  fileBytes.set(uri, bytes);
  modifiedAt.set(uri, Date.now());
}

function isFolder(uri: string) {
  const start = asFolder(uri);
  return [documents, cache, ...folders, ...fileBytes.keys()].some((known) => known.startsWith(start));
}

const withoutSlash = (uri: string) => uri.replace(/\/+$/, '');
const asFolder = (uri: string) => `${withoutSlash(uri)}/`;

onReset(() => {
  fileBytes.clear();
  folders.clear();
  modifiedAt.clear();
  Object.assign(files, { documents, cache });
});
