import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type App, openApp } from './app.ts';

/** A fresh phone through the first run, up to Home. */
async function startWithoutAccount({ page }: App, { pin }: { pin?: string } = {}) {
  await page.getByRole('button', { name: 'Continue without an account' }).click();
  await page.getByRole('button', { name: 'I understand' }).click();
  if (pin) {
    await page.getByRole('switch', { name: /Quick exit to calculator/ }).click();
    for (const confirm of ['Next', 'Save']) {
      await page.getByRole('textbox').fill(pin);
      await page.getByRole('button', { name: confirm }).click();
    }
  }
  await page.getByRole('button', { name: 'Finish' }).click();
  await page.getByText(/^Good (morning|afternoon|evening)$/).waitFor();
}

const words = async ({ page }: App) => (await page.locator('body').innerText()).replace(/\s+/g, ' ').trim();

test('a fresh phone comes from the first screen to Home, and back to its place after a restart', async () => {
  await using app = await openApp();
  await startWithoutAccount(app);
  await app.page.getByRole('tab', { name: 'Learn' }).click();
  await app.page.getByRole('button', { name: 'Settings' }).filter({ visible: true }).first().click();
  await app.page.getByText('Safety Settings').first().waitFor();
  await app.restart();
  await app.page.getByText('Change phone setup').waitFor();
  assert.deepEqual(app.errors, []);
});

test('links open their screens, and the gate stands before the promise is accepted', async () => {
  await using app = await openApp({ path: '/auth/sign-up' });
  await app.page.getByText('Before you start').waitFor();
  await app.restart('koralune://');
  await startWithoutAccount(app);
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
  await startWithoutAccount(app, { pin: '4271' });
  await app.page.getByRole('button', { name: 'Quick exit' }).filter({ visible: true }).first().click();
  const isCalculator = async () => {
    await app.page
      .getByRole('button', { name: /^(=|Equals)$/i })
      .first()
      .waitFor();
    assert.match(await words(app), /^[\s0-9.,+\-−–×x*÷/=%±()ACDEL⌫√π]*$/i);
  };
  await isCalculator();
  await app.openLink('koralune://report');
  await isCalculator();
  await app.restart();
  await isCalculator();
  await app.restart('koralune://settings/safety');
  await isCalculator();
  for (const key of ['4', '2', '7', '1', '=']) {
    await app.page
      .getByRole('button', { name: key === '=' ? /^(=|Equals)$/i : key, exact: true })
      .first()
      .click();
  }
  await app.page.getByText('Immediate Help').first().waitFor();
  assert.deepEqual(app.errors, []);
});
