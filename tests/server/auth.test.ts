import assert from 'node:assert/strict';
import { afterEach, beforeEach, test } from 'node:test';
import { setTimeout as wait } from 'node:timers/promises';
import { type StandIn, startStandIn } from './standIn.ts';

let server: StandIn;
beforeEach(async () => {
  server = await startStandIn();
});
afterEach(() => server.close());

type Answer = {
  code?: string;
  message?: string;
  access_token?: string;
  refresh_token?: string;
  user?: { id: string; email?: string };
};

/**
 * Puts the answer's fields next to `status`, so one partial match can check both. The reply is
 * parsed as JSON whatever its status, so a route with an empty body would make this reject.
 */
async function post(path: string, body: unknown, token?: string) {
  const response = await fetch(`${server.url}/auth${path}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...(token ? { Authorization: `Bearer ${token}` } : {}) },
    body: JSON.stringify(body),
  });
  return { status: response.status, ...((await response.json()) as Answer) };
}

const matches = assert.partialDeepStrictEqual;
const amina = { email: 'amina@example.com', password: 'seven quiet lamps' };
const signIn = (password = amina.password) => post('/token?grant_type=password', { ...amina, password });
const tokenOf = (link = server.mailbox.mails.at(-1)?.link) => link?.split('#t=')[1];

/**
 * Leaves a confirmed account without a session, since /verify returns no tokens; a test that needs
 * one calls signIn next.
 */
async function signUp() {
  await post('/signup', amina);
  await post('/verify', { token: tokenOf(), password: amina.password });
}

test('a sign-up waits for its link and the chosen password', async () => {
  const answer = await post('/signup', amina);
  assert.equal(answer.access_token, undefined);
  assert.match(answer.message ?? '', /link/);
  matches(await signIn(), { status: 403, code: 'email_unconfirmed' });

  // A first wrong password leaves the link usable, so the next call succeeds with the same token.
  // That success uses the link up, and the repeat finds nothing.
  matches(await post('/verify', { token: tokenOf(), password: 'a wrong guess' }), {
    code: 'verify_failed',
  });
  matches(await post('/verify', { token: tokenOf(), password: amina.password }), { status: 200 });
  matches(await post('/verify', { token: tokenOf(), password: amina.password }), {
    code: 'token_invalid',
  });
  matches(await signIn(), {
    status: 200,
    user: { email: amina.email, app_metadata: { is_anonymous: false } },
  });
});

test('nobody learns who has an account, except its owner by mail', async () => {
  await signUp();
  const again = await post('/signup', { ...amina, password: 'other brave birds' });
  const stranger = await post('/signup', { email: 'new@example.com', password: 'other brave birds' });
  assert.deepEqual(again, stranger);
  assert.equal(server.mailbox.mails.find(({ subject }) => /already/.test(subject))?.to, amina.email);
  assert.deepEqual(await post('/recover', { email: 'nobody@example.com' }), await post('/recover', amina));
  // The second sign-up brought another password; the first one must still open the account.
  assert.equal((await signIn()).status, 200);
});

test('a refresh token works once, and its second use ends the session', async () => {
  const first = await post('/signup', { data: { provider: 'anonymous' } });
  const refresh = (refresh_token?: string) => post('/token?grant_type=refresh_token', { refresh_token });
  const second = await refresh(first.refresh_token);
  matches(second, { status: 200, user: { id: first.user?.id } });
  // The replay has to fail and take the session with it, so the second token, though unused, is
  // refused as well.
  matches(await refresh(first.refresh_token), { status: 401, code: 'refresh_token_invalid' });
  matches(await refresh(second.refresh_token), { status: 401, code: 'refresh_token_invalid' });
});

test('access tokens and links expire', async () => {
  await signUp();
  const session = await signIn();
  await post('/recover', amina);
  // One millisecond past the hour: a link made at time t is refused from t + 3,600,000 on.
  server.advance(3_600_001);
  const change = { current: amina.password, new: 'other brave birds' };
  matches(await post('/password', change, session.access_token), { status: 401, code: 'unauthorized' });
  matches(await post('/reset', { token: tokenOf(), password: change.new }), { code: 'token_invalid' });
});

test('an anonymous account keeps its id when it gets a name', async () => {
  const guest = await post('/signup', { data: { provider: 'anonymous' } });
  await post('/upgrade', amina, guest.access_token);
  await post('/verify', { token: tokenOf(), password: amina.password });
  matches((await signIn()).user, { id: guest.user?.id, email: amina.email });
});

test('a new password or a global sign-out ends the sessions on other phones', async () => {
  await signUp();
  const [here, there] = [await signIn(), await signIn()];
  const change = { current: amina.password, new: 'other brave birds' };
  matches(await post('/password', { ...change, current: 'wrong' }, here.access_token), {
    code: 'password_incorrect',
  });
  const renewed = await post('/password', change, here.access_token);
  assert.equal((await post('/email', {}, there.access_token)).status, 401);

  // Adds a session beside the renewed one, which makes the two that the global sign-out counts.
  // Those of `here` and `there` ended with the password change.
  await signIn(change.new);
  matches(await post('/logout?scope=global', { scope: 'global' }, renewed.access_token), { revoked: 2 });
  assert.equal((await post('/email', {}, renewed.access_token)).status, 401);
});

test('an address changes only through the link sent to the new one', async () => {
  await signUp();
  const { access_token } = await signIn();
  const change = { password: amina.password, newEmail: 'amina@example.org' };
  server.mailbox.on = false;
  matches(await post('/email', change, access_token), { status: 503, code: 'mail_unavailable' });
  server.mailbox.on = true;
  await post('/email', change, access_token);
  // The request alone moves nothing: until the link is opened, the old address still signs in.
  assert.equal((await signIn()).status, 200);
  assert.equal(server.mailbox.mails.at(-1)?.to, change.newEmail);
  await post('/verify', { token: tokenOf() });
  assert.equal((await signIn()).status, 400);
  assert.equal((await post('/token?grant_type=password', { ...amina, email: change.newEmail })).status, 200);
});

test('guessing a password is stopped for a while', async () => {
  await signUp();
  // Ten wrong guesses fill the limit, so the eleventh attempt is refused even with the right
  // password.
  for (let guess = 0; guess < 10; guess++) await signIn(`guess ${guess}`);
  matches(await signIn(), { status: 429, code: 'rate_limited' });
  // Exactly the length of the window, and an attempt that old no longer counts.
  server.advance(900_000);
  assert.equal((await signIn()).status, 200);
});

test('the server can be slow, refuse, or be gone', async () => {
  server.disturb({ path: '/auth', status: 503, body: { code: 'auth_busy' }, times: 1 });
  matches(await signIn(), { status: 503, code: 'auth_busy' });
  // The disturbance covered one request. This one reaches the route itself, and 400 is right
  // because nobody has signed up in this test.
  assert.equal((await signIn()).status, 400);

  server.disturb({ path: '/auth', drop: true });
  await assert.rejects(signIn());
  server.calm();

  // A refresh that nobody waits for any more must not use up the token.
  const guest = await post('/signup', { data: { provider: 'anonymous' } });
  const refresh = (signal?: AbortSignal) =>
    fetch(`${server.url}/auth/token?grant_type=refresh_token`, {
      method: 'POST',
      body: JSON.stringify({ refresh_token: guest.refresh_token }),
      signal,
    });
  // The caller gives up after 50 ms of a 300 ms delay. Waiting 400 ms more lets the delay run out,
  // so a token used up late would show as a failure in the last line.
  server.disturb({ path: '/auth', delay: 300, times: 1 });
  await assert.rejects(refresh(AbortSignal.timeout(50)));
  await wait(400);
  assert.equal((await refresh()).status, 200);
});
