import type { FolderAccess } from '~/phone/contracts';
import { operations } from './controls';
import { fileBytes } from './files';

/** What is written lands among the phone's files, under the address that `createFile` gave. */
export const folderAccess: FolderAccess | null = operations('folderAccess', {
  chooseFolder: async () => 'content://chosen',
  createFile: async (folder, name) => {
    // As on the phone, a taken name gets a number.
    const taken = fileBytes.has(`${folder}/${name}`);
    return `${folder}/${taken ? name.replace(/(\.\w+)?$/, ' (1)$1') : name}`;
  },
  write: async (file, bytes) => {
    fileBytes.set(file, bytes.slice());
  },
  remove: async (file) => {
    fileBytes.delete(file);
  },
});
