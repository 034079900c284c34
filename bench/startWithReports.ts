/*
 * Compares the time to a usable first screen with 1,000 stored reports and with 10. Each count
 * gets its own browser context, which is filled once at full speed; the rounds then only reload
 * the app there on a slowed processor.
 */
import { chromium } from 'playwright-core';
import { findChromium } from '../tests/browser/chromium.ts';
import { sees, startWithoutAccount } from '../tests/browser/hands.ts';
import { servePreview } from '../tests/browser/previewServer.ts';
import { startStandIn } from '../tests/server/standIn.ts';
import { exportApp } from './exportApp.ts';
import { manyReports, putReports } from './putReports.ts';
import { ratioOfMedians } from './ratio.ts';
import { untilFirstScreen } from './untilFirstScreen.ts';

export const row =
  'Time until the first screen can be used with 1,000 reports, against 10, on a processor slowed four times';

export const limit = 1.5;

export async function measure() {
  const standIn = await startStandIn();
  const app = await servePreview(process.env.KORALUNE_PREVIEW ?? exportApp('web'), standIn.url);
  const browser = await chromium.launch({ executablePath: findChromium() });

  async function open(count: number) {
    const page = await (await browser.newContext({ viewport: { width: 412, height: 915 } })).newPage();
    await page.goto(app.url);
    await startWithoutAccount(page);
    await putReports(page, manyReports(count));
    // The first start seals them.
    await page.goto(app.url);
    // Waiting for this text makes sure that the app has read the reports before any start is
    // timed.
    await sees(page, 'Continue your report');
    // Hands back a function and not a time: the processor is slowed here, but the page is opened
    // only when ratioOfMedians calls it.
    return untilFirstScreen(page, app.url);
  }

  const ratio = await ratioOfMedians(await open(1000), await open(10));
  await browser.close();
  await Promise.all([app.close(), standIn.close()]);
  return ratio;
}
