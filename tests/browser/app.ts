// The app in a real browser, the way a person holds it: a phone-sized window, a profile of its own, and beside it a
// stand-in server that the test controls.
//
//   await using app = await openApp();
//   await app.page.getByRole('button', { name: 'Report' }).click();
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BrowserContext, chromium, type Page } from 'playwright-core';
import { type StandIn, startStandIn } from '../server/standIn.ts';
import { findChromium } from './chromium.ts';
import { servePreview } from './previewServer.ts';

declare const previewPhone: { openLink(url: string): void };

export type AppOptions = {
  /** Where in the app it opens. */
  path?: string;
  /** Another phone's server, to be a second phone of the same person. */
  server?: StandIn;
  /** What the server's configuration says from the start. */
  configuration?: object;
  size?: { width: number; height: number };
  /** How much of the window the phone's clock takes above, and its own buttons below. */
  bars?: { top: number; bottom: number };
  dark?: boolean;
  reducedMotion?: boolean;
  /** What the person lets the app use, such as "geolocation" or "microphone". */
  permissions?: string[];
};

export type App = Awaited<ReturnType<typeof openApp>>;

export async function openApp({ path = '/', server: shared, configuration, bars, ...phone }: AppOptions = {}) {
  const server = shared ?? (await startStandIn());
  Object.assign(server.configuration, configuration);
  const preview = await servePreview(process.env.KORALUNE_PREVIEW ?? 'dist/web', server.url);
  const profile = await mkdtemp(join(tmpdir(), 'koralune-phone-'));
  /** What the page threw or wrote to the console as an error. The browser's own words about other servers don't count. */
  const errors: string[] = [];
  let context: BrowserContext | undefined;

  async function start(address = path): Promise<Page> {
    context = await launch(profile, phone);
    // On a busy machine a page may need longer than the library's 30 seconds.
    context.setDefaultTimeout(90_000);
    const page = context.pages()[0] ?? (await context.newPage());
    page.on('pageerror', (error) => errors.push(String(error.stack ?? error)));
    page.on('console', (line) => {
      const address = line.location().url;
      const isElsewhere = address.startsWith('http') && !address.startsWith(preview.url);
      // The preview loads some of its code late; on a phone all of it is there.
      const isOffline = line.text().includes('ERR_INTERNET_DISCONNECTED');
      if (line.type() === 'error' && !isElsewhere && !isOffline) errors.push(line.text());
    });
    if (bars) {
      const insets = { ...bars, topMax: bars.top, bottomMax: bars.bottom };
      const devTools = await page.context().newCDPSession(page);
      await devTools.send('Emulation.setSafeAreaInsetsOverride', { insets });
    }
    await page.goto(preview.url + address);
    return page;
  }

  /** Without this a test that never began would keep its servers, and the whole run, alive. */
  async function close() {
    await context?.close();
    await Promise.all([preview.close(), shared ? undefined : server.close()]);
    await rm(profile, { recursive: true, force: true });
  }

  const firstPage = await start().catch(async (error) => {
    await close();
    throw error;
  });
  const app = {
    page: firstPage,
    server,
    errors,
    /** Ends the app as if the phone had closed it, and opens it again, or the link, with everything it had kept. */
    async restart(link?: string): Promise<Page> {
      await context?.close();
      app.page = await start(link?.replace('koralune:/', ''));
      return app.page;
    },
    /** A link from a mail or another app arrives while the app runs. */
    async openLink(link: string) {
      await app.page.evaluate((url) => previewPhone.openLink(url), link);
    },
    setOffline: (offline: boolean) => context?.setOffline(offline),
    async [Symbol.asyncDispose]() {
      // They often explain what a failing test waited for in vain.
      if (errors.length > 0) console.error(errors.join('\n'));
      await close();
    },
  };
  return app;
}

function launch(profile: string, phone: Omit<AppOptions, 'path' | 'server' | 'bars'>) {
  return chromium.launchPersistentContext(profile, {
    executablePath: findChromium(),
    args: [
      '--disable-gpu',
      '--disable-quic',
      '--disable-background-networking',
      '--no-first-run',
      // Pictures in Learn lie on other servers, which no test asks for anything.
      '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE localhost',
      '--disable-sync',
      '--use-fake-device-for-media-stream',
    ],
    viewport: phone.size ?? { width: 412, height: 915 },
    isMobile: true,
    hasTouch: true,
    colorScheme: phone.dark ? 'dark' : 'light',
    reducedMotion: phone.reducedMotion ? 'reduce' : 'no-preference',
    permissions: phone.permissions,
    acceptDownloads: true,
  });
}
