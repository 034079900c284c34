/*
 * Pins down the wording, order and chips of the case timeline, together with attachment labels,
 * file names for saving and size texts. The timeline cases go through a helper that fills in an
 * otherwise empty history, so each row states just the event it is about. Expected texts are
 * written out in full, which means that a change of copy has to be made here too.
 */
import type { CaseAttachment, CaseEvent, CaseRecord } from '../caseRecords';
import { formatEvidenceSize, getAttachmentAvailability } from './attachmentAvailability';
import { buildCaseTimeline } from './caseTimeline';
import { downloadName } from './evidenceSharing';

/**
 * Months count from zero, so this is 1 March, in local time.
 */
const at = (minute: number) => new Date(2026, 2, 1, 10, minute);
const record = { id: 'c', pathway: 'escalate', status: 'closed', createdAt: at(0), updatedAt: at(0) } as CaseRecord;
/**
 * Events get the same time as the record. The sort is stable, so "case-created" stays at index 0
 * and a single event is found at index 1.
 */
const timeline = (...events: [string, object][]) =>
  buildCaseTimeline({
    record,
    summary: {},
    attachments: [],
    info: [],
    localRecord: null,
    queue: [],
    syncStatus: 'idle',
    events: events.map(
      ([eventType, payload], index) => ({ id: `${index}`, eventType, payload, createdAt: at(0) }) as CaseEvent,
    ),
  });

test('a case without events tells that it was made', () => {
  // The array must also match in length, so this proves that there is no second entry.
  expect(timeline()).toMatchObject([{ id: 'case-created', chips: ['Pathway: Escalate for action', 'Closed'] }]);
});

// Each row gives the type, payload, title, body and chips. For uploads, a `count` is used as it
// is, and otherwise the length of `items`.
test.each<[string, object, string, string, string[]]>([
  ['submission', { pathway: 'escalation' }, 'Case submitted', 'Case submitted via Escalate for action.', ['Closed']],
  ['evidence_uploaded', { count: 1 }, 'Evidence uploaded', '1 evidence item uploaded.', ['Media: 1']],
  ['evidence_uploaded', { items: [1, 2, 3] }, 'Evidence uploaded', '3 evidence items uploaded.', ['Media: 3']],
  ['status_change', {}, 'Status updated', 'Status updated to Closed.', ['Closed']],
  ['some-new_thing', {}, 'Some New Thing', 'An update was recorded for this case.', []],
  ['some-new_thing', { message: 'Hello' }, 'Some New Thing', 'Hello', []],
  [
    'partner_routed',
    { partner: 'omvera', reference: 'R-1' },
    'Shared with OMVERA',
    expect.stringMatching(/R-1.*quote/s) as unknown as string,
    ['Reference R-1'],
  ],
])('the event %s %j', (type, payload, title, body, chips) => {
  expect(timeline([type, payload])[1]).toMatchObject({ title, body, chips });
});

test.each([
  ['escalate', 'This report will go to KoraLune only.'],
  ['referral', 'OMVERA will not get this report.'],
  ['save-private', 'OMVERA can no longer see this report.'],
] as const)('a report with the next step "%s" whose partner was turned down: %s', (selectedPathway, body) => {
  // No outcome is given, so the text depends on the chosen next step alone. The withdrawal lies a
  // minute after the report's own times, which puts its entry first.
  const sharing = { partnerStableId: 'omvera', requested: true, withdrawnAt: at(1).toISOString() };
  const localRecord = { id: 'c', createdAt: at(0), updatedAt: at(0), selectedPathway, partnerSharing: sharing };
  const of = { record, summary: {}, attachments: [], events: [], info: [], queue: [], syncStatus: 'idle' } as const;
  expect(buildCaseTimeline({ ...of, localRecord, sharing })[0]).toMatchObject({ id: 'sharing-stopped', body });
});

// The first row passes both scans and is blocked all the same, because the changed file outranks
// them. The empty attachment has no status and so counts as not verified.
test.each<[Partial<CaseAttachment>, string]>([
  [
    { status: 'hash_mismatch', antivirusStatus: 'clean', quarantineStatus: 'released' },
    'Blocked — the file changed during upload',
  ],
  [{}, 'Upload not verified'],
  [{ status: 'uploaded', antivirusStatus: 'rejected', quarantineStatus: 'released' }, 'Blocked — safety scan rejected'],
  [{ status: 'uploaded', antivirusStatus: 'clean', quarantineStatus: 'pending' }, 'Quarantined — safety scan pending'],
  [{ status: 'uploaded', antivirusStatus: 'clean', quarantineStatus: 'released' }, 'Verified and available'],
])('an attachment %j: %s', (attachment, label) => {
  expect(getAttachmentAvailability(attachment as CaseAttachment)).toEqual({
    label,
    available: label.startsWith('Verified'),
  });
});

// A name from the server must not lead to another folder or start with a dot; without a name, the
// id is used.
test.each([
  ['photo (1).jpg', 'photo__1_.jpg'],
  ['../../databases/drafts', '__.._databases_drafts'],
  ['..', '_'],
  [undefined, 'evidence-a'],
])('the file that the server calls %s is saved as %s', (displayName, name) => {
  expect(downloadName({ id: 'a', metadata: { displayName } })).toBe(name);
  expect(downloadName({ id: 'a', metadata: { displayName } })).not.toMatch(/^\.|\//);
});

test('sizes are told in the largest unit that fits', () => {
  // 1023 stays in bytes and 1024 is the first KB. The last value goes beyond the largest unit and
  // stays in GB, and zero counts as unknown.
  expect([0, 1023, 1024, 5 * 1024 ** 4].map(formatEvidenceSize)).toEqual([
    'Unknown size',
    '1023.0 B',
    '1.0 KB',
    '5120.0 GB',
  ]);
});
