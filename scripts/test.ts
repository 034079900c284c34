// npm test                 everything that can be checked in a minute or two
// npm test -- name         only the tests whose file name holds "name"
// npm test -- --browser    only the browser tests; a name narrows these too
// npm test -- --android    everything, and the Android app's code and manifest: what CI does
import { globSync } from 'node:fs';
import { provideChromium } from './provideChromium.ts';
import { run, type Step } from './steps.ts';

const args = process.argv.slice(2);
const name = args.find((arg) => !arg.startsWith('--')) ?? '';
const browserOnly = args.includes('--browser');
const all = !browserOnly && !name;

const matching = (pattern: string) => globSync(pattern).filter((file) => file.includes(name));
const browserTests = matching('tests/browser/*.test.ts');
const serverTests = browserOnly ? [] : matching('tests/server/*.test.ts');
const unitTests = browserOnly ? [] : matching('{src,scripts,tests/phone,tests/lives}/**/*.test.{ts,tsx}');

const steps: Promise<Step>[] = [];
if (all)
  steps.push(run('format and lint', 'biome', ['check', '.', '--error-on-warnings']), run('types', 'tsc', ['--noEmit']));
if (serverTests.length) steps.push(run('stand-in server', 'node', ['--test', ...serverTests]));
if (unitTests.length)
  steps.push(run('rules, stores and screens', 'jest', all ? [] : ['--runTestsByPath', ...unitTests]));
if (args.includes('--android')) {
  steps.push(run('Android app', 'npm', ['run', 'build:android']), run('Android manifest', 'npm', ['run', 'manifest']));
}

if (browserTests.length) {
  const preview = 'dist/preview';
  const exporting = ['export', '--platform', 'web', '--output-dir', preview];
  const needed = [run('preview', 'expo', exporting, { EXPO_PUBLIC_GALLERY: '1' }), provideChromium()];
  steps.push(...needed);
  // Browsers come last and have the processor to themselves: a page that crawls would fail tests that are right.
  await Promise.all(steps);
  const ready = (await Promise.all(needed)).every(({ ok }) => ok);
  // More browsers at once would slow each other so much that the app gives up waiting for its own storage.
  // The limit only ends a test that hangs: on a busy machine a long one may take some minutes.
  const testing = ['--test', '--test-timeout=600000', '--test-concurrency=3', ...browserTests];
  if (ready) steps.push(run('browser', 'node', testing, { KORALUNE_PREVIEW: preview }));
  else console.log('✗ browser: not run, see above');
}

const results = await Promise.all(steps);
const sum = (kind: 'passed' | 'failed' | 'skipped') => results.reduce((total, result) => total + result[kind], 0);
if (results.length === 0) console.log(`✗ no test file has "${name}" in its name`);
console.log(`${sum('passed')} passed, ${sum('failed')} failed${sum('skipped') ? `, ${sum('skipped')} skipped` : ''}`);
process.exitCode = sum('passed') > 0 && results.every(({ ok }) => ok) ? 0 : 1;
