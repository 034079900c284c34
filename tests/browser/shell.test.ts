/*
 * Checks where the app opens: after the first setup, after a restart, from a link and after a
 * quick exit. A link is tried both in the running app and as the start of a new one, since the two
 * may take different ways in. A restart gives a new page, so the tests read `app.page` again at
 * each step instead of keeping it.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openApp } from './app.ts';
import {
  chooseQuickExit,
  closeAndOpen,
  PIN,
  press,
  sees,
  seesOnlyCalculator,
  startWithoutAccount,
  typeIntoCalculator,
} from './hands.ts';

test('a fresh phone comes from the first screen to Home, and back to its place after a restart', async () => {
  await using app = await openApp();
  await startWithoutAccount(app.page);
  await app.page.getByRole('tab', { name: 'Learn' }).click();
  await app.page.getByRole('button', { name: 'Settings' }).filter({ visible: true }).first().click();
  await app.page.getByText('Safety Settings').first().waitFor();
  await closeAndOpen(app);
  await app.page.getByText('Change phone setup').waitFor();
  assert.deepEqual(app.errors, []);
});

test('links open their screens, and the gate stands before the promise is accepted', async () => {
  await using app = await openApp({ path: '/auth/sign-up' });
  await app.page.getByText('Before you start').waitFor();
  await app.restart('koralune://');
  await startWithoutAccount(app.page);
  // The order matters at the end: the last link leaves the settings open, and the check of the
  // unknown path below expects to find them unchanged.
  for (const [link, text] of [
    ['koralune://settings/safety', 'Quick exit'],
    ['koralune://report', 'Report'],
    ['koralune://setup', 'Shake to start recording'],
    ['koralune://home', 'Immediate Help'],
    ['koralune://settings', 'Change phone setup'],
  ] as const) {
    await app.openLink(link);
    await app.page.getByText(text, { exact: false }).filter({ visible: true }).first().waitFor({ timeout: 8000 });
  }
  // A path that leads nowhere changes nothing.
  await app.openLink('koralune://settings/moderated-test');
  await app.page.getByText('Change phone setup').waitFor();
  await app.restart('koralune://settings/safety');
  await app.page.getByText('Quick exit', { exact: false }).first().waitFor();
  assert.deepEqual(app.errors, []);
});

test('quick exit leaves a calculator and nothing else, whatever comes after', async () => {
  await using app = await openApp();
  await startWithoutAccount(app.page, () => chooseQuickExit(app.page));
  await press(app.page, 'Quick exit');
  await seesOnlyCalculator(app.page);
  // A link must not open its screen over the calculator, neither here in the running app nor
  // below, where the restart itself carries one.
  await app.openLink('koralune://report');
  await seesOnlyCalculator(app.page);
  await seesOnlyCalculator(await app.restart());
  await seesOnlyCalculator(await app.restart('koralune://settings/safety'));
  // Shows that the calculator is a lock and not a dead end: the PIN brings Home back even after
  // the links and restarts.
  await typeIntoCalculator(app.page, PIN);
  await sees(app.page, 'Immediate Help');
  assert.deepEqual(app.errors, []);
});
