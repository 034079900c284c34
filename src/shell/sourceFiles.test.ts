// Slips that neither types nor other tests show.
import { existsSync, globSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import * as storageKeys from '~/core/storage/storageKeys';

/**
 * The patterns are relative to the working directory, so the tests have to run from the project's
 * root. Tests, type declarations and whatever lies in an unused/ folder are not counted as part of
 * the app.
 */
const appFiles = globSync('src/**/*.{ts,tsx,json}').filter((file) => !/\.test\.|\.d\.ts$|\/unused\//.test(file));

test('every file is part of the app: another one imports it, or it lies in unused/', () => {
  const reached = new Set<string>();
  // Walks the imports depth first. A file is noted before its own imports are read, so two files
  // that import each other don't send it round forever.
  const reach = (file: string) => {
    if (reached.has(file)) return;
    reached.add(file);
    for (const [, name = ''] of readFileSync(file, 'utf8').matchAll(
      /(?:from |import |import\(|require\()'([.~][^']*)'/g,
    )) {
      // From src/shell/startup.ts, '~/core/privacyTask' becomes src/core/privacyTask and
      // './withdrawnModels' becomes src/shell/withdrawnModels. Packages never get here, because
      // the pattern wants a dot or a tilde first.
      const path = name.startsWith('~') ? name.replace('~', 'src') : join(dirname(file), name);
      // Each form that exists is followed, not just the first, so './useBrowserBack' reaches both
      // the .ts and the .web.ts file. The empty ending serves names that already carry one, like a
      // .json file. The test for an ending keeps a folder, which exists too, from being read as a
      // file.
      const faces = ['', '.ts', '.tsx', '.web.ts', '.web.tsx', '/index.ts'].map((ending) => path + ending);
      faces.filter((face) => /\.\w+$/.test(face) && existsSync(face)).forEach(reach);
    }
  };
  reach('index.ts');
  expect(appFiles.filter((file) => !reached.has(file))).toEqual([]);
});

test('only storageKeys.ts spells out a stored key: whoever else did would miss a change', () => {
  const keys = Object.values(storageKeys).filter((key) => typeof key === 'string');
  const spelledOut = appFiles
    .filter((file) => !file.endsWith('/storageKeys.ts'))
    .flatMap((file) => {
      const text = readFileSync(file, 'utf8');
      // The second form catches a key that begins a template string and is followed by a
      // placeholder.
      return keys.filter((key) => text.includes(`'${key}'`) || text.includes(`\`${key}$`)).map((key) => [file, key]);
    });
  expect(spelledOut).toEqual([]);
});

test('no screen takes from the kit what lies in unused/: only a release leaves it out', () => {
  const namesIn = (file: string, from: RegExp) =>
    [...readFileSync(file, 'utf8').matchAll(from)].flatMap(([, names]) => names?.match(/\w+/g) ?? []);
  const leftOut = namesIn('src/ui/index.ts', /export \{([^}]*)\} from '\.\/unused\//g);
  // If the pattern stopped matching, the list would be empty and the last expectation would hold
  // without checking a thing. One known name guards against that.
  expect(leftOut).toContain('Select');
  const taken = appFiles
    .filter((file) => !file.includes('/gallery/'))
    .flatMap((file) => namesIn(file, /import \{([^}]*)\} from '~\/ui'/g).map((name) => [file, name]))
    .filter(([, name = '']) => leftOut.includes(name));
  expect(taken).toEqual([]);
});
