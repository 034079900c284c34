/*
 * Writes two conversations on one page, of 250 and 5 questions, and returns the worst of three
 * ratios between them: for opening, typing and scrolling. Each measurement first switches to the
 * conversation that is not open, so long and short must alternate strictly, as ratioOfMedians
 * makes them do. Each comparison begins with the long one and ends with the short one, which
 * leaves the page ready for the next.
 */
import { chromium, type Page } from 'playwright-core';
import { findChromium } from '../tests/browser/chromium.ts';
import { press, sees, startWithoutAccount } from '../tests/browser/hands.ts';
import { servePreview } from '../tests/browser/previewServer.ts';
import { startStandIn } from '../tests/server/standIn.ts';
import { exportApp } from './exportApp.ts';
import { ratioOfMedians } from './ratio.ts';

export const row =
  'A chat of 500 messages against one of 10, on a slow processor: the worst of opening, typing, scrolling';

const ROUNDS = 7;

async function ask(page: Page, first: number, last: number) {
  const field = page.getByLabel('Message input');
  for (let number = first; number <= last; number++) {
    await field.fill(`Question ${number}`);
    await field.press('Tab');
    await press(page, 'Send message');
    await page.getByText(`Question ${number}`, { exact: true }).waitFor();
  }
}

/** The other of the two conversations; its last question tells which it is. */
async function open(page: Page, questions: number): Promise<number> {
  await press(page, 'Expand conversation sidebar');
  const rows = page.getByRole('button', { name: /^Open conversations: / }).filter({ visible: true });
  // The row of the open conversation is disabled, so the first enabled one is the other. This
  // holds only while there are exactly two.
  const other = rows.and(page.locator(':not([aria-disabled=true])')).first();
  await other.waitFor();
  const start = performance.now();
  await other.click();
  // Exact, since "Question 5" is also the beginning of "Question 50".
  await page.getByText(`Question ${questions}`, { exact: true }).waitFor();
  return performance.now() - start;
}

async function type(page: Page): Promise<number> {
  const field = page.getByLabel('Message input');
  await field.focus();
  const start = performance.now();
  await page.keyboard.type('Where can I go now?');
  const time = performance.now() - start;
  // Emptied after the clock has stopped, so that the next run starts with an empty field again.
  await field.fill('');
  return time;
}

/** Up and down again, a step with each frame. */
const scroll = (page: Page) =>
  page.evaluate(async () => {
    // The list is found by its shape: the last div that scrolls and holds over 200 pixels more
    // than it shows. If a short chat has none, the loop still waits its 60 frames.
    const list = [...document.querySelectorAll('div')].findLast(
      (each) => each.scrollHeight > each.clientHeight + 200 && getComputedStyle(each).overflowY === 'auto',
    );
    const start = performance.now();
    for (let step = 0; step < 60; step++) {
      // 30 steps of 120 pixels go 3,600 up, and 30 more come back down.
      list?.scrollBy(0, step < 30 ? -120 : 120);
      await new Promise(requestAnimationFrame);
    }
    return performance.now() - start;
  });

export async function measure() {
  const standIn = await startStandIn();
  const app = await servePreview(exportApp('web'), standIn.url);
  const browser = await chromium.launch({ executablePath: findChromium() });
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, hasTouch: true });
  const page = await context.newPage();
  await page.goto(app.url);
  await startWithoutAccount(page);
  await press(page, 'Support', 'tab');
  await press(page, /basic answers/);
  await ask(page, 1, 250);
  await press(page, 'Expand conversation sidebar');
  await press(page, 'Start new chat');
  await sees(page, /what would you like to understand/);
  await ask(page, 1, 5);
  // Slowed only now, so that writing the 255 questions runs at full speed.
  await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: 4 });

  // The conversation is opened in every case, but the time of opening counts only when no act is
  // given.
  const inConversation = (questions: number, act?: typeof type) => async () => {
    const opening = await open(page, questions);
    return act ? act(page) : opening;
  };
  const ratios: number[] = [];
  for (const act of [undefined, type, scroll]) {
    ratios.push(await ratioOfMedians(inConversation(250, act), inConversation(5, act), ROUNDS));
  }
  await browser.close();
  await Promise.all([app.close(), standIn.close()]);
  return Math.max(...ratios);
}
