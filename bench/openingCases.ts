/*
 * Compares the time from pressing Cases to the first report on two pages, one with 1,000 stored
 * reports and one with 50. Both are prepared once and stay open; each measurement ends by going
 * back, so that the next one starts from the same screen.
 */
import { chromium, type Page } from 'playwright-core';
import { findChromium } from '../tests/browser/chromium.ts';
import { press, sees, startWithoutAccount } from '../tests/browser/hands.ts';
import { servePreview } from '../tests/browser/previewServer.ts';
import { startStandIn } from '../tests/server/standIn.ts';
import { exportApp } from './exportApp.ts';
import { manyReports, putReports } from './putReports.ts';
import { ratioOfMedians } from './ratio.ts';

export const row = 'Opening the list of cases with 1,000 reports, against 50';

export async function measure() {
  const standIn = await startStandIn();
  const app = await servePreview(process.env.KORALUNE_PREVIEW ?? exportApp('web'), standIn.url);
  const browser = await chromium.launch({ executablePath: findChromium() });
  const pages = [];
  for (const count of [1000, 50]) {
    // A context of its own gives each page its own storage, so the two sets of reports don't mix.
    const page = await (await browser.newContext({ viewport: { width: 412, height: 915 } })).newPage();
    await page.goto(app.url);
    await startWithoutAccount(page);
    await putReports(page, manyReports(count));
    await page.goto(app.url);
    await sees(page, 'Immediate Help');
    pages.push(page);
  }
  const [many, few] = pages as [Page, Page];
  const ratio = await ratioOfMedians(
    () => open(many),
    () => open(few),
  );
  await browser.close();
  await Promise.all([app.close(), standIn.close()]);
  return ratio;
}

/** From the touch until the first report stands there. */
async function open(page: Page): Promise<number> {
  await press(page, 'Report', 'tab');
  await page.getByRole('button', { name: 'Cases', exact: true }).last().waitFor();
  // Clicking and timing inside the page keeps the messages between Node and the browser out of the
  // result.
  const time = await page.evaluate(async () => {
    const start = performance.now();
    [...document.querySelectorAll<HTMLElement>('[role=button]')]
      .findLast((one) => one.textContent === 'Cases')
      ?.click();
    // Looks once per frame, and gives up after 20 seconds: a list that never comes counts as about
    // 20,000 ms.
    while (!document.body.textContent.includes('Report progress') && performance.now() - start < 20_000) {
      await new Promise(requestAnimationFrame);
    }
    return performance.now() - start;
  });
  await page.goBack();
  // If the text were still there, the next run's loop would end at once and measure next to
  // nothing.
  await page.getByText('Report progress').waitFor({ state: 'detached' });
  return time;
}
