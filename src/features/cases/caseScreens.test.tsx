/*
 * Renders the case list, the case page and the confirmation page against a pretend server and a
 * pretend phone, and checks what a person can read and press. A test puts a case on the server, a
 * report into the draft store or an item into the sending queue, opens a screen, then disturbs
 * network or storage. Ids tie these together: a report carries the `caseId` of its case, a queue
 * item the `draftId` of its report. All three outlive a screen, so they are reset before each
 * test, and a test that looks at several pages unmounts one before it renders the next.
 */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { pretendAppState } from 'tests/phone/appState';
import { renderScreens } from 'tests/renderScreens';
import { restart } from 'tests/restart';
import { applyServerConfiguration, standInForTests } from 'tests/server/inJest';
import { holdForDecoy, releaseDecoyHold } from '~/core/decoyHold';
import { NOTHING_TO_SEND, OnlineStatusContext } from '~/core/onlineStatus';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { CASE_NOTES_KEY_PREFIX } from '~/core/storage/storageKeys';
import { recordPathwayConsent } from '~/features/consents/consentLedger';
import { ensurePartnerConsentRecords, sendWaitingWithdrawals } from '~/features/consents/partnerConsents';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { authClient } from '~/features/session/authClient';
import { speakFor } from '~/features/session/ownedApiToken';
import { CASE_STATE_COPY, SYNC_RECOVERY_COPY } from '~/i18n/casesCopy';
import type { RootStackParamList } from '~/navigation/routes';
import { CaseDetailScreen } from './detail/CaseDetailScreen';
import { keepTypedCaseInfo } from './detail/caseAdditionalInfo';
import { EscalationConfirmationScreen } from './detail/EscalationConfirmationScreen';
import { CaseTrackerScreen } from './list/CaseTrackerScreen';
import { offlineSyncManager } from './offlineSyncManager';
import { parseSyncQueue } from './syncQueueItem';

const server = standInForTests();
const CASE = '11111111-2222-4333-8444-555555555555';

// Many tests use the same case id, the report id 'a' and the queue id 'q'. Anything left by an
// earlier test would be taken for this one's own, so the server's lists and the queue start empty.
beforeEach(async () => {
  restart();
  server.current.cases.length = 0;
  server.current.attachments.length = 0;
  await offlineSyncManager.reset();
});

/**
 * The account id is returned so that haveCase can give the case to the account that is signed in.
 * It is empty when the sign-in brought no user.
 */
async function signIn() {
  const { data } = await authClient.signInAnonymously();
  return data.user?.id ?? '';
}
/** As if it had been sent from another phone. */
async function haveCase(accountId: string) {
  const now = new Date().toISOString();
  const packet = { content: { incidentDescription: 'He shouted at me' }, evidenceManifest: [] };
  // This has the server's form: times with underscores and the pathway word 'escalation', which
  // the app reads as 'escalate'. The title on screen comes from the description in the packet, so
  // "He shouted at me" marks what the server told, and "Report a" what this phone holds.
  server.current.cases.push({
    id: CASE,
    accountId,
    idempotencyKey: 'k',
    pathway: 'escalation',
    status: 'submitted',
    summary: { schemaVersion: '1.0', workflow: { workflowType: 'submitted-case', submission: { packet } } },
    created_at: now,
    updated_at: now,
    events: [],
    reply: {},
  });
}
/**
 * The text carries the id, so "Report a" on screen can be traced to draft 'a'. Some tests save the
 * same id twice and rely on the fields left out of the second call staying as they were, for
 * example a `caseId` when just `partnerSharing` is given.
 */
const save = (id: string, fields: Partial<ReportDraft> = {}) =>
  draftStorage.saveDraft({ id, incidentDescription: `Report ${id}`, ...fields });
const press = async (name: string | RegExp, role = 'button') =>
  fireEvent.press(await screen.findByRole(role, { name }));
/** Whatever the screen still reads by itself. */
const settle = () => act(async () => new Promise((resolve) => setTimeout(resolve, 50)));
/** Until what was typed before has been read, the field takes nothing. */
const typeInfo = async (text: string) => {
  await waitFor(() => expect(screen.getByLabelText('Information to add')).toHaveProp('editable', true));
  await fireEvent.changeText(screen.getByLabelText('Information to add'), text);
};
/** In the question on screen. */
const answer = async (title: string, name: string) => {
  await screen.findByText(title);
  // The page behind the question may have a button of the same name. The question comes later in
  // the tree, so the last match is the one to press.
  const buttons = screen.getAllByRole('button', { name });
  await fireEvent.press(buttons[buttons.length - 1] as (typeof buttons)[number]);
};
async function open<Name extends 'CaseDetail' | 'EscalationConfirmation'>(
  name: Name,
  params: RootStackParamList[Name],
) {
  // A screen given as null shows "at" and its name once it is reached, and tests wait for that
  // text after a press. The wanted page is opened by navigating to it, so there is a page below it
  // that goBack can return to.
  const container = await renderScreens({
    MainTabs: null,
    Cases: null,
    CaseDetail: CaseDetailScreen,
    EscalationConfirmation: EscalationConfirmationScreen,
  });
  // With a generic `Name` the compiler can't match the route to its params, hence the cast. The
  // signature of `open` still checks that the two belong together.
  await act(() => (container.navigate as (name: string, params: object) => void)(name, params));
  return container;
}

describe('the list', () => {
  test('one list of what is here and what was sent, searched while it is typed', async () => {
    await haveCase(await signIn());
    await save('a');
    await renderScreens({ Cases: CaseTrackerScreen, CaseDetail: null, MainTabs: null });
    await screen.findByText('Report a');
    // The report is unfinished and stands under Drafts, where the list opened. The server's case
    // is counted under Active, so this tab has to be pressed before its title can be seen.
    await press('Active 1', 'tab');
    screen.getByText('He shouted at me');
    const search = screen.getByPlaceholderText('Search cases, locations, tags...');
    await fireEvent.changeText(search, 'report a');
    await screen.findByText('Found in Drafts');
    // The search covers the other tabs too: Active has no match for "report a", yet the hit in
    // Drafts is pointed out. With "nowhere" neither tab has one, and the text changes.
    screen.getByText('Nothing in Active matches "report a".');
    await fireEvent.changeText(search, 'nowhere');
    await screen.findByText('No cases or drafts match "nowhere". Try other words.');
    screen.getByText('No results');
    await press('Clear search');
    await press(/^View: /);
    await screen.findByText('at CaseDetail');
  });

  test('without an account nothing is asked of the server', async () => {
    await save('a');
    await renderScreens({ Cases: CaseTrackerScreen });
    await screen.findByText('Saved on this phone');
    await screen.findByText('Report a');
    // The requests that reached the server are examined, since a refused call might leave no trace
    // on the screen. This comes after "Report a" has appeared, so the list has had its chance to
    // ask.
    expect(server.current.seen.filter(({ path }) => path.startsWith('/api'))).toEqual([]);
  });

  test('opens where the only report is', async () => {
    await save('a', { currentStep: 'completed' });
    await renderScreens({ Cases: CaseTrackerScreen });
    await screen.findByText('Report a');
    // No tab was pressed. A completed report counts as active, and as there is no draft beside it,
    // the list has to choose this tab by itself.
    screen.getByRole('tab', { name: 'Active 1', selected: true });
    await settle();
  });

  test('an unreachable server leaves what is here, and says so', async () => {
    await signIn();
    await save('a');
    // Without `times` the disturbance lasts until calm(), so the notice can't vanish through a
    // later request that happens to succeed. Where a test wants one failure and then normal
    // answers, it gives `times: 1`.
    server.current.disturb({ path: '/api/cases', status: 503 });
    await renderScreens({ Cases: CaseTrackerScreen });
    await screen.findByText('Showing what is saved on this phone');
    screen.getByText('Report a');
    server.current.calm();
    await press('Retry');
    await waitFor(() => expect(screen.queryByText('Showing what is saved on this phone')).toBeNull());
    await settle();
  });

  test('reports that can not be read for a while come back by themselves', async () => {
    await save('a');
    // Each read fails until mockRestore, which keeps the error on screen for as long as it is
    // looked at. Nothing is pressed afterwards: the list has to read again on its own, and the 4
    // seconds leave room for its next attempt.
    const reading = jest.spyOn(draftStorage, 'getAllDrafts').mockRejectedValue(new Error('keystore busy'));
    await renderScreens({ Cases: CaseTrackerScreen });
    await screen.findByText('Cases did not load');
    reading.mockRestore();
    await screen.findByText('Report a', undefined, { timeout: 4000 });
    await settle();
  });

  test('a report is closed and deleted only after a yes, and leaves the sending queue', async () => {
    // Offline, the queued report stays where it is while its person decides. With a connection it
    // might be sent before the question is answered, and the sentence about waiting would not
    // appear.
    phone.setNetwork({ isConnected: false });
    await save('a', { currentStep: 'completed' });
    const queued = { id: 'q', type: 'submit', data: { draftId: 'a', pathway: 'escalate' }, maxRetries: 3 };
    await offlineSyncManager.addToSyncQueue(queued);
    await renderScreens({ Cases: CaseTrackerScreen });
    await press('Active 1', 'tab');
    await press(/^Close: /);
    await screen.findByText(/ It still waits to be sent\. If you close it, sending it ends\.$/);
    await answer('Close local case?', 'Cancel');
    await settle();
    expect((await draftStorage.getDraft('a'))?.status).toBe('draft');
    await press(/^Close: /);
    await answer('Close local case?', 'Close case');
    await screen.findByText('Case closed');
    await settle();
    // Both halves count. If the status changed but the queue item stayed, a report that its person
    // had closed would still go out.
    expect([(await draftStorage.getDraft('a'))?.status, offlineSyncManager.getSyncQueueSize()]).toEqual(['closed', 0]);
    await press('Closed 1', 'tab');
    await press(/^Delete closed local case: /);
    await answer('Delete local case?', 'Delete');
    await screen.findByText('Local case deleted');
    await settle();
    expect(await draftStorage.getAllDrafts()).toEqual([]);
  });
});

test('whoever deletes a report that waits is told that this ends its sending, in the list and on its page', async () => {
  phone.setNetwork({ isConnected: false });
  await save('a', { currentStep: 'completed' });
  const queued = { id: 'q', type: 'submit', data: { draftId: 'a', pathway: 'escalate' }, maxRetries: 3 };
  await offlineSyncManager.addToSyncQueue(queued);
  const ends = / It still waits to be sent\. If you delete it, sending it ends\.$/;
  await renderScreens({ Cases: CaseTrackerScreen, CaseDetail: CaseDetailScreen });
  await press(/^Delete local case: /);
  await screen.findByText(ends);
  await answer('Delete local case?', 'Cancel');
  await press(/^View: /);
  await press('Delete local');
  await screen.findByText(ends);
  await answer('Delete local case?', 'Cancel');
  // The item leaves the queue while the page stays open. The same question must now come without
  // the sentence about sending, so the page has to look at the queue as it is when asked, and not
  // as it was when the page opened.
  await act(() => offlineSyncManager.removeQueueItemsForDraft('a'));
  await press('Delete local');
  await screen.findByText('Delete local case?');
  expect(screen.queryByText(ends)).toBeNull();
});

test('all drafts go from the sending queue too, also when it could not be read at first', async () => {
  await save('a');
  const queued = { id: 'q', type: 'submit', data: { draftId: 'a', pathway: 'escalate' }, maxRetries: 3 };
  // The item is written past the manager, straight into storage, and reading that key is made to
  // fail. The manager therefore holds nothing in memory about it when the drafts are deleted.
  await encryptedKeyValueStore.setItem('@sync_queue', JSON.stringify([queued]));
  phone.fail('keyValueStore.get', new Error('closed'), { when: (key) => key === '@sync_queue' });
  await expect(offlineSyncManager.rehydrateFromStorage()).rejects.toThrow();
  await renderScreens({ Cases: CaseTrackerScreen });
  await screen.findByText('Report a');
  phone.heal();
  // The first press opens the question, the second answers it. By then storage can be read again,
  // so the deletion is able to find the queue item that the manager missed at the start.
  await press('Delete all drafts');
  await press('Delete drafts');
  await screen.findByText('Drafts deleted');
  await settle();
  // An empty queue in memory would prove little, as it was empty after the failed read too.
  // Loading it again and looking for the stored key shows that nothing is left to be sent after
  // the next start.
  await offlineSyncManager.loadSyncQueue();
  expect(offlineSyncManager.getSyncQueueItems()).toEqual([]);
  expect(phone.keyValues.has('@sync_queue')).toBe(false);
});

/** As the review leaves a report that its person agreed to send. */
const agreed = (fields: Partial<ReportDraft> = {}): Partial<ReportDraft> => ({
  currentStep: 'completed',
  selectedPathway: 'escalate',
  pathwayConsent: {
    recordId: 'r',
    purpose: 'pathway_submission',
    version: 'v',
    pathway: 'escalate',
    grantedAt: '2026-12-22T10:00:00.000Z',
    agreedTo: 'send',
  },
  ...fields,
});

/**
 * The paused state is handed in through the context, so the list can be tested with it without
 * bringing the real sending into that state first.
 */
const STUCK = { ...NOTHING_TO_SEND, syncStatus: 'error', syncMessage: SYNC_RECOVERY_COPY.sendingPaused } as const;
const StuckCases = () => (
  <OnlineStatusContext value={STUCK}>
    <CaseTrackerScreen />
  </OnlineStatusContext>
);

/**
 * This tells the page that there is a connection while the pretend phone itself may be offline. A
 * queued report then stays in the queue although the page behaves as connected.
 */
const ConnectedCase = () => (
  <OnlineStatusContext value={NOTHING_TO_SEND}>
    <CaseDetailScreen />
  </OnlineStatusContext>
);

describe('what became of a report', () => {
  test('one that should have left and did not says so, and offers the way', async () => {
    // The report has its consent but neither a `caseId` nor a queue item. Nothing is on its way
    // and nothing has arrived, which is why "Escalated" would be untrue and the way back to the
    // review is offered.
    await save('a', agreed());
    await renderScreens({ Cases: CaseTrackerScreen, CaseDetail: CaseDetailScreen, MainTabs: null });
    await screen.findByText('Only on this phone. KoraLune has not received it.');
    screen.getByText('Not sent');
    expect(screen.queryByText(/^Escalated/)).toBeNull();
    await press(/^View: /);
    await screen.findByText(/^Only on this phone\. KoraLune has not received it\. /);
    await press('Review and send');
    await screen.findByText('at MainTabs');
  });

  test('its person sees what KoraLune received, and finds it and her own words by these', async () => {
    await haveCase(await signIn());
    // Report and server case share one id and must appear as one row, so the tab says "Active 1"
    // and not 2. The title comes from the server's packet, while the words about the kiosk are
    // known to this phone alone; the search has to look through both.
    await save('a', agreed({ caseId: CASE, textEvidence: 'It was near the blue kiosk', status: 'submitted' }));
    const container = await renderScreens({
      Cases: CaseTrackerScreen,
      CaseDetail: CaseDetailScreen,
      StatementReview: null,
      MainTabs: null,
    });
    await screen.findByText('He shouted at me');
    await settle();
    screen.getByRole('tab', { name: 'Active 1', selected: true });
    screen.getByText(`Case ID: ${CASE}`);
    await fireEvent.changeText(screen.getByPlaceholderText('Search cases, locations, tags...'), 'blue kiosk');
    await screen.findByText('1 result(s) for "blue kiosk"');
    await press(/^View: /);
    await screen.findByRole('header', { name: 'He shouted at me' });
    await screen.findByText('It was near the blue kiosk');
    expect(screen.queryByText('Report a')).toBeNull();
    screen.getByLabelText(`Case reference: ${CASE.slice(-8)}`);
    await press('Read your statement');
    await screen.findByText('at StatementReview');
    await act(() => container.goBack());
    // This second step goes from the case page to the list, the first having left the statement.
    // The list was covered all the while and must still hold the search that was typed into it.
    await act(() => container.goBack());
    await screen.findByText('1 result(s) for "blue kiosk"');
  });

  test('once sent, it is called sent without a signal too, and can be read', async () => {
    await signIn();
    await save('a', agreed({ caseId: CASE, status: 'submitted' }));
    // `drop` plays a phone without a signal: no answer comes at all, whereas `status: 503` is an
    // answer from a server in trouble. What is shown below can therefore come from this phone
    // alone.
    server.current.disturb({ path: '/api', drop: true });
    await renderScreens({ Cases: CaseTrackerScreen, CaseDetail: CaseDetailScreen, MainTabs: null });
    await screen.findByText('Sent to KoraLune.');
    screen.getByText(`Case ID: ${CASE}`);
    expect(screen.queryByText('Local only')).toBeNull();
    // The `caseId` is what makes the report count as sent. Being unable to reach the server must
    // not turn it back into a local draft that can be edited, closed or deleted.
    expect(screen.queryByRole('button', { name: /^(Edit|Delete|Close): / })).toBeNull();
    await press(/^View: /);
    await screen.findByRole('header', { name: 'Report a' });
    await screen.findByText(/This is your report as it is saved on this phone\.$/);
    expect(screen.queryByRole('button', { name: 'Delete local' })).toBeNull();
  });

  test.each(['escalate', 'anonymous-map'] as const)(
    'without a signal a referral is called that, also after "%s" was chosen',
    async (selectedPathway) => {
      await signIn();
      // `casePathway` says what the case was sent as, `selectedPathway` what was chosen last. The
      // page has to name the first: in the second run 'anonymous-map' was chosen later, and the
      // label is still "Referral".
      await save('a', agreed({ caseId: CASE, casePathway: 'referral', status: 'submitted', selectedPathway }));
      server.current.disturb({ path: '/api', drop: true });
      await open('CaseDetail', { caseId: CASE });
      await screen.findByRole('header', { name: 'Report a' });
      screen.getByLabelText('Report type: Referral');
    },
  );

  test('a phone that has lost its account says that it can not stop the sharing, and whom to ask', async () => {
    await authClient.signOut();
    const consent = { version: 'v', textId: 't', agreedAt: '2026-12-22T10:00:00.000Z', recordId: CASE };
    const at = '2026-12-22T10:00:00.000Z';
    // 'routed' means that the partner already has the report. Stopping that takes the account that
    // sent it, and this phone has none, so the page shows the reference and how to reach the
    // partner in place of a button.
    const outcome = { status: 'routed', reference: 'R-77', partnerStatus: 'new', callbackShared: false, at } as const;
    const partnerSharing = { partnerStableId: 'omvera', requested: true, followUpConsent: consent, outcome };
    await save('a', agreed({ caseId: CASE, status: 'submitted', partnerSharing }));
    await open('CaseDetail', { caseId: CASE });
    await screen.findByText(/no longer signed in to the account that sent this report, so it cannot stop the sharing/);
    screen.getByLabelText('OMVERA reference: R-77');
    screen.getByText(/^To talk to OMVERA/);
    expect(screen.queryByRole('button', { name: 'Stop sharing with OMVERA' })).toBeNull();
    screen.getByText(/^Only the account that sent this report/);
  });

  test('so does one that is signed in to another account by now', async () => {
    speakFor((await authClient.signInAnonymously()).data.session);
    const agreedAt = '2026-12-22T10:00:00.000Z';
    const followUpConsent = { version: 'partner-follow-up.omvera.v1', textId: 't', agreedAt };
    const sharing = { partnerStableId: 'omvera', requested: true, followUpConsent };
    await save('a', agreed({ caseId: CASE, status: 'submitted', partnerSharing: sharing }));
    // The consent is recorded while the first account is the one that speaks, and `held` carries
    // what came of it. Done after the change of accounts, the record would belong to the second
    // one and stopping would simply work.
    const held = await ensurePartnerConsentRecords({ draftId: 'a', sharing, pathway: 'escalate' });
    const outcome = { status: 'routed', reference: 'R-77', partnerStatus: 'new', callbackShared: false } as const;
    await save('a', { partnerSharing: { ...held, outcome: { ...outcome, at: agreedAt } } });
    await authClient.signOut();
    // From here on another account speaks for this phone. The page still offers to stop the
    // sharing, and it is the attempt that shows that the record belongs to somebody else.
    speakFor((await authClient.signInAnonymously()).data.session);
    await open('CaseDetail', { caseId: CASE });
    await press('Stop sharing with OMVERA');
    await answer('Stop sharing with OMVERA?', 'Stop sharing');
    await waitFor(() =>
      expect(screen.getAllByText(/no longer signed in to the account that sent this/)).toHaveLength(2),
    );
    // Another try would be made by the same wrong account, so offering one would lead nowhere.
    expect(screen.queryByRole('button', { name: 'Try now' })).toBeNull();
  });

  test('a partner who may have it can still read it until KoraLune knows that its person said no', async () => {
    speakFor((await authClient.signInAnonymously()).data.session);
    const followUpConsent = {
      version: 'partner-follow-up.omvera.v1',
      textId: 't',
      agreedAt: '2026-12-22T10:00:00.000Z',
    };
    const sharing = { partnerStableId: 'omvera', requested: true, followUpConsent };
    // `unansweredConsentId` names the record 'r' that agreed() puts into the pathway consent: a
    // sending under it has had no answer. The partner may have the report although there is no
    // `caseId`, so the page must not say that it goes nowhere else.
    await save('a', agreed({ partnerSharing: sharing, unansweredConsentId: 'r' }));
    await ensurePartnerConsentRecords({ draftId: 'a', sharing, pathway: 'escalate' });
    await open('CaseDetail', { caseId: 'a' });
    server.current.disturb({ path: '/api', drop: true });
    await press('Stop sharing with OMVERA');
    await answer('Stop sharing with OMVERA?', 'Stop sharing');
    await screen.findAllByText('You asked to stop. OMVERA can still see it until KoraLune confirms.');
    expect(screen.queryByText('This report will go to KoraLune only.')).toBeNull();
    server.current.calm();
    // The wish was kept on the phone while the server could not be reached. It is delivered here,
    // and only with the server's answer may the page change from "can still see it" to saying that
    // the report goes to no partner.
    await act(() => sendWaitingWithdrawals());
    await screen.findByText('This report will go to KoraLune only.');
    expect(screen.queryByText(/^You asked to stop/)).toBeNull();
    expect(server.current.consents.at(-1)?.status).toBe('withdrawn');
  });

  test('an answer to "stop" that comes after its person has signed out is told to nobody', async () => {
    speakFor((await authClient.signInAnonymously()).data.session);
    const agreedAt = '2026-12-22T10:00:00.000Z';
    const followUpConsent = { version: 'partner-follow-up.omvera.v1', textId: 't', agreedAt };
    const sharing = { partnerStableId: 'omvera', requested: true, followUpConsent };
    await save('a', agreed({ partnerSharing: sharing, unansweredConsentId: 'r' }));
    await ensurePartnerConsentRecords({ draftId: 'a', sharing, pathway: 'escalate' });
    await open('CaseDetail', { caseId: 'a' });
    // The server notes the withdrawal at once but answers 500 ms later. That leaves a gap in which
    // the record is already withdrawn and the phone doesn't know yet, and the sign-out is placed
    // in it.
    server.current.disturb({ path: '/api/privacy', late: 500 });
    await press('Stop sharing with OMVERA');
    await answer('Stop sharing with OMVERA?', 'Stop sharing');
    await waitFor(() => expect(server.current.consents.at(-1)?.status).toBe('withdrawn'));
    await act(() => authClient.signOut());
    // 700 ms outlast the 500 ms of the late answer. Looked for earlier, "Sharing stopped" would be
    // absent merely because nothing had come back yet.
    await act(() => new Promise((resolve) => setTimeout(resolve, 700)));
    expect(screen.queryByText('Sharing stopped')).toBeNull();
  });

  test('a "stop" that neither the full phone nor KoraLune could note is not said to be under way', async () => {
    speakFor((await authClient.signInAnonymously()).data.session);
    const agreedAt = '2026-12-22T10:00:00.000Z';
    const followUpConsent = { version: 'partner-follow-up.omvera.v1', textId: 't', agreedAt };
    const sharing = { partnerStableId: 'omvera', requested: true, followUpConsent };
    await save('a', agreed({ partnerSharing: sharing, unansweredConsentId: 'r' }));
    await ensurePartnerConsentRecords({ draftId: 'a', sharing, pathway: 'escalate' });
    await open('CaseDetail', { caseId: 'a' });
    // Both stores of the phone refuse to write and the server is out of reach, so there is no
    // place left where the wish could be kept. Saying that it is under way would be a promise that
    // nothing stands behind.
    for (const write of ['keyValueStore.set', 'database.run'] as const) phone.fail(write, new Error('full'));
    server.current.disturb({ path: '/api', drop: true });
    const stop = async () => {
      await press('Stop sharing with OMVERA');
      await answer('Stop sharing with OMVERA?', 'Stop sharing');
    };
    await stop();
    await screen.findByText('Withdrawal not saved');
    expect(screen.queryByText(/^You asked to stop/)).toBeNull();
    // The server can be reached again while the phone stays full. The second "stop" must succeed
    // through the server alone, without having been written down here first.
    server.current.calm();
    await stop();
    await screen.findByText('Sharing stopped');
    expect(server.current.consents.at(-1)?.status).toBe('withdrawn');
  });

  test('nor is a waiting report of somebody without an account called sent', async () => {
    await authClient.signOut();
    await save('a', agreed({ partnerSharing: { partnerStableId: 'omvera', requested: true } }));
    await open('CaseDetail', { caseId: 'a' });
    for (const write of ['keyValueStore.set', 'database.run'] as const) phone.fail(write, new Error('full'));
    await press('Stop sharing with OMVERA');
    // Nothing has gone out yet, so the question is whether to share at all, and not whether to
    // stop. When the answer can't be saved, the message must not speak of an account that sent the
    // report, since none did.
    await answer("Don't share with OMVERA?", "Don't share");
    await screen.findByText('Withdrawal not saved');
    expect(screen.queryByText(/account that sent this report/)).toBeNull();
  });

  test.each([
    ['referral', 'Try again later. To talk to somebody now, call 1195.'],
    ['escalate', 'Try again later, or send it without OMVERA.'],
  ] as const)(
    'a partner that takes no reports now: who chose "%s" is told what there is to do',
    async (pathway, way) => {
      phone.setNetwork({ isConnected: false });
      const outcome = { status: 'needs_confirmation', reason: 'partner_not_accepting', at: '2026-12-22T10:00:00.000Z' };
      const partnerSharing = { partnerStableId: 'omvera', requested: true, outcome } as const;
      const { pathwayConsent } = agreed();
      // agreed() gives a consent for 'escalate'. In the referral run the consent has to name the
      // referral too, or the report would look like one whose next step was changed after its
      // person had agreed.
      await save('a', {
        ...agreed({ selectedPathway: pathway, partnerSharing } as Partial<ReportDraft>),
        ...(pathwayConsent && { pathwayConsent: { ...pathwayConsent, pathway } }),
      });
      const held = { type: 'submit', blockedReason: 'needs_confirmation', partnerId: 'omvera', timestamp: new Date() };
      await encryptedKeyValueStore.setItem(
        '@sync_queue',
        JSON.stringify([{ ...held, id: 'q', data: { draftId: 'a', pathway } }]),
      );
      // The queue is read from storage as after a start of the app, so the manager itself has to
      // understand an item that was held back earlier, together with its reason and its partner.
      await offlineSyncManager.rehydrateFromStorage();
      await renderScreens({ Cases: CaseTrackerScreen, CaseDetail: CaseDetailScreen, MainTabs: null });
      // A limit of two lines could cut the sentence before its end, and the end is the part that
      // says what to do. The list must therefore show it whole.
      expect(await screen.findByText(`OMVERA takes no reports now. ${way}`)).not.toHaveProp('numberOfLines', 2);
      await press(/^View: /);
      await screen.findByText(/^OMVERA is not accepting new reports through KoraLune right now\. Nothing was sent\./);
      // An escalation can go on without the partner, so declining to share is a way forward. A
      // referral would then have no receiver, and this advice must be absent there.
      expect(screen.queryAllByText(/or choose not to share/)).toHaveLength(pathway === 'escalate' ? 1 : 0);
      screen.getByRole('button', { name: 'Review sharing with OMVERA' });
      // What still helps without a signal stands first at the foot.
      const notices = screen.getAllByText(/^(Not sent yet|Working offline\.)/);
      expect(notices.at(-1)).toHaveTextContent(/^Working offline\./);
      // The run for the escalation ends here. The call and the refusal that follow concern a
      // referral, for which the phone number is the help that remains.
      if (pathway === 'escalate') return expect(screen.queryByRole('button', { name: 'Call 1195' })).toBeNull();
      expect(screen.getAllByText(/Try again later\. To talk to somebody now, call 1195\./).length).toBeGreaterThan(1);
      expect(screen.queryByText(/^Confirm sharing with OMVERA again/)).toBeNull();
      await press('Call 1195');
      await waitFor(() => expect(phone.calls('links.open')).toEqual([['tel:1195']]));
      await press('Stop sharing with OMVERA');
      await answer("Don't share with OMVERA?", "Don't share");
      // Once its person has refused, nobody is left to receive the referral. The notices about the
      // partner must go with that, because they would go on asking for a sharing that was just
      // declined; what remains is to choose another next step.
      await screen.findAllByText(/^It goes to nobody, as you chose\. You can choose another next step\./);
      await settle();
      expect(screen.queryByText(/changed or restored|not accepting new reports/)).toBeNull();
      expect(screen.queryByRole('button', { name: 'Review sharing with OMVERA' })).toBeNull();
      await press('Review');
      await screen.findByText('at MainTabs');
    },
  );

  test.each([
    ['Sync now', 'Waiting to be sent', undefined],
    ['Try again', 'Not sent yet', 'server_busy'],
  ] as const)('"%s" is offered only with a connection', async (name, label, blockedReason) => {
    await save('a', agreed());
    const queued = { id: 'q', type: 'submit', data: { draftId: 'a', pathway: 'escalate' }, maxRetries: 3 };
    phone.setNetwork({ isConnected: false });
    // `blockedReason` is undefined in the first run, which makes a report that simply waits, and
    // 'server_busy' in the second, which makes one that was tried. The two get different labels
    // and different buttons.
    await offlineSyncManager.addToSyncQueue({ ...queued, blockedReason });
    await open('CaseDetail', { caseId: 'a' });
    await screen.findAllByText(label);
    expect(screen.queryByRole('button', { name })).toBeNull();
    await screen.unmount();
    // The phone itself stays offline, and just the context says that there is a connection. With a
    // real one the queue could empty itself before the button is found.
    const container = await renderScreens({ MainTabs: null, CaseDetail: ConnectedCase });
    await act(() => container.navigate('CaseDetail', { caseId: 'a' }));
    await screen.findByRole('button', { name });
  });

  test('an open page follows it until it has arrived', async () => {
    await haveCase(await signIn());
    phone.setNetwork({ isConnected: false });
    await save('a', agreed());
    const queued = { id: 'q', type: 'submit', data: { draftId: 'a', pathway: 'escalate' }, maxRetries: 3 };
    await offlineSyncManager.addToSyncQueue(queued);
    await open('CaseDetail', { caseId: 'a' });
    await screen.findAllByText('Waiting to be sent');
    screen.getByRole('button', { name: 'Delete local' });
    // The report gets its case first and leaves the queue afterwards, all within one act. In the
    // reverse order there would be a moment with neither case nor queue item, which the page calls
    // "Not sent".
    await act(async () => {
      await draftStorage.updateExistingDraft('a', () => ({
        caseId: CASE,
        casePathway: 'escalate',
        status: 'submitted',
      }));
      await offlineSyncManager.removeQueueItemsForDraft('a');
    });
    await waitFor(() => expect(screen.queryByRole('button', { name: 'Delete local' })).toBeNull());
    expect(screen.queryByText('Waiting to be sent')).toBeNull();
    await screen.findByRole('header', { name: 'Report a' });
    await settle();
  });

  test('a file that came after the sending can still be sent, from each page', async () => {
    const file = { id: 'p', type: 'photo', uri: 'p', fileName: 'p', size: 1, timestamp: new Date() } as const;
    const change = { caseId: CASE, casePathway: 'escalate', status: 'submitted', consentedReport: 'before' } as const;
    // The report has its case, but the file has no `uploadStatus`, which gives "0 of 1". There is
    // no queue item either, so nothing would bring the file over by itself and its person has to
    // go through the review again.
    await save('a', agreed({ ...change, mediaFiles: [file] }));
    await renderScreens({ Cases: CaseTrackerScreen, CaseDetail: null, MainTabs: null });
    await settle();
    await press(/^Review/);
    await screen.findByText('at MainTabs');
    await screen.unmount();
    for (const name of ['CaseDetail', 'EscalationConfirmation'] as const) {
      // The case page is opened by the id of the case, the confirmation by that of the report.
      // Both must arrive at the same report and count the same files.
      await open(name, { caseId: name === 'CaseDetail' ? CASE : 'a', draftId: 'a' });
      await screen.findAllByText(/0 of 1 files have arrived\. To send the others, review/);
      await press('Review');
      await screen.findByText('at MainTabs');
      await settle();
      await screen.unmount();
    }
    await haveCase(await signIn());
    // The server now calls the case closed, while the report on this phone is unchanged and its
    // file still hasn't arrived. The server's word has to win, or the page would ask for files for
    // a case that is over.
    for (const held of server.current.cases) held.status = 'closed';
    await open('CaseDetail', { caseId: CASE });
    await screen.findByText(/^This case is closed\./);
    await settle();
    expect(screen.queryByText(/To send the others/)).toBeNull();
  });

  test('one that waits for another to be sent says so on each page, and not that it waits for a connection', async () => {
    await save('a', agreed());
    const item = {
      id: 'q',
      type: 'submit',
      data: { draftId: 'a', pathway: 'escalate' },
      lastError: 'UnreachableError',
    };
    // The item failed for want of a connection and waits for its next try, so the pages have a
    // reason at hand to speak of the connection.
    const items = parseSyncQueue(JSON.stringify([{ ...item, blockedReason: 'retry_pending' }]));
    // Report 'b' is on its way in this view, while 'a' is the one looked at. That another report
    // goes first must take precedence over the older error of 'a'.
    const sending = jest.spyOn(offlineSyncManager, 'getSendingView').mockReturnValue({ items, sendingDraftId: 'b' });
    const follows = () => screen.findAllByText(/Another report is being sent\. This one follows\./);
    await renderScreens({ Cases: CaseTrackerScreen, CaseDetail: null, MainTabs: null });
    expect(await follows()).toHaveLength(1);
    await settle();
    await screen.unmount();
    await open('CaseDetail', { caseId: 'a' });
    // At the top, in the timeline and at the foot.
    expect(await follows()).toHaveLength(3);
    await settle();
    await screen.unmount();
    await open('EscalationConfirmation', { caseId: 'a', draftId: 'a' });
    expect(await follows()).toHaveLength(1);
    sending.mockRestore();
  });

  test('all pages speak of a file that is missing, and of nothing else, with the same button', async () => {
    await haveCase(await signIn());
    const file = (id: string) =>
      ({ id, type: 'photo', uri: id, fileName: id, size: 1, timestamp: new Date() }) as const;
    // One file is uploaded and the other isn't, which makes "1 of 2". The server also knows a file
    // 'q.jpg', but with the status 'pending': it was announced and has not come, so it must not
    // raise the count to 2.
    const mediaFiles = [{ ...file('p'), uploadStatus: 'uploaded' as const, attachmentId: 'x' }, file('q')];
    const announced = { mime_type: 'image/jpeg', size_bytes: 1, sha256: '', retention_policy_id: '', metadata: {} };
    const created_at = new Date().toISOString();
    server.current.attachments.push({
      ...{ id: 'y', caseId: CASE, fileName: 'q.jpg', status: 'pending', created_at },
      ...announced,
    });
    await renderScreens({ Cases: CaseTrackerScreen, CaseDetail: null, MainTabs: null });
    await screen.findByText('He shouted at me');
    // The list already shows the server's case when this report is saved. It has to notice the
    // change and join the report to the row that is there, going by the `caseId`.
    await save('a', agreed({ caseId: CASE, casePathway: 'escalate', status: 'queued', mediaFiles }));
    // Three tries out of three are used up, so the item doesn't go again by itself. That is why
    // each page must offer "Try again" and not merely say that the report waits.
    const failed = { blockedReason: 'max_retries', retryCount: 3, maxRetries: 3, timestamp: new Date() };
    const queue = [{ id: 'q', type: 'submit', data: { draftId: 'a', pathway: 'escalate' }, ...failed }];
    await encryptedKeyValueStore.setItem('@sync_queue', JSON.stringify(queue));
    await offlineSyncManager.rehydrateFromStorage();
    // The same check runs on the list, the case page and the confirmation. It also looks for what
    // must be absent: a case that has arrived with one file short is neither "Not sent" nor
    // completely uploaded.
    const seesMissing = async () => {
      await screen.findAllByText(/1 of 2 files have arrived\. Sending did not work\. Try again\./);
      screen.getByRole('button', { name: /^Try again(:|$)/ });
      expect(screen.queryByText(/^Not sent|^Failed sync|^Sync failed|^Uploaded/)).toBeNull();
    };
    await seesMissing();
    await settle();
    await screen.unmount();
    await open('CaseDetail', { caseId: CASE });
    await seesMissing();
    await settle();
    await screen.unmount();
    await open('EscalationConfirmation', { caseId: 'a', draftId: 'a' });
    await seesMissing();
    screen.getByLabelText('Status: Sent to KoraLune');
    await settle();
    await screen.unmount();
    // Now the case can't be fetched either, which brings a second notice with a button of its own.
    // "Retry" would just read the case again, whereas "Try again" sends the missing file, so the
    // latter has to stand first.
    server.current.disturb({ path: '/api/cases', drop: true });
    await open('CaseDetail', { caseId: CASE });
    await screen.findByText(/^Can't reach KoraLune right now/);
    // Below another notice, the button that helps would lie out of sight.
    expect(screen.getAllByText(/^(Try again|Retry)$/).map(({ props }) => props.children)).toEqual([
      'Try again',
      'Retry',
    ]);
    await settle();
  });

  test('a case whose other files were given up for another next step says how to send them', async () => {
    await haveCase(await signIn());
    const file = { id: 'q', type: 'photo', uri: 'q', fileName: 'q', size: 1, timestamp: new Date() } as const;
    const mediaFiles = [{ ...file, id: 'p', uploadStatus: 'uploaded' as const, attachmentId: 'x' }, file];
    const { pathwayConsent } = agreed();
    // The case was sent as an escalation, but since then a referral was chosen and agreed to. The
    // file that is left belonged to the escalation, so repeating the sending would not bring it;
    // the earlier step has to be chosen again.
    await save('a', {
      ...agreed({ caseId: CASE, casePathway: 'escalate', selectedPathway: 'referral', mediaFiles }),
      ...(pathwayConsent && { pathwayConsent: { ...pathwayConsent, pathway: 'referral' } }),
    });
    await open('CaseDetail', { caseId: CASE });
    await screen.findByText('1 of 2 files have arrived. To send the others, choose “Escalate for action” again.');
    await press('Review');
    await screen.findByText('at MainTabs');
    await screen.unmount();
    for (const held of server.current.cases) held.status = 'closed';
    await open('CaseDetail', { caseId: CASE });
    await screen.findByText(/^This case is closed\./);
    await settle();
    expect(screen.queryByText(/To send the others/)).toBeNull();
  });

  test('the list says why sending is stuck, unless a report that waits has a case', async () => {
    await save('a', agreed());
    await save('b', agreed());
    // 'sending_paused' holds both reports back for a reason that lies outside them. The list may
    // then give that reason once for all, together with the promise that sending goes on by
    // itself.
    const waits = { type: 'submit', blockedReason: 'sending_paused', timestamp: new Date() };
    const queue = ['a', 'b'].map((draftId) => ({ ...waits, id: draftId, data: { draftId } }));
    await encryptedKeyValueStore.setItem('@sync_queue', JSON.stringify(queue));
    await offlineSyncManager.rehydrateFromStorage();
    await renderScreens({ Cases: StuckCases });
    await screen.findByText('Sending needs attention');
    screen.getByText(SYNC_RECOVERY_COPY.sendingPaused);
    const [sentence] = screen.getAllByText(/It goes by itself when that changes\.$/);
    expect(sentence).not.toHaveProp('numberOfLines', 2);
    // Report 'b' now has a case from a referral while its escalation still waits. Part of it has
    // left this phone, so the sentence for reports that have not been sent at all no longer fits,
    // and the general one takes its place.
    await act(() => save('b', { caseId: CASE, casePathway: 'referral' }));
    await screen.findByText('Some reports could not be sent yet. They are still saved on this phone.');
    expect(screen.queryByText(SYNC_RECOVERY_COPY.sendingPaused)).toBeNull();
    await settle();
  });

  test('another try that was refused too is not said to have worked, in the list and on its own page', async () => {
    // Case submission is switched on so that another try really reaches the server and is refused
    // there. The last line of the test takes this back, so that the setting doesn't reach into the
    // tests after it.
    await applyServerConfiguration(server.current, { features: { caseSubmission: true } });
    await signIn();
    const failed = { type: 'submit', blockedReason: 'max_retries', retryCount: 3, maxRetries: 3, timestamp: 0 };
    const queue: object[] = [];
    for (const draftId of ['a', 'b']) {
      // This consent is recorded for the account that is signed in, and its id, version and time
      // go into the report. The id 'r' from agreed() would point to no record when the sending is
      // really tried.
      const { id: recordId, version, grantedAt } = await recordPathwayConsent({ pathway: 'escalate' });
      const consent = { recordId, version, grantedAt, purpose: 'pathway_submission', pathway: 'escalate' } as const;
      await save(draftId, agreed({ pathwayConsent: { ...consent, agreedTo: 'send' } }));
      queue.push({ ...failed, id: draftId, data: { draftId, pathway: 'escalate' } });
    }
    await encryptedKeyValueStore.setItem('@sync_queue', JSON.stringify(queue));
    await offlineSyncManager.rehydrateFromStorage();
    /** The next try ends what the last one came to: "Sync failed" must not stand over a report that has arrived since. */
    const tryTwice = async (name: string | RegExp) => {
      server.current.disturb({ path: '/api/cases', status: 500 });
      await press(name);
      await screen.findByText('Please try again.');
      server.current.calm();
      // The second refusal takes 300 ms. In that time the message of the first try has to be gone
      // already; with an instant answer the new message might stand there before its absence could
      // be checked.
      server.current.disturb({ path: '/api/cases', status: 500, delay: 300 });
      await press(name);
      expect(screen.queryByText('Please try again.')).toBeNull();
      await screen.findByText('Please try again.');
    };
    await renderScreens({ Cases: CaseTrackerScreen });
    await tryTwice(/^Try again: Report a/);
    expect(screen.queryByText('Sync checked')).toBeNull();
    await settle();
    await screen.unmount();

    const left = () => offlineSyncManager.getSyncQueueItems().map(({ id }) => id);
    server.current.calm();
    // One request to this path is refused and those after it pass. Report 'a' can thus get through
    // and leave the queue, where 'b' remains with its three used tries.
    server.current.disturb({ path: '/api/cases', status: 500, times: 1 });
    const container = await open('CaseDetail', { caseId: 'a' });
    await press('Try again');
    await waitFor(() => expect(left()).toEqual(['b']));
    // The page of the one that arrives just now becomes its case's page, unless another one was opened there.
    await act(() => container.navigate('CaseDetail', { caseId: 'b' }));
    // Report 'a' has just arrived while the page was turned to 'b'. Whatever its arrival still
    // sets off must not move the page away from 'b' or leave a message there that belongs to 'a'.
    await settle();
    expect(screen.queryByText('Please try again.')).toBeNull();
    await tryTwice('Try again');
    await act(() => applyServerConfiguration(server.current, { features: {} }));
  });

  test('nor is one on a phone that is still too full', async () => {
    await applyServerConfiguration(server.current, { features: { caseSubmission: true } });
    await signIn();
    const { pathwayConsent, ...report } = agreed();
    // `isToBeQueued` marks a consent that was given although the report has not made it into the
    // queue. The pages have to offer another try from this mark, as there is no queue item to go
    // by.
    await save('a', { ...report, pathwayConsent: pathwayConsent && { ...pathwayConsent, isToBeQueued: true } });
    // Writing fails for the queue's key alone, so the report itself can still be saved and read.
    // The failure isn't lifted during the test, and a try from either page has to end with "Please
    // try again."
    phone.fail('keyValueStore.set', new Error('disk full'), { when: (key) => key === '@sync_queue' });
    const queuing = offlineSyncManager.sendReport({ draftId: 'a', pathway: 'escalate', consentId: 'r' });
    await expect(queuing).rejects.toThrow('disk full');
    await renderScreens({ Cases: CaseTrackerScreen });
    await press(/^Try again: Report a/);
    await screen.findByText('Please try again.');
    await settle();
    await screen.unmount();
    await open('CaseDetail', { caseId: 'a' });
    await press('Try again');
    await screen.findByText('Please try again.');
    await act(() => applyServerConfiguration(server.current, { features: {} }));
  });

  test('where only connecting helps, the notice below the list offers that', async () => {
    await save('a', agreed());
    // What is lacking here is an account. Repeating the sending would meet the same obstacle, so
    // the notice has to offer the connecting, and "Try again" must not stand beside it afterwards.
    const waits = { id: 'q', type: 'submit', blockedReason: 'auth_required', timestamp: 0 };
    await encryptedKeyValueStore.setItem('@sync_queue', JSON.stringify([{ ...waits, data: { draftId: 'a' } }]));
    await offlineSyncManager.rehydrateFromStorage();
    await renderScreens({ Cases: StuckCases });
    await screen.findByText('Sending needs attention');
    await press('Connect without an account');
    await screen.findByText('Connected without an account');
    expect(screen.queryByText('Try again')).toBeNull();
  });

  test('a case that asks its person something can be answered, from the list and on its page', async () => {
    await haveCase(await signIn());
    const [held] = server.current.cases;
    // The fallback to an empty object satisfies the compiler, for which an array element may be
    // undefined. If the case were really absent, nothing would be changed and the test would stop
    // at the button that isn't there.
    Object.assign(held ?? {}, { status: 'action-required' });
    await renderScreens({ Cases: CaseTrackerScreen, CaseDetail: CaseDetailScreen, MainTabs: null });
    await press(/^Add info: /);
    await screen.findByLabelText('Information to add');
    expect(screen.getByRole('button', { name: 'Add info' })).toBeEnabled();
    await settle();
  });
});

describe('one case', () => {
  test('it can still be read without the server, and is forgotten with it', async () => {
    await haveCase(await signIn());
    const container = await open('CaseDetail', { caseId: CASE });
    await screen.findByRole('header', { name: 'He shouted at me' });
    // The copy is written after the page has its title. Cutting off the server before the copy
    // exists would test a case that was not seen before.
    await waitFor(() => expect([...phone.keyValues.keys()].some((key) => key.includes(CASE))).toBe(true));
    server.current.disturb({ path: '/api/cases', drop: true });
    await act(() => container.goBack());
    // Leaving and entering again makes a new page that has to read anew. The page that was open
    // before would still have had the case in memory.
    await act(() => container.navigate('CaseDetail', { caseId: CASE }));
    await screen.findByText(/^Can't reach KoraLune right now\. Showing the copy saved on this phone from/);
    screen.getByRole('header', { name: 'He shouted at me' });
    server.current.calm();
    // The server can be reached again and has no such case. That is a clear answer, unlike
    // silence, so the copy must go from the phone as well and not come back as if the case still
    // existed.
    server.current.cases.length = 0;
    await press('Retry');
    await screen.findByText("We couldn't find that case.");
    await waitFor(() => expect([...phone.keyValues.keys()].some((key) => key.includes(CASE))).toBe(false));
  });

  test.each([
    ['its copy', 'He shouted at me'],
    ['the report', 'Report a'],
  ])('a server that takes long is not waited for: %s on this phone is shown at once', async (copy, title) => {
    await haveCase(await signIn());
    // There are two sources for what is shown at once: the person's own report, or the copy that
    // an earlier look at the page left behind. The second is made by opening the page once and
    // waiting until the copy is stored.
    if (copy === 'the report') await save('a', agreed({ caseId: CASE, status: 'submitted' }));
    else {
      await open('CaseDetail', { caseId: CASE });
      await waitFor(() => expect([...phone.keyValues.keys()].some((key) => key.includes(CASE))).toBe(true));
      await screen.unmount();
    }
    let answer = () => {};
    const until = new Promise<void>((done) => {
      answer = done;
    });
    // The server holds its reply until the promise is resolved. The title has to be found while
    // the request is still open, and this also shows that the page doesn't wait for an answer.
    server.current.disturb({ path: '/api/cases', until });
    await open('CaseDetail', { caseId: CASE });
    await screen.findByRole('header', { name: title });
    const [held] = server.current.cases;
    // The case is changed while the request is held. "He hit me" is neither in the copy nor in the
    // report, so seeing it proves that the late answer replaced what was shown first.
    Object.assign(held?.summary.workflow ?? {}, {
      submission: { packet: { content: { incidentDescription: 'He hit me' }, evidenceManifest: [] } },
    });
    answer();
    await screen.findByRole('header', { name: 'He hit me' });
    await settle();
  });

  test('looked at for long, it is saved again only after a change', async () => {
    await haveCase(await signIn());
    await open('CaseDetail', { caseId: CASE });
    await screen.findByRole('header', { name: 'He shouted at me' });
    const copies = () => phone.calls('keyValueStore.set').filter(([key]) => String(key).includes(CASE)).length;
    const lookAgain = async () => {
      const { seen } = server.current;
      // The record of requests is emptied in place, so its first entry is a request made on coming
      // back to the app. Waiting for its status means waiting for the answer, after which a
      // needless copy would have been written.
      seen.length = 0;
      await act(() => pretendAppState.leave());
      await act(() => pretendAppState.comeBack());
      await waitFor(() => expect(seen[0]?.status).toBeTruthy());
      await settle();
    };
    await lookAgain();
    // The first opening wrote one copy. Coming back brought the same case again and must add none,
    // so the count stays at 1; after the status has changed to 'closed', the next look makes it 2.
    expect(copies()).toBe(1);
    const [held] = server.current.cases;
    if (held) held.status = 'closed';
    await lookAgain();
    expect(copies()).toBe(2);
  });

  test('a link to another case shows nothing of the one before', async () => {
    await haveCase(await signIn());
    await save('a', { currentStep: 'completed', status: 'submitted', caseId: CASE });
    const container = await open('CaseDetail', { caseId: CASE });
    await screen.findByRole('header', { name: 'He shouted at me' });
    await settle();
    server.current.disturb({ path: '/api/cases', status: 503 });
    // replace() changes the first match alone, giving an id that begins with 99991111. setParams
    // keeps the same page mounted, so what it held of the earlier case could remain, and with the
    // server failing there is nothing new to cover it.
    await act(() => container.setParams({ caseId: CASE.replace('1111', '9999') }));
    await screen.findByText("Can't reach KoraLune right now");
    expect(screen.queryByText(/Report a|He shouted/)).toBeNull();
  });

  test('as soon as there is a network again, it shows what the server says now', async () => {
    await haveCase(await signIn());
    phone.setNetwork({ isConnected: false });
    // The disturbance is used up by the first request, so the next one would succeed. Nothing is
    // pressed in between: the return of the network is what has to cause it.
    server.current.disturb({ path: '/api/cases', drop: true, times: 1 });
    await open('CaseDetail', { caseId: CASE });
    await screen.findByText("Can't reach KoraLune right now");
    await act(() => phone.setNetwork({ isConnected: true }));
    await screen.findByRole('header', { name: 'He shouted at me' });
  });

  test('never seen and out of reach, it offers another try', async () => {
    await haveCase(await signIn());
    server.current.disturb({ path: '/api/cases', status: 500, times: 1 });
    await open('CaseDetail', { caseId: CASE });
    await screen.findByText("Can't reach KoraLune right now");
    await press('Retry');
    await screen.findByRole('header', { name: 'He shouted at me' });
  });

  test('what a person adds is kept here and told in the timeline', async () => {
    await haveCase(await signIn());
    await open('CaseDetail', { caseId: CASE, openAddInfo: true });
    expect(await screen.findByRole('button', { name: 'Save info' })).toBeDisabled();
    phone.fail('keyValueStore.set', new Error('full'));
    // The spaces at both ends are there to be cut off, since the saved text is looked for without
    // them. The text is typed once, so the second press works only if the failed saving has left
    // it in the field.
    await typeInfo(' He was there again ');
    await press('Save info');
    await screen.findAllByText('Additional information could not be saved on this device.');
    phone.heal();
    await press('Save info');
    await screen.findByText('Info saved locally');
    expect(await screen.findAllByText('He was there again')).toHaveLength(2);
    screen.getByText('Additional info saved');
  });

  test('what was typed before is not taken for nothing while the phone can’t read it', async () => {
    await haveCase(await signIn());
    await keepTypedCaseInfo(CASE, 'half a sentence');
    // Just the keys of the case notes can't be read. The page itself loads as usual, and the field
    // has to tell "not read yet" from "nothing was typed".
    phone.fail('keyValueStore.get', new Error('busy'), {
      when: (key) => String(key).startsWith(CASE_NOTES_KEY_PREFIX),
    });
    await open('CaseDetail', { caseId: CASE, openAddInfo: true });
    await screen.findByLabelText('Information to add');
    // Two seconds give the page time for several attempts. If it gave up and opened an empty
    // field, new words could take the place of the half sentence that is still stored.
    await act(async () => new Promise((resolve) => setTimeout(resolve, 2000)));
    expect(screen.getByLabelText('Information to add')).toHaveProp('editable', false);
    phone.heal();
    await waitFor(() => expect(screen.getByLabelText('Information to add')).toHaveProp('value', 'half a sentence'), {
      timeout: 10_000,
    });
  });

  test('what a person was typing when the phone was full or closed the app is there again, until it is saved', async () => {
    await haveCase(await signIn());
    await open('CaseDetail', { caseId: CASE, openAddInfo: true });
    await typeInfo('He was');
    // The words can't be written when the page closes, so the next page must get them from memory.
    // `openAddInfo` isn't passed there: unfinished text has to open the field by itself.
    phone.fail('keyValueStore.set', new Error('full'), { when: (key) => String(key).includes('info') });
    await screen.unmount();
    await open('CaseDetail', { caseId: CASE });
    await screen.findByDisplayValue('He was');
    phone.heal();
    await typeInfo('He was th');
    await screen.unmount();
    // Storage works again and the words were typed before the page closed. After the restart,
    // memory can't help any more, so finding them shows that they had been written down without
    // "Save info" being pressed.
    restart();
    await open('CaseDetail', { caseId: CASE });
    await screen.findByDisplayValue('He was th');
    await press('Save info');
    await screen.findByText('Info saved locally');
    await screen.unmount();
    await open('CaseDetail', { caseId: CASE });
    // Saved, the words stand in two places on the page. The field must stay closed now, for
    // unfinished text left behind would open it again and offer for saving what is saved already.
    expect(await screen.findAllByText('He was th')).toHaveLength(2);
    await settle();
    expect(screen.queryByLabelText('Information to add')).toBeNull();
  });

  test('a report that is gone says so', async () => {
    await open('CaseDetail', { caseId: 'gone' });
    // This id belongs to a report that lived on the phone alone. Reading again could not bring it
    // back, so the page must not offer it.
    await screen.findByText('This local draft is no longer on this device.');
    expect(screen.queryByRole('button', { name: 'Retry' })).toBeNull();
  });

  test('a report for the safety map that lies only on this phone shows all of it, and says of nothing that it was sent', async () => {
    const mediaFiles = [
      { id: 'f', type: 'photo', uri: 'f', fileName: 'seat.jpg', size: 1, timestamp: new Date() },
    ] as const;
    const place = { type: 'bus', address: 'Kencom' };
    await save('a', {
      currentStep: 'completed',
      selectedPathway: 'anonymous-map',
      location: place,
      mediaFiles: [...mediaFiles],
    });
    await open('CaseDetail', { caseId: 'a' });
    await screen.findByText('What happened');
    for (const told of ['Report a', 'Kencom', 'seat.jpg']) expect(screen.getAllByText(told)).not.toEqual([]);
    screen.getByText('Where it happened');
    // The word boundaries let "consent" pass, which ends in the same four letters, while "sent"
    // standing alone is caught.
    expect(screen.queryByText(/\bsent\b|Submitted|uploaded/)).toBeNull();
  });

  test('deleting a report spares the files that another one uses', async () => {
    const folder = `${phone.documents}koralune-evidence/`;
    const uris = ['0a', '0b'].map((name) => `${folder}evidence-${name}.jpg`);
    const outside = `${phone.documents}other.jpg`;
    for (const uri of [...uris, outside]) phone.files.set(uri, new Uint8Array([1]));
    const item = (uri: string) =>
      ({ id: uri, type: 'photo', uri, fileName: 'x', size: 1, timestamp: new Date() }) as const;
    // Three files belong to this report: one that it alone uses, one that report 'b' uses too, and
    // one outside the evidence folder.
    await save('a', { ...{ currentStep: 'completed' }, mediaFiles: [...uris, outside].map(item) });
    // The same file under another spelling of its address.
    await save('b', { mediaFiles: [item(uris[1]?.replace('/koralune', '/x/../koralune') ?? '')] });
    await open('CaseDetail', { caseId: 'a' });
    await press('Delete local');
    await answer('Delete local case?', 'Delete');
    await screen.findByText('Local case deleted');
    // The first file is gone, having had no other user. The second stays for report 'b', whose
    // address for it has to be reduced to the same path before the comparison, and the third stays
    // because it lies outside the evidence folder.
    expect([...phone.files.keys()].sort()).toEqual([uris[1], outside].sort());
  });

  const photo = { id: 'f', type: 'photo', uri: 'f', fileName: 'seat.jpg', size: 1, timestamp: new Date() } as const;
  const arrivedPhoto = { ...photo, uploadStatus: 'uploaded', attachmentId: 'x' } as const;
  // The manifest names the photo by the id 'f', the same that `photo` has. A page without the
  // report can thus know that there was a photo, but not its file name.
  const packet = { content: { incidentDescription: 'He shouted at me' }, evidenceManifest: [{ id: 'f' }] };
  const escalation = { workflowType: 'submitted-case', submission: { packet } };
  const request = { workflowType: 'referral', providerId: 'clinic', supportBrief: { included: false } };
  const consentVersion = 'partner-follow-up.ke-coast-dorva.v3';
  const requestToDorva = { ...request, partnerPacket: { consentVersion, packet } };
  const neverSent = /^Photos and recordings are not sent with a request for help\. /;
  const tryAgain = /^Evidence records are saved, but/;

  test.each<[string, object, ReportDraft['mediaFiles'] | undefined, RegExp[]]>([
    ['a request to DORVA, after signing out and in again', requestToDorva, undefined, [neverSent]],
    ['a request to DORVA, on the phone that sent it', requestToDorva, [photo], [neverSent]],
    ['a request to somebody else', request, [photo], [neverSent]],
    ['a request after an escalation', requestToDorva, [arrivedPhoto], []],
    ['an escalation, after signing out and in again', escalation, undefined, [tryAgain]],
  ])('what the page of a sent report says of its photos: %s', async (_what, workflow, mediaFiles, expected) => {
    await haveCase(await signIn());
    // The comparison goes by identity, which works because the table passes the very object
    // declared above. A copy with the same content would be taken for a referral.
    const casePathway = workflow === escalation ? 'escalate' : 'referral';
    const summary = { schemaVersion: '1.0', workflow };
    Object.assign(server.current.cases[0] ?? {}, { pathway: casePathway, summary });
    if (mediaFiles) await save('a', agreed({ caseId: CASE, casePathway, status: 'submitted', mediaFiles }));
    await open('CaseDetail', { caseId: CASE });
    await screen.findByText('Evidence attachments');
    await settle();
    // The two notes are filtered down to those on screen, so one comparison checks that the
    // expected note is there and that the other isn't. The request after an escalation expects
    // neither, as its photo was uploaded with the earlier case.
    expect([neverSent, tryAgain].filter((note) => screen.queryByText(note))).toEqual(expected);
    expect(screen.queryAllByText('seat.jpg')).toHaveLength(mediaFiles ? 1 : 0);
  });

  const unconfirmed = /^Provider receipt is not confirmed|^Support context is saved for review only/;
  // For a referral, 'acknowledged' confirms that the provider has it, while 'new' and 'lost'
  // don't. For an escalation even 'acknowledged' says nothing about the provider chosen for a
  // referral, so both notes on that remain.
  test.each([
    ['referral', 'acknowledged', 'submitted', 0],
    ['referral', 'new', 'provider_pending', 2],
    ['referral', 'lost', 'provider_pending', 2],
    ['escalate', 'acknowledged', 'escalated', 2],
  ] as const)('the page of a case (%s) that its partner calls "%s" is %s', async (pathway, status, state, count) => {
    await haveCase(await signIn());
    const payload = { partner: 'ke-coast-dorva', partner_status: status, actor: 'partner' };
    const event = { id: 'e', event_type: 'status_change', payload, created_at: new Date().toISOString() };
    Object.assign(server.current.cases[0] ?? {}, { pathway, events: [event] });
    const provider = { providerId: 'ke-coast-dorva', providerName: 'Dorva', catalogSource: 'seed', includeBrief: true };
    const sent = { caseId: CASE, casePathway: pathway, status: 'submitted', referralSelection: provider } as const;
    await save('a', agreed(sent as Partial<ReportDraft>));
    await open('CaseDetail', { caseId: CASE });
    await screen.findByText('Provider: Dorva');
    await settle();
    const { label, description } = CASE_STATE_COPY[state];
    screen.getByText(new RegExp(`^Sent to KoraLune\\. ${description}`));
    expect(screen.queryAllByText(label)).not.toEqual([]);
    expect(screen.queryAllByText(unconfirmed)).toHaveLength(count);
  });

  test('a photo that a restored report names, but that lies on another phone, is not said to be on this one', async () => {
    // Both entries belong to the report, which makes 2 items, but 'g' is marked as missing here,
    // which leaves 1 saved on this device.
    const mediaFiles = [{ ...photo, id: 'g', isMissing: true }, photo];
    await save('a', { currentStep: 'completed', mediaFiles });
    await open('CaseDetail', { caseId: 'a' });
    await screen.findByText('This photo is not on this phone.');
    screen.getByText('1 evidence item saved on this device.');
    screen.getByLabelText('Media: 2 item(s)');
    // Just the missing photo remains. The sentence about saved evidence has to disappear, not
    // merely count down to a photo that isn't here.
    await act(() => save('a', { mediaFiles: mediaFiles.slice(0, 1) }));
    await waitFor(() => expect(screen.queryByText(/saved on this device\.$/)).toBeNull());
  });

  test('a file that was tried several times stands there once; what was uploaded always does', async () => {
    await haveCase(await signIn());
    // The minute serves as the id and as the time, so the order of the calls is the order in which
    // the files came. Name, status and size are what the rows below differ in.
    const hold = (minute: number, displayName: string, status: 'pending' | 'uploaded', size_bytes = 3) =>
      server.current.attachments.push({
        ...{ id: String(minute), caseId: CASE, fileName: displayName, status, size_bytes, metadata: { displayName } },
        ...{ mime_type: 'image/jpeg', sha256: '', retention_policy_id: '' },
        created_at: new Date(Date.UTC(2026, 1, 1, 10, minute)).toISOString(),
      });
    hold(1, 'photo-1.jpg', 'pending');
    hold(2, 'photo-1.jpg', 'uploaded');
    hold(3, 'photo-1.jpg', 'uploaded');
    hold(4, 'photo-2.jpg', 'pending');
    hold(5, 'photo-2.jpg', 'pending');
    hold(6, 'photo-2.jpg', 'pending', 4);
    await open('CaseDetail', { caseId: CASE });
    await screen.findAllByText('photo-1.jpg');
    const rows = screen.getAllByText(/^photo-\d\.jpg$/).map(({ props }) => props.children);
    // For photo-1 the pending try gives way to the uploads, and both uploads stay: 2 rows. For
    // photo-2 the two pending tries of 3 bytes count as one, while the one of 4 bytes is a
    // different file: 2 more.
    expect(rows).toEqual(['photo-1.jpg', 'photo-1.jpg', 'photo-2.jpg', 'photo-2.jpg']);
  });

  test('no share sheet opens over the calculator', async () => {
    const accountId = await signIn();
    await haveCase(accountId);
    const created_at = new Date().toISOString();
    const attachment = {
      id: 'f',
      caseId: CASE,
      fileName: 'a.jpg',
      mime_type: 'image/jpeg',
      size_bytes: 3,
      sha256: '',
      created_at,
    };
    server.current.attachments.push({
      ...attachment,
      retention_policy_id: '',
      metadata: { displayName: 'photo-1.jpg' },
      status: 'uploaded',
      uploadedAt: 0,
      bytes: Buffer.from('abc'),
    });
    await open('CaseDetail', { caseId: CASE });
    const row = () => screen.findByRole('button', { name: /^photo-1\.jpg/ });
    await fireEvent.press(await row());
    // The first press shows that sharing works and with which name and type. Without it, the
    // absence of a second sheet would prove nothing.
    await waitFor(() =>
      expect(phone.calls('sharing.file')).toEqual([
        [expect.stringMatching(/photo-1\.jpg$/), 'image/jpeg', 'photo-1.jpg'],
      ]),
    );
    // The hold begins before the press, so the file is fetched while the decoy is in front.
    // Waiting for the second download makes sure that the moment for opening the sheet was
    // reached.
    holdForDecoy();
    await fireEvent.press(await row());
    await waitFor(() => expect(phone.calls('transfers.download')).toHaveLength(2));
    await act(async () => new Promise((resolve) => setTimeout(resolve, 50)));
    // The hold is shared state and is lifted before the last checks, so that one of them failing
    // doesn't leave it standing for other tests.
    releaseDecoyHold();
    expect(phone.calls('sharing.file')).toHaveLength(1);
    // Both downloads were written to the phone, the shared one and the one held back. Neither may
    // stay behind.
    expect([...phone.files.keys()]).toEqual([]);
  });
});

describe('after the sending', () => {
  test('it says "queued" until the report has arrived', async () => {
    await save('d', { currentStep: 'completed', status: 'submitted', caseId: CASE });
    await open('EscalationConfirmation', { caseId: 'd', draftId: 'd', contactMethod: 'Alias' });
    await screen.findByLabelText('Status: Sent to KoraLune');
    screen.getByLabelText(`Case ID: ${CASE}`);
    screen.getByLabelText('Contact: Alias');
    screen.getByText('Your report was sent to KoraLune. It has not been shared with any partner.');
  });

  test('a report that waits is queued; one that is held back says so, and what helps', async () => {
    phone.setNetwork({ isConnected: false });
    await save('d', agreed());
    const queued = { id: 'q', type: 'submit', data: { draftId: 'd', pathway: 'escalate' }, maxRetries: 3 };
    await offlineSyncManager.addToSyncQueue(queued);
    await open('EscalationConfirmation', { caseId: 'd', draftId: 'd' });
    const status = (text: string) => screen.findByLabelText(`Status: ${text}`);
    // A polite live region lets a screen reader speak the new title once it has finished its
    // sentence. Without it, somebody who can't see the page would not learn that the status has
    // changed.
    const saysChanges = (title: string) =>
      expect(screen.getByRole('header', { name: title })).toHaveProp('accessibilityLiveRegion', 'polite');
    expect(within(await status('Queued on this phone')).getByText('Queued on this phone')).toBeOnTheScreen();
    const sending = jest.spyOn(offlineSyncManager, 'getSendingView');
    // The queue is the same as before, but its view now names this report as the one being sent.
    // The empty save that follows changes nothing in the report; it makes the page look again.
    sending.mockReturnValue({ items: offlineSyncManager.getSyncQueueItems(), sendingDraftId: 'd' });
    await act(() => save('d'));
    await status('Sending');
    saysChanges('Sending');
    sending.mockRestore();
    // Without its queue item and without a `caseId`, the report is neither waiting nor sent.
    // "Queued" must not linger from before, and the page has to offer a way to send it.
    await act(() => offlineSyncManager.removeQueueItemsForDraft('d'));
    await status('Not sent');
    saysChanges('Not sent');
    screen.getByText('Only on this phone. KoraLune has not received it.');
    screen.getByRole('button', { name: 'Review and send' });
  });

  test('a referral that has arrived does not make an escalation that waits look sent', async () => {
    phone.setNetwork({ isConnected: false });
    const at = '2026-12-22T10:00:00.000Z';
    const outcome = { status: 'routed', reference: 'R-77', partnerStatus: 'new', callbackShared: false, at } as const;
    const partnerSharing = { partnerStableId: 'omvera', requested: true, outcome };
    // The `caseId` belongs to a referral, whereas the chosen step is an escalation. Having a case
    // isn't enough to be called sent here: the pathway of the case has to be the one that was
    // chosen.
    await save('d', agreed({ caseId: CASE, casePathway: 'referral', partnerSharing }));
    const queued = { id: 'q', type: 'submit', data: { draftId: 'd', pathway: 'escalate' }, maxRetries: 3 };
    await offlineSyncManager.addToSyncQueue(queued);
    await open('EscalationConfirmation', { caseId: 'd', draftId: 'd' });
    await screen.findByLabelText('Status: Queued on this phone');
    // The partner has the referral, and gets nothing of this.
    screen.getByText("We'll send it to KoraLune when you're online.");
    await act(() => offlineSyncManager.removeQueueItemsForDraft('d'));
    await screen.findByLabelText('Status: Not sent');
  });

  test('a partner that got the referral is not said to have the escalation as well', async () => {
    await haveCase(await signIn());
    const escalation = CASE.replace('1111', '2222');
    const [held] = server.current.cases;
    // The second case copies the first, including its account, and needs its own id and key. Its
    // id begins with 22221111, as replace() changes the first match alone.
    if (held) server.current.cases.push({ ...held, id: escalation, idempotencyKey: 'e' });
    const at = '2026-12-22T10:00:00.000Z';
    const followUpConsent = { version: 'v', textId: 'v.referral', agreedAt: at, recordId: CASE };
    const outcome = { status: 'routed', reference: 'R-77', partnerStatus: 'new', callbackShared: false, at } as const;
    const partnerSharing = { partnerStableId: 'omvera', requested: true, followUpConsent, outcome };
    await save('d', agreed({ caseId: CASE, casePathway: 'referral', partnerSharing }));
    phone.setNetwork({ isConnected: false });
    const queued = { id: 'q', type: 'submit', data: { draftId: 'd', pathway: 'escalate' }, maxRetries: 3 };
    await offlineSyncManager.addToSyncQueue(queued);
    // Opened by the id of the case, the page speaks of the referral and its partner, and says
    // nothing of the escalation that waits.
    const container = await open('CaseDetail', { caseId: CASE });
    await screen.findByRole('button', { name: 'Stop sharing with OMVERA' });
    await settle();
    expect(screen.queryByText('Waiting to be sent')).toBeNull();
    // The same page is now asked for the report and has to speak of what its person is doing at
    // present. That is the escalation, in which the partner has no part.
    await act(() => container.setParams({ caseId: 'd' }));
    await screen.findAllByText('Waiting to be sent');
    expect(screen.queryByText(/OMVERA/)).toBeNull();

    // The report can name one current case. The referral moves into this list, so that its page
    // can still be found by its old id and the sharing with the partner can still be stopped
    // there.
    const earlierCases = [{ caseId: CASE, pathway: 'referral' as const }];
    await act(async () => {
      await save('d', { caseId: escalation, casePathway: 'escalate', earlierCases, status: 'submitted' });
      await offlineSyncManager.removeQueueItemsForDraft('d');
    });
    await screen.findByText(/^Sent to KoraLune\. Escalation packet/);
    await settle();
    expect(screen.queryByText(/OMVERA/)).toBeNull();
    await act(() => container.setParams({ caseId: CASE }));
    await screen.findByRole('button', { name: 'Stop sharing with OMVERA' });
    await settle();
    await screen.unmount();
    await open('EscalationConfirmation', { caseId: 'd', draftId: 'd' });
    await screen.findByLabelText('Status: Sent to KoraLune');
    // A text given as a string must match as a whole. An added sentence about a partner would make
    // this fail.
    screen.getByText('Your report was sent to KoraLune.');
  });

  test('a guest whose session has ended connects without an account; whoever has a name signs in again', async () => {
    await save('d', agreed());
    const item = {
      id: 'q',
      type: 'submit',
      data: { draftId: 'd', pathway: 'escalate' },
      blockedReason: 'auth_required',
    };
    const items = parseSyncQueue(JSON.stringify([item]));
    const sending = jest.spyOn(offlineSyncManager, 'getSendingView').mockReturnValue({ items, sendingDraftId: null });
    await authClient.signOut();
    await open('EscalationConfirmation', { caseId: 'd', draftId: 'd' });
    // The number of accounts is noted before the button is pressed twice. It may grow by one: the
    // second press has to join the connecting that is under way, or the person would end up with
    // an account too many.
    const accounts = server.current.accounts.all.size;
    // As impatiently as somebody taps whom a slow line leaves without an answer.
    await press('Connect without an account');
    await press('Connect without an account');
    await screen.findByText('Connected without an account');
    expect(await authClient.hasStoredSession()).toBe(true);
    expect(server.current.accounts.all.size - accounts).toBe(1);

    // A session that isn't marked as a guest's takes over. Connecting without an account would
    // then lead to a different one than the report belongs to, so the page must ask for the same
    // account. The cast is needed because just a part of a session is given.
    speakFor({ user: { id: 'amina', app_metadata: {} } } as never);
    await act(() => save('d'));
    await screen.findByText('Sign in with the same account to send it.');
    sending.mockRestore();
    speakFor(null);
  });

  test('who deletes a report that waits comes back to no page about it', async () => {
    await save('d', agreed());
    const container = await open('EscalationConfirmation', { caseId: 'd', draftId: 'd' });
    await press('View case');
    await press('Delete local');
    await answer('Delete local case?', 'Delete');
    await screen.findByText('Local case deleted');
    // Two pages about the report lay on top of each other, the confirmation and the case page
    // above it. Going back one step would show the confirmation of a report that no longer exists,
    // so both have to be left.
    await waitFor(() => expect(container.getCurrentRoute()?.name).toBe('MainTabs'));
  });

  test('"Done" goes back to Home, and lays no second set of tabs over the first', async () => {
    const container = await open('EscalationConfirmation', { caseId: 'd', draftId: 'd' });
    await press('Done');
    // Arrays must have the same length to match, so this also proves that exactly one route is
    // left. Tabs pushed on top of the confirmation would show Home as well, but with more routes
    // below.
    await waitFor(() =>
      expect(container.getRootState()?.routes).toMatchObject([{ name: 'MainTabs', params: { screen: 'Home' } }]),
    );
  });

  test('a link to a case tells whether there is one', async () => {
    await haveCase(await signIn());
    const status = (text: string) => screen.findByLabelText(`Status: ${text}`);
    await open('EscalationConfirmation', { caseId: '7' });
    await status('Not found');
    screen.getByText("We couldn't find that case.");
    expect(screen.queryByRole('button', { name: 'View case' })).toBeNull();
    await screen.unmount();
    // The server fails once, which says nothing about whether the case exists. The page has to say
    // that it can't reach it and offer another try, and must not fall back on "Not found".
    server.current.disturb({ path: '/api/cases', status: 503, times: 1 });
    const container = await open('EscalationConfirmation', { caseId: CASE });
    await screen.findByText("Can't reach KoraLune right now");
    await press('Retry');
    await status('Sent to KoraLune');
    // The page stays mounted and holds a case that was found. With the new id it has to drop that,
    // or a link to an unknown case would appear as sent.
    await act(() => container.setParams({ caseId: '7' }));
    await status('Not found');
  });
});
