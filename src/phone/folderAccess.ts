/*
 * Saves files into a folder that the user picks through Android's Storage Access Framework.
 */
import { File } from 'expo-file-system';
import { StorageAccessFramework } from 'expo-file-system/legacy';
import type { FolderAccess } from './contracts';

export const folderAccess: FolderAccess | null = {
  async chooseFolder() {
    const answer = await StorageAccessFramework.requestDirectoryPermissionsAsync();
    // A refusal is an ordinary answer, null, and no error.
    return answer.granted ? answer.directoryUri : null;
  },
  // Resolves to the new file's address, which write and remove take.
  createFile: (folder, name, mimeType) => StorageAccessFramework.createFileAsync(folder, name, mimeType),
  write: async (file, bytes) => new File(file).write(bytes),
  remove: (file) => StorageAccessFramework.deleteAsync(file),
};
