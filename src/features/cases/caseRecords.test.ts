/*
 * Feeds loosely typed server rows straight into the row schemas and checks the cases, files and
 * events that come out, then sends a saved case through JSON and back. No server or phone takes
 * part. The clock stands still, because a row without times is given the current one and the
 * results are compared exactly.
 */
import { attachmentRow, caseEventRow, caseRow, readRows, savedCaseDetail } from './caseRecords';

const now = new Date('2026-12-23T18:00:00Z');
beforeEach(() => jest.useFakeTimers({ now }));

test.each<[string, object, { createdAt: Date; updatedAt: Date } | null]>([
  [
    'times as a database writes them',
    { created_at: '2026-12-22 10:00:00+00', updated_at: '2026-12-22 13:30:00.5+03' },
    { createdAt: new Date('2026-12-22T10:00:00Z'), updatedAt: new Date('2026-12-22T10:30:00.500Z') },
  ],
  [
    'no time of its last change',
    { created_at: '2026-12-22T10:00:00Z', updated_at: null },
    { createdAt: new Date('2026-12-22T10:00:00Z'), updatedAt: new Date('2026-12-22T10:00:00Z') },
  ],
  ['no times at all', {}, { createdAt: now, updatedAt: now }],
  ['a pathway that is no text', { pathway: 4, draft_id: {} }, { createdAt: now, updatedAt: now }],
  ['no id', { id: null }, null],
])('a case from the server with %s', (_what, row, times) => {
  // The null and the plain string fail the object schema and readRows drops them, so `read` is the
  // first readable row. With `id: null` that row is dropped too, `read` is undefined and the
  // expected value is null.
  const [read] = readRows(caseRow, [null, 'odd', { id: 'c', status: 'submitted', ...row }]);
  expect(read ?? null).toEqual(times && { id: 'c', status: 'submitted', summary: undefined, ...times });
});

test('files and events without a time are there too', () => {
  expect(attachmentRow.parse({ id: 'a', mime_type: 'image/jpeg' })).toMatchObject({
    mimeType: 'image/jpeg',
    createdAt: now,
  });
  expect(caseEventRow.parse({ id: 'e', event_type: 'note' })).toMatchObject({ eventType: 'note', createdAt: now });
});

test('what the server sent is read back from the phone as the same, times included', () => {
  const at = '2026-12-22T10:00:00Z';
  const detail = {
    caseRecord: caseRow.parse({ id: 'c', pathway: 'escalation', summary: { any_name: 1 }, created_at: at }),
    attachments: [attachmentRow.parse({ id: 'a', size_bytes: 3, created_at: at, metadata: { display_name: 'x' } })],
    events: [caseEventRow.parse({ id: 'e', event_type: 'note', payload: { new_status: 'closed' }, created_at: at })],
  };
  // JSON turns each Date into text and leaves out undefined fields. The schemas have to make Dates
  // again, while toEqual counts an undefined field as absent. Keys inside summary, metadata and
  // payload keep their underscores.
  expect(savedCaseDetail.parse(JSON.parse(JSON.stringify(detail)))).toEqual(detail);
});

test.each([caseRow, attachmentRow, caseEventRow])('a field that is missing or odd costs only itself', (row) => {
  const fields = Object.keys(row.out.shape).filter((field) => field !== 'id');
  for (const field of fields) {
    for (const odd of [null, 'odd', 4, {}]) expect(row.safeParse({ id: 'x', [field]: odd }).success).toBe(true);
  }
});

test.each([caseRow, attachmentRow, caseEventRow])('each time that the server names is read as one', (row) => {
  const fields = Object.keys(row.out.shape);
  expect(fields.filter((field) => field.includes('_'))).toEqual([]);
  const times = fields.filter((field) => field.endsWith('At'));
  const toServersName = (field: string) => field.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`);
  // Zero is a real moment, the start of 1970. Taken for a missing time, it would come out as the
  // frozen `now`.
  const read = row.parse({ id: 'x', ...Object.fromEntries(times.map((field) => [toServersName(field), 0])) });
  expect(read).toMatchObject(Object.fromEntries(times.map((field) => [field, new Date(0)])));
});
