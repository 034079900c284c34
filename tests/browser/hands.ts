// What a person does with the app, and what they wait to see. Screens that lie below the one in front don't count.
import assert from 'node:assert/strict';
import type { FileChooser, Page } from 'playwright-core';

type Role = 'button' | 'checkbox' | 'radio' | 'tab';

export const press = (page: Page, name: string | RegExp, role: Role = 'button') =>
  page
    .getByRole(role, { name, exact: typeof name === 'string' })
    .filter({ visible: true })
    .last()
    .click();

export const sees = (page: Page, text: string | RegExp) =>
  page.getByText(text).filter({ visible: true }).first().waitFor();

/** A fresh phone, from the first screen to Home. `setUp` chooses in phone setup what else is wanted. */
export async function startWithoutAccount(page: Page, setUp = async () => {}) {
  await press(page, 'Continue without an account');
  await press(page, 'I understand');
  await setUp();
  await press(page, 'Finish');
  await sees(page, 'Immediate Help');
}

/** On the evidence step. */
export async function addFile(page: Page, source: string, files: Parameters<FileChooser['setFiles']>[0]) {
  await press(page, 'Choose media evidence type');
  const chooser = page.waitForEvent('filechooser');
  await press(page, source);
  await (await chooser).setFiles(files);
}

export const PIN = '0482';

export async function chooseQuickExit(page: Page) {
  await page.getByRole('switch', { name: 'Quick exit to calculator' }).click();
  for (const next of ['Next', 'Save']) {
    await page.getByRole('textbox').fill(PIN);
    await press(page, next);
  }
  await sees(page, 'PIN saved. Quick exit turns on when you tap Finish.');
}

/** Digits and operators, and nothing else. */
export async function seesOnlyCalculator(page: Page) {
  await page.getByRole('button', { name: 'equals' }).waitFor();
  await page.waitForTimeout(300);
  assert.match(await page.locator('body').innerText(), /^[\s0-9C⌫%÷×+=.-]*$/);
}

export async function typeIntoCalculator(page: Page, digits: string) {
  for (const key of [...digits, 'equals']) await press(page, key);
}
