// Links from the auth server's mails, as mail apps hand them on: whole, cut short, or while the calculator is in front.
import { pretendLinks } from 'tests/phone/links';
import {
  app,
  appears,
  close,
  ONLY_CALCULATOR,
  open,
  openApp,
  press,
  quickExit,
  restart,
  setUpPhone,
  typePin,
  wait,
  watch,
  words,
} from 'tests/wholeApp';
import { NAVIGATION_STATE_KEY } from '~/core/storage/storageKeys';

const TOKEN = 'abcdefgh-_123456';
const TITLE = 'This link does not work';

beforeEach(async () => {
  await setUpPhone();
  await app.persistLocalGuestSession();
});
afterEach(close);

/**
 * Wrapped in act so that the state updates set off by the link are applied before the test goes
 * on.
 */
const arrive = (link: string) => app.act(() => pretendLinks.arrive(link));

test('a link that was cut short says so, whether it opens the app or finds it open, and leads to signing in', async () => {
  // Set before open(), because it stands for the link that starts the app.
  pretendLinks.startWith('koralune://auth/verify#t=cut');
  await open();
  await appears(TITLE);
  await press('Sign in');
  await appears('Forgot password?');
  // It is said once, and not again after the next start.
  await arrive(`koralune://auth/reset/${TOKEN}`);
  await appears(TITLE);
  await wait(50);
  await restart(() => appears('Forgot password?'));
  expect(words()).not.toContain(TITLE);
});

test('no token is stored with the screens that are open', async () => {
  await openApp();
  // Required after the app has opened, so the test gets the store from the module registry in use
  // at that point.
  const { encryptedKeyValueStore } =
    require('~/core/storage/encryptedKeyValueStore') as typeof import('~/core/storage/encryptedKeyValueStore');
  // Pairs each link with the screen it must lead to. The same token is usable for a reset after
  // `#t=`, but not in the path, nor for an invite.
  for (const [link, name] of [
    [`auth/reset#t=${TOKEN}`, 'ResetPassword'],
    [`auth/invite#t=${TOKEN}`, 'UnusableLink'],
    [`auth/reset/${TOKEN}`, 'UnusableLink'],
  ]) {
    await arrive(`koralune://${link}`);
    const stored = () => encryptedKeyValueStore.getItem(NAVIGATION_STATE_KEY);
    // Waits for the screen's name first. Otherwise the check for the token could pass on a state
    // stored before the link arrived.
    await app.waitFor(async () => expect(await stored()).toContain(name));
    expect(await stored()).not.toContain(TOKEN);
  }
});

test.each([`koralune://auth/reset#t=${TOKEN}`, 'koralune://auth/reset'])(
  'over the calculator %s waits for the PIN',
  async (link) => {
    await openApp();
    await quickExit();
    // Records what is on screen during the whole wait, so a screen that only flashes up would fail
    // the test, too.
    const seen = await watch(async () => {
      await arrive(link);
      await wait(300);
    });
    expect(seen).toMatch(ONLY_CALCULATOR);
    // The restart is given the same link, which covers a cold start behind the calculator.
    pretendLinks.startWith(link);
    expect(await restart()).toMatch(ONLY_CALCULATOR);
    await typePin();
    // Only the link with `#` carries a token; the bare one ends on the message that it doesn't
    // work.
    await appears(link.includes('#') ? 'Set a new password' : TITLE);
  },
);
