// The empty app that the real one is compared with: one word on the screen, and every library that the real app
// imports.
import { cpSync, globSync, mkdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { exportApp, type Platform } from './exportApp.ts';

const FOLDER = 'dist/bench/empty';
/** It leaves out of the libraries what the app leaves out. */
const METRO = `import { getDefaultConfig } from 'expo/metro-config';
import app from ${JSON.stringify(`${process.cwd()}/metro.config.ts`)};
const config = getDefaultConfig(import.meta.dirname);
config.watchFolders = [${JSON.stringify(`${process.cwd()}/node_modules`)}];
config.resolver.resolveRequest = app.resolver.resolveRequest;
export default config;
`;

export async function exportEmptyApp(platform: Platform) {
  rmSync(FOLDER, { recursive: true, force: true });
  mkdirSync(FOLDER, { recursive: true });
  for (const part of ['app.config.ts', 'build.settings.ts', 'assets', 'plugins']) {
    cpSync(part, `${FOLDER}/${part}`, { recursive: true });
  }
  symlinkSync('../../../node_modules', `${FOLDER}/node_modules`);
  writeFileSync(`${FOLDER}/package.json`, JSON.stringify({ name: 'empty', main: 'index.js', type: 'module' }));
  writeFileSync(`${FOLDER}/metro.config.js`, METRO);
  writeFileSync(
    `${FOLDER}/index.js`,
    `${librariesOf(platform)
      .map((library) => `import '${library}';\n`)
      .join('')}
    import { registerRootComponent } from 'expo';
    import { Text } from 'react-native';
    registerRootComponent(() => <Text role="button">KoraLune</Text>);`,
  );
  return exportApp(platform, FOLDER);
}

function librariesOf(platform: Platform): string[] {
  const files = globSync('src/**/*.{ts,tsx}').filter((file) => !/\.test\.tsx?$/.test(file));
  const inPreview = new Set(files.filter((file) => /\.web\.tsx?$/.test(file)));
  const used = files.filter((file) => {
    const isPreviewFace = inPreview.has(file);
    return platform === 'web' ? isPreviewFace || !inPreview.has(file.replace(/(\.tsx?)$/, '.web$1')) : !isPreviewFace;
  });
  const imports = /^(?:import|export) (?!type )(?:[^;']* from )?'([^.'][^']*)'/gm;
  const named = used.flatMap((file) => [...readFileSync(file, 'utf8').matchAll(imports)].map(([, name]) => name ?? ''));
  return [...new Set(named)];
}
