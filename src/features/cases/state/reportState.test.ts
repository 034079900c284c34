/*
 * Fixes what is told of a report for a given draft and queue, from the bare state through its
 * words to what the list shows. Small builders make a consent, a queue item and a photo, and each
 * test spreads them over `base`, a completed escalation that is never changed itself. The queue is
 * handed over as a plain view: its items, and the id of the draft being sent just now. The large
 * table checks states; the tests after it check the sentences, labels and buttons that follow from
 * them.
 */
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import type { SyncQueueItem } from '../syncQueueItem';
import { describeReportState } from './describeReportState';
import { presentReport } from './presentReport';
import { getReportState, isUnsent, staysOnPhone } from './reportState';

/**
 * It has no consent, case, file or `status`, so whatever a test expects beyond a finished
 * escalation must come from its own changes.
 */
const base: ReportDraft = {
  id: 'draft-1',
  createdAt: new Date(0),
  updatedAt: new Date(0),
  currentStep: 'completed',
  selectedPathway: 'escalate',
};
/**
 * Returns a piece of a draft to be spread. Spreading is shallow, so a row that adds `withdrawnAt`
 * or `isToBeQueued` has to spread the inner `pathwayConsent` again, or the other fields would be
 * lost. The `recordId` 'c' is the one that `unansweredConsentId` names in the cases of a lost
 * answer.
 */
const consent = (agreedTo: 'send' | 'save', pathway: 'referral' | 'escalate' = 'escalate') => ({
  pathwayConsent: {
    recordId: 'c',
    purpose: 'pathway_submission' as const,
    version: '1',
    pathway,
    grantedAt: '',
    agreedTo,
  },
});
/**
 * Its `draftId` equals the id of `base`, which ties the item to the draft. A change replaces
 * `data` as a whole, so the referral rows repeat the `draftId`.
 */
const waits = (change: Partial<SyncQueueItem> = {}): SyncQueueItem => ({
  id: 'submit_1',
  type: 'submit',
  data: { draftId: 'draft-1', pathway: 'escalate' },
  retryCount: 0,
  maxRetries: 3,
  timestamp: new Date(0),
  ...change,
});
/**
 * An uploaded photo gets an `attachmentId` as well; otherwise both fields are absent, not
 * `undefined`. One of each makes the "1 of 2" that many cases expect. The cast lets this partial
 * object pass as a media file.
 */
const photo = (uploadStatus?: 'uploaded') =>
  ({
    ...{ id: 'p', type: 'photo', uri: '', fileName: '', size: 1, timestamp: new Date(0) },
    ...(uploadStatus && { uploadStatus, attachmentId: 'x' }),
  }) as never;

// Each row holds a name, the changes to `base`, the queue item or `null`, and the part of the
// state that matters. Neighbouring rows often differ in one thing: with nothing queued, a consent
// to `'save'` leaves the report `on_phone`, while a consent to `'send'` makes it `not_sent`. Once
// the server has a case, missing files alone set `onlyFiles`, and a new next step can turn waiting
// files into `replaced`.
test.each<[string, Partial<ReportDraft>, SyncQueueItem | null, object]>([
  ['being written', { currentStep: 'WhereWhen' }, null, { kind: 'on_phone', because: 'writing' }],
  ['saved privately', { selectedPathway: 'save-private' }, null, { kind: 'on_phone', because: 'private' }],
  ['agreed while sending was off', consent('save'), null, { kind: 'on_phone', because: 'only_saving_agreed' }],
  ['agreed to, but never queued', consent('send'), null, { kind: 'not_sent' }],
  ['agreed to, then changed again', { ...consent('send'), currentStep: 'WhereWhen' }, null, { kind: 'on_phone' }],
  ['queued', consent('send'), waits(), { kind: 'waiting' }],
  ['without a network', consent('send'), waits({ blockedReason: 'retry_pending' }), { kind: 'waiting' }],
  [
    'refused three times',
    consent('send'),
    waits({ blockedReason: 'max_retries', retryCount: 3 }),
    { kind: 'held_back', why: 'failed', remedy: 'try_again' },
  ],
  [
    'changed while it waits',
    { ...consent('send'), consentedReport: 'another' },
    waits(),
    { kind: 'held_back', why: 'changed', remedy: 'review' },
  ],
  [
    'replaced by another next step while the rest of its files waits',
    { ...consent('save'), status: 'submitted', caseId: 'k', casePathway: 'escalate', mediaFiles: [photo()] },
    waits(),
    { kind: 'held_back', why: 'changed', remedy: 'review' },
  ],
  [
    'some of whose files wait when another next step is chosen',
    {
      ...consent('save'),
      selectedPathway: 'referral',
      caseId: 'k',
      casePathway: 'escalate',
      mediaFiles: [photo('uploaded'), photo()],
    },
    waits(),
    { kind: 'held_back', why: 'replaced', remedy: 'review', onlyFiles: true },
  ],
  ['closed while it waits', { ...consent('send'), status: 'closed' }, waits(), { kind: 'on_phone', because: 'closed' }],
  [
    'arrived with half its files, and the rest waits',
    { ...consent('send'), caseId: 'k', casePathway: 'escalate', mediaFiles: [photo('uploaded'), photo()] },
    waits(),
    { kind: 'waiting', arrived: { caseId: 'k', pathway: 'escalate', files: { arrived: 1, all: 2 } } },
  ],
  [
    'arrived',
    { ...consent('send'), caseId: 'k', casePathway: 'escalate' },
    null,
    { kind: 'arrived', arrived: { caseId: 'k', pathway: 'escalate' } },
  ],
  [
    'arrived as a referral, then escalated, but that was never queued',
    { ...consent('send'), caseId: 'k', casePathway: 'referral' },
    null,
    { kind: 'not_sent', arrived: { caseId: 'k', pathway: 'referral' } },
  ],
  [
    'to which a file came after it was sent',
    {
      ...consent('send'),
      consentedReport: 'without the file',
      caseId: 'k',
      casePathway: 'escalate',
      mediaFiles: [photo('uploaded'), photo()],
    },
    null,
    { kind: 'not_sent', onlyFiles: true, arrived: { caseId: 'k', files: { arrived: 1, all: 2 } } },
  ],
  [
    'whose last files its person agreed to just now',
    {
      pathwayConsent: { ...consent('send').pathwayConsent, isToBeQueued: true },
      caseId: 'k',
      mediaFiles: [photo('uploaded'), photo()],
    },
    null,
    { kind: 'waiting', onlyFiles: true },
  ],
  [
    'that was only saved after half its files',
    { ...consent('save'), caseId: 'k', mediaFiles: [photo('uploaded'), photo()] },
    null,
    { kind: 'arrived' },
  ],
  [
    'whose consent was withdrawn after half its files',
    {
      pathwayConsent: { ...consent('send').pathwayConsent, withdrawnAt: 'now' },
      caseId: 'k',
      mediaFiles: [photo('uploaded'), photo()],
    },
    null,
    { kind: 'held_back', why: 'taken_back', remedy: null, arrived: { caseId: 'k', files: { arrived: 1, all: 2 } } },
  ],
  [
    'whose consent was withdrawn when all had arrived',
    { pathwayConsent: { ...consent('send').pathwayConsent, withdrawnAt: 'now' }, caseId: 'k' },
    null,
    { kind: 'arrived' },
  ],
  [
    'changed after its answer was lost',
    { ...consent('send'), currentStep: 'WhatHappened', unansweredConsentId: 'c' },
    null,
    { kind: 'on_phone', because: 'writing', mayHaveArrived: 'earlier' },
  ],
  [
    'that the server was too busy for',
    consent('send'),
    waits({ blockedReason: 'server_busy' }),
    { kind: 'held_back', why: 'server_busy', remedy: 'try_again' },
  ],
  [
    'whose partner takes no reports for now',
    {
      ...consent('send'),
      partnerSharing: {
        partnerStableId: 'omvera',
        requested: true,
        outcome: { status: 'needs_confirmation', reason: 'partner_not_accepting', at: 'now' },
      },
    },
    waits({ blockedReason: 'needs_confirmation' }),
    { kind: 'held_back', why: 'partner_closed', remedy: 'review' },
  ],
  [
    'meant for a partner alone, who was turned down while it waits',
    {
      ...consent('send', 'referral'),
      selectedPathway: 'referral',
      partnerSharing: { partnerStableId: 'omvera', requested: true, withdrawnAt: 'now' },
    },
    waits({ data: { draftId: 'draft-1', pathway: 'referral' } }),
    { kind: 'held_back', why: 'declined', remedy: 'review' },
  ],
  [
    'meant for a partner alone, who was turned down on the review while it waits',
    {
      ...consent('send', 'referral'),
      selectedPathway: 'referral',
      partnerSharing: { partnerStableId: 'omvera', requested: false },
    },
    waits({ data: { draftId: 'draft-1', pathway: 'referral' } }),
    { kind: 'held_back', why: 'declined', remedy: 'review' },
  ],
  [
    'meant for a partner alone, who was turned down on the review after taking no reports',
    {
      ...consent('send', 'referral'),
      selectedPathway: 'referral',
      consentedReport: 'none',
      partnerSharing: { partnerStableId: 'omvera', requested: false },
    },
    waits({ data: { draftId: 'draft-1', pathway: 'referral' }, blockedReason: 'needs_consent' }),
    { kind: 'held_back', why: 'declined', remedy: 'review' },
  ],
  [
    'meant for a partner alone, of whom nothing was decided yet',
    { ...consent('send', 'referral'), selectedPathway: 'referral' },
    waits({ data: { draftId: 'draft-1', pathway: 'referral' } }),
    { kind: 'waiting' },
  ],
  [
    'that has arrived, and for another step of which a partner was turned down',
    {
      ...consent('send'),
      selectedPathway: 'referral',
      caseId: 'k',
      casePathway: 'escalate',
      partnerSharing: { partnerStableId: 'omvera', requested: false },
    },
    null,
    { kind: 'arrived' },
  ],
])('a report %s', (_name, change, item, expected) => {
  // No draft is being sent in these rows; `on_its_way` has a test of its own below.
  const view = { items: item ? [item] : [], sendingDraftId: null };
  // Fields that a row leaves out are not checked, so a missing `arrived` or `mayHaveArrived` in a
  // row does not mean that the state lacks it.
  expect(getReportState({ ...base, ...change }, view)).toMatchObject(expected);
});

test('whoever turned down the only one to get a report is not asked to confirm it, nor told that it is unsent', () => {
  // `requested: false` is how a partner is turned down on the review. A referral without that
  // partner has no receiver left.
  const declined: ReportDraft = {
    ...base,
    ...consent('send', 'referral'),
    selectedPathway: 'referral',
    partnerSharing: { partnerStableId: 'omvera', requested: false },
  };
  // The item stays a plain waiting one, so what differs between the calls comes from the draft
  // alone.
  const become = (change: Partial<ReportDraft> = {}) =>
    getReportState({ ...declined, ...change }, { items: [waits()], sendingDraftId: null });
  const { sentence, action } = describeReportState(become());
  expect(sentence).toBe('It goes to nobody, as you chose. You can choose another next step.');
  // The state is held back and offers a button, yet it must not count as unsent: the person
  // decided this.
  expect([action, isUnsent(become())]).toEqual(['Review', false]);
  // Where an answer got lost, that would promise too much.
  const { sentence: doubt } = describeReportState(become({ unansweredConsentId: 'c' }));
  // The exact match shows that the promise "It goes to nobody" is gone: for a declined report with
  // a possible arrival, `describeReportState` drops the main sentence and keeps the note.
  expect(doubt).toBe('It may already be with KoraLune.');
});

// The last value is `true` when the report stays here until the person agrees again. A lost answer
// tips the balance: a changed report gives `true`, but the same change with an
// `unansweredConsentId` gives `false`, because the server may have it already.
test.each<[string, Partial<ReportDraft>, SyncQueueItem[], boolean]>([
  ['waits', {}, [waits()], false],
  ['can be tried again', {}, [waits({ blockedReason: 'max_retries', retryCount: 3 })], false],
  ['was changed since', { consentedReport: 'another' }, [waits()], true],
  ['was kept on the phone', {}, [], true],
  ['was taken back', { pathwayConsent: { ...consent('send').pathwayConsent, withdrawnAt: 'now' } }, [], true],
  [
    'may have arrived before it was changed',
    { consentedReport: 'another', unansweredConsentId: 'c' },
    [waits()],
    false,
  ],
])('a report that %s: whether nothing of it leaves without another agreement', (_name, change, items, expected) => {
  // `change` comes last, so the withdrawn consent replaces the one agreed to.
  const draft = { ...base, ...consent('send'), ...change };
  expect(staysOnPhone(draft, { items, sendingDraftId: null })).toBe(expected);
});

test('an answer that is still asked for raises no doubt; one that nobody asks for any more does', () => {
  const draft = { ...base, ...consent('send'), unansweredConsentId: 'c' };
  // Both calls share one draft with a lost answer, so only the queue item decides whether the
  // doubt is voiced.
  const tell = (item: SyncQueueItem) =>
    describeReportState(getReportState(draft, { items: [item], sendingDraftId: null })).sentence;
  // The state is `waiting`, for which the note is left out.
  expect(tell(waits())).not.toContain('may already be');
  // Given up after its tries, the report is held back for a reason other than `declined`, so the
  // main sentence stays and the doubt follows it.
  expect(tell(waits({ blockedReason: 'max_retries' }))).toContain('It may already be with KoraLune.');
});

test('a next step that was not sent is not said to leave the report on this phone alone if KoraLune has an earlier one', () => {
  // The case came from a referral while the consent is for an escalation, so the server has an
  // earlier step but not this one.
  const draft = { ...base, ...consent('send'), caseId: 'k', casePathway: 'referral' as const };
  const { label, sentence, action } = describeReportState(getReportState(draft, { items: [], sendingDraftId: null }));
  expect([label, action]).toEqual(['Not sent', 'Review and send']);
  // The start is matched because `arrived` swaps in another sentence, while label and button
  // remain those of any unsent report.
  expect(sentence).toMatch(/^KoraLune has an earlier step/);
});

test('it is called queued while it waits, and failed only after a try', () => {
  // The second argument is the draft being sent at the moment; `'another'` stands for a different
  // report going first.
  const nameOf = (item: SyncQueueItem, sendingDraftId: string | null = null) =>
    presentReport({ ...base, ...consent('send') }, { items: [item], sendingDraftId }).label;
  expect(nameOf(waits())).toBe('Queued offline');
  expect(nameOf(waits(), 'another')).toBe('Waiting to be sent');
  // This was really tried, so the label of the `failed_sync` look is kept.
  expect(nameOf(waits({ blockedReason: 'max_retries', retryCount: 3 }))).toBe('Failed sync');
  // Nothing was tried here, so the state's own label replaces "Failed sync".
  expect(nameOf(waits({ blockedReason: 'sending_paused' }))).toBe('Not sent yet');
});

test.each(['referral', 'escalate'] as const)(
  'a report for "%s" that nobody got is on this phone',
  (selectedPathway) => {
    // Without the consent to `'save'` these drafts would be shown as `provider_pending` and
    // `escalated`, which sounds as if somebody had them. `only_saving_agreed` makes
    // `presentOnPhone` put its own label over both.
    const draft = { ...base, selectedPathway, ...consent('save', selectedPathway) };
    const shown = presentReport(draft, { items: [], sendingDraftId: null });
    expect([shown.label, shown.shortLabel]).toEqual(['On this phone', 'On this phone']);
  },
);

test('a report that is being sent is on its way', () => {
  // The id must match that of `base`; with any other id the report would be waiting behind another
  // one.
  const view = { items: [waits({ lastAttemptAt: new Date() })], sendingDraftId: 'draft-1' };
  // Unlike the table, this compares the whole state, so an unexpected `arrived` or
  // `mayHaveArrived` would fail it.
  expect(getReportState({ ...base, ...consent('send') }, view)).toEqual({ kind: 'on_its_way' });
});

test('once KoraLune has the case, only its missing files are spoken of', () => {
  const draft = { ...base, ...consent('send'), caseId: 'k', casePathway: 'escalate' as const };
  // Same case, but one of the two photos lacks its upload, which gives `arrived: 1` and `all: 2`.
  const partly = { ...draft, mediaFiles: [photo('uploaded'), photo()] };
  const tell = (item: SyncQueueItem) => {
    const state = getReportState(partly, { items: [item], sendingDraftId: null });
    const { label, sentence, action } = describeReportState(state);
    return [label, sentence, action];
  };
  const goesByItself = '1 of 2 files have arrived. Sending goes on when there is a connection.';
  // There is no button, as nothing is asked of the person while the item simply waits.
  expect(tell(waits())).toEqual(['Files not sent', goesByItself, undefined]);
  const triedAgain = '1 of 2 files have arrived. Sending is tried again by itself.';
  expect(tell(waits({ blockedReason: 'retry_pending', retryCount: 2 }))).toEqual([
    'Files not sent',
    triedAgain,
    'Try again',
  ]);
  // With no retry counted the words are the same, so `blockedReason` decides them and not
  // `retryCount`. In the table such an item without a case is plainly `waiting`.
  expect(tell(waits({ blockedReason: 'retry_pending' }))).toEqual(['Files not sent', triedAgain, 'Try again']);
  const needsPerson = '1 of 2 files have arrived. Sending did not work. Try again.';
  const needsReview = '1 of 2 files have arrived. To send the others, review the report and confirm it again.';
  // An empty queue with a file missing means that nothing will send it, so the person has to
  // confirm again. The button is "Review" and not "Review and send", because the files' copy
  // supplies it.
  const nothingWaits = describeReportState(getReportState(partly, { items: [], sendingDraftId: null }));
  expect(nothingWaits).toEqual({ label: 'Files not sent', sentence: needsReview, action: 'Review' });
  const failed = waits({ blockedReason: 'max_retries', retryCount: 3 });
  expect(tell(failed)).toEqual(['Files not sent', needsPerson, 'Try again']);
  // The list keeps "Sent" as its label, since the case itself has arrived; `withMissingFiles` lays
  // only the advice over it. With `onlyFiles` set, the text for the next step is the one about
  // files, not the one for `try_again`.
  expect(presentReport(partly, { items: [failed], sendingDraftId: null })).toMatchObject({
    label: 'Sent',
    description: needsPerson,
    remedy: 'try_again',
    nextActionLabel: 'Try again',
    nextActionDescription: 'What is missing stays saved on this phone until it has arrived.',
  });
});
