import type { FolderAccess } from './contracts';

/** The browser has one folder for everything it saves, so that there is nothing to choose. */
export const folderAccess: FolderAccess | null = {
  chooseFolder: async () => 'downloads:',
  createFile: async (folder, name) => folder + name,
  async write(file, bytes) {
    const link = document.createElement('a');
    link.href = URL.createObjectURL(new Blob([bytes as BlobPart]));
    link.download = file.slice('downloads:'.length);
    link.click();
  },
  // What was saved belongs to the browser.
  remove: async () => {},
};
