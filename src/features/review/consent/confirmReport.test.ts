import { waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { refreshRemoteRuntimeConfig } from '~/core/config/runtimeConfig';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { ACTIVE_DRAFT_ID_KEY } from '~/core/storage/storageKeys';
import { buildDraftTimelineItems } from '~/features/cases/localCase';
import { OfflineSyncManager, offlineSyncManager } from '~/features/cases/offlineSyncManager';
import { getReportState, type SendingView } from '~/features/cases/state/reportState';
import { isConsentRecord, listPrivacyHistory } from '~/features/consents/consentLedger';
import { listPendingWithdrawals } from '~/features/consents/withdrawal';
import { isCoveredByConsent } from '~/features/drafts/record/consentedReport';
import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import { isFinalReportDraftState } from '~/features/drafts/record/wizardSteps';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { authClient } from '~/features/session/authClient';
import type { GuestEntryOutcome } from '~/features/session/guestPrompts';
import { changeIdentityMarks, type IdentityMarks, markGuest } from '~/features/session/identityMarkers';
import { AUTH_ERROR_COPY } from '~/i18n/accountCopy';
import { DRAFT_COPY } from '~/i18n/draftsCopy';
import type { ToastRequest } from '~/ui/states/toastStack';
import { type Confirmation, confirmReport } from './confirmReport';
import { buildConsentSummary } from './consentSummary';

/**
 * Complete enough for every pathway: the provider and channel serve a referral, and escalationData
 * serves an escalation. Tests take parts away to reach other cases.
 */
const REPORT: Partial<ReportDraft> = {
  incidentDescription: 'He blocked the door.',
  patterns: ['stalking'],
  currentStep: 'ConsentGate',
  escalationData: { redactionLevel: 'light', contactPreference: 'none' },
  selectedProvider: 'p1',
  selectedChannel: 'call',
};

/**
 * Titles of the toasts, in the order shown. moves holds both the names of screens and the types of
 * dispatched actions, so one list proves their order.
 */
let told: (string | undefined)[];
let moves: unknown[];
let session: string | null;

beforeEach(async () => {
  restart();
  told = [];
  moves = [];
  session = 'token';
  // Reads session at each call, so a test can sign the person out by setting it to null after this
  // setup.
  jest.spyOn(authClient, 'hasStoredSession').mockImplementation(async () => session !== null);
  await switchSending(true);
});
afterEach(() => jest.restoreAllMocks());

async function switchSending(isOn: boolean) {
  // A new Response is made for each call, because the body of a Response can be read just once.
  jest.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({ features: { caseSubmission: isOn } }));
  await refreshRemoteRuntimeConfig();
}

/**
 * wasSendingOn goes into the summary, so it is what the person read; the runtime config holds what
 * is true now. Keeping them apart lets a test change one after the other.
 */
async function confirm(pathway: ReportPathway, change: Partial<Confirmation> = {}, wasSendingOn = true) {
  // The default saves a draft only if the test brought none. The spread at the end of the call
  // lets a test replace any other part.
  const { draft = await draftStorage.saveDraft({ id: 'd1', ...REPORT }) } = change;
  const navigation = {
    navigate: (name: string) => moves.push(name),
    dispatch: ({ type }: { type: string }) => moves.push(type),
    getState: () => ({ routeNames: ['ReportHome', 'ReferralPicker'] }),
  };
  return confirmReport({
    draft,
    pathway,
    summary: buildConsentSummary({ draft, pathway, isOnline: true, isSendingOn: wasSendingOn }),
    sharing: null,
    isLocalGuest: true,
    online: { isOnline: true },
    connectWithoutAccount: async () => 'local-guest',
    navigation,
    toasts: { show: ({ title }) => String(told.push(title)), dismiss: () => {} },
    // The person stays on the screen unless a test says otherwise.
    isHere: () => true,
    onCheckpoint: () => {},
    ...change,
  });
}
const stored = async () => (await draftStorage.getDraft('d1')) as ReportDraft;
const queued = () => offlineSyncManager.getSyncQueueItems().map(({ data }) => data.draftId);
/**
 * Answers the question as soon as it is active. The timeout lets the host's callback return first.
 * attachHost returns the function that stops it, which tests call when done.
 */
const chooseToConnect = () =>
  confirmCenter.attachHost((active) => active && setTimeout(() => confirmCenter.choose(active.key, 'connect')));
const consents = async () => (await listPrivacyHistory()).filter(isConsentRecord);

/** Sending is tried elsewhere: here the queue only fills. */
beforeEach(() => jest.spyOn(offlineSyncManager, 'sendWaiting').mockImplementation(() => {}));
// The manager is shared by all tests in this module, so entries of an earlier test would otherwise
// count in the next.
beforeEach(() => offlineSyncManager.reset());

// Columns are the pathway, the toast, the moves and the queued drafts. Just the last two pathways
// leave something in the queue.
test.each<[ReportPathway, string, unknown[], string[]]>([
  ['save-private', 'Saved privately', ['RESET', 'MainTabs'], []],
  ['anonymous-map', 'Map record saved', ['RESET', 'MainTabs'], []],
  ['referral', 'Queued to send to KoraLune', ['RESET'], ['d1']],
  ['escalate', 'Queued to send to KoraLune', ['RESET', 'EscalationConfirmation'], ['d1']],
])('%s ends with one consent, and is sent only if it said so', async (pathway, title, places, waiting) => {
  await confirm(pathway);
  expect([told, moves, queued()]).toEqual([[title], places, waiting]);
  // Taking the list apart shows two things: there is a consent, and there is no second one. Its id
  // and time must be the ones noted on the draft.
  const [consent, ...others] = await consents();
  expect(others).toEqual([]);
  const draft = await stored();
  expect(draft).toMatchObject({
    currentStep: 'completed',
    status: 'draft',
    selectedPathway: pathway,
    pathwayConsent: { recordId: consent?.id, pathway, grantedAt: consent?.grantedAt },
  });
  expect(isCoveredByConsent(draft)).toBe(true);
});

// Both have to agree: what the person read and what holds now. Sending that was off in either of
// them leaves the report on the phone, since nobody agreed to it or nobody can do it.
test.each([
  ['sending was switched on after it was read', true, false],
  ['sending was switched off after it was read', false, true],
])('nothing is queued when %s', async (_, isOn, wasOn) => {
  await switchSending(isOn);
  await confirm('escalate', {}, wasOn);
  expect([told, moves, queued()]).toEqual([['Saved on this phone; not sent'], ['RESET', 'Cases'], []]);
});

// A report stops waiting in two ways: its entry leaves the queue, or the draft gets a case while
// files are still to follow. dismiss must get the id that show returned, 'waits', and exactly
// once.
test.each<[string, () => Promise<unknown>]>([
  ['has arrived', () => offlineSyncManager.removeSubmitQueueItemsForDraft('d1')],
  [
    'has a case, and its files follow',
    () => draftStorage.saveDraft({ id: 'd1', caseId: 'c', casePathway: 'escalate' }),
  ],
])('the notice that a report waits ends when it %s', async (_what, arrive) => {
  const dismiss = jest.fn();
  await confirm('escalate', { toasts: { show: () => 'waits', dismiss } });
  expect(dismiss).not.toHaveBeenCalled();
  await arrive();
  await waitFor(() => expect(dismiss.mock.calls).toEqual([['waits']]));
});

test('a phone too full to note that the report waits says that it is not sent', async () => {
  // Fails for the key of the queue alone, so the draft and the consent are stored and only the
  // note that it waits is lost.
  phone.fail('keyValueStore.set', new Error('full'), { when: (key) => key === '@sync_queue' });
  await confirm('escalate');
  expect([told, moves, queued()]).toEqual([['Saved on this phone; not sent'], ['RESET', 'Cases'], []]);
});

test('a phone that is too full even for that says so, and what helps', async () => {
  let isFull = false;
  phone.fail('keyValueStore.set', new Error('disk full'), {
    when(key) {
      // Stays true once the queue was written to. Everything before that is stored normally; from
      // then on writes to the key-value store and the database fail alike.
      isFull ||= key === '@sync_queue';
      return isFull;
    },
  });
  phone.fail('database.run', new Error('disk full'), { when: () => isFull });
  await confirm('escalate');
  // Reads the state anew at each call, because the test compares it before and after the phone has
  // room again.
  const becameOf = async () => getReportState(await stored(), offlineSyncManager.getSendingView() as SendingView);
  expect(await becameOf()).toMatchObject({ kind: 'held_back', why: 'phone_full', remedy: 'try_again' });
  const timeline = buildDraftTimelineItems(
    await stored(),
    [],
    'idle',
    offlineSyncManager.getSendingView() as SendingView,
  );
  expect(timeline.map(({ body }) => body)).toContain(DRAFT_COPY.phoneFull);
  // With room again, the next sync picks the report up by itself: the person doesn't have to
  // confirm a second time.
  phone.heal();
  await offlineSyncManager.startSync();
  expect(queued()).toEqual(['d1']);
  expect(await becameOf()).not.toMatchObject({ why: 'phone_full' });
});

test('a report that was agreed to just before the phone closed the app is queued at the next start, once', async () => {
  // A promise that never settles stands for the app being closed while the report is handed over.
  // For that reason confirm isn't awaited below.
  jest.spyOn(offlineSyncManager, 'sendReport').mockReturnValueOnce(new Promise(() => {}));
  void confirm('escalate');
  await waitFor(async () => expect(isFinalReportDraftState(await stored())).toBe(true));
  // The queue is empty in this view, so 'waiting' can come only from what the draft itself says.
  expect(getReportState(await stored(), { items: [], sendingDraftId: null }).kind).toBe('waiting');
  restart();
  const sent = jest.fn();
  const nextStart = () => new OfflineSyncManager(async ({ draft, pathway }) => sent(draft.id, pathway));
  // The second start proves the "once": it must not send the report that the first one has sent.
  await nextStart().startSync(true);
  await nextStart().startSync(true);
  expect(sent.mock.calls).toEqual([['d1', 'escalate']]);
});

test('a phone that refuses only to note which report is open has stored the agreement all the same', async () => {
  const draft = await draftStorage.saveDraft({ id: 'd1', ...REPORT });
  // Skips the first argument and compares the second. The draft is saved before the fault is set,
  // so the preparation isn't hit by it.
  phone.fail('database.run', new Error('busy'), { when: (...[, key]) => key === ACTIVE_DRAFT_ID_KEY });
  await confirm('escalate', { draft });
  expect([told, queued()]).toEqual([['Queued to send to KoraLune'], ['d1']]);
});

// The reverse of an app closed in the middle: here the person has read that the report is not
// sent, so a later start must keep to that even though the phone works again.
test('a report that could not be queued, as its person was told, is not sent by the next start', async () => {
  phone.fail('keyValueStore.set', new Error('full'), { when: (key) => key === '@sync_queue' });
  await confirm('escalate');
  phone.heal();
  restart();
  const send = jest.fn();
  await new OfflineSyncManager(send).startSync();
  expect(send).not.toHaveBeenCalled();
});

// Without a session the plan needs a sign-in. Dismissing the question counts as a no, so the
// agreement is stored but connect isn't called.
test('whoever closes the question about signing in keeps the report here, and connects to nothing', async () => {
  session = null;
  const connect = jest.fn();
  const stop = confirmCenter.attachHost((active) => active && setTimeout(() => confirmCenter.dismiss(active.key)));
  await confirm('escalate', { connectWithoutAccount: connect });
  stop();
  expect([told, moves, queued()]).toEqual([['Saved on this phone; not sent'], ['RESET', 'Cases'], []]);
  expect(connect).not.toHaveBeenCalled();
});

// meanwhile runs while the connection is being made. An edit at that moment means that the
// agreement no longer covers the stored report, so it isn't queued.
test.each<[string, () => Promise<unknown>, string[]]>([
  ['goes once that worked', async () => {}, ['d1']],
  ['stays here if it was changed meanwhile', () => draftStorage.saveDraft({ id: 'd1', textEvidence: 'More' }), []],
])('what somebody agreed to who then connects as asked %s', async (_what, meanwhile, waiting) => {
  session = null;
  const connectWithoutAccount = async () => {
    await meanwhile();
    return 'owned-auth' as const;
  };
  const stop = chooseToConnect();
  await confirm('escalate', { connectWithoutAccount });
  stop();
  const end = waiting.length > 0 ? 'Queued to send to KoraLune' : 'Connected';
  // The end of connecting arrives after confirm has returned, hence the waiting for the last
  // toast.
  await waitFor(() => expect(told.at(-1)).toContain(end));
  // isToBeQueued is false in both cases: once the report is queued there is nothing left to catch
  // up on, and a changed report must not be caught up on at the next start.
  expect([queued(), (await stored()).pathwayConsent?.isToBeQueued]).toEqual([waiting, false]);
});

const noSignal = async () => 'local-guest' as const;
const overtaken = () => Promise.reject(new Error(AUTH_ERROR_COPY.overtaken));

// Each row gives the outcome of connecting, the marks of the identity, the last toast and the
// state that follows. Signing in at the same moment ends in an error and is still treated as
// waiting.
test.each<[string, () => Promise<GuestEntryOutcome>, IdentityMarks, string, object]>([
  ['could not connect yet', noSignal, markGuest(), 'Queued to send to KoraLune', { kind: 'waiting' }],
  ['is just signing in', overtaken, markGuest(), 'Queued to send to KoraLune', { kind: 'waiting' }],
  ['has to connect anew', noSignal, markGuest('ended'), 'Still saved on this phone only', { why: 'disconnected' }],
])(
  'what somebody agreed to who %s waits, and nobody asks them to confirm it again',
  async (_who, end, marks, title, state) => {
    session = null;
    await changeIdentityMarks(() => marks);
    const stop = confirmCenter.attachHost(
      (active) => active && setTimeout(() => confirmCenter.choose(active.key, 'connect')),
    );
    const dismiss = jest.fn();
    // Returns the title as the id of the toast, so the test can tell by its title which one was
    // dismissed.
    const show = ({ title = '' }: ToastRequest) => {
      told.push(title);
      return title;
    };
    await confirm('escalate', { toasts: { show, dismiss }, connectWithoutAccount: end });
    stop();
    await waitFor(() => expect(told.at(-1)).toBe(title));
    // The first notice said that the report is not sent. It has to go once that is no longer the
    // whole truth, or two notices would contradict each other.
    expect(dismiss).toHaveBeenCalledWith('Saved on this phone; not sent');
    const view = { items: offlineSyncManager.getSyncQueueItems(), sendingDraftId: null, isGuest: true };
    expect(getReportState(await stored(), view)).toMatchObject(state);
  },
);

test('what somebody agreed to who wants to connect waits also if the phone closes the app meanwhile', async () => {
  session = null;
  const stop = chooseToConnect();
  // Never settles, yet confirm returns: connecting goes on by itself and doesn't hold the
  // confirmation up.
  const connect = jest.fn(() => new Promise<never>(() => {}));
  await confirm('escalate', { connectWithoutAccount: connect });
  stop();
  await waitFor(() => expect(connect).toHaveBeenCalled());
  restart();
  const sent = jest.fn();
  // The next start learns from the stored consent that the person wanted to connect, and hands the
  // draft over with isToConnect still true.
  await new OfflineSyncManager(async ({ draft }) => sent(draft.id, draft.pathwayConsent?.isToConnect)).startSync(true);
  expect(sent.mock.calls).toEqual([['d1', true]]);
});

test('an unchanged report that got no answer is sent under the same consent, a changed one under a new one', async () => {
  await confirm('escalate');
  const { pathwayConsent } = await stored();
  // Marks the consent as sent without an answer. The other side may have the report, so repeating
  // it under the same id keeps it one sending.
  const lost = { ...(await stored()), unansweredConsentId: pathwayConsent?.recordId as string };
  await draftStorage.saveDraft(lost);
  await confirm('escalate', { draft: lost });
  expect((await stored()).pathwayConsent?.recordId).toBe(pathwayConsent?.recordId);
  // So is one whose partner was turned down since.
  const partnerSharing = { partnerStableId: 'ke-coast-dorva', requested: true, withdrawnAt: 'now' };
  await confirm('escalate', { draft: await draftStorage.saveDraft({ ...lost, partnerSharing }) });
  expect((await stored()).pathwayConsent?.recordId).toBe(pathwayConsent?.recordId);
  // Other words need another agreement. In all there are four confirmations and two consents: the
  // first three share one, and this change makes the second.
  const changed = await draftStorage.saveDraft({ ...lost, textEvidence: 'And the window.' });
  await confirm('escalate', { draft: changed });
  expect((await stored()).pathwayConsent?.recordId).not.toBe(pathwayConsent?.recordId);
  expect(await consents()).toHaveLength(2);
});

test('a report that changed since it was read is not confirmed', async () => {
  // Bound before the spy is set, so the replacement can still read the stored draft and add to it
  // instead of calling itself.
  const getDraft = draftStorage.getDraft.bind(draftStorage);
  jest
    .spyOn(draftStorage, 'getDraft')
    .mockImplementationOnce(async (id) => ({ ...(await getDraft(id)), textEvidence: 'more' }) as ReportDraft);
  // 'changed' is returned instead of a toast, and nothing may be left behind: no message, no move,
  // no consent and no final draft.
  expect(await confirm('escalate')).toBe('changed');
  expect([told, moves, await consents()]).toEqual([[], [], []]);
  expect(isFinalReportDraftState(await stored())).toBe(false);
});

// The draft passed in still says 'escalate' while the stored one says 'save-private'. The stored
// choice has to win.
test('a report whose person has just chosen to keep it private is not sent', async () => {
  const draft = await draftStorage.saveDraft({ id: 'd1', ...REPORT, selectedPathway: 'escalate' });
  await draftStorage.saveDraft({ id: 'd1', selectedPathway: 'save-private' });
  expect(await confirm('escalate', { draft })).toBe('changed');
  expect(queued()).toEqual([]);
});

/**
 * A yes and a no to the same partner. Neither has an outcome, so nothing has reached the partner
 * yet.
 */
const DORVA = { partnerStableId: 'ke-coast-dorva', requested: true };
const REFUSED = { partnerStableId: 'ke-coast-dorva', requested: false };

test('a "no" to the partner that comes just before the confirmation is stored stops it', async () => {
  const draft = await draftStorage.saveDraft({ id: 'd1', ...REPORT, partnerSharing: DORVA });
  const update = draftStorage.updateExistingDraft.bind(draftStorage);
  // Slips the refusal in right before the real update, the last moment at which the stored draft
  // can still differ from the one that was read. Checking only at the start of the confirmation
  // would miss it.
  jest.spyOn(draftStorage, 'updateExistingDraft').mockImplementationOnce(async (id, change) => {
    await draftStorage.saveDraft({ id, partnerSharing: REFUSED });
    return update(id, change);
  });
  expect(await confirm('escalate', { draft, sharing: DORVA })).toBe('changed');
  expect([told, queued(), (await stored()).partnerSharing]).toEqual([[], [], REFUSED]);
});

// What the person read had no recordId; the stored sharing has got one since. The new agreement
// replaces that consent, so its record must be listed for withdrawal and not just be overwritten.
test('a consent for the partner that was made since the report was read ends with the new agreement', async () => {
  const followUpConsent = { version: 'partner-follow-up.omvera.v1', textId: 't', agreedAt: '2026-12-22T10:00:00.000Z' };
  const sharing = { partnerStableId: 'omvera', requested: true, followUpConsent };
  const draft = await draftStorage.saveDraft({ id: 'd1', ...REPORT, partnerSharing: sharing });
  // An earlier sending is under way.
  const recordId = '11111111-2222-4333-8444-555555555555';
  await draftStorage.saveDraft({
    id: 'd1',
    partnerSharing: { ...sharing, followUpConsent: { ...followUpConsent, recordId } },
  });
  await confirm('escalate', { draft, sharing });
  await waitFor(async () => expect(await listPendingWithdrawals()).toEqual([recordId]));
});

test('who keeps the report to themselves shares it with nobody, and what a partner got stays on record', async () => {
  const shared = await draftStorage.saveDraft({ id: 'd1', ...REPORT, partnerSharing: DORVA });
  await confirm('save-private', { draft: shared });
  // Nothing had gone out, so keeping the report private can still turn the request into a refusal.
  expect((await stored()).partnerSharing).toEqual(REFUSED);

  // Once the report was routed, the entry is a record of what happened. None of the three pathways
  // may alter it, which the loop checks one after the other on the same draft.
  const outcome = { status: 'routed', reference: 'R-1', partnerStatus: 'new', callbackShared: false, at: '' } as const;
  const partnerSharing = { ...DORVA, outcome };
  const sent = await draftStorage.saveDraft({ id: 'd1', partnerSharing, caseId: 'c1', casePathway: 'referral' });
  for (const pathway of ['save-private', 'referral', 'escalate'] as const) {
    await confirm(pathway, { draft: sent, sharing: pathway === 'save-private' ? null : DORVA });
    expect((await stored()).partnerSharing).toEqual(partnerSharing);
  }
});

test('a report that others have is not said to stay here, and leads to its case', async () => {
  // Collects the messages and not the titles, since the difference between these cases lies in the
  // text. Each of the five confirmations adds one.
  const messages: (string | undefined)[] = [];
  const toasts: Confirmation['toasts'] = { show: ({ message }) => String(messages.push(message)), dismiss: () => {} };
  const unanswered = await draftStorage.saveDraft({ id: 'd1', ...REPORT, unansweredConsentId: 'c' });
  await confirm('save-private', { draft: unanswered, toasts });
  const recordId = '11111111-2222-4333-8444-555555555555';
  const followUpConsent = { version: 'partner-follow-up.omvera.v1', textId: 't', agreedAt: '', recordId };
  const asked = { partnerStableId: 'omvera', requested: true, followUpConsent };
  await confirm('save-private', { draft: await draftStorage.saveDraft({ id: 'd1', partnerSharing: asked }), toasts });
  const outcome = { status: 'routed', reference: 'R-1', partnerStatus: 'new', callbackShared: false, at: '' } as const;
  // Clears the unanswered mark of the first case, so that the case itself, and no longer the
  // doubt, decides the wording.
  const sent = { id: 'd1', caseId: 'c1', casePathway: 'escalate', unansweredConsentId: undefined } as const;
  await confirm('save-private', { draft: await draftStorage.saveDraft(sent), toasts });
  const partnerSharing = { ...DORVA, outcome };
  await confirm('save-private', { draft: await draftStorage.saveDraft({ ...sent, partnerSharing }), toasts });
  // Earlier confirmations left entries as well, so just the last three count: the reset, the list
  // of cases and the case on top of it.
  expect(moves.slice(-3)).toEqual(['RESET', 'Cases', 'CaseDetail']);
  // Another next step needs a new account, since the one that sent the report has ended.
  session = null;
  const stop = confirmCenter.attachHost((active) => active && setTimeout(() => confirmCenter.dismiss(active.key)));
  await confirm('escalate', { draft: await draftStorage.saveDraft({ ...sent, casePathway: 'referral' }), toasts });
  stop();
  expect(messages).toEqual([
    expect.stringMatching(/may already be with KoraLune\.$/),
    expect.stringMatching(/may already be with KoraLune and OMVERA\.$/),
    expect.stringMatching(/^KoraLune already has a copy/),
    expect.stringMatching(/^KoraLune and DORVA already have a copy/),
    expect.stringMatching(/^To send it/),
  ]);
});

// Without a channel, the partner is the only one to take this referral. It leads on to
// 'EscalationConfirmation', whereas the referral with a channel in the table above stops after the
// reset.
test('a referral that only its partner gets is followed like any report that is sent', async () => {
  const draft = await draftStorage.saveDraft({
    id: 'd1',
    ...REPORT,
    selectedChannel: undefined,
    partnerSharing: DORVA,
  });
  const messages: (string | undefined)[] = [];
  const show = ({ title, message }: ToastRequest) => {
    messages.push(message);
    return String(told.push(title));
  };
  const sharing = { draft, sharing: DORVA, toasts: { show, dismiss: () => {} } };
  await confirm('referral', sharing);
  expect([told, moves]).toEqual([['Queued to send to KoraLune'], ['RESET', 'EscalationConfirmation']]);
  session = null;
  const stop = confirmCenter.attachHost((active) => active && setTimeout(() => confirmCenter.dismiss(active.key)));
  // Reads the draft again, because the first confirmation changed it and the old object would
  // count as outdated.
  await confirm('referral', { ...sharing, draft: await stored() });
  stop();
  expect(messages).toEqual([
    expect.not.stringContaining('Contact actions'),
    expect.stringMatching(/^To send it .* Contact actions remain unavailable until this listing/),
  ]);
});

test('"No contact" is not said to somebody who wants a call', async () => {
  const said: unknown[] = [];
  // Records the parameters for this one screen and ignores other moves.
  const navigate = (name: string, params?: object) => name === 'EscalationConfirmation' && said.push(params);
  const called = { ...DORVA, callback: { requested: true, phoneNumber: '+254712345678' } };
  // Three cases: no call and no preference, a call without a preference, and a call with an alias.
  // They give 'No contact', nothing, and 'Alias', so a wanted call silences just the first
  // wording.
  for (const [partnerSharing, contactPreference] of [[DORVA], [called], [called, 'alias']] as const) {
    const escalationData = { contactPreference, alias: 'Rose' };
    const draft = await draftStorage.saveDraft({ id: 'd1', ...REPORT, partnerSharing, escalationData });
    await confirm('escalate', { draft, navigation: { navigate, dispatch: () => {}, getState: () => undefined } });
  }
  expect(said).toEqual(
    ['No contact', undefined, 'Alias'].map((contactMethod) => expect.objectContaining({ contactMethod })),
  );
});

// Tries every point at which the person could leave and expects the same stored result from each.
// The second column names that result.
test.each([
  ['save-private', 'final,agreed'],
  ['referral', 'final,agreed,queued'],
  ['escalate', 'final,agreed,queued'],
] as const)(
  'whoever leaves in the middle of %s has agreed all the same, and nothing moves or shows any more',
  async (pathway, whole) => {
    const states = new Set<string>();
    // Has no condition, as the number of looks around isn't known beforehand. Each round lets the
    // person stay for one look longer, until a round is reached in which they never left.
    for (let steps = 0; ; steps += 1) {
      restart();
      await offlineSyncManager.reset();
      // Counted anew in each round, so that a consent of an earlier round isn't taken for one of
      // this round.
      const before = (await consents()).length;
      told = [];
      moves = [];
      let left = steps;
      // The person leaves just before the next look around.
      await confirm(pathway, {
        // Says yes as often as steps tells and then no. With steps at 2, left goes 1, 0, -1, so
        // the third look finds nobody there.
        isHere: () => {
          left -= 1;
          return left >= 0;
        },
      });
      // left is still 0 or more, so each look was answered with yes. This is the complete run,
      // which does show and move things, and it ends the loop before the checks.
      if (left >= 0) break;
      const draft = await stored();
      const isFinal = isFinalReportDraftState(draft);
      const hasConsent = (await consents()).length > before;
      // Names what was reached, for example 'final,agreed' for a report that isn't queued. A
      // half-finished run would add another entry to the set.
      states.add([isFinal && 'final', hasConsent && 'agreed', queued().length > 0 && 'queued'].filter(Boolean).join());
      expect([told, moves]).toEqual([[], []]);
    }
    // One entry means that no point of leaving gave another result. An empty set would fail too,
    // so the loop must have checked at least one round.
    expect([...states]).toEqual([whole]);
  },
);

test('a failure is told, and the report can be confirmed again', async () => {
  // Fails a single time, so the second confirmation runs against a working store and shows that
  // the failure left nothing in its way.
  jest.spyOn(draftStorage, 'updateExistingDraft').mockRejectedValueOnce(new Error('full'));
  await confirm('escalate');
  expect([told, moves, queued()]).toEqual([['Save failed'], [], []]);
  told = [];
  await confirm('escalate');
  expect([told, queued()]).toEqual([['Queued to send to KoraLune'], ['d1']]);
});
