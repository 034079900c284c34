/*
 * Plays whole lives of a phone to check who is signed in, whose reports are on it and what the
 * next person gets to see. `begin` builds a new identity keeper and the account actions on a phone
 * that keeps its files, keys and keystore, so calling it again acts as a restart. The tests act
 * through those actions, or go straight to `authClient` where the keeper must not notice, and then
 * compare `whoIsHere`, `reports` and `photos`. Answers to questions are queued in `answers`
 * beforehand, and the titles asked are collected in `asked`. Disturbances of the test server,
 * failing storage and shortened timers create the awkward moments.
 */
import { waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { keptCookies } from 'tests/phone/cookies';
import { restart } from 'tests/restart';
import { standInForTests } from 'tests/server/inJest';
import { runAppReset } from '~/core/appReset';
import { refreshRemoteRuntimeConfig } from '~/core/config/runtimeConfig';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import type { ConfirmOptions } from '~/core/dialogs/confirmOptions';
import { beginPrivacyTask, runPrivacyTask } from '~/core/privacyTask';
import { request } from '~/core/server/request';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { Storage } from '~/core/storage/settingsStore';
import { allKeys, IDENTITY_MARKS_KEY, isPersonal } from '~/core/storage/storageKeys';
import { countSentCases } from '~/features/cases/countSentCases';
import { offlineSyncManager } from '~/features/cases/offlineSyncManager';
import { ChatErrorHandler } from '~/features/chat/storage/ChatErrorHandler';
import { hasChatWords } from '~/features/chat/storage/chatOwners';
import { recordPathwayConsent } from '~/features/consents/consentLedger';
import type { PathwayConsentCheckpoint } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { deleteLocalPrivacyData, SESSION_STEP } from '~/features/privacy/deleteLocalPrivacyData';
import { deleteLocalReportData } from '~/features/privacy/deleteLocalReportData';
import { QuickExitManager } from '~/features/safety/QuickExitManager';
import { stealthSettings } from '~/features/safety/stealthSettings';
import { AUTH_ERROR_COPY } from '~/i18n/accountCopy';
import { createAccountActions } from './accountActions';
import { authClient } from './authClient';
import { runGuestEntry } from './guestPrompts';
import { createIdentityKeeper } from './identityKeeper';
import { readIdentityMarks } from './identityMarkers';
import { getOwnedApiToken } from './ownedApiToken';

/**
 * Shared by the tests below, so the two accounts made in `beforeAll` stay known to it.
 */
const server = standInForTests();
const amina = { email: 'amina@example.com', password: 'seven quiet lamps' };
const wanjiru = { email: 'wanjiru@example.com', password: 'other brave birds' };
const HOUR = 3_600_000;

/**
 * Ends the keeper that is running; `begin` replaces it with each start.
 */
let stop = () => {};
/** What the person will answer; without an answer they dismiss the question. */
let answers: string[] = [];
/**
 * Titles in the order they were asked, also of questions that were dismissed.
 */
let asked: string[] = [];
let connecting: boolean[] = [];

/**
 * Runs between a question and its answer. A promise that never settles stands for an app closed at
 * the question. `beforeEach` doesn't reset it, so a test that changes it has to put it back where
 * later questions would be affected.
 */
let whileAsked = async () => {};
/** Who was signed in when withdrawn consents were sent. */
let withdrawnAs: unknown[] = [];
/**
 * What `sendWithdrawals` reports back: 1 means that one withdrawal has not reached the server, and
 * the keeper then has to ask before the person changes.
 */
let unheard = 0;
/**
 * Notes the person at the moment of the call, since a withdrawal sent after the change would go
 * out in the wrong name. An anonymous session without an address is noted as 'nobody' too.
 */
const sendWithdrawals = async () => {
  withdrawnAs.push((await authClient.getSession()).data.session?.user.email ?? 'nobody');
  return unheard;
};

/**
 * Takes one answer for each question, in order. Once the list is empty, the question's own cancel
 * action is the answer, just as when somebody closes it.
 */
const ask = async ({ title, cancelActionId = 'none' }: ConfirmOptions) => {
  asked.push(title);
  await whileAsked();
  return answers.shift() ?? cancelActionId;
};

/** The app starts on the phone as it is. */
function begin() {
  // The old keeper has to stop first, or two of them would react to the same storage and session.
  stop();
  restart();
  // Only the questions and the sending of withdrawals are replaced here; drafts, chats, cases and
  // deletion are the app's own code working on the test phone.
  const keeper = createIdentityKeeper({
    ask,
    resetOfflineData: () => offlineSyncManager.reset({ throwOnFailure: true }),
    hasChatWords,
    countSentCases,
    sendWithdrawals,
    deleteLocalReports: deleteLocalReportData,
    holdSending: () => offlineSyncManager.holdForQuestion(),
  });
  stop = keeper.start();
  return { keeper, ...createAccountActions(keeper, ask, (is) => connecting.push(is)) };
}
type App = ReturnType<typeof begin>;

/**
 * Looks once right after subscribing, because the state may have been reached already and then no
 * further change would come. It has no time limit of its own: a state that is never reached ends
 * in the test's timeout.
 */
function until({ keeper }: App, isReached: (state: ReturnType<typeof keeper.getState>) => boolean) {
  return new Promise<void>((resolve) => {
    const look = () => isReached(keeper.getState()) && resolve();
    keeper.subscribe(look);
    look();
  });
}

/**
 * Returns once the keeper has made up its mind, or has stopped waiting; in the second case
 * `isAuthProvisional` is still true.
 */
async function start(): Promise<App> {
  const app = begin();
  await until(app, ({ isHydrated }) => isHydrated);
  return app;
}

/**
 * A session goes before the guest flag. A session without an address reads as 'anonymous', and
 * 'guest' means somebody on this phone only.
 */
function whoIsHere({ keeper }: Pick<App, 'keeper'>): string {
  const { session, isLocalGuest } = keeper.getState();
  return session ? (session.user.email ?? 'anonymous') : isLocalGuest ? 'guest' : 'nobody';
}

const reports = async () => (await draftStorage.getAllDrafts()).map(({ id }) => id);
const photos = () => [...phone.files.keys()].filter((uri) => uri.includes('koralune-evidence'));

async function writeReport(id: string) {
  const uri = `${phone.documents}koralune-evidence/evidence-${id}.jpg`;
  phone.files.set(uri, new Uint8Array([1]));
  const photo = { id, type: 'photo', uri, fileName: id, size: 1, timestamp: new Date() } as const;
  await draftStorage.saveDraft({ id, mediaFiles: [photo] });
  await encryptedKeyValueStore.setItem(`@offline_${id}`, 'a case');
}

/** Amina, with a report, on a phone that knows her. */
async function startWithAmina() {
  const app = await start();
  await app.signInWithPassword(amina);
  await writeReport('a');
  return app;
}

/** Her session has ended without a sign-out. */
async function startAfterAmina() {
  // Goes past the account actions on purpose: the session ends, but nobody has left, so the
  // reports and the memory of Amina stay on the phone.
  await startWithAmina();
  await authClient.signOut();
  return start();
}

/**
 * Taken before `hurry` replaces the timer, so waits made with it keep their real length.
 */
const later = globalThis.setTimeout;
/** The app's time limits come so many times sooner. */
function hurry(times = 100) {
  // With the default of 100, a limit of 15 000 ms becomes 150 ms. It lasts until the mock is
  // restored, by the test itself or in `afterEach`.
  jest
    .spyOn(globalThis, 'setTimeout')
    .mockImplementation(((work: () => void, ms = 0) => later(work, ms / times)) as typeof setTimeout);
}
function letTokensExpire() {
  // The real clock is kept first, or the replacement would call itself. A session of 3600 seconds
  // then has 0 or less left, below the margin of 60 in `isDue`, and has to be renewed.
  const now = Date.now;
  jest.spyOn(Date, 'now').mockImplementation(() => now() + HOUR);
}

beforeAll(async () => {
  // With the mailbox off, the tests count on a sign-up that needs no confirmation by mail.
  server.current.mailbox.on = false;
  for (const account of [amina, wanjiru]) await authClient.signUp(account);
});
beforeEach(async () => {
  answers = [];
  asked = [];
  connecting = [];
  withdrawnAs = [];
  unheard = 0;
  // Signing up or an earlier test may have left a session, and the next start would find it.
  await authClient.signOut();
});
afterEach(() => {
  // The keeper stops before the mocks go, so it does nothing more with the real timers and clock.
  // Restoring also ends `hurry` and `letTokensExpire`.
  stop();
  jest.restoreAllMocks();
});

test('whoever signed in is there again after a restart, and speaks for themselves with the server', async () => {
  const app = await startWithAmina();
  // The answer doesn't matter here; the call is caught only to read the header that was sent.
  const fetched = jest.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response('{}'));
  await request({ path: '/cases' });
  const token = app.keeper.getState().session?.access_token;
  expect(new Headers(fetched.mock.lastCall?.[1]?.headers).get('Authorization')).toBe(`Bearer ${token}`);
  expect(whoIsHere(await start())).toBe(amina.email);
  expect(await reports()).toEqual(['a']);
});

test('signing out takes the reports, their photos and the saved cases along', async () => {
  const app = await startWithAmina();
  await app.signOut();
  expect([whoIsHere(app), await reports(), photos()]).toEqual(['nobody', [], []]);
  expect([...phone.keyValues.keys()].filter((key) => key.startsWith('@offline_'))).toEqual([]);
  // The phone no longer remembers a named account, so the next start has nothing to ask about.
  expect(await app.startLocalGuestOnly()).toBe('local-guest');
  expect(asked).toEqual([]);
});

test('signing out takes every record of the person along, also those that nothing has opened since the start', async () => {
  const app = await startWithAmina();
  // The chosen look belongs to the phone.
  await Storage.saveSettings({ theme: 'dark', autoLocation: true });
  // Keys present before the test's own records are written don't count. What is compared at the
  // end is only what was added since.
  const before = new Set(phone.keyValues.keys());
  const records = allKeys().filter(isPersonal);
  // Written straight into storage, past the modules that own the records, so the removal can't
  // rely on a module having been opened. 'kept' is no personal key and has to survive.
  for (const key of [...records, 'kept']) phone.keyValues.set(key, 'hers');
  await app.signOut();
  expect([...phone.keyValues.keys()].filter((key) => !before.has(key))).toEqual(['kept']);
});

test('signing out leaves no copy of a report that was made to be read elsewhere', async () => {
  const app = await startWithAmina();
  const copies = [
    'files/KoraLune_Statement_a_1.pdf',
    'files/koralune_privacy_export_1.json',
    'cache/koralune-evidence/a.jpg',
  ];
  // The names replace the 'files/' part of the documents path, so two copies lie among the
  // documents and the third in the cache.
  for (const name of copies) phone.files.set(phone.documents.replace('files/', name), new Uint8Array([1]));
  await app.signOut();
  expect([...phone.files.keys()]).toEqual([]);
});

test('the last person’s reports are gone before the next person is shown', async () => {
  const app = await startAfterAmina();
  expect(await reports()).toEqual(['a']);
  const seen: string[] = [];
  // Keeper states and draft events go into one list, which makes their order visible.
  app.keeper.subscribe(() => seen.push(whoIsHere(app)));
  const stopListening = draftStorage.subscribe(({ type }) => seen.push(type));
  answers = ['remove-and-continue'];
  await app.signInWithPassword(wanjiru);
  stopListening();
  // The reports are cleared while nobody is shown. Had the new person been shown first, her
  // address would come before 'clear'.
  expect(seen).toEqual(['nobody', 'clear', wanjiru.email]);
  expect([await reports(), photos(), asked.length]).toEqual([[], [], 1]);
});

test('whoever signs in as somebody else can keep the reports, also by closing the app at the question', async () => {
  const app = await startAfterAmina();
  await expect(app.signInWithPassword(wanjiru)).rejects.toThrow('still on this phone');
  expect([whoIsHere(app), await reports()]).toEqual(['nobody', ['a']]);
  // Stores Wanjiru's session without the keeper, as though the app had closed at the question. Two
  // starts in a row must not let her in on the strength of that session.
  await authClient.signInWithPassword(wanjiru);
  expect([whoIsHere(await start()), await reports()]).toEqual(['nobody', ['a']]);
  expect(whoIsHere(await start())).toBe('nobody');
});

test('whoever keeps their reports when somebody else signs in stays signed in themselves', async () => {
  const app = await startWithAmina();
  await expect(app.signInWithPassword(wanjiru)).rejects.toThrow('still on this phone');
  expect([whoIsHere(app), await reports()]).toEqual([amina.email, ['a']]);
  // Refusing the other account must leave Amina's own session usable, not just displayed.
  expect(await request({ path: '/cases' })).toBeDefined();
  expect(whoIsHere(await start())).toBe(amina.email);
});

test('whoever closes the app at the question has not answered it: everybody is who they were', async () => {
  const guest = async () => {
    const app = await start();
    await app.signInAnonymously();
    await draftStorage.saveDraft({ id: 'g', status: 'submitted', caseId: 'hers' });
    return app;
  };
  for (const [startThen, person] of [
    [startWithAmina, amina.email],
    [guest, 'anonymous'],
  ] as const) {
    const app = await startThen();
    // The question stays open for good, so this sign-in never finishes; the next `start` is the
    // app being opened again.
    whileAsked = () => new Promise(() => {});
    void app.signInWithPassword(wanjiru);
    await waitFor(() => expect(asked).toHaveLength(1));
    const next = await start();
    expect(whoIsHere(next)).toBe(person);
    // Set back before signing out and before the next round, where a question would otherwise
    // hang.
    whileAsked = async () => {};
    await next.signOut();
    asked = [];
  }
});

// Neither leaves a draft behind, so a check that only counted reports would let the other person
// in unasked.
test.each([
  ['a note to a case', () => phone.keyValues.set('@offline_case_additional_info_7', 'a note')],
  [
    'a recording that waits for its report',
    () => phone.files.set(`${phone.documents}Audio/${crypto.randomUUID()}.aac`, new Uint8Array([1])),
  ],
])('%s is a reason to ask before somebody else gets in', async (_, leave) => {
  const app = await start();
  await app.signInWithPassword(amina);
  leave();
  await expect(app.signInWithPassword(wanjiru)).rejects.toThrow('still on this phone');
  expect(whoIsHere(app)).toBe(amina.email);
});

test('leaving waits until a restore has written everything, and takes it along', async () => {
  const app = await startWithAmina();
  // The open task has to hold the sign-out back. A draft is saved after 50 ms, still within the
  // restore, and must be gone at the end; a sign-out that didn't wait would leave 'restored'
  // behind.
  const end = beginPrivacyTask('restore');
  const leaving = app.signOut();
  await new Promise((resolve) => setTimeout(resolve, 50));
  await draftStorage.saveDraft({ id: 'restored' });
  end?.();
  await leaving;
  expect(await reports()).toEqual([]);
});

async function agreeToSend(choice: Partial<PathwayConsentCheckpoint>) {
  // Kept before the spy takes over, so that requests reach the test server again once the
  // configuration with `caseSubmission` has been read.
  const getFromServer = globalThis.fetch;
  const config = jest.spyOn(globalThis, 'fetch');
  config.mockImplementation(async () => Response.json({ features: { caseSubmission: true } }));
  await refreshRemoteRuntimeConfig();
  config.mockImplementation(getFromServer);
  const pathway = 'escalate';
  const { id: recordId, version, grantedAt } = await recordPathwayConsent({ pathway });
  const pathwayConsent = { recordId, purpose: 'pathway_submission', version, pathway, grantedAt, ...choice } as const;
  // The draft names the same consent record that is handed to the queue. `choice` adds to it, for
  // example `isToConnect` for somebody who agreed to be connected for sending.
  await draftStorage.saveDraft({ id: 'a', currentStep: 'completed', selectedPathway: pathway, pathwayConsent });
  await offlineSyncManager.sendReport({ draftId: 'a', pathway, consentId: recordId });
}

describe('a guest who chose to connect without a signal', () => {
  // Counts requests since `seen` was last emptied. As anonymous accounts are made through this
  // path, it tells how many the phone has asked for.
  const signUps = () => server.current.seen.filter(({ path }) => path === '/auth/signup').length;
  const drop = () => server.current.disturb({ path: '/auth/signup', drop: true });
  const send = () => offlineSyncManager.startSync(true).catch(() => {});
  const waiting = () => offlineSyncManager.getSyncQueueItems().map(({ blockedReason }) => blockedReason);

  async function startWithReport() {
    server.current.cases.length = 0;
    const app = await start();
    await app.startLocalGuestOnly();
    drop();
    await agreeToSend({ isToConnect: true });
    await send();
    // The sending failed for want of a connection, so the report waits to be tried again and the
    // person is still a guest.
    expect([whoIsHere(app), waiting()]).toEqual(['guest', ['retry_pending']]);
    server.current.calm();
    // The failed attempt must not count: the tests look only at sign-ups from here on.
    server.current.seen.length = 0;
    return app;
  }

  // The columns are what happens before the next sending, who is there afterwards, how many cases
  // arrive, and why reports still wait. The number of cases is also the number of sign-ups
  // expected: 1 and 1, or 0 and 0.
  test.each<[string, (app: App) => Promise<unknown>, string, number, string[]]>([
    ['is connected once there is one', async () => {}, 'anonymous', 1, []],
    ['is connected by the next start', start, 'anonymous', 1, []],
    ['is connected once, if they tap just then', async (app) => void app.connectWithoutAccount(), 'anonymous', 1, []],
    ['connects for no closed report', () => draftStorage.saveDraft({ id: 'a', status: 'closed' }), 'guest', 0, []],
    [
      'connects for none that was kept on the phone since',
      () => draftStorage.saveDraft({ id: 'a', selectedPathway: 'save-private' }),
      'guest',
      0,
      ['needs_consent'],
    ],
    ['connects for none after signing out', (app) => app.signOut(), 'nobody', 0, []],
    [
      'gets no other account when theirs has ended',
      async (app) => {
        await app.connectWithoutAccount();
        await authClient.signOut();
        // Connecting has just made one sign-up that was meant to happen. Emptied here, the count
        // shows whether the ended account is replaced by a second one.
        server.current.seen.length = 0;
        await start();
      },
      'guest',
      0,
      ['auth_required'],
    ],
  ])('%s', async (_what, meanwhile, who, sent, left) => {
    await meanwhile(await startWithReport());
    await send();
    expect([whoIsHere(await start()), server.current.cases.length, signUps(), waiting()]).toEqual([
      who,
      sent,
      sent,
      left,
    ]);
  });

  test.each([
    [404, {}],
    [422, { message: 'Anonymous sign-ins are disabled' }],
  ])('has to choose again after a clear no (%i), and the server is not asked again', async (status, body) => {
    await startWithReport();
    server.current.disturb({ path: '/auth/signup', status, body });
    // The second round proves that the refusal is remembered: one sign-up request after two
    // attempts, and the report now waits for a decision by the person.
    for (let tries = 0; tries < 2; tries += 1) await send();
    expect([waiting(), signUps()]).toEqual([['auth_required'], 1]);
  });

  test('is connected by a server that takes ten seconds, too; who waits for that gives up sooner, or joins it', async () => {
    const app = await startWithReport();
    // At a tenth, the 15 000 ms that `post` allows become 1500, so an answer after 1000 ms still
    // arrives in time. Somebody waiting at the button gives up earlier and stays a local guest.
    hurry(10);
    server.current.disturb({ path: '/auth/signup', delay: 1000 });
    expect(await app.connectWithoutAccount()).toBe('local-guest');
    const sending = send();
    // The next tap must come while the sending is already connecting. It then joins that request,
    // so the total stays at 2: the first tap's and this one.
    while (signUps() < 2) await new Promise((resolve) => later(resolve, 10));
    expect(await app.connectWithoutAccount()).toBe('owned-auth');
    await sending;
    expect([signUps(), server.current.cases.length]).toEqual([2, 1]);
  });

  test.each([
    ['first', '/auth/token'],
    ['last', '/auth/signup'],
  ])('who is just signing in gets in, also if they are connected %s', async (_when, slow) => {
    const app = await startWithReport();
    server.current.disturb({ path: slow, delay: 300, times: 1 });
    // Needed if the guest is connected before the sign-in is through: then there may be a case
    // that the account can't reach, and the person is asked about it.
    answers = ['leave-cases'];
    const signingIn = app.signInWithPassword(amina);
    await send();
    await signingIn;
    // Sending is repeated because an attempt may fall into the moment of the change. In the end
    // there must be exactly one case, with Amina signed in.
    await waitFor(async () => {
      await send();
      expect([whoIsHere(app), server.current.cases.length, waiting()]).toEqual([amina.email, 1, []]);
    });
  });
});

test.each([
  ['goes then if they do', [], ['answered', 'a']],
  ['never goes if they do not', ['remove', 'confirm-remove'], ['answered']],
])('what a guest agreed to send waits until they have said whether they keep it, and %s', async (_, said, happens) => {
  const app = await start();
  await app.startLocalGuestOnly();
  await agreeToSend({});
  await offlineSyncManager.startSync(true);
  // A set keeps the order of insertion and drops repeats, so ['answered', 'a'] proves that the
  // report went out after the answer, however often the queue reported it.
  const happened = new Set<unknown>();
  offlineSyncManager.followQueue(() => {
    const id = offlineSyncManager.getSendingView()?.sendingDraftId;
    if (id) happened.add(id);
  });
  // Pushes the sending as soon as there is a session. Only the hold during the question keeps the
  // report back.
  app.keeper.subscribe(() => app.keeper.getState().session && offlineSyncManager.sendWaiting());
  whileAsked = async () => {
    // Gives a report that isn't held 100 ms to slip out before 'answered' is noted.
    await new Promise((resolve) => setTimeout(resolve, 100));
    happened.add('answered');
  };
  answers = [...said];
  await app.signInWithPassword(amina);
  await waitFor(async () =>
    expect([[...happened], await reports()]).toEqual([happens, happens.filter((id) => id === 'a')]),
  );
  whileAsked = async () => {};
});

test('chats are a reason to ask before somebody else gets in, too', async () => {
  const app = await start();
  await app.signInWithPassword(amina);
  // The conversation is the only thing she leaves; there is no report that could cause the
  // question.
  await ChatErrorHandler.saveMessagesOffline('local-legal-aid-a', [{ id: '1', role: 'user', content: 'hers' }]);
  await expect(app.signInWithPassword(wanjiru)).rejects.toThrow('still on this phone');
  expect(asked).toHaveLength(1);
});

test('no report of the last person is sent in the name of somebody who is not in yet', async () => {
  const app = await startWithAmina();
  const hers = app.keeper.getState().session?.access_token;
  let token: unknown;
  // Fetches the token while the question is open, when the other account's credentials may already
  // have been accepted. It still has to be Amina's.
  whileAsked = async () => {
    token = await getOwnedApiToken();
  };
  await expect(app.signInWithPassword(wanjiru)).rejects.toThrow();
  whileAsked = async () => {};
  expect([asked.length, token]).toEqual([1, hers]);
});

test('whoever waits for a renewed token to send something never gets that of the next person', async () => {
  const app = await startWithAmina();
  letTokensExpire();
  // Only the first request is slowed down. That is the renewal started by the next line; the
  // sign-in below goes through the same path at normal speed.
  server.current.disturb({ path: '/auth/token', delay: 1500, times: 1 });
  const token = getOwnedApiToken();
  await authClient.signOutHere();
  answers = ['remove-and-continue'];
  await app.signInWithPassword(wanjiru);
  // The renewal was asked for in Amina's name, so it ends with nothing and not with Wanjiru's
  // token.
  expect(await token).toBeNull();
  expect(await getOwnedApiToken()).toBe(app.keeper.getState().session?.access_token);
});

test('what somebody was still sending is refused for good once somebody else is in, and tried again for themselves', async () => {
  const app = await startWithAmina();
  const send = async (meanwhile: () => Promise<unknown>) => {
    server.current.seen.length = 0;
    // The refusal takes 300 ms, which gives `meanwhile` time to change the session before the
    // answer arrives.
    server.current.disturb({ path: '/api/cases', status: 401, body: {}, delay: 300, times: 1 });
    const sending = request({ path: '/cases' }).then(
      () => 'sent',
      ({ status }) => status,
    );
    await meanwhile();
    const outcome = await sending;
    const seen = server.current.seen.map(({ path }) => path);
    return [outcome, seen.filter((path) => path.endsWith('/cases')).length];
  };
  // Two requests: the refused one and its repetition. Here the same person is still signed in,
  // also in the next case, where the token was renewed in between.
  expect(await send(async () => {})).toEqual(['sent', 2]);
  expect(await send(() => authClient.renewSession(app.keeper.getState().session?.access_token ?? ''))).toEqual([
    'sent',
    2,
  ]);
  answers = ['remove-and-continue'];
  // One request only. A repetition would carry Wanjiru's token and send in her name what Amina had
  // begun.
  expect(await send(() => app.signInWithPassword(wanjiru))).toEqual([401, 1]);
  expect((await authClient.getSession()).data.session).toEqual(app.keeper.getState().session);
});

test.each<[string, (app: App) => Promise<unknown>]>([
  ['somebody else signs in', (app) => app.signInWithPassword(wanjiru)],
  ['somebody else signs up', (app) => app.signUpWithPassword({ ...wanjiru, email: 'next@example.com' })],
  ['somebody starts without an account', (app) => app.signInAnonymously()],
])('withdrawn consents are sent while their owner can still do so, before %s', async (_, enter) => {
  const app = await startWithAmina();
  // Amina's own sign-in may have sent withdrawals as well; only the call before the change is of
  // interest.
  withdrawnAs = [];
  answers = ['remove-and-continue'];
  await enter(app);
  expect(withdrawnAs).toEqual([amina.email]);
});

test.each<[string, (app: App) => Promise<unknown>]>([
  ['an account', (app) => app.signInWithPassword(wanjiru)],
  ['a guest', (app) => app.startLocalGuestOnly()],
])(
  'whoever would become %s before the server has heard of a withdrawal stays, unless they say so',
  async (_, enter) => {
    const app = await startWithAmina();
    unheard = 1;
    // Answers the question about the reports only. The one about the withdrawal finds no answer
    // and is dismissed, so nothing may change.
    answers = ['remove-and-continue'];
    await expect(enter(app)).rejects.toThrow('Nothing has changed');
    expect([whoIsHere(app), await reports()]).toEqual([amina.email, ['a']]);
    expect(whoIsHere(await start())).toBe(amina.email);
    const next = await start();
    // Now both questions get a yes, and only then are Amina and her reports gone.
    answers = ['remove-and-continue', 'leave'];
    await enter(next);
    expect([whoIsHere(next) === amina.email, await reports()]).toEqual([false, []]);
  },
);

test('the PIN of the calculator goes with its owner, and the gesture with it', async () => {
  const app = await startWithAmina();
  await DecoyPinManager.getInstance().setPinConfig('4711', false);
  await QuickExitManager.getInstance().setEnabled(true);
  // Shows that the PIN worked before, so that the same check after signing out means something.
  expect(await DecoyPinManager.getInstance().canUnlockCalculator()).toBe(true);
  await app.signOut();
  expect(await DecoyPinManager.getInstance().canUnlockCalculator()).toBe(false);
  expect(QuickExitManager.getInstance().getConfig().enabled).toBe(false);
});

test('nobody is recorded because the last person wanted it, or known by the cookies of older versions', async () => {
  const app = await startWithAmina();
  await Storage.saveSettings({ stealthAutoRecordEnabled: true, emergencyContacts: ['Mary'], stealthTrigger: 'tap' });
  // Puts the settings in memory too. Clearing storage alone would leave the recording switched on
  // in the running app.
  await stealthSettings.load();
  keptCookies().push('session=amina');
  await app.signOut();
  // The trigger 'tap' is expected to stay, while the recording and the contacts go back to
  // nothing.
  const left = { stealthAutoRecordEnabled: false, emergencyContacts: [], stealthTrigger: 'tap' };
  expect(await Storage.getSettings()).toMatchObject(left);
  await waitFor(() => expect(stealthSettings.current().enableAutoRecord).toBe(false));
  expect(keptCookies()).toEqual([]);
});

test('a keystore that fails for a moment shows nobody the reports of another', async () => {
  const app = await startAfterAmina();
  // Only one read fails, the one that tells whose reports these are. Taking that for "nobody's"
  // would let Wanjiru in with Amina's report still there.
  phone.fail('secureStore.get', new Error('keystore busy'), {
    times: 1,
    when: (key) => String(key).includes('last_named_identity'),
  });
  answers = ['remove-and-continue'];
  await app.signInWithPassword(wanjiru);
  expect([whoIsHere(app), await reports()]).toEqual([wanjiru.email, []]);
});

describe('when the reports cannot be removed', () => {
  // Stays broken until the mocks are restored, also across a `start`, so a test can let one start
  // fail and the next one succeed.
  const breakStorage = () => jest.spyOn(draftStorage, 'clearAll').mockRejectedValue(new Error('disk full'));

  test.each([
    ['', 0],
    [', also where the phone had no room to note it at first', 3],
  ])('signing out works, and the next start finishes it before anything is shown%s', async (_, refusals) => {
    const app = await startWithAmina();
    breakStorage();
    // The first three writes are refused and later ones succeed, so the mark of leaving has to be
    // tried again.
    if (refusals) phone.fail('keyValueStore.set', new Error('disk full'), { times: refusals });
    await app.signOut();
    expect([whoIsHere(app), await reports()]).toEqual(['nobody', ['a']]);
    await start();
    // This start can't remove the reports either. It must show nobody and leave the mark for the
    // next one.
    expect(await reports()).toEqual(['a']);
    jest.restoreAllMocks();
    await start();
    expect([await reports(), photos()]).toEqual([[], []]);
    await writeReport('later');
    await start();
    // A report written after the removal survives a start, which proves that the mark has gone
    // with the finished job.
    expect(await reports()).toEqual(['later']);
  });

  test('a full phone that cannot even read them gets room to note that somebody has signed out', async () => {
    const app = await startWithAmina();
    // The phone counts as full while any saved case is there. Signing out has to drop those first,
    // or the mark could not be written.
    const isFull = () => [...phone.keyValues.keys()].some((key) => key.startsWith('@offline_'));
    phone.fail('keyValueStore.set', new Error('disk full'), { when: isFull });
    jest.spyOn(draftStorage, 'getAllDrafts').mockRejectedValue(new Error('disk full'));
    await app.signOut();
    jest.restoreAllMocks();
    expect([whoIsHere(app), await reports(), isFull()]).toEqual(['nobody', ['a'], false]);
    await start();
    expect([await reports(), photos()]).toEqual([[], []]);
  });

  test.each<[string, (app: App) => Promise<unknown>]>([
    ['somebody with a name', (app) => app.signInWithPassword(amina)],
    ['the next guest', (app) => app.startLocalGuestOnly()],
  ])('what a guest left goes before %s comes', async (_, enter) => {
    const app = await start();
    await app.startLocalGuestOnly();
    await writeReport('g');
    breakStorage();
    await app.signOut();
    jest.restoreAllMocks();
    await enter(app);
    // Nobody is asked: the guest has signed out, so finishing the removal needs no new consent.
    expect([await reports(), asked]).toEqual([[], []]);
  });

  test('a guest is still here when not even their leaving could be noted', async () => {
    const app = await start();
    await app.startLocalGuestOnly();
    await writeReport('g');
    breakStorage();
    // No limit this time, so every write is refused. Without a mark the next start would know
    // nothing of the leaving, so signing out has to fail visibly.
    phone.fail('keyValueStore.set', new Error('disk full'));
    await expect(app.signOut()).rejects.toThrow('This phone is full');
    expect([whoIsHere(app), await reports()]).toEqual(['guest', ['g']]);
  });

  test('nobody else gets in, not even half; the same person does', async () => {
    const app = await startWithAmina();
    breakStorage();
    await app.signOut();
    await expect(app.signInWithPassword(wanjiru)).rejects.toThrow('This phone is full');
    answers = ['remove-and-continue'];
    await expect(app.startLocalGuestOnly()).rejects.toThrow('This phone is full');
    // "Not even half" means that no session may be left in the keystore, or the next start could
    // let that person in.
    expect([whoIsHere(app), await authClient.hasStoredSession()]).toEqual(['nobody', false]);
    await app.signInWithPassword(amina);
    jest.restoreAllMocks();
    await start();
    // Amina is back, so her leaving no longer holds: the start after her return must not finish
    // the old removal.
    expect(await reports()).toEqual(['a']);
  });

  test('whoever comes back is let in only once that is noted, so that nothing they write goes with what they had left', async () => {
    const app = await startWithAmina();
    breakStorage();
    await app.signOut();
    // Letting her in means taking the mark back, which is a write. If it fails, she has to stay
    // out, as the next start would delete what she writes from now on.
    phone.fail('keyValueStore.set', new Error('disk full'));
    await expect(app.signInWithPassword(amina)).rejects.toThrow('This phone is full');
    expect(whoIsHere(app)).toBe('nobody');
    phone.heal();
    await app.signInWithPassword(amina);
    jest.restoreAllMocks();
    await authClient.signOut();
    await start();
    expect(await reports()).toEqual(['a']);
  });
});

describe('reports written without a name', () => {
  // The columns are the answers given and the reports left. The second row stops after one yes,
  // and its second question is dismissed.
  test.each<[string, string[], string[]]>([
    ['stay when the question is dismissed', [], ['g']],
    ['stay without a second yes', ['remove'], ['g']],
    ['go after two clear answers', ['remove', 'confirm-remove'], []],
  ])('%s', async (_, given, left) => {
    const app = await start();
    await app.startLocalGuestOnly();
    await writeReport('g');
    answers = [...given];
    await app.signInWithPassword(amina);
    // The sign-in can resolve while the question about the reports is still being dealt with, so
    // the outcome is waited for.
    await waitFor(async () => {
      expect(asked).toHaveLength(given.length === 0 ? 1 : 2);
      expect([whoIsHere(app), await reports(), photos().length]).toEqual([amina.email, left, left.length]);
    });
  });

  test('are never thought gone when they could not be removed', async () => {
    const app = await start();
    await app.startLocalGuestOnly();
    await writeReport('g');
    answers = ['remove', 'confirm-remove'];
    jest.spyOn(draftStorage, 'clearAll').mockRejectedValue(new Error('disk full'));
    await app.signInWithPassword(amina);
    // After two clear answers the person would believe the reports deleted, so they have to be
    // told when that failed.
    await waitFor(() => expect(asked.at(-1)).toBe('Some reports are still here'));
  });

  test('leave a case that the account signed in to can’t reach, if files for it are still here', async () => {
    const app = await start();
    await app.signInAnonymously();
    await writeReport('g');
    // A queued draft that already has a case: some of its files are still to be sent. Under
    // Amina's account they would go to a case she can't reach, so the link has to go while the
    // report stays.
    await draftStorage.saveDraft({ id: 'g', status: 'queued', caseId: 'hers', casePathway: 'escalate' });
    answers = ['leave-cases'];
    await app.signInWithPassword(amina);
    expect((await draftStorage.getDraft('g'))?.caseId).toBeUndefined();
  });

  test('stay, unless they say otherwise, when the guest wants to connect just as a sign-in is being stored', async () => {
    const app = await start();
    await app.startLocalGuestOnly();
    await writeReport('g');
    // The sign-in has been accepted but stops at writing its session. In this gap the guest taps
    // to connect, with the server out of reach.
    const store = phone.hold('secureStore.set');
    const signingIn = app.signInWithPassword(amina);
    await waitFor(() => expect(phone.calls('secureStore.set').join()).toContain('local_auth_session'));
    server.current.disturb({ path: '/auth', drop: true });
    const connecting = app.connectWithoutAccount();
    await new Promise((resolve) => later(resolve, 100));
    store();
    await signingIn;
    // The tap must notice the finished sign-in and not bring the guest back, and the reports are
    // kept.
    expect([await connecting, whoIsHere(app), await reports()]).toEqual(['sign-in-instead', amina.email, ['g']]);
  });

  test('stay without a question when the account only gets a name', async () => {
    const app = await start();
    await app.startLocalGuestOnly();
    await writeReport('g');
    const created = await app.signUpWithPassword({ email: 'new@example.com', password: wanjiru.password });
    expect(created).toMatchObject({ requiresEmailConfirmation: false, checkEmail: false });
    // The person stays the same when a guest gets an account of their own, so there is nothing to
    // ask about.
    expect([whoIsHere(app), await reports(), asked]).toEqual(['new@example.com', ['g'], []]);
  });

  test('stay with the guest when there is no connection for an account', async () => {
    const app = await start();
    await app.startLocalGuestOnly();
    await writeReport('g');
    server.current.disturb({ path: '/auth', drop: true });
    await expect(app.signUpWithPassword(wanjiru)).rejects.toThrow('Creating an account needs a connection');
    expect(await app.connectWithoutAccount()).toBe('local-guest');
    expect([whoIsHere(await start()), await reports()]).toEqual(['guest', ['g']]);
  });
});

describe('an anonymous account', () => {
  async function startAnonymously() {
    const app = await start();
    await app.signInAnonymously();
    await writeReport('g');
    return app;
  }

  test('leaves a guest with the reports when its session has ended, and the next person is asked about them', async () => {
    await startAnonymously();
    // The account behind the guest is lost, but its reports must not become nobody's. The next
    // start shows a local guest who still has them.
    await authClient.signOut();
    const app = await start();
    expect([whoIsHere(app), await reports()]).toEqual(['guest', ['g']]);
    answers = ['remove', 'confirm-remove'];
    await app.signInWithPassword(amina);
    await waitFor(async () => expect([asked.length, await reports()]).toEqual([2, []]));
  });

  test('whose session has ended gives way to a new one with a name, and the reports stay', async () => {
    const app = await startAnonymously();
    await authClient.signOut();
    const email = 'after@example.com';
    await app.signUpWithPassword({ email, password: wanjiru.password });
    expect([whoIsHere(app), await reports()]).toEqual([email, ['g']]);
  });

  test('keeps its cases when somebody who wants to sign in can’t be let in', async () => {
    const app = await startAnonymously();
    const { session } = app.keeper.getState();
    phone.fail('keyValueStore.set', new Error('disk full'));
    await expect(app.signInWithPassword(amina)).rejects.toThrow('This phone is full');
    phone.heal();
    // The client has to hold the old session as well. If it kept the one of the refused sign-in,
    // requests would go out under the wrong account.
    expect((await authClient.getSession()).data.session).toEqual(session);
    expect(whoIsHere(await start())).toBe('anonymous');
  });

  test('is left for another one only after a clear yes if it has cases, and never asked about when it gets a name', async () => {
    const app = await startAnonymously();
    await draftStorage.saveDraft({ id: 'g', status: 'submitted', caseId: 'hers' });
    const { session } = app.keeper.getState();
    // The report was sent, so the case belongs to the anonymous session, which nobody can sign in
    // to again. Without an answer the sign-in is refused.
    await expect(app.signInWithPassword(amina)).rejects.toThrow('your cases are still yours');
    expect([app.keeper.getState().session, (await authClient.getSession()).data.session]).toEqual([session, session]);
    answers = ['leave-cases'];
    await app.signInWithPassword(amina);
    // The first two titles are equal: the same question comes again at the second attempt, and
    // this time it is answered.
    expect([whoIsHere(app), await reports(), asked[0]]).toEqual([amina.email, ['g'], asked[1]]);
  });

  test('stays the only one of its guest, however often they connect', async () => {
    const app = await start();
    await app.startLocalGuestOnly();
    server.current.seen.length = 0;
    server.current.disturb({ path: '/auth/signup', delay: 200, times: 1 });
    const taps = [app.connectWithoutAccount(), app.connectWithoutAccount()];
    await new Promise((resolve) => later(resolve, 50));
    // Two taps, one signal: the second joined the attempt that was already under way.
    expect(connecting).toEqual([true]);
    taps.push(app.connectWithoutAccount());
    expect(await Promise.all(taps)).toEqual(['owned-auth', 'owned-auth', 'owned-auth']);
    const { session } = app.keeper.getState();
    expect(await app.connectWithoutAccount()).toBe('owned-auth');
    // Four calls in all, the last one after the connection was made, led to one request and one
    // user.
    expect([app.keeper.getState().session?.user.id, server.current.seen.length]).toEqual([session?.user.id, 1]);
    expect(connecting.at(-1)).toBe(false);
  });

  test('is gone once its guest signs out, also when they went on without it', async () => {
    const app = await startAnonymously();
    expect(await app.startLocalGuestOnly()).toBe('local-guest');
    await app.signOut();
    expect([whoIsHere(app), whoIsHere(await start()), await reports()]).toEqual(['nobody', 'nobody', []]);
  });

  test('is still the same when it has got a name since the last start', async () => {
    const app = await startAnonymously();
    const email = 'named@example.com';
    // Goes past the keeper, which therefore still shows 'anonymous' until the next start reads the
    // stored session.
    await authClient.upgradeGuest({ ...wanjiru, email });
    expect(whoIsHere(app)).toBe('anonymous');
    expect([whoIsHere(await start()), await reports(), asked]).toEqual([email, ['g'], []]);
    await authClient.signOut();
    // 'nobody' and not 'guest': the phone has noted that the reports now belong to a named
    // account.
    expect(whoIsHere(await start())).toBe('nobody');
  });
});

describe('a start without an account', () => {
  test.each([
    ['while she is signed in', startWithAmina],
    ['after her session ended', startAfterAmina],
  ])('asks about Amina’s reports %s', async (_, startThen) => {
    const app = await startThen();
    const before = whoIsHere(app);
    expect(await app.signInAnonymously()).toBe('sign-in-instead');
    expect([whoIsHere(app), await reports()]).toEqual([before, ['a']]);
    answers = ['remove-and-continue'];
    expect(await app.signInAnonymously()).toBe('owned-auth');
    // Two questions for two attempts. The first was dismissed and changed nothing, neither the
    // person nor the reports.
    expect([whoIsHere(app), await reports(), asked.length]).toEqual(['anonymous', [], 2]);
  });

  test('without a connection brings nobody back at the next start', async () => {
    const app = await startWithAmina();
    server.current.disturb({ path: '/auth', drop: true });
    answers = ['remove-and-continue'];
    // The start falls back to the phone only. Amina's session has to be gone by then, or the next
    // start would bring her back.
    expect(await app.signInAnonymously()).toBe('local-guest');
    await writeReport('g');
    expect([whoIsHere(await start()), await reports()]).toEqual(['guest', ['g']]);
  });

  test('asks once, even when the service turns out to be missing', async () => {
    const app = await startAfterAmina();
    server.current.disturb({ path: '/auth', status: 404 });
    answers = ['remove-and-continue', 'try-again'];
    expect(await runGuestEntry({ ...app, ask })).toBe('try-again');
    // No answers are left here. Had the question about the reports come again, its dismissal would
    // give 'sign-in-instead'; 'try-again' shows that only the service question was asked.
    expect(await runGuestEntry({ ...app, ask })).toBe('try-again');
    expect(await reports()).toEqual(['a']);
    answers = ['continue-local'];
    expect(await runGuestEntry({ ...app, ask })).toBe('local-guest');
    // Four questions: two in the first round, one in the second, one in the third. The reports go
    // only now, when the start really happens.
    expect([await reports(), asked.length]).toEqual([[], 4]);
  });
});

describe('a bad day of the server', () => {
  test.each([
    ['unreachable', { drop: true }],
    ['broken', { status: 500, body: {} }],
    ['very slow', { delay: 300 }],
  ])('signs nobody out at the start: %s', async (_, disturbance) => {
    await startWithAmina();
    letTokensExpire();
    // The slow answer takes a real 300 ms, while `hurry` cuts the 15 000 ms of `post` to 150, so
    // it counts as a timeout.
    server.current.disturb({ path: '/auth', ...disturbance });
    hurry();
    const app = await start();
    expect([whoIsHere(app), await reports()]).toEqual([amina.email, ['a']]);
  });

  test('an ended session shows at the next start only, and its reports wait for their owner', async () => {
    const app = await startWithAmina();
    letTokensExpire();
    // Unlike a bad connection, this is a clear no: the session is over. The running app still
    // shows Amina, so that she isn't thrown out in the middle of something.
    server.current.disturb({ path: '/auth/token', status: 401, body: { code: 'refresh_token_invalid' }, times: 1 });
    expect((await authClient.getSession()).data.session).toBeNull();
    expect([whoIsHere(app), await reports()]).toEqual([amina.email, ['a']]);
    const next = await start();
    expect([whoIsHere(next), await reports()]).toEqual(['nobody', ['a']]);
    await next.signInWithPassword(amina);
    expect([await reports(), asked]).toEqual([['a'], []]);
  });

  test('signing out everywhere without an answer changes nothing', async () => {
    const app = await startWithAmina();
    // A status of 200 alone is not enough: the empty body confirms nothing, so the person and the
    // reports stay.
    server.current.disturb({ path: '/auth/logout', status: 200, body: {} });
    await expect(app.signOutEverywhere()).rejects.toThrow('not confirmed');
    expect([whoIsHere(app), await reports()]).toEqual([amina.email, ['a']]);
  });
});

describe('when the start could not find out in time', () => {
  /** The keystore takes longer than the start waits. */
  async function startUnsure() {
    hurry();
    phone.delay('secureStore.get', 40_000);
    const app = await start();
    phone.delay('secureStore.get', 0);
    // Nobody is shown, but provisionally: the read that began with the start is still under way,
    // and its result can come at any later moment.
    expect([whoIsHere(app), app.keeper.getState().isAuthProvisional]).toEqual(['nobody', true]);
    // From here on the app's limits have their full length again, so the steps that follow aren't
    // cut short.
    jest.mocked(setTimeout).mockRestore();
    return app;
  }

  test('what the person does meanwhile holds', async () => {
    await startWithAmina();
    const app = await startUnsure();
    answers = ['remove-and-continue'];
    await app.startLocalGuestOnly();
    // Waits for the late read to end. Only after that does it show whether the old session has
    // pushed the guest aside.
    await until(app, ({ isAuthProvisional }) => !isAuthProvisional);
    expect([whoIsHere(app), await authClient.hasStoredSession()]).toEqual(['guest', false]);
  });

  test('whoever has come and gone meanwhile brings nobody back', async () => {
    await startWithAmina();
    const app = await startUnsure();
    answers = ['remove-and-continue'];
    await app.startLocalGuestOnly();
    await app.signOut();
    await until(app, ({ isAuthProvisional }) => !isAuthProvisional);
    expect([whoIsHere(app), whoIsHere(await start())]).toEqual(['nobody', 'nobody']);
  });

  test('a session signed in meanwhile is not taken for the late one', async () => {
    const app = await startUnsure();
    await app.signInAnonymously();
    await until(app, ({ isAuthProvisional }) => !isAuthProvisional);
    // The late read now finds a session in the keystore, but it is the new one. Removing it as an
    // outdated one would sign the person out.
    expect([whoIsHere(app), await authClient.hasStoredSession()]).toEqual(['anonymous', true]);
  });

  /** A guest whose case only her own session leads to. Its photo is still on its way. */
  async function leaveGuest() {
    const app = await start();
    await app.signInAnonymously();
    await writeReport('g');
    await draftStorage.saveDraft({ id: 'g', status: 'queued', caseId: 'hers', casePathway: 'escalate' });
    return app.keeper.getState().session?.user.id;
  }

  async function startUnreadable() {
    // Reading the session fails until `heal` is called, unlike in `startUnsure`, where it only
    // takes long.
    phone.fail('secureStore.get', new Error('keystore busy'), { when: (key) => String(key).includes('auth_session') });
    hurry();
    const app = await start();
    expect([whoIsHere(app), app.keeper.getState().isAuthProvisional]).toEqual(['nobody', true]);
    return app;
  }

  test.each([
    ['', {}],
    [', also without a connection', { drop: true }],
  ])('a guest who starts without an account again gets her own one back%s', async (_, line) => {
    const id = await leaveGuest();
    const app = await startUnsure();
    server.current.disturb({ path: '/auth', ...line });
    // 'owned-auth' even without a connection: the session comes from the phone, so no new account
    // is needed. A new one would cut her off from her case.
    expect(await app.signInAnonymously()).toBe('owned-auth');
    await until(app, ({ isAuthProvisional }) => !isAuthProvisional);
    const found = [app.keeper.getState().session?.user.id, (await draftStorage.getDraft('g'))?.caseId];
    expect(found).toEqual([id, 'hers']);
    expect((await authClient.getSession()).data.session?.user.id).toBe(id);
  });

  test('also when it can’t be read before she has started', async () => {
    const id = await leaveGuest();
    const app = await startUnreadable();
    // The keystore can't say whether she has an account, so she starts on the phone only. Once it
    // can be read, her old session is taken up and the case with it.
    expect(await app.signInAnonymously()).toBe('local-guest');
    phone.heal();
    await until(app, ({ isAuthProvisional }) => !isAuthProvisional);
    const found = [app.keeper.getState().session?.user.id, (await draftStorage.getDraft('g'))?.caseId];
    expect(found).toEqual([id, 'hers']);
  });

  test('also when the phone refuses her marks just as she is let in', async () => {
    const id = await leaveGuest();
    let reads = 0;
    // The first two reads of the marks succeed and those from the third on fail, which puts the
    // failure late in the start.
    const isLater = (key: unknown) => key === IDENTITY_MARKS_KEY && ++reads > 2;
    phone.fail('keyValueStore.get', new Error('database is locked'), { when: isLater });
    hurry();
    const app = await start();
    expect(whoIsHere(app)).toBe('nobody');
    phone.heal();
    expect(await app.signInAnonymously()).toBe('owned-auth');
    expect(app.keeper.getState().session?.user.id).toBe(id);
  });

  test('a guest is signed out only once her own session has gone too', async () => {
    await leaveGuest();
    const app = await startUnreadable();
    await app.signInAnonymously();
    phone.fail('secureStore.remove', new Error('keystore busy'), {
      when: (key) => String(key).includes('auth_session'),
    });
    // If the session can't be removed, signing out must not claim success: the session could be
    // read later and bring her back.
    await expect(app.signOut()).rejects.toThrow('keystore busy');
    expect([whoIsHere(app), await reports()]).toEqual(['guest', ['g']]);
    phone.heal();
    await app.signOut();
    await until(app, ({ isAuthProvisional }) => !isAuthProvisional);
    // With the removal done, neither the read that was still running nor the next start may find
    // her again.
    expect([whoIsHere(app), whoIsHere(await start()), await reports()]).toEqual(['nobody', 'nobody', []]);
  });

  test('also when the phone keeps her waiting for it: she starts without it meanwhile', async () => {
    const id = await leaveGuest();
    // The read neither fails nor ends until `goOn` is called, so she can't be made to wait for it.
    const goOn = phone.hold('secureStore.get');
    hurry();
    const app = await start();
    expect(await app.signInAnonymously()).toBe('local-guest');
    goOn();
    await until(app, ({ isAuthProvisional }) => !isAuthProvisional);
    expect(app.keeper.getState().session?.user.id).toBe(id);
  });

  test.each([
    ['', startUnsure],
    // In a hurry, the server would have 150 ms to sign her in.
    [', also while it can’t be read', () => startUnreadable().finally(() => jest.mocked(setTimeout).mockRestore())],
  ])('she is asked before she leaves it for an account with a name%s', async (_, startThen) => {
    const id = await leaveGuest();
    const app = await startThen();
    // The phone doesn't know yet whether she has cases behind a session, but it must ask as if she
    // had. The single question is dismissed, and her own session returns.
    await expect(app.signInWithPassword(amina)).rejects.toThrow('your cases are still yours');
    phone.heal();
    await until(app, ({ isAuthProvisional }) => !isAuthProvisional);
    expect([app.keeper.getState().session?.user.id, asked.length]).toEqual([id, 1]);
  });

  test.each<[string, string, (app: App) => Promise<unknown>]>([
    ['with an account', 'anonymous', (app) => app.signInAnonymously()],
    ['on this phone only', 'guest', (app) => app.startLocalGuestOnly()],
  ])('whoever starts anew %s never gets the session that a deletion had to leave', async (_, person, startAnew) => {
    const id = await leaveGuest();
    const app = await startUnreadable();
    phone.fail('secureStore.remove', new Error('keystore busy'), {
      when: (key) => String(key).includes('auth_session'),
    });
    // The deletion admits that the session is still there. Whoever starts next must not inherit it
    // when the keystore works again.
    expect((await deleteLocalPrivacyData()).failures).toContain(SESSION_STEP);
    await startAnew(app);
    phone.heal();
    await until(app, ({ isAuthProvisional }) => !isAuthProvisional);
    // Checked in the running app and after a restart, since both read the stored session.
    for (const { keeper } of [app, await start()]) {
      expect(whoIsHere({ keeper })).toBe(person);
      expect(keeper.getState().session?.user.id).not.toBe(id);
    }
  });
});

describe('whoever acted last decides who is in, however late an answer comes', () => {
  const password = 'new brave kettle';
  // The columns are the path that answers late, the first action, the action that overtakes it,
  // and who has to be there in the end.
  test.each<[string, string, (app: App) => Promise<unknown>, (app: App) => Promise<unknown>, string]>([
    ['sign-in', '/auth/token', (app) => app.signInWithPassword(amina), (app) => app.startLocalGuestOnly(), 'guest'],
    [
      'start without an account',
      '/auth/signup',
      (app) => app.signInAnonymously(),
      (app) => app.signInWithPassword(amina),
      amina.email,
    ],
    [
      'start without an account that is refused',
      '/auth/signup',
      (app) => app.signInAnonymously(),
      (app) => app.signInWithPassword(amina),
      amina.email,
    ],
    [
      'sign-up',
      '/auth/signup',
      (app) => app.signUpWithPassword({ email: 'a@b.cd', password }),
      (app) => app.startLocalGuestOnly(),
      'guest',
    ],
  ])('a %s', async (name, path, early, late, person) => {
    const app = await start();
    server.current.disturb({
      path,
      times: 1,
      ...(name.endsWith('refused') ? { delay: 300, status: 503 } : { late: 300 }),
    });
    // The rejection is turned into a value at once; it may come while the second action is still
    // awaited, when nobody would be handling it.
    const overtaken = early(app).catch((error) => error);
    // Lets the first request leave before the second action begins, so that there really is
    // something to overtake.
    await new Promise((resolve) => later(resolve, 50));
    await late(app);
    expect(await overtaken).toMatchObject({ message: AUTH_ERROR_COPY.overtaken });
    expect([whoIsHere(app), whoIsHere(await start()), asked]).toEqual([person, person, []]);
  });

  test('a new password', async () => {
    const app = await start();
    const account = { email: 'once@example.com', password: amina.password };
    await authClient.signUp(account);
    await app.signInWithPassword(account);
    server.current.disturb({ path: '/auth/password', late: 300, times: 1 });
    const overtaken = app.changePassword(account.password, password).catch((error) => error);
    await new Promise((resolve) => later(resolve, 50));
    // The change of password is still waiting for its answer. A session that comes with it must
    // not sign the person in again.
    await app.signOut();
    expect(await overtaken).toMatchObject({ message: AUTH_ERROR_COPY.overtaken });
    expect([whoIsHere(app), whoIsHere(await start())]).toEqual(['nobody', 'nobody']);
  });
});

test('deleting everything ends a guest too', async () => {
  const app = await start();
  await app.startLocalGuestOnly();
  await runAppReset('privacy-delete');
  expect([whoIsHere(app), whoIsHere(await start())]).toEqual(['nobody', 'nobody']);
});

test.each(['before', 'after'])(
  'a session that a deletion had to leave brings nobody back to the next person’s reports: it can be removed %s they start',
  async (moment) => {
    const app = await start();
    await app.signInAnonymously();
    phone.fail('secureStore.remove', new Error('keystore busy'), {
      when: (key) => String(key).includes('auth_session'),
    });
    await deleteLocalPrivacyData();
    // In one case the keystore recovers before the guest starts, in the other only after that; the
    // old session must lose both times.
    if (moment === 'before') phone.heal();
    hurry();
    await app.startLocalGuestOnly();
    phone.heal();
    await writeReport('g');
    // Leaves time for a late removal or a late read of the old session to have its effect, if it
    // has one.
    await new Promise((resolve) => later(resolve, 100));
    expect([whoIsHere(app), whoIsHere(await start()), await reports()]).toEqual(['guest', 'guest', ['g']]);
  },
);

test('whoever deletes everything just as they are being connected is not signed in by that', async () => {
  const app = await start();
  await app.startLocalGuestOnly();
  let deleteOn = () => {};
  // Holds the deletion in the middle, for this one call of `reset`, until `deleteOn` is called.
  jest.spyOn(offlineSyncManager, 'reset').mockReturnValueOnce(new Promise((resolve) => (deleteOn = resolve)));
  const deleting = runPrivacyTask('delete', deleteLocalPrivacyData);
  // The mark shows that the deletion has begun. Only then does the connecting start, and it gets
  // as far as storing a session before the deletion goes on.
  await waitFor(async () => expect((await readIdentityMarks()).leaving).toBeDefined());
  const connecting = app.connectWithoutAccount().catch((error) => error);
  await waitFor(async () => expect(await authClient.hasStoredSession()).toBe(true));
  deleteOn();
  await deleting;
  expect(await connecting).toMatchObject({ message: AUTH_ERROR_COPY.overtaken });
  expect([whoIsHere(app), whoIsHere(await start())]).toEqual(['nobody', 'nobody']);
});
