import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { pretendAppState } from 'tests/phone/appState';
import { pretendPickers } from 'tests/phone/pickers';
import { renderScreens } from 'tests/renderScreens';
import { restart } from 'tests/restart';
import { standInForTests } from 'tests/server/inJest';
import { holdForDecoy, releaseDecoyHold } from '~/core/decoyHold';
import { runNextPrivacyTask } from '~/core/privacyTask';
import { wait } from '~/core/startupTiming';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { READ_AGAIN_MS } from '~/core/storage/readAgain';
import { PRIVACY_CONSENT_LEDGER_KEY } from '~/core/storage/storageKeys';
import { offlineSyncManager } from '~/features/cases/offlineSyncManager';
import {
  listPrivacyHistory,
  recordOnlineAssistantConsent,
  recordPathwayConsent,
  recordServerConsent,
} from '~/features/consents/consentLedger';
import { ensurePartnerConsentRecords } from '~/features/consents/partnerConsents';
import { createServerConsent, requireSession } from '~/features/consents/serverConsents';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { authClient } from '~/features/session/authClient';
import { speakFor } from '~/features/session/ownedApiToken';
import { createLocalEncryptedBackup } from '../createLocalEncryptedBackup';
import { privacyDeleteFlowController } from '../deleteFlowController';
import { handoffNotice } from '../handoffNotice';
import { PrivacyData } from './PrivacyDataScreen';

const server = standInForTests();
const open = () => renderScreens({ PrivacyData });
/**
 * getByRole throws if no button or more than one answers to the name, so each press also checks
 * that the button is there and can be told apart.
 */
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
/**
 * The text may stand in several places at once. getAllByText throws while there is none, and
 * waitFor then tries again until its time is up.
 */
const appears = (text: string | RegExp) => waitFor(() => expect(screen.getAllByText(text)).toBeTruthy());
/**
 * Flattens the arguments of the recorded calls into one list of texts, in the order in which they
 * were announced.
 */
const said = () => phone.calls('accessibility.announce').flat();
/** A text that has just appeared gets its place on the screen. */
async function isPlaced(text: RegExp) {
  let part: ReturnType<typeof screen.getByText> | null = await screen.findByText(text);
  // The test renderer lays nothing out, so the event has to be sent by hand. This climbs from the
  // text to the nearest part that listens for its layout and sends it there.
  while (part && !part.props.onLayout) part = part.parent;
  await fireEvent(part as never, 'layout', { nativeEvent: { layout: { width: 360, height: 640 } } });
}
const passphrase = () => screen.getByPlaceholderText('Enter passphrase (8 characters or more)');

beforeEach(restart);

test('a consent that the server did not hear of stays listed until it has', async () => {
  speakFor((await authClient.signInAnonymously()).data.session);
  await requireSession('nobody');
  const version = 'partner-follow-up.omvera.v1';
  const purpose = 'partner_follow_up';
  // The consent is made on the server first and then recorded on the phone under the same id, by
  // which the last check finds it again.
  const { id, grantedAt } = await createServerConsent(purpose, version);
  await recordServerConsent({ id, purpose, version, grantedAt });
  await open();
  await appears(/^Sharing a report with OMVERA: active/);
  await appears('No submitted-data rights requests.');

  // Only one call for this consent is refused. The first withdrawal therefore takes effect on the
  // phone alone, and the retry gets through.
  server.current.disturb({ path: `/api/privacy/consents/${id}`, status: 503, times: 1 });
  await press('Withdraw for future processing: Sharing a report with OMVERA');
  await appears('Withdraw future consent?');
  await press('Withdraw');
  await appears('Local processing stopped');
  await appears(/withdrawal not yet confirmed by the server/);

  await press('Retry remote withdrawal: Sharing a report with OMVERA');
  await appears('Withdraw future consent?');
  await press('Withdraw');
  await appears('Consent withdrawn for future processing');
  // The message about the half-finished withdrawal must not stand beside the one that says it is
  // complete.
  expect(screen.queryByText('Local processing stopped')).toBeNull();
  await appears(/^Sharing a report with OMVERA: withdrawn/);
  expect(screen.queryByText('Retry remote withdrawal')).toBeNull();
  expect(server.current.consents.find((consent) => consent.id === id)?.status).toBe('withdrawn');
});

test('a history that can not be read for a while is not called empty, and comes by itself', async () => {
  await recordPathwayConsent({ pathway: 'referral' });
  // Reading the ledger fails from before the screen opens until phone.heal(), and other keys stay
  // readable. One consent has been recorded, so calling the history empty would be untrue.
  phone.fail('keyValueStore.get', new Error('busy'), { when: (key) => key === PRIVACY_CONSENT_LEDGER_KEY });
  await open();
  // Waits 300 ms longer than READ_AGAIN_MS, so that the check does not just catch the screen
  // before it has had time to try again.
  await act(() => wait(READ_AGAIN_MS + 300));
  const none = 'No local consent or policy-acceptance records yet.';
  expect(screen.queryByText(none)).toBeNull();
  phone.heal();
  // Nothing is pressed after the phone heals, so the record has to appear without help. The limit
  // of 4000 ms leaves room for the next attempt.
  await screen.findByText(/^Report pathway choice: active/, {}, { timeout: 4000 });
  expect(screen.queryByText(none)).toBeNull();
});

describe('what is shared with a partner', () => {
  const stamp = { version: 'partner-follow-up.omvera.v1', textId: 't', agreedAt: '2026-12-22T10:00:00.000Z' };
  const partnerSharing = { partnerStableId: 'omvera', requested: true, followUpConsent: stamp };
  // Shared by the tests below. Where a test needs a case or a pathway consent, it adds that on
  // top.
  const report = {
    id: 'd',
    incidentDescription: 'He shouted at me',
    currentStep: 'completed',
    partnerSharing,
  } as const;

  test('the consent of a report offers to stop its partner too, also when the report is gone', async () => {
    await authClient.signInAnonymously();
    speakFor((await authClient.getSession()).data.session);
    // Emptied so that the last check can expect exactly one consent on the server, the partner's.
    // The phone's history holds two at the end, because the pathway consent is listed there as
    // well.
    server.current.consents.length = 0;
    await draftStorage.saveDraft(report);
    await recordPathwayConsent({ pathway: 'referral', draftId: 'd' });
    await ensurePartnerConsentRecords({ draftId: 'd', sharing: partnerSharing, pathway: 'referral' });
    await open();
    // The report has two consents, one for its pathway and one for its partner, so its name
    // appears twice. After the draft is deleted, the text that replaces the name appears twice for
    // the same reason.
    await waitFor(() => expect(screen.getAllByText('Report: He shouted at me')).toHaveLength(2));
    await screen.unmount();
    await draftStorage.deleteDraft('d');
    await open();
    await waitFor(() => expect(screen.getAllByText('The report is no longer on this phone.')).toHaveLength(2));
    // This is a check without expect: getByRole throws unless the partner's consent also says on
    // its button that the report is gone.
    screen.getByRole('button', { name: /: Sharing a report with OMVERA\. The report is no longer on this phone\.$/ });
    await press('Withdraw for future processing: Report pathway choice. The report is no longer on this phone.');
    await appears(/OMVERA can still read this report, unless you stop that too\./);
    // This single answer has to withdraw both records, as the history below shows.
    await press('Withdraw, and stop sharing with OMVERA');
    await appears('Consent withdrawn for future processing');
    expect(await listPrivacyHistory()).toMatchObject([{ status: 'withdrawn' }, { status: 'withdrawn' }]);
    expect(server.current.consents.map(({ status }) => status)).toEqual(['withdrawn']);
  });

  // Each row gives a word for the title, who is signed in, the consent to withdraw and the button
  // that answers. The first row has the longer answer because withdrawing the consent of the
  // report itself offers to stop its partner too.
  test.each([
    ['a report', 'is signed in to another account', 'Report pathway choice', 'Withdraw, and stop sharing with OMVERA'],
    ['its partner', 'is signed in to another account', 'Sharing a report with OMVERA', 'Withdraw'],
    ['its partner', 'is signed out', 'Sharing a report with OMVERA', 'Withdraw'],
  ])('whoever withdraws the consent to %s, but %s, reads who can', async (_, who, consent, answer) => {
    await authClient.signOut();
    speakFor((await authClient.signInAnonymously()).data.session);
    await draftStorage.saveDraft(report);
    await recordPathwayConsent({ pathway: 'referral', draftId: 'd' });
    await ensurePartnerConsentRecords({ draftId: 'd', sharing: partnerSharing, pathway: 'referral' });
    // The guest who shared the report signs out here, and only the first two rows sign in another
    // one. In no row is the account that made the partner's consent still signed in.
    await authClient.signOut();
    if (who !== 'is signed out') speakFor((await authClient.signInAnonymously()).data.session);
    await open();
    await appears(/^Sharing a report with OMVERA: active/);
    await press(`Withdraw for future processing: ${consent}. Report: He shouted at me`);
    await appears('Withdraw future consent?');
    await press(answer);
    await appears(/^This phone is no longer signed in to the account that sent this report, .* only OMVERA can tell/);
    // Trying again can't help without that account, so the advice to reconnect must not appear.
    expect(screen.queryByText(/Reconnect and retry/)).toBeNull();
  });

  // Brings the screen to the open question whether a waiting report should be kept from its
  // partner. The consent record and the copy in the draft share recordId, which sendReport is
  // given as well. The line about the partner is checked twice: absent before sendReport, present
  // after it.
  async function openWaiting() {
    await offlineSyncManager.reset();
    const { id: recordId, version, grantedAt } = await recordPathwayConsent({ pathway: 'escalate', draftId: 'd' });
    const purpose = 'pathway_submission';
    const pathwayConsent = { recordId, purpose, version, pathway: 'escalate', grantedAt, agreedTo: 'send' } as const;
    await draftStorage.saveDraft({ ...report, pathwayConsent });
    await open();
    await appears('Report: He shouted at me');
    expect(screen.queryByText('OMVERA gets this report when it is sent.')).toBeNull();
    await act(() => offlineSyncManager.sendReport({ draftId: 'd', pathway: 'escalate', consentId: recordId }));
    await appears('OMVERA gets this report when it is sent.');
    await press('Stop sharing with OMVERA: Report: He shouted at me');
    await appears("Don't share with OMVERA?");
  }

  test('a report that waits can be kept from its partner', async () => {
    await authClient.signOut();
    await openWaiting();
    // The phone is busy for a moment.
    const reading = jest.spyOn(draftStorage, 'getDraft').mockRejectedValueOnce(new Error('busy'));
    // The next read of the draft is rejected once and later ones go through, so keeping the report
    // back has to survive a single failed read.
    await press("Don't share");
    await appears('OMVERA will not get this report.');
    // Restored before the test reads the draft for itself.
    reading.mockRestore();
    expect((await draftStorage.getDraft('d'))?.partnerSharing).toHaveProperty('withdrawnAt');
    expect(screen.queryByText('OMVERA gets this report when it is sent.')).toBeNull();
  });

  test('no partner is said to get a report whose sending another next step has ended', async () => {
    await authClient.signOut();
    await openWaiting();
    const { pathwayConsent } = (await draftStorage.getDraft('d')) ?? {};
    // Stops with a plain message if the draft holds no consent, and lets TypeScript treat it as
    // present below.
    if (!pathwayConsent) throw new Error('Nothing was agreed to');
    const ended = { currentStep: 'ConsentGate', pathwayConsent: { ...pathwayConsent, agreedTo: 'save' } } as const;
    // Turns agreedTo from 'send' into 'save' and picks another pathway while the question is still
    // open. The line about the partner has to vanish without a press.
    await act(() => draftStorage.saveDraft({ id: 'd', selectedPathway: 'referral', ...ended }));
    await waitFor(() => expect(screen.queryByText('OMVERA gets this report when it is sent.')).toBeNull());
  });

  const routed = { status: 'routed', reference: 'R', partnerStatus: 'new', callbackShared: false, at: '' } as const;
  // The first row has a case and a routed outcome. The second has neither, only the id of a
  // consent whose sending went unanswered. Both must end with the report taken back, not merely
  // held.
  test.each([
    ['leaves', { caseId: 'c' }, { outcome: routed }],
    ['may have left', { unansweredConsentId: 'asked' }, {}],
  ])('a report that %s while the question stands open is taken back from its partner', async (_, report, sharing) => {
    speakFor((await authClient.signInAnonymously()).data.session);
    await requireSession('nobody');
    await openWaiting();
    const held = await ensurePartnerConsentRecords({ draftId: 'd', sharing: partnerSharing, pathway: 'escalate' });
    // Here report is the value from the row and hides the fixture of the same name. The row's
    // sharing fields are laid over what was just recorded for the partner, so the draft changes
    // after the question was asked and before it is answered.
    await act(() => draftStorage.saveDraft({ id: 'd', ...report, partnerSharing: { ...held, ...sharing } }));
    await press("Don't share");
    await appears('OMVERA can no longer see this report.');
    expect((await draftStorage.getDraft('d'))?.partnerSharing).toHaveProperty('withdrawnAt');
  });
});

test('online replies stop with their consent', async () => {
  await authClient.signOut();
  await recordOnlineAssistantConsent({ version: 'o1' });
  await open();
  await appears('No authenticated submitted-case request history is available on this device.');
  await press('Withdraw for future processing: Online assistant replies');
  await appears('Withdraw future consent?');
  await press('Withdraw');
  await appears('Consent withdrawn for future processing');
  expect(await listPrivacyHistory()).toMatchObject([{ status: 'withdrawn' }]);
  // Withdrawing has to change the stored reply preference too, not just the consent record.
  expect(phone.keyValues.get('@koralune_assistant_reply_preference_v1')).toContain('"mode":"phone"');
});

test('a backup needs a passphrase, can be stopped, and never asks for a folder behind somebody’s back', async () => {
  await encryptedKeyValueStore.setItem('chat_messages', 'x');
  await open();
  // Seven characters are one too few and the eight typed further down are just enough, so the pair
  // marks the limit.
  await fireEvent.changeText(passphrase(), '1234567');
  await appears('Use at least 8 characters.');
  expect(screen.getByRole('button', { name: 'Back up now' })).toBeDisabled();

  await fireEvent.changeText(passphrase(), '12345678');
  // Slows the making of the key by 200 ms, which leaves time to see the progress text and to press
  // Cancel.
  phone.delay('crypto.pbkdf2Sha256', 200);
  await press('Back up now');
  await appears('Making the key from your passphrase…');
  expect(screen.getByRole('button', { name: 'Export my data' })).toBeDisabled();
  await press('Cancel');
  await appears('Backup cancelled');
  // The export button is enabled again only when no privacy task runs, so this waits for the
  // cancelled backup to end before the next one starts.
  await waitFor(() => expect(screen.getByRole('button', { name: 'Export my data' })).toBeEnabled());

  await press('Back up now');
  await appears('Making the key from your passphrase…');
  // Leaves the screen while the key is still being made, so the backup has to finish with nobody
  // there.
  await screen.unmount();
  // Waits until the backup has ended, however slow the machine is.
  await act(() => runNextPrivacyTask('backup', async () => {}));
  // Both matter: no folder was asked for, and no backup file is left on the phone.
  expect(phone.calls('folderAccess.chooseFolder')).toEqual([]);
  expect(phone.files.size).toBe(0);
});

describe('restoring', () => {
  const word = 'seven quiet lamps';
  const dialogField = () => screen.getByPlaceholderText('Enter backup passphrase');
  let file: Uint8Array = new Uint8Array();

  // Makes a real backup of one report, takes its bytes off the pretend phone and clears the
  // drafts. Each test thus starts with no report and no file, and a restore shows itself by
  // bringing back 'old'.
  beforeEach(async () => {
    await draftStorage.saveDraft({ id: 'old', incidentDescription: 'old' });
    const { filePath } = await createLocalEncryptedBackup({ passphrase: word });
    file = phone.files.get(filePath) ?? file;
    phone.files.delete(filePath);
    await draftStorage.setDrafts([]);
  });
  // The size is given apart from the bytes, so a test can claim a far larger file than it hands
  // over.
  const choose = (bytes = file, size = bytes.length) =>
    pretendPickers.willPick({ name: 'backup', size, mimeType: 'text/plain', bytes });
  async function openDialog(typed: string) {
    await open();
    await press('Restore from backup');
    await fireEvent.changeText(dialogField(), typed);
    // Has to come before the press below, which opens the picker.
    choose();
    await press('Choose backup file');
  }

  test('a wrong passphrase is told in the dialog, and the next one needs no second choice of the file', async () => {
    await openDialog('another word');
    await appears('The passphrase does not unlock this backup.');
    expect(dialogField().props.secureTextEntry).toBe(true);
    // The backup form on the screen has a passphrase field too, so several eyes may answer to this
    // name. The last one belongs to the dialog.
    await fireEvent.press(screen.getAllByRole('button', { name: 'Show passphrase' }).at(-1) as never);
    expect(dialogField().props.secureTextEntry).toBe(false);
    await fireEvent.changeText(dialogField(), word);
    // No choose() comes before this, so the file picked earlier has to be the one that is
    // unlocked.
    await press('Try again');
    await appears('Backup restored');
    expect((await draftStorage.getAllDrafts()).map(({ id }) => id)).toEqual(['old']);
  });

  test('what would go is named, and stays until the person agrees', async () => {
    // These two reports and the conversation were made after the backup, hence the 2 and the 1 in
    // the warning. The last check finds both reports still there while the question is open.
    for (const id of ['a', 'b']) await draftStorage.saveDraft({ id, incidentDescription: id });
    await encryptedKeyValueStore.setItem('chat_messages:1', '[]');
    await openDialog(word);
    await appears(/would replace or remove 2 reports(,| and) 1 conversation/);
    expect(await draftStorage.getAllDrafts()).toHaveLength(2);
  });

  test.each([
    ['a wrong passphrase', 'another word', /^The passphrase does not unlock this backup/],
    ['what would go', word, /^This backup would replace or remove 1 report/],
  ])('%s is read out, but not over another app', async (_, typed, text) => {
    await draftStorage.saveDraft({ id: 'a', incidentDescription: 'a' });
    await openDialog(typed);
    // The app is left before the text gets its place, so the moment for reading it out comes while
    // another app is in front. Nothing may be said then, and the text must be said exactly once on
    // the return.
    await act(() => pretendAppState.leave());
    await isPlaced(text);
    expect(said()).toEqual([]);
    await act(() => pretendAppState.comeBack());
    expect(said()).toEqual([expect.stringMatching(text)]);
  });

  test('a film that was picked by mistake is never read', async () => {
    await open();
    await press('Restore from backup');
    await fireEvent.changeText(dialogField(), word);
    // Claims 3,000,000,000 bytes for a small file, so the refusal can rest on the size alone.
    // Afterwards no copy of the file exists and no text was read.
    choose(file, 3e9);
    await press('Choose backup file');
    await appears('The selected backup file is too large.');
    expect([phone.files.size, phone.calls('files.readText').length]).toEqual([0, 0]);
  });

  // Nothing is prepared for the picker, so the press ends without a file.
  test('who chooses no file reads that nothing was restored, and can still choose one', async () => {
    await open();
    await press('Restore from backup');
    await fireEvent.changeText(dialogField(), word);
    await press('Choose backup file');
    await appears('Restore cancelled');
    expect(screen.getByRole('button', { name: 'Choose backup file' })).toBeEnabled();
  });

  test('a restore that fails while the calculator is in front is told afterwards', async () => {
    // Returns the function that lets the key derivation finish. The test can therefore bring the
    // calculator to the front and make storage fail first, and only then let the restore go on.
    const endOfKey = phone.hold('crypto.pbkdf2Sha256');
    await openDialog(word);
    await appears('Making the key from your passphrase…');
    holdForDecoy();
    phone.fail('keyValueStore.set', new Error('full'));
    endOfKey();
    // Gives the restore 200 ms to fail. An immediate check would pass simply because nothing had
    // happened yet.
    await act(() => new Promise((resolve) => setTimeout(resolve, 200)));
    expect(screen.queryByText(/could not be completed/)).toBeNull();
    await act(async () => releaseDecoyHold());
    await appears(/No space|could not be completed|full/);
  });
});

test('a guest who has sent a report hears before the deletion that its case will be out of reach', async () => {
  await authClient.signInAnonymously();
  await open();
  await press('Delete local data...');
  // Waits for the dialog first; otherwise the missing warning below would prove nothing.
  await appears(/^I understand this deletes/);
  expect(screen.queryByText(/cannot follow the cases you have sent/)).toBeNull();
  await press('Cancel');

  // The caseId makes this a sent report for the same guest. The second press has to count again,
  // not reuse the first answer.
  await draftStorage.saveDraft({ id: 'd', incidentDescription: 'He shouted at me', caseId: 'c' });
  await press('Delete local data...');
  await appears(/cannot follow the cases you have sent/);
});

test('the second question before a deletion is read out', async () => {
  await open();
  await press('Delete local data...');
  await fireEvent.press(await screen.findByRole('checkbox', { name: /^I understand this deletes/ }));
  await press('Continue');
  // The title is announced once it has its place, so the layout has to be sent before the check.
  await isPlaced(/^Type DELETE to confirm/);
  expect(said()).toEqual(['Type DELETE to confirm']);
});

test('a deletion can be taken back while it counts', async () => {
  await open();
  // Starts the countdown at the controller, past both questions, so the screen has to follow a
  // deletion that it did not start itself.
  await act(async () => {
    privacyDeleteFlowController.startCountdown();
  });
  await appears('Deleting local data in 10...');
  expect(screen.getByRole('button', { name: 'Deletion pending...' })).toBeDisabled();
  await press('Undo');
  await appears('Deletion canceled');
  // Undoing must also free the button, not only remove the bar.
  expect(screen.getByRole('button', { name: 'Delete local data...' })).toBeEnabled();
});

// Calls handoffNotice directly, without a screen. Only the row with savedToFolder is titled as
// saved; the others say that the file stayed on the phone, and the last two add why. The count is
// 1, so the texts must speak of an item in the singular.
test.each([
  [{ success: false, shared: false }, 'File saved locally', /^A copy of your data with 1 local data item was created/],
  [
    { success: true, shared: true, savedToFolder: true },
    'Export saved',
    /item was saved in the folder you chose\..* Photos, videos and recordings are not in this file\.$/,
  ],
  [{ success: true, shared: false, unavailable: true }, 'File saved locally', /Sharing is not enabled on this device/],
  [{ success: true, shared: false, dismissed: true }, 'File saved locally', /Saving or sharing was cancelled/],
])('what became of a file is told: %j', (result, title, message) => {
  expect(handoffNotice('export', 1, result)).toMatchObject({ title, message: expect.stringMatching(message) });
});
