import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Page } from 'playwright-core';
import { hashPassword } from '../server/accounts.ts';
import { type App, openApp } from './app.ts';
import { press, sees } from './hands.ts';

const EMAIL = 'grace@example.com';
const OLD_PASSWORD = 'mango river 47';
const NEW_PASSWORD = 'quiet lamps at dusk';

/**
 * The exact match keeps 'Password' from also finding 'Confirm password'. Where several fields
 * share a label, the last one in the page is filled.
 */
const type = (page: Page, label: string, text: string) => page.getByLabel(label, { exact: true }).last().fill(text);

async function setUpPhone(page: Page) {
  await sees(page, 'Set up my phone');
  await press(page, 'Finish');
  await sees(page, 'Record what happened');
}

/**
 * Needs the sign-in form to be open already, and returns only after the app has confirmed the
 * sign-in.
 */
async function signIn(page: Page, password: string) {
  await type(page, 'Email', EMAIL);
  await type(page, 'Password', password);
  await press(page, 'Sign In');
  await sees(page, 'Signed in');
}

/** The link of the newest mail, opened on the phone that it was meant for. */
async function openMailedLink(app: App) {
  // An empty mailbox ends at the assertion below instead of in a destructuring error. Callers
  // first wait for the screen that answers their request, or the newest mail could still be an
  // earlier one.
  const { link } = app.server.mailbox.mails.at(-1) ?? {};
  assert.ok(link);
  await app.openLink(link);
}

test('from no account to one on two phones, and out again everywhere', async () => {
  await using app = await openApp();
  const { page, server } = app;

  // Without a server the phone alone will do.
  server.disturb({ path: '/auth', drop: true });
  await press(page, 'Continue without an account');
  await press(page, 'I understand');
  await setUpPhone(page);

  server.calm();
  // Measures how far down the help button's text sits, to show that the change from unconnected to
  // connected moves nothing above it.
  const place = async () => (await page.getByText('Immediate Help').first().boundingBox())?.y;
  const before = await place();
  await press(page, 'Saved on this phone only');
  await press(page, 'Connect without an account');
  await sees(page, 'Connected without an account');
  assert.equal(await place(), before);

  await app.openLink('koralune://auth/sign-up');
  await type(page, 'Email', EMAIL);
  await type(page, 'Password', OLD_PASSWORD);
  await type(page, 'Confirm password', OLD_PASSWORD);
  await press(page, 'Create account');
  await sees(page, 'Check your email');

  await openMailedLink(app);
  await type(page, 'Password you chose', OLD_PASSWORD);
  // The first press only brings up the question. The button that answers it has the same name,
  // hence the second press below.
  await press(page, 'Confirm your email');
  await sees(page, 'Confirm this email address?');
  await press(page, 'Confirm your email');
  await sees(page, 'Email confirmed');
  await app.openLink('koralune://auth/sign-in');
  await signIn(page, OLD_PASSWORD);

  // The shared server makes this a second phone, while its own browser profile keeps its storage
  // apart. It is disposed of before the first app, which owns the server and closes it.
  await using second = await openApp({ server });
  await press(second.page, 'Sign in');
  await press(second.page, 'I understand');
  await signIn(second.page, OLD_PASSWORD);
  await setUpPhone(second.page);

  await app.openLink('koralune://settings');
  await press(page, `Account. ${EMAIL}`);
  await sees(page, 'Confirmed');
  // Two forms here ask for the current password. The first changes the password, so the helper,
  // which takes the last, would fill the wrong one; further down it is used for the address form.
  await page.getByLabel('Current password').first().fill(OLD_PASSWORD);
  await type(page, 'New password', NEW_PASSWORD);
  await type(page, 'Confirm new password', NEW_PASSWORD);
  await press(page, 'Change password');
  await sees(page, 'Your other devices were signed out. This phone stays signed in.');

  // The other phone learns of it when it asks for something, and keeps what is on it until then.
  await second.openLink('koralune://settings');
  await press(second.page, `Account. ${EMAIL}`);
  await type(second.page, 'New email address', 'joy@example.com');
  // The new password is the right one by now, so the refusal can only come from the ended session.
  await type(second.page, 'Current password', NEW_PASSWORD);
  await press(second.page, 'Send confirmation link');
  await sees(second.page, 'Sign in again to continue.');

  await page.goBack();
  await press(page, 'Sign out of all devices. Ends every session of this account');
  await press(page, 'Sign out everywhere');
  await sees(page, 'Start in private');
  // A restart keeps the browser profile, so this shows that the sign-out holds in what the phone
  // stored and not just on the screen.
  await app.restart();
  await sees(app.page, 'Start in private');
  assert.deepEqual([...app.errors, ...second.errors], []);
});

test('whoever began without an account gets one from Settings, with the name she typed, and is back there', async () => {
  await using app = await openApp();
  const { page } = app;
  await press(page, 'Continue without an account');
  await press(page, 'I understand');
  await setUpPhone(page);
  await app.openLink('koralune://settings');
  await press(page, 'Account. Sign in or create an account');
  await press(page, 'Create account');
  await type(page, 'Full name', 'Grace');
  await type(page, 'Email', EMAIL);
  await type(page, 'Password', OLD_PASSWORD);
  await type(page, 'Confirm password', OLD_PASSWORD);
  await press(page, 'Create account');
  await sees(page, 'Check your email');

  await openMailedLink(app);
  await type(page, 'Password you chose', OLD_PASSWORD);
  await press(page, 'Confirm your email');
  // Answers the question that the first press raised.
  await press(page, 'Confirm your email');
  await press(page, 'Continue');
  // Address and name together show that she is back in Settings and that the name from the sign-up
  // form reached the account.
  await sees(page, EMAIL);
  await sees(page, 'Grace');
  assert.deepEqual(app.errors, []);
});

test('a guest who signs in to an older account is back in Settings, and a new password leads there, too', async () => {
  await using app = await openApp();
  const { page, server } = app;
  // Created directly on the server, without the sign-up form, so the account exists before the
  // guest asks for a reset.
  server.accounts.create({ email: EMAIL, password: await hashPassword(OLD_PASSWORD) });
  await press(page, 'Continue without an account');
  await press(page, 'I understand');
  await setUpPhone(page);
  await app.openLink('koralune://settings');
  await press(page, 'Account. Sign in or create an account');
  await press(page, 'Forgot password?');
  await type(page, 'Email', EMAIL);
  await press(page, 'Send reset link');
  await sees(page, 'If that address has an account and email is switched on');

  await openMailedLink(app);
  await type(page, 'New password', NEW_PASSWORD);
  await type(page, 'Confirm new password', NEW_PASSWORD);
  await press(page, 'Set new password');
  // The browser itself tries again when a line breaks.
  server.disturb({ path: '/auth/reset', lose: true });
  await press(page, 'Change password');
  await sees(page, 'No answer came');
  server.calm();
  // Nothing is typed again here: after the lost answer the form must still hold both passwords and
  // the link must still be usable.
  await press(page, 'Set new password');
  await press(page, 'Change password');
  await sees(page, 'Try your new password');
  await press(page, 'Sign in');
  await signIn(page, NEW_PASSWORD);
  await sees(page, EMAIL);
  assert.deepEqual(app.errors, []);
});

test('a forgotten password is replaced by a mailed link, which works once', async () => {
  await using app = await openApp();
  const { page, server } = app;
  server.accounts.create({ email: EMAIL, password: await hashPassword(OLD_PASSWORD) });

  await press(page, 'Sign in');
  await press(page, 'I understand');
  await press(page, 'Forgot password?');
  await type(page, 'Email', ` ${EMAIL.toUpperCase()} `);
  await press(page, 'Send reset link');
  await sees(page, 'If that address has an account and email is switched on');

  const { link = '' } = server.mailbox.mails.at(-1) ?? {};
  // Both rounds use the same link and the same new password, so the different outcome can only
  // come from the link having been used.
  for (const outcome of ['Password changed', 'This link is old or was already used']) {
    await app.openLink(link);
    await type(page, 'New password', NEW_PASSWORD);
    await type(page, 'Confirm new password', NEW_PASSWORD);
    await press(page, 'Set new password');
    await press(page, 'Change password');
    await sees(page, outcome);
  }
});

test('in large type the answer to a form is seen, and moves no button away', async () => {
  await using app = await openApp({ path: '/?fontScale=2', size: { width: 320, height: 640 } });
  const { page } = app;
  await press(page, 'Sign in');
  await press(page, 'I understand');
  await type(page, 'Email', EMAIL);
  await type(page, 'Password', OLD_PASSWORD);
  // A missing button gives NaN, which makes the final comparison false, so the test fails instead
  // of passing on nothing.
  const top = async (name: string) =>
    (await page.getByRole('button', { name, exact: true }).last().boundingBox())?.y ?? Number.NaN;
  // The distance between two buttons stays the same when the page scrolls to show the answer, but
  // grows if the answer pushes them apart.
  const distance = async () => (await top('Continue without an account')) - (await top('Sign In'));
  const before = await distance();
  // No account was created on this server, so any password is refused.
  await press(page, 'Sign In');
  const answer = page.getByText('The email or password is not right.').last();
  await answer.waitFor();
  await page.waitForTimeout(600);
  const { y, height } = (await answer.boundingBox()) ?? { y: Number.NaN, height: 0 };
  // Both edges must lie inside the window, which is 640 high, so an answer that is only partly
  // scrolled into view fails.
  assert.ok(y > 0 && y + height <= 640, `seen from ${y} to ${y + height}`);
  assert.ok(Math.abs((await distance()) - before) < 1);
});

test('on a small phone a refused password leaves the page where it was', async () => {
  await using app = await openApp({ size: { width: 360, height: 640 } });
  const { page } = app;
  await press(page, 'Sign in');
  await press(page, 'I understand');
  await type(page, 'Email', EMAIL);
  await type(page, 'Password', OLD_PASSWORD);
  const place = () => page.getByRole('button', { name: 'Sign In', exact: true }).last().boundingBox();
  // While the shield against second taps is up, the test's own tap would scroll the page in search of the button.
  await page.waitForTimeout(600);
  const before = await place();
  await press(page, 'Sign In');
  await page.getByText('The email or password is not right.').last().waitFor();
  await page.waitForTimeout(600);
  // Unlike the test above, this compares the place in the window itself, so even a scroll would
  // fail it.
  assert.deepEqual(await place(), before);
});
