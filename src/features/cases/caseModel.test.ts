/*
 * Pins down what the case list and the case page say of a report that may be on the phone, on the
 * server or in both places. Small builders supply a plain draft, case and queue item, and a test
 * overrides just the fields it is about. The tests go from single states to the merged list, then
 * to titles, places and search, and end with how a stored summary is read.
 */
import type { SyncStatus } from '~/core/onlineStatus';
import type { ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import type { PartnerSharing } from '~/features/drafts/record/partnerSharing';
import type { CaseRecord } from './caseRecords';
import { readCaseValues } from './detail/caseValues';
import { getSharingOfCase } from './detail/getSharingOfCase';
import {
  buildCaseCollection,
  buildDraftCaseListItem,
  buildRemoteCaseListItem,
  normalizePathway,
} from './list/caseListModel';
import { filterCases } from './list/caseTrackerView';
import {
  buildCaseDetailSource,
  describeStatusChange,
  getStatusLabel,
  normalizeCaseSummaryPayload,
} from './readCaseSummary';
import { deriveDraftDisplayState, deriveRemoteDisplayState, getCasePresentation } from './state/caseDisplayState';
import { presentCase } from './state/presentReport';
import type { SyncQueueItem } from './syncQueueItem';

/**
 * Months count from zero, so `at(1)` is 1 March 2026. It is local midnight, which keeps the
 * expected dates in titles right in any time zone.
 */
const at = (day: number) => new Date(2026, 2, day);
const draft = (fields: Partial<ReportDraft> = {}): ReportDraft => ({
  id: 'd',
  createdAt: at(1),
  updatedAt: at(2),
  ...fields,
});
/**
 * Updated a day later than the plain draft, and without a `draftId`, so a test that wants the two
 * joined has to say how.
 */
const record = (fields: Partial<CaseRecord> = {}): CaseRecord => ({
  id: 'c',
  draftId: undefined,
  pathway: undefined,
  status: 'submitted',
  summary: null,
  createdAt: at(1),
  updatedAt: at(3),
  ...fields,
});
/**
 * Belongs to the plain draft through `data.draftId`; a test with another draft id must replace
 * `data`.
 */
const waiting = (fields: Partial<SyncQueueItem> = {}): SyncQueueItem => ({
  id: 'q',
  type: 'submit',
  data: { draftId: 'd' },
  retryCount: 0,
  maxRetries: 3,
  timestamp: at(2),
  ...fields,
});
const done = { currentStep: 'completed' };

// The rows fix which sign wins. Closed beats a failed item in the queue. A queued report without
// an item follows the sync as a whole: `queued` when idle, `failed_sync` after an error. A draft
// id that is only inside `payload` does not tie the item to the report, which stays
// `local_complete`.
test.each<[Partial<ReportDraft>, SyncQueueItem[], SyncStatus, string]>([
  [{ status: 'closed' }, [waiting({ lastError: 'ApiError' })], 'error', 'closed'],
  [{ status: 'queued' }, [], 'idle', 'queued'],
  [{ status: 'queued' }, [], 'error', 'failed_sync'],
  [done, [waiting()], 'idle', 'queued'],
  [done, [waiting({ blockedReason: 'sending_paused' })], 'idle', 'failed_sync'],
  [done, [waiting({ data: { payload: { draftId: 'd' } } })], 'idle', 'local_complete'],
  [{ ...done, status: 'submitted' }, [], 'idle', 'submitted'],
  [{ ...done, selectedPathway: 'referral' }, [], 'idle', 'provider_pending'],
  [{ ...done, selectedPathway: 'escalate' }, [], 'idle', 'escalated'],
  [{ currentStep: 'queued' }, [], 'idle', 'draft'],
])('a report %j with %j while %s is %s', (fields, queue, status, state) => {
  expect(deriveDraftDisplayState(draft(fields), queue, status)).toBe(state);
});

// Closed wins over a call for attention, and `needsAttention` counts only as a real `true`: the
// text 'true' leaves the case submitted.
test.each<[Partial<CaseRecord>, string]>([
  [{ status: 'closed', summary: { needsAttention: true } }, 'closed'],
  [{ summary: { needsAttention: true } }, 'needs_attention'],
  [{ summary: { needsAttention: 'true' } }, 'submitted'],
  [{ pathway: 'escalate' }, 'escalated'],
  [{ status: 'in_review' }, 'provider_pending'],
  [{ status: 'acknowledged', pathway: 'save-private' }, 'unknown'],
])('a case %j is %s', (fields, state) => expect(deriveRemoteDisplayState(record(fields))).toBe(state));

// The withdrawal turns `provider_pending` into `submitted`, but not when the draft also has a
// selected channel.
test('nobody is waited for once the only partner of a referral was stopped', () => {
  const partnerSharing = { partnerStableId: 'omvera', requested: true, withdrawnAt: at(2).toISOString() };
  const referral = record({ pathway: 'referral', status: 'referred' });
  const stateWith = (fields: Partial<ReportDraft>) => presentCase(referral, [], draft(fields)).state;
  expect(stateWith({})).toBe('provider_pending');
  expect(stateWith({ partnerSharing })).toBe('submitted');
  expect(stateWith({ partnerSharing, selectedChannel: 'call' })).toBe('provider_pending');
});

test('a sent report is listed once, as its case; one still being written stands beside it', () => {
  // `sent` meets its case through `caseId`, and `closed` through the `draftId` of case `e`.
  // `again` names case `c` too but is not completed, so it keeps an entry of its own.
  const drafts = [
    draft({ id: 'sent', ...done, status: 'submitted', caseId: 'c' }),
    draft({ id: 'closed', status: 'closed' }),
    draft({ id: 'again', caseId: 'c' }),
    draft({ id: 'failed', ...done }),
  ];
  const queue = [waiting({ data: { draftId: 'failed' }, lastError: 'ApiError' })];
  const {
    all,
    drafts: open,
    active,
    closed,
  } = buildCaseCollection(drafts, [record(), record({ id: 'e', draftId: 'closed' })], queue);
  // The failed report comes first although both cases were updated later. Case `e` is not counted
  // as closed, because the server still has it as submitted.
  expect(all.map(({ id }) => id)).toEqual(['draft:failed', 'case:c', 'case:e', 'draft:again']);
  expect([open.length, active.length, closed.length]).toEqual([1, 3, 0]);
});

/**
 * Consent without its pathway, which each test adds to match what was picked.
 */
const agreed = {
  recordId: 'r',
  purpose: 'pathway_submission',
  version: 'v',
  grantedAt: '',
  agreedTo: 'send',
} as const;

test('a report with two cases is listed as both, once each, whether or not the server tells of them', () => {
  const sent = { ...done, status: 'submitted', caseId: 'new', casePathway: 'escalate' } as const;
  const report = draft({ ...sent, earlierCases: [{ caseId: 'old', pathway: 'referral' }] });
  // Consent to a referral while the current case is an escalation: the new choice must not add a
  // third entry or hide one of the two.
  const agreedAgain = { ...report, pathwayConsent: { ...agreed, pathway: 'referral' } } as const;
  const ids = (from: ReportDraft, cases: CaseRecord[]) =>
    buildCaseCollection([from], cases)
      .all.map(({ id }) => id)
      .sort();
  // The server tells of neither case, of the old one, then of both. What it leaves out has to come
  // from the ids in the draft, so the result stays the same.
  for (const from of [report, agreedAgain]) {
    expect(ids(from, [])).toEqual(['case:new', 'case:old']);
    expect(ids(from, [record({ id: 'old' })])).toEqual(['case:new', 'case:old']);
    expect(ids(from, [record({ id: 'old' }), record({ id: 'new' })])).toEqual(['case:new', 'case:old']);
  }
});

/**
 * A file that has not arrived, unless `arrived` adds an upload status and an attachment id.
 */
const file = (id: string, arrived = {}) =>
  ({ id, type: 'photo', uri: id, fileName: id, size: 1, timestamp: at(1), ...arrived }) as const;
/**
 * One file of two has arrived, which is where "1 of 2" in the expected notice comes from.
 */
const escalated = {
  ...{ ...done, caseId: 'e', casePathway: 'escalate' as const },
  mediaFiles: [file('a', { uploadStatus: 'uploaded', attachmentId: 'x' }), file('b')],
};
const earlierCases = [{ caseId: 'e', pathway: 'escalate' as const }];
/**
 * The same report after its referral arrived: `r` is now the current case, and the escalation `e`
 * has moved to the earlier ones.
 */
const referred = { ...escalated, caseId: 'r', casePathway: 'referral' as const, earlierCases };

// The notice is due when a referral was picked while a file of the escalation is still missing.
// Escalating again, saving privately, closing the report or having all files there makes it
// needless.
test.each<[string, Partial<ReportDraft>, ReportPathway, boolean]>([
  ['a referral waits', escalated, 'referral', true],
  ['a referral has arrived', referred, 'referral', true],
  ['a referral has arrived, and it was escalated again', referred, 'escalate', false],
  ['it was saved privately', escalated, 'save-private', false],
  ['all files have arrived', { ...escalated, mediaFiles: escalated.mediaFiles.slice(0, 1) }, 'referral', false],
  ['it was closed', { ...escalated, status: 'closed' }, 'referral', false],
])('an escalation whose files stopped going says how to send them: %s', (_now, fields, pathway, isSaid) => {
  const agreedTo = pathway === 'save-private' ? 'save' : 'send';
  const report = draft({ ...fields, selectedPathway: pathway, pathwayConsent: { ...agreed, agreedTo, pathway } });
  // An item waits only if something is still to be sent. With `escalated` and a referral picked
  // there is one; with `referred` and a referral there is none, as that case has arrived.
  const queue = agreedTo === 'save' || fields.casePathway === pathway ? [] : [waiting()];
  // Once without any case from the server and once with both, so the notice may not depend on
  // having reached it.
  for (const cases of [[], [record({ id: 'e', pathway: 'escalate' }), record({ id: 'r', pathway: 'referral' })]]) {
    const { all } = buildCaseCollection([report], cases, queue);
    // The notice is recognised by the end of its sentence, so a change of that wording has to be
    // made here too.
    const told = all.filter(({ presentation }) => presentation.description.includes('again.'));
    // The draft's id is checked as well, because the `review` remedy opens the report by it.
    expect(told.map(({ id, draftId, presentation }) => [id, draftId, presentation.remedy])).toEqual(
      isSaid ? [['case:e', 'd', 'review']] : [],
    );
    if (!isSaid) continue;
    expect(told[0]?.presentation).toMatchObject({
      description: '1 of 2 files have arrived. To send the others, choose “Escalate for action” again.',
      nextActionLabel: 'Review',
    });
  }
});

const shared = (fields: Partial<PartnerSharing>) => ({
  partnerSharing: { partnerStableId: 'omvera', requested: true, ...fields },
});
const followUpConsent = { version: 'v', textId: 'v.escalation', agreedAt: '', recordId: 'x' };
const unavailable = { status: 'unavailable', at: '' } as const;

// The last column tells where the partner's part is shown: `d` is the report itself, `e` the case
// of the escalation.
test.each<[string, Partial<ReportDraft>, string[]]>([
  ['the partner could not take it, and a referral was picked since', shared({ outcome: unavailable }), ['e']],
  ['it was not to be shared', shared({ requested: false }), ['e']],
  ['a referral is to be shared', shared({}), ['d']],
  [
    'an escalation after a referral got no answer',
    { caseId: 'r', casePathway: 'referral', ...shared({ followUpConsent }) },
    ['d'],
  ],
])('what a report says of its partner stands with one case: %s', (_now, fields, ids) => {
  // Only the last row brings a `casePathway` of its own, and it gets a private save. In the other
  // rows a referral is picked while the escalation is the current case.
  const selectedPathway = fields.casePathway ? 'save-private' : 'referral';
  const report = draft({ ...escalated, selectedPathway, ...fields });
  expect(['d', report.caseId].filter((id) => getSharingOfCase(report, id))).toEqual(ids);
});

test('a card says what happened, or when', () => {
  const titleOf = (incidentDescription: string) => buildDraftCaseListItem(draft({ incidentDescription })).title;
  // The surrounding spaces are trimmed before counting. 90 characters stay whole; 91 are cut to 87
  // and three dots, which makes 90 again.
  expect(titleOf(` ${'x'.repeat(90)}\n`)).toBe('x'.repeat(90));
  expect(titleOf('x'.repeat(91))).toBe(`${'x'.repeat(87)}...`);
  // The emoji takes two code units, the 87th and 88th. A cut after 87 would keep half of it, so
  // that half goes too and 86 letters remain.
  expect(titleOf(`${'x'.repeat(86)}😢${'x'.repeat(9)}`)).toBe(`${'x'.repeat(86)}...`);
  expect(titleOf(' ')).toBe(`Draft - ${at(1).toLocaleDateString()}`);
  // Without a description the first words come from the pattern, and the day still follows.
  const { title } = buildDraftCaseListItem(draft({ incidentDescription: '', patterns: ['stalking'] }));
  expect(title).toBe(`Followed or watched - ${at(1).toLocaleDateString()}`);
  expect(['escalate', 'walk-in_support', ''].map(normalizePathway)).toEqual([
    'Escalation',
    'Walk In Support',
    'Pathway not selected',
  ]);
  expect(getCasePresentation('archived').state).toBe('unknown');
});

const position = { coordinates: { latitude: -1.28, longitude: 36.82 } };
// The third column changes the case and the fourth the draft. The last row has a position on the
// phone, yet the map record must not show it.
test.each<[string, string, Partial<CaseRecord>, Partial<ReportDraft>]>([
  ['a position alone', 'Location captured', {}, { location: { address: 'Location captured', ...position } }],
  ['a place that KoraLune has not', 'Kencom', {}, { location: { address: 'Kencom', ...position } }],
  [
    'a place that was kept from KoraLune',
    'Not shared',
    { summary: { location: { description: 'Not shared' } } },
    { location: position },
  ],
  ['none', 'Location not provided', {}, {}],
  ['the report beside a map record', 'Location not provided', { pathway: 'anonymous-map' }, { location: position }],
])('the list and the page say the same of %s: %s', (_, words, sent, own) => {
  const [report, received] = [draft(own), record({ summary: {}, ...sent })];
  // List and page get the same case and draft, so a place worded differently in one of them fails
  // here.
  expect(buildRemoteCaseListItem(received, [], report).location).toBe(words);
  expect(readCaseValues(received, [], report).locationText).toBe(words);
});

// Letter case and extra spaces do not matter, but every word has to be found. 'uncle nyumbani'
// takes one word from the description and one from the place; 'uncle draft' finds nothing,
// although 'local draft' does.
test.each([
  ['uncle nyumbani', ['d']],
  [' Nyumbani  TEXTED', ['d']],
  ['uncle nairobi', []],
  ['local draft', ['d']],
  ['uncle draft', []],
  ['c-12', ['c-12']],
])('a search for "%s" finds %j', (query, ids) => {
  const report = draft({ incidentDescription: 'My uncle texted', location: { description: 'Nyumbani' } });
  const { all } = buildCaseCollection([report], [record({ id: 'c-12' })]);
  // `detailId` is the bare id, without the `draft:` or `case:` in front that `id` has.
  expect(filterCases(all, query).map(({ detailId }) => detailId)).toEqual(ids);
});

describe('what the server kept of a report', () => {
  const sent = (workflow: object) => normalizeCaseSummaryPayload({ schemaVersion: '1.0', workflow });
  const referral = { workflowType: 'referral', providerId: 'clinic', channel: 'call' };
  // Mixed on purpose: of the categories only 'a' is text and becomes a tag, and the empty
  // `locationType` must not produce a location.
  const supportBrief = {
    included: true,
    incidentCategories: ['a', 1, null],
    timeContext: { date: '2026-03-01' },
    locationType: '',
  };
  // The three entries of the manifest become a `mediaCount` of 3, whatever they are, and the tag
  // that is a number is dropped.
  const packet = { content: { incidentDescription: 'He shouted', tags: ['x', 2] }, evidenceManifest: [1, 2, 3] };

  // `toEqual` passes over keys that are undefined, so `{}` means that nothing with a value was
  // read.
  test.each<[string, object, object]>([
    [
      'a brief',
      { ...referral, supportBrief },
      {
        pathway: 'referral',
        selectedProvider: 'clinic',
        selectedChannel: 'call',
        supportBriefIncluded: true,
        tags: ['a'],
        datetime: { date: '2026-03-01', time: '', accuracy: undefined },
        isOngoing: null,
        mediaCount: 0,
      },
    ],
    [
      'a packet in words we do not know',
      { ...referral, partnerPacket: { consentVersion: 'partner-follow-up.omvera.v1', packet } },
      {},
    ],
    [
      'an escalation',
      { workflowType: 'submitted-case', submission: { packet } },
      {
        pathway: 'escalate',
        incidentDescription: 'He shouted',
        tags: ['x'],
        patterns: [],
        impactSummary: null,
        witnessDetails: null,
        mediaCount: 3,
      },
    ],
    ['an escalation without content', { workflowType: 'submitted-case', submission: { packet: {} } }, {}],
  ])('%s', (_what, workflow, summary) => expect(sent(workflow)).toEqual(summary));

  // Only the part after the bar is put into words. It is left out where it would repeat the
  // general area, and a text without a bar stays as it is.
  test.each([
    ['General area only | general_area', 'General area only'],
    ['Kencom | stage_or_stop', 'Kencom | Stage, stop, or terminal'],
    ['general_area', 'general_area'],
  ])('the kind of place is told in words: %s', (location, description) => {
    const submission = { packet: { content: { location } } };
    expect(sent({ workflowType: 'submitted-case', submission }).location).toEqual({ description });
  });

  // The stored sentence about withheld details would otherwise become the title of the card.
  test('a case whose details were kept back is named by its day', () => {
    const summary = { incidentDescription: 'Details not shared' };
    const record = { id: 'c', createdAt: at(1), updatedAt: at(1), summary } as never;
    expect(buildRemoteCaseListItem(record).title).toBe(`Case - ${at(1).toLocaleDateString()}`);
  });

  test('records of this phone pass through, and what is no record is empty', () => {
    const local = { pathway: 'save-private', mediaCount: 1 };
    // `toBe` asks for the same object: a summary that already has the phone's form is not rebuilt.
    expect(normalizeCaseSummaryPayload(local)).toBe(local);
    expect([null, [], 3].map(normalizeCaseSummaryPayload)).toEqual([{}, {}, {}]);
  });

  test('a map record shows nothing of the report on the phone', () => {
    // Blank, repeated and non-text categories are there to be dropped, which leaves 'crowding'
    // once.
    const anonymousMapSignal = { categories: ['crowding', ' ', 'crowding', 4], location: { type: 'bus' } };
    const summary = normalizeCaseSummaryPayload({ mediaCount: 5, anonymousMapSignal });
    // The draft has a file and the summary counts five, so the expected zero and empty list show
    // that both are ignored.
    const localDraft = draft({ mediaFiles: [{ id: 'f' }] as ReportDraft['mediaFiles'] });
    expect(buildCaseDetailSource({ casePathway: 'anonymous-map', summary, localDraft, attachments: [] })).toMatchObject(
      {
        mediaCount: 0,
        localMediaFiles: [],
        anonymousMapCategories: ['crowding'],
        summaryLocation: { type: 'bus' },
        showAttachmentSyncNotice: false,
      },
    );
  });

  test('statuses in plain words', () => {
    // Spelling matters: 'action-required' has a label of its own, while 'action_required' just has
    // its underscore replaced and stays in small letters.
    expect(['in_review', 'action-required', 'action_required', ''].map(getStatusLabel)).toEqual([
      'In review',
      'Action required',
      'action required',
      'Unknown',
    ]);
    // A `new_status` that is not text is passed over, and the status given beside it is named
    // instead.
    expect(describeStatusChange({ new_status: 4 }, 'closed').body).toBe('Status updated to Closed.');
  });
});
