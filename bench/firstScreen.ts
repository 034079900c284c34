import { chromium } from 'playwright-core';
import { findChromium } from '../tests/browser/chromium.ts';
import { servePreview } from '../tests/browser/previewServer.ts';
import { startStandIn } from '../tests/server/standIn.ts';
import { exportEmptyApp } from './emptyApp.ts';
import { exportApp } from './exportApp.ts';
import { ratioOfMedians } from './ratio.ts';
import { untilFirstScreen } from './untilFirstScreen.ts';

export const row = 'Time until the first screen can be used, on a processor slowed four times, against an empty app';

export const limit = 1.4;

export async function measure() {
  const standIn = await startStandIn();
  const app = await servePreview(exportApp('web'), standIn.url);
  const empty = await servePreview(await exportEmptyApp('web'), standIn.url);
  const browser = await chromium.launch({ executablePath: findChromium() });

  async function open(url: string) {
    // A new context has neither cache nor stored data, so each opening is a first visit.
    const context = await browser.newContext({ viewport: { width: 412, height: 915 } });
    const time = await (await untilFirstScreen(await context.newPage(), url))();
    await context.close();
    return time;
  }

  const ratio = await ratioOfMedians(
    () => open(app.url),
    () => open(empty.url),
  );
  await browser.close();
  await Promise.all([app.close(), empty.close(), standIn.close()]);
  return ratio;
}
