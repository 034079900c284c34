/*
 * Checks that a question about using the app without an account changes nothing unless somebody
 * agrees to it. A table pairs flows with their harmless result, and each flow is run through the
 * real `confirmCenter`: dismissed, without a host, and during a decoy hold. The other tests look
 * at the buttons of the sign-in prompt and at how a connection attempt becomes an outcome and a
 * toast.
 */
import { holdForDecoy, releaseDecoyHold } from '~/core/decoyHold';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import type { ConfirmOptions } from '~/core/dialogs/confirmOptions';
import { AUTH_ERROR_COPY } from '~/i18n/accountCopy';
import {
  buildGuestSignInPrompt,
  confirmGuestStartOverRememberedAccount,
  connectOutcomeToast,
  handleLocalGuestIndicatorPress,
  promptKeepGuestReports,
  runGuestEntry,
} from './guestPrompts';

const ask = (question: ConfirmOptions) => confirmCenter.request(question);
/**
 * Serves as a callback that must not run: its rejection, or the other result it leads to, fails
 * the test. In the table of connection outcomes it is simply a connection that fails.
 */
const never = async () => {
  throw new Error('must not happen');
};

/** Every flow that asks something, and how it ends when nothing was agreed to. */
const flows: Record<string, [() => Promise<unknown>, string]> = {
  'use it online?': [() => handleLocalGuestIndicatorPress({ ask, connect: never, openSignIn: never }), 'dismissed'],
  'sign in to send': [() => ask(buildGuestSignInPrompt(true)), 'keep'],
  'sign in to send, connected': [() => ask(buildGuestSignInPrompt()), 'keep'],
  'keep the reports?': [
    () => promptKeepGuestReports({ countReports: async () => 2, ask, removeReports: never }),
    'kept',
  ],
  'remove the last account’s reports?': [() => confirmGuestStartOverRememberedAccount(ask), 'sign-in-instead'],
  'go on with this phone only?': [
    () =>
      runGuestEntry({
        // `runGuestEntry` asks only about a service that is set up wrongly and rethrows other
        // errors; a 404 has to count as the former here.
        signInAnonymously: () => Promise.reject(Object.assign(new Error('x'), { status: 404 })),
        startLocalGuestOnly: never,
        ask,
      }),
    'try-again',
  ],
};

describe.each(Object.entries(flows))('%s', (_, [flow, harmless]) => {
  test('leaving the question changes nothing', async () => {
    // The dismissal comes from a timer, after the host's callback has returned, and names no
    // action. The result therefore rests on the prompt's `cancelActionId`.
    const stop = confirmCenter.attachHost((active) => active && setTimeout(() => confirmCenter.dismiss(active.key)));
    expect(await flow()).toBe(harmless);
    stop();
  });

  test('nor does a question that nobody could be shown', async () => {
    // The run above had no host at all. This one has a host, but the hold keeps the question from
    // it, and the flow must still end instead of waiting.
    expect(await flow()).toBe(harmless);
    holdForDecoy();
    const stop = confirmCenter.attachHost(() => {});
    expect(await flow()).toBe(harmless);
    stop();
    releaseDecoyHold();
  });
});

test('a guest is asked to connect before sending, anybody else to sign in', () => {
  const look = ({ title, actions }: ConfirmOptions) => [title, ...actions.map(({ id, role }) => `${id}: ${role}`)];
  const guest = buildGuestSignInPrompt(true);
  expect(look(guest)).toEqual(['Connect to send', 'connect: primary', 'sign-in: secondary', 'keep: secondary']);
  expect(guest.message).not.toContain('needs a signed-in');
  expect(look(buildGuestSignInPrompt())).toEqual(['Sign in to send', 'sign-in: secondary', 'keep: primary']);
});

// An overtaken attempt gets no toast, hence no variant: `connectOutcomeToast` returns null for it.
test.each([
  ['connected', async () => 'owned-auth' as const, 'success'],
  ['still-local', async () => 'local-guest' as const, 'info'],
  ['unavailable', never, 'error'],
  ['overtaken', () => Promise.reject(new Error(AUTH_ERROR_COPY.overtaken)), undefined],
])('connecting ends %s, and says so where it has to', async (outcome, connect, variant) => {
  const press = { ask: async () => 'connect', connect, openSignIn: never };
  expect(await handleLocalGuestIndicatorPress(press)).toBe(outcome);
  expect(connectOutcomeToast(outcome)?.variant).toBe(variant);
});
