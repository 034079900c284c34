/*
 * Checks the life of a mailed link: which addresses count as one, when it is held, when it opens
 * its screen, and how its token is spent. The held link and the listeners are shared state of the
 * tested module, so tests start with nothing held and remove the listeners they add. The spending
 * tests replace the question and the use of the token by small functions, which also let another
 * link arrive halfway.
 */
import { AuthRequestError } from './authErrors';
import {
  clearHeldAuthLink,
  decideHeldLinkOpen,
  heldAuthLinkInfo,
  heldAuthLinkKind,
  holdAuthLink,
  holdIncomingAuthLink,
  onAuthLinkHeld,
  parseAuthDeepLink,
  shouldLetNavigationHandleUrl,
  spendHeldAuthLinkToken,
} from './authLinks';

/**
 * Exactly 16 characters, the shortest token that is accepted, so `slice(1)` below makes one that
 * is too short.
 */
const TOKEN = 'abcdefgh-_123456';
const question = { title: 'Use it?', actions: [] };

// A link left over from an earlier test would keep an unusable one from being held.
beforeEach(clearHeldAuthLink);

// Outer spaces, capitals and a query before the `#` do no harm, and 512 characters is the longest
// token. `%3D` decodes to `=`, which no token may contain, and a token in the query instead of the
// fragment doesn't count.
test.each([
  [`koralune://auth/reset#t=${TOKEN}`, 'reset'],
  [` KORALUNE://Auth/VERIFY/?from=mail#x=1&t=${TOKEN} `, 'verify'],
  [`koralune://auth/confirm#t=${'a'.repeat(512)}`, 'confirm'],
  [`koralune://auth/confirm#t=${'a'.repeat(513)}`, null],
  [`koralune://auth/reset#t=${TOKEN.slice(1)}`, null],
  [`koralune://auth/reset#t=${TOKEN}%3D`, null],
  [`koralune://auth/verify?t=${TOKEN}`, null],
  [`koralune://auth/callback#t=${TOKEN}`, null],
  [`https://auth/reset#t=${TOKEN}`, null],
])('%s is a link of kind %s, and never reaches navigation', (url, kind) => {
  expect(parseAuthDeepLink(url)?.kind ?? null).toBe(kind);
  expect(shouldLetNavigationHandleUrl(url)).toBe(url.startsWith('https'));
});

// `authors` merely begins like `auth`: the pattern wants a word boundary there.
test.each(['koralune://auth', 'koralune://auth/sign-in', 'koralune://authors?x=1', 'koralune://report'])(
  'navigation follows %s',
  (url) => {
    holdIncomingAuthLink(url);
    expect([shouldLetNavigationHandleUrl(url), heldAuthLinkKind()]).toEqual([true, null]);
  },
);

test.each([
  ['koralune://auth/verify#t=cut', 'unusable'],
  ['koralune://auth/reset', 'unusable'],
  ['KORALUNE://AUTH/Reset/', 'unusable'],
  [`koralune://auth/verify?t=${TOKEN}`, 'unusable'],
  [`koralune://auth/invite#t=${TOKEN}`, 'unusable'],
  [`koralune://auth/reset/${TOKEN}`, 'unusable'],
  // The server's own page did what there was to do.
  ['koralune://auth/callback#access_token=x', null],
])('%s is held as %s, and never reaches navigation', (url, kind) => {
  holdIncomingAuthLink(url);
  expect([heldAuthLinkKind(), shouldLetNavigationHandleUrl(url)]).toEqual([kind, false]);
});

test('a link that works is not lost to one that doesn’t', () => {
  holdIncomingAuthLink(`koralune://auth/reset#t=${TOKEN}`);
  // The order matters: an unusable link is held only while nothing else is.
  holdIncomingAuthLink('koralune://auth/verify#t=cut');
  expect(heldAuthLinkKind()).toBe('reset');
});

test('a link opens its screen once, when the app is ready and not hidden', () => {
  const link = { kind: 'reset', receivedAt: 5 } as const;
  const now = { link, openedAt: null, isNavigationReady: true, currentRoute: 'MainTabs', isDecoyActive: false };
  expect(decideHeldLinkOpen(now)).toBe('open');
  // The arrival time identifies a link, so 5 against 5 means that its screen has already opened.
  expect(decideHeldLinkOpen({ ...now, openedAt: 5 })).toBe('none');
  expect(decideHeldLinkOpen({ ...now, link: null })).toBe('none');
  for (const reason of [{ isNavigationReady: false }, { currentRoute: 'Calculator' }, { isDecoyActive: true }]) {
    expect(decideHeldLinkOpen({ ...now, ...reason })).toBe('wait');
  }
});

test('every listener hears of a new link, and nobody reads its token', () => {
  const heard: string[] = [];
  const stops = [
    onAuthLinkHeld(() => {
      // The failing listener comes first, so the other one hears of the links only if an error
      // doesn't stop the round.
      throw new Error('x');
    }),
    onAuthLinkHeld((kind) => heard.push(kind)),
  ];
  holdAuthLink('reset', TOKEN);
  holdAuthLink('verify', TOKEN, 7);
  for (const stop of stops) stop();
  expect(heard).toEqual(['reset', 'verify']);
  // `toEqual` would fail on an additional `token` field.
  expect(heldAuthLinkInfo()).toEqual({ kind: 'verify', receivedAt: 7 });
});

describe('spending a link', () => {
  const spend = (kind: 'reset' | 'confirm', options: Partial<Parameters<typeof spendHeldAuthLinkToken>[1]> = {}) =>
    spendHeldAuthLinkToken(kind, {
      confirm: question,
      confirmActionId: 'yes',
      ask: async () => 'yes',
      // Hands the token back, so that the outcome's `value` shows which one was passed on.
      use: async (token) => token,
      ...options,
    });
  // The message matches no network phrase, so a dropped link ends as `link-invalid` and not as
  // `maybe-done`.
  const failWith = (code: string) => async () => {
    throw Object.assign(new Error('no'), { code });
  };

  async function anotherLinkBefore(answer: string) {
    holdAuthLink('confirm', TOKEN);
    return answer;
  }

  test('works once', async () => {
    holdAuthLink('reset', TOKEN);
    // The wrong kind is turned away before the question, and the reset link stays for the next
    // line.
    expect(await spend('confirm')).toEqual({ status: 'no-link' });
    expect(await spend('reset')).toEqual({ status: 'done', value: TOKEN });
    expect(await spend('reset')).toEqual({ status: 'no-link' });
  });

  test('anything but yes drops the link unused', async () => {
    holdAuthLink('reset', TOKEN);
    const use = jest.fn();
    expect(await spend('reset', { ask: async () => 'cancel', use })).toEqual({ status: 'cancelled' });
    expect([use.mock.calls, heldAuthLinkKind()]).toEqual([[], null]);
  });

  // After a yes the held link is read again, and its kind no longer fits. In the other cases only
  // the link that was asked about or used may be dropped, not its successor.
  test.each<[string, Parameters<typeof spend>[1]]>([
    ['before a yes', { ask: () => anotherLinkBefore('yes') }],
    ['before a no', { ask: () => anotherLinkBefore('cancel') }],
    ['before success', { use: () => anotherLinkBefore('done') }],
    ['before a refusal', { use: () => anotherLinkBefore('done').then(failWith('token_invalid')) }],
  ])('a link that comes %s is neither used up nor dropped', async (_, options) => {
    holdAuthLink('reset', TOKEN);
    await spend('reset', options);
    expect(heldAuthLinkKind()).toBe('confirm');
  });

  test('a refused token is gone, trouble keeps it, and tries run out', async () => {
    holdAuthLink('reset', TOKEN);
    expect(await spend('reset', { use: failWith('auth_busy') })).toMatchObject({ status: 'failed' });
    expect(await spend('reset', { use: failWith('token_invalid') })).toEqual({ status: 'link-invalid' });
    holdAuthLink('reset', TOKEN);
    const use = async () => Promise.reject(new AuthRequestError('User not found', { status: 404 }));
    expect([await spend('reset', { use }), heldAuthLinkKind()]).toEqual([{ status: 'no-account' }, null]);
    holdAuthLink('confirm', TOKEN);
    // This code alone doesn't end a link, so the count decides: failures 1 and 2 keep it, the
    // third reaches `maxTries` and drops it, and the fourth try finds none.
    const wrongPassword = { use: failWith('verify_failed'), isTryFailure: () => true, maxTries: 3 };
    const outcomes = [];
    for (let tries = 0; tries < 4; tries++) outcomes.push((await spend('confirm', wrongPassword)).status);
    expect(outcomes).toEqual(['failed', 'failed', 'link-invalid', 'no-link']);
  });
});
