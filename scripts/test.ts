// npm test                 everything that can be checked in a minute or two
// npm test -- name         only the tests whose file name holds "name"
// npm test -- --browser    only the browser tests; a name narrows these too
// npm test -- --android    everything, and the Android app's code and manifest: what CI does
import { globSync } from 'node:fs';
import { findChromium } from '../tests/browser/chromium.ts';
import { run, type Step } from './steps.ts';

const args = process.argv.slice(2);
const name = args.find((arg) => !arg.startsWith('--')) ?? '';
const browserOnly = args.includes('--browser');
const all = !browserOnly && !name;

const matching = (pattern: string) => globSync(pattern).filter((file) => file.includes(name));
const browserTests = matching('tests/browser/*.test.ts');
const serverTests = browserOnly ? [] : matching('tests/server/*.test.ts');
const unitTests = browserOnly ? [] : matching('{src,tests/phone}/**/*.test.{ts,tsx}');
const preview = 'dist/preview';

const forBrowser = browserTests.length
  ? [
      run('preview', 'expo', ['export', '--platform', 'web', '--output-dir', preview], { EXPO_PUBLIC_GALLERY: '1' }),
      provideChromium(),
    ]
  : [];
const results = await Promise.all([
  ...(all
    ? [run('format and lint', 'biome', ['check', '.', '--error-on-warnings']), run('types', 'tsc', ['--noEmit'])]
    : []),
  ...(serverTests.length ? [run('stand-in server', 'node', ['--test', ...serverTests])] : []),
  ...(unitTests.length
    ? [run('rules, stores and screens', 'jest', all ? [] : ['--runTestsByPath', ...unitTests])]
    : []),
  ...(args.includes('--android')
    ? [run('Android app', 'npm', ['run', 'build:android']), run('Android manifest', 'npm', ['run', 'manifest'])]
    : []),
  ...forBrowser,
]);

// Browsers come last and have the processor to themselves: a page that crawls would fail tests that are right.
if (browserTests.length) {
  const ready = (await Promise.all(forBrowser)).every(({ ok }) => ok);
  if (ready) results.push(await run('browser', 'node', ['--test', ...browserTests], { KORALUNE_PREVIEW: preview }));
  else console.log('✗ browser: not run, see above');
}

const sum = (kind: 'passed' | 'failed' | 'skipped') => results.reduce((total, result) => total + result[kind], 0);
const [passed, failed, skipped] = [sum('passed'), sum('failed'), sum('skipped')];
if (passed + failed === 0) console.log(`✗ no test ran${name && `: none has "${name}" in its file name`}`);
console.log(`${passed} passed, ${failed} failed${skipped ? `, ${skipped} skipped` : ''}`);
process.exitCode = passed > 0 && results.every(({ ok }) => ok) ? 0 : 1;

async function provideChromium(): Promise<Step> {
  if (findChromium()) return { ok: true, passed: 0, failed: 0, skipped: 0 };
  if (process.getuid?.() === 0 && globSync('/usr/bin/apt-get').length) {
    return run('install Chromium', 'sh', [
      '-c',
      'apt-get update && apt-get install -y --no-install-recommends chromium',
    ]);
  }
  console.log('✗ the browser tests need Chromium: install it, or name the program of a Chromium or Chrome in CHROMIUM');
  return { ok: false, passed: 0, failed: 0, skipped: 0 };
}
