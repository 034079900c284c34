/*
 * Walks the report form by touch and keyboard against a running app. The first test fills a draft,
 * closes and reopens the app twice, and checks after each return that the entries are still there.
 * Since reopening hands back another page, the test has to replace its `page` before it goes on.
 * The second test sends pairs of taps to the same point and checks that the form moves by a single
 * step.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { openApp } from './app.ts';
import { closeAndOpen, press, sees, startWithoutAccount } from './hands.ts';

/**
 * Where several fields carry the label, the last one in the document is taken. The locator belongs
 * to the page it was made from, so pass the current page after a reopening.
 */
const field = (page: Page, label: string) => page.getByLabel(label, { exact: true }).last();

test('a first report, cut off in the middle of a sentence, is found again and told to its end', async () => {
  await using app = await openApp({ permissions: ['geolocation'] });
  let { page } = app;
  await startWithoutAccount(page);
  await press(page, 'Report', 'tab');
  await press(page, 'Start report');

  await press(page, /^Followed or watched/, 'checkbox');
  await press(page, /^Verbal harassment/, 'checkbox');
  await press(page, 'Add optional details');
  const words = 'He got off where I got off and';
  // Thirty characters at 20 ms each take about 0.6 s, and the app is closed right after the last
  // one. A draft that is stored too late would come back without its end.
  await field(page, 'Your words (optional)').pressSequentially(words, { delay: 20 });
  page = await closeAndOpen(app);

  await sees(page, '2 patterns selected');
  await press(page, 'Read or change your details');
  assert.equal(await field(page, 'Your words (optional)').inputValue(), words);
  await field(page, 'Your words (optional)').press('Control+End');
  await page.keyboard.type(' followed me home.');
  await press(page, 'Continue to location');

  // The position has to be set before the button asks the browser for it; the permission was given
  // when the app was opened.
  await page.context().setGeolocation({ latitude: -1.2864, longitude: 36.8172 });
  await press(page, 'Use current location');
  await sees(page, 'Device location saved to draft');
  await field(page, 'Area, route, stage, vehicle, or landmark (optional)').fill('Route 111');
  await press(page, 'Add optional time details');
  await press(page, /^Date: /);
  await press(page, 'Day 01');
  await press(page, 'Apply');
  page = await closeAndOpen(app);

  await sees(page, 'Preview Stage, Preview Street, Preview Town, Preview County, 00000');
  assert.equal(await field(page, 'Area, route, stage, vehicle, or landmark (optional)').inputValue(), 'Route 111');
  await press(page, 'Edit time details');
  // Day 01 exists in whatever month the calendar opens, so the test compares just the end of the
  // date and doesn't depend on the day it runs.
  await sees(page, /^Date: .*-01$/);
  await press(page, 'Continue to evidence');
  await sees(page, 'Step 3 of 4');

  // The first segment leads back to the first step, with everything that was told there.
  await press(page, 'Step 1. What happened. Done');
  await press(page, 'Read or change your details');
  assert.equal(await field(page, 'Your words (optional)').inputValue(), `${words} followed me home.`);
  assert.deepEqual(app.errors, []);
});

test('a shaking thumb that taps everything twice goes on by one step at a time', async () => {
  await using app = await openApp();
  const { page } = app;
  async function tapTwice(name: string) {
    const button = page.getByRole('button', { name, exact: true }).filter({ visible: true }).last();
    // A page that has only just appeared takes no tap yet.
    await page.waitForTimeout(500);
    // The place is measured once, before the first tap. The second tap therefore lands on the same
    // point even if another screen stands there by then, which a click on the locator would not
    // do.
    const box = await button.boundingBox();
    assert.ok(box);
    const middle = [box.x + box.width / 2, box.y + box.height / 2] as const;
    await page.touchscreen.tap(...middle);
    await page.waitForTimeout(120);
    await page.touchscreen.tap(...middle);
    await page.waitForTimeout(500);
  }
  await startWithoutAccount(page);
  await tapTwice('Start a report');
  await press(page, /^Verbal harassment/, 'checkbox');
  await tapTwice('Continue to location');
  await sees(page, 'Where did it happen?');
  await tapTwice('Continue to evidence');
  await sees(page, 'Add evidence');
  await tapTwice('Choose media evidence type');
  await sees(page, 'Attach document');
  // A tab lies below it.
  await tapTwice('Cancel');
  await tapTwice('Back');
  await sees(page, 'Where did it happen?');
});
