import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { seenByPartner } from '../server/cases.ts';
import { type StandIn, startStandIn } from '../server/standIn.ts';
import { openApp } from './app.ts';
import {
  chooseQuickExit,
  closeAndOpen,
  press,
  reviewEscalation,
  sees,
  seesOnlyCalculator,
  shareWithPartner,
  startWithoutAccount,
  tellReport,
  until,
} from './hands.ts';

/**
 * Leaves the server dropping API calls, so the caller has to calm it before anything can arrive.
 */
async function agreeWithoutLine(server: StandIn, page: Page) {
  await tellReport(page);
  await reviewEscalation(page);
  await sees(page, 'What this sends');
  // The line breaks only once the consent screen is there, so just the sending itself meets the
  // failure.
  server.disturb({ path: '/api', drop: true });
  await page.getByRole('checkbox').filter({ visible: true }).last().click();
  await press(page, 'Send to KoraLune');
  await sees(page, 'Queued on this phone');
}

test('a report that was agreed to without a line arrives once, and can be read without one', async () => {
  await using server = await startStandIn();
  server.configuration.features = { caseSubmission: true };
  await using app = await openApp({ server });
  let { page } = app;
  await startWithoutAccount(page, () => chooseQuickExit(page));
  await agreeWithoutLine(server, page);
  await press(page, 'View case');
  await sees(page, 'Timeline');
  // The old page is gone after this, so the variable must take the new one.
  page = await closeAndOpen(app);

  server.calm();
  await until(() => server.attachments.filter(({ status }) => status === 'uploaded').length === 2, 'two files arrive');
  // The queue has been through a closed app by now, and the report must still not have been sent
  // twice.
  assert.equal(server.cases.length, 1);
  await page.goto(new URL('/cases', page.url()).href);
  await press(page, 'Active 1', 'tab');
  await press(page, /^View: /);
  await sees(page, 'Case submitted');

  const size = page.viewportSize();
  // Stands for the space that an open keyboard leaves on a small phone.
  const aboveKeyboard = { width: 360, height: 380 };
  await page.setViewportSize(aboveKeyboard);
  await press(page, 'Add: Additional information');
  await page.waitForTimeout(1000);
  const save = await page
    .getByRole('button', { name: 'Save info', exact: true })
    .filter({ visible: true })
    .boundingBox();
  // The button's lower edge is its top plus its height, and may be at most 380 here.
  assert.ok(save && save.y + save.height <= aboveKeyboard.height, 'the way to save a note is in sight');
  await press(page, 'Cancel');
  if (size) await page.setViewportSize(size);

  await page.goBack();
  server.disturb({ path: '/api', drop: true });
  await press(page, /^View: /);
  await sees(page, /Showing the copy saved on this phone/);
  await sees(page, 'photo-1.jpg');

  await press(page, 'Read your statement');
  await sees(page, 'Draft statement');
  page = await closeAndOpen(app);
  // The app reopens on the statement it was closed on, so this is the first thing to press.
  await press(page, 'Close');
  await sees(page, 'photo-1.jpg');
  await press(page, 'Read your statement');
  await press(page, 'Quick exit');
  await seesOnlyCalculator(page);
  assert.deepEqual(app.errors, []);
});

test('a report that waits goes after somebody looked through it, and with a new word only once that was agreed to', async () => {
  await using server = await startStandIn();
  server.configuration.features = { caseSubmission: true };
  await using app = await openApp({ server, size: { width: 360, height: 640 } });
  const { page } = app;
  await startWithoutAccount(page);
  // Without an argument the report is only opened, which must leave the agreement as it was.
  async function edit(change = async () => {}) {
    await app.openLink('koralune://cases');
    await press(page, /^Edit/);
    await sees(page, '1 pattern selected');
    await change();
  }
  async function lookThrough() {
    await press(page, 'Continue to location');
    await press(page, 'Continue to evidence');
    await press(page, 'Continue to review and next step');
    await press(page, 'Cancel');
  }
  // Calming the server gives the page no sign. The step from offline to online makes the browser
  // report a connection.
  async function findSignal() {
    await app.setOffline(true);
    server.calm();
    await app.setOffline(false);
  }

  await agreeWithoutLine(server, page);
  await edit();
  await page.goBack();
  await sees(page, /^Edit/);
  // Opened twice, once left by going back and once by looking through to the end, and changed
  // neither time.
  await edit();
  await lookThrough();
  await sees(page, 'Immediate Help');
  await findSignal();
  await until(() => server.cases.length === 1, 'the report arrives as it was agreed to');

  await agreeWithoutLine(server, page);
  // The added pattern is not covered by what was agreed to, so this second report has to stay on
  // the phone.
  await edit(() => press(page, /^Verbal harassment/, 'checkbox'));
  await lookThrough();
  await press(page, 'Save & exit');
  await findSignal();
  await app.openLink('koralune://cases');
  // Something that should not happen cannot be waited for, so the test allows time for a wrong
  // sending. The one case is from the first round.
  await page.waitForTimeout(3000);
  assert.equal(server.cases.length, 1);
  assert.deepEqual(app.errors, []);
});

test('sharing that was stopped without a signal ends by itself, and the case says how far it is', async () => {
  await using server = await startStandIn();
  Object.assign(server.configuration, {
    features: { caseSubmission: true, partnerRouting: true },
    partnerConsentVersions: { partner_follow_up: 'partner-follow-up.ke-coast-dorva.v3' },
  });
  await using app = await openApp({ server });
  const { page } = app;
  await startWithoutAccount(page);
  await tellReport(page);
  await reviewEscalation(page, () => shareWithPartner(page));
  await sees(page, 'What this sends');
  // Sharing with a partner needs more than the last box, so all visible ones are ticked.
  for (const box of await page.getByRole('checkbox').filter({ visible: true }).all()) await box.click();
  await press(page, 'Send to KoraLune');
  await until(() => seenByPartner(server, 'ke-coast-dorva').length === 1, 'the partner has it');

  await press(page, 'View case');
  await sees(page, 'Waiting for DORVA');
  server.disturb({ path: '/api', drop: true });
  await press(page, 'Stop sharing with DORVA');
  await press(page, 'Stop sharing');
  await sees(page, 'You asked to stop. DORVA can still see it until KoraLune confirms.');
  // The request to stop was dropped, so the partner still has the case and the text above is
  // accurate.
  assert.equal(seenByPartner(server, 'ke-coast-dorva').length, 1);

  await app.setOffline(true);
  server.calm();
  await app.setOffline(false);
  // Nobody presses anything again: the phone itself has to repeat the request once the line is
  // back.
  await until(() => seenByPartner(server, 'ke-coast-dorva').length === 0, 'the partner has lost it');
  await sees(page, 'You stopped sharing with DORVA');
  assert.deepEqual(app.errors, []);
});
