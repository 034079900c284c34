import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { startStandIn } from '../server/standIn.ts';
import { openApp } from './app.ts';
import { press, reviewEscalation, sees, shareWithPartner, startWithoutAccount, tellReport, until } from './hands.ts';

/**
 * Returns right after the press on "Send" and waits for no result, so each caller checks for
 * itself whether the report was queued or has arrived.
 */
async function agreeToSend(page: Page) {
  await tellReport(page);
  await reviewEscalation(page);
  await sees(page, 'What this sends');
  await page.getByRole('checkbox').filter({ visible: true }).last().click();
  await press(page, 'Send to KoraLune');
}

test('whenever the phone closes the app after "Send", the list says of each report what the server got', async () => {
  await using server = await startStandIn();
  server.configuration.features = { caseSubmission: true };
  await using app = await openApp({ server });
  let { page } = app;
  await startWithoutAccount(page);
  const waits = [0, 100, 1000];
  for (const wait of waits) {
    await tellReport(page);
    await reviewEscalation(page);
    await sees(page, 'What this sends');
    await page.getByRole('checkbox').filter({ visible: true }).last().click();
    // The answers to the sending come too late for the app that asked.
    server.disturb({ path: '/api/cases', delay: 700, times: 1 });
    await press(page, 'Send to KoraLune');
    await page.waitForTimeout(wait);
    page = await app.restart('koralune://home');
    await sees(page, 'Immediate Help');
  }
  server.calm();
  page = await app.restart('koralune://cases');
  await page.getByRole('tab', { name: /^Drafts \d/ }).waitFor();

  // Takes the number from the tab's label, so "Active 2" gives 2. A label without digits gives
  // `NaN`, which fails the comparisons below instead of passing as zero.
  const tab = async (name: string) => {
    const label = await page.getByRole('tab', { name: new RegExp(`^${name} \\d`) }).getAttribute('aria-label');
    return Number(/\d+/.exec(label ?? '')?.[0]);
  };
  await press(page, /^Active \d/, 'tab');
  await page.waitForTimeout(1000);
  // The phone may have closed the app before the agreement, or that it is to be sent, was stored. Then nothing has left.
  const drafts = await tab('Drafts');
  // The texts are counted among the visible ones, so the "Active" tab has to be open by now.
  const unsent = await page.getByText('KoraLune has not received it.').filter({ visible: true }).count();
  assert.ok(drafts + unsent < waits.length, 'whoever waited has agreed');
  // What is neither a draft nor marked as unsent must be on the server. With three reports, one of
  // them still a draft and none unsent, two cases and four uploaded files are expected.
  const sent = waits.length - drafts - unsent;
  await until(() => server.cases.length === sent, 'each of the others arrives once');
  await until(
    () => server.attachments.filter(({ status }) => status === 'uploaded').length === 2 * server.cases.length,
    'with its files',
  );
  // Looks at the number again after the files have come, since a second copy of a report could
  // arrive later than the first.
  assert.equal(server.cases.length, sent);
  assert.equal(await tab('Active'), sent + unsent, 'each is listed once');
  assert.deepEqual(app.errors, []);
});

test('a report of somebody who started without a signal goes once they have connected as asked', async () => {
  await using app = await openApp({ configuration: { features: { caseSubmission: true } } });
  const { page, server } = app;
  // Only the sign-in is cut off while the app is being started, so the report is agreed to before
  // there is any connection to send it with.
  server.disturb({ path: '/auth', drop: true });
  await startWithoutAccount(page);
  server.calm();
  await agreeToSend(page);
  // The delay of a second keeps the "Connecting…" state on the screen long enough to be found.
  server.disturb({ path: '/auth', delay: 1000, times: 1 });
  await press(page, 'Connect without an account');
  // The strip above every screen doesn't go on inviting to it.
  await page.getByRole('button', { name: 'Connecting…' }).waitFor();
  await until(() => server.attachments.filter(({ status }) => status === 'uploaded').length === 2, 'it arrives');
  assert.equal(server.cases.length, 1);
  assert.deepEqual(app.errors, []);
});

test('what somebody agrees to in an app that was opened without a signal goes by itself once there is one', async () => {
  await using app = await openApp({ configuration: { features: { caseSubmission: true } } });
  const { server } = app;
  await startWithoutAccount(app.page);
  // The phone itself may call that a connection.
  server.disturb({ path: '/', drop: true });
  const page = await app.restart();
  await agreeToSend(page);
  await sees(page, 'Queued to send to KoraLune');
  await app.openLink('koralune://cases');
  await sees(page, 'It goes by itself when there is a connection.');
  // Going offline and online gives the app a change to react to; a server that merely begins to
  // answer again would not tell it anything.
  await app.setOffline(true);
  server.calm();
  await app.setOffline(false);
  await until(() => server.attachments.filter(({ status }) => status === 'uploaded').length === 2, 'it arrives');
  assert.equal(server.cases.length, 1);
  assert.deepEqual(app.errors, []);
});

test('whoever wants to connect without a signal is connected once there is one, and each report arrives once', async () => {
  await using server = await startStandIn();
  server.configuration.features = { caseSubmission: true };
  server.disturb({ path: '/', drop: true });
  await using app = await openApp({ server });
  let { page } = app;
  await startWithoutAccount(page);
  for (const _report of ['first', 'second']) {
    await agreeToSend(page);
    await press(page, 'Connect without an account');
    await sees(page, 'Your report is saved on this phone and will be sent to KoraLune when you are online.');
    page = await app.restart('koralune://home');
  }
  page = await app.restart('koralune://cases');
  await press(page, /^Active \d/, 'tab');
  await sees(page, 'It goes by itself when there is a connection.');
  // The page may not call the waiting a failure or ask for another step, because the report is
  // meant to go without one.
  assert.doesNotMatch(await page.locator('body').innerText(), /failed|sign in|Connect without/i);

  // The chat begins anew with the account, and takes what is typed all the same.
  page = await app.restart('koralune://home');
  await press(page, 'Support', 'tab');
  await press(page, 'Continue with basic answers');
  const field = page.getByLabel('Message input');
  await field.focus();
  await app.setOffline(true);
  server.calm();
  await app.setOffline(false);
  // Each check also types a letter, so the typing goes on while the connection and the account are
  // being made. Four files mean that both reports have arrived with two each.
  await until(async () => {
    await page.keyboard.type('a');
    return server.attachments.filter(({ status }) => status === 'uploaded').length === 4;
  }, 'they arrive');
  await page.keyboard.type('!');
  // How many letters were typed depends on the number of checks, hence `a+`. The mark at the end
  // shows that the field still takes keys after the connection.
  assert.match(await field.inputValue(), /^a+!$/);
  // Both reports were agreed to in separate runs of the app, yet they have to belong to one
  // account.
  assert.equal(new Set(server.cases.map(({ accountId }) => accountId)).size, 1);
  assert.equal(server.cases.length, 2);
  assert.deepEqual(app.errors, []);
});

test('what somebody agrees to before the server has said anything isn’t lost', async () => {
  await using app = await openApp({
    configuration: {
      features: { caseSubmission: true, partnerRouting: true },
      partnerConsentVersions: { partner_follow_up: 'partner-follow-up.ke-coast-dorva.v3' },
    },
  });
  const { server } = app;
  const timesAsked = () => server.seen.filter(({ path }) => path === '/runtime-config.json').length;
  const agree = async (page: Page) => {
    await page.getByRole('checkbox').filter({ visible: true }).last().click();
    await press(page, 'Send to KoraLune');
  };
  /** The phone closes the app on the review, and the first question of the next start stays without an answer for now. */
  async function comeBackToReview(fill?: () => Promise<void>) {
    await tellReport(app.page);
    await reviewEscalation(app.page, fill);
    await sees(app.page, 'What this sends');
    let answer = () => {};
    // This promise hides the imported `until` inside the function. Its executor runs at once, so
    // `answer` is already the real release when it is returned, and the empty function is never
    // handed out.
    const until = new Promise<void>((done) => {
      answer = done;
    });
    // Has to stand before the restart, or the first question could be answered before it is held
    // back.
    server.disturb({ path: '/runtime-config.json', until });
    const before = timesAsked();
    const page = await app.restart();
    await sees(page, 'What this sends');
    assert.ok(timesAsked() <= before + 1, 'the app still waits for the first answer');
    return { page, answer };
  }
  await startWithoutAccount(app.page);

  const sent = await comeBackToReview();
  await agree(sent.page);
  await sees(sent.page, 'Queued to send to KoraLune');
  sent.answer();
  await until(() => server.cases.length === 1, 'it arrives');
  // Ends the hold on the configuration, so that the next round can begin with an app that gets its
  // answers.
  server.calm();
  await press(sent.page, 'Done');

  const shared = await comeBackToReview(() => shareWithPartner(app.page));
  await sees(shared.page, 'Checking whether sending through KoraLune is available.');
  // With a partner involved the button waits for the answer, while the plain report above could be
  // agreed to without it.
  assert.ok(await shared.page.getByRole('button', { name: 'Send to KoraLune' }).last().isDisabled());
  shared.answer();
  await sees(shared.page, 'What DORVA will see');
  await agree(shared.page);
  await until(() => server.cases.length === 2, 'it arrives');
  assert.equal(server.cases[1]?.partner?.stableId, 'ke-coast-dorva');
  server.calm();
  await press(shared.page, 'Done');

  const refused = await comeBackToReview();
  await agree(refused.page);
  await sees(refused.page, 'Queued to send to KoraLune');
  // The features are taken away before the held answer is released, so the first thing the app
  // hears after the agreement is that nothing is accepted. The report must then wait, and the
  // server stays at two cases.
  server.configuration.features = {};
  refused.answer();
  await sees(refused.page, 'KoraLune takes no reports at the moment. It goes by itself when that changes.');
  assert.equal(server.cases.length, 2);
  assert.deepEqual(app.errors, []);
});
