/*
 * Sends reports with submitCase to a test server and checks what the server, the phone and the
 * person are left with. A test first saves an agreed draft with confirm; submit then reads that
 * draft afresh from storage, so what one attempt wrote is where the next one begins. The tests
 * share one draft id, while the server's cases, attachments and consents and the collected notices
 * are emptied before each test. Faults are planted before the sending, on the server by path or on
 * the phone by operation. To act in the middle of a sending, a test starts it without awaiting it,
 * waits until the planted delay was picked up, and then changes the draft.
 */
import { waitFor } from '@testing-library/react-native';
import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { seenByPartner } from 'tests/server/cases';
import { standInForTests } from 'tests/server/inJest';
import { type AppNotice, notificationCenter } from '~/core/notices/notificationCenter';
import { recordPathwayConsent, withdrawConsent } from '~/features/consents/consentLedger';
import { ensurePartnerConsentRecords, withdrawConsentFromPrivacySettings } from '~/features/consents/partnerConsents';
import { fingerprintReport } from '~/features/drafts/record/consentedReport';
import type { EvidenceMediaFile, ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import type { PartnerSharing } from '~/features/drafts/record/partnerSharing';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { declineSharing } from '~/features/review/consent/declineSharing';
import { authClient } from '~/features/session/authClient';
import { leaveUnfinishedCases } from '~/features/session/leaveUnfinishedCases';
import { requireOwnedApiToken } from '~/features/session/ownedApiToken';
import { withPartnerConsentAgreement } from '~/features/support/partners/partnerChoice';
import { buildSubmissionConfirmationCopy } from '~/features/support/partners/submissionConfirmation';
import { describeReportState } from '../state/describeReportState';
import { getReportState } from '../state/reportState';
import {
  CaseEvidenceUploadError,
  ConsentOutdatedError,
  PartnerRoutingConflictError,
  PrivacyDeleteSyncCancelledError,
  ReportGoneError,
} from '../submissionErrors';
import type { EscalationWorkflow } from './caseWorkflow';
import { submitCase } from './submitCase';

const server = standInForTests();
/**
 * Shared by all tests, so a second confirm within a test changes the same report instead of adding
 * another.
 */
const ID = 'draft_1';
let notices: AppNotice[];

beforeEach(async () => {
  restart();
  const { cases, attachments, consents, partners } = server.current;
  // Emptied in place, because the server holds these same arrays. New arrays given to the local
  // names would leave the old entries there.
  for (const held of [cases, attachments, consents]) held.length = 0;
  // Some tests flip these switches on the partner desk, and without this the change would reach
  // the next test.
  Object.assign(partners, { isReachable: true, isAccepting: true, takesCallbacks: true });
  notices = [];
  // Collects the notices, so that a test can check how many came up and of which variant.
  notificationCenter.setHandler((notice) => notices.push(notice));
  // A sending without an account is rejected, so each test begins with a guest. Signing in again
  // within a test gives the phone another account.
  await authClient.signInAnonymously();
});

/**
 * Puts a file on the phone and returns the report's entry for it. The number sets id, length and
 * content: photo(3) is 30 bytes of the value 3. The noted size stays 0, which keeps no file back,
 * whereas a noted 3 for the 10 bytes of photo(1) does.
 */
function photo(number: number): EvidenceMediaFile {
  const uri = `${phone.documents}koralune-evidence/evidence-${number}.jpg`;
  phone.files.set(uri, new Uint8Array(number * 10).fill(number));
  return { id: `photo-${number}`, type: 'photo', uri, fileName: 'IMG.jpg', size: 0, timestamp: new Date(number) };
}

/** As the consent gate leaves it. */
async function confirm(pathway: ReportPathway, fields: Partial<ReportDraft> = {}) {
  // Comes before the draft, which has to carry the record's id. The pathway must be the one that
  // is submitted later, or the sending is refused.
  const { id: recordId, version, grantedAt } = await recordPathwayConsent({ pathway });
  // Fields that are not given keep their stored value: a later confirm without mediaFiles still
  // has the earlier files. No consentedReport is stored here, so a change made afterwards outdates
  // the consent only in tests that store a fingerprint themselves.
  await draftStorage.saveDraft({
    id: ID,
    patterns: ['stalking'],
    selectedPathway: pathway,
    currentStep: 'completed',
    pathwayConsent: { recordId, purpose: 'pathway_submission', version, pathway, grantedAt },
    ...fields,
  });
  // Tests find this id again as the idempotencyKey of the case, and as unansweredConsentId when an
  // answer was lost.
  return recordId;
}
/**
 * Reads storage at every call, since the sending leaves its results there. It throws when the
 * report is gone, so tests about deleted reports ask getAllDrafts instead.
 */
const draft = async () => {
  const stored = await draftStorage.getDraft(ID);
  if (!stored) throw new Error('no draft');
  return stored;
};
/**
 * The watch lets everything pass unless a test replaces a part of it. In SendingRun, check throws
 * when sending is paused, broken off or no longer wanted. Here a deletion therefore has to be
 * noticed by submitCase itself, without help from the queue.
 */
const submit = async (pathway: ReportPathway, watch = {}) =>
  submitCase({ draft: await draft(), pathway, watch: { check: () => {}, isWanted: () => true, ...watch } });
/**
 * Leaves out files that were announced but whose content never arrived; those stay "pending". The
 * order is that of the server's list.
 */
const names = () =>
  server.current.attachments.filter(({ status }) => status === 'uploaded').map(({ fileName }) => fileName);
/**
 * The position is the place in the report, since the name under which a file is sent is made from
 * it and not from the number given to photo. It fails once, so the next attempt gets through.
 */
const breakUploadOf = (position: number) =>
  phone.fail('transfers.upload', new Error('disk trouble'), {
    times: 1,
    when: (_to, file) => (file as { name: string }).name === `photo-${position}.jpg`,
  });

describe('evidence', () => {
  test('that is still on its way when its person signs in to another account goes into a new case there', async () => {
    await confirm('escalate', { mediaFiles: [photo(1), photo(2)] });
    breakUploadOf(2);
    await expect(submit('escalate')).rejects.toThrow();
    await authClient.signInAnonymously();
    // The draft still belongs to the case of the first account. Under the new account the sending
    // keeps failing until leaveUnfinishedCases has run.
    await expect(submit('escalate')).rejects.toThrow();
    await leaveUnfinishedCases();
    await submit('escalate');
    const [first, second] = server.current.cases;
    // Photo 1 is not sent again: it stays in the first case, and the second case receives just
    // what was still missing.
    expect(server.current.attachments.filter(({ status }) => status === 'uploaded')).toMatchObject([
      { fileName: 'photo-1.jpg', caseId: first?.id },
      { fileName: 'photo-2.jpg', caseId: second?.id },
    ]);
    expect(await draft()).toMatchObject({ status: 'submitted', caseId: second?.id });
  });

  test('that had just begun to leave then arrives there too; a referral keeps its case', async () => {
    await confirm('escalate', { mediaFiles: [photo(1), photo(2)] });
    // Throws as soon as the server has a case, so the attempt ends after the case is made and
    // before a file is announced.
    const check = () => {
      if (server.current.cases.length > 0) throw new PrivacyDeleteSyncCancelledError();
    };
    await expect(submit('escalate', { check })).rejects.toThrow(PrivacyDeleteSyncCancelledError);
    await authClient.signInAnonymously();
    await leaveUnfinishedCases();
    await submit('escalate');
    const [, second] = server.current.cases;
    // Two entries, both in the second case, show that nothing had been announced in the first one.
    expect(server.current.attachments).toMatchObject([{ caseId: second?.id }, { caseId: second?.id }]);

    await confirm('referral', { selectedProvider: 'clinic', selectedChannel: 'call', mediaFiles: [photo(3)] });
    await submit('referral');
    const { caseId } = await draft();
    // Photo 3 never leaves with a referral, yet that doesn't make the case unfinished.
    await leaveUnfinishedCases();
    expect((await draft()).caseId).toBe(caseId);
  });

  test('to which a photo was added that is only saved for now keeps its case', async () => {
    await confirm('escalate', { mediaFiles: [photo(1)] });
    await submit('escalate');
    const { caseId, mediaFiles = [], pathwayConsent } = await draft();
    if (!pathwayConsent) throw new Error('no consent');
    // Photo 2 has not arrived, but its person agreed just to saving it. It must not count as a
    // file on its way, or the finished case would be given up.
    await draftStorage.saveDraft({
      id: ID,
      mediaFiles: [...mediaFiles, photo(2)],
      pathwayConsent: { ...pathwayConsent, agreedTo: 'save' },
    });
    await leaveUnfinishedCases();
    expect((await draft()).caseId).toBe(caseId);
  });

  test('whose case was still being made then arrives there, too', async () => {
    await confirm('escalate', { mediaFiles: [photo(1), photo(2)] });
    // The mock needs the real function: calling globalThis.fetch inside it would call the mock
    // again.
    const steady = globalThis.fetch;
    const watch = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
      const answer = await steady(input, init);
      // The path has to end in "/cases", so requests about something within a case pass by.
      if (init?.method === 'POST' && /\/cases$/.test(String(input))) {
        // Restored first, so that the requests of the new sign-in don't come through here and the
        // change of account happens once.
        watch.mockRestore();
        // The server has made the case, but submitCase doesn't have the answer yet. The draft
        // can't know the case id at this moment, so leaveUnfinishedCases has no id to let go of.
        await authClient.signInAnonymously();
        await leaveUnfinishedCases();
        await requireOwnedApiToken();
      }
      return answer;
    });
    // Whether this attempt fails doesn't matter; what counts is where the files are after the next
    // one.
    await submit('escalate').catch(() => {});
    await submit('escalate');
    const { caseId } = await draft();
    expect(server.current.attachments.map((file) => file.caseId)).toEqual([caseId, caseId]);
  });

  test('that was added on another phone, where a guest has another account, arrives in a case there', async () => {
    await confirm('escalate', { mediaFiles: [photo(1)] });
    await submit('escalate');
    const { mediaFiles = [] } = await draft();
    await authClient.signInAnonymously();
    // Photo 1 is already marked as uploaded, but in a case of the other account. Just photo 2 is
    // new.
    await confirm('escalate', { mediaFiles: [...mediaFiles, photo(2)] });
    // It takes two attempts under the new account: the first one is rejected, and the next one
    // delivers the file.
    await expect(submit('escalate')).rejects.toThrow(CaseEvidenceUploadError);
    await submit('escalate');
    expect(server.current.attachments.at(-1)).toMatchObject({ caseId: (await draft()).caseId, status: 'uploaded' });
  });

  test('that was kept back for a referral arrives when the report is escalated again, also from another account', async () => {
    await confirm('escalate', { mediaFiles: [photo(1), photo(2)] });
    breakUploadOf(2);
    await expect(submit('escalate')).rejects.toThrow(CaseEvidenceUploadError);
    // The failed upload left the report "queued", so the status is set back for the new choice.
    await confirm('referral', { status: 'draft', selectedProvider: 'clinic', selectedChannel: 'call' });
    await submit('referral');
    const { caseId: referral } = await draft();
    await authClient.signInAnonymously();
    await leaveUnfinishedCases();
    // The draft still holds both files, the second one not uploaded. What the referral kept back
    // has to be picked up from there.
    await confirm('escalate');
    await expect(submit('escalate')).rejects.toThrow(CaseEvidenceUploadError);
    await submit('escalate');
    const { caseId, earlierCases } = await draft();
    expect(server.current.attachments.at(-1)).toMatchObject({ caseId, status: 'uploaded' });
    // The exact comparison shows that the referral's case is kept aside when the escalation takes
    // over caseId, and that the first account's escalation is not listed.
    expect(earlierCases).toEqual([{ caseId: referral, pathway: 'referral' }]);
  });

  test('a file that the phone can tell nothing of keeps no other here', async () => {
    await confirm('escalate', { mediaFiles: [{ ...photo(1), uri: '' }, photo(2)] });
    // The phone throws here instead of answering that there is no such file. That has to count as
    // one failed file and not end the whole sending.
    phone.fail('files.info', new Error('URI is not absolute'), { when: (uri) => uri === '' });
    await expect(submit('escalate')).rejects.toThrow(CaseEvidenceUploadError);
    // The second file keeps its number although the first one never left.
    expect(names()).toEqual(['photo-2.jpg']);
  });

  test('one file that fails keeps none of the others, and alone is tried again', async () => {
    await confirm('escalate', { mediaFiles: [photo(1), photo(2), photo(3)] });
    breakUploadOf(2);
    // The failure is told after all files had their turn, which is why it carries a count.
    await expect(submit('escalate')).rejects.toMatchObject({ name: 'CaseEvidenceUploadError', failedCount: 1 });
    // The case id is stored although the attempt failed. Without it, the next attempt could not
    // add the missing file to the same case.
    expect(await draft()).toMatchObject({
      status: 'queued',
      caseId: server.current.cases[0]?.id,
      caseSubmissionError: 'One evidence item did not upload. The report is queued for retry.',
      mediaFiles: [{ uploadStatus: 'uploaded' }, { uploadStatus: 'failed' }, { uploadStatus: 'uploaded' }],
    });
    // The result lists what this attempt sent: one file, as the other two were marked as uploaded
    // before.
    expect((await submit('escalate')).attachments).toHaveLength(1);
    expect(await draft()).toMatchObject({
      status: 'submitted',
      mediaFiles: Array(3).fill({ uploadStatus: 'uploaded' }),
    });
    expect((await draft()).caseSubmissionError).toBeUndefined();
    // Sorted, because photo 2 arrives in the second attempt, after photo 3.
    expect(names().sort()).toEqual(['photo-1.jpg', 'photo-2.jpg', 'photo-3.jpg']);
    expect(server.current.cases).toHaveLength(1);
  });

  test.each([
    ['one that was cut off', { drop: true }, { status: 413 }, 'unreachable'],
    ['one for which the server has no time', { status: 503 }, { status: 400 }, 'busy'],
    ['one that may be taken next time', { status: 500 }, { status: 413 }, 'refused'],
  ])('%s is tried again by itself, also beside one that is refused', async (_what, passing, lasting, kind) => {
    await confirm('escalate', { mediaFiles: [photo(1), photo(2)] });
    // Both faults lie on the same path and work once, so each of the two files meets one of them.
    server.current.disturb({ path: '/storage/evidence', ...lasting, times: 1 });
    server.current.disturb({ path: '/storage/evidence', ...passing, times: 1 });
    // The kind decides what SendingRun does next. "unreachable" and "busy" don't raise the retry
    // count, "refused" does, and "too_large" would leave the report to its person. The fault that
    // may pass has to win, or the file that could still arrive would wait for nothing.
    await expect(submit('escalate')).rejects.toMatchObject({ failedCount: 2, kind });
  });

  test('the smallest goes first, under the number of its place in the report', async () => {
    // The places one, two and three get 30, 10 and 20 bytes, the true lengths of these files.
    const mediaFiles = [photo(3), photo(1), photo(2)].map((file, index) => ({
      ...file,
      size: [30, 10, 20][index] ?? 0,
    }));
    await confirm('escalate', { mediaFiles });
    await submit('escalate');
    // By size the order is 10, 20, 30 bytes, which are the places two, three and one. The names
    // follow the place, not the order of leaving.
    expect(names()).toEqual(['photo-2.jpg', 'photo-3.jpg', 'photo-1.jpg']);
  });

  test('what arrived without an answer is not sent a second time', async () => {
    await confirm('escalate', { mediaFiles: [photo(1)] });
    // Bound to its object, because the mock calls it as a plain function.
    const update = draftStorage.updateExistingDraft.bind(draftStorage);
    // The app is closed just before it notes the upload.
    const closing = jest.spyOn(draftStorage, 'updateExistingDraft').mockImplementation(async (id, change) => {
      // Until the file has arrived, changes are stored as usual, so the case is noted. From then
      // on every change fails, and the phone never learns of the upload.
      if (names().length > 0) throw new Error('closed');
      return update(id, change);
    });
    // The storage error is found as the cause of the one that submit throws.
    await expect(submit('escalate')).rejects.toMatchObject({ cause: new Error('closed') });
    closing.mockRestore();
    await submit('escalate');
    expect(names()).toEqual(['photo-1.jpg']);
  });

  test('the server may write the upload method in small letters', async () => {
    await confirm('escalate', { mediaFiles: [photo(1)] });
    const steady = globalThis.fetch;
    const told = jest.spyOn(globalThis, 'fetch').mockImplementation(async (url, init) => {
      const answer = await steady(url, init);
      if (!String(url).endsWith('/evidence')) return answer;
      // A response body can be read just once, so the caller needs a new Response built from what
      // was read here.
      const reply = await answer.json();
      return Response.json({ ...reply, upload: { ...reply.upload, method: 'post' } });
    });
    await submit('escalate');
    told.mockRestore();
    expect(names()).toEqual(['photo-1.jpg']);
  });

  test('one on a slow line is not cut off, however long it takes', async () => {
    await confirm('escalate', { mediaFiles: [photo(1)] });
    // Kept so that the mock can set real timers. It shortens those above 60 seconds to 300 ms and
    // leaves the others alone.
    const later = globalThis.setTimeout;
    const hurried = jest
      .spyOn(globalThis, 'setTimeout')
      .mockImplementation(((work: () => void, ms = 0) => later(work, ms > 60_000 ? 300 : ms)) as typeof setTimeout);
    // The upload takes 1000 ms, longer than the shortened 300 ms. A time limit of more than a
    // minute on it would therefore strike here and fail the test.
    server.current.disturb({ path: '/storage/evidence', delay: 1000, times: 1 });
    // Restored after a failure as well, so that later tests don't run with shortened timers.
    await submit('escalate').finally(() => hurried.mockRestore());
    expect(names()).toEqual(['photo-1.jpg']);
  });

  test('edits and removals made meanwhile stay', async () => {
    await confirm('escalate', { mediaFiles: [photo(1), photo(2)] });
    let checks = 0;
    // Uses the checks of the sending as a clock: on the sixth one, photo 2 is removed and photo 1
    // gets a description. A check added to or taken from submitCase moves this edit to another
    // step, so the number may have to be adapted.
    const check = async () => {
      checks += 1;
      if (checks !== 6) return;
      const [first] = (await draft()).mediaFiles ?? [];
      if (first) await draftStorage.saveDraft({ id: ID, mediaFiles: [{ ...first, description: 'On the bus' }] });
    };
    await submit('escalate', { check });
    // The comparison includes the length of the list, so it also fails if noting an upload brings
    // the removed photo 2 back.
    expect((await draft()).mediaFiles).toMatchObject([
      { id: 'photo-1', description: 'On the bus', uploadStatus: 'uploaded' },
    ]);
  });

  test.each<[string, (consent: string) => Promise<unknown>]>([
    ['removed from the report', () => draftStorage.saveDraft({ id: ID, mediaFiles: [] })],
    ['whose consent is withdrawn', (consent) => withdrawConsent(consent)],
  ])('a file %s while it is announced stays on the phone, and so do the next ones', async (_what, takeBack) => {
    const consent = await confirm('escalate', { mediaFiles: [photo(1), photo(2)] });
    // Ties the consent to exactly this content. Without the fingerprint, removing a file would not
    // outdate it.
    await draftStorage.saveDraft({ id: ID, consentedReport: fingerprintReport(await draft()) });
    // The slash at the end matters: the delay meets a request within a case, here the announcement
    // of the first file, and not the one that makes the case.
    server.current.disturb({ path: '/api/cases/', delay: 300, times: 1 });
    const sending = submit('escalate');
    // A disturbance leaves the list when a request meets it. From here on the announcement is
    // under way, and the change has up to 300 ms to come before the answer.
    await waitFor(() => expect(server.current.disturbances).toEqual([]));
    await takeBack(consent);
    await expect(sending).rejects.toThrow(ConsentOutdatedError);
    // One entry, still pending: the content of the first file never left, and the second file was
    // not even announced.
    expect(server.current.attachments.map(({ status }) => status)).toEqual(['pending']);
  });

  test('that lies on another phone keeps nothing waiting, and the others keep their numbers', async () => {
    const away = { ...photo(1), uri: 'file:///nowhere.jpg', fileName: 'seat.jpg' };
    await confirm('escalate', { mediaFiles: [away, photo(2)] });
    await submit('escalate');
    expect(names()).toEqual(['photo-2.jpg']);
    // The list of evidence in the case names just the file that can be sent, so nobody there waits
    // for the other one.
    expect(server.current.cases[0]?.summary).toMatchObject({
      workflow: { submission: { packet: { evidenceManifest: [{ id: 'photo-2' }] } } },
    });
    // With an empty queue and nothing being sent, the state comes from the draft alone.
    const state = getReportState(await draft(), { items: [], sendingDraftId: null });
    // One of one: the absent file doesn't count among "all", or the report would look incomplete
    // for good. It is named in the sentence instead.
    expect(state).toMatchObject({ kind: 'arrived', arrived: { files: { arrived: 1, all: 1 } } });
    expect(describeReportState(state).sentence).toBe('Sent to KoraLune. Not on this phone, so not sent: seat.jpg.');
  });

  test.each<[string, Partial<EvidenceMediaFile>]>([
    ['another size than noted', { size: 3 }],
    ['an unfinished treatment', { privacyStatus: { faceBlur: { status: 'processing', reason: '' } } as never }],
  ])('%s announces nothing to the server', async (_what, change) => {
    const privacySettings = { blurFaces: true, removeMetadata: false, encryptFiles: false };
    await confirm('escalate', { mediaFiles: [{ ...photo(1), ...change }], privacySettings });
    await expect(submit('escalate')).rejects.toThrow(CaseEvidenceUploadError);
    // Not even a pending entry: the file is examined on the phone before the server hears of it.
    expect(server.current.attachments).toEqual([]);
  });
});

describe('what is sent', () => {
  const selection = { selectedProvider: 'clinic', selectedChannel: 'call' } as const;

  test('a referral tells as little as the brief allows, and no evidence', async () => {
    // Together these are 16 different categories, a to p, with b given twice. The brief takes b
    // once and stops after twelve, at l.
    const recordId = await confirm('referral', {
      ...selection,
      mediaFiles: [photo(1)],
      patterns: ['a', 'b'],
      customTags: ['b', ...'cdefghijklmnop'],
      location: { type: 'bus', address: 'Secret Street' },
    });
    await submit('referral');
    const [sent] = server.current.cases;
    expect(sent).toMatchObject({ idempotencyKey: recordId, status: 'submitted' });
    // Compared as a whole, so a further field, such as the address or the evidence, would fail the
    // test.
    expect(sent?.summary.workflow).toEqual({
      schemaVersion: '1.0',
      workflowType: 'referral',
      providerId: 'clinic',
      channel: 'call',
      supportBrief: {
        included: true,
        selectedFields: ['incident_categories', 'location_type'],
        incidentCategories: [...'abcdefghijkl'],
        locationType: 'bus',
      },
    });
    expect([server.current.attachments, (await draft()).status]).toEqual([[], 'submitted']);
  });

  test('a referral of which nothing may be told leaves without a brief', async () => {
    // None of these three yields a field: no category is left, and neither this type of place nor
    // an isOngoing of false is passed on.
    await confirm('referral', { ...selection, patterns: [], location: { type: 'general_area' }, isOngoing: false });
    await submit('referral');
    const workflow = server.current.cases[0]?.summary.workflow;
    expect(workflow).toMatchObject({ supportBrief: { included: false, selectedFields: [] } });
  });

  test.each<[string, Partial<ReportDraft>, string]>([
    ['no channel', { selectedProvider: 'clinic' }, 'A selected provider and channel are required'],
    ['a partner without an agreement', { selectedProvider: 'omvera' }, 'Confirm sharing with OMVERA again'],
  ])('a referral with %s is not sent', async (_what, fields, message) => {
    await confirm('referral', fields);
    await expect(submit('referral')).rejects.toThrow(message);
    expect(server.current.cases).toEqual([]);
  });

  test('only with the consent for this very way, and as long as it stands', async () => {
    const recordId = await confirm('referral', selection);
    await expect(submit('escalate')).rejects.toThrow('A current pathway-specific consent checkpoint is required');
    await withdrawConsent(recordId);
    await expect(submit('referral')).rejects.toThrow(ConsentOutdatedError);
    // Recording a consent works without an account, so confirm succeeds below and it is the
    // sending that fails.
    await authClient.signOut();
    await confirm('referral', selection);
    await expect(submit('referral')).rejects.toThrow('User is not authenticated');
    expect(server.current.cases).toEqual([]);
  });

  test('each next step has a case of its own, and keeps it', async () => {
    const fields = { ...selection, mediaFiles: [photo(1)] };
    await confirm('referral', fields);
    await submit('referral');
    await confirm('escalate');
    await submit('escalate');
    const { cases } = server.current;
    expect([cases.map(({ pathway }) => pathway), names()]).toEqual([['referral', 'escalation'], ['photo-1.jpg']]);
    expect(await draft()).toMatchObject({ caseId: cases[1]?.id, casePathway: 'escalate' });
    await confirm('referral');
    await submit('referral');
    // Back on the first way, the report finds its earlier case again instead of getting a third
    // one.
    expect([cases.length, (await draft()).caseId]).toEqual([2, cases[0]?.id]);
    await confirm('escalate');
    await submit('escalate');
    // Neither a case nor the photo is sent twice, however often the person changes between the two
    // ways.
    expect([cases.length, names()]).toEqual([2, ['photo-1.jpg']]);
  });

  test('a report says that it may have a case until an answer comes', async () => {
    const consent = await confirm('escalate');
    server.current.disturb({ path: '/api/cases', drop: true, times: 1 });
    await expect(submit('escalate')).rejects.toThrow();
    // Without an answer the phone can't tell whether a case exists. It keeps the consent under
    // which the request left, so that the question stays open.
    expect((await draft()).unansweredConsentId).toBe(consent);
    // Changed and agreed to anew: a refusal of the new version says nothing about the first.
    await confirm('escalate', { incidentDescription: 'More' });
    server.current.disturb({ path: '/api/cases', status: 400, times: 1 });
    await expect(submit('escalate')).rejects.toThrow();
    expect((await draft()).unansweredConsentId).toBe(consent);
    await submit('escalate');
    expect((await draft()).unansweredConsentId).toBeUndefined();
  });

  test('a server that takes no requests for now says nothing about the answer that was lost before', async () => {
    const consent = await confirm('escalate');
    server.current.disturb({ path: '/api/cases', status: 429, times: 1 });
    await expect(submit('escalate')).rejects.toThrow();
    // The server did answer here, and it took nothing, so no doubt arises.
    expect((await draft()).unansweredConsentId).toBeUndefined();
    server.current.disturb({ path: '/api/cases', drop: true, times: 1 });
    await expect(submit('escalate')).rejects.toThrow();
    server.current.disturb({ path: '/api/cases', status: 429, times: 1 });
    await expect(submit('escalate')).rejects.toThrow();
    // The same answer after a lost one must not clear the note: it refuses this request but
    // doesn't tell what became of the one before.
    expect((await draft()).unansweredConsentId).toBe(consent);
  });

  test('not while it is edited again, nor after it was changed', async () => {
    await confirm('escalate', { incidentDescription: 'He blocked the door.' });
    await draftStorage.saveDraft({ id: ID, consentedReport: fingerprintReport(await draft()) });
    // The content still matches the fingerprint; the step alone says that the report is being
    // edited, and that is enough to hold it back.
    await draftStorage.saveDraft({ id: ID, currentStep: 'ConsentGate' });
    await expect(submit('escalate')).rejects.toThrow(ConsentOutdatedError);
    await draftStorage.saveDraft({ id: ID, currentStep: 'completed', incidentDescription: 'He blocked both doors.' });
    await expect(submit('escalate')).rejects.toThrow(ConsentOutdatedError);
    expect(server.current.cases).toEqual([]);
    // The fingerprint depends on the content, not on the time of a change. With the old words
    // back, the same consent holds again.
    await draftStorage.saveDraft({ id: ID, incidentDescription: 'He blocked the door.' });
    await submit('escalate');
    expect(server.current.cases).toHaveLength(1);
  });

  test('arrived is what the server has a case for, however little it tells about it', async () => {
    await confirm('escalate');
    const now = new Date().toISOString();
    // Just an id and two times, without status or pathway, so the arrival can't be made to depend
    // on those.
    const body = { case: { id: 'case-1', created_at: now, updated_at: now } };
    server.current.disturb({ path: '/api/cases', status: 201, body, times: 1 });
    await submit('escalate');
    expect(await draft()).toMatchObject({ status: 'submitted', caseId: 'case-1' });
  });

  test('a private report only changes its status, a map report cannot be sent', async () => {
    await confirm('save-private');
    await submit('save-private');
    expect((await draft()).status).toBe('submitted');
    await expect(submit('anonymous-map')).rejects.toThrow('Anonymous map submission is unavailable');
  });
});

describe('a report that is gone', () => {
  test.each<[string, () => Promise<unknown>, unknown]>([
    ['deleted', () => draftStorage.deleteDraft(ID), null],
    ['closed', () => draftStorage.saveDraft({ id: ID, status: 'closed' }), { status: 'closed' }],
  ])('%s before the case is made, it is not sent', async (_what, remove, left) => {
    await confirm('escalate');
    const stored = await draft();
    await remove();
    // Called directly with the copy read before, since submit would read the draft again and fail
    // on the deleted one with "no draft".
    await expect(submitCase({ draft: stored, pathway: 'escalate' })).rejects.toThrow(ReportGoneError);
    expect(server.current.cases).toEqual([]);
    if (left) expect(await draft()).toMatchObject(left);
    else expect(await draftStorage.getAllDrafts()).toEqual([]);
  });

  test('deleted while a file is on its way, the rest of the file stays here', async () => {
    await confirm('escalate', { mediaFiles: [photo(1), photo(2)] });
    const repeat = globalThis.setInterval;
    // Every interval runs each 50 ms, so that the deletion is noticed quickly while the file is on
    // its way.
    const hurried = jest
      .spyOn(globalThis, 'setInterval')
      .mockImplementation(((work: () => void) => repeat(work, 50)) as typeof setInterval);
    server.current.disturb({ path: '/storage/evidence', delay: 4000, times: 1 });
    const start = Date.now();
    const sending = submit('escalate');
    await waitFor(() => expect(server.current.disturbances).toEqual([]));
    await draftStorage.deleteDraft(ID);
    await expect(sending).rejects.toThrow(ReportGoneError);
    hurried.mockRestore();
    // The server would take 4000 ms for the file. An end before 3500 ms shows that the upload was
    // broken off and not waited for.
    expect(Date.now() - start).toBeLessThan(3500);
    expect(server.current.attachments.map(({ status }) => status)).toEqual(['pending']);
  });

  test('deleted while its case is made, it never comes back', async () => {
    await confirm('escalate', { mediaFiles: [photo(1)] });
    server.current.disturb({ path: '/api/cases', delay: 200, times: 1 });
    const sending = submit('escalate');
    // Falls into the middle of the 200 ms that the server takes, so the request has left and its
    // answer is still to come.
    setTimeout(() => void draftStorage.deleteDraft(ID), 100);
    await expect(sending).rejects.toThrow(ReportGoneError);
    // Noting the new case must not write the draft back, and no file may be announced for it.
    expect([await draftStorage.getAllDrafts(), server.current.attachments]).toEqual([[], []]);
  });
});

describe('sharing with a partner', () => {
  const wish: PartnerSharing = {
    partnerStableId: 'omvera',
    requested: true,
    callback: { requested: true, phoneNumber: '+254712345678' },
  };
  // The agreement belongs to the pathway. A partner without one is refused with the request to
  // confirm the sharing again.
  const share = () => confirm('escalate', { partnerSharing: withPartnerConsentAgreement(wish, 'escalate') });
  // Purposes that the server holds as granted at this moment; withdrawn ones drop out. With a call
  // there are two, "partner_follow_up" and "partner_callback".
  const granted = () =>
    server.current.consents.filter(({ status }) => status === 'granted').map(({ purpose }) => purpose);
  const partnerSees = () => seenByPartner(server.current, 'omvera');
  const toldOfContact = () =>
    server.current.cases.map(
      ({ summary: { workflow } }) => (workflow as unknown as EscalationWorkflow).submission.packet.contact.label,
    );

  test('the partner gets the report and the number, and the phone keeps only the reference', async () => {
    await share();
    const { partnerSharing } = await submit('escalate');
    expect(partnerSharing).toMatchObject({ status: 'routed', partnerStatus: 'new', callbackShared: true });
    expect(partnerSees()).toMatchObject([{ callbackNumber: '+254712345678' }]);
    expect(toldOfContact()).toEqual(['Follow-up call requested']);
    const stored = (await draft()).partnerSharing;
    expect(stored).toMatchObject({ outcome: { status: 'routed', reference: partnerSees()[0]?.reference } });
    // Once the partner has the number, the phone has no more use for it and drops it.
    expect(stored?.callback?.phoneNumber).toBeUndefined();
    // Sending again gives the same outcome without the number, and adds neither a consent nor a
    // notice.
    expect((await submit('escalate')).partnerSharing).toEqual(partnerSharing);
    expect([granted().length, notices]).toEqual([2, []]);
  });

  test.each<[string, Partial<typeof server.current.partners>, string, string[], string]>([
    ['is out of reach', { isReachable: false }, 'unavailable', [], 'warning'],
    ['calls nobody back for now', { takesCallbacks: false }, 'routed', ['partner_follow_up'], 'warning'],
  ])('a partner who %s', async (_what, desk, status, consents, variant) => {
    await share();
    Object.assign(server.current.partners, desk);
    const { partnerSharing } = await submit('escalate');
    expect(partnerSharing.status).toBe(status);
    // The case is made either way. An absent partner costs both consents; one who just can't call
    // back costs the one for the call, and the report is still shared.
    expect([server.current.cases.length, granted(), notices.map((notice) => notice.variant)]).toEqual([
      1,
      consents,
      [variant],
    ]);
    expect((await draft()).partnerSharing?.outcome?.status).toBe(status);
    // The number goes from the phone also when nobody received it.
    expect((await draft()).partnerSharing?.callback).toBeUndefined();
    expect(toldOfContact()).toEqual(['No follow-up contact requested']);
  });

  test('a partner who takes no reports: nothing is sent before the person has decided', async () => {
    await share();
    server.current.partners.isAccepting = false;
    await expect(submit('escalate')).rejects.toThrow(PartnerRoutingConflictError);
    expect([server.current.cases, granted()]).toEqual([[], []]);
    expect(await draft()).toMatchObject({
      caseSubmissionError: expect.stringContaining('OMVERA is not accepting new reports'),
      partnerSharing: { outcome: { status: 'needs_confirmation', reason: 'partner_not_accepting' } },
    });
    // That the partner is back is not enough: the stored outcome still asks for the person's
    // decision, so nothing is sent and the reason stays.
    server.current.partners.isAccepting = true;
    await expect(submit('escalate')).rejects.toThrow('Confirm sharing with OMVERA again');
    expect(server.current.cases).toEqual([]);
    expect((await draft()).partnerSharing?.outcome).toMatchObject({ reason: 'partner_not_accepting' });
    // Who turns the partner down on the review still confirms the report there.
    await declineSharing(await draft(), 'escalate');
    // SendingRun blocks a report with this error as "needs_consent", which normal runs skip until
    // its person has confirmed it.
    await expect(submit('escalate')).rejects.toThrow(ConsentOutdatedError);
    expect(server.current.cases).toEqual([]);
  });

  test('a referral for a partner who is out of reach: nothing has left, and the person hears why', async () => {
    const partnerSharing = withPartnerConsentAgreement({ partnerStableId: 'omvera', requested: true }, 'referral');
    await confirm('referral', { selectedProvider: 'omvera', partnerSharing });
    // An escalation would go on without the partner. A referral has nobody else to go to, so the
    // same fault stops it before a case is made.
    server.current.partners.isReachable = false;
    await expect(submit('referral')).rejects.toThrow('OMVERA is not accepting new reports');
    expect([server.current.cases, granted()]).toEqual([[], []]);
    const { unansweredConsentId, partnerSharing: left } = await draft();
    expect(left?.outcome).toMatchObject({ reason: 'partner_not_accepting' });
    // The server answered that it took nothing, so no doubt about a case may remain.
    expect(unansweredConsentId).toBeUndefined();
  });

  test('consents are released even when the answer to the report was lost', async () => {
    await share();
    server.current.partners.isReachable = false;
    // The second attempt, without the partner, is the one that breaks off.
    const details = { reason: 'partner_unavailable' };
    server.current.disturb({ path: '/api/cases', drop: true, times: 1 });
    // The first request has to meet this answer, and the repeated one without the partner is then
    // dropped, although the two are planted the other way round.
    server.current.disturb({ path: '/api/cases', status: 503, body: { details }, times: 1 });
    await expect(submit('escalate')).rejects.toThrow();
    // Both consents are still held, because the attempt broke off before an answer settled that
    // the partner has nothing. The next attempt has to release them.
    expect(granted()).toHaveLength(2);
    expect(await submit('escalate')).toMatchObject({ partnerSharing: { status: 'unavailable' } });
    expect([granted(), server.current.cases.length]).toEqual([[], 1]);
    // Neither the callback with its number nor the follow-up consent is left; the outcome is all
    // that was added to the wish.
    expect(Object.keys((await draft()).partnerSharing ?? {}).sort()).toEqual([
      'outcome',
      'partnerStableId',
      'requested',
    ]);
  });

  test.each<[string, () => Promise<unknown>, string, string[]]>([
    [
      'its person said "no" since',
      async () => declineSharing(await draft(), 'escalate'),
      'OMVERA can no longer see this report.',
      [],
    ],
    [
      'it is out of reach by then',
      async () => {
        const details = { reason: 'partner_unavailable' };
        server.current.disturb({ path: '/api/cases', status: 503, body: { details }, times: 1 });
      },
      'Sent to KoraLune. OMVERA will see it in their secure dashboard.',
      ['partner_follow_up', 'partner_callback'],
    ],
  ])('a partner that took a report without an answer is known, though %s', async (_what, change, told, consents) => {
    await share();
    // Unlike "drop", this lets the server do its work and loses just the answer: the case exists,
    // with a reference for the partner, and the phone doesn't know it.
    server.current.disturb({ path: '/api/cases', lose: true, times: 1 });
    await expect(submit('escalate')).rejects.toThrow();
    await change();
    await submit('escalate');
    const { partnerSharing: sharing } = await draft();
    // Remains "routed" even after a "no", because the partner did receive the report. The sentence
    // shown to the person then tells whether the partner can still see it.
    expect(sharing?.outcome).toMatchObject({
      status: 'routed',
      reference: server.current.cases[0]?.partner?.reference,
    });
    expect(buildSubmissionConfirmationCopy({ isOffline: false, sharing }).subtitle).toContain(told);
    expect([sharing?.callback?.phoneNumber, granted(), notices]).toEqual([undefined, consents, []]);
  });

  test.each<[string, () => Promise<unknown>, Partial<PartnerSharing>]>([
    [
      'withdrawn, though the server has not heard of it',
      async () => {
        // The server refuses the withdrawal, so its own record still says "granted". The note on
        // the phone has to be enough to keep the partner out.
        server.current.disturb({ path: '/api/privacy/consents/', status: 503, times: 1 });
        const id = (await draft()).partnerSharing?.followUpConsent?.recordId ?? '';
        await withdrawConsentFromPrivacySettings(id).catch(() => {});
      },
      { requested: true, withdrawnAt: expect.any(String) },
    ],
    [
      'turned off on the review',
      () => draftStorage.saveDraft({ id: ID, partnerSharing: { partnerStableId: 'omvera', requested: false } }),
      { requested: false },
    ],
  ])('sharing %s while the consents are made: the partner gets nothing', async (_what, takeBack, left) => {
    await share();
    // True once the first consent has its record in the draft. The second one is delayed as well,
    // so the change falls between the two.
    const isHeld = async () => (await draft()).partnerSharing?.followUpConsent?.recordId !== undefined;
    server.current.disturb({ path: '/api/privacy/consents', delay: 300, times: 2 });
    const sending = submit('escalate');
    await waitFor(async () => expect(await isHeld()).toBe(true));
    await takeBack();
    await sending;
    // The report itself still arrives, and the consent that had been made already is released
    // again.
    expect([server.current.cases.length, partnerSees(), granted()]).toEqual([1, [], []]);
    expect((await draft()).partnerSharing).toMatchObject(left);
  });

  test('sharing turned off before the first consent is made: the report goes without the partner at once', async () => {
    await share();
    server.current.disturb({ path: '/api/privacy/consents', delay: 300, times: 1 });
    const sending = submit('escalate');
    // The request for the first consent is under way but not answered, so no record exists yet
    // that could be withdrawn.
    await waitFor(() => expect(server.current.disturbances).toEqual([]));
    await draftStorage.saveDraft({ id: ID, partnerSharing: { partnerStableId: 'omvera', requested: false } });
    await sending;
    expect([server.current.cases.length, partnerSees(), granted()]).toEqual([1, [], []]);
    expect((await draft()).partnerSharing).toMatchObject({ requested: false });
  });

  test.each([
    ['calls nobody back for now', { takesCallbacks: false }],
    ['takes it', {}],
  ])('sharing turned off while a partner who %s is asked: the partner sees nothing', async (_what, desk) => {
    await share();
    Object.assign(server.current.partners, desk);
    server.current.disturb({ path: '/api/cases', delay: 300, times: 1 });
    const sending = submit('escalate');
    await waitFor(() => expect(server.current.disturbances).toEqual([]));
    await draftStorage.saveDraft({ id: ID, partnerSharing: { partnerStableId: 'omvera', requested: false } });
    await sending;
    // Even the partner who takes it ends up without access, since the sending looks at the wish
    // again after the answer and releases the consents.
    expect([server.current.cases.length, partnerSees(), granted()]).toEqual([1, [], []]);
    // Either trace will do: the wish as it was saved here, or the note that the sharing was
    // withdrawn.
    const left = (await draft()).partnerSharing;
    expect(left?.requested === false || left?.withdrawnAt !== undefined).toBe(true);
  });

  test.each([
    ['the consents are made', '/api/privacy/consents', 'No follow-up contact requested'],
    // The request had left already, with the number and this label.
    ['the partner is asked', '/api/cases', 'Follow-up call requested'],
  ])('a call that is switched off while %s: the partner can not use the number', async (_what, path, told) => {
    await share();
    server.current.disturb({ path, delay: 300, times: 1 });
    const sending = submit('escalate');
    await waitFor(() => expect(server.current.disturbances).toEqual([]));
    // Removes just the callback and leaves the rest of the sharing as it is stored at that moment,
    // including a consent record that the sending has added meanwhile.
    await draftStorage.updateExistingDraft(ID, ({ partnerSharing: { callback: _, ...others } = wish }) => ({
      partnerSharing: others,
    }));
    await sending;
    // The report stays with the partner; just the number and the consent for the call are gone.
    expect([partnerSees(), granted()]).toEqual([
      [expect.objectContaining({ callbackNumber: undefined })],
      ['partner_follow_up'],
    ]);
    const { callback } = (await draft()).partnerSharing ?? {};
    // Depending on how far the sending was, the callback is missing altogether or is kept with a
    // note that it was withdrawn.
    expect(callback === undefined || callback.withdrawnAt !== undefined).toBe(true);
    expect(toldOfContact()).toEqual([told]);
  });

  test('a call that was taken back while the report waits: KoraLune gets the exact place, as without a partner', async () => {
    await share();
    // Can be added after the agreement without outdating it, because share stores no fingerprint.
    await draftStorage.saveDraft({ id: ID, location: { coordinates: { latitude: -1.28654, longitude: 36.82512 } } });
    server.current.disturb({ path: '/api/cases', drop: true, times: 1 });
    await expect(submit('escalate')).rejects.toThrow();
    // Takes back just the consent for the call, and yet the partner gets nothing of the report
    // afterwards.
    await withdrawConsentFromPrivacySettings((await draft()).partnerSharing?.callback?.consent?.recordId ?? '');
    await submit('escalate');
    expect([partnerSees(), toldOfContact()]).toEqual([[], ['No follow-up contact requested']]);
    // All five decimals are there, as the report now goes to nobody else.
    expect(JSON.stringify(server.current.cases[0]?.summary)).toContain('Coordinates: -1.28654, 36.82512');
  });

  test('deleted while a partner takes it, the partner does not keep it', async () => {
    await share();
    server.current.disturb({ path: '/api/cases', delay: 300, times: 1 });
    const sending = submit('escalate');
    await waitFor(() => expect(server.current.disturbances).toEqual([]));
    await draftStorage.deleteDraft(ID);
    // The draft is gone, so the sending can't note anything in it. It still has to release the
    // consents before it ends, or the partner would keep access to the report.
    await expect(sending).rejects.toThrow(ReportGoneError);
    expect([partnerSees(), granted()]).toEqual([[], []]);
  });

  test('a consent withdrawn before the sending keeps the report from the partner', async () => {
    await share();
    const sharing = (await draft()).partnerSharing as PartnerSharing;
    await requireOwnedApiToken();
    // Makes the consent records ahead of the sending, so that one can be withdrawn before submit
    // begins.
    const held = await ensurePartnerConsentRecords({ draftId: ID, sharing, pathway: 'escalate' });
    await withdrawConsent(held.followUpConsent?.recordId ?? '');
    expect((await submit('escalate')).partnerSharing).toEqual({ status: 'withdrawn' });
    // The consent for the call was not withdrawn by hand, but it is released with the other one.
    // The person gets an "info", not the "warning" that a partner's trouble brings.
    expect([partnerSees(), granted(), notices.map(({ variant }) => variant)]).toEqual([[], [], ['info']]);
    expect((await draft()).partnerSharing?.withdrawnAt).toBeDefined();
  });
});
