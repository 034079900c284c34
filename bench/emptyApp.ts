// The empty app that the real one is compared with: one word on the screen, and every library of the real app, loaded at
// the start only where the real one does so.
import { cpSync, globSync, mkdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { exportApp, type Platform } from './exportApp.ts';

const FOLDER = 'dist/bench/empty';
/** Imported like the others, but the app runs them only when somebody chats. */
const USED_LATE = ['socket.io-client'];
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
  const sources = sourcesOf(platform).map((file) => readFileSync(file, 'utf8'));
  const atStart = named(sources, /^(?:import|export) (?!type )(?:[^;']* from )?'([^.~'][^']*)'/gm).filter(
    (name) => !USED_LATE.includes(name),
  );
  const later = named(sources, / require\('([^.~'][^']*)'\)/g).concat(USED_LATE);
  writeFileSync(
    `${FOLDER}/index.js`,
    `${atStart.map((library) => `import '${library}';\n`).join('')}
    export const loadLater = () => [${later.map((library) => `require('${library}')`)}];
    import { registerRootComponent } from 'expo';
    import { Text } from 'react-native';
    registerRootComponent(() => <Text role="button">KoraLune</Text>);`,
  );
  return exportApp(platform, FOLDER);
}

function sourcesOf(platform: Platform): string[] {
  const files = globSync('src/**/*.{ts,tsx}').filter((file) => !/\.test\.tsx?$/.test(file));
  const inPreview = new Set(files.filter((file) => /\.web\.tsx?$/.test(file)));
  return files.filter((file) => {
    const isPreviewFace = inPreview.has(file);
    return platform === 'web' ? isPreviewFace || !inPreview.has(file.replace(/(\.tsx?)$/, '.web$1')) : !isPreviewFace;
  });
}

function named(sources: string[], library: RegExp): string[] {
  return [...new Set(sources.flatMap((text) => [...text.matchAll(library)].map(([, name]) => name ?? '')))];
}
