/*
 * Checks how the first link, later links and forgetting work together. A small model of the
 * platform drives the mocked library, so that a test can open windows and send links in the order
 * a phone might. The tested modules keep their state from one test to the next, so the order of
 * the tests counts, and each test ends with no link left to open.
 */
import * as Linking from 'expo-linking';
import { links as pretendedLinks, pretendLinks } from 'tests/phone/links';
import { links as androidLinks } from './links';

jest.mock('expo-linking');

/** What Android and the two libraries under `expo-linking` do with a link. */
const android = {
  /** What made the window, and what React Native tells. */
  windowMadeBy: null as string | null,
  /** What Expo's module tells, as long as the process lives. */
  last: null as string | null,
  openWindow(url: string | null) {
    android.windowMadeBy = url;
    // A window without a link leaves the process's memory of an earlier one as it was.
    android.last = url ?? android.last;
  },
  /** Into the window that is there. React Native drops it while the app's code isn't loaded. */
  arrive(url: string, isLoaded = true) {
    android.last = url;
    // The listeners are read from the mock's recorded calls, so clearing the mocks between tests
    // would leave links deaf.
    if (isLoaded) for (const [, hear] of jest.mocked(Linking.addEventListener).mock.calls) hear({ url });
  },
};
jest.mocked(Linking.getInitialURL).mockImplementation(async () => android.windowMadeBy);
jest.mocked(Linking.getLinkingURL).mockImplementation(() => android.last);
jest.mocked(Linking.clearInitialURL).mockImplementation(() => {
  android.last = null;
});

const startWith = (url: string) => {
  android.openWindow(url);
  pretendLinks.startWith(url);
};

test.each([
  ['Android', androidLinks],
  ['the pretended phone', pretendedLinks],
])('on %s everyone gets the first link until it is forgotten for good, and then the next one', async (_name, links) => {
  // Two different links, because on Android one that equals the link forgotten last is held back.
  for (const url of ['koralune://reset', 'koralune://verify']) {
    startWith(url);
    expect(await Promise.all([links.initial(), links.initial()])).toEqual([url, url]);
    links.forgetInitial();
    expect(await links.initial()).toBeNull();
  }
});

test('a link opens the app also after Android has ended it, and opens no later window', async () => {
  android.openWindow(null);
  // No listener runs for this one, so links can learn of it only by asking getLinkingURL.
  android.arrive('koralune://mail', false);
  expect(await androidLinks.initial()).toBe('koralune://mail');
  androidLinks.forgetInitial();
  android.openWindow(null);
  expect(await androidLinks.initial()).toBeNull();

  android.openWindow('koralune://first');
  await androidLinks.initial();
  androidLinks.forgetInitial();
  const stop = androidLinks.onOpened(() => {});
  // Somebody listens, so links clears the library's memory of this link; otherwise the next window
  // would open it again.
  android.arrive('koralune://heard');
  stop();
  android.openWindow(null);
  expect(await androidLinks.initial()).toBeNull();
  // The window comes back with its old link, which equals the used one and therefore counts as
  // none.
  android.openWindow('koralune://first');
  expect(await androidLinks.initial()).toBeNull();
});

test('a link that comes while Android changes the window waits for the next one, even if it came before', async () => {
  const heard: string[] = [];
  const stop = androidLinks.onOpened((url) => heard.push(url));
  android.arrive('koralune://a');
  stop();
  // Nobody listens any more, so links keeps this one as missed, and initial gives it without
  // asking the library.
  android.arrive('koralune://late');
  expect([heard, await androidLinks.initial()]).toEqual([['koralune://a'], 'koralune://late']);
  androidLinks.forgetInitial();
  expect(await androidLinks.initial()).toBeNull();
});
