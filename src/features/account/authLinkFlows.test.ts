import type { ConfirmOptions } from '~/core/dialogs/confirmOptions';
import { AuthRequestError } from '~/features/session/authErrors';
import { type AuthLinkKind, clearHeldAuthLink, heldAuthLinkKind, holdAuthLink } from '~/features/session/authLinks';
import { runResetPassword, runVerifyEmail } from './authLinkFlows';

const GOOD = 'seven quiet lamps';
/**
 * Titles of the questions put so far. An empty list proves that a flow stopped before it asked.
 */
const asked: string[] = [];
/**
 * The answer has to be the id of the confirming action; the flow goes on to the token only with
 * that one.
 */
const yes = async ({ title }: ConfirmOptions) => {
  asked.push(title);
  return 'confirm-link';
};
/**
 * Builds a server call that rejects with the given code, which is what the flows judge a refusal
 * by.
 */
const refuse = (code: string) => async () => {
  throw new AuthRequestError('No.', { status: 400, code });
};

beforeEach(() => {
  // Emptied in place, because `yes` keeps pushing into this same array.
  asked.length = 0;
  clearHeldAuthLink();
});

test('a new password is checked before anybody is asked, and a question left unanswered drops the link', async () => {
  const reset = jest.fn();
  const form = { password: GOOD, confirmPassword: GOOD, ask: yes, reset };
  holdAuthLink('verify', 'token');
  // A link is held, but of the wrong kind. For this flow that is the same as none.
  expect(await runResetPassword(form)).toEqual({ state: 'link-invalid', noLink: true });
  holdAuthLink('reset', 'token');
  // "seven 7" has seven characters, one too few.
  expect(await runResetPassword({ ...form, password: 'seven 7' })).toMatchObject({
    message: 'Use at least 8 characters.',
  });
  expect(await runResetPassword({ ...form, confirmPassword: 'x' })).toMatchObject({
    message: "The passwords don't match.",
  });
  expect(asked).toEqual([]);
  // Both failed checks above left the link held, so this run gets as far as the question, and its
  // answer drops the link.
  expect(await runResetPassword({ ...form, ask: async () => 'cancel-link' })).toEqual({ state: 'cancelled' });
  expect(heldAuthLinkKind()).toBeNull();
  expect(reset).not.toHaveBeenCalled();
});

test('an answer that got lost keeps the link; refused afterwards, it has probably worked', async () => {
  const form = { password: GOOD, confirmPassword: GOOD, ask: yes };
  holdAuthLink('reset', 'token');
  // This is how React Native's `fetch` fails without a connection: the request may or may not have
  // reached the server.
  const offline = jest.fn().mockRejectedValue(new TypeError('Network request failed'));
  expect(await runResetPassword({ ...form, reset: offline })).toMatchObject({ state: 'error' });
  expect(heldAuthLinkKind()).toBe('reset');
  // The first try may already have used the token up, which would explain the refusal. So the flow
  // doesn't call the link invalid.
  expect(await runResetPassword({ ...form, reset: refuse('token_invalid') })).toEqual({ state: 'maybe-done' });
  expect(heldAuthLinkKind()).toBeNull();

  // A newly held link has no lost answer behind it, so the same refusal now means that the link is
  // useless.
  holdAuthLink('reset', 'an old token');
  expect(await runResetPassword({ ...form, reset: refuse('token_invalid') })).toEqual({
    state: 'link-invalid',
    noLink: false,
  });
});

test.each<[AuthLinkKind, string | undefined]>([
  ['confirm', GOOD],
  ['verify', undefined],
])('a "%s" link is spent with %s', async (kind, sent) => {
  const verify = jest.fn(async () => {});
  holdAuthLink(kind, 'token');
  expect(await runVerifyEmail({ password: GOOD, ask: yes, verify })).toEqual({ state: 'done' });
  // Compares the whole argument list: a link without a password must not pass on the one that was
  // typed.
  expect(verify.mock.calls).toEqual([sent ? ['token', sent] : ['token']]);
});

test('the fifth wrong password ends a confirmation link; where none was asked for, the link itself was wrong', async () => {
  const form = { password: GOOD, ask: yes, verify: refuse('verify_failed') };
  const worthless = { state: 'link-invalid', noLink: false };
  holdAuthLink('confirm', 'token');
  // A missing password is caught before the question and doesn't count as one of the five tries.
  expect(await runVerifyEmail({ ...form, password: '' })).toMatchObject({ state: 'error' });
  expect(asked).toEqual([]);
  // Tries 1 to 4 keep the link and may be repeated; the fifth, below, drops it.
  for (let tries = 1; tries < 5; tries += 1) expect(await runVerifyEmail(form)).toMatchObject({ state: 'error' });
  expect(await runVerifyEmail(form)).toEqual(worthless);
  expect(asked).toHaveLength(5);

  holdAuthLink('verify', 'token');
  // The same refusal ends this link at the first try, since there is no password that could be
  // corrected.
  expect(await runVerifyEmail(form)).toEqual(worthless);
});
