/*
 * Checks the text compiled from a draft, word for word, together with the small helpers for
 * lengths, sizes and labels. `FULL` fills nearly every field and mixes in blank or invalid values
 * that must leave no trace, while the table further down shows which fields are enough for a
 * statement by themselves. `compile` adds an id and fixed times to the given fields, so each test
 * names just what it is about.
 */
import { formatCaseDateTime } from '~/features/cases/caseFormats';
import type { EvidenceMediaFile, ReportDraft } from '~/features/drafts/record/draftRecord';
import { buildStatementReviewFromDraft, buildTranscriptSuggestions } from './statementCompiler';
import { countStatementWords, formatSize, formatStatementTagLabel, getStatementReadingTime } from './statementLabels';

const AT = new Date('2026-03-02T05:30:00Z');
const draft = (fields: Partial<ReportDraft>): ReportDraft => ({ id: 'd1', createdAt: AT, updatedAt: AT, ...fields });
const compile = (fields: Partial<ReportDraft>) => buildStatementReviewFromDraft(draft(fields));
/**
 * Its 1536 bytes appear as `1.5 KB`, since a kilobyte counts 1024 here.
 */
const photo: EvidenceMediaFile = { id: '1', type: 'photo', uri: '', fileName: 'seat.jpg', size: 1536, timestamp: AT };

/**
 * The values that must vanish are the time `--:--`, the blank tag, alias and answer, and the first
 * photo, which has no name or other text. The audio file loses its size of 0 and its invalid date
 * but keeps its transcript.
 */
const FULL: Partial<ReportDraft> = {
  textEvidence: ' My notes ',
  incidentDescription: 'He blocked the door.',
  datetime: { date: '2026-03-01', time: '--:--', accuracy: 'approximate' },
  duration: '1-5min',
  isOngoing: false,
  location: { description: 'Kencom', type: 'street', coordinates: { latitude: -1.5, longitude: 36.25 } },
  impactLevel: 'high',
  witnesses: true,
  immediateHelp: true,
  selectedTags: ['road_rage', ' '],
  customTags: ['road-rage', "don't_stop"],
  patterns: ['verbal_harassment'],
  mediaFiles: [
    { ...photo, fileName: '' },
    { ...photo, checksum: 'abc', description: 'the seat' },
    { ...photo, type: 'audio', size: 0, timestamp: new Date(Number.NaN), transcript: 'move over now' },
  ],
  selectedPathway: 'save-private',
  selectedProvider: 'p1',
  includeBrief: true,
  escalationData: { redactionLevel: 'heavy', vehiclePlate: 'KDD 123A', alias: ' ' },
  followUpAnswers: { coreContext: 'Crowded,passengers_nearby', felt__unsafe: 'yes', empty: ' ' },
};

// The photo with a name is number 1 because the nameless one is dropped before counting. `Road
// Rage` appears twice, as `road_rage` and `road-rage` are different ids that share a label.
test('a full report becomes a statement of nine parts', () => {
  expect(compile(FULL)).toEqual({
    id: 'd1',
    content: [
      'My notes',
      'Incident description: He blocked the door.',
      'When and where: Date/time: 2026-03-01 (approximate); Duration: 1-5min; Ongoing: no; Location: Kencom | street | Coordinates: -1.5, 36.25',
      'Impact and safety context: Impact level: high; Witnesses recorded without details; Immediate help requested: yes',
      "Review tags and patterns: Tags: Road Rage, Road Rage, Don'T Stop; Patterns: Verbal Harassment",
      'Evidence saved with this draft: Photo evidence 1, file "seat.jpg", size 1.5 KB, captured 2026-03-02T05:30:00.000Z, description: the seat, checksum recorded; Audio evidence 2, file "seat.jpg", transcript saved (3 words)',
      'Support pathway details: Selected pathway: Save Private; Selected provider: p1; Brief included: yes',
      'Escalation details: Redaction level selected: heavy; Vehicle plate: KDD 123A',
      'Additional saved notes: Core Context: Crowded,passengers_nearby; Felt Unsafe: yes',
    ].join('\n\n'),
    tags: ['road_rage', 'verbal_harassment', 'road-rage', "don't_stop"],
    sources: [
      'Saved statement or text evidence',
      'Incident description',
      'Date, time, and location fields',
      'Impact and safety fields',
      'Saved tags and pattern fields',
      'Evidence metadata',
      'Pathway and provider fields',
      'Escalation fields',
      'Follow-up answers',
    ],
    timestamp: formatCaseDateTime(AT),
    isEdited: true,
    wordCount: expect.any(Number),
    readingTime: 1,
  });
});

// Feeds the compiled text back in as the person's own. It contains section headings, so it is
// returned whole, with one source, instead of getting all sections a second time. The last case
// shows that a heading in the middle of the text is enough.
test('a saved statement stays as it is', () => {
  const compiled = compile(FULL);
  const again = compile({ ...FULL, textEvidence: compiled?.content });
  expect(again).toMatchObject({ content: compiled?.content, sources: ['Saved edited statement'], isEdited: true });
  expect(compile({ ...FULL, textEvidence: 'On Monday. When and where: here' })?.content).toBe(
    'On Monday. When and where: here',
  );
});

// `undefined` in the last column means that there is no statement. Witness details count as
// something said, but they are written only if witnesses were confirmed, so that row ends with an
// empty text and therefore none. In the row with the same words twice, spacing and capitals are
// ignored in the comparison and the notes' spelling is kept.
test.each<[string, Partial<ReportDraft>, string | undefined]>([
  ['a date, a place and tags', { datetime: FULL.datetime, location: FULL.location, patterns: ['other'] }, undefined],
  ['details of witnesses nobody named', { witnessDetails: 'two women' }, undefined],
  ['the chosen way', { selectedPathway: 'referral' }, 'Support pathway details: Selected pathway: Referral'],
  ['the same words twice', { textEvidence: 'He  hit me', incidentDescription: 'he hit me ' }, 'He  hit me'],
  [
    'an escalation',
    { incidentDescription: 'He ran.', escalationData: { redactionLevel: 'light', contactPreference: 'none' } },
    'Incident description: He ran.\n\nEscalation details: Redaction level selected: light; Contact preference: none',
  ],
  [
    'an escalation with a call from the partner',
    {
      incidentDescription: 'He ran.',
      escalationData: { redactionLevel: 'light', contactPreference: 'none' },
      partnerSharing: { partnerStableId: 'ke-coast-dorva', requested: true, callback: { requested: true } },
    },
    'Incident description: He ran.\n\nEscalation details: Redaction level selected: light',
  ],
  [
    'a provider under review',
    {
      referralSelection: {
        providerName: 'Help Centre',
        providerType: 'Hotline',
        includeBrief: false,
        serviceScope: ['Advice', 'Shelter'],
        coverage: 'Nairobi',
      } as ReportDraft['referralSelection'],
      fallbackNumber: '1195',
    },
    'Support pathway details: Provider: Help Centre (Hotline); Contact channel unavailable while provider review is pending; Brief included: no; Services: Advice, Shelter; Coverage: Nairobi',
  ],
])('of %s alone', (_, fields, content) => {
  expect(compile(fields)?.content).toBe(content);
});

// Reading time is rounded up at 200 words a minute and is at least one minute, so 200 words give 1
// and 201 give 2. A non-breaking space also separates words.
test('lengths, sizes and labels', () => {
  expect([0, 200, 201].map(getStatementReadingTime)).toEqual([1, 1, 2]);
  expect(countStatementWords(' a\u00a0b\tc\n')).toBe(3);
  expect([1023, 1024, 1536, 1_048_576].map(formatSize)).toEqual(['1023 B', '1 KB', '1.5 KB', '1 MB']);
  expect(['HIGH', 'save-private'].map(formatStatementTagLabel)).toEqual(['HIGH', 'Save Private']);
});

// `Short one.` has 10 characters and is too short. Ten different long sentences remain, of which
// the first eight are kept in their order.
test('only whole sentences of some length are suggested, each once', () => {
  const long = (n: number) => `This is the long sentence number ${n}.`;
  const transcript = ['Short one.', ...Array.from({ length: 10 }, (_, n) => long(n)), long(0)].join(' ');
  expect(buildTranscriptSuggestions(draft({ mediaFiles: [{ ...photo, transcript }] }))).toEqual(
    Array.from({ length: 8 }, (_, n) => long(n)),
  );
});
