// Help within a minute, for a tired person on a small phone: each tap goes to what is in sight, and nothing else.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Locator, Page } from 'playwright-core';
import { openApp } from './app.ts';
import { addFile, press, sees, startWithoutAccount } from './hands.ts';

type Role = 'button' | 'checkbox' | 'radio' | 'tab';

/** The middle of it, if a finger could touch it there. What has just gone is not in sight. */
async function placeInSight(thing: Locator) {
  // Runs in the page, so it can use nothing from outside itself. Beyond the edge of the window
  // `elementFromPoint` gives null, which no element contains, so a thing scrolled away counts as
  // out of sight just like a covered one.
  const look = (element: Element) => {
    const { left, top, width, height } = element.getBoundingClientRect();
    const [x, y] = [left + width / 2, top + height / 2];
    const touched = document.elementFromPoint(x, y);
    return element.contains(touched) ? { x, y } : null;
  };
  return thing.evaluate(look, undefined, { timeout: 3000 }).catch(() => null);
}

/** The one of them that is in sight, after at most so many swipes up the page. */
async function inSight(page: Page, things: Locator, what: string, swipes = 0) {
  // Fails by timeout if none ever shows. Visible here only means that it is drawn somewhere on the
  // page, perhaps far below the edge, so the looks below still have to find it.
  await things.filter({ visible: true }).first().waitFor();
  // There is one round of looks more than there are swipes: with `swipes` at 0 it is looked for
  // once, where the page stands.
  for (let swipe = 0; swipe <= swipes; swipe += 1) {
    // Long enough for a page to come in, or to scroll by itself: nobody taps what still moves.
    let before = 0;
    for (let look = 0; look < 9; look += 1) {
      const places = await Promise.all((await things.filter({ visible: true }).all()).map(placeInSight));
      const place = places.find((found) => found !== null);
      // Two looks in a row must find the same height. Something sliding in at 480, 420, 400 and
      // 400 is returned at the fourth look. Nine looks, 150 ms apart, are the limit for one round.
      if (place && place.y === before) return place;
      // Out of sight in between sets this back to 0, so the two equal looks have to start again.
      before = place?.y ?? 0;
      await page.waitForTimeout(150);
    }
    // The wheel scrolls what lies under the pointer, so the pointer goes to the middle of the page
    // first.
    await page.mouse.move(160, 300);
    await page.mouse.wheel(0, 260);
  }
  return assert.fail(`"${what}" is out of sight`);
}

async function tap(page: Page, name: string | RegExp, role: Role = 'button', swipes = 0) {
  const things = page.getByRole(role, { name, exact: typeof name === 'string' });
  const { x, y } = await inSight(page, things, String(name), swipes);
  // A touch at a bare point, unlike `click` on a locator, neither scrolls nor waits for the
  // button. It hits whatever lies there, which is why `inSight` has to find the place first.
  await page.touchscreen.tap(x, y);
  // No thumb is quicker, and the app takes a quicker tap for a slip.
  await page.waitForTimeout(600);
}

/** How far each next step may lie below what has to be read before it. All others have to be in sight at once. */
const PHONES = {
  'a small phone': {
    size: { width: 360, height: 640 },
    swipes: { hours: 0, kindOfIncident: 0, wayOn: 1, agreement: 7 },
  },
  'a small phone in double type': {
    size: { width: 320, height: 640 },
    path: '/?fontScale=2',
    swipes: { hours: 1, kindOfIncident: 2, wayOn: 5, agreement: 15 },
  },
};
const configuration = { features: { caseSubmission: true } };

const withPartner = {
  features: { caseSubmission: true, partnerRouting: true },
  partnerConsentVersions: { partner_follow_up: 'partner-follow-up.ke-coast-dorva.v3' },
};

test('the first page shows a call and the start without an account, whatever the size of an upright phone', async () => {
  await using app = await openApp({ size: { width: 360, height: 640 } });
  const { page } = app;
  for (const [width, height] of [
    [360, 640],
    [360, 800],
    [320, 711],
    [412, 915],
  ] as const) {
    // The same open app is resized, so it has to lay itself out anew for each size. `inSight`
    // waits until the button stands still again.
    await page.setViewportSize({ width, height });
    for (const name of [/^Call /, 'Continue without an account']) {
      await inSight(page, page.getByRole('button', { name }), `${name} at ${width} × ${height}`);
    }
  }
});

const SMALL_WITH_BARS = { size: { width: 360, height: 640 }, bars: { top: 24, bottom: 48 } };

/** From the first screen to the step about the place. */
async function startReport(page: Page) {
  await startWithoutAccount(page);
  await press(page, 'Report', 'tab');
  await press(page, /^Start (a |another )?report/);
  await press(page, /^Verbal harassment/, 'checkbox');
  await press(page, 'Continue to location');
}

test('between the bars of a phone, the first page shows the ways to an account in large type', async () => {
  await using app = await openApp({ path: '/?fontScale=1.3', ...SMALL_WITH_BARS });
  const { page } = app;
  const shows = (name: string) => inSight(page, page.getByRole('button', { name, exact: true }), name);
  await shows('Sign in');
  // At a height of 640 only "Sign in" has to be in sight. "Create account" is asked for only with
  // the 80 more pixels.
  await page.setViewportSize({ width: 360, height: 720 });
  await shows('Sign in');
  await shows('Create account');
});

test('between the bars of a small phone, whoever typed no place yet is led to the field for it', async () => {
  await using app = await openApp(SMALL_WITH_BARS);
  const { page } = app;
  await startReport(page);
  const manual = page.getByRole('radio', { name: /^Type a place manually/ });
  const before = await inSight(page, manual, 'Type a place manually', 1);
  await manual.click();
  await page.waitForTimeout(600);
  // Compares the middle across and down. The choice was in sight before the click, so the click
  // had no need to scroll, and a difference would come from the app.
  assert.deepEqual(await inSight(page, manual, 'the choice'), before, 'the choice moves nothing');
  const field = page.getByLabel(/^Area, route, stage, vehicle, or landmark/);
  for (const time of ['first', 'second']) {
    await page.mouse.move(160, 300);
    // Back to the top before each try, so that the field isn't in sight merely because the try
    // before had scrolled to it. The second try shows that the app leads there again, not just
    // once.
    await page.mouse.wheel(0, -2000);
    await tap(page, 'Continue to evidence');
    await inSight(page, field, `the field after the ${time} try`);
  }
});

test('between the bars of a small phone, the tools to mark an upright photo are in sight', async () => {
  await using app = await openApp(SMALL_WITH_BARS);
  const { page } = app;
  await startReport(page);
  await press(page, 'Continue to evidence');
  await sees(page, 'Add evidence');
  // A picture of the page itself serves as the photo. It is upright because the window is 360 wide
  // and 640 high.
  const buffer = await page.screenshot({ type: 'jpeg' });
  await addFile(page, 'Take photo', { name: 'bus.jpg', mimeType: 'image/jpeg', buffer });
  await press(page, 'Open photo annotation tools');
  for (const name of ['Blur', 'Highlight', 'Note']) {
    await inSight(page, page.getByRole('radio', { name: `${name} annotation tool` }), name);
  }
});

for (const [type, width, height, answer] of [
  [2, 320, 640, 'Connect without an account'],
  [1.3, 360, 568, 'Not now'],
] as const) {
  test(`"${answer}" is in sight as soon as it is asked, at ${width} × ${height} in ${type} times the type`, async () => {
    await using app = await openApp({ path: `/?fontScale=${type}`, size: { width, height } });
    app.server.disturb({ path: '/auth', drop: true });
    await startWithoutAccount(app.page);
    await press(app.page, 'Saved on this phone only');
    await inSight(app.page, app.page.getByRole('button', { name: answer }), answer);
  });
}

// `swipes` stays with the tests, and the rest, a size and perhaps a path, goes to `openApp`. Each
// phone gets one test about providers and two about the urgent ways.
for (const [name, { swipes, ...phone }] of Object.entries(PHONES)) {
  test(`whoever can't choose a provider yet on ${name} is led to one`, async () => {
    await using app = await openApp({ configuration: withPartner, ...phone });
    const { page } = app;
    await startWithoutAccount(page);
    await press(page, 'More about support');
    // What the listings hold comes a moment later, and moves the button below it.
    await sees(page, /more in provider picker$/);
    await press(page, 'Open provider listings');
    await inSight(page, page.getByText(/^Choose (a )?provider/), 'why nothing goes on');
    // Tapped with nothing chosen yet, on purpose. The next tap allows no swipe, so it works only
    // if a provider is in sight after this one.
    await tap(page, 'Continue to review');
    await tap(page, /^Dorva Rights Forum/);
    await sees(page, 'Provider selected');
  });

  for (const isOffline of [false, true]) {
    test(`the urgent ways on ${name}, ${isOffline ? 'without' : 'with'} a signal`, async () => {
      await using app = await openApp({ configuration, ...phone });
      const { page } = app;
      await sees(page, 'Start in private');
      await page.locator('img[src*="landing-day"]').waitFor({ state: 'attached' });
      await inSight(page, page.getByRole('button', { name: /^Call .*1195/ }), 'the call');
      await tap(page, 'Continue without an account');
      await tap(page, 'I understand');
      await sees(page, 'Set up my phone');
      // The signal goes only once the phone setup is on the screen, so the steps up to there have
      // a network in both runs. Everything from "Finish" on has to do without it in the second.
      await app.setOffline(isOffline);
      await tap(page, 'Finish');

      await tap(page, 'Open immediate help options');
      await inSight(page, page.getByRole('button', { name: /^Call .*1195/ }), 'the call');
      await inSight(page, page.getByText(/within 72 hours/), 'the 72 hours', swipes.hours);
      // Closes the help before going on: while it covers the page, `placeInSight` would find
      // nothing below it.
      await page.keyboard.press('Escape');

      // From the start of a report to its review, where the caller chooses what becomes of it. It
      // is used twice, and the second time a report exists already, hence the optional "another"
      // in the name of the button.
      const tell = async ({ needsHelp = false } = {}) => {
        await tap(page, /^Start (another )?report/);
        await tap(page, /^Verbal harassment/, 'checkbox', swipes.kindOfIncident);
        if (needsHelp) {
          // `click` scrolls by itself, so these two extras may lie out of sight. The number to
          // call, which the checkbox brings, may not.
          await page.getByRole('button', { name: 'Add optional details' }).click();
          await page.getByRole('checkbox', { name: /^I may need immediate support/ }).click();
          await inSight(page, page.getByText(/^Call 1195/), 'the call');
        }
        await tap(page, 'Continue to location');
        await tap(page, 'Continue to evidence');
        await tap(page, 'Continue to review and next step');
      };
      await tap(page, 'Report', 'tab');
      await tell({ needsHelp: true });
      await tap(page, 'Save privately');
      await sees(page, 'Saved privately');

      await tap(page, 'Report', 'tab');
      await tell();
      await tap(page, /^Escalate for action/, 'radio', swipes.wayOn);
      await tap(page, 'Add escalation details');
      await tap(page, 'Review consent');
      await inSight(page, page.getByText('What this sends'), 'what is sent');
      // Who reads on comes to the box, and who doesn't is led there.
      if (isOffline) await tap(page, 'Send to KoraLune');
      // Without a signal, "Send" was tapped too early just before, and has to have brought the box
      // into sight: no swipe is allowed. With a signal nobody leads there, and the reader may
      // swipe up to 7 times, or 15 in double type.
      await tap(page, /^I agree/, 'checkbox', isOffline ? 0 : swipes.agreement);
      await tap(page, 'Send to KoraLune');
      // The two runs expect different words: without a signal the report must be said to wait, and
      // words about sending or receiving would not do.
      await inSight(
        page,
        page.getByText(isOffline ? /waits|waiting|queued/i : /report (was|is) sent|received/i),
        'what became of it',
      );
      assert.deepEqual(app.errors, []);
    });
  }
}
