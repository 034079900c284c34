/*
 * Compares typing eleven characters on the evidence page of a report with 50 photos with typing
 * them where there are none. Each page has its own context and one stored draft, and is slowed
 * only once it stands. The text is never cleared, but both fields grow alike: ten rounds with the
 * warm-up add 110 characters to each.
 */
import { chromium, type Page } from 'playwright-core';
import { findChromium } from '../tests/browser/chromium.ts';
import { sees, startWithoutAccount } from '../tests/browser/hands.ts';
import { servePreview } from '../tests/browser/previewServer.ts';
import { startStandIn } from '../tests/server/standIn.ts';
import { exportApp } from './exportApp.ts';
import { putReports } from './putReports.ts';
import { ratioOfMedians } from './ratio.ts';

export const row = 'Typing a letter beside 50 photos, on a processor slowed four times, against beside none';

/** More means that each letter draws the photos' cards anew. */
export const limit = 1.5;

export async function measure() {
  const standIn = await startStandIn();
  const app = await servePreview(process.env.KORALUNE_PREVIEW ?? exportApp('web'), standIn.url);
  const browser = await chromium.launch({ executablePath: findChromium() });
  const pages = [];
  for (const count of [50, 0]) {
    const context = await browser.newContext({ viewport: { width: 412, height: 915 } });
    const page = await context.newPage();
    await page.goto(app.url);
    await startWithoutAccount(page);
    // The id must be the one in the address opened next.
    await putReports(page, [{ id: 'draft_1', patterns: ['stalking'], mediaFiles: photos(count) }]);
    await page.goto(`${app.url}/report/draft_1/evidence`);
    // The count on the screen shows that the stored photos have reached the page.
    await sees(page, `Evidence items (${count})`);
    await (await context.newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: 4 });
    pages.push(page);
  }
  const [many, none] = pages as [Page, Page];
  const ratio = await ratioOfMedians(
    () => typeWord(many),
    () => typeWord(none),
  );
  await browser.close();
  await Promise.all([app.close(), standIn.close()]);
  return ratio;
}

const photos = (count: number) =>
  Array.from({ length: count }, (_, number) => ({
    id: `photo_${number}`,
    type: 'photo',
    uri: `file:///evidence-${number}.jpg`,
    fileName: 'evidence.jpg',
    size: 1_000_000,
    timestamp: new Date(number).toISOString(),
    checksum: 'a'.repeat(64),
  }));

/** Each letter until the browser has drawn it and is free again. */
function typeWord(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const field = [...document.querySelectorAll('textarea')].at(-1);
    // React puts its own value setter on the field and ignores an input event if the value seems
    // unchanged to it. The prototype's setter goes past that, so each letter counts as a change.
    const write = Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')?.set;
    if (!field || !write) throw new Error('There is no field to type in');
    const start = performance.now();
    for (const letter of 'followed me') {
      write.call(field, field.value + letter);
      // It has to bubble, because React listens at the root and not on the field.
      field.dispatchEvent(new Event('input', { bubbles: true }));
      await new Promise(requestAnimationFrame);
      // A frame callback runs before the browser paints; the timer after it lets that frame's work
      // finish before the next letter.
      await new Promise((free) => setTimeout(free));
    }
    return performance.now() - start;
  });
}
