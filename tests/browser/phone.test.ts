// Checks that the preview's phone passes the same tests as the one in memory.
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { type Browser, chromium } from 'playwright-core';
import { storageContract } from '../phone/storageContract.ts';
import { startTransferServer } from '../phone/transferServer.ts';
import { findChromium } from './chromium.ts';

/**
 * Put on the page's global object by phoneFaces.ts, so it can be called only inside
 * `page.evaluate`.
 */
declare const keepPromise: (promise: string, server: string) => Promise<unknown>;

const folder = mkdtempSync(join(tmpdir(), 'koralune-faces-'));
const bundle = join(folder, 'faces.js');
let browser: Browser;
let server: Awaited<ReturnType<typeof startTransferServer>>;

// The faces are bundled once for all tests. A failing export throws here, before any browser
// starts.
before(async () => {
  const entry = ['--entry-file', 'tests/browser/phoneFaces.ts', '--bundle-output', bundle];
  execFileSync('npx', ['expo', 'export:embed', '--platform', 'web', '--dev', 'false', ...entry], { stdio: 'pipe' });
  server = await startTransferServer();
  browser = await chromium.launch({ executablePath: findChromium() });
});

// When the setup fails halfway, the browser or the server may not be there yet.
after(async () => {
  await browser?.close();
  server?.close();
  rmSync(folder, { recursive: true });
});

// Each promise becomes a test of its own: the bundle runs it in the page, and its answers are
// compared here with those of the contract.
for (const [promise, { answers }] of Object.entries(storageContract)) {
  test(promise, async () => {
    // Each browser context is a separate phone.
    const context = await browser.newContext();
    const page = await context.newPage();
    // A blank page has no origin and so no IndexedDB. The server's address gives it one.
    await page.goto(server.address);
    await page.addScriptTag({ path: bundle });
    const given = await page.evaluate(
      ([name = '', address = '']) => keepPromise(name, address),
      [promise, server.address],
    );
    assert.deepEqual(given, answers);
    await context.close();
  });
}
