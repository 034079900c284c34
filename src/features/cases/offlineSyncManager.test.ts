/*
 * Runs the sync queue on a simulated phone whose network, storage, keystore and app state the
 * tests control, while a scripted function stands in for the sending. A typical test queues
 * reports offline, sets in `ends` how their next sendings finish, goes online, and waits until
 * `sent`, `notices` and the remaining queue show the outcome. Those variables and the manager are
 * shared by the tests and renewed before each one. Calling start() again within a test stands for
 * opening the app anew over the same storage. Runs also begin by themselves, so results are mostly
 * awaited with waitFor.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { pretendAppState } from 'tests/phone/appState';
import { restart } from 'tests/restart';
import { refreshRemoteRuntimeConfig } from '~/core/config/runtimeConfig';
import { ApiError, request } from '~/core/server/request';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { SYNC_QUEUE_KEY } from '~/core/storage/storageKeys';
import { getConsentLedgerStatuses, recordPathwayConsent, withdrawConsent } from '~/features/consents/consentLedger';
import { stopPartnerSharing } from '~/features/consents/partnerConsents';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { authClient } from '~/features/session/authClient';
import { requireOwnedApiToken } from '~/features/session/ownedApiToken';
import { DRAFT_COPY } from '~/i18n/draftsCopy';
import { canWriteCaseDetailCache, getCaseDetailCacheGeneration } from './caseDetailCache';
import { buildDraftTimelineItems } from './localCase';
import { offlineSyncManager as appManager, OfflineSyncManager, type SendReport } from './offlineSyncManager';
import { DraftOnTheWay } from './sending/draftOnTheWay';
import { describeReportState } from './state/describeReportState';
import { getReportState } from './state/reportState';
import { PartnerRoutingConflictError, UnreachableError } from './submissionErrors';
import { isTriedAgain } from './syncQueueItem';

/**
 * These two are told apart by the queue: a server error uses up one of a report's tries, a missing
 * network uses up none.
 */
const SERVER_ERROR = new ApiError('Internal error', { status: 500 });
const NO_NETWORK = new TypeError('Network request failed');

let sent: string[] = [];
/** What the next sendings of a report end with; nothing left is a success. */
let ends: Record<string, (Error | (() => unknown))[]> = {};
/**
 * Takes the next scripted end of this report. An error is thrown; a function is awaited, and may
 * hang, reject, or change the manager in the middle of a sending. The check comes after that, so a
 * report that was taken back meanwhile is not entered as sent.
 */
const send: SendReport = async ({ draft, watch }) => {
  const end = ends[draft.id]?.shift();
  if (end instanceof Error) throw end;
  await end?.();
  watch.check();
  sent.push(draft.id);
};

/**
 * The config is read through fetch, so the answer is planted there and then fetched at once. The
 * mock stays in place for later refreshes until another one replaces it.
 */
async function switchSending(isOn: boolean) {
  jest.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({ features: { caseSubmission: isOn } }));
  await refreshRemoteRuntimeConfig();
}

let manager: OfflineSyncManager;
let notices: string[];
function start() {
  // The manager before it is not stopped, only no longer referred to here. The new one knows just
  // what was stored, as after a restart of the app.
  manager = new OfflineSyncManager(send);
  notices = [];
  manager.addSyncCallback((status, progress) => {
    notices.push(progress === undefined ? status : `${status} ${progress.toFixed(2)}`);
  });
}

/** Queued while nothing is sent yet. */
async function queue(...ids: string[]) {
  // Going offline first keeps add from setting off a run before the whole list is there. Called
  // without ids, this only takes the phone offline.
  phone.setNetwork({ isConnected: false });
  for (const id of ids) {
    await draftStorage.saveDraft({ id, currentStep: 'completed' });
    await add(id);
  }
  // Whatever was announced while queueing is dropped, so that the tests see the notices of the run
  // alone.
  notices = [];
}
/**
 * The pathway is part of the item's id, so the same draft with another pathway comes as a
 * different item. That one draft still waits only once is up to the manager.
 */
const add = (draftId: string, pathway = 'escalate') =>
  manager.addToSyncQueue({
    id: `submit_${draftId}_${pathway}`,
    type: 'submit',
    data: { draftId, pathway },
    maxRetries: 3,
  });
const goOnline = () => phone.setNetwork({ isConnected: true });
/**
 * One row for each waiting report: its draft, why it waits and how many tries it has used. The
 * reason is undefined as long as nothing has held it up.
 */
const left = () =>
  manager.getSyncQueueItems().map(({ data, blockedReason, retryCount }) => [data.draftId, blockedReason, retryCount]);

beforeEach(async () => {
  restart();
  // The app's own manager uses the same storage, so its reset clears away what an earlier test
  // left. The manager under test is started last, over an empty store and with sending switched
  // on.
  await appManager.reset();
  sent = [];
  ends = {};
  await switchSending(true);
  start();
});
afterEach(() => jest.restoreAllMocks());

test('the newest goes first, as soon as the phone is online again', async () => {
  await queue('a', 'b', 'c');
  expect(manager.getSyncQueueRecoveryMessage()).toBe('3 optional online sync item(s) saved on this device.');
  goOnline();
  // 'success' or 'error' closes a run, so waiting for it as the last notice means that the run is
  // over.
  await waitFor(() => expect(notices.at(-1)).toBe('success'));
  expect(sent).toEqual(['c', 'b', 'a']);
  // Progress is the share of reports dealt with: 1/3, 2/3 and 3/3, rounded to two places.
  expect(notices).toEqual(['syncing', 'syncing 0.33', 'syncing 0.67', 'syncing 1.00', 'success']);
  expect(manager.getSyncQueueRecoveryMessage()).toBeUndefined();
});

test('from one report to the next, those that follow are never said to wait for a connection', async () => {
  await queue('a', 'b', 'c');
  ends = { b: [NO_NETWORK] };
  const told: unknown[] = [];
  manager.followQueue(() => {
    // Only changes are recorded. A moment without a current report between two sendings would show
    // up as an extra null between 'c', 'b' and 'a', and b's failure must not cause one either.
    const now = manager.getSendingView()?.sendingDraftId;
    if (now !== told.at(-1)) told.push(now);
  });
  goOnline();
  await waitFor(() => expect(notices.at(-1)).toBe('error'));
  expect(told).toEqual([null, 'c', 'b', 'a', null]);
});

test('a report that was never tried goes before one that was cut off, also when the app was closed over that', async () => {
  await queue('a', 'b');
  let isUnderWay = false;
  // A promise that never settles leaves the sending open for good, which is how a closed app looks
  // from the next start.
  const hang = () => {
    isUnderWay = true;
    return new Promise(() => {});
  };
  ends = { b: [hang] };
  goOnline();
  await waitFor(() => expect(isUnderWay).toBe(true));
  // By age alone b would go first again. That a goes first shows that the interrupted try was
  // noted in storage before the sending began.
  start();
  await manager.startSync();
  expect(sent).toEqual(['a', 'b']);
});

test('one that is cut off at each start keeps no other here, even if that one was tried before', async () => {
  await queue('a', 'b');
  // Both fail once for lack of a network, so both count as tried. Only then does b hang, at the
  // second start.
  ends = { a: [NO_NETWORK], b: [NO_NETWORK, () => new Promise(() => {})] };
  goOnline();
  await waitFor(() => expect(notices.at(-1)).toBe('error'));
  start();
  // This run never ends, so it can't be awaited. An empty list for b shows that the hanging
  // sending has been taken up.
  void manager.startSync();
  await waitFor(() => expect(ends.b).toEqual([]));
  start();
  await manager.startSync();
  expect(sent).toEqual(['a', 'b']);
});

test('one draft waits once; another pathway takes the place of the first', async () => {
  await queue('a');
  // The same draft and pathway again add nothing, while another pathway replaces the item instead
  // of joining it.
  await add('a');
  expect(manager.getSyncQueueItems()).toHaveLength(1);
  await add('a', 'referral');
  expect(manager.getSyncQueueItems()).toMatchObject([{ data: { pathway: 'referral' } }]);
});

test('three refusals need the person, a missing network never does', async () => {
  await queue('a', 'b');
  ends = { a: Array(3).fill(SERVER_ERROR), b: Array(5).fill(NO_NETWORK) };
  phone.setNetwork({ isConnected: true });
  await manager.startSync().catch(() => {});
  await manager.startSync(true);
  for (let run = 0; run < 3; run += 1) await manager.startSync();
  // Three server errors bring a to its limit of 3 and block it. The failures of b are as many or
  // more, yet its count is still 0 and it remains free to go.
  expect(left()).toEqual([
    ['a', 'max_retries', 3],
    ['b', 'retry_pending', 0],
  ]);
  expect(manager.getSyncQueueItems()[0]).toMatchObject({ lastError: 'ApiError', blockedAt: expect.any(Date) });
  // From here on each sending would succeed, so whatever stays behind was not tried. A plain run
  // passes over a; only startSync(true), the try a person asks for, takes it up again.
  ends = {};
  await manager.startSync();
  expect(sent).toEqual(['b']);
  await manager.startSync(true);
  expect(sent).toEqual(['b', 'a']);
});

test('a conflict with the partner waits for the person, and keeps nobody else', async () => {
  await queue('a', 'b');
  ends = { b: [new PartnerRoutingConflictError('partner_not_accepting', 'omvera')] };
  goOnline();
  await waitFor(() => expect(notices.at(-1)).toBe('error'));
  // The newest, b, meets the conflict first, and a is still sent in the same run. The conflict
  // uses up no try.
  expect([sent, left()]).toEqual([['a'], [['b', 'needs_confirmation', 0]]]);
  expect(manager.getSyncQueueRecoveryMessage()).toContain('confirm sharing with OMVERA');
});

describe('a report that waits because its partner refused it', () => {
  const partnerSharing = { partnerStableId: 'omvera', requested: true };
  const refusal = () => new PartnerRoutingConflictError('partner_not_accepting', 'omvera');
  // The report is read afresh, because stopPartnerSharing is given the draft as it is stored at
  // that moment.
  const stop = async () => stopPartnerSharing((await draftStorage.getDraft('a')) as ReportDraft);
  // It goes on hearing of each report that is saved.
  afterEach(() => manager.reset());

  // Each row gives the report, the decision taken while it waits, and what is left afterwards.
  // With 'referral' the partner is the only recipient, so stopping leaves nobody to send to and
  // new consent is needed. With 'escalate' the report can go without the partner.
  test.each<[string, Partial<ReportDraft>, () => Promise<unknown>, unknown[]]>([
    ['goes at once without it, if its person stops the sharing', {}, stop, []],
    [
      'waits for a new decision, if nobody else gets it',
      { selectedPathway: 'referral' },
      stop,
      [['a', 'needs_consent', 0]],
    ],
    [
      'waits to be confirmed, if the partner is turned down on the review',
      {},
      () => draftStorage.saveDraft({ id: 'a', partnerSharing: { ...partnerSharing, requested: false } }),
      [['a', 'needs_consent', 0]],
    ],
    [
      'goes on waiting, if something else is noted',
      {},
      () => draftStorage.saveDraft({ id: 'a', caseSubmissionError: 'x' }),
      [['a', 'needs_confirmation', 0]],
    ],
  ])('%s', async (_what, report, decide, waiting) => {
    await queue('a');
    // Without a pathway in the row this falls back to 'escalate' and changes nothing; 'referral'
    // takes the place of the first item.
    await add('a', report.selectedPathway);
    await draftStorage.saveDraft({ id: 'a', selectedPathway: 'escalate', partnerSharing, ...report });
    ends = { a: [refusal()] };
    goOnline();
    await waitFor(() => expect(notices.at(-1)).toBe('error'));
    expect(left()).toEqual([['a', 'needs_confirmation', 0]]);
    await decide();
    // What is still waiting must not have been sent, so the expected arrivals follow from the last
    // column of the row.
    await waitFor(() => expect([sent, left()]).toEqual([waiting.length > 0 ? [] : ['a'], waiting]));
  });

  test('does not wait for a connection any more, if its only recipient is turned down before', async () => {
    await queue('a');
    await add('a', 'referral');
    const declined = { ...partnerSharing, requested: false };
    // The phone stays offline in this test, so saving the draft is the only thing that can change
    // the reason.
    await draftStorage.saveDraft({ id: 'a', selectedPathway: 'referral', partnerSharing: declined });
    await waitFor(() => expect(left()).toEqual([['a', 'needs_consent', 0]]));
  });

  test('goes with the next run, if the phone could not read it when the sharing was stopped', async () => {
    await queue('a');
    await draftStorage.saveDraft({ id: 'a', selectedPathway: 'escalate', partnerSharing });
    ends = { a: [refusal()] };
    goOnline();
    await waitFor(() => expect(notices.at(-1)).toBe('error'));
    // Read before the failure is planted, so that the single failing read is not used up by the
    // test itself.
    const draft = (await draftStorage.getDraft('a')) as ReportDraft;
    jest.spyOn(draftStorage, 'getDraft').mockRejectedValueOnce(new Error('busy'));
    await stopPartnerSharing(draft);
    await manager.startSync();
    await waitFor(() => expect(sent).toEqual(['a']));
  });

  test('goes with the next start, if the app was closed when the sharing had just been stopped', async () => {
    await queue();
    await draftStorage.saveDraft({ id: 'a', currentStep: 'completed', selectedPathway: 'escalate', partnerSharing });
    await stop();
    // Puts the report into the queue with the refusal already noted although the sharing was
    // stopped before, which is the state a closed app leaves behind. The phone is offline, so this
    // manager does not send it.
    await manager.sendReport({ draftId: 'a', pathway: 'escalate' }, 'needs_confirmation');
    const next = jest.fn();
    // It has a sending function of its own, so the one call can only come from the new manager.
    await new OfflineSyncManager(next).startSync();
    await waitFor(() => expect(next).toHaveBeenCalledTimes(1));
  });

  const isAsked = () => left().some(([, blockedReason]) => blockedReason === 'needs_confirmation');
  // In the first row the sharing ends during a's own sending, just before the refusal arrives. In
  // the second, a has been refused already, and b stays on its way until the question about a has
  // disappeared.
  test.each<[string, () => typeof ends]>([
    ['before the refusal came', () => ({ a: [() => stop().then(() => Promise.reject(refusal()))] })],
    [
      'while another report is on its way',
      () => ({ a: [refusal()], b: [() => stop().then(() => waitFor(() => expect(isAsked()).toBe(false)))] }),
    ],
  ])('goes right after that run, if the sharing was stopped %s', async (_when, happens) => {
    // The last one queued goes first, so a is refused before b is sent.
    await queue('b', 'a');
    await draftStorage.saveDraft({ id: 'a', selectedPathway: 'escalate', partnerSharing });
    ends = happens();
    goOnline();
    await waitFor(() => expect([sent, left()]).toEqual([['b', 'a'], []]));
  });
});

describe('a refused token', () => {
  const session = { access_token: 'old' } as Awaited<ReturnType<typeof authClient.renewSession>>;
  const renewed = { ...session, access_token: 'new' } as typeof session;

  // The number says how many requests are answered with 401 before one succeeds. Where the session
  // is known to be useless, a is not even tried and so has no reason beside it. Where there is
  // only doubt, b alone is put off and a still goes.
  test.each<[string, () => Promise<typeof session>, number, string[]]>([
    ['is renewed once, and the report goes', async () => renewed, 1, []],
    ['whose session has ended lets the reports wait', async () => null, 1, ['a', 'b auth_required']],
    ['that nobody answers about is a doubt', async () => session, 1, ['b retry_pending']],
    [
      'beside a busy keystore is a doubt',
      async () => {
        throw new Error('keystore');
      },
      1,
      ['b retry_pending'],
    ],
    ['that is refused again after that lets the reports wait', async () => renewed, 2, ['a', 'b auth_required']],
  ])('%s; nobody is signed out', async (_what, renew, refusals, waiting) => {
    await queue('a', 'b');
    const signOut = jest.spyOn(authClient, 'signOut').mockResolvedValue({ data: null, error: null });
    // The renewal writes this variable and getSession reads it, so later requests see the renewed
    // token, or null once the session has ended.
    let current = session;
    jest.spyOn(authClient, 'getSession').mockImplementation(async () => ({ data: { session: current }, error: null }));
    jest.spyOn(authClient, 'renewSession').mockImplementation(async () => {
      current = await renew();
      return current;
    });
    await requireOwnedApiToken();
    let left = refusals;
    jest.spyOn(globalThis, 'fetch').mockImplementation(async () => {
      // With 2 refusals the counter goes 1, 0, -1: two answers of 401, then 200. Only b's scripted
      // sending makes a request of its own.
      left -= 1;
      return Response.json({ message: 'Sign in again to continue' }, { status: left < 0 ? 200 : 401 });
    });
    ends = { b: [() => request({ path: '/cases' })] };
    goOnline();
    await waitFor(() => expect(notices.at(-1)).toMatch(/^(success|error)$/));
    const words = manager
      .getSyncQueueItems()
      .map(({ data, blockedReason }) => [data.draftId, blockedReason].filter(Boolean).join(' '));
    // The second number holds for all rows: a refused token must not sign the person out.
    expect([words, signOut.mock.calls.length]).toEqual([waiting, 0]);
  });
});

describe('tried again by itself', () => {
  /** The long waits, in seconds. They pass at once if `isHurried`. */
  let waits: number[];
  let isHurried: boolean;
  // The genuine timer is kept before it is replaced, since the replacement calls it.
  const steady = globalThis.setTimeout;
  beforeEach(() => {
    waits = [];
    isHurried = false;
    globalThis.setTimeout = ((work: () => void, ms = 0) => {
      // Waits of a minute or more are the ones between tries. They are noted in seconds and, when
      // hurried, pass after 1 ms; shorter timers keep their own time.
      const isLong = ms >= 60_000;
      if (isLong) waits.push(Math.round(ms / 1000));
      return steady(work, isLong && isHurried ? 1 : ms);
    }) as typeof setTimeout;
  });
  afterEach(() => {
    // The timer was replaced by assignment, not by a spy, so restoreAllMocks would leave the
    // replacement in place.
    globalThis.setTimeout = steady;
  });
  const busy = (retryAfterMs?: number) =>
    new ApiError('Slow down', { status: 429, ...(retryAfterMs && { retryAfterMs }) });

  test('what passes by itself uses up no try', async () => {
    await queue('a');
    // First a busy server that names a time, 300 seconds, then one that names none, then an
    // unreachable one. None of them raises the retry count.
    ends = { a: [busy(300_000), busy(), new UnreachableError(new Error('phone is full'))] };
    goOnline();
    await waitFor(() => expect(left()).toEqual([['a', 'server_busy', 0]]));
    await waitFor(() => expect(notices.at(-1)).toBe('error'));
    expect(waits).toEqual([300]);
    // Until then only the person can have it tried.
    await manager.startSync();
    // Two scripted ends are left, so the plain run did not touch the report before the 300 seconds
    // were over.
    expect(ends.a).toHaveLength(2);
    await manager.startSync(true);
    // A busy answer without a time leads to the ordinary first wait of 120 seconds. It doesn't
    // hold back plain runs either: the next one tries at once and meets the unreachable server.
    expect([left(), waits]).toEqual([[['a', 'server_busy', 0]], [300, 300, 120]]);
    await manager.startSync();
    expect(left()).toEqual([['a', 'retry_pending', 0]]);
    await manager.startSync();
    expect(sent).toEqual(['a']);
  });

  test('each time after a longer wait, but never more than an hour', async () => {
    await queue('a');
    ends = { a: Array(7).fill(NO_NETWORK) };
    isHurried = true;
    goOnline();
    await waitFor(() => expect(sent).toEqual(['a']));
    // The wait doubles from 120 seconds. After 1920 it would be 3840, which the limit of an hour
    // cuts to 3600. Seven failures give seven waits, and the eighth try succeeds.
    expect(waits).toEqual([120, 240, 480, 960, 1920, 3600, 3600]);
  });

  test('until the third refusal: then it is up to its person', async () => {
    await queue('a');
    ends = { a: Array(3).fill(SERVER_ERROR) };
    isHurried = true;
    goOnline();
    await waitFor(() => expect(left()).toEqual([['a', 'max_retries', 3]]));
    await waitFor(() => expect(notices.at(-1)).toBe('error'));
    // Three refusals but only two waits: after the third no further try is planned.
    expect(waits).toEqual([120, 240]);
  });

  test('within an hour, whatever the server asked for and however the clock was set', async () => {
    await queue('a');
    ends = { a: [busy(86_400_000)] };
    goOnline();
    await waitFor(() => expect(notices.at(-1)).toBe('error'));
    // The server asked for 86,400,000 ms, a whole day, and gets an hour.
    expect(waits).toEqual([3600]);
    // With the clock set back a day, the noted end of the wait lies about 25 hours ahead. A wait
    // longer than the limit can't be genuine, so the report goes at once.
    const yesterday = Date.now() - 86_400_000;
    jest.spyOn(Date, 'now').mockReturnValue(yesterday);
    await switchSending(true);
    await manager.startSync();
    expect(sent).toEqual(['a']);
  });
});

test('a report that is too large waits for its person, and agreeing to it again frees it', async () => {
  await queue('a');
  ends = { a: [new ApiError('Too large', { status: 413 })] };
  goOnline();
  await waitFor(() => expect(left()).toEqual([['a', 'too_large', 0]]));
  await manager.startSync();
  expect(sent).toEqual([]);
  // Adding the same draft again counts as a fresh agreement. The phone is online, so it is sent
  // without another call.
  await add('a');
  await waitFor(() => expect(sent).toEqual(['a']));
});

test('a report whose consent is withdrawn leaves the queue, and says so', async () => {
  await queue();
  const { id: recordId, version, grantedAt } = await recordPathwayConsent({ pathway: 'escalate' });
  const pathwayConsent = { recordId, version, grantedAt, purpose: 'pathway_submission', pathway: 'escalate' } as const;
  const draft = { id: 'a', currentStep: 'completed', pathwayConsent: { ...pathwayConsent, agreedTo: 'send' } } as const;
  await draftStorage.saveDraft(draft);
  // The consent's id goes along with the report, which ties the waiting item to the record that is
  // withdrawn next.
  await manager.sendReport({ draftId: 'a', pathway: 'escalate', consentId: recordId });
  await withdrawConsent(recordId);
  await waitFor(() => expect(left()).toEqual([]));
  await waitFor(async () => {
    const stored = (await draftStorage.getDraft('a')) as ReportDraft;
    // The view is empty on purpose: with nothing in the queue, the state has to come from what was
    // written into the draft itself.
    const view = { items: [], sendingDraftId: null };
    expect(getReportState(stored, view)).toMatchObject({ kind: 'held_back', why: 'taken_back', remedy: null });
  });
});

test('a report that will not open for a moment while its sending is noted stays in the queue', async () => {
  await queue('a');
  const note = async () => {
    const report = new DraftOnTheWay((await draftStorage.getDraft('a')) as ReportDraft, {
      check: () => {},
      isWanted: () => true,
    });
    // Planted after the draft was read, so the one failure hits the opening inside write. It must
    // be taken for a passing trouble, not for a deleted report.
    phone.fail('crypto.open', new Error('busy'), { times: 1 });
    await report.write({ status: 'submitted' });
  };
  ends = { a: [note] };
  goOnline();
  await waitFor(() => expect(left()).toEqual([['a', 'retry_pending', 0]]));
  await manager.startSync(true);
  expect([sent, left()]).toEqual([['a'], []]);
});

test('as soon as the server takes no reports, what waits says so, and goes on by itself afterwards', async () => {
  await queue('a');
  await switchSending(false);
  await waitFor(() => expect(left()).toEqual([['a', 'sending_paused', 0]]));
  goOnline();
  await manager.startSync();
  // While sending is paused, a run is not even announced, neither on going online nor when it is
  // asked for.
  expect(notices).toEqual([]);
  await switchSending(true);
  // Leaving the app and coming back gives the manager an occasion to look at the queue again,
  // without a call to startSync.
  pretendAppState.leave();
  pretendAppState.comeBack();
  await waitFor(() => expect(sent).toEqual(['a']));
});

test('a server that takes no reports changes nothing in a list that is just being replaced', async () => {
  await queue('a');
  manager.pauseForPrivacyDelete();
  // Stands for the replacement of the list from outside. If the pause were now noted in the old
  // items and saved, this empty list would be overwritten and a would be back.
  await encryptedKeyValueStore.setItem(SYNC_QUEUE_KEY, '[]');
  await switchSending(false);
  // A wrong write would come unannounced, so there is nothing to wait for but a little real time.
  await wait(50);
  await manager.rehydrateFromStorage();
  expect(left()).toEqual([]);
});

test('a server that can’t be asked has not refused what waits', async () => {
  await queue('a');
  goOnline();
  const later = Date.now() + 3_600_000;
  jest.spyOn(Date, 'now').mockReturnValue(later);
  await manager.startSync(true);
  // No reason and no try are noted: the report was held, but not marked as paused by the server.
  expect([sent, left()]).toEqual([[], [['a', undefined, 0]]]);
});

test('a report that was tried before data flowed is tried again once it does, when that try has ended', async () => {
  await queue('a');
  let giveUp = () => {};
  // Hands the rejection to the test, which can so decide when the first try ends.
  ends = { a: [() => new Promise((_, reject) => (giveUp = () => reject(NO_NETWORK)))] };
  goOnline();
  await waitFor(() => expect(ends.a).toEqual([]));
  // This news arrives while the first try is still open. It must be remembered until that try
  // fails, for nothing else here sets off the second one.
  phone.setNetwork({ isConnected: true, isInternetReachable: true });
  giveUp();
  await waitFor(() => expect(sent).toEqual(['a']));
});

test('a deleted or closed report leaves the queue without a word, one that cannot be opened for now stays', async () => {
  await queue('a', 'b');
  await draftStorage.deleteDraft('a');
  goOnline();
  await waitFor(() => expect(notices.at(-1)).toBe('success'));
  expect([sent, left()]).toEqual([['b'], []]);

  await queue('c');
  // A draft that can't be opened also reads as null, just like a deleted one. The count of
  // unreadable drafts tells the two apart, so c is kept.
  jest.spyOn(draftStorage, 'getDraft').mockResolvedValue(null);
  jest.spyOn(draftStorage, 'getUnreadableDraftCount').mockReturnValue(1);
  goOnline();
  await waitFor(() => expect(left()).toEqual([['c', 'retry_pending', 0]]));
});

test('taken back while it is being sent, it goes no further; the others do', async () => {
  await queue('a', 'b');
  // Taken out from within its own sending, so the check that follows stops it. The spaces show
  // that the id is trimmed; a blank id matches nothing and removes none.
  ends = { b: [() => manager.removeQueueItemsForDraft(' b ')] };
  goOnline();
  await waitFor(() => expect(sent).toEqual(['a']));
  expect(left()).toEqual([]);
  expect(await manager.removeQueueItemsForDraft(' ')).toBe(0);
});

test('a privacy delete holds everything; undone, it goes on', async () => {
  await queue('a', 'b');
  ends = { b: [() => manager.pauseForPrivacyDelete()] };
  goOnline();
  await waitFor(() => expect(notices.at(-1)).toBe('error'));
  await manager.startSync();
  // The sending of b was stopped by its check, and a was not begun. Both remain, even after a
  // plain run.
  expect([sent, left().length]).toEqual([[], 2]);
  manager.resumeAfterPrivacyDeleteCancel();
  // b was interrupted, so a goes ahead of it this time.
  await waitFor(() => expect(sent).toEqual(['a', 'b']));
});

test('as long as it is asked what becomes of the reports, no cancelled deletion lets them go, nor a case come back', async () => {
  await queue('a');
  // Returns the function that ends the hold. Until it is called, the queue stays still and no case
  // may be written to the detail cache.
  const answer = manager.holdForQuestion();
  // A deletion pauses twice.
  manager.pauseForPrivacyDelete();
  manager.pauseForPrivacyDelete();
  // One cancellation undoes both pauses, but not the hold for the question.
  manager.resumeAfterPrivacyDeleteCancel();
  goOnline();
  await manager.startSync();
  const mayBeSaved = () => canWriteCaseDetailCache(getCaseDetailCacheGeneration());
  expect([sent, mayBeSaved()]).toEqual([[], false]);
  answer();
  await waitFor(() => expect([sent, mayBeSaved()]).toEqual([['a'], true]));
});

test('a deletion that is cancelled before a report on its way has noticed lets it arrive', async () => {
  await queue('a');
  // Both calls come before the check in `send`, so by the time it looks nothing stands in the way,
  // and the same sending arrives.
  const changeMind = () => {
    manager.pauseForPrivacyDelete();
    manager.resumeAfterPrivacyDeleteCancel();
  };
  ends = { a: [changeMind] };
  goOnline();
  await waitFor(() => expect([sent, left()]).toEqual([['a'], []]));
});

test('a report on its way while a backup is restored begins anew, as it was restored', async () => {
  await queue('a');
  // Reading the list anew in between makes the sending in hand outdated even though the pause is
  // over. It is dropped, and the restored item is sent from the start, which beginAnew counts.
  const restore = async () => {
    manager.pauseForPrivacyDelete();
    await manager.rehydrateFromStorage();
    manager.resumeAfterPrivacyDeleteCancel();
  };
  const beginAnew = jest.fn();
  ends = { a: [restore, beginAnew] };
  goOnline();
  await waitFor(() => expect([sent, beginAnew.mock.calls.length]).toEqual([['a'], 1]));
});

test('on a phone that is too full to note what was sent, a report waits for room, and is tried again by itself', async () => {
  await queue('a');
  // The full phone shows up in two ways, wrapped in an UnreachableError and as a plain error with
  // other words. Both must lead to the same reason and use up no try.
  ends = { a: [new UnreachableError(new Error('No space left on device')), new Error('database or disk is full')] };
  goOnline();
  await waitFor(() => expect(left()).toEqual([['a', 'phone_full', 0]]));
  await waitFor(() => expect(notices.at(-1)).toBe('error'));
  const draft = (await draftStorage.getDraft('a')) as ReportDraft;
  const told = { items: manager.getSyncQueueItems(), sendingDraftId: null };
  expect(describeReportState(getReportState(draft, told))).toMatchObject({
    sentence: DRAFT_COPY.phoneFull,
    action: 'Try again',
  });
  expect(buildDraftTimelineItems(draft, told.items).map(({ body }) => body)).toContain(DRAFT_COPY.phoneFull);
  expect(told.items.every(isTriedAgain)).toBe(true);
  // This run meets the second error, and the one after it succeeds.
  await manager.startSync();
  expect(left()).toEqual([['a', 'phone_full', 0]]);
  await manager.startSync();
  expect(sent).toEqual(['a']);
});

test('what a full phone could not queue goes once there is room', async () => {
  await queue('a');
  // Leaves the draft stored but out of the queue, so that only the agreement noted in the draft
  // can bring it back.
  await manager.removeQueueItemsForDraft('a');
  goOnline();
  await manager.startSync();
  const { id: recordId, version, grantedAt } = await recordPathwayConsent({ pathway: 'escalate' });
  const pathwayConsent = { recordId, version, grantedAt, purpose: 'pathway_submission', pathway: 'escalate' } as const;
  await draftStorage.saveDraft({
    id: 'a',
    pathwayConsent: { ...pathwayConsent, agreedTo: 'send', isToBeQueued: true },
  });
  // Only writes of the queue fail. The draft, with its mark isToBeQueued, is already stored, and
  // coming back to the app later picks it up from there.
  phone.fail('keyValueStore.set', new Error('full'), { when: (key) => key === '@sync_queue' });
  await expect(manager.sendReport({ draftId: 'a', pathway: 'escalate', consentId: recordId })).rejects.toThrow('full');
  phone.heal();
  pretendAppState.leave();
  pretendAppState.comeBack();
  await waitFor(() => expect(sent).toEqual(['a']));
});

test('the last agreement takes the place of an earlier one, also if the app was closed before that', async () => {
  await queue('a');
  const { id: recordId, version, grantedAt } = await recordPathwayConsent({ pathway: 'referral' });
  const pathwayConsent = { recordId, version, grantedAt, purpose: 'pathway_submission', pathway: 'referral' } as const;
  // The queue still holds 'escalate' while the draft already agrees to 'referral', as if the app
  // had been closed between the two writes.
  await draftStorage.saveDraft({
    id: 'a',
    pathwayConsent: { ...pathwayConsent, agreedTo: 'send', isToBeQueued: true },
  });
  const pathways: string[] = [];
  // Records pathways, not ids, because the draft is the same either way. The older agreement must
  // not be sent first.
  const next = new OfflineSyncManager(async ({ pathway }) => pathways.push(pathway));
  void next.startSync();
  await waitFor(() => expect(pathways).toEqual(['referral']));
});

test('a queue that could not be read is never written over', async () => {
  await queue('a');
  // The queue can't be read at first, so b is added without knowledge of a. Saving b alone would
  // erase a; after the next start both have to be there.
  phone.fail('keyValueStore.get', new Error('busy'), { times: 2, when: (key) => key === '@sync_queue' });
  start();
  await draftStorage.saveDraft({ id: 'b' });
  await add('b');
  start();
  await manager.loadSyncQueue(true);
  expect(left().map(([id]) => id)).toEqual(['a', 'b']);
});

test('on a phone that has lost its keys for good, a new report can be agreed to and sent', async () => {
  await recordPathwayConsent({ pathway: 'escalate' });
  await queue('a');
  // Without its keys the phone can't open what it stored before, neither the queue nor the
  // consents. The old entry is lost, but must not block new ones.
  phone.secureItems.clear();
  restart();
  start();
  await recordPathwayConsent({ pathway: 'escalate' });
  await draftStorage.saveDraft({ id: 'b', currentStep: 'completed' });
  await add('b');
  await waitFor(() => expect(sent).toEqual(['b']));
  start();
  await manager.loadSyncQueue(true);
  expect(left()).toEqual([]);
});

test('a keystore that opens nothing for a moment takes away no waiting report and no withdrawal', async () => {
  const { id } = await recordPathwayConsent({ pathway: 'escalate' });
  await withdrawConsent(id);
  await queue('a');
  restart();
  // Android's store says this of every failure of the keystore, also of one that passes.
  phone.fail(
    'secureStore.get',
    new Error("Could not decrypt the value for key 'k'. Caused by: Keystore operation failed"),
  );
  start();
  // Saving while the stored queue can't be opened must not replace it with an empty one. Here the
  // keys come back, unlike in the test before.
  await manager.saveSyncQueue();
  // The ledger has to fail openly. An empty answer could be taken to mean that the consent was not
  // withdrawn.
  await expect(getConsentLedgerStatuses([id])).rejects.toThrow();
  phone.heal();
  await manager.loadSyncQueue(true);
  expect(left().map(([draftId]) => draftId)).toEqual(['a']);
  expect((await getConsentLedgerStatuses([id])).get(id)).toBe('withdrawn');
});

test('a report that could not be noted to wait is not said to wait', async () => {
  await queue('a');
  phone.fail('keyValueStore.set', new Error('full'), { when: (key) => key === '@sync_queue' });
  await expect(add('b')).rejects.toThrow('full');
  await expect(add('a', 'referral')).rejects.toThrow('full');
  // Both failed additions leave the list as it was: b is not shown, and a keeps its first pathway.
  expect(manager.getSyncQueueItems().map(({ data }) => data)).toEqual([{ draftId: 'a', pathway: 'escalate' }]);
});

test('a reset empties the queue and the offline records, and says what it could not', async () => {
  await queue('a');
  await manager.storeOfflineData('x', { some: 'thing' });
  expect(await manager.getStorageInfo()).toMatchObject({ totalItems: 1, pendingItems: 1, queueSize: 1 });
  // Single and joint removal both fail, so both parts, queue and records, appear in the message.
  phone.fail('keyValueStore.remove', new Error('locked'));
  phone.fail('keyValueStore.removeMany', new Error('locked'));
  await expect(manager.reset({ throwOnFailure: true })).rejects.toThrow(
    'Unable to clear all offline data (sync queue, offline cache).',
  );
  phone.heal();
  await manager.reset({ throwOnFailure: true });
  // A new manager has nothing in memory, so the empty results show that the storage itself was
  // cleared.
  start();
  await manager.loadSyncQueue(true);
  expect([left(), await manager.getAllOfflineData()]).toEqual([[], []]);
});

// One byte below 1 MB is still counted in KB: 1023.999 is rounded to 1024, and no step up to the
// next unit follows.
test.each([
  [0, '0 B'],
  [1023, '1023 B'],
  [1536, '1.5 KB'],
  [1_048_575, '1024 KB'],
  [1_048_576, '1 MB'],
])('%d bytes are written as %s', (bytes, text) => expect(manager.formatBytes(bytes)).toBe(text));
