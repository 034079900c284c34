/*
 * Checks the rules behind the account screens without rendering any: passwords, addresses, error
 * messages, the limit on mails, and the flows that change or end a session. The flows get their
 * server call as a function, so a jest mock can stand in for it and show whether it was reached.
 * They are expected to resolve to a state even when that call rejects. Times are passed in as
 * plain milliseconds, so no clock has to be faked.
 */
import { AUTH_ERROR_COPY, ACCOUNT_COPY as copy, LOST_ANSWER_COPY } from '~/i18n/accountCopy';
import {
  accountErrorMessage,
  chooseAccountCreationPath,
  createResendLimiter,
  EMAIL_PATTERN,
  resendCheckMessage,
  runChangeEmail,
  runChangePassword,
  runSignOutEverywhere,
  signUpOutcome,
} from './accountFlows';
import { AuthRequestError, getAuthErrorMessage, UNREADABLE_ANSWER } from './authErrors';
import { newPasswordHint, passwordProblem } from './passwordPolicy';

/**
 * A refusal as the server would give it. Most cases turn on the status and the code, so the
 * message is optional.
 */
const refuse = (status: number | undefined, code = '', message = 'no') =>
  new AuthRequestError(message, { status, code });

// The emoji row has 7 characters but 9 UTF-16 units, so a plain length would let it through as
// long enough. The repeated wq7r is 1024 characters and fails only for repetition, while one more
// makes it too long: length is judged first. Capitals and full-width letters don't make an easy
// password harder.
test.each([
  ['kettle7', 'too-short'],
  ['a😀b😀cde', 'too-short'],
  [`${'wq7r'.repeat(256)}x`, 'too-long'],
  ['AMINA@example.com', 'contains-email'],
  ['xxAminaxx72', 'contains-email'],
  ['aabbaabbcc', 'too-repetitive'],
  ['abcdefgh', 'too-easy'],
  ['12345678', 'too-easy'],
  ['Password12345', 'too-easy'],
  ['ｐａｓｓｗｏｒｄ12345', 'too-easy'],
  ['aAbBcCdDeE', 'too-easy'],
  ['seven quiet lamps', null],
  ['wq7r'.repeat(256), 'too-repetitive'],
  ['x9!k-Tz4', null],
])('the password %s is %s', (password, problem) => {
  // The spaces around the address are deliberate: they must not keep the name amina from being
  // found in a password.
  expect(passwordProblem(password, ' amina@example.com ')).toBe(problem);
});

test('a short email name may be in a password, and the hint tells what is wrong', () => {
  // A name of three letters such as bob turns up in ordinary words too easily to be refused,
  // unlike the five of amina above.
  expect(passwordProblem('bob likes 7 lamps', 'bob@example.com')).toBeNull();
  // An empty field gets the plain hint and no complaint, yet isn't ok. A good password shows the
  // same hint, so only the flag tells the two apart.
  expect(newPasswordHint('', null)).toEqual({ message: copy.passwordHint, ok: false });
  expect(newPasswordHint('abcdefgh', null)).toEqual({ message: copy.passwordTooEasy, ok: false });
  expect(newPasswordHint('seven quiet lamps', null)).toEqual({ message: copy.passwordHint, ok: true });
});

// The rows want exactly one @, no spaces, and something on both sides of the dot after it.
test.each([
  ['amina@example.com', true],
  ['a@b.c', true],
  ['a@.b', false],
  ['a@b.', false],
  ['a@b', false],
  ['a b@c.de', false],
  ['a@b@c.de', false],
  ['@b.cd', false],
])('%s as an address: %s', (text, isValid) => expect(EMAIL_PATTERN.test(text)).toBe(isValid));

// The same status can read differently by its code: 503 alone is a general error, with auth_busy
// it is a busy server. A weak password is explained only with status 400, and its message is
// matched whatever its capitals. The last row isn't an Error at all, because anything can be
// thrown.
test.each([
  [new TypeError('Network request failed'), expect.stringMatching(/^No answer came/)],
  [new Error(copy.upgradeNeedsConnection), copy.upgradeNeedsConnection],
  [refuse(400, 'token_invalid'), copy.linkInvalidTitle],
  [refuse(400, 'verify_failed'), copy.verifyFailed],
  [refuse(401, 'password_incorrect'), copy.currentPasswordWrong],
  [refuse(429), copy.tooManyAttempts],
  [refuse(503, 'auth_busy'), copy.busy],
  [refuse(401), copy.signInAgainNeeded],
  [refuse(400, 'signup_not_completed', 'Try another address.'), 'Try another address.'],
  [refuse(400, 'weak_password', 'Use at least 8 characters'), copy.passwordTooShort],
  [refuse(400, 'weak_password', 'That password is Too Easy to guess'), copy.passwordTooEasy],
  [refuse(422, 'weak_password', 'That password is too easy to guess'), copy.genericError],
  [refuse(503), copy.genericError],
  [refuse(200, '', UNREADABLE_ANSWER), AUTH_ERROR_COPY.wifiFirst],
  [new Error('ENOSPC: no space left on device'), AUTH_ERROR_COPY.phoneFull],
  ['anything', copy.genericError],
])('%s reads as %s', (error, message) => expect(accountErrorMessage(error)).toEqual(message));

// A server's own sentence is shown trimmed, a blank one falls back to a general text, and
// technical ones are replaced by words for people.
test.each([
  [refuse(409, '', 'An account already exists for this email.'), /sign in instead/],
  [refuse(400, '', 'Invalid password login payload'), /^Check your email and password/],
  [refuse(400, '', ' '), /^Authentication failed/],
  [refuse(503, '', 'Service Unavailable'), /^Signing in is not working right now\. Nothing is lost/],
  [refuse(400, '', ' The email or password is not right. '), /^The email or password is not right\.$/],
])('a failed sign-in with %s', (error, message) => expect(getAuthErrorMessage(error)).toMatch(message));

test('another mail can be asked for after a minute, three times an hour', () => {
  const { check, record } = createResendLimiter();
  expect(check(0)).toEqual({ allowed: true });
  record(0);
  // Half a second is left of the minute, and it is rounded up, so that the text never says 0
  // seconds here.
  expect(resendCheckMessage(check(59_500))).toBe('You can ask again in 1 seconds.');
  expect(check(60_000)).toEqual({ allowed: true });
  record(60_000);
  record(120_000);
  // Mails went out at 0, 60,000 and 120,000. One millisecond before the hour all three still
  // count, though the minute's wait is long over. At 3,600,000 the first drops out and makes room.
  expect(resendCheckMessage(check(3_599_999))).toBe(copy.resendLimit);
  expect(check(3_600_000)).toEqual({ allowed: true });
});

test('a new password goes out only when everything else is right', async () => {
  const change = jest.fn(async () => {});
  const texts = { current: 'old', next: 'seven quiet lamps', confirm: 'seven quiet lamps', email: null };
  const form = { ...texts, change, hadSignal: true };
  const error = (message: string) => ({ state: 'error', message });
  // Both fields are empty, and the current password is asked for first.
  expect(await runChangePassword({ ...form, current: '', next: '' })).toEqual(error('Enter your current password.'));
  // This one also differs from its confirmation, but the rule it breaks is named before the
  // mismatch.
  expect(await runChangePassword({ ...form, next: 'short' })).toEqual(error(copy.passwordTooShort));
  expect(await runChangePassword({ ...form, confirm: 'Seven quiet lamps' })).toEqual(error(copy.passwordsDontMatch));
  expect(change).not.toHaveBeenCalled();
  expect(await runChangePassword(form)).toEqual({ state: 'changed' });
  // Rejects one call only. With a signal at the start, a broken connection reads as a lost answer,
  // not as a refusal.
  change.mockRejectedValueOnce(new TypeError('Network request failed'));
  expect(await runChangePassword(form)).toEqual(error(LOST_ANSWER_COPY.newPassword));
  change.mockRejectedValue(refuse(400, 'password_incorrect'));
  expect(await runChangePassword(form)).toEqual(error(copy.currentPasswordWrong));
});

test('a new address is tidied, and a server without mail is told apart from a busy one', async () => {
  const change = jest.fn(async (_password: string, _newEmail: string) => {});
  const form = { password: 'p', newEmail: ' Amina@Example.org ', change };
  expect(await runChangeEmail({ ...form, newEmail: 'amina' })).toMatchObject({ message: copy.invalidEmail });
  expect(await runChangeEmail(form)).toEqual({ state: 'check-new-address' });
  // A single call shows that amina, which is no address, never went out, and that the other was
  // trimmed and put in small letters.
  expect(change.mock.calls).toEqual([['p', 'amina@example.org']]);
  // The two rejections are used up in this order: a bare 503 means no mail, the one with auth_busy
  // means try again.
  change.mockRejectedValueOnce(refuse(503)).mockRejectedValueOnce(refuse(503, 'auth_busy'));
  expect(await runChangeEmail(form)).toEqual({ state: 'mail-unavailable' });
  expect(await runChangeEmail(form)).toEqual({ state: 'error', message: copy.busy });
});

test('signing out everywhere needs a clear yes', async () => {
  const signOutEverywhere = jest.fn(async () => {});
  // The question is answered at once with the given id, as if that button had been pressed.
  const answer = (id: string) => runSignOutEverywhere({ ask: async () => id, signOutEverywhere, hadSignal: true });
  expect(await answer('keep-signed-in')).toEqual({ state: 'cancelled' });
  expect(signOutEverywhere).not.toHaveBeenCalled();
  expect(await answer('sign-out-everywhere')).toEqual({ state: 'signed-out' });
  signOutEverywhere.mockRejectedValueOnce(new TypeError('Network request failed'));
  expect(await answer('sign-out-everywhere')).toMatchObject({ message: LOST_ANSWER_COPY.signedOutEverywhere });
  signOutEverywhere.mockRejectedValue(new Error('x'));
  expect(await answer('sign-out-everywhere')).toEqual({ state: 'error', message: copy.signOutEverywhereFailed });
});

test('how an account comes about depends on who asks', () => {
  // Only the mark of an anonymous account matters here, so the cast spares the rest of the user.
  const user = { app_metadata: { is_anonymous: true } } as never;
  expect(chooseAccountCreationPath({ isLocalGuest: false, user })).toBe('upgrade');
  // A local guest has no account yet that could be upgraded, so one has to be connected first.
  expect(chooseAccountCreationPath({ isLocalGuest: true, user: null })).toBe('connect-then-upgrade');
  expect(chooseAccountCreationPath({ isLocalGuest: false, user: null })).toBe('signup');
  expect(signUpOutcome({ session: null, checkEmail: true })).toBe('check-email');
  // A session outweighs the request to check the mail: whoever has one is in.
  expect(signUpOutcome({ session: {}, checkEmail: true })).toBe('signed-in');
});
