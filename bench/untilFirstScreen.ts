import type { Page } from 'playwright-core';

declare let firstScreen: Promise<number>;

/** Runs in the page: asking again and again from outside would slow the app, and an empty one hardly. */
function noteFirstScreen() {
  firstScreen = new Promise((resolve) => {
    new MutationObserver((_, observer) => {
      if (!document.querySelector('#root :is([role=button], [role=link], button, a)')) return;
      observer.disconnect();
      requestAnimationFrame(() => resolve(performance.now()));
    }).observe(document, { childList: true, subtree: true });
  });
}

/** On a processor slowed four times. Returns how to open the address once more, and how long that takes. */
export async function untilFirstScreen(page: Page, url: string): Promise<() => Promise<number>> {
  await (await page.context().newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await page.addInitScript(noteFirstScreen);
  return async () => {
    await page.goto(url, { waitUntil: 'commit' });
    return page.evaluate(() => firstScreen);
  };
}
