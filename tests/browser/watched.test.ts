/*
 * Tries what somebody needs whose phone is looked at by others: hiding the app behind a calculator
 * at once, and coming back with the PIN to find everything as it was. Most tests set up quick exit
 * during the start without an account, go somewhere, hide by gesture or button, and check that
 * only the calculator is left. `comeBack` then returns them to home for the next round. The others
 * look at what the recording switches say, and at a recording or a half-written report that has to
 * outlast the hiding.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { type App, openApp } from './app.ts';
import {
  chooseQuickExit,
  PIN,
  press,
  sees,
  seesOnlyCalculator,
  startWithoutAccount,
  swipeDownWithTwoFingers,
  typeIntoCalculator,
} from './hands.ts';

/**
 * Exists in the page, not in the process of the tests, so it can be called only inside
 * `page.evaluate`.
 */
declare const previewPhone: { shake(): void };

/** A phone with a PIN, quick exit by gesture, and shake to record. */
const startWatched = ({ page }: App) =>
  startWithoutAccount(page, async () => {
    await chooseQuickExit(page);
    await page.getByRole('switch', { name: 'Shake to start recording' }).click();
  });

/**
 * Waits for words of the home screen, so whoever calls it goes on from there, wherever the app was
 * hidden.
 */
async function comeBack(page: Page) {
  await typeIntoCalculator(page, PIN);
  await sees(page, 'Immediate Help');
}

test('two fingers swiped down hide the app from everywhere, also from under a sheet or a question', async () => {
  await using app = await openApp();
  const { page } = app;
  await startWatched(app);
  // Each way begins at home, where `comeBack` left off, so the places don't depend on one another.
  // The first does nothing, as home is where the start ends.
  const places: [string, () => Promise<void>][] = [
    ['home', async () => {}],
    ['the help sheet', () => page.getByText('Immediate Help').first().click()],
    ['a tab', () => page.getByRole('tab', { name: 'Report' }).click()],
    [
      'a question',
      async () => {
        await app.openLink('koralune://settings/safety');
        await press(page, 'Disable Decoy PIN');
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
    await swipeDownWithTwoFingers(page, place !== 'a tab');
    // All places share one test, so the failure has to name the one it came from.
    await seesOnlyCalculator(page).catch((error) => assert.fail(`from ${place}: ${error}`));
    await comeBack(page);
  }
  assert.deepEqual(app.errors, []);
});

test('the button for quick exit takes a tap as soon as something has opened', async () => {
  await using app = await openApp();
  const { page } = app;
  await startWatched(app);
  // Measured once, before anything opens. Asking for the button on each new page would give that
  // page time to settle, and the tap is meant to come as soon as its words show.
  const exit = await page.getByRole('button', { name: 'Quick exit', exact: true }).boundingBox();
  assert.ok(exit);
  const places: [name: string, shows: string][] = [
    ['Open settings', 'Safety Settings'],
    ['Open immediate help options', 'Switch to the calculator screen'],
  ];
  for (const [name, shows] of places) {
    await page.waitForTimeout(500);
    await press(page, name);
    await sees(page, shows);
    // It stands nearly in the same place on every page.
    await page.touchscreen.tap(exit.x + exit.width / 2, exit.y + exit.height / 2);
    await seesOnlyCalculator(page).catch((error) => assert.fail(`${name}: ${error}`));
    await comeBack(page);
  }
  assert.deepEqual(app.errors, []);
});

for (const [type, phone] of Object.entries({ normal: {}, large: { path: '/?fontScale=2' } })) {
  const size = { width: type === 'large' ? 320 : 360, height: 640 };

  test(`one tap on quick exit is enough below a strip and beside a notice, in ${type} type`, async () => {
    await using app = await openApp({ size, ...phone });
    const { page } = app;
    await sees(page, 'Start in private');
    // The first page has to be loaded before the signal goes. The whole start then runs offline,
    // and the page of cases later has to say that it has none from online.
    await app.setOffline(true);
    await startWithoutAccount(page, () => chooseQuickExit(page));
    await app.openLink('koralune://cases');
    await sees(page, /so there are no online cases to show/);
    await page.waitForTimeout(500);
    // A page further back may keep its own button in the document, so the last visible one is
    // taken for the one in front.
    const exit = page.getByRole('button', { name: 'Quick exit', exact: true }).filter({ visible: true }).last();
    const { x, y, width, height } = (await exit.boundingBox()) ?? assert.fail('no way out');
    // A single touch at a point. A `click` on the locator would wait until nothing covers the
    // button, and so hide the very fault this test looks for.
    await page.touchscreen.tap(x + width / 2, y + height / 2);
    await seesOnlyCalculator(page);
    assert.deepEqual(app.errors, []);
  });

  test(`what a switch for recording brings stands in sight, in ${type} type`, async () => {
    await using app = await openApp({ size, ...phone });
    const { page } = app;
    const isInSight = async (text: string | RegExp) => {
      await sees(page, text);
      // Lets the text come to rest, since a place measured while it still moves would say nothing.
      await page.waitForTimeout(800);
      const place = await page.getByText(text).filter({ visible: true }).first().boundingBox();
      // The whole text has to fit into the window, whose height is the 640 of `size`. At 600 with
      // a height of 50 it would end at 650 and fail.
      assert.ok(place && place.y > 0 && place.y + place.height < 640, `${text}: ${JSON.stringify(place)}`);
    };
    await startWithoutAccount(page, async () => {
      const shake = page.getByRole('switch', { name: 'Shake to start recording' });
      await shake.click();
      await isInSight(/Turn this on only if that is safe for you/);
      // Switched off again, so that the start ends without shake to record.
      await shake.click();
    });
    await app.openLink('koralune://settings/safety');
    await page.getByRole('switch', { name: 'Start recording with the gesture' }).click();
    // No permissions were given to `openApp` here, so the switch meets a refusal. The test of the
    // hidden recording below grants the microphone.
    await isInSight(/^The microphone was not allowed/);
    assert.deepEqual(app.errors, []);
  });
}

test('a hidden recording goes on behind the calculator and ends as a report', async () => {
  await using app = await openApp({ permissions: ['microphone', 'geolocation'] });
  const { page } = app;
  await startWatched(app);
  await page.evaluate(() => previewPhone.shake());
  await page.waitForTimeout(500);
  await press(page, 'Quick exit');
  await seesOnlyCalculator(page);
  // Some seconds behind the calculator, during which the recording has to go on.
  await page.waitForTimeout(3000);
  await comeBack(page);
  // The same shake now ends what the first one began. The button to go on to the location shows
  // that a report has come of it.
  await page.evaluate(() => previewPhone.shake());
  await sees(page, 'Continue to location');
  assert.deepEqual(app.errors, []);
});

test('somebody looks on in the middle of a report, and every word is there afterwards', async () => {
  await using app = await openApp();
  const { page } = app;
  await startWithoutAccount(page, () => chooseQuickExit(page));
  await press(page, 'Start a report');
  await press(page, /^Physical threat or contact/, 'checkbox');
  await press(page, 'Add optional details');
  // A locator looks for its element anew at each use. The same `words` can therefore write into
  // the field now and read the one that stands there after the way back.
  const words = page.getByLabel('Your words (optional)', { exact: true }).last();
  await words.pressSequentially('He blocked the door', { delay: 10 });
  await press(page, /^I may need immediate support/, 'checkbox');
  await sees(page, /1195/);
  await press(page, 'Quick exit');
  await seesOnlyCalculator(page);

  // Any number but the PIN has to leave the calculator standing, as it would for somebody trying
  // it out.
  await typeIntoCalculator(page, '1111');
  await seesOnlyCalculator(page);
  await typeIntoCalculator(page, '123456789012345');
  // Text wider than its box makes `scrollWidth` the larger one, so this tells whether the fifteen
  // digits are cut off.
  const isCut = (number: Element) => number.scrollWidth > number.clientWidth;
  assert.equal(await page.getByText('123456789012345').evaluate(isCut), false);
  await press(page, 'clear');
  await comeBack(page);
  await press(page, 'Continue latest draft');
  await press(page, 'Step 1. What happened. Done');
  await press(page, 'Read or change your details');
  assert.equal(await words.inputValue(), 'He blocked the door');
  assert.deepEqual(app.errors, []);
});
