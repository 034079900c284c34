// What a person does with the app, and what they wait to see. Screens that lie below the one in front don't count.
import type { Page } from 'playwright-core';

type Role = 'button' | 'checkbox' | 'radio' | 'tab';

export const press = (page: Page, name: string | RegExp, role: Role = 'button') =>
  page
    .getByRole(role, { name, exact: typeof name === 'string' })
    .filter({ visible: true })
    .last()
    .click();

export const sees = (page: Page, text: string | RegExp) =>
  page.getByText(text).filter({ visible: true }).first().waitFor();

/** A fresh phone, from the first screen to Home. */
export async function startWithoutAccount(page: Page) {
  await press(page, 'Continue without an account');
  await press(page, 'I understand');
  await press(page, 'Finish');
  await sees(page, 'Immediate Help');
}
