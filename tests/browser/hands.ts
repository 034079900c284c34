// What a person does with the app, and what they wait to see. Screens that lie below the one in front don't count.
import assert from 'node:assert/strict';
import type { FileChooser, Page } from 'playwright-core';
import type { App } from './app.ts';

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

export const WORDS = 'The tout pulled my bag near Kencom, said Mary Wanjiku.';

/** A report with two files, up to its last step. */
export async function tellReport(page: Page) {
  await press(page, 'Report', 'tab');
  await press(page, /^Start (a |another )?report/);
  await press(page, /^Followed or watched/, 'checkbox');
  await press(page, 'Add optional details');
  await page.getByLabel('Your words (optional)', { exact: true }).last().fill(WORDS);
  await press(page, 'Continue to location');
  await sees(page, 'Where did it happen?');
  await press(page, 'Continue to evidence');
  await sees(page, 'Add evidence');
  const photo = { mimeType: 'image/jpeg', buffer: await page.screenshot({ type: 'jpeg' }) };
  await addFile(page, 'Take photo', { name: 'seat.jpg', ...photo });
  await sees(page, 'Photo added');
  await addFile(page, 'Attach document', { name: 'ticket.pdf', mimeType: 'application/pdf', buffer: await page.pdf() });
  await sees(page, 'Document(s) added');
  await press(page, 'Continue to review and next step');
  await sees(page, 'Choose what happens next');
}

/** From that step to the review of an escalation. `fill` does more in the form between them. */
export async function reviewEscalation(page: Page, fill = async () => {}) {
  await press(page, /^Escalate for action/, 'radio');
  await press(page, 'Add escalation details');
  await fill();
  await press(page, 'Review consent');
}

/** In that form. */
export const shareWithPartner = (page: Page) => page.getByRole('switch', { name: /^Also share with DORVA/ }).click();

/** Repeats a check until it holds, for things that happen on the server. */
export async function until(isTrue: () => boolean | Promise<boolean>, what: string) {
  for (let tries = 0; !(await isTrue()); tries += 1) {
    assert.ok(tries < 150, what);
    await new Promise((done) => setTimeout(done, 100));
  }
}

/** With a list that one finger already scrolls, too. */
export async function swipeDownWithTwoFingers(page: Page, isScrolling = false) {
  const touches = await page.context().newCDPSession(page);
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', fingers: number, y = 0) =>
    touches.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: [120, 260].slice(0, fingers).map((x, id) => ({ x, y, id })),
    });
  await send('touchStart', 1, isScrolling ? 480 : 420);
  for (let y = 470; isScrolling && y >= 420; y -= 10) await send('touchMove', 1, y);
  await send('touchStart', 2, 420);
  for (let y = 440; y <= 640; y += 20) await send('touchMove', 2, y);
  await send('touchEnd', 0);
}

/** Addresses or keys of everything that the app keeps on the phone. */
export const kept = (page: Page, store: 'files' | 'keyValues') =>
  page.evaluate(async (name) => {
    const open = indexedDB.open('koralune-preview');
    await new Promise((done) => {
      open.onsuccess = done;
    });
    const all = open.result.transaction(name).objectStore(name).getAllKeys();
    await new Promise((done) => {
      all.onsuccess = done;
    });
    // An empty file only says that the calculator isn't in front.
    return all.result.map(String).filter((uri) => !uri.endsWith('/') && !uri.endsWith('/in-front/app'));
  }, store);

/** Closes the app and opens it again. A person needs at least this long to close it after touching it. */
export async function closeAndOpen(app: App): Promise<Page> {
  await app.page.waitForTimeout(600);
  return app.restart();
}
