// When the phone has closed the app, it opens where its person left off, and never where somebody else did.
import { pretendLinks } from 'tests/phone/links';
import { standInForTests } from 'tests/server/inJest';
import { app, appears, close, connectTo, openApp, press, restart, setUpPhone, type, wait, words } from 'tests/wholeApp';
import type * as Later from '~/features/session/laterConnection';

const server = standInForTests();
const amina = { email: 'amina@example.com', password: 'seven quiet lamps' };
const wanjiru = { email: 'wanjiru@example.com', password: 'other brave birds' };
const SETTINGS = 'Change phone setup';

beforeEach(async () => {
  await setUpPhone();
  await connectTo(server.current);
});
afterEach(close);

/**
 * Wrapped in act, so that the screens have taken in the link before the test goes on.
 */
const arrive = (link: string) => app.act(() => pretendLinks.arrive(link));

test('a connection that comes by itself leaves a guest her place', async () => {
  await app.persistLocalGuestSession();
  await openApp();
  await arrive('koralune://settings');
  await appears(SETTINGS);
  // Only the type is imported at the top. Required here, the module is the one the registry holds
  // now, after the app has opened.
  const { connectAsChosen } = require('~/features/session/laterConnection') as typeof Later;
  await app.act(async () => expect(await connectAsChosen()).toBe(true));
  // The hook saves the place without anybody awaiting it, so the writing gets a moment before the
  // restart.
  await wait(50);
  await restart(() => appears(SETTINGS));
});

// Both accounts are made before the app opens, and the first one then signs in and leaves Settings
// as the place. The second signs in from inside the app, which must not hand that place on.
test('whoever signs in after somebody else begins on Home', async () => {
  server.current.mailbox.on = false;
  for (const account of [amina, wanjiru]) await app.authClient.signUp(account);
  await app.authClient.signInWithPassword(amina);
  await openApp();
  await arrive('koralune://settings');
  await appears(SETTINGS);
  await arrive('koralune://auth/sign-in');
  await appears('Sign In');
  await type('Email', wanjiru.email);
  await type('Password', wanjiru.password);
  await press('Sign In');
  await appears('Immediate Help');
  // Looked for only once Home has appeared. Earlier, its absence could just mean that nothing had
  // been drawn yet.
  expect(words()).not.toContain(SETTINGS);
});
