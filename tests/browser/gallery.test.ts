// Every part of the kit, in every look, before a checker of what people with disabilities run into.
import assert from 'node:assert/strict';
import { createRequire } from 'node:module';
import { test } from 'node:test';
import type { AxeResults, RunOptions } from 'axe-core';
import type { Page } from 'playwright-core';
import { openApp } from './app.ts';

/**
 * Exists only inside the page, once the checker's script has been added. This line just gives the
 * function below its types.
 */
declare const axe: { run(options: RunOptions): Promise<AxeResults> };

/**
 * Only the path is looked up; the checker is never run in Node.
 */
const checker = createRequire(import.meta.url).resolve('axe-core/axe.min.js');
const OPTIONS: RunOptions = {
  runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
  // The checker reports the dot between two words as a word that the label lacks.
  rules: { 'label-content-name-mismatch': { enabled: false } },
};

/**
 * Adds the checker to the page as it stands and runs it there. The options travel as an argument,
 * because the function runs in the browser and can't reach this module's constants. Each broken
 * rule becomes one line per element, its help text and its HTML, so a failure shows what to look
 * for.
 */
async function expectUsable(page: Page) {
  await page.addScriptTag({ path: checker });
  const { violations } = await page.evaluate((options) => axe.run(options), OPTIONS);
  assert.deepEqual(
    violations.flatMap(({ help, nodes }) => nodes.map(({ html }) => `${help}: ${html}`)),
    [],
  );
}

const LOOKS = [
  'mode=light&style=warm',
  'mode=dark&style=warm',
  'mode=light&style=classic',
  'mode=dark&style=classic',
  'mode=highContrast',
  'mode=light&fontScale=2',
];

for (const look of LOOKS) {
  test(`the kit with ${look}`, async () => {
    await using app = await openApp({ path: `/?gallery&${look}`, reducedMotion: true });
    await app.page
      .getByRole('button', { name: /^Appearance: / })
      .first()
      .waitFor();
    await expectUsable(app.page);
    // `scrollWidth` grows with whatever sticks out: on a page 412 wide, a part that ends at 430
    // gives 430 against 412.
    const { scrolled, width } = await app.page.getByTestId('gallery').evaluate((page) => ({
      scrolled: page.scrollWidth,
      width: page.clientWidth,
    }));
    assert.equal(scrolled, width, 'something is wider than the phone');
    assert.deepEqual(app.errors, []);
  });
}

// The button's name spells out the current choice. It is therefore the way into the dialog at
// first, and after the restart the proof that the choice was kept.
test('the choice of look, and the look it leads to', async () => {
  await using app = await openApp({ path: '/?gallery=toasts', reducedMotion: true });
  const { page } = app;
  await page.getByRole('button', { name: 'Appearance: Warm safety, Follow phone' }).click();
  await expectUsable(page);
  await page.getByRole('radio', { name: 'Dark' }).click();
  await page.getByRole('radio', { name: /^Classic/ }).click();
  await page.getByRole('button', { name: 'Done' }).click();
  await page.getByRole('button', { name: 'Show toasts' }).click();
  // While they fade in, their text is still too pale.
  await page.waitForTimeout(300);
  await expectUsable(page);
  await app.restart('koralune://?gallery=toasts');
  await app.page.getByRole('button', { name: 'Appearance: Classic, Dark' }).waitFor();
});
