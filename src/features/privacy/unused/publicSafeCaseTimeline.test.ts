/*
 * Checks the timeline export and the gate of the protected export. One small valid case serves as
 * the base, and build overlays it with the changes of a test, so each test names just what
 * differs. The table of refusals also fixes the order in which the checks run, because some of its
 * inputs break more than one rule.
 */
import { caseExportControls, evaluateProtectedCaseExportGate } from './caseExportControls';
import { buildPublicSafeCaseTimelineExport } from './publicSafeCaseTimeline';

/**
 * The salt has 32 characters, the fewest allowed; the table below tries 31.
 */
const options = { exportSalt: 's'.repeat(32), generatedAt: '2026-03-07T10:00:00Z' };
/**
 * The size is the greatest one the schema accepts.
 */
const file = {
  attachmentId: 'file-1',
  type: 'photo',
  mimeCategory: 'image',
  sizeBytes: 2_147_483_648,
  evidenceSha256: 'ab'.repeat(32),
  status: 'verified',
};
const event = {
  eventId: 'event-2',
  eventType: 'submitted',
  timestamp: '2026-03-01T10:00:00Z',
  state: 'submitted',
  summaryCode: 'case.sent',
  attachmentIds: ['file-1'],
};
/**
 * Has the same timestamp as the other event, so their ids have to decide the order.
 */
const earlier = { ...event, eventId: 'event-1', attachmentIds: [] };
/**
 * The events are given in the wrong order on purpose: event-2 comes before event-1.
 */
const input = { caseId: 'case-1', state: 'submitted', events: [event, earlier], attachments: [file] };
/**
 * The first change goes over the case, the second over the salt and the time. Both are shallow, so
 * a changed list replaces the whole list.
 */
const build = (change: object = {}, change2: object = {}) =>
  buildPublicSafeCaseTimelineExport({ ...input, ...change }, { ...options, ...change2 });

test('tells the course of a case and no id of it', () => {
  const result = build();
  const [attachment] = result.attachments;
  // The empty list comes first, which shows that event-1 was moved to the front.
  expect(result.events.map(({ attachmentRefs }) => attachmentRefs)).toEqual([[], [attachment?.anonymizedId]]);
  expect(result.case.anonymizedId).toMatch(/^case_[0-9a-f]{24}$/);
  expect(JSON.stringify(result)).not.toMatch(/case-1|event-\d|file-1/);
  // Equal input and an equal salt give the same pseudonyms; the next line changes the salt alone
  // and expects another one.
  expect(build()).toEqual(result);
  expect(build({}, { exportSalt: 't'.repeat(32) }).case).not.toEqual(result.case);
  expect(build({ events: [earlier], attachments: [] }).attachments).toEqual([]);
});

// Each row gives the code, a part of the message, the change to the case and the change to the
// options. In the first row caseId is invalid too, yet the forbidden key is reported, and the full
// stop after the key shows that the path ends there. A month of 13 has the right shape but is no
// date. Six decimals pass the schema and fail the stricter time check, but in the row with two
// equal event ids the duplicate is found first.
test.each<[string, string, object, object]>([
  ['unsafe_field', 'events.1.Storage_Key2.', { caseId: 1, events: [event, { Storage_Key2: 1 }] }, {}],
  ['invalid_input', 'salt', {}, { exportSalt: 's'.repeat(31) }],
  ['invalid_input', 'explicit UTC', {}, { generatedAt: '2026-13-07T10:00:00Z' }],
  ['invalid_input', 'minimized contract', { events: [] }, {}],
  ['invalid_input', 'minimized contract', { note: 'x' }, {}],
  ['invalid_input', 'minimized contract', { events: [{ ...event, timestamp: '2026-03-01T10:00:00+03:00' }] }, {}],
  ['invalid_input', 'explicit UTC', { events: [{ ...event, timestamp: '2026-03-01T10:00:00.123456Z' }] }, {}],
  ['duplicate_identifier', 'Event', { events: [event, { ...event, timestamp: '2026-03-01T10:00:00.123456Z' }] }, {}],
  ['duplicate_identifier', 'Attachment', { attachments: [file, file] }, {}],
  ['missing_attachment_reference', 'not in the minimized', { attachments: [] }, {}],
])('%s: %s', (code, message, change, change2) => {
  // The code alone wouldn't do, because several different checks share "invalid_input".
  expect(() => build(change, change2)).toThrow(
    expect.objectContaining({ code, message: expect.stringContaining(message) }),
  );
});

test('the protected export opens only with an approved record and every check', () => {
  const all = { authenticatedEncryptionVerified: true, cleanupVerified: true, independentPrivacyReviewApproved: true };
  expect(evaluateProtectedCaseExportGate(all)).toEqual({
    enabled: false,
    blockers: ['checked-in protected export control is not approved and enabled'],
  });
  // A copy, so the shared record stays blocked for other tests. The const assertion keeps
  // "approved" from widening to string, which the type of the record wouldn't accept.
  const approved = {
    ...caseExportControls,
    status: 'approved' as const,
    protectedExport: { ...caseExportControls.protectedExport, enabled: true },
  };
  expect(evaluateProtectedCaseExportGate(all, approved)).toEqual({ enabled: true, blockers: [] });
  expect(evaluateProtectedCaseExportGate({ ...all, cleanupVerified: false }, approved).enabled).toBe(false);
});
