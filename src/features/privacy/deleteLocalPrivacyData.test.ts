/*
 * Runs the whole deletion against a pretended phone whose key-value records, secure items, files
 * and database can be read directly and made to fail. The first tests fill the stores with
 * liveInTheApp, call deleteLocalPrivacyData and compare what is left with what the report says.
 * The next group drives the countdown controller with fake timers and a mocked deletion, though
 * the stored wish and the task lock stay real. The last group goes through deleteAndTell and
 * finishPrivacyDelete, where a mark in the key-value store carries the state over a restart until
 * the person has answered the dialog.
 */
import { waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { pretendAppState } from 'tests/phone/appState';
import { restart } from 'tests/restart';
import { holdForDecoy, releaseDecoyHold } from '~/core/decoyHold';
import { DecoyPinManager } from '~/core/decoyPin/DecoyPinManager';
import { confirmCenter } from '~/core/dialogs/confirmCenter';
import { beginPrivacyTask } from '~/core/privacyTask';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { Storage } from '~/core/storage/settingsStore';
import { addCaseAdditionalInfo, getAllCaseAdditionalInfo } from '~/features/cases/detail/caseAdditionalInfo';
import { recordPathwayConsent, recordServerConsent, withdrawConsent } from '~/features/consents/consentLedger';
import { draftStorage } from '~/features/drafts/store/draftStorage';

import { workflowManager } from '~/features/drafts/store/workflowManager';
import { authClient } from '~/features/session/authClient';
import {
  changeIdentityMarks,
  markGuest,
  persistLocalGuestSession,
  readIdentityMarks,
} from '~/features/session/identityMarkers';

import { createPrivacyDeleteFlowController } from './deleteFlowController';
import { deleteLocalPrivacyData } from './deleteLocalPrivacyData';
import { deleteAndTell, finishPrivacyDelete } from './deleteOutcome';

/**
 * A photo of the person that lies outside the app's own folders. Drafts may point to it, but
 * deleting the draft must leave it alone.
 */
const GALLERY = 'file:///storage/emulated/0/DCIM/her.jpg';
const file = { type: 'photo', fileName: '1.jpg', size: 1, timestamp: new Date() } as const;
const put = (uri: string) => phone.files.set(uri, new TextEncoder().encode('her'));
/**
 * The record that holds the wish and later the outcome. The tests read it as text: "deleting"
 * while a deletion is due or under way, "completed" once it is done, and no record at all when
 * there is nothing left to do or tell.
 */
const MARK = 'kora_lune_privacy_delete_outcome';

// The language preference is set before each test because it belongs to the app and not to the
// person. The first test expects it to be the single record that survives.
beforeEach(async () => {
  restart();
  releaseDecoyHold();
  confirmCenter.clearAll();
  phone.keyValues.set('kora_lune_language_preference', 'sw');
});

async function liveInTheApp() {
  for (const key of ['@sync_queue', '@offline_case', 'chat_messages:1', 'kora_lune_saved_tips_v1']) {
    await encryptedKeyValueStore.setItem(key, 'her');
  }
  // Written straight to the phone, past the encrypted store. It has to go like the others, because
  // isToGoNow spares just the records that go with "app", "last" or "calculator", and a name it
  // has no line for is none of these.
  phone.keyValues.set('@of_tomorrow', 'her');
  await recordPathwayConsent({ pathway: 'referral' });
  await workflowManager.createWorkflow('her', []);
  await persistLocalGuestSession();
  await Storage.saveSettings({ stealthTrigger: 'her', theme: 'dark' });
  await DecoyPinManager.getInstance().setPinConfig('482915', false);
  // notes.json lies directly in the documents folder and is expected to stay, while the other
  // three lie in folders that are cleared. This catches a deletion that empties the documents
  // folder as a whole.
  for (const path of ['notes.json', 'koralune-evidence/evidence-1.jpg', 'models/m/weights', 'Audio/x.aac']) {
    put(phone.documents + path);
  }
  // This one lies beside notes.json but must go, so files at this level have to be told apart by
  // their names.
  put(`${phone.documents}case_ab12_2026-03-07T10-20-30-123Z.sealed`);
  put(`${phone.documents}koralune-chat-attachments/1/2.jpg`);
  for (const path of ['ImagePicker/1.jpg', 'Print/2.pdf', 'http-cache/3.1']) put(phone.cache + path);
  put(GALLERY);
  // Neither of these media paths may be followed: the first leads to the gallery, the second
  // climbs out of the documents folder with "..".
  await draftStorage.saveDraft({
    id: 'a',
    incidentDescription: 'her',
    mediaFiles: [
      { ...file, id: '1', uri: GALLERY },
      { ...file, id: '2', uri: `${phone.documents}../databases` },
    ],
  });
}

test('everything of the person is gone, and nothing of anybody else', async () => {
  await liveInTheApp();
  const report = await deleteLocalPrivacyData();
  expect(report.failures).toEqual([]);
  expect([...phone.keyValues]).toEqual([['kora_lune_language_preference', 'sw']]);
  expect([...phone.secureItems.keys()]).toEqual([]);
  // Only the found names are sorted, so the expected ones have to be written in sorted order too.
  expect([...phone.files.keys()].sort()).toEqual([`${phone.documents}notes.json`, GALLERY]);
  const told = ['koralune_local_data_aes_key_v1', 'kora_lune_decoy_pin', 'koralune_auth_koralune_local_guest_session'];
  expect(report.secureStoreKeysDeleted).toEqual(expect.arrayContaining(told));
  // No file was ever put at this path, so its absence from the list above proves nothing. The
  // calls themselves show whether a removal was tried.
  expect(phone.calls('files.remove').flat()).not.toContain(`${phone.documents}../databases`);
  expect(await DecoyPinManager.getInstance().canUnlockCalculator()).toBe(false);
  // Drafts can be saved again afterwards, because endPrivacyDelete runs in a finally block,
  // whether the deletion succeeded or not.
  expect(await draftStorage.saveDraft({ id: 'b' })).toMatchObject({ id: 'b' });
});

test('a part that fails is named, and keeps no other from going', async () => {
  await liveInTheApp();
  phone.fail('files.remove', new Error('busy'), { when: (uri) => String(uri).includes('Audio') });
  phone.fail('secureStore.remove', new Error('closed'), { when: (key) => key === 'user_data' });
  const { failures } = await deleteLocalPrivacyData();
  // The names come in the order of the steps: the secure item fails before the audio folder does.
  // Both errors are caught by their step, so the later ones still run.
  expect(failures).toEqual(['secure store', 'filesystem artifacts']);
  expect([...phone.files.keys()].filter((uri) => /evidence|attachments|models|cache|sealed/.test(uri))).toEqual([]);
});

test('what a full phone keeps is nobody’s but theirs: it has to go before anybody else gets in, and the PIN goes at once', async () => {
  await liveInTheApp();
  phone.fail('database.transaction', new Error('disk full'));
  phone.fail('database.exec', new Error('disk full'));
  expect((await deleteLocalPrivacyData()).failures).toContain('draft storage');
  // An empty list is not the same as no list. The mark was made before the drafts were touched,
  // and removeOwner keeps it while any step has failed; after the second, complete run the marks
  // are an empty object.
  expect((await readIdentityMarks()).leaving).toEqual([]);
  // removeOwner takes the PIN away before it looks at isAllGone, so a failed step does not keep
  // it.
  expect(await DecoyPinManager.getInstance().hasPinConfigured()).toBe(false);
  phone.heal();
  expect((await deleteLocalPrivacyData()).failures).toEqual([]);
  expect([await readIdentityMarks(), await draftStorage.getAllDrafts()]).toEqual([{}, []]);
});

test('the PIN works until nothing else is left, and comes back if the calculator comes in the middle', async () => {
  await liveInTheApp();
  // Nothing fails here, since the condition returns false. It serves as a hook that brings the
  // calculator to the front at the very moment the PIN is being removed. removeOwner then returns
  // false, which is no failure, and the PIN must work again.
  phone.fail('secureStore.remove', new Error('never'), {
    when: (key) => {
      if (key === 'kora_lune_decoy_pin') holdForDecoy();
      return false;
    },
  });
  expect((await deleteLocalPrivacyData()).failures).toEqual([]);
  expect(await DecoyPinManager.getInstance().verifyPin('482915')).toBe(true);
  releaseDecoyHold();
});

test('nothing waits for a server that does not answer', async () => {
  await liveInTheApp();
  const user = { id: 'amina', app_metadata: { is_anonymous: true } };
  const session = { access_token: 'hers', refresh_token: 'next', expires_in: 1_000_000, user };
  const asked: unknown[] = [];
  let answer = () => {};
  const fetched = jest.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
    if (!String(url).includes('/privacy/')) return Response.json(session);
    // Notes how much is left on the phone when the request goes out. The expected 2 files are
    // notes.json and the gallery photo, and 0 secure items means the session is already gone from
    // the phone, so the token must have been kept in memory by signOutHere.
    asked.push(phone.files.size, phone.secureItems.size, new Headers(init?.headers).get('Authorization'));
    await new Promise<void>((resolve) => {
      answer = resolve;
    });
    return Response.json({ withdrawal: { status: 'withdrawn' } });
  });
  await authClient.signInAnonymously();
  await recordServerConsent({
    id: 'c',
    purpose: 'partner_follow_up',
    version: 'v1',
    grantedAt: '2026-03-01T00:00:00Z',
  });
  await withdrawConsent('c');
  const deleting = deleteLocalPrivacyData();
  await waitFor(() => expect(asked).toEqual([2, 0, 'Bearer hers']));
  answer();
  expect(await deleting).toMatchObject({ failures: [], isWithdrawalHeard: true });
  fetched.mockRestore();
});

test('the server hears of a stopped sharing that a closed app never passed on', async () => {
  const withdrawn: string[] = [];
  const user = { id: 'amina', app_metadata: { is_anonymous: true } };
  const session = { access_token: 'hers', refresh_token: 'next', expires_in: 1_000_000, user };
  const fetched = jest.spyOn(globalThis, 'fetch').mockImplementation(async (url) => {
    if (!String(url).includes('/privacy/')) return Response.json(session);
    // The id of the consent is the last part but one of the address.
    withdrawn.push(String(url).split('/').at(-2) ?? '');
    return Response.json({ withdrawal: { status: 'withdrawn' } });
  });
  await authClient.signInAnonymously();
  // The draft says that sharing is off, while the consent recorded below still stands and
  // withdrawConsent is not called. The withdrawal can be found only by comparing the two, which
  // has to happen before the drafts are cleared.
  await draftStorage.saveDraft({ id: 'd', partnerSharing: { partnerStableId: 'omvera', requested: false } });
  const consent = { purpose: 'partner_follow_up', version: 'v1', draftId: 'd', grantedAt: '2026-03-01T00:00:00Z' };
  await recordServerConsent({ id: 'c', ...consent });
  expect(await deleteLocalPrivacyData()).toMatchObject({ failures: [], isWithdrawalHeard: true });
  expect(withdrawn).toEqual(['c']);
  fetched.mockRestore();
});

test('nothing is deleted when nothing can be listed', async () => {
  await liveInTheApp();
  // Fails at each attempt, so reading again does not help. The listing comes before the first
  // removal, which is why the call rejects instead of reporting a failure.
  phone.fail('keyValueStore.keys', new Error('closed'));
  await expect(deleteLocalPrivacyData()).rejects.toThrow('closed');
  expect(await draftStorage.getAllDrafts()).toHaveLength(1);
});

describe('the way there', () => {
  const pause = jest.fn();
  const resume = jest.fn();
  const deleteLocalData = jest.fn();
  const create = () =>
    createPrivacyDeleteFlowController({
      pauseForPrivacyDelete: pause,
      resumeAfterPrivacyDeleteCancel: resume,
      deleteLocalData,
      countdownSeconds: 2,
    });

  beforeEach(() => {
    jest.useFakeTimers();
    // This forgets the calls but not the return values that were set with mockResolvedValue, so
    // those last into later tests.
    jest.clearAllMocks();
  });
  afterEach(() => jest.useRealTimers());

  test('counts down, deletes, and can then begin anew', async () => {
    deleteLocalData.mockResolvedValueOnce({ failures: [] }).mockRejectedValueOnce(new Error('closed'));
    const flow = create();
    const heard: string[] = [];
    flow.subscribe(({ status, countdownRemaining }) => heard.push(`${status} ${countdownRemaining}`));
    expect([flow.startCountdown(), flow.startCountdown()]).toEqual([true, false]);
    await jest.advanceTimersByTimeAsync(2000);
    // With 2 seconds, the start shows 2, the first second shows 1, and the second one starts the
    // deletion without ever showing a countdown of 0.
    expect(heard).toEqual(['idle 0', 'countdown 2', 'countdown 1', 'deleting 0', 'completed 0']);
    expect([flow.cancelCountdown(), resume.mock.calls.length]).toEqual([false, 0]);
    expect(flow.startCountdown()).toBe(true);
    await jest.advanceTimersByTimeAsync(2000);
    expect(flow.getSnapshot()).toMatchObject({ status: 'failed', error: new Error('closed') });
    // Each start pauses the sync once. Only the failed deletion resumes it; after the successful
    // one it stays paused.
    expect([pause.mock.calls.length, resume.mock.calls.length]).toEqual([2, 1]);
    flow.resetTerminalState();
    expect(flow.getSnapshot().status).toBe('idle');
  });

  test('whoever leaves the app or loses it during the countdown finds everything deleted, and only "Undo" takes the wish back', async () => {
    deleteLocalData.mockResolvedValue({ failures: [] });
    const flow = create();
    flow.startCountdown();
    // startCountdown does not wait for the wish to be stored, so the write needs a moment before
    // it can be seen.
    await jest.advanceTimersByTimeAsync(500);
    expect(phone.keyValues.get(MARK)).toContain('deleting');
    flow.cancelCountdown();
    pretendAppState.leave();
    await jest.advanceTimersByTimeAsync(500);
    expect([phone.keyValues.has(MARK), deleteLocalData.mock.calls.length]).toEqual([false, 0]);
    pretendAppState.comeBack();

    flow.startCountdown();
    pretendAppState.leave();
    await jest.advanceTimersByTimeAsync(0);
    expect([deleteLocalData.mock.calls.length, flow.getSnapshot().status]).toEqual([1, 'completed']);
    // Leaving started the deletion early and cleared the timer. If the timer were still running,
    // it would delete a second time here.
    await jest.advanceTimersByTimeAsync(9999);
    expect(deleteLocalData).toHaveBeenCalledTimes(1);
  });

  test('"Undo" also holds for a deletion that began before the start had looked for one', async () => {
    await draftStorage.saveDraft({ id: 'kept' });
    const flow = create();
    flow.startCountdown();
    await jest.advanceTimersByTimeAsync(100);
    // The start finds the stored wish while the countdown that wrote it is still running, at 100
    // of 2000 ms. It must not act on the wish before that countdown is decided, or "Undo" would
    // come too late for the draft.
    const finishing = finishPrivacyDelete();
    await jest.advanceTimersByTimeAsync(100);
    flow.cancelCountdown();
    await jest.advanceTimersByTimeAsync(100);
    await finishing;
    expect((await draftStorage.getAllDrafts()).map(({ id }) => id)).toEqual(['kept']);
  });

  test('a phone too busy to forget the wish does so a moment later', async () => {
    const flow = create();
    flow.startCountdown();
    await jest.advanceTimersByTimeAsync(500);
    // If the wish stayed behind after "Undo", the next start would delete everything. Three failed
    // removals must therefore be followed by another try.
    phone.fail('keyValueStore.remove', new Error('busy'), { times: 3 });
    flow.cancelCountdown();
    await jest.advanceTimersByTimeAsync(2000);
    expect(phone.keyValues.has(MARK)).toBe(false);
  });

  test('undone in time, nothing happens; while a backup runs, nothing begins', async () => {
    const flow = create();
    flow.startCountdown();
    await jest.advanceTimersByTimeAsync(1999);
    expect(flow.cancelCountdown()).toBe(true);
    await jest.advanceTimersByTimeAsync(9999);
    expect([deleteLocalData.mock.calls.length, resume.mock.calls.length]).toEqual([0, 1]);
    const end = beginPrivacyTask('backup');
    expect(flow.startCountdown()).toBe(false);
    end?.();
  });
});

describe('the end is told', () => {
  const question = () => confirmCenter.getActive();
  const ok = () => confirmCenter.choose(question()?.key ?? 0, '0');
  const detach: (() => void)[] = [];
  beforeEach(() => detach.push(confirmCenter.attachHost(() => {})));
  afterEach(() => detach.splice(0).forEach((end) => void end()));

  test('after a restart too, and once', async () => {
    await liveInTheApp();
    phone.keyValues.set(MARK, JSON.stringify({ status: 'deleting' }));
    phone.fail('keyValueStore.keys', new Error('busy'), { times: 1 });
    void finishPrivacyDelete();
    await waitFor(() => expect(question()?.options.title).toBe('Local data deleted'));
    expect(phone.keyValues.get(MARK)).toContain('completed');
    ok();
    await waitFor(() => expect(phone.keyValues.has(MARK)).toBe(false));
    await finishPrivacyDelete();
    expect(question()).toBeUndefined();
  });

  test('after a restart that is still clearing up, it waits its turn', async () => {
    await liveInTheApp();
    phone.keyValues.set(MARK, JSON.stringify({ status: 'deleting' }));
    const end = beginPrivacyTask('leave');
    void finishPrivacyDelete();
    await new Promise((resolve) => setTimeout(resolve, 20));
    expect(await draftStorage.getAllDrafts()).toHaveLength(1);
    end?.();
    await waitFor(() => expect(question()?.options.title).toBe('Local data deleted'));
    ok();
    await waitFor(() => expect(phone.keyValues.has(MARK)).toBe(false));
  });

  test.each([
    ['report', () => draftStorage.saveDraft({ id: 'since' })],
    ['note to a case', () => addCaseAdditionalInfo({ caseId: 'c', body: 'since' })],
  ])('a %s that was written since the deletion was cut off stays, and the person is told', async (_what, write) => {
    // The start of the deletion lies 1 ms back, so whatever is written next counts as newer, even
    // within the same millisecond.
    phone.keyValues.set(MARK, JSON.stringify({ status: 'deleting', begunAt: Date.now() - 1 }));
    await write();
    const before = [await draftStorage.getAllDrafts(), await getAllCaseAdditionalInfo()];
    void finishPrivacyDelete();
    await waitFor(() => expect(question()?.options.title).toBe('Delete failed'));
    ok();
    await waitFor(() => expect(phone.keyValues.has(MARK)).toBe(false));
    expect([await draftStorage.getAllDrafts(), await getAllCaseAdditionalInfo()]).toEqual(before);
  });

  test('what somebody writes who signs in again after a deletion that left something stays', async () => {
    const user = { id: 'amina', app_metadata: { is_anonymous: true } };
    const session = { access_token: 'hers', refresh_token: 'next', expires_in: 1_000_000, user };
    const fetched = jest.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json(session));
    await liveInTheApp();
    await authClient.signInAnonymously();
    await changeIdentityMarks(() => markGuest('amina'));
    phone.fail('files.remove', new Error('busy'), { when: (uri) => String(uri).includes('Audio') });
    await deleteAndTell();
    await waitFor(() => expect(question()?.options.message).toContain('filesystem artifacts'));
    ok();
    // Something was left, so OK does not remove the mark but only notes that it was read. The next
    // start can then still see that a deletion was incomplete.
    await waitFor(() => expect(phone.keyValues.get(MARK)).toContain('"isRead":true'));

    await authClient.signInAnonymously();
    await changeIdentityMarks(() => markGuest('amina'));
    await encryptedKeyValueStore.setItem('chat_messages:2', 'new');
    await finishPrivacyDelete();
    expect([await encryptedKeyValueStore.getItem('chat_messages:2'), phone.keyValues.has(MARK)]).toEqual([
      'new',
      false,
    ]);
    fetched.mockRestore();
  });

  test('also that the server never heard of a withdrawn consent', async () => {
    // Nobody signs in here, so there is no token to pass the withdrawal on with. The person has to
    // be told, but since nothing is left on the phone, OK removes the mark.
    const consent = { purpose: 'partner_follow_up', version: 'v1', grantedAt: '2026-03-01T00:00:00.000Z' };
    await recordServerConsent({ id: 'c', ...consent });
    await withdrawConsent('c');
    await deleteAndTell();
    await waitFor(() => expect(question()?.options.message).toContain('Tell the organisation yourself'));
    ok();
    await waitFor(() => expect(phone.keyValues.has(MARK)).toBe(false));
  });

  test('a phone too full to note that it has begun gets room first, so that a restart can finish it', async () => {
    await liveInTheApp();
    const isFull = () => [...phone.files.keys()].some((uri) => uri.includes('/models/'));
    phone.fail('keyValueStore.set', new Error('full'), { when: isFull });
    let markAtBegin: string | undefined;
    // Another hook that does not fail. It keeps what the mark held at the first listing of the
    // keys, which comes before any record is removed; "none" makes a missing mark count as well,
    // so that a later one cannot hide it.
    phone.fail('keyValueStore.keys', new Error('never'), {
      when: () => {
        markAtBegin ??= phone.keyValues.get(MARK) ?? 'none';
        return false;
      },
    });
    await deleteAndTell();
    expect(markAtBegin).toContain('deleting');
    await waitFor(() => expect(question()).toBeDefined());
    ok();
    await waitFor(() => expect(phone.keyValues.has(MARK)).toBe(false));
  });

  test('never over the calculator, which can still be left', async () => {
    await liveInTheApp();
    phone.keyValues.set(MARK, JSON.stringify({ status: 'deleting' }));
    holdForDecoy();
    await finishPrivacyDelete();
    expect(question()).toBeUndefined();
    expect(await DecoyPinManager.getInstance().verifyPin('482915')).toBe(true);
    releaseDecoyHold();
    await waitFor(() => expect(question()?.options.title).toBe('Local data deleted'));
    expect(await DecoyPinManager.getInstance().hasPinConfigured()).toBe(false);
    // The calculator comes back and the dialog is cleared before anybody answered. The mark is
    // still there, so the outcome has to be told again once the calculator is left.
    holdForDecoy();
    confirmCenter.clearAll();
    releaseDecoyHold();
    await waitFor(() => expect(question()).toBeDefined());
    ok();
    await waitFor(() => expect(phone.keyValues.has(MARK)).toBe(false));
  });
});
