/*
 * Runs backup, restore, export and deletion against a simulated phone whose files, entries and
 * secure items can be read, changed and made to fail. A typical test writes data through the app's
 * own stores, seals it into a text, changes the phone or swaps it for an empty one, restores, and
 * compares what a person would find. The modules keep state in memory besides what the phone
 * stores, so a restart is needed wherever a test wants things read afresh. The sync manager is
 * shared too, and tests that leave a report in its queue reset it at their end.
 */
import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { refreshRemoteRuntimeConfig } from '~/core/config/runtimeConfig';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { destroyDeviceBoundLocalEncryptionKey } from '~/core/storage/localDataKey';
import { Storage } from '~/core/storage/settingsStore';
import { OfflineSyncManager, offlineSyncManager } from '~/features/cases/offlineSyncManager';
import { getReportState } from '~/features/cases/state/reportState';
import { ChatErrorHandler } from '~/features/chat/storage/ChatErrorHandler';
import { listChatsOf, settleChatOwner } from '~/features/chat/storage/chatOwners';
import { createLocalChatSessionRecord, upsertLocalChatSessionRecord } from '~/features/chat/storage/localChatSessions';
import {
  listPrivacyHistory,
  recordPathwayConsent,
  recordServerConsent,
  withdrawConsent,
} from '~/features/consents/consentLedger';
import { listUnheardWithdrawals } from '~/features/consents/partnerConsents';
import { managedEvidenceFolder } from '~/features/drafts/files/managedEvidence';
import { fingerprintReport, isCoveredByConsent } from '~/features/drafts/record/consentedReport';
import type { EvidenceMediaFile, PathwayConsentCheckpoint, ReportDraft } from '~/features/drafts/record/draftRecord';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { workflowManager } from '~/features/drafts/store/workflowManager';
import { serializeOnboardingStore, updatePersistedOnboardingState } from '~/features/onboarding/onboardingDocument';
import { QuickExitManager } from '~/features/safety/QuickExitManager';
import { files } from '~/phone/files';
import { keyValueStore } from '~/phone/keyValueStore';
import { sealBackup } from './backupEnvelope';
import { collectBackupStores } from './backupStores';
import { createLocalEncryptedBackup } from './createLocalEncryptedBackup';
import { createPrivacyDataExport } from './createPrivacyDataExport';
import { finishPrivacyDelete } from './deleteOutcome';
import { describeLoss } from './describeLoss';
import { collectKeyValueStoreExportStores, readOpened } from './exportStores';
import { undoInterruptedRestore } from './phoneContent';
import { type RestoreConflictPolicy, restoreLocalEncryptedBackupFromString } from './restoreLocalEncryptedBackup';

const passphrase = 'seven quiet lamps';
const now = new Date('2026-01-02T03:04:05.678Z');
const keep = (key: string, value: string) => encryptedKeyValueStore.setItem(key, value);
const read = (uri: string) => new TextDecoder().decode(phone.files.get(uri));
/**
 * The default refuses as soon as something on the phone would be replaced or removed, so a test
 * that means to overwrite has to pass 'replace'.
 */
const back = (text: string, conflictPolicy: RestoreConflictPolicy = 'fail-if-conflict', word = passphrase) =>
  restoreLocalEncryptedBackupFromString(text, { passphrase: word, conflictPolicy });

async function backUp(): Promise<string> {
  return read((await createLocalEncryptedBackup({ passphrase, now })).filePath);
}

/** Modules hold things in memory, but the phone is another one. */
function newPhone() {
  phone.reset();
  restart();
}

/**
 * Puts something into each kind of store: encrypted entries, plain entries, the settings and the
 * reports. The case, the tips, onboarding and quick exit use the same keys for every word, while
 * the chat key and the draft id contain the word. Data for 'old' and 'new' therefore collides in
 * some places and lies side by side in others, which the conflict test relies on.
 */
async function live(word: string) {
  await keep('@offline_case_detail_1', `case ${word}`);
  await keep(`chat_messages:${word}`, `chat ${word}`);
  await keep('kora_lune_saved_tips_v1', '["tip"]');
  const privacyNotice = { version: word, acceptedAt: now.toISOString() };
  phone.keyValues.set('onboarding_state_v1', serializeOnboardingStore({}, privacyNotice));
  phone.keyValues.set('kora_lune_quick_exit_config', '{"enabled":true}');
  await Storage.saveSettings({ autoLocation: word === 'old' });
  await draftStorage.saveDraft({ id: `draft ${word}`, incidentDescription: word });
}

/** All that a person would find again. */
async function found() {
  // Keys that end in "_undo" belong to the result on purpose: a restore that left its undo record
  // behind would then differ from the state before it. Tips and quick exit don't match the
  // pattern, so tests that care about them look them up separately.
  const keys = (await encryptedKeyValueStore.getAllKeys()).filter(
    (key) => /^(@offline_|chat_|onboarding)/.test(key) || key.endsWith('_undo'),
  );
  // The sort works in place, so the returned keys have the same order as their values, and two
  // phones compare equal whatever the order in which they were written.
  const values = await Promise.all(keys.sort().map(readOpened));
  const drafts = (await draftStorage.getAllDrafts()).map(({ id, incidentDescription }) => [id, incidentDescription]);
  return { keys, values, drafts, autoLocation: (await Storage.getSettings()).autoLocation };
}

beforeEach(newPhone);

test('a backup brings everything to a new phone, and tells nobody on the way', async () => {
  await live('old');
  const before = await found();
  const text = await backUp();
  expect(text).not.toMatch(/case old|draft/);
  // This outer layer can be read without the passphrase, so its fields are pinned exactly. A field
  // added here would be visible to whoever holds the file.
  expect(Object.keys(JSON.parse(text))).toEqual([
    'type',
    'version',
    'createdAt',
    'kdf',
    'cipher',
    'payloadSha256',
    'keyCheckSha256',
    'ciphertext',
  ]);
  newPhone();
  // The seven are the case, the chat, the tips, onboarding, quick exit, the settings and the
  // reports. Quick exit counts as restored although it comes back switched off, which the result
  // has to report.
  expect(await back(text)).toMatchObject({ restoredItemCount: 7, isQuickExitOff: true });
  expect(await found()).toEqual(before);
  // Looks at the stored text itself, past the decryption: what comes out of a backup has to be
  // encrypted again on the new phone, not written as it was read.
  expect(phone.keyValues.get('@offline_case_detail_1')).not.toContain('case old');
  expect(QuickExitManager.getInstance().getConfig().enabled).toBe(false);
  expect(await back(text, 'replace')).toMatchObject({ restoredItemCount: 7 });
});

test('a backup tells nothing of who else has used the phone, and takes nothing of theirs away', async () => {
  const setUp = (who: string, location: string) =>
    updatePersistedOnboardingState(who, (state) => ({ ...state, permissionStatus: { location } }));
  const statuses = () =>
    Object.entries(JSON.parse(phone.keyValues.get('onboarding_state_v1') ?? '').users).map(([who, state]) => [
      who,
      (state as { permissionStatus: { location: string } }).permissionStatus.location,
    ]);
  await setUp('amina', 'granted');
  await setUp('anonymous', 'granted');
  const text = await backUp();
  const copy = (await collectBackupStores()).find(({ key }) => key === 'onboarding_state_v1')?.value;
  expect(Object.keys(JSON.parse(copy ?? '').users)).toEqual(['anonymous']);
  await setUp('anonymous', 'denied');
  await back(text, 'replace');
  // Replacing works on one user's entry within the shared document. The entry of "anonymous" goes
  // from denied back to granted, while the other one is neither in the copy nor lost, although the
  // backup doesn't know it.
  expect(statuses()).toEqual([
    ['amina', 'granted'],
    ['anonymous', 'granted'],
  ]);
});

test('the phone’s own data is replaced only when the person says so', async () => {
  await live('old');
  const old = await found();
  const text = await backUp();
  newPhone();
  await live('new');
  const before = await found();
  // The tips are equal on both sides and so are no conflict. The chat of the new data has a key
  // that the backup lacks, so it would be removed rather than replaced. The old chat would merely
  // be added, and isn't listed.
  await expect(back(text)).rejects.toMatchObject({
    code: 'restore_conflict',
    conflicts: [
      { key: '@offline_case_detail_1', reason: 'would_replace' },
      { key: 'chat_messages:new', reason: 'would_remove' },
      { key: 'onboarding_state_v1', reason: 'would_replace' },
      { key: 'secure_store:app_settings', reason: 'would_replace' },
      { key: 'sqlite:incident_draft_records', reason: 'would_replace' },
    ],
  });
  // The conflicts have to be found before the first write, so a refused restore leaves everything
  // as it was.
  expect(await found()).toEqual(before);
  await back(text, 'replace');
  expect(await found()).toEqual(old);
  expect(await encryptedKeyValueStore.getItem('kora_lune_saved_tips_v1')).toBe('["tip"]');
});

test('whatever single call fails, the phone holds the old data or the new, whole', async () => {
  await live('old');
  const old = await found();
  const text = await backUp();
  const operations = [
    'keyValueStore.get',
    'keyValueStore.set',
    'keyValueStore.setMany',
    'keyValueStore.remove',
    'keyValueStore.removeMany',
    'keyValueStore.keys',
    'secureStore.get',
    'secureStore.set',
    'secureStore.remove',
    'secureStore.isAvailable',
    'database.run',
    'database.all',
    'database.transaction',
    'crypto.seal',
    'crypto.open',
  ];
  let failures = 0;
  for (const operation of operations) {
    // Lets the first call of an operation fail, then in a fresh run the second, and so on. The
    // loop ends with the first run that makes fewer calls than that, so the number of calls a
    // restore needs doesn't have to be known here.
    for (let call = 0; ; call += 1) {
      newPhone();
      await live('new');
      const before = await found();
      let calls = 0;
      let hasFailed = false;
      phone.fail(operation, new Error('no'), {
        when: () => {
          // The flag has to be set before the count goes up. With call = 2, the calls counted 0
          // and 1 pass, the one counted 2 sets the flag and fails, and later ones pass again, so
          // the undoing runs on a working phone.
          hasFailed ||= calls === call;
          return calls++ === call;
        },
      });
      const restored = await back(text, 'replace').then(
        () => true,
        () => false,
      );
      // Has to come before the phone is read again. A fault that the restore didn't reach would
      // otherwise strike inside found().
      phone.heal();
      if (!hasFailed) break;
      failures += 1;
      // The outcome must match what the caller was told: the old data if the restore resolved, the
      // data from before if it rejected. The operation and the call are compared along only so
      // that a failure names the place.
      expect([operation, call, await found()]).toEqual([operation, call, restored ? old : before]);
    }
  }
  // If the faults stopped reaching the restore, each loop would break at once and the test would
  // pass without having checked anything. This lower bound prevents that.
  expect(failures).toBeGreaterThan(50);
}, 120_000);

/** The phone goes dark with the new data half written. */
async function restoreHalf(text: string) {
  // The first setMany succeeds and all later ones fail, as does each write to the secure store.
  // The restore thus begins to write but can neither finish nor undo itself, and its error says
  // so. Healing afterwards stands for the phone being switched on again.
  let writes = 0;
  phone.fail('secureStore.set', new Error('dark'));
  phone.fail('keyValueStore.setMany', new Error('dark'), { when: () => ++writes > 1 });
  await expect(back(text, 'replace')).rejects.toThrow('could not be fully recovered');
  phone.heal();
}

test('a restore that was cut off is undone at the next start; what was written since stays', async () => {
  await live('old');
  const text = await backUp();
  newPhone();
  await live('new');
  const before = await found();
  await restoreHalf(text);
  // The phone's clock has been set back meanwhile.
  jest.useFakeTimers({ now, doNotFake: ['setTimeout', 'setImmediate', 'nextTick', 'queueMicrotask'] });
  // With the clock set back, this report bears a time from before the restore began. Undoing
  // therefore can't tell by times alone what was written since.
  await draftStorage.saveDraft({ id: 'since' });
  jest.useRealTimers();
  expect(await undoInterruptedRestore()).toBe(true);
  const { drafts, ...rest } = await found();
  expect(drafts).toEqual([...before.drafts, ['since', undefined]]);
  // toEqual treats an undefined property like an absent one, so this compares everything except
  // the drafts, which were checked above. As the keys include undo records, it also shows that
  // none is left.
  expect(rest).toEqual({ ...before, drafts: undefined });
  // The first call used up what there was to undo. A second start must find nothing, or it would
  // take back newer work each time.
  expect(await undoInterruptedRestore()).toBe(false);
});

async function undoneNow() {
  await undoInterruptedRestore();
  return found();
}

test('undone late, a cut-off restore takes nothing that was written since', async () => {
  await live('old');
  const text = await backUp();
  newPhone();
  await live('new');
  await restoreHalf(text);
  // A consent is given and withdrawn while the phone is still in its half-restored state. Neither
  // the old state nor the backup knows of it, so simply putting back the old state would lose the
  // withdrawal.
  const { id } = await recordPathwayConsent({ pathway: 'referral' });
  await withdrawConsent(id);
  await keep('chat_messages:since', 'a chat');
  await keep('@offline_case_detail_1', 'a newer note');
  // Writes over a report that the old state holds as well. Undoing has to keep this text, "more",
  // and not bring back "new", while the backup's own report has to go.
  await draftStorage.saveDraft({ id: 'draft new', incidentDescription: 'more' });

  const { drafts, ...since } = await undoneNow();
  expect(drafts).toEqual([['draft new', 'more']]);
  expect(since.keys).toContain('chat_messages:since');
  expect(await encryptedKeyValueStore.getItem('@offline_case_detail_1')).toBe('a newer note');
  expect((await listPrivacyHistory()).map((entry) => 'status' in entry && entry.status)).toEqual(['withdrawn']);
});

test('a report and a note that were saved while a restore wrote are neither in the old state nor in the backup, and stay', async () => {
  await live('old');
  const text = await backUp();
  newPhone();
  await live('new');
  const { replaceDrafts } = draftStorage;
  jest.spyOn(draftStorage, 'replaceDrafts').mockImplementationOnce(async (change) => {
    // Both writes fall between the moment when the restore has looked at the phone and the moment
    // when it replaces the reports. A plain overwrite with the backup's list would drop them
    // without anybody having been asked.
    await draftStorage.saveDraft({ id: 'late', incidentDescription: 'late' });
    await keep('@offline_late', 'late');
    return replaceDrafts.call(draftStorage, change);
  });
  await back(text, 'replace');
  expect(await found()).toMatchObject({
    drafts: expect.arrayContaining([
      ['late', 'late'],
      ['draft old', 'old'],
    ]),
  });
  expect(await encryptedKeyValueStore.getItem('@offline_late')).toBe('late');
});

test('while the key is out of reach nothing is restored, so that a withdrawal stays one', async () => {
  const { id } = await recordPathwayConsent({ pathway: 'referral' });
  const text = await backUp();
  await withdrawConsent(id);
  // Without the restart, the history might still be known from memory, and the failing keystore
  // would go unnoticed.
  restart();
  phone.fail('secureStore.get', new Error('keystore busy'));
  // The backup holds this consent as still granted. If the withdrawal on the phone can't be read,
  // going on would bring the consent back to life, so the whole restore has to fail.
  await expect(back(text, 'replace')).rejects.toThrow();
  phone.heal();
  expect((await listPrivacyHistory()).map((entry) => 'status' in entry && entry.status)).toEqual(['withdrawn']);
});

test('a deletion that was cut off does not take what was restored since', async () => {
  await live('old');
  const text = await backUp();
  newPhone();
  // Leaves the phone as if a deletion had begun and never ended. The next start would carry such a
  // deletion through, and with it would go what the restore has just written.
  phone.keyValues.set('kora_lune_privacy_delete_outcome', JSON.stringify({ status: 'deleting', begunAt: Date.now() }));
  await back(text);
  restart();
  await finishPrivacyDelete();
  expect((await found()).drafts).toEqual([['draft old', 'old']]);
});

test('with the phone’s key lost, a backup still comes back, and unreadable reports wait', async () => {
  await live('old');
  const text = await backUp();
  // Keeps the stored text as it is. Once the key is gone nobody can open it, but a failed restore
  // must still be able to put back exactly the same text.
  const unreadable = phone.keyValues.get('@offline_case_detail_1');
  await destroyDeviceBoundLocalEncryptionKey();
  restart();
  // Data that can't be opened still counts as the person's own, so it isn't overwritten without a
  // question.
  await expect(back(text)).rejects.toMatchObject({ code: 'restore_conflict' });
  // Fails just once, so here, unlike in restoreHalf, the undoing succeeds and the error can say
  // that the previous data is back.
  phone.fail('keyValueStore.setMany', new Error('no'), { times: 1 });
  await expect(back(text, 'replace')).rejects.toThrow('The previous local KoraLune data was restored.');
  expect(phone.keyValues.get('@offline_case_detail_1')).toBe(unreadable);
  await back(text, 'replace');
  expect(await found()).toMatchObject({ drafts: [['draft old', 'old']] });
  // The reports that couldn't be opened are set aside under a key of their own instead of being
  // dropped with the replacement.
  expect(phone.keyValues.get('incident_drafts_unreadable_v1')).toBeDefined();
});

test('on a phone that has lost its keys for good, what was written since can be backed up and copied', async () => {
  await live('old');
  // The new data doesn't write over this entry or over the old chat, so both are still there,
  // sealed with a lost key, when the backup is made. They must not make the backup or the copy
  // fail.
  await keep('kora_lune_privacy_retention_policy', 'local-manual-v1');
  phone.secureItems.clear();
  restart();
  await live('new');
  const text = await backUp();
  expect((await createPrivacyDataExport()).itemCount).toBeGreaterThan(0);
  newPhone();
  await back(text);
  // Only what can be read travels: the new chat is here, the old one isn't.
  expect(await found()).toMatchObject({
    keys: ['@offline_case_detail_1', 'chat_messages:new', 'onboarding_state_v1'],
    drafts: [['draft new', 'new']],
  });
});

test('what was withdrawn since the backup stays withdrawn', async () => {
  const { id } = await recordPathwayConsent({ pathway: 'referral' });
  const text = await backUp();
  await withdrawConsent(id);
  const later = await recordPathwayConsent({ pathway: 'escalate' });
  await withdrawConsent(later.id);
  await recordPathwayConsent({ pathway: 'anonymous-map' });
  await back(text, 'replace');
  // Three consents were given, and two are left. The one for the map was granted after the backup
  // and goes with the replaced state. Both withdrawals stay, even the one whose consent the backup
  // has never heard of.
  expect((await listPrivacyHistory()).map((entry) => 'status' in entry && entry.status)).toEqual([
    'withdrawn',
    'withdrawn',
  ]);
});

test('a report that was taken back from its partner since the backup says so', async () => {
  const stamp = { version: 'v1', textId: 't', agreedAt: '2026-03-01T00:00:00.000Z', recordId: 's' };
  const partnerSharing = { partnerStableId: 'p', requested: true, followUpConsent: stamp };
  await draftStorage.saveDraft({ id: 'd', currentStep: 'completed', partnerSharing });
  await recordServerConsent({ id: 's', purpose: 'partner_follow_up', version: 'v1', grantedAt: stamp.agreedAt });
  const text = await backUp();
  const { withdrawnAt } = await withdrawConsent('s');
  await back(text, 'replace');
  // The copy in the backup has no withdrawnAt. The restored report has to carry exactly the time
  // that the withdrawal returned, with the rest of the sharing as it was.
  expect((await draftStorage.getDraft('d'))?.partnerSharing).toEqual({ ...partnerSharing, withdrawnAt });
});

test('a report whose agreement was taken back since the backup says so', async () => {
  const pathway = 'escalate';
  const { id: recordId, version, grantedAt } = await recordPathwayConsent({ pathway });
  const pathwayConsent = { recordId, purpose: 'pathway_submission', version, pathway, grantedAt } as const;
  await draftStorage.saveDraft({ id: 'd', currentStep: 'completed', pathwayConsent });
  const text = await backUp();
  const { withdrawnAt } = await withdrawConsent(recordId);
  await back(text, 'replace');
  // The same rule as for the partner, now for the agreement to send: the restored report takes
  // over the withdrawal that was made after the backup.
  expect((await draftStorage.getDraft('d'))?.pathwayConsent).toEqual({ ...pathwayConsent, withdrawnAt });
  // The phone holds the same, so nobody is asked.
  await back(await backUp());
});

describe('what KoraLune has of a report', () => {
  // No file is ever put at this address, so a restore would have to mark the photo as missing if
  // it didn't know that it has arrived.
  const photo = {
    id: 'p',
    type: 'photo',
    uri: 'file:///gone.jpg',
    fileName: 'a.jpg',
    size: 1,
    timestamp: now,
  } as const;
  const upload = { uploadStatus: 'uploaded', attachmentId: 'x', uploadedAt: now } as const;
  const agreed: PathwayConsentCheckpoint = {
    recordId: 'c',
    purpose: 'pathway_submission',
    version: 'v1',
    pathway: 'escalate',
    grantedAt: now.toISOString(),
    agreedTo: 'send',
  };
  // The newest knowledge in these tests: the report is with case k2 for its current next step and
  // was with k1 for an earlier one. The rows below begin from states that know less, or that name
  // a case which isn't listed here.
  const sent: Partial<ReportDraft> = {
    selectedPathway: 'escalate',
    pathwayConsent: agreed,
    caseId: 'k2',
    casePathway: 'escalate',
    earlierCases: [{ caseId: 'k1', pathway: 'referral' }],
    partnerSharing: { partnerStableId: 'p', requested: true, outcome: { status: 'unavailable', at: '' } },
    status: 'submitted',
    currentStep: 'completed',
  };

  const toBeSent = { currentStep: 'completed', pathwayConsent: { ...agreed, isToBeQueued: true } };
  const toBeReferred = { currentStep: 'completed', pathwayConsent: { ...agreed, pathway: 'referral' } } as const;

  test.each<[string, Partial<ReportDraft>]>([
    ['was being written', { currentStep: 'EvidenceDetail', unansweredConsentId: 'c' }],
    ['was to be sent', toBeSent],
    ['was to go to another next step', toBeReferred],
    ['had gone to another next step', { caseId: 'k1', casePathway: 'referral', status: 'submitted' }],
    ['was with a case that was left since', { caseId: 'left', casePathway: 'escalate', status: 'queued' }],
  ])('stays known after an older backup, from when the report %s', async (_, before) => {
    await draftStorage.saveDraft({ id: 'd', incidentDescription: 'old', ...before, mediaFiles: [photo] });
    const text = await backUp();
    // Saving merges into the stored report, so the unanswered id from the first row has to be
    // cleared by name. Leaving it out would keep it.
    const since = { unansweredConsentId: undefined, incidentDescription: 'new', mediaFiles: [{ ...photo, ...upload }] };
    await draftStorage.saveDraft({ id: 'd', ...sent, ...since });
    await back(text, 'replace');
    const restored = await draftStorage.getDraft('d');
    // The two sides are merged by kind: the text goes back to "old" as the backup has it, while
    // the cases, the consent, the partner's outcome and the uploaded photo stay as the phone knows
    // them.
    expect(restored).toMatchObject({ ...sent, incidentDescription: 'old', mediaFiles: [upload] });
    expect(restored?.mediaFiles?.[0]?.isMissing).toBeUndefined();
    const state = restored && getReportState(restored, { items: [], sendingDraftId: null });
    expect(state).toEqual({ kind: 'arrived', arrived: expect.objectContaining({ caseId: 'k2' }) });
  });

  test.each<[string, Partial<ReportDraft>]>([
    ['was being written', { currentStep: 'EvidenceDetail' }],
    ['was to be sent', toBeSent],
    ['had gone to another next step', { ...toBeReferred, caseId: 'k1', casePathway: 'referral', status: 'submitted' }],
  ])(
    'stays known if some files are missing, and they are offered again, after a backup from when it %s',
    async (_, before) => {
      // This file does lie on the phone but hasn't been uploaded, so one of two has arrived. That
      // is why the report still belongs in the queue although its case exists.
      const second = { ...photo, id: 'q', uri: `${phone.documents}q.jpg` };
      phone.files.set(second.uri, new Uint8Array(1));
      await draftStorage.saveDraft({ id: 'd', ...before, mediaFiles: [photo, second] });
      const text = await backUp();
      await draftStorage.saveDraft({
        id: 'd',
        ...sent,
        status: 'queued',
        mediaFiles: [{ ...photo, ...upload }, second],
      });
      const item = {
        id: 'i',
        type: 'submit',
        data: { draftId: 'd', pathway: 'escalate' },
        blockedReason: 'retry_pending',
      };
      await keep('@sync_queue', JSON.stringify([item]));
      await back(text, 'replace');
      const restored = await draftStorage.getDraft('d');
      const items = offlineSyncManager.getSyncQueueItems();
      // The queue item came in as a mere retry. As the restore changed the report, it is now held
      // back until the person has looked at it, and only for the file that is still to go.
      expect(restored && getReportState(restored, { items, sendingDraftId: null })).toMatchObject({
        kind: 'held_back',
        why: 'changed',
        remedy: 'review',
        onlyFiles: true,
        arrived: { caseId: 'k2', files: { arrived: 1, all: 2 } },
      });
      // The item would otherwise remain in the manager that the other tests use.
      await offlineSyncManager.reset();
    },
  );

  test('may be there without an answer, and a partner with it: that stays known after an older backup', async () => {
    const followUpConsent = { version: 'v', textId: 't', agreedAt: '', recordId: 'r' };
    const asked: Partial<ReportDraft> = {
      ...toBeSent,
      unansweredConsentId: 'c',
      partnerSharing: { partnerStableId: 'p', requested: true, followUpConsent },
    };
    const refused = { ...asked, unansweredConsentId: undefined, partnerSharing: undefined };
    await draftStorage.saveDraft({ id: 'd', currentStep: 'ConsentGate' });
    const older = await backUp();
    await draftStorage.saveDraft({ id: 'd', ...asked });
    // This backup is made while the answer is still outstanding, so it holds the unanswered id. It
    // is used further down as the older state of a new phone.
    const lost = await backUp();
    // Whoever restores it again finds the same.
    for (const _ of [1, 2]) {
      // The first round must not use up what the phone knows. If the unanswered id or the partner
      // were lost on the way, the second restore of the same file would show it.
      await back(older, 'replace');
      expect(await draftStorage.getDraft('d')).toMatchObject(asked);
    }

    // A newer one knows what became of it.
    for (const since of [refused, { ...asked, ...sent, unansweredConsentId: undefined }]) {
      // Two ways in which the open question can end: the report was not accepted and the partner
      // is gone, or it arrived after all. In both, the cleared id is itself the news.
      await draftStorage.saveDraft({ id: 'd', ...since });
      const newer = await backUp();
      newPhone();
      await back(lost);
      // Here the phone has the outdated knowledge and the backup the newer. Keeping the phone's
      // unanswered id, as is right for an older backup, would be wrong now.
      await back(newer, 'replace');
      expect((await draftStorage.getDraft('d'))?.unansweredConsentId).toBeUndefined();
    }
  });

  test('stays known of files that arrived since', async () => {
    await draftStorage.saveDraft({ id: 'd', ...sent, status: 'queued', mediaFiles: [photo] });
    const older = await backUp();
    await draftStorage.saveDraft({ id: 'd', ...sent, mediaFiles: [{ ...photo, ...upload }] });
    const newer = await backUp();
    // Checks both directions. An older backup must not turn the uploaded photo back into one that
    // waits, and further down a newer backup must bring the upload to a phone that doesn't know of
    // it yet.
    await back(older, 'replace');
    expect((await draftStorage.getDraft('d'))?.mediaFiles).toMatchObject([upload]);
    newPhone();
    await back(older);
    await back(newer, 'replace');
    expect((await draftStorage.getDraft('d'))?.mediaFiles).toMatchObject([upload]);
  });

  test.each<[string, Partial<ReportDraft>]>([
    ['nothing', { currentStep: 'EvidenceDetail' }],
    ['an earlier case', { caseId: 'k1', casePathway: 'referral', status: 'submitted' }],
    ['a case that was left since', { caseId: 'left', casePathway: 'escalate', status: 'queued' }],
  ])('is what a newer backup says, on a phone that knows of %s', async (_, before) => {
    await draftStorage.saveDraft({ id: 'd', ...before });
    const older = await backUp();
    await draftStorage.saveDraft({ id: 'd', ...sent });
    const newer = await backUp();
    newPhone();
    await back(older);
    // The reverse of the older-backup cases above: the phone knows nothing, an earlier case or a
    // case that was left, and all that the newer backup says about cases, consent and partner has
    // to win.
    await back(newer, 'replace');
    expect(await draftStorage.getDraft('d')).toMatchObject(sent);
  });
});

test('a restore that only adds reports asks nothing, unless a setting would go', async () => {
  await Storage.saveSettings({ autoLocation: true });
  await draftStorage.saveDraft({ id: 'a' });
  const older = await backUp();
  await draftStorage.saveDraft({ id: 'b' });
  const newer = await backUp();
  newPhone();
  await back(older);
  await Storage.saveSettings({ autoLocation: false });
  // The report "a" is the same on both sides and "b" is only added, so the setting is the one
  // thing that the person would lose. Once it agrees again, the same file goes in without
  // 'replace'.
  const conflicts = [{ key: 'secure_store:app_settings', reason: 'would_replace' }];
  await expect(back(newer)).rejects.toMatchObject({ conflicts });
  await Storage.saveSettings({ autoLocation: true });
  await back(newer);
  expect((await draftStorage.getAllDrafts()).map(({ id }) => id).sort()).toEqual(['a', 'b']);
});

test('what the server holds since the backup can still be withdrawn, and is by nobody but its person', async () => {
  await draftStorage.saveDraft({ id: 'd', currentStep: 'completed' });
  const text = await backUp();
  const purpose = 'partner_follow_up';
  await recordServerConsent({ id: 's', purpose, version: 'v1', draftId: 'd', grantedAt: '2026-03-01T00:00:00.000Z' });
  await back(text, 'replace');
  // The backup is from before this consent, yet a plain replacement would remove the only entry by
  // which the person could still withdraw it.
  expect(await listPrivacyHistory()).toMatchObject([{ id: 's', status: 'granted' }]);
  // The restore must not pass for a withdrawal either: nothing may wait to be told to the partner
  // that the person didn't decide.
  expect(await listUnheardWithdrawals()).toEqual([]);
});

test('a restored report waits for a new yes, and one that this phone no longer means to send drops out', async () => {
  // The queue is really started at the end of this test, so sending has to be switched on in the
  // fetched settings. Otherwise an empty result could just mean that the feature is off.
  jest.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({ features: { caseSubmission: true } }));
  await refreshRemoteRuntimeConfig();
  const queue: object[] = [];
  for (const id of ['gone since', 'sent since', 'waiting', 'private', 'closed', 'agreed to just now']) {
    const pathway = id === 'private' ? 'save-private' : 'escalate';
    const { id: recordId, version, grantedAt } = await recordPathwayConsent({ pathway });
    const pathwayConsent = {
      recordId,
      purpose: 'pathway_submission',
      version,
      pathway,
      grantedAt,
      agreedTo: 'send',
      isToBeQueued: id === 'agreed to just now',
    } as const;
    await draftStorage.saveDraft({
      id,
      status: id === 'closed' ? 'closed' : 'draft',
      currentStep: 'completed',
      pathwayConsent,
    });
    // The report agreed to just now isn't in the queue yet and carries only the flag that it is to
    // be queued. The restore has to take its consent away too, or the next start could put it
    // there.
    if (!pathwayConsent.isToBeQueued)
      queue.push({ id, type: 'submit', data: { draftId: id, pathway }, retryCount: 0, maxRetries: 3 });
  }
  await keep('@sync_queue', JSON.stringify(queue));
  const text = await backUp();
  await draftStorage.deleteDraft('gone since');
  for (const id of ['waiting', 'agreed to just now']) await draftStorage.saveDraft({ id, incidentDescription: 'more' });
  // The queue holds five items, and slice(2) leaves "waiting", "private" and "closed" on the
  // phone. "Sent since" still has its report here but no longer an item, which is how the restore
  // tells that it isn't to be sent any more.
  await keep('@sync_queue', JSON.stringify(queue.slice(2)));
  await back(text, 'replace');
  const nextStart = new OfflineSyncManager();
  await nextStart.startSync(true);
  const left = nextStart.getSyncQueueItems();
  // "Gone since" has no report on this phone, so nothing speaks against it and it waits for a new
  // yes. "Sent since" drops out as taken back, "private" for its pathway and "closed" for its
  // status. A retry count of 0 shows that nothing was tried.
  expect(left.map(({ id, blockedReason, retryCount }) => [id, blockedReason, retryCount])).toEqual([
    ['gone since', 'needs_consent', 0],
    ['waiting', 'needs_consent', 0],
  ]);
  jest.restoreAllMocks();
  await offlineSyncManager.reset();
});

describe('a report that waits while a backup brings back another one', () => {
  const callback = { requested: true, phoneNumber: '+254700000000' };
  const shared = { partnerStableId: 'omvera', requested: true, callback };
  // Leaves the callback out altogether instead of setting it to false, since a missing one has to
  // count as a refused call as well.
  const { callback: _, ...withoutCall } = shared;
  const renumbered = { ...shared, callback: { ...callback, phoneNumber: '+254711111111' } };
  const refused = { partnerStableId: 'omvera', requested: false };

  // A lost answer isn't among the decisions that are compared, so the second row still counts as
  // unchanged. New text changes the fingerprint, and another number is a different decision. That
  // number isn't kept, though: only a "no" outlives the restore, so the fourth row gets the
  // backup's sharing back and has to ask.
  test.each<[string, Partial<ReportDraft>, string | undefined, object]>([
    ['goes on if it is the same', {}, undefined, shared],
    ['goes on if an answer got lost since', { unansweredConsentId: 'c' }, undefined, shared],
    ['waits for a new yes if it was changed', { textEvidence: 'He came back.' }, 'needs_consent', shared],
    ['waits for a new yes if another number was to be called', { partnerSharing: renumbered }, 'needs_consent', shared],
    ['is kept from a partner that was refused since', { partnerSharing: refused }, 'needs_consent', refused],
    ['is kept from a call that was refused since', { partnerSharing: withoutCall }, 'needs_consent', withoutCall],
  ])('%s', async (_name, since, blockedReason, partnerSharing) => {
    const { id: recordId, version, grantedAt } = await recordPathwayConsent({ pathway: 'escalate' });
    const agreement = { recordId, version, grantedAt, purpose: 'pathway_submission', pathway: 'escalate' } as const;
    // Gives the restore something to bring back. The report that waits must not be affected by the
    // return of another one.
    await draftStorage.saveDraft({ id: 'deleted' });
    const draft = await draftStorage.saveDraft({
      id: 'd',
      currentStep: 'completed',
      selectedPathway: 'escalate',
      pathwayConsent: { ...agreement, agreedTo: 'send' },
      partnerSharing: shared,
    });
    // The fingerprint can only be taken of the saved report, hence the second save. With it, the
    // consent covers exactly this content, and any later change of the text ends that.
    await draftStorage.saveDraft({ id: 'd', consentedReport: fingerprintReport(draft) });
    const older = await backUp();
    const item = { id: 'q', type: 'submit', data: { draftId: 'd', pathway: 'escalate', consentId: recordId } };
    await keep('@sync_queue', JSON.stringify([item]));
    const newer = await backUp();
    await draftStorage.deleteDraft('deleted');
    await draftStorage.saveDraft({ id: 'd', ...since });
    // The older backup was made before the item was queued and the newer one after. In both rounds
    // the item on the phone must survive, once and not twice. A refusal must hold in the second
    // round as well, which is why the restored report also takes over the time of the refusal.
    for (const text of [older, newer]) {
      await back(text, 'replace');
      expect(offlineSyncManager.getSyncQueueItems()).toMatchObject([{ id: 'q', blockedReason }]);
      const restored = (await draftStorage.getDraft('d')) as ReportDraft;
      // The two must agree: a report is held back exactly when its consent no longer covers it.
      expect([isCoveredByConsent(restored), restored.partnerSharing]).toEqual([!blockedReason, partnerSharing]);
    }
    expect((await draftStorage.getAllDrafts()).map(({ id }) => id).sort()).toEqual(['d', 'deleted']);
    await offlineSyncManager.reset();
  });
});

test('restored chat messages that were waiting stay on the phone, and say so', async () => {
  const said = (deliveryStatus: string) => JSON.stringify([{ id: '1', role: 'user', content: 'her', deliveryStatus }]);
  await keep('chat_messages:1', said('queued'));
  await keep('message_retry_queue:1', said('queued'));
  const text = await backUp();
  newPhone();
  await back(text);
  // The entry of the retry queue is dropped, not marked, so opening the conversation finds nothing
  // to send.
  expect(await ChatErrorHandler.getRetryQueueCount('1')).toBe(0);
  // Compares the text itself. The status is overwritten in its place within the message, so the
  // order of the fields stays and only the one word differs.
  expect(await encryptedKeyValueStore.getItem('chat_messages:1')).toBe(said('local-only'));
});

test('a long conversation is one list in a backup and in the readable copy, also when its entry got lost', async () => {
  const messages = Array.from({ length: 250 }, (_, place) => ({
    id: `${place}`,
    role: 'user' as const,
    content: `word ${place}`,
    createdAt: now,
  }));
  await ChatErrorHandler.persistMessageSnapshot('long', messages);
  const pieces = () => [...phone.keyValues.keys()].filter((key) => key.startsWith('chat_older_messages:'));
  // With 250 messages, two older pieces hold the first 200 and the entry itself the last 50. The
  // last check of this test depends on that split.
  expect(pieces()).toHaveLength(2);
  const list = await ChatErrorHandler.loadMessagesOffline('long');
  const chatsIn = (stores: readonly { key: string }[]) => stores.filter(({ key }) => key.startsWith('chat_'));
  expect(chatsIn(await collectBackupStores())).toEqual([{ key: 'chat_messages:long', value: JSON.stringify(list) }]);
  // The backup takes the list as text, to be stored again, and the readable copy takes it as
  // values. Neither may show the pieces as entries of their own.
  expect(chatsIn(await collectKeyValueStoreExportStores())).toMatchObject([{ key: 'chat_messages:long', value: list }]);

  const text = await backUp();
  // The phone holds the same, so nobody is asked.
  await back(text);
  expect(await ChatErrorHandler.loadMessagesOffline('long')).toEqual(list);

  // Makes the phone differ from the backup, so that the restore has something to replace and the
  // fault below falls into its writing.
  await ChatErrorHandler.persistMessageSnapshot('long', [...messages, { ...messages[0], id: 'since' } as never]);
  const before = [pieces(), await ChatErrorHandler.loadMessagesOffline('long')];
  phone.fail('keyValueStore.removeMany', new Error('no'), { times: 1 });
  await expect(back(text, 'replace')).rejects.toThrow('The previous local KoraLune data was restored.');
  // Undoing has to bring back the very same pieces along with the messages. An entry that named
  // pieces which are gone would lose the older part of the conversation.
  expect([pieces(), await ChatErrorHandler.loadMessagesOffline('long')]).toEqual(before);

  phone.keyValues.delete('chat_messages:long');
  // Without its entry, the conversation lacks the 50 newest messages. The pieces are still found
  // by their own keys and are put together into one list of 200, instead of being left out.
  expect(chatsIn(await collectBackupStores())).toEqual([
    { key: 'chat_messages:long', value: JSON.stringify(list.slice(0, 200)) },
  ]);
});

const chatOf = (length: number, word = 'word') =>
  Array.from({ length }, (_, place) => ({ id: `${place}`, role: 'user' as const, content: word, createdAt: now }));

test.each([
  ['begins a new piece', chatOf(220)],
  ['changes what is old', chatOf(219, 'new')],
])('a copy holds every message of a chat that %s in that moment', async (how, messages) => {
  await ChatErrorHandler.persistMessageSnapshot(how, chatOf(219));
  const { keys } = keyValueStore;
  // Lists the keys first, changes the chat, and then returns the outdated list. The export thus
  // goes on with keys that no longer fit what is stored, as if a message had been written in just
  // that moment.
  jest.spyOn(keyValueStore, 'keys').mockImplementationOnce(async () => {
    const listed = await keys();
    await ChatErrorHandler.persistMessageSnapshot(how, messages);
    return listed;
  });
  const entries = await collectKeyValueStoreExportStores();
  // There must be one entry and not one for each piece, equal to what the app itself loads after
  // the change. Messages that moved between the entry and a piece may be neither missing nor
  // double.
  expect(entries.map(({ value }) => value)).toEqual([await ChatErrorHandler.loadMessagesOffline(how)]);
  expect(entries[0]?.value).toHaveLength(messages.length);
});

test('a chat that goes on while a restore begins to write stays whole', async () => {
  await ChatErrorHandler.persistMessageSnapshot('going on', chatOf(250));
  const text = await backUp();
  await restoreLocalEncryptedBackupFromString(text, {
    passphrase,
    // The write is started but not awaited, and the callback returns undefined, so the restore and
    // the chat run at the same time. Waiting for it here would put them in order and hide the
    // clash.
    onStep: (step) =>
      step === 'writing' ? void ChatErrorHandler.persistMessageSnapshot('going on', chatOf(251)) : undefined,
  });
  // 251 means that the message written meanwhile won. With 250 the backup would have covered it,
  // and with fewer a piece would have been lost.
  expect(await ChatErrorHandler.loadMessagesOffline('going on')).toHaveLength(251);
});

test.each([
  ['a guest with another account', 'guest-2', true],
  ['a guest without one', 'local-device', true],
  ['whoever has an account now', 'ann', false],
])('restored chats are shown to %s', async (_, owner, isGuest) => {
  const record = createLocalChatSessionRecord('guest-1');
  await upsertLocalChatSessionRecord(record);
  await ChatErrorHandler.persistMessageSnapshot(record.id, [{ id: '1', role: 'user', content: 'her', createdAt: now }]);
  const text = await backUp();
  newPhone();
  await back(text);
  // The restored record still names "guest-1", an owner that the new phone doesn't have. Settling
  // has to hand the chat over to whoever uses the phone now, with or without an account, or it
  // would be in no list.
  await settleChatOwner(owner, isGuest);
  const [chat, ...more] = await listChatsOf(owner);
  expect([chat?.ownerId, more]).toEqual([owner, []]);
  expect(await ChatErrorHandler.loadMessagesOffline(chat?.id ?? '')).toMatchObject([{ content: 'her' }]);
});

test('restored workflows are the ones that go on', async () => {
  const id = await workflowManager.createWorkflow('onboarding', []);
  const text = await backUp();
  await workflowManager.updateWorkflowData(id, { since: 'the backup' });
  await workflowManager.createWorkflow('sharing_workflow', []);
  await back(text, 'replace');
  // There is no restart in between, so the restore also has to renew what the manager holds in
  // memory. Otherwise the data added since and the second workflow would still show, and could be
  // saved over the restored ones.
  expect(workflowManager.getWorkflowsByStatus('not_started').map((each) => [each.id, each.data])).toEqual([[id, {}]]);
});

test('a backup that holds a conversation in pieces still comes back whole', async () => {
  const piece = 'chat_older_messages:long:000000-aaaaaa';
  // The first element of the list is no message but names the keys of the older pieces. Such a
  // file can't be made through backUp(), which joins the pieces, so the payload is built and
  // sealed by hand.
  const stores = [
    { key: 'chat_messages:long', value: JSON.stringify([{ pieces: [piece] }, { id: '2' }]) },
    { key: piece, value: '[{"id":"1"}]' },
  ];
  const payload = { schemaVersion: 1, app: 'KoraLune', createdAt: now.toISOString(), stores };
  const bytes = new TextEncoder().encode(JSON.stringify(payload));
  await back(await sealBackup(bytes, { passphrase, createdAt: now.toISOString() }));
  // The message from the piece has to come before the one that the entry holds itself.
  expect(await ChatErrorHandler.loadMessagesOffline('long')).toEqual([{ id: '1' }, { id: '2' }]);
});

test.each<[string, () => void]>([
  ['whose database does not open', () => phone.fail('database.open', new Error('busy'))],
  ['that opens one report only later', () => phone.fail('crypto.open', new Error('busy'), { times: 1 })],
  ['that opens one report only much later', () => phone.fail('crypto.open', new Error('busy'), { times: 3 })],
])('no backup lacks the reports of a phone %s', async (_, begin) => {
  await live('old');
  // Forgets the reports that were just saved, so that the backup has to open the database and
  // decrypt them while the fault is active.
  restart();
  begin();
  // Both outcomes are allowed, a failure or a complete backup. What must not happen is a file that
  // silently lacks the report, as the person would find out only on the new phone.
  const text = await backUp().catch(() => null);
  phone.heal();
  if (text === null) return expect(phone.files.size).toBe(0);
  newPhone();
  await back(text);
  expect((await found()).drafts).toEqual([['draft old', 'old']]);
});

test('a restored report notes which photos stayed on the old phone', async () => {
  const photo = (id: string, uploadStatus?: 'uploaded') => {
    const uri = `${managedEvidenceFolder()}evidence-${id}.jpg`;
    phone.files.set(uri, new Uint8Array(1));
    const arrived = uploadStatus && { uploadStatus, attachmentId: 'x' };
    return { id, type: 'photo', uri, fileName: 'a.jpg', size: 1, timestamp: now, ...arrived } as EvidenceMediaFile;
  };
  await draftStorage.saveDraft({
    id: 'a',
    caseId: 'k',
    pathwayConsent: { pathway: 'escalate', agreedTo: 'send' } as PathwayConsentCheckpoint,
    mediaFiles: [photo('1'), photo('2', 'uploaded')],
  });
  const waits = { id: 'a', type: 'submit', data: { draftId: 'a', pathway: 'escalate' }, retryCount: 0, maxRetries: 3 };
  await keep('@sync_queue', JSON.stringify([waits]));
  const text = await backUp();
  const missing = async () => (await draftStorage.getDraft('a'))?.mediaFiles?.map(({ isMissing }) => isMissing);
  const waiting = async () => (await encryptedKeyValueStore.getItem('@sync_queue')) !== null;
  await back(text, 'replace');
  // On the same phone both files are still in place, so none is marked. The first photo can still
  // be sent, and its item stays in the queue.
  expect([await missing(), await waiting()]).toEqual([[undefined, undefined], true]);
  newPhone();
  await back(text);
  // The new phone has neither file. The first photo was never uploaded and is now missing, while
  // the second has arrived and needs no mark. As the case exists and no file is left to send, the
  // item goes, and an empty queue removes its key altogether.
  expect([await missing(), await waiting()]).toEqual([[true, undefined], false]);
});

test('nothing to back up, a weak passphrase or weak settings: no file', async () => {
  await expect(createLocalEncryptedBackup({ passphrase })).rejects.toMatchObject({ code: 'empty_backup' });
  await live('old');
  // One character too few, none at all, and one more than 1024.
  for (const word of ['1234567', '', 'x'.repeat(1025)]) {
    await expect(createLocalEncryptedBackup({ passphrase: word })).rejects.toMatchObject({
      code: 'passphrase_required',
    });
  }
  await expect(createLocalEncryptedBackup({ passphrase, iterations: 1000 })).rejects.toMatchObject({
    code: 'corrupt_file',
  });
  // This key is 259 characters long, 9 for the prefix and 250 for the rest. It is removed again
  // further down, so that the following checks don't fail for the same reason.
  const long = `@offline_${'x'.repeat(250)}`;
  await keep(long, 'x');
  await expect(createLocalEncryptedBackup({ passphrase })).rejects.toMatchObject({ code: 'backup_too_large' });
  await encryptedKeyValueStore.removeItem(long);
  const stop = new AbortController();
  // Cancels in the middle of the work, not before it, to show that a backup which has already
  // begun still stops and writes nothing.
  const onStep = (step: string) => step === 'locking' && stop.abort();
  await expect(createLocalEncryptedBackup({ passphrase, onStep, signal: stop.signal })).rejects.toMatchObject({
    code: 'cancelled',
  });
  expect(phone.files.size).toBe(0);
  // Four signs, but each takes two units of a JavaScript string, so the length is 8 and the
  // passphrase passes where "1234567" with 7 doesn't.
  await createLocalEncryptedBackup({ passphrase: '😀😀😀😀' });
});

test('a backup that does not fit leaves no half of it, and the older one', async () => {
  await live('old');
  await backUp();
  const before = [...phone.files.keys()];
  // Writes one byte before it throws, as a full disk would. The failed backup has to remove this
  // remnant itself.
  jest.spyOn(files, 'write').mockImplementationOnce(async (uri) => {
    phone.files.set(uri, new Uint8Array(1));
    throw new Error('disk full');
  });
  await expect(createLocalEncryptedBackup({ passphrase })).rejects.toThrow('disk full');
  expect([...phone.files.keys()]).toEqual(before);
});

describe('a file that', () => {
  let text = '';
  beforeEach(async () => {
    await live('old');
    text = await backUp();
  });
  const changed = (change: object) => JSON.stringify({ ...JSON.parse(text), ...change });
  // These are functions because the table below is built before any test has run. At that time the
  // text is still empty, and parsing it would throw.
  const { kdf, cipher } = { kdf: () => JSON.parse(text).kdf, cipher: () => JSON.parse(text).cipher };

  // Each row changes one thing in a good file. The early ones are refused by their form alone,
  // before any key is made. The last two look well-formed, with a date one millisecond later or an
  // extra cipher setting, and fail only when the content is verified, because both are bound to
  // it.
  test.each<[string, () => string, string]>([
    ['is no JSON', () => 'x', 'not readable JSON'],
    ['is another list', () => '[]', 'not a KoraLune backup'],
    ['is of a later version', () => changed({ version: 2 }), 'not supported by this app build'],
    ['names no key settings', () => changed({ kdf: {} }), 'key settings are missing'],
    ['asks for weak keys', () => changed({ kdf: { ...kdf(), iterations: 209_999 } }), 'outside supported bounds'],
    ['has a short salt', () => changed({ kdf: { ...kdf(), salt: 'AAAA' } }), 'salt has an invalid length'],
    ['has another cipher', () => changed({ cipher: { ...cipher(), tagLength: 4 } }), 'encryption settings'],
    ['lacks its content', () => changed({ ciphertext: null }), 'missing required data'],
    ['has a small digest', () => changed({ payloadSha256: 'ab'.repeat(32) }), 'metadata or integrity'],
    ['is broken in lines', () => changed({ ciphertext: 'AAAA\nAAAA' }), 'ciphertext encoding is invalid'],
    ['has stray bits', () => changed({ ciphertext: 'AAAAAB==' }), 'ciphertext encoding is not canonical'],
    ['has next to nothing', () => changed({ ciphertext: 'AAAA' }), 'ciphertext size'],
    ['has another date', () => changed({ createdAt: '2026-01-02T03:04:05.679Z' }), 'could not be verified'],
    ['has one more setting', () => changed({ cipher: { ...cipher(), x: 1 } }), 'could not be verified'],
  ])('%s is refused, and nothing changes', async (_, make, message) => {
    const before = await found();
    await expect(back(make(), 'replace')).rejects.toThrow(message);
    expect(await found()).toEqual(before);
  });

  test('somebody else locked stays shut', async () => {
    await expect(back(text, 'replace', 'another word')).rejects.toMatchObject({ code: 'wrong_passphrase' });
    // An unknown field on the outermost level is ignored, unlike one more setting inside the
    // cipher, which makes the check fail.
    await expect(back(changed({ note: 'x' }), 'replace')).resolves.toBeDefined();
  });

  const payload = { schemaVersion: 1, app: 'KoraLune', createdAt: now.toISOString(), stores: [] };
  // The reports are JSON within JSON: the store's value is itself a text. Each bad list therefore
  // gets through the outer parsing and has to be caught by the checks on the drafts.
  const drafts = (value: unknown) => ({
    stores: [{ key: 'sqlite:incident_draft_records', value: JSON.stringify(value) }],
  });
  const times = { createdAt: now, updatedAt: now };
  test.each<[string, object, string]>([
    ['a later schema', { schemaVersion: 2 }, 'schema is not supported'],
    ['another app', { app: 'x' }, 'not a valid KoraLune local backup'],
    ['a key it may not touch', { stores: [{ key: 'NAVIGATION_STATE', value: '' }] }, 'unsupported local data key'],
    ['a key twice', { stores: Array(2).fill({ key: '@offline_1', value: '' }) }, 'unsupported local data key'],
    ['drafts that are none', drafts({}), 'database payload is invalid'],
    ['a draft without id', drafts([times]), 'invalid local draft.'],
    ['a draft without times', drafts([{ id: 'a' }]), 'invalid local draft timestamp'],
    ['a draft with half a file', drafts([{ id: 'a', ...times, mediaFiles: [null] }]), 'invalid local draft.'],
  ])('holds %s is refused', async (_, change, message) => {
    const bytes = new TextEncoder().encode(JSON.stringify({ ...payload, ...change }));
    // Sealed properly and with the right passphrase, so the file opens and only the checks on its
    // content can refuse it. Being well encrypted doesn't make a payload valid.
    const file = await sealBackup(bytes, { passphrase, createdAt: now.toISOString() });
    await expect(back(file, 'replace')).rejects.toThrow(message);
  });
});

test('a report that was saved while a restore wrote keeps its photos', async () => {
  const uri = `${managedEvidenceFolder()}evidence-1.jpg`;
  const photo: EvidenceMediaFile = { id: '1', type: 'photo', uri, fileName: 'a.jpg', size: 1, timestamp: now };
  await live('old');
  const text = await backUp();
  newPhone();
  await draftStorage.saveDraft({ id: 'open', mediaFiles: [photo] });
  await draftStorage.saveDraft({ id: 'replaced', mediaFiles: [{ ...photo, id: '2', uri: uri.replace('1', '2') }] });
  for (const name of [uri, uri.replace('1', '2')]) phone.files.set(name, new Uint8Array(1));
  const { replaceDrafts } = draftStorage;
  jest.spyOn(draftStorage, 'replaceDrafts').mockImplementationOnce(async (change) => {
    // Saves only the text, and the photo stays with the report through the merge. The list of
    // files to delete must take this late save into account, not just the state that the restore
    // saw at first.
    await draftStorage.saveDraft({ id: 'open', incidentDescription: 'one more word' });
    return replaceDrafts.call(draftStorage, change);
  });
  await back(text, 'replace');
  expect((await found()).drafts).toContainEqual(['open', 'one more word']);
  // Neither report is in the backup. "Open" survives through its late save and keeps its photo,
  // while "replaced" goes and takes its own photo along.
  expect([...phone.files.keys()].filter((name) => name.includes('evidence-'))).toEqual([uri]);
});

test('before a restore deletes photos, it tells how many: none that stay, none that are not here', async () => {
  const photo = (id: string): EvidenceMediaFile => {
    const uri = `${managedEvidenceFolder()}evidence-${id}.jpg`;
    return { id, type: 'photo', uri, fileName: 'a.jpg', size: 1, timestamp: now };
  };
  // Photo 9 lies on the phone without belonging to any report, and photo 4, used below, belongs to
  // one without lying here. Neither may be counted as a loss.
  for (const id of ['1', '2', '3', '9']) phone.files.set(photo(id).uri, new Uint8Array(1));
  await draftStorage.saveDraft({ id: 'a', mediaFiles: [photo('1')] });
  const text = await backUp();
  // The restore is expected to refuse, and the conflicts that it names are turned into words. If
  // it went through, the result would be no such text and the comparison would fail.
  const loss = () => back(text).catch(({ conflicts }) => describeLoss(conflicts));

  await draftStorage.saveDraft({ id: 'a', incidentDescription: 'more' });
  // The text differs but photo 1 is in the backup too, so the report would be replaced and no file
  // lost.
  expect(await loss()).toBe('1 report');
  await draftStorage.saveDraft({ id: 'a', mediaFiles: [photo('1'), photo('2')] });
  expect(await loss()).toBe('1 report and 1 photo or other file');
  // The last one lies on another phone.
  await draftStorage.saveDraft({ id: 'b', mediaFiles: [photo('1'), photo('2'), photo('3'), photo('4')] });
  await keep('chat_messages:1', '[]');
  // Reports a and b make two. Photo 2 is in both but counts once, photo 3 counts, photo 1 stays
  // with the restored report and photo 4 isn't here, so two files would go.
  expect(await loss()).toBe('2 reports, 2 photos or other files and 1 conversation');

  await back(text, 'replace');
  const left = ['1', '2', '3', '9'].filter((id) => phone.files.has(photo(id).uri));
  // What was announced is what happens: photos 2 and 3 are gone, and the file without a report is
  // left alone.
  expect(left).toEqual(['1', '9']);
});
