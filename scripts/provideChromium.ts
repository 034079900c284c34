import { globSync } from 'node:fs';
import { findChromium } from '../tests/browser/chromium.ts';
import { run, type Step } from './steps.ts';

/** Installs the browser where that is possible, and says what to do where it isn't. */
export async function provideChromium(): Promise<Step> {
  if (findChromium()) return { ok: true, passed: 0, failed: 0, skipped: 0 };
  const named = process.env.CHROMIUM;
  if (named) console.log(`✗ CHROMIUM names no program: ${named}`);
  else if (process.getuid?.() === 0 && globSync('/usr/bin/apt-get').length) {
    const install = 'apt-get update && apt-get install -y --no-install-recommends chromium';
    return run('install Chromium', 'sh', ['-c', install]);
  } else console.log('✗ this needs Chromium: install one, or name its program in CHROMIUM');
  return { ok: false, passed: 0, failed: 1, skipped: 0 };
}
