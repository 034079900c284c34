// With the keyboard open, whoever writes sees the field, and the button or the result that it leads to.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { openApp } from './app.ts';
import { press, sees, until } from './hands.ts';

/**
 * Height in pixels that the open keyboard takes from the page. A phone 640 high is left with 380.
 */
const KEYBOARD = 260;
/** The keyboard covers them. The preview puts them above it, where a phone has room for the page. */
const TABS = 75;

/**
 * Fills in a field as on a phone with its keyboard open, and expects the field and whatever
 * `leadsTo` names to be in sight together. The keyboard is imitated by making the viewport lower.
 * `covered` gives back the height of what the keyboard would hide anyway: with TABS, 640 - 260 +
 * 75 leaves 455. It never presses what the text leads to; that is up to the caller.
 */
async function write(page: Page, field: string | RegExp, text: string, leadsTo: string | RegExp, covered = 0) {
  const full = page.viewportSize();
  assert.ok(full);
  // A search field has a role of its own, so it isn't found as a textbox. The last visible match
  // is taken, as `press` does.
  const entry = page.getByRole('textbox', { name: field }).or(page.getByRole('searchbox')).filter({ visible: true });
  await entry.last().tap();
  const height = full.height - KEYBOARD + covered;
  await page.setViewportSize({ width: full.width, height });
  await page.waitForTimeout(900);
  // The text goes in before the second place is looked for, since a result such as "Showing 3 of"
  // may appear only after typing.
  await entry.last().fill(text);
  const next = page.getByRole('button', { name: leadsTo }).or(page.getByText(leadsTo)).filter({ visible: true });
  // Asked again until it holds, because the page may still be scrolling. With a height of 380, a
  // button 60 high at y = 330 passes, as 330 + 44 is 374; at y = 340 it would need 384 and fails.
  await until(async () => {
    const places = await Promise.all([entry.last().boundingBox(), next.last().boundingBox()]);
    // A large button whose lower edge is cut off can be read and pressed.
    return places.every((place) => place && place.y >= 0 && place.y + Math.min(place.height, 44) <= height);
  }, `"${field}" and "${leadsTo}" are both in sight above the keyboard`);
  // Puts the keyboard away again, so that the caller's next steps have the whole screen.
  await page.setViewportSize(full);
}

const configuration = { features: { caseSubmission: true } };
const SECRET = 'seven quiet lamps';

for (const [name, phone] of Object.entries({
  'a small phone': { size: { width: 360, height: 640 } },
  'a small phone in double type': { size: { width: 320, height: 640 }, path: '/?fontScale=2' },
})) {
  // One long walk through the forms, from signing in to the alias of an escalation. Fields are
  // filled but the sign-in and account forms are not sent, so the walk can go on without an
  // account.
  test(`the keyboard hides no way on, on ${name}`, async () => {
    await using app = await openApp({ configuration, ...phone });
    const { page } = app;
    await press(page, 'Sign in');
    await press(page, 'I understand');
    await write(page, 'Email', 'joy@example.com', 'Sign In');
    await write(page, 'Password', SECRET, 'Sign In');
    await press(page, 'Create account');
    await write(page, 'Confirm password', SECRET, 'Create account');
    await press(page, 'Already have an account? Sign in');
    await press(page, 'Continue without an account');
    await press(page, 'Finish');
    await sees(page, 'Immediate Help');

    await press(page, 'Support', 'tab');
    await press(page, 'Continue with basic answers');
    await write(page, 'Message input', 'Where is help?', 'Send message', TABS);
    await press(page, 'Learn', 'tab');
    await write(page, /^Search/, 'rape', /^Showing \d+ of/, TABS);
    await app.openLink('koralune://settings/tips');
    await write(page, /^Search/, 'rape', 'Guide library');
    await app.openLink('koralune://cases');
    await write(page, /^Search/, 'bus', 'No cases yet');

    await app.openLink('koralune://settings/privacy');
    await write(page, 'Backup passphrase', SECRET, 'Back up now');
    await press(page, 'Restore from backup');
    await write(page, 'Backup passphrase', SECRET, 'Choose backup file');
    await press(page, 'Cancel');
    await press(page, 'Delete local data...');
    await press(page, /^I understand/, 'checkbox');
    await press(page, 'Continue');
    await write(page, 'Confirmation', 'DELETE', 'Delete now');
    // The deletion was only one tap away. Cancelling keeps the finished setup, which the report
    // below relies on.
    await press(page, 'Cancel');

    await app.openLink('koralune://report');
    await press(page, /^Start (another )?report/);
    await press(page, /^Verbal harassment/, 'checkbox');
    await press(page, 'Add optional details');
    await write(page, 'Your words (optional)', 'He followed me.', 'Continue to location', TABS);
    await press(page, 'Continue to location');
    await press(page, 'Continue to evidence');
    await press(page, 'Continue to review and next step');
    await press(page, /^Escalate for action/, 'radio');
    await press(page, 'Add escalation details');
    await write(page, 'Vehicle plate', 'KDD 123A', 'Review consent', TABS);
    await press(page, /alias/, 'radio');
    await press(page, 'Change');
    await write(page, /alias/i, 'Rose', 'Save');
    assert.deepEqual(app.errors, []);
  });
}

// Moves the focus by key inside the question that a call brings up, then measures whether the ring
// around the focused answer is cut off.
test('a ring shows which answer to a question the keys have reached', async () => {
  await using app = await openApp();
  const { page } = app;
  await press(page, /^Call /);
  // Tab moves on from wherever the focus is, so it has to have reached the question first.
  await page.locator('[role=alert] :focus').waitFor();
  await page.keyboard.press('Tab');
  const isWhole = await page.locator('button:focus').evaluate((answer) => {
    const { outlineOffset, outlineWidth } = getComputedStyle(answer);
    // How far the ring reaches beyond the button: an offset of 2 and a width of 3 make 5. An
    // answer that starts 4 pixels inside a cutting edge would then lose part of its ring.
    const ring = Number.parseFloat(outlineOffset) + Number.parseFloat(outlineWidth);
    const { left, top } = answer.getBoundingClientRect();
    // Goes up through every element around the answer, as any of them can cut the ring and not
    // just the nearest. Those that let their content overflow are passed over.
    for (let around = answer.parentElement; around; around = around.parentElement) {
      const edge = around.getBoundingClientRect();
      const isCutting = getComputedStyle(around).overflowY !== 'visible';
      if (isCutting && (left - ring < edge.left || top - ring < edge.top)) return false;
    }
    return true;
  });
  assert.ok(isWhole);
});
