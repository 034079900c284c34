/*
 * Checks which side wins when an incoming copy of a draft is merged with the stored one. The first
 * table runs each guarded field through the merge twice, without and with the keys that the writer
 * names. The other tests cover the fields that follow rules of their own, and drafts with
 * different ids.
 */
import type { ReportDraft } from './draftRecord';
import { getDraftUpdateKeys, mergeDraftForLocalPersistence } from './mergeDraft';

const at = new Date('2026-12-01T08:00:00Z');
const draft = (fields: Partial<ReportDraft>): ReportDraft => ({ id: 'a', createdAt: at, updatedAt: at, ...fields });
const photo = { id: 'p', type: 'photo', uri: 'file:///p', fileName: 'p', size: 1, timestamp: at } as const;

// Each row pairs stored content with an incoming value that counts as empty. Coordinates of 0 and
// 0 are still a place, because the check asks for the object and not its numbers, and a text of
// mere spaces counts as no words.
test.each<[string, Partial<ReportDraft>, Partial<ReportDraft>]>([
  ['patterns', { patterns: ['stalking'] }, { patterns: [] }],
  [
    'a place known only by its coordinates',
    { location: { coordinates: { latitude: 0, longitude: 0 } } },
    { location: { address: '' } },
  ],
  ['a time', { datetime: { date: '2026-12-01', time: '08:00', accuracy: 'exact' } }, { datetime: undefined }],
  ['evidence', { mediaFiles: [photo] }, { mediaFiles: [] }],
  ['a written account', { textEvidence: 'He followed me' }, { textEvidence: '   ' }],
])('an old copy without %s loses nothing, a writer who means it empties it', (_, stored, incoming) => {
  expect(mergeDraftForLocalPersistence(draft(stored), draft(incoming))).toMatchObject(stored);
  // The keys come from the patch itself. A key set to undefined is still named, so { datetime:
  // undefined } empties the time.
  const emptied = mergeDraftForLocalPersistence(draft(stored), draft(incoming), getDraftUpdateKeys(incoming));
  expect(emptied).toMatchObject(incoming);
});

test('new answers win, steps and follow-up answers only grow', () => {
  const stored = draft({
    location: { address: 'Stage 5' },
    completedSteps: ['WhatHappened', 'WhereWhen'],
    followUpAnswers: { coreContext: 'vehicle_or_route', other: 'old' },
    status: 'submitted',
  });
  const incoming = draft({
    createdAt: new Date(0),
    location: { type: 'matatu' },
    completedSteps: ['WhereWhen', 'EvidenceDetail'],
    followUpAnswers: { other: 'new' },
    status: 'draft',
  });
  // Naming completedSteps does not let the writer shorten it: the stored steps come first and only
  // new ones are added. The creation time stays the stored one, while the status may go from
  // "submitted" back to "draft".
  expect(mergeDraftForLocalPersistence(stored, incoming, new Set(['completedSteps']))).toMatchObject({
    createdAt: at,
    location: { type: 'matatu' },
    completedSteps: ['WhatHappened', 'WhereWhen', 'EvidenceDetail'],
    followUpAnswers: { coreContext: 'vehicle_or_route', other: 'new' },
    status: 'draft',
  });
});

test('another draft is never mixed in', () => {
  const incoming = draft({ id: 'b' });
  // toBe asks for the very same object: with different ids, nothing is copied or filled in.
  expect(mergeDraftForLocalPersistence(draft({ patterns: ['other'] }), incoming)).toBe(incoming);
});
