import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { type StandIn, startStandIn } from '../server/standIn.ts';
import { openApp } from './app.ts';
import {
  chooseQuickExit,
  PIN,
  press,
  reviewEscalation,
  sees,
  seesOnlyCalculator,
  shareWithPartner,
  startWithoutAccount,
  tellReport,
  typeIntoCalculator,
  until,
} from './hands.ts';

/** A server that passes referrals to a partner, once reports are sent at all. */
async function startWithPartner(caseSubmission: boolean): Promise<StandIn> {
  const server = await startStandIn();
  // `features` is replaced as a whole, so a flag that isn't listed here is gone afterwards.
  // Partner routing stays on even when `caseSubmission` is false, which lets a test show that the
  // missing submission alone holds a report back.
  Object.assign(server.configuration, {
    features: { caseSubmission, partnerRouting: true, partnerCallback: true },
    partnerConsentVersions: {
      partner_follow_up: 'partner-follow-up.ke-coast-dorva.v3',
      partner_callback: 'partner-callback.ke-coast-dorva.v1',
    },
  });
  return server;
}

/**
 * Tries to go on with sharing still off first, expects to be held back by a message, and then
 * turns on both switches. It needs the page where a provider can be chosen and ends with the press
 * that leads to the review.
 */
async function choosePartner(page: Page) {
  await press(page, 'Choose provider');
  await press(page, /^Dorva Rights Forum/);
  const sharing = page.getByRole('switch', { name: /^Also share with DORVA/ });
  await sharing.waitFor();
  await page.waitForTimeout(600);
  // A switch without a box counts as y = 0 and fails the next check, just like one that lies
  // outside the upper 700 pixels. The pause before it gives the page time to stop scrolling.
  const { y = 0 } = (await sharing.boundingBox()) ?? {};
  assert.ok(y > 0 && y < 700, `the switch came into view, at ${y}`);
  await press(page, 'Continue to review');
  await sees(page, 'Turn on sharing with DORVA');
  await sharing.click();
  await page.getByRole('switch', { name: 'Include support details' }).click();
  await press(page, 'Continue to review');
}

/** Opens all folded parts and returns the whole text of the review. */
async function readAll(page: Page): Promise<string> {
  await press(page, 'How this option works');
  const folded = page.getByRole('button', { name: /^Show details for/ }).filter({ visible: true });
  // An opened part has to lose its "Show details for" label, so the count falls with each click
  // until none is left. If the label stayed the same, this loop would not end.
  while ((await folded.count()) > 0) await folded.first().click();
  // Line breaks and runs of spaces become one space, so a sentence is found even where the layout
  // wraps it. Whoever searches this text for words with other spacing has to fold them in the same
  // way.
  return (await page.locator('body').innerText()).replace(/\s+/g, ' ');
}

/** Taps where the button stands now, whatever comes under the thumb next, and again while the app still shows. */
async function leaveInHurry(page: Page) {
  const quickExit = page.getByRole('button', { name: 'Quick exit' }).filter({ visible: true });
  const calculator = page.getByRole('button', { name: 'equals' });
  // Forty rounds with a pause of 100 ms give the calculator at least four seconds. The loop ends
  // without an error if it never appears, so the caller has to check what is on the screen.
  for (let tries = 0; tries < 40 && (await calculator.count()) === 0; tries += 1) {
    const box =
      (await quickExit.count()) > 0 &&
      (await quickExit
        .last()
        .boundingBox({ timeout: 500 })
        .catch(() => null));
    if (box) await page.touchscreen.tap(box.x + box.width / 2, box.y + box.height / 2);
    await page.waitForTimeout(100);
  }
}

/**
 * This is a click and not a check, so it expects a box without a tick; on a ticked one it would
 * take the agreement back.
 */
const agree = (page: Page) => page.getByRole('checkbox').filter({ visible: true }).last().click();
/**
 * Collects the strings at any depth and drops the keys and all other values: `{ a: 'x', b: ['y', {
 * c: 'z' }], n: 3 }` gives `['x', 'y', 'z']`. `null` and `undefined` give an empty list.
 */
const texts = (value: unknown): string[] =>
  typeof value === 'string' ? [value] : Object.values(value ?? {}).flatMap(texts);

test('while sending is off, no way takes a word off the phone, and each says so', async () => {
  await using server = await startWithPartner(false);
  await using app = await openApp({ server });
  const { page } = app;
  await startWithoutAccount(page);
  await tellReport(page);
  await press(page, /^Get help/, 'radio');
  await press(page, 'Choose provider');
  await sees(page, "Sending your report through KoraLune isn't available right now.");
  await press(page, 'Save privately');
  await sees(page, 'Nothing was sent.');
  const ways: [way: RegExp, says: RegExp, button: string, ends: string][] = [
    [/^Save privately/, /No recipient - saved on this device only/, 'Save privately', 'Saved privately'],
    [/^Add to safety map/, /No API upload or live map update runs/, 'Save map record', 'Map record saved'],
    [/^Escalate for action/, /Local escalation packet/, 'Save packet', 'Saved on this phone; not sent'],
  ];
  for (const [way, says, button, ends] of ways) {
    await tellReport(page);
    await press(page, way, 'radio');
    // The packet is the one way with a form between the choice and the review, so it needs two
    // more presses before its button can be seen.
    if (button === 'Save packet') {
      await press(page, 'Add escalation details');
      await press(page, 'Review consent');
    }
    await sees(page, button);
    assert.match(await readAll(page), says);
    if (button !== 'Save privately') await agree(page);
    await press(page, button);
    await sees(page, ends);
    if (button === 'Save packet') await sees(page, 'Cases');
  }
  // Requests to other paths may well have been made, for example for the configuration. The test
  // forbids just those whose path contains one of these three words.
  assert.deepEqual(
    server.seen.filter(({ path }) => /case|consent|signal/.test(path)),
    [],
  );
  assert.deepEqual(app.errors, []);
});

test('an escalation sends every word and file that the review named, and nothing else', async () => {
  await using server = await startWithPartner(true);
  await using app = await openApp({ server });
  const { page } = app;
  await startWithoutAccount(page);
  await tellReport(page);
  await reviewEscalation(page, () => page.getByRole('textbox', { name: 'Vehicle plate' }).fill('KDD 123A'));
  await sees(page, 'What this sends');
  // The text has to be read before sending, because the page with the promise is left afterwards.
  const read = await readAll(page);
  await agree(page);
  await press(page, 'Send to KoraLune');
  await sees(page, /Queued to send|Sent to KoraLune/);

  await until(() => server.attachments.filter(({ status }) => status === 'uploaded').length === 2, 'two files arrive');
  const [sent, ...others] = server.cases;
  assert.ok(sent && others.length === 0);
  const { submission } = sent.summary.workflow as { submission: { packet: Record<string, unknown> } };
  const { content, contact, evidenceManifest } = submission.packet;
  // All strings of the content are compared, but of the contact and the files only the labels, as
  // these are what a reader can recognise on the page.
  const words = [...texts(content), ...texts((contact as { label: string }).label)];
  for (const { label } of evidenceManifest as { label: string }[]) words.push(label);
  // Without a least number of words, an empty packet would pass the loop below without a single
  // comparison.
  assert.ok(words.length > 8);
  for (const word of words) assert.ok(read.includes(word.replace(/\s+/g, ' ')), `"${word}" was sent and not shown`);
  assert.match(read, /These 2 files are sent to KoraLune/);
  assert.ok(!JSON.stringify(sent).includes('Wanjiku'), 'the name stays on the phone');
  assert.deepEqual(app.errors, []);
});

test('a referral to a partner shows the partner’s view before it is sent', async () => {
  await using server = await startWithPartner(true);
  await using app = await openApp({ server });
  const { page } = app;
  await startWithoutAccount(page);
  await tellReport(page);
  await press(page, /^Get help/, 'radio');
  await choosePartner(page);
  await sees(page, 'What DORVA will see');
  const read = await readAll(page);
  await agree(page);
  await press(page, 'Send to KoraLune');
  await sees(page, /^Shared with DORVA|DORVA will see it/);

  await until(() => server.cases.length === 1, 'the referral arrives');
  const workflow = server.cases[0]?.summary.workflow as Record<string, Record<string, Record<string, unknown>>>;
  for (const word of texts(workflow.partnerPacket?.packet?.content)) assert.ok(read.includes(word), word);
  assert.equal(server.cases[0]?.partner?.stableId, 'ke-coast-dorva');
  // A referral carries the words for the partner and no files, unlike the escalation above, which
  // uploads two.
  assert.deepEqual(server.attachments, []);
  assert.deepEqual(app.errors, []);
});

test('whoever leaves in a hurry while the report is confirmed shows only the calculator', async () => {
  await using server = await startWithPartner(true);
  await using app = await openApp({ server });
  const { page } = app;
  await startWithoutAccount(page, () => chooseQuickExit(page));
  // The exit starts at five different moments after "Send", from at once to 200 ms later, so that
  // it meets the sending and the change of screens in different states.
  for (const wait of [0, 15, 40, 90, 200]) {
    await tellReport(page);
    await reviewEscalation(page);
    await sees(page, 'What this sends');
    await agree(page);
    await press(page, 'Send to KoraLune');
    await page.waitForTimeout(wait);
    await leaveInHurry(page);
    await seesOnlyCalculator(page);
    // A screen that was still on its way could cover the calculator after the first look, so the
    // test waits and looks again.
    await page.waitForTimeout(600);
    await seesOnlyCalculator(page);
    await typeIntoCalculator(page, PIN);
    await sees(page, 'Immediate Help');
  }
  // The number of cases isn't fixed here, only that no key occurs twice: keys a, b, a would make a
  // set of two against a list of three and fail.
  const keys = server.cases.map(({ idempotencyKey }) => idempotencyKey);
  assert.equal(new Set(keys).size, keys.length, 'no report arrives twice');
  assert.deepEqual(app.errors, []);
});

test('a swipe that begins on the redaction level leaves it, a slide or a tap changes it', async () => {
  await using app = await openApp();
  const { page } = app;
  await startWithoutAccount(page);
  await tellReport(page);
  await press(page, /^Escalate for action/, 'radio');
  await press(page, 'Add escalation details');
  const slider = page.getByRole('slider', { name: 'Redaction level' });
  await slider.scrollIntoViewIfNeeded();
  // Raw touch events are needed because Playwright's own tap can't move the finger. Such a session
  // exists in Chromium only.
  const touches = await page.context().newCDPSession(page);
  /** A finger goes over the slider in small steps; x from 0 to 1. */
  async function swipe(from: number, to: number, up: number) {
    const box = await slider.boundingBox();
    assert.ok(box);
    // Both ends are fractions of the slider's width, while `up` is in pixels and is subtracted, so
    // a negative value moves the finger down. On a slider 200 wide, `swipe(0.5, 0.95, 4)` goes
    // from x = 100 to about 190 and rises by 4.
    const at = (part: number) => ({
      x: box.x + box.width * (from + (to - from) * part),
      y: box.y + box.height / 2 - up * part,
    });
    await touches.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [at(0)] });
    // A movement has ten steps. With equal ends and no rise the condition is false at once, so
    // start and end follow each other without a move, which makes a tap.
    for (let part = 0.1; part <= 1 && (from !== to || up !== 0); part += 0.1) {
      await touches.send('Input.dispatchTouchEvent', { type: 'touchMove', touchPoints: [at(part)] });
      await page.waitForTimeout(16);
    }
    await touches.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
    await page.waitForTimeout(300);
  }
  const level = () => slider.getAttribute('aria-valuenow');

  assert.equal(await level(), '1');
  // The finger starts near the left end, where a plain tap gives level 0 as the last step shows.
  // If the touch alone already set the value, the level would not stay at 1.
  await swipe(0.05, 0.05, 150);
  assert.equal(await level(), '1', 'a swipe up the page');
  await swipe(0.95, 0.95, -100);
  assert.equal(await level(), '1', 'a swipe down the page');
  // The small rise of 4 pixels stands for a thumb that doesn't move quite level; the slide still
  // has to count.
  await swipe(0.5, 0.95, 4);
  assert.equal(await level(), '2', 'a slide to the right');
  await swipe(0.05, 0.05, 0);
  assert.equal(await level(), '0', 'a tap');
  assert.deepEqual(app.errors, []);
});

test('a partner gets the report exactly when the review last said so, whatever happens in between', async () => {
  await using server = await startWithPartner(true);
  await using app = await openApp({ server });
  let { page } = app;
  await startWithoutAccount(page, () => chooseQuickExit(page));

  const resume = async () => {
    await press(page, 'Report', 'tab');
    await press(page, 'Continue draft');
  };
  const closeApp = async () => {
    // The outer `page` is replaced here, so the helpers and the rest of the round work on the app
    // that is open now.
    page = await app.restart();
    // A slow phone opens in the calculator, and its PIN leads to Home.
    const calculator = page.getByRole('button', { name: 'equals' });
    // Either screen may come first, so the wait is for whichever shows. If it is the review,
    // nothing is left to do; from the calculator the way leads through the PIN and the draft.
    await calculator.or(page.getByText('What this sends')).filter({ visible: true }).first().waitFor();
    if ((await calculator.count()) === 0) return;
    await typeIntoCalculator(page, PIN);
    await resume();
  };
  const hideApp = async () => {
    await leaveInHurry(page);
    await typeIntoCalculator(page, PIN);
    await resume();
  };
  const loseSignal = async () => app.setOffline(true);
  const backToForm = async () => {
    await press(page, 'Change escalation details');
    await press(page, 'Review consent');
  };
  // `between` runs after the refusal, if there is one, and has to end on the review page or leave
  // it open, because the checks that follow read that page.
  const ways: [what: string, refuses: boolean, between: () => Promise<unknown>][] = [
    ['she agrees', false, async () => {}],
    ['she refuses', true, async () => {}],
    ['she refuses and goes back to the form', true, backToForm],
    ['the signal goes with the "no"', true, loseSignal],
    ['the app is hidden with the "no"', true, hideApp],
    ['the phone closes the app with the "no"', true, closeApp],
  ];
  for (const [what, refuses, between] of ways) {
    // The server keeps the cases of earlier rounds, so the old length is the index of the new one.
    // In the third round `before` is 2: the test waits for three cases and reads `cases[2]`.
    const before = server.cases.length;
    await tellReport(page);
    await reviewEscalation(page, () => shareWithPartner(page));
    await sees(page, 'What DORVA will see');
    await agree(page);
    if (refuses) await press(page, "Don't share with DORVA");
    await between();
    await sees(page, 'What this sends');
    await page.waitForTimeout(400);
    const isPromised = (await page.getByText('What DORVA will see').filter({ visible: true }).count()) > 0;
    // Only a phone that closed the app at the very tap may not have heard it; the review then says so.
    if (between !== closeApp) assert.equal(isPromised, !refuses, what);
    const tick = page.getByRole('checkbox').filter({ visible: true }).last();
    if (refuses) assert.equal(await tick.isChecked(), false, `${what}: the tick goes with the "no"`);
    // The tick may or may not have survived what happened in between. A click on a ticked box
    // would remove it, so the state is looked at first.
    if (!(await tick.isChecked())) await tick.click();
    await press(page, 'Send to KoraLune');
    await sees(page, /Queued on this phone|Sent to KoraLune/);
    // Needed after the lost signal, as the report could not arrive otherwise; for the other ways
    // it changes nothing.
    await app.setOffline(false);
    await until(() => server.cases.length === before + 1, `${what}: the report arrives`);
    // The partner is compared with what the page showed just before sending, not with `refuses`.
    // So the rule also holds in the round where the app was closed and the refusal may have been
    // lost.
    assert.equal(server.cases[before]?.partner?.stableId, isPromised ? 'ke-coast-dorva' : undefined, what);
    await press(page, 'Done');
  }
  assert.deepEqual(app.errors, []);
});

test('a partner that is refused while the report waits gets nothing', async () => {
  await using server = await startWithPartner(true);
  await using app = await openApp({ server });
  const { page } = app;
  await startWithoutAccount(page);
  await tellReport(page);
  await reviewEscalation(page, () => shareWithPartner(page));
  await sees(page, 'What DORVA will see');
  // Dropped requests keep the report waiting on the phone, which leaves time to withdraw the
  // sharing before anything arrives.
  server.disturb({ path: '/api', drop: true });
  await agree(page);
  await press(page, 'Send to KoraLune');
  await sees(page, /DORVA will see it then too/);
  await press(page, 'View case');
  await press(page, 'Stop sharing with DORVA');
  await press(page, "Don't share");
  await sees(page, 'DORVA will not get this report.');
  // The server answers again while the app is offline, so the report goes with the return of the
  // connection and not at some moment before it.
  await app.setOffline(true);
  server.calm();
  await app.setOffline(false);
  await until(() => server.cases.length === 1, 'the report arrives');
  assert.equal(server.cases[0]?.partner, undefined);
  assert.deepEqual(app.errors, []);
});

test('after the partner took no reports, "Review" opens at the way on, and at the top after a change', async () => {
  await using server = await startWithPartner(true);
  await using app = await openApp({ server });
  const { page } = app;
  await startWithoutAccount(page);
  await tellReport(page);
  await reviewEscalation(page, () => shareWithPartner(page));
  await agree(page);
  // The partner stops accepting only after the agreement, so the review could still offer it and
  // the refusal comes as the answer to the sending. This stays so for the referral at the end of
  // the test.
  server.partners.isAccepting = false;
  await press(page, 'Send to KoraLune');
  await sees(page, /^DORVA takes no reports now/);
  const isInSight = async (text: string | RegExp) => {
    // Text without a box counts as y = 0 and is therefore out of sight. The limits of 60 and 750
    // leave out the edges of the screen, so text that has been scrolled away doesn't count.
    const { y = 0 } = (await page.getByText(text).filter({ visible: true }).last().boundingBox()) ?? {};
    return y > 60 && y < 750;
  };
  await press(page, 'Review');
  await until(() => isInSight("Don't share with DORVA"), 'the page opens where sharing can be turned off');
  for (const text of [/^I agree that this report is sent/, /^DORVA takes no reports now/]) {
    assert.ok(await isInSight(text), `${text} is in sight`);
  }

  await app.openLink('koralune://cases');
  await press(page, /^Edit/);
  await press(page, /^Step 4/);
  await sees(page, 'Not sent yet');
  await page.waitForTimeout(500);
  assert.ok(await isInSight('Choose what happens next'), 'who edits begins at the top');

  await app.openLink('koralune://cases');
  await press(page, /^Edit/);
  // This one changed answer is what differs from the round above, where the report was only opened
  // for editing.
  await press(page, /^Verbal harassment/, 'checkbox');
  await app.openLink('koralune://cases');
  await sees(page, /^It was changed or restored/);
  await press(page, /^Review/);
  await sees(page, /^It was changed or restored/);
  await page.waitForTimeout(500);
  assert.ok(await isInSight('Choose what happens next'), 'a changed report is read again from the top');

  await tellReport(page);
  await press(page, /^Get help/, 'radio');
  await choosePartner(page);
  await agree(page);
  await press(page, 'Send to KoraLune');
  await sees(page, /To talk to somebody now, call 1195/);
  await press(page, 'Review');
  await until(() => isInSight("Don't share with DORVA"), 'the same for a referral');
  assert.deepEqual(app.errors, []);
});
