/*
 * Runs the path guards over tables of values that they must accept or refuse, then tries the
 * traversal check on whole addresses. The lengths sit right at the limits: 200 characters for a
 * name or namespaced id, 400 for a relative path.
 */
import {
  hasUnsafeModelPathTraversal,
  isSafeModelPathSegment,
  isSafeNamespacedModelId,
  isSafeRelativeModelPath,
} from './safeModelPaths';

const long = (length: number) => 'a'.repeat(length);

// Two names of 100 letters and their slash make 201 characters, so only the limit on the whole id
// refuses them.
test.each<[string, (value: unknown) => boolean, unknown[], unknown[]]>([
  [
    'one name',
    isSafeModelPathSegment,
    ['a', 'Model-2.1_x', long(200)],
    [undefined, '', '.', '..', '.a', '_a', '-a', 'a b', 'a/b', 'é', 'a\n', long(201)],
  ],
  [
    'a namespaced id',
    isSafeNamespacedModelId,
    ['litert-community/gemma-4-E2B-it-litert-lm', 'a'],
    [null, '', '/a', 'a/', 'a//b', 'a/../b', `${long(100)}/${long(100)}`],
  ],
  [
    'a relative path',
    isSafeRelativeModelPath,
    ['manifests/a.1', `${long(199)}/${long(200)}`],
    ['/manifests/a', 'manifests/a/', `${long(200)}/${long(200)}`],
  ],
])('%s', (_, isSafe, safe, unsafe) => {
  // Filtering for the offenders makes a failure print the values themselves.
  expect(safe.filter((value) => !isSafe(value))).toEqual([]);
  expect(unsafe.filter(isSafe)).toEqual([]);
});

test('a whole address may not lead elsewhere', () => {
  expect(hasUnsafeModelPathTraversal('file:///data/files/models/manifests/a/b.litertlm')).toBe(false);
  for (const path of ['/a/../b', '/a/./b', 'a\\b', '/a/%2e%2e/b']) expect(hasUnsafeModelPathTraversal(path)).toBe(true);
});
