// Checks every part of a model file's path, so that no path leads out of the models' folder.

/** The name of one file or folder. */
export function isSafeModelPathSegment(value: unknown): value is string {
  return typeof value === 'string' && /^[A-Za-z0-9][A-Za-z0-9._-]{0,199}$/.test(value);
}

/** Like "organisation/model". */
export function isSafeNamespacedModelId(value: unknown): value is string {
  return isSafePath(value, 200);
}

export function isSafeRelativeModelPath(value: unknown): value is string {
  return isSafePath(value, 400);
}

/** For whole addresses, whose beginning the phone gives. */
export function hasUnsafeModelPathTraversal(path: string): boolean {
  return /[\\%]/.test(path) || path.split('/').some((part) => part === '.' || part === '..');
}

function isSafePath(value: unknown, longest: number): value is string {
  return typeof value === 'string' && value.length <= longest && value.split('/').every(isSafeModelPathSegment);
}
