import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { renderReport } from 'tests/renderReport';
import { restart } from 'tests/restart';
import { applyServerConfiguration, standInForTests } from 'tests/server/inJest';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { buildCaseCollection } from '~/features/cases/list/caseListModel';
import { offlineSyncManager } from '~/features/cases/offlineSyncManager';
import { recordPathwayConsent } from '~/features/consents/consentLedger';
import { fingerprintReport } from '~/features/drafts/record/consentedReport';
import type { EvidenceMediaFile, ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { authClient } from '~/features/session/authClient';
import { askToReplace } from './replaceWaiting';

const server = standInForTests();
/**
 * Counts uploaded files only, because an attachment can be on the server's list before its content
 * has come.
 */
const arrivedFiles = () => server.current.attachments.filter(({ status }) => status === 'uploaded').length;

beforeEach(async () => {
  restart();
  await offlineSyncManager.reset();
  // Empties the arrays in place, so whatever holds a reference to them sees them empty too.
  for (const held of [server.current.cases, server.current.attachments]) held.length = 0;
  await applyServerConfiguration(server.current, { features: { caseSubmission: true } });
  await authClient.signInAnonymously();
});
// Runs after a failed test as well, so a held dialog or a broken phone function doesn't spill into
// the next one.
afterEach(() => {
  confirmCenter.release();
  phone.heal();
});

/**
 * Each photo has its own size and content: `photo(2)` is 20 bytes, all of value 2. Both share the
 * `fileName`, so only `id` and `uri` tell them apart.
 */
function photo(number: number): EvidenceMediaFile {
  const uri = `${phone.documents}koralune-evidence/evidence-${number}.jpg`;
  phone.files.set(uri, new Uint8Array(number * 10).fill(number));
  return { id: `photo-${number}`, type: 'photo', uri, fileName: 'IMG.jpg', size: 0, timestamp: new Date(number) };
}

const stored = async () => (await draftStorage.getDraft('d1')) as ReportDraft;
/**
 * A rejected sync is swallowed because a broken line is part of these tests; they judge by what
 * was stored and what arrived.
 */
const send = () => act(() => offlineSyncManager.startSync(true).catch(() => {}));

/** Somebody has agreed to escalate the report, and looks at its review again. */
async function agreeAndReview(line: 'down' | 'cut at the second photo' | 'slow') {
  const container = await renderReport('ReportHome');
  // The fault is in place before the report is queued, so no early attempt can get through.
  if (line === 'down') server.current.disturb({ path: '/api', drop: true });
  if (line === 'cut at the second photo') {
    // The upload carries a name that matches the photo's `id`, not the shared 'IMG.jpg'. The first
    // photo therefore arrives and the second fails.
    const isSecond = (_to: unknown, file: unknown) => (file as { name: string }).name === 'photo-2.jpg';
    phone.fail('transfers.upload', new Error('cut off'), { when: isSecond });
  }
  // The order is needed: the draft refers to the consent record by its id, the fingerprint is
  // taken from the draft as saved, and the report is queued last.
  await act(async () => {
    const { id: recordId, version, grantedAt } = await recordPathwayConsent({ pathway: 'escalate', draftId: 'd1' });
    const agreement = { recordId, version, grantedAt, purpose: 'pathway_submission', pathway: 'escalate' } as const;
    // Complete for referral as well as escalation, with a provider and a verified channel, so a
    // switch to "Get help" isn't stopped by missing details.
    const draft = await draftStorage.saveDraft({
      id: 'd1',
      incidentDescription: 'He blocked the door.',
      patterns: ['stalking'],
      mediaFiles: [photo(1), photo(2)],
      selectedPathway: 'escalate',
      referralSelection: {
        providerId: 'centre-a',
        providerName: 'Centre A',
        providerType: 'ngo',
        selectedChannel: 'call',
        contactStatus: 'verified',
        includeBrief: true,
        serviceScope: [],
        catalogSource: 'seed',
        selectedAt: '',
      },
      escalationData: { redactionLevel: 'light', contactPreference: 'none' },
      currentStep: 'completed',
      pathwayConsent: { ...agreement, agreedTo: 'send' },
    });
    await draftStorage.saveDraft({ id: 'd1', consentedReport: fingerprintReport(draft) });
    await offlineSyncManager.sendReport({ draftId: 'd1', pathway: 'escalate', consentId: recordId });
  });
  // On the slow line the server's answer is held until the test releases it, so waiting for the
  // sync here would never end.
  if (line !== 'slow') await send();
  const params = { draftId: 'd1', editCompleted: true };
  const review = () =>
    act(() => (container.navigate as (...to: unknown[]) => void)('MainTabs', { screen: 'ConsentGate', params }));
  await review();
  await tick();
  // Handed back so that a test can open the same review again after a sending.
  return review;
}
/**
 * The statement beside the checkbox differs by pathway, hence the two openings.
 */
const tick = async () => fireEvent.press(await screen.findByRole('checkbox', { name: /^I understand|^I agree/ }));
const choose = async (name: RegExp) => fireEvent.press(await screen.findByRole('radio', { name }));
const answer = async (name: string) => fireEvent.press(await screen.findByRole('button', { name }));
const isTicked = () => screen.queryByRole('checkbox', { name: /^I understand|^I agree/, checked: true }) !== null;

test('whoever turned down the only one to get a report may choose another next step without a question', async () => {
  const { id: recordId, version, grantedAt } = await recordPathwayConsent({ pathway: 'referral', draftId: 'd1' });
  const agreement = { recordId, version, grantedAt, purpose: 'pathway_submission', pathway: 'referral' } as const;
  const pathwayConsent = { ...agreement, agreedTo: 'send' } as const;
  // One call does nothing, so the referral is still waiting when the question is considered.
  jest.spyOn(offlineSyncManager, 'sendWaiting').mockImplementationOnce(() => {});
  await offlineSyncManager.sendReport({ draftId: 'd1', pathway: 'referral', consentId: recordId });
  const declined = await draftStorage.saveDraft({
    id: 'd1',
    selectedPathway: 'referral',
    currentStep: 'completed',
    pathwayConsent,
    partnerSharing: { partnerStableId: 'omvera', requested: false },
  });
  // Something does wait in the queue, yet there is no question: the partner was turned down, and
  // nobody else was to get this referral.
  expect(await askToReplace(declined, 'escalate')).toBe('nothing');
});

// The question has to tell what has already left. With the line down nothing has, so going on
// leaves 0 cases and 0 files; with the cut, the case and the first photo are on the server and
// stay there, 1 and 1.
test.each([
  [
    'down',
    'You agreed to “Escalate for action”, and it still waits to be sent. If you go on, sending it ends.',
    { cases: 0, files: 0 },
  ],
  [
    'cut at the second photo',
    '1 of 2 files have arrived. If you go on, the others stay on this phone. You can send them later: choose “Escalate for action” again.',
    { cases: 1, files: 1 },
  ],
] as const)('another next step while one waits, the line %s', async (line, message, left) => {
  await agreeAndReview(line);
  // Compared again after "Wait" and after the dialog is pushed aside: neither is a yes, so neither
  // the draft nor the queue may change.
  const before = [await stored(), offlineSyncManager.getSyncQueueItems()];

  // Quick taps on this card and another one are one question.
  const card = await screen.findByRole('radio', { name: /^Get help/ });
  const other = await screen.findByRole('radio', { name: /^Add to safety map/ });
  for (const tapped of [card, card, other]) await fireEvent.press(tapped);
  await screen.findByText('Replace what is waiting?');
  expect(screen.getByText(message)).toBeTruthy();
  // No second question stands in line behind the one shown.
  expect(confirmCenter.getQueueLength()).toBe(0);
  await answer('Wait');
  await waitFor(() => expect(screen.queryByText('Replace what is waiting?')).toBeNull());
  expect([await stored(), offlineSyncManager.getSyncQueueItems()]).toEqual(before);
  // Staying with the first choice keeps the tick that was given for it.
  expect(isTicked()).toBe(true);

  await choose(/^Get help/);
  await screen.findByText('Replace what is waiting?');
  // The calculator comes in front.
  await act(async () => confirmCenter.hold());
  expect(screen.queryByText('Replace what is waiting?')).toBeNull();
  confirmCenter.release();
  expect([await stored(), offlineSyncManager.getSyncQueueItems()]).toEqual(before);

  await choose(/^Get help/);
  await answer('Go on');
  await screen.findByRole('radio', { name: /^Get help/, checked: true });
  await waitFor(() => expect(screen.queryByText(/by itself/)).toBeNull());
  // The line is mended before the last sync, so files that stay away were held back and not merely
  // unable to leave.
  server.current.calm();
  phone.heal();
  await send();
  expect({ cases: server.current.cases.length, files: arrivedFiles() }).toEqual(left);
  // The new pathway is stored but not agreed to: the report is back at the consent step.
  expect(await stored()).toMatchObject({ selectedPathway: 'referral', currentStep: 'ConsentGate' });

  // It has ended: nobody is asked about it a second time.
  await choose(/^Add to safety map/);
  await screen.findByRole('radio', { name: /^Add to safety map/, checked: true });
});

test('what another next step kept back is sent by choosing the first one again', async () => {
  const review = await agreeAndReview('cut at the second photo');
  phone.heal();
  // Waits for the stored agreement and for the button to go before it syncs; an earlier sync could
  // run without the new agreement.
  const agreeTo = async (pathway: string) => {
    await tick();
    await answer('Send to KoraLune');
    await waitFor(async () => expect((await stored()).pathwayConsent).toMatchObject({ pathway, agreedTo: 'send' }));
    await waitFor(() => expect(screen.queryByRole('button', { name: 'Send to KoraLune' })).toBeNull());
    await send();
  };
  const told = async () => {
    const { all } = buildCaseCollection([await stored()], [], offlineSyncManager.getSyncQueueItems());
    // Sorted, so the expected texts don't depend on the order of the cases.
    return all.map(({ presentation }) => presentation.description).sort();
  };
  const howToSend = '1 of 2 files have arrived. To send the others, choose “Escalate for action” again.';

  await choose(/^Get help/);
  await answer('Go on');
  await screen.findByRole('radio', { name: /^Get help/, checked: true });
  expect(await told()).toEqual([howToSend]);
  await agreeTo('referral');
  // Two entries now: the escalation with one file left behind, and the referral that was sent.
  expect(await told()).toEqual([howToSend, 'Sent to KoraLune.']);

  await review();
  await choose(/^Escalate for action/);
  await screen.findByRole('radio', { name: /^Escalate for action/, checked: true });
  await agreeTo('escalate');
  expect(await told()).toEqual(['Sent to KoraLune.', 'Sent to KoraLune.']);
  // Two cases, one for each pathway, and not three: choosing escalation again went on with its
  // first case and added the missing photo.
  expect([server.current.cases.length, arrivedFiles()]).toEqual([2, 2]);
});

test('a case that is made while its person goes on is known, and gets no files', async () => {
  const serverAnswer = Promise.withResolvers<void>();
  // Holds back the answer about the new case, so the person decides while the phone has no
  // `caseId` yet.
  server.current.disturb({ path: '/api/cases', until: serverAnswer.promise });
  await agreeAndReview('slow');
  await choose(/^Get help/);
  await screen.findByText(/^You agreed to “Escalate for action”/);
  expect((await stored()).caseId).toBeUndefined();
  await answer('Go on');
  await screen.findByRole('radio', { name: /^Get help/, checked: true });
  // Released only after the new choice shows, so the case becomes known to a draft that has moved
  // on.
  serverAnswer.resolve();
  await waitFor(async () => expect((await stored()).caseId).toBeDefined());
  await send();
  // The case keeps the pathway it was made for, although the draft now has another one selected.
  expect(await stored()).toMatchObject({ caseId: server.current.cases[0]?.id, casePathway: 'escalate' });
  expect(arrivedFiles()).toBe(0);
});

test('a phone that can’t store the choice goes on sending', async () => {
  await agreeAndReview('down');
  const before = await stored();
  await choose(/^Get help/);
  // Breaks the database after the card is tapped, so it is the confirmed choice that can't be
  // stored.
  phone.fail('database.run', new Error('full'));
  await answer('Go on');
  await screen.findByText('KoraLune could not save that choice yet. Try again.');
  phone.heal();
  expect(await stored()).toEqual(before);
  server.current.calm();
  await send();
  // Both photos arrive, which shows that the waiting report was not dropped before the failed
  // save.
  expect(arrivedFiles()).toBe(2);
});

test('a phone that is slow to note what waits keeps nobody from choosing', async () => {
  await agreeAndReview('down');
  const goOn = phone.hold('keyValueStore.set');
  // Not awaited yet: the write is held until `goOn`, so awaiting it here would block the test. The
  // question has to appear while it is still pending.
  const noting = offlineSyncManager.saveSyncQueue();
  await choose(/^Get help/);
  await screen.findByText('Replace what is waiting?');
  goOn();
  await noting;
});

test('whoever keeps the report to themselves, or comes back to what they agreed to, is asked nothing', async () => {
  await agreeAndReview('down');
  // A card that becomes checked shows that no question stood in the way. The round ends on "Save
  // privately", the state from which the last step starts.
  for (const name of [/^Save privately/, /^Escalate for action/, /^Save privately/]) {
    await choose(name);
    await screen.findByRole('radio', { name, checked: true });
  }
  // It is held back since, and nothing has replaced it.
  await choose(/^Get help/);
  await screen.findByText('Replace what is waiting?');
});

test('once "Save privately" is tapped no other file leaves, until another step is chosen', async () => {
  await agreeAndReview('cut at the second photo');
  await choose(/^Save privately/);
  await screen.findByRole('radio', { name: /^Save privately/, checked: true });
  phone.heal();
  await send();
  // Still only the first photo, although the line works again: the private choice holds the second
  // one back.
  expect(arrivedFiles()).toBe(1);

  await choose(/^Escalate for action/);
  await screen.findByRole('radio', { name: /^Escalate for action/, checked: true });
  await tick();
  await answer('Send to KoraLune');
  await waitFor(() => expect(screen.queryByRole('button', { name: 'Send to KoraLune' })).toBeNull());
  await send();
  // The same case is completed: one case with both photos, not a second one.
  expect([server.current.cases.length, arrivedFiles()]).toEqual([1, 2]);
});
