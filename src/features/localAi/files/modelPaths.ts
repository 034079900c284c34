// Where the files of a model lie. Every path passes the rules for safe names before it exists.
import { isSafeModelPathSegment, isSafeNamespacedModelId, isSafeRelativeModelPath } from '~/data/safeModelPaths';
import { files } from '~/phone/files';
import type { LocalModelConfig, LocalModelFile } from '../models/localModels';

/** Of every model, in the app's own documents. */
export function getModelRootDirectory(): string {
  // Ends with a slash, because the callers append the next part directly.
  return `${files.documents ?? ''}models/`;
}

export function resolveModelDirectory({ id, manifestId, storageDir }: LocalModelConfig): string {
  // The id and the manifest id are checked although only `storageDir` goes into the path. A
  // missing manifest id is allowed.
  const isSafe =
    isSafeNamespacedModelId(id) &&
    (manifestId === undefined || isSafeModelPathSegment(manifestId)) &&
    isSafeRelativeModelPath(storageDir);
  if (!isSafe) throw new Error('Local model storage identity is invalid.');
  return `${getModelRootDirectory()}${storageDir}/`;
}

export const getModelDirectory = resolveModelDirectory;

/**
 * Checks the file name itself, as resolveModelDirectory looks only at the parts of the folder, and
 * throws before any path is built.
 */
export function resolveFilePath(entry: LocalModelConfig, { fileName }: Pick<LocalModelFile, 'fileName'>): string {
  if (!isSafeModelPathSegment(fileName)) throw new Error('Local model file identity is invalid.');
  return `${resolveModelDirectory(entry)}${fileName}`;
}

/**
 * Takes only a name that the entry lists, compared exactly, so a name in other case throws.
 */
export function resolveModelFilePath(entry: LocalModelConfig, fileName: string): string {
  const file = entry.files.find((each) => each.fileName === fileName);
  if (!file) throw new Error(`File ${fileName} is not part of model ${entry.id}`);
  return resolveFilePath(entry, file);
}

/**
 * In the order of the entry's files. One unsafe name makes the whole call throw.
 */
export function listModelFiles(entry: LocalModelConfig): string[] {
  return entry.files.map((file) => resolveFilePath(entry, file));
}

export async function ensureDirectoryExists(folder: string): Promise<void> {
  if (!(await files.info(folder)).exists) await files.makeFolder(folder);
}
