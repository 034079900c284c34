import { phone } from 'tests/phone';
import { standInForTests } from 'tests/server/inJest';
import * as diagnostics from '~/core/diagnostics/privacyDiagnostics';
import { SESSION_SPARE_KEY } from '~/core/storage/storageKeys';
import { authClient, setAuthMailLocale } from './authClient';
import { getAuthErrorMessage, isAuthNetworkError, shouldUseLocalGuestForAnonymousAuthError } from './authErrors';
import { renewSpareSession } from './storedSession';

// Only the three log functions are replaced; the rest of the module stays real. The last test
// reads their recorded calls.
jest.mock('~/core/diagnostics/privacyDiagnostics', () => ({
  ...jest.requireActual('~/core/diagnostics/privacyDiagnostics'),
  devPrivacyInfo: jest.fn(),
  devPrivacyWarn: jest.fn(),
  devPrivacyError: jest.fn(),
}));

/**
 * The key of the stored session in `phone.secureItems`. Tests delete or overwrite this entry
 * directly to imitate a lost or damaged record.
 */
const RECORD = 'default/koralune_auth_koralune_local_auth_session';
const MINUTE = 60_000;
const amina = { email: 'amina@example.com', password: 'seven quiet lamps' };
const server = standInForTests();

/** For the phone and the server alike. */
let ahead = 0;
/**
 * Moves the clock without firing timers: a token can grow old this way, but a pending time limit
 * doesn't run out.
 */
const pass = (milliseconds: number) => {
  ahead += milliseconds;
};
/**
 * Taken before any spy is set. A mock that called `Date.now` itself would call itself without end;
 * the same goes for `later` and `setTimeout`.
 */
const now = Date.now;
const later = globalThis.setTimeout;
const wait = (milliseconds: number) => new Promise((resolve) => later(resolve, milliseconds));

/** The app's time limits come a hundred times sooner; the server's own delays stay as they are. */
function hurry() {
  // A limit of 5,000 ms fires after 50 ms. Timers set before this call keep their full length, so
  // its place within a test matters.
  jest
    .spyOn(globalThis, 'setTimeout')
    .mockImplementation(((work: () => void, ms = 0) => later(work, ms / 100)) as typeof setTimeout);
}

beforeEach(async () => {
  ahead = 0;
  jest.spyOn(Date, 'now').mockImplementation(() => now() + ahead);
  // Signs out before `seen` is emptied, so that a request made by signing out isn't counted in the
  // test.
  await authClient.signOut();
  server.current.accounts.all.clear();
  server.current.seen.length = 0;
});
afterEach(() => jest.restoreAllMocks());

/**
 * Reads the newest mail at the moment of the call: a link ending in `#t=abc` gives `abc`. Without
 * a mail or link the result is an empty string.
 */
const tokenOf = () => server.current.mailbox.mails.at(-1)?.link?.split('#t=')[1] ?? '';
const getSession = async () => (await authClient.getSession()).data.session;
const refreshes = () => server.current.seen.filter(({ path }) => path === '/auth/token').length;

async function signInAnonymously() {
  const { data } = await authClient.signInAnonymously();
  if (!data.session) throw new Error('no session');
  // Clears the sign-in's own request, so later checks of `seen` and `refreshes` start from zero.
  server.current.seen.length = 0;
  return data.session;
}

/**
 * Leaves a confirmed account but nobody signed in, because `verifyEmail` returns no session. Tests
 * that need one sign in afterwards.
 */
async function signUp() {
  await authClient.signUp(amina);
  await authClient.verifyEmail(tokenOf(), amina.password);
}

test('an account from its first mail to its last password', async () => {
  setAuthMailLocale('sw');
  const created = await authClient.signUp({ ...amina, data: { full_name: 'Amina' } });
  expect(created).toEqual({ data: { session: null, checkEmail: true }, error: null });
  expect(server.current.mailbox.mails.at(-1)?.locale).toBe('sw');
  expect((await authClient.signInWithPassword(amina)).error).toMatchObject({ code: 'email_unconfirmed', status: 403 });
  // Verifying without the password fails and must not use up the token: the next line succeeds
  // with the same mail.
  expect((await authClient.verifyEmail(tokenOf())).error).toMatchObject({ code: 'verify_failed' });
  expect(await authClient.verifyEmail(tokenOf(), amina.password)).toEqual({ data: null, error: null });

  const { data } = await authClient.signInWithPassword(amina);
  expect(data.user).toMatchObject({ email: amina.email, user_metadata: { full_name: 'Amina' } });
  expect(await getSession()).toEqual(data.session);

  await authClient.changeEmail(amina.password, 'amina@example.org');
  await authClient.verifyEmail(tokenOf());
  // The change hands out a new session, which must replace the stored one. The id stays the same
  // through the new address and the new password.
  const changed = await authClient.changePassword(amina.password, 'other brave birds');
  expect(changed.data.user).toMatchObject({ id: data.user?.id, email: 'amina@example.org' });
  expect(await getSession()).toEqual(changed.data.session);

  await authClient.recoverPassword('amina@example.org');
  expect((await authClient.resetPassword(tokenOf(), 'seven quiet lamps')).error).toBeNull();
  // A reset token works once. The next request sends another mail, and `tokenOf` then finds a
  // fresh token.
  expect((await authClient.resetPassword(tokenOf(), 'seven quiet lamps')).error).toMatchObject({
    code: 'token_invalid',
  });
  const sent = await authClient.resetPasswordForEmail('amina@example.org', 'https://example.org/reset');
  expect(sent).toEqual({ data: {}, error: null });
  expect((await authClient.resetPassword(tokenOf(), amina.password)).error).toBeNull();
});

test('an anonymous account keeps its id when it gets a name, at once or by mail', async () => {
  expect((await authClient.upgradeGuest(amina)).error).toMatchObject({ status: 401 });
  // The client itself refuses when there is no session: the 401 comes without any request having
  // been sent.
  expect(server.current.seen).toEqual([]);
  const guest = await signInAnonymously();
  expect((await authClient.upgradeGuest(amina)).data).toEqual({
    session: null,
    checkEmail: true,
  });
  // While the mail is unanswered, the guest keeps the old session untouched. With the mailbox off,
  // the same upgrade takes effect at once and replaces that session.
  expect(await getSession()).toEqual(guest);
  server.current.mailbox.on = false;
  const { data } = await authClient.upgradeGuest(amina);
  server.current.mailbox.on = true;
  expect(data.session?.user).toMatchObject({ id: guest.user.id, email: amina.email });
  expect(await getSession()).toEqual(data.session);
});

// Each row gives a disturbance and what must follow: the error's fields, whether it counts as a
// network failure, and whether the app may fall back to a local guest. Incomplete answers with
// status 200 allow the fallback, while a 404 or an invalid request doesn't.
test.each([
  ['is unreachable', { drop: true }, { network: true, guest: true }],
  ['is too slow', { delay: 400 }, { message: 'Request timed out', network: true, guest: true }],
  ['is busy', { status: 503, body: { code: 'auth_busy' } }, { status: 503, guest: true }],
  ['lies elsewhere', { status: 404, body: {} }, { status: 404, guest: false }],
  ['refuses', { status: 400, body: { msg: 'Invalid signup payload' } }, { status: 400, guest: false }],
  [
    'switched it off',
    { status: 422, body: { error: 'Anonymous sign-ins are disabled' } },
    { status: 422, guest: true },
  ],
  ['forgot a token', { status: 200, body: { access_token: 'a', user: { id: '1' } } }, { guest: true }],
  ['forgot whose it is', { status: 200, body: { access_token: 'a', refresh_token: 'b' } }, { guest: true }],
  ['sends a list', { status: 200, body: [1] }, { guest: true }],
])('a start without an account when the server %s', async (_, disturbance, expected) => {
  // Splits the two yes-or-no expectations from the error fields. A row without `network` expects
  // false, and `message` or `status` is checked only where a row names it.
  const { network = false, guest, ...failure }: { network?: boolean; guest: boolean } = expected;
  hurry();
  server.current.disturb({ path: '/auth', ...disturbance });
  const { data, error } = await authClient.signInAnonymously();
  expect(data).toEqual({ session: null, user: null });
  expect(error).toMatchObject(failure);
  expect(isAuthNetworkError(error)).toBe(network);
  expect(shouldUseLocalGuestForAnonymousAuthError(error)).toBe(guest);
  expect(await getSession()).toBeNull();
});

// Shows how an error is read from a raw answer. Unreadable text with a 502 falls back to the
// status text, and `error_description` is preferred to `error`, which serves as the code. An empty
// `msg` still wins over `message`, and the numeric code 7 is passed over for `error_code`.
test.each([
  [
    '<html>Welcome to this hotel</html>',
    { status: 200 },
    { message: 'Authentication response could not be read', status: 200 },
  ],
  ['<html>down</html>', { status: 502, statusText: 'Bad Gateway' }, { message: 'Bad Gateway', status: 502 }],
  ['{"error":"old","error_description":"Too old"}', { status: 400 }, { message: 'Too old', code: 'old' }],
  ['{"msg":"","message":"never","code":7,"error_code":"e"}', { status: 400 }, { message: '', code: 'e' }],
  ['null', { status: 200 }, { message: 'Auth response did not include a complete session' }],
])('the answer %s %j', async (body, init, failure) => {
  jest.spyOn(globalThis, 'fetch').mockResolvedValueOnce(new Response(body, init));
  expect((await authClient.signInWithPassword(amina)).error).toMatchObject(failure);
});

test('an answer that breaks off counts as no connection', async () => {
  // The headers arrived and `ok` is true, yet reading the body fails. The client must not take
  // this for an answer from the server.
  const broken = { ok: true, text: () => Promise.reject(new TypeError('terminated')) };
  jest.spyOn(globalThis, 'fetch').mockResolvedValueOnce(broken as never);
  const { error } = await authClient.signInWithPassword(amina);
  expect(getAuthErrorMessage(error)).toMatch(/^No connection/);
});

test('a session is renewed in its last minute, once for all who ask', async () => {
  const first = await signInAnonymously();
  // At 58 minutes 58 seconds the token is still used. Another 2.5 seconds bring it to 59 minutes
  // and half a second, inside the last minute of its hour.
  pass(59 * MINUTE - 2000);
  expect(await getSession()).toEqual(first);
  expect(refreshes()).toBe(0);
  pass(2500);
  // Both calls start before either has finished, so they must share one request. Two separate
  // renewals would show up as 2 in `refreshes`.
  const [second, same] = await Promise.all([getSession(), getSession()]);
  expect(second?.access_token).not.toBe(first.access_token);
  expect(same).toEqual(second);
  expect(refreshes()).toBe(1);
  expect(await getSession()).toEqual(second);
});

// A session ends only when the answer says that the session itself is over. The code outweighs the
// status: a 500 with `refresh_token_invalid` ends it, while a 403 saying "Invalid token" leaves it
// alone.
test.each([
  ['stays', 'is unreachable', { drop: true }],
  ['stays', 'is too slow', { delay: 400 }],
  ['stays', 'fails', { status: 500, body: {} }],
  ['stays', 'sends garbage', { status: 200, body: { hello: 1 } }],
  ['stays', 'refuses the app', { status: 403, body: { message: 'Invalid token' } }],
  ['stays', 'wants us to wait', { status: 429, body: { code: 'rate_limited' } }],
  ['ends', 'says it is over', { status: 500, body: { code: 'refresh_token_invalid' } }],
  ['ends', 'does not know it', { status: 400, body: { msg: 'Invalid Refresh Token: Not Found' } }],
  ['ends', 'took it back', { status: 403, body: { message: 'Session revoked' } }],
])('a session due for renewal %s when the server %s', async (fate, _, disturbance) => {
  const session = await signInAnonymously();
  pass(60 * MINUTE);
  // Disturbs one request only, so the last check can show that a session that stayed is renewed at
  // the next attempt.
  server.current.disturb({ path: '/auth', ...disturbance, times: 1 });
  hurry();
  expect(await getSession()).toEqual(fate === 'stays' ? session : null);
  expect(await authClient.hasStoredSession()).toBe(fate === 'stays');
  if (fate === 'stays') expect((await getSession())?.access_token).not.toBe(session.access_token);
});

test('a renewal that comes too late brings nobody back', async () => {
  await signUp();
  const startRenewal = async () => {
    await signInAnonymously();
    pass(60 * MINUTE);
    server.current.disturb({ path: '/auth/token', delay: 1000, times: 1 });
    const late = getSession();
    // Gives the renewal time to leave the phone, while its answer takes a second. What follows
    // therefore happens between request and answer.
    await wait(20);
    // The promise is wrapped in an object because an async function waits for a promise it
    // returns. Returned bare, the renewal would be over before the test could overtake it.
    return { late };
  };

  const overtaken = await startRenewal();
  const { data } = await authClient.signInWithPassword(amina);
  // Whoever waited for the overtaken renewal gets the session of the newer sign-in, not the
  // renewed anonymous one.
  expect(await overtaken.late).toEqual(data.session);
  expect(await getSession()).toEqual(data.session);

  const orphaned = await startRenewal();
  // Called after the renewal has started, so that timers already set for it keep their full
  // length.
  hurry();
  await authClient.signOut();
  expect(await orphaned.late).toBeNull();
  expect(await authClient.hasStoredSession()).toBe(false);
});

test('a renewed session that the phone cannot store is tried again, and lasts for this run', async () => {
  const first = await signInAnonymously();
  pass(60 * MINUTE);
  // One failed write must be made good: the record holds the second refresh token by the time
  // `getSession` returns.
  phone.fail('secureStore.set', new Error('busy'), { times: 1 });
  const second = await getSession();
  expect(phone.secureItems.get(RECORD)).toContain(second?.refresh_token);
  pass(60 * MINUTE);
  phone.fail('secureStore.set', new Error('broken'));
  // With each write failing, the third session lives in memory while the record still holds the
  // second. Once the phone has healed, the next `getSession` stores the third.
  const third = await getSession();
  expect([first.access_token, second?.access_token]).not.toContain(third?.access_token);
  expect(await getSession()).toEqual(third);
  expect(phone.secureItems.get(RECORD)).toContain(second?.refresh_token);
  phone.heal();
  expect(await getSession()).toEqual(third);
  expect(phone.secureItems.get(RECORD)).toContain(third?.refresh_token);
  phone.fail('secureStore.set', new Error('broken'));

  await signUp();
  expect((await authClient.signInWithPassword(amina)).error).toBeNull();
  expect((await getSession())?.user.email).toBe(amina.email);
  // A sign-in succeeds even when it can't be stored, but the earlier record must go. Left in
  // place, it would bring back the anonymous user at the next start.
  expect(phone.secureItems.has(RECORD)).toBe(false);
});

test.each(['keystore.find', 'keystore.use'])(
  'a session outlives a keystore that loses it for a moment, and never comes back once it has ended: %s',
  async (habit) => {
    // Asks for the session while the keystore fails and ignores the error, so that `heal` runs in
    // any case.
    const busyForAMoment = async () => {
      phone.fail(habit, new Error('busy'));
      await getSession().catch(() => undefined);
      phone.heal();
    };
    await signInAnonymously();
    pass(60 * MINUTE);
    const session = await getSession();
    await busyForAMoment();
    expect(await getSession()).toEqual(session);
    expect(phone.secureItems.get(RECORD)).toContain(session?.refresh_token);
    // The session also has a spare copy among the plain key values, and the refresh token must not
    // be readable there.
    expect(JSON.stringify([...phone.keyValues])).not.toContain(session?.refresh_token);
    await authClient.signOut();
    await busyForAMoment();
    // After signing out, another keystore failure must not make the client fall back to a spare
    // copy of the ended session.
    expect(await getSession()).toBeNull();
  },
);

test.each([
  ['neither remove the older copy nor store the new one', ['keyValueStore.remove', 'keyValueStore.set']],
  ['not store the copy', ['keyValueStore.set']],
])('a store that could for a moment %s has the right one soon', async (_, operations) => {
  const last = await signInAnonymously();
  // Each operation fails once, during the second sign-in, when a copy of the first session already
  // exists.
  for (const operation of operations) phone.fail(operation, new Error('busy'), { times: 1 });
  const session = await signInAnonymously();
  expect(session.user.id).not.toBe(last.user.id);
  // Gives the client an occasion to repeat the failed copying. Deleting the main record then
  // forces a read from the copy, which must hold the newer session.
  await getSession();
  phone.secureItems.delete(RECORD);
  expect(await getSession()).toEqual(session);
});

test('a session that the app was closed before copying is copied after the next start', async () => {
  const session = await signInAnonymously();
  phone.keyValues.delete(SESSION_SPARE_KEY);
  // Writes the missing copy from the main record. Removing that record afterwards proves that the
  // copy alone is enough.
  await renewSpareSession();
  phone.secureItems.delete(RECORD);
  expect(await getSession()).toEqual(session);
});

// An unreadable record is removed. A readable one that names another provider signs nobody in
// either, but stays where it is.
test.each([
  ['not JSON', false],
  ['{"provider":"other","session":{}}', true],
])('a stored record that is %s signs nobody in', async (text, stays) => {
  phone.secureItems.set(RECORD, text);
  expect(await getSession()).toBeNull();
  expect(phone.secureItems.has(RECORD)).toBe(stays);
});

// The person is signed out on the phone whatever becomes of the server's answer, and no error is
// reported.
test.each([
  ['reachable', {}],
  ['gone', { drop: true }],
  ['slow', { delay: 200 }],
])('signing out works with a server that is %s', async (_, disturbance) => {
  await signInAnonymously();
  server.current.disturb({ path: '/auth/logout', ...disturbance });
  hurry();
  expect(await authClient.signOut()).toEqual({ data: null, error: null });
  expect(await getSession()).toBeNull();
});

test('signing out works with a store that is busy for a moment', async () => {
  await signInAnonymously();
  phone.fail('keyValueStore.remove', new Error('busy'), { times: 1 });
  expect(await authClient.signOut()).toEqual({ data: null, error: null });
  expect(await getSession()).toBeNull();
});

test('a phone that cannot remove the session leaves it alive on the server, too', async () => {
  await signInAnonymously();
  phone.fail('secureStore.remove', new Error('keystore busy'));
  expect((await authClient.signOut()).error).not.toBeNull();
  phone.heal();
  // No request was sent, so the server still knows the session that the phone couldn't remove. The
  // upgrade after healing proves that it works; ending it on the server first would leave a dead
  // session on the phone.
  expect(server.current.seen).toEqual([]);
  expect((await authClient.upgradeGuest(amina)).error).toBeNull();
});

test('signing out everywhere needs the word of the server', async () => {
  // Without a session there is nothing to prove who asks, so the client reports the sign-out as
  // unconfirmed and sends nothing.
  expect((await authClient.signOut({ scope: 'global' })).error).toMatchObject({ code: 'logout_not_confirmed' });
  expect(server.current.seen).toEqual([]);
  await signUp();
  const elsewhere = await authClient.signInWithPassword(amina);
  const { data } = await authClient.signInWithPassword(amina);
  // A 200 alone is no confirmation: with `revoked: 0`, as with a lost connection, the error is
  // reported and the person stays signed in.
  for (const disturbance of [{ drop: true }, { status: 200, body: { revoked: 0 } }]) {
    server.current.disturb({ path: '/auth/logout', ...disturbance, times: 1 });
    expect((await authClient.signOut({ scope: 'global' })).error).not.toBeNull();
    expect((await getSession())?.user).toEqual(data.user);
  }
  expect((await authClient.signOut({ scope: 'global' })).error).toBeNull();
  expect(await getSession()).toBeNull();
  // Puts the session from the other sign-in into the phone's record by hand. The 401 shows that
  // the global sign-out ended that one too.
  phone.secureItems.set(RECORD, JSON.stringify({ provider: 'local', session: elsewhere.data.session }));
  expect((await authClient.changeEmail(amina.password, 'a@example.org')).error).toMatchObject({ status: 401 });
});

describe('an answer that got lost', () => {
  // With `lose` the server carries out the request and only its answer disappears. With `drop`,
  // used elsewhere, the client has no such effect to discover afterwards.
  const lose = (path: string) => server.current.disturb({ path, lose: true, times: 1 });
  // The first attempt must fail as a network error; the result of the identical second one is
  // returned for the test to judge.
  const lostOnce = async <Result extends { error: unknown }>(path: string, ask: () => Promise<Result>) => {
    lose(path);
    expect(isAuthNetworkError((await ask()).error)).toBe(true);
    return ask();
  };

  test('to signing out everywhere counts once the server refuses a new token', async () => {
    await signUp();
    await authClient.signInWithPassword(amina);
    lose('/auth/logout');
    // One call is enough here: after the lost answer the client asks for a new token, and the
    // server's refusal proves that the sessions have ended.
    expect(await authClient.signOut({ scope: 'global' })).toEqual({ data: null, error: null });
    expect(await authClient.hasStoredSession()).toBe(false);

    await authClient.signInWithPassword(amina);
    // Now that follow-up question fails as well, so the first call can't know the outcome. The
    // second call finds the session ended and counts it as success.
    server.current.disturb({ path: '/auth/token', drop: true, times: 1 });
    const { error } = await lostOnce('/auth/logout', () => authClient.signOut({ scope: 'global' }));
    expect([error, await authClient.hasStoredSession()]).toEqual([null, false]);
  });

  test('to signing out everywhere is not what ended a session that ends for another reason', async () => {
    await signUp();
    await authClient.signInWithPassword(amina);
    // Ends the sessions on the server without any sign-out from the phone. No earlier attempt lost
    // its answer, so the 401 must be reported as an error.
    for (const account of server.current.accounts.all.values()) server.current.accounts.endSessionsOf(account);
    expect((await authClient.signOut({ scope: 'global' })).error).toMatchObject({ status: 401 });
  });

  test('to a new name for an anonymous account does not keep the name from it', async () => {
    const guest = await signInAnonymously();
    server.current.mailbox.on = false;
    // The first attempt has already given the account its address. The repeated one must not be
    // refused because that address is taken, and the id must still be the guest's.
    const { data } = await lostOnce('/auth/upgrade', () => authClient.upgradeGuest(amina));
    server.current.mailbox.on = true;
    expect(data).toMatchObject({ session: { user: { id: guest.user.id, email: amina.email } } });
  });
});

test('a guest’s account counts as made when the answer leaves out whose it is, and keeps the name', async () => {
  const guest = await signInAnonymously();
  // The answer has tokens but no user. The client fills the gap with the guest's id and the
  // submitted address and name, and marks the account as no longer anonymous.
  server.current.disturb({ path: '/auth/upgrade', status: 200, body: { access_token: 'a', refresh_token: 'b' } });
  const { data } = await authClient.upgradeGuest({ ...amina, data: { full_name: 'Amina' } });
  expect(data.session?.user).toMatchObject({
    id: guest.user.id,
    email: amina.email,
    app_metadata: { is_anonymous: false },
    user_metadata: { full_name: 'Amina' },
  });
});

describe('a phone whose clock is wrong', () => {
  /** Only the phone's: the server keeps its own time. */
  const setClock = (hours: number) =>
    jest.spyOn(Date, 'now').mockImplementation(() => now() + ahead + hours * 60 * MINUTE);
  beforeEach(() => {
    // Gives the server a clock without the phone's error. `pass` still moves both, so real time
    // goes by equally for them.
    server.current.clock.now = () => now() + ahead;
  });

  // Age must be measured from the phone's own clock at sign-in. Compared with the server's time, a
  // phone two hours ahead would find a new token expired, and one two hours behind would renew it
  // two hours late.
  test.each([2, -2])('by %s hours renews no token before its time', async (hours) => {
    setClock(hours);
    const first = await signInAnonymously();
    pass(50 * MINUTE);
    expect([await getSession(), refreshes()]).toEqual([first, 0]);
    pass(10 * MINUTE);
    expect([(await getSession())?.access_token === first.access_token, refreshes()]).toEqual([false, 1]);
  });

  test('and is put right does not keep anybody from getting an account', async () => {
    // The phone runs 54 minutes ahead at sign-in. After 61 minutes and the correction, its clock
    // shows only 7 minutes more than at sign-in, so the token looks fresh though its hour is over.
    // The upgrade must succeed all the same.
    setClock(0.9);
    await signInAnonymously();
    pass(61 * MINUTE);
    setClock(0);
    expect((await authClient.upgradeGuest(amina)).error).toBeNull();
  });
});

test('a session is discarded only for the user it belongs to', async () => {
  const { user } = await signInAnonymously();
  // A different user id leaves the session in place, which the next line proves by discarding it
  // with the right one.
  expect(await authClient.discardStoredSession('somebody else')).toBe(false);
  expect(await authClient.discardStoredSession(user.id)).toBe(true);
  expect(await getSession()).toBeNull();
});

test('whatever fails, no token, address or password is ever logged', async () => {
  const consoles = (['log', 'info', 'warn', 'error', 'debug'] as const).map((name) =>
    jest.spyOn(console, name).mockImplementation(() => {}),
  );
  await signUp();
  const { data } = await authClient.signInWithPassword(amina);
  const secrets = [amina.email, amina.password, data.session?.access_token, data.session?.refresh_token];
  pass(60 * MINUTE);
  // The store's error and the server's message both carry secrets on purpose, so logging either
  // text unfiltered would be caught.
  phone.fail('secureStore.set', new Error(`cannot write ${data.session?.refresh_token}`));
  server.current.disturb({ path: '/auth', status: 500, body: { message: secrets.join(' ') }, times: 2 });
  await getSession();
  await authClient.signOut();
  const { devPrivacyInfo, devPrivacyWarn, devPrivacyError } = jest.mocked(diagnostics);
  const notes = [devPrivacyInfo, devPrivacyWarn, devPrivacyError, ...consoles].flatMap(({ mock }) => mock.calls);
  // Without this check, the loop below would also pass if nothing had been logged at all.
  expect(notes.length).toBeGreaterThan(0);
  for (const secret of secrets) expect(JSON.stringify(notes)).not.toContain(secret);
});
