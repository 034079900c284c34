import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { type App, openApp } from './app.ts';
import { press, sees } from './hands.ts';

declare const previewPhone: { shake(): void };

/** A phone with the PIN 0482, quick exit by gesture, and shake to record. */
async function startWatched({ page }: App) {
  await press(page, 'Continue without an account');
  await press(page, 'I understand');
  await page.getByRole('switch', { name: 'Quick exit to calculator' }).click();
  for (const next of ['Next', 'Save']) {
    await page.getByRole('textbox').fill('0482');
    await press(page, next);
  }
  await sees(page, 'PIN saved. Quick exit turns on when you tap Finish.');
  await page.getByRole('switch', { name: 'Shake to start recording' }).click();
  await press(page, 'Finish');
  await sees(page, 'Immediate Help');
}

async function swipeDownWithTwoFingers(page: Page) {
  const touches = await page.context().newCDPSession(page);
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', fingers: number, y = 0) =>
    touches.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: [120, 260].slice(0, fingers).map((x, id) => ({ x, y, id })),
    });
  await send('touchStart', 1, 420);
  await send('touchStart', 2, 420);
  for (let y = 440; y <= 640; y += 20) await send('touchMove', 2, y);
  await send('touchEnd', 0);
}

async function seesOnlyCalculator(page: Page) {
  await page.getByRole('button', { name: 'equals' }).waitFor();
  await page.waitForTimeout(300);
  assert.match(await page.locator('body').innerText(), /^[\s0-9C⌫%÷×+=.-]*$/);
}

async function comeBack(page: Page) {
  for (const key of ['0', '4', '8', '2', 'equals']) await press(page, key);
  await sees(page, 'Immediate Help');
}

test('two fingers swiped down hide the app from everywhere, also from under a sheet or a question', async () => {
  await using app = await openApp();
  const { page } = app;
  await startWatched(app);
  const places: [string, () => Promise<void>][] = [
    ['home', async () => {}],
    ['the help sheet', () => page.getByText('Immediate Help').first().click()],
    ['a tab', () => page.getByRole('tab', { name: 'Report' }).click()],
    [
      'a question',
      async () => {
        await app.openLink('koralune://settings/safety');
        await press(page, 'Disable');
        await sees(page, 'Turn off the calculator decoy?');
      },
    ],
    [
      'the PIN sheet',
      async () => {
        await app.openLink('koralune://settings/safety');
        await press(page, 'Change PIN');
        await sees(page, 'Enter your current Decoy PIN');
      },
    ],
  ];
  for (const [place, goThere] of places) {
    await goThere();
    await page.waitForTimeout(1100);
    await swipeDownWithTwoFingers(page);
    await seesOnlyCalculator(page).catch((error) => assert.fail(`from ${place}: ${error}`));
    await comeBack(page);
  }
  assert.deepEqual(app.errors, []);
});

test('a hidden recording goes on behind the calculator and ends as a report', async () => {
  await using app = await openApp({ permissions: ['microphone', 'geolocation'] });
  const { page } = app;
  await startWatched(app);
  await page.evaluate(() => previewPhone.shake());
  await page.waitForTimeout(500);
  await press(page, 'Quick exit');
  await seesOnlyCalculator(page);
  await page.waitForTimeout(3000);
  await comeBack(page);
  await page.evaluate(() => previewPhone.shake());
  await sees(page, /What happened/);
  await app.openLink('koralune://home');
  await sees(page, /Continue/);
  assert.deepEqual(app.errors, []);
});
