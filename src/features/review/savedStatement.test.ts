// A statement that was saved goes out with what its person wrote, and without what the app had put there.
import fc from 'fast-check';
import type { EvidenceMediaFile, ReportDraft } from '~/features/drafts/record/draftRecord';
import { withCompiledParts } from '~/features/drafts/record/ownWords';
import { buildDorvaPacket, buildEscalationPacket } from '~/features/support/packet/escalationPacket';
import { cleanStatementFormat } from './statement/maskStatement';
import { buildStatementReviewFromDraft, compiledPartsOf } from './statement/statementCompiler';

const AT = new Date('2026-03-02T05:30:00Z');
const voice: EvidenceMediaFile = {
  id: 'e1',
  type: 'audio',
  uri: '',
  fileName: 'voice.m4a',
  size: 5,
  timestamp: AT,
  description: 'His voice; mine too',
};
/**
 * Semicolons, line breaks and a blank line stand inside these fields, though the compiled text is
 * divided by the same signs. A person's words can therefore not be told from compiled parts by
 * splitting alone.
 */
const REPORT: ReportDraft = {
  id: 'd1',
  createdAt: AT,
  updatedAt: AT,
  incidentDescription: 'It was Mary.\nShe held the door; nobody helped.',
  impactSummary: 'I was afraid.\n\nI still am.',
  datetime: { date: '2026-03-01', time: '18:05', accuracy: 'approximate' },
  location: {
    description: 'Kencom stage',
    address: 'Moi Avenue',
    type: 'street',
    coordinates: { latitude: -1.286389, longitude: 36.817223 },
  },
  witnesses: true,
  mediaFiles: [voice],
  patterns: ['stalking'],
  escalationData: { redactionLevel: 'none', contactPreference: 'alias', alias: 'Jasmine', vehiclePlate: 'KDD 123A' },
  selectedPathway: 'escalate',
};

/** As the page saves it. */
function save(draft: ReportDraft, edit: (text: string) => string): ReportDraft {
  // The edit gets the whole text, compiled parts included, or an empty one when there is no
  // statement to build.
  const textEvidence = edit(buildStatementReviewFromDraft(draft)?.content ?? '').trim();
  // `compiledPartsOf` reads the draft as it was before the edit. Its parts join those on record,
  // since a later save must still know what an earlier one put there.
  return { ...draft, textEvidence, compiledParts: withCompiledParts(draft.compiledParts, compiledPartsOf(draft)) };
}
const sent = (draft: ReportDraft) => buildEscalationPacket(draft).content.statement;
/**
 * Changes the report after its statement was saved. The description stays the same, so it is what
 * goes out when the saved text holds no words of the person's own.
 */
const moved = (draft: ReportDraft): ReportDraft => ({
  ...draft,
  location: { description: 'Odeon' },
  impactSummary: 'None',
  escalationData: { redactionLevel: 'none' },
  mediaFiles: [],
});
const NOTES = 'On my way home.\nIt was dark; I ran.';

test.each<[string, Partial<ReportDraft>, (text: string) => string, string]>([
  ['nothing new', {}, (text) => text, REPORT.incidentDescription ?? ''],
  ['a new beginning', {}, (text) => `I ran.\n\n${text}`, 'I ran.'],
  ['a new end', {}, (text) => `${text}\n\nI ran; she followed.`, 'I ran; she followed.'],
  [
    'words within a part',
    {},
    (text) => text.replace('Kencom stage', 'Kencom stage, upstairs'),
    'Location: Kencom stage, upstairs | Moi Avenue | street | Coordinates: -1.286389, 36.817223',
  ],
  ['words behind a part', {}, (text) => text.replace('I still am.', 'I still am. I ran.'), 'I still am. I ran.'],
  [
    'a corrected description',
    {},
    (text) => text.replace('It was Mary.', "It was Mary's brother."),
    "Incident description: It was Mary's brother.",
  ],
  ['notes from before', { textEvidence: NOTES }, (text) => text, NOTES],
  [
    'answers to questions',
    { followUpAnswers: { feltUnsafe: 'Yes; often' } },
    (text) => text,
    'Additional saved notes: Felt Unsafe: Yes; often',
  ],
  ['only own words', {}, () => 'Location: Kencom; that is all', 'Location: Kencom; that is all'],
  [
    'parts taken out',
    {},
    (text) => text.replace('Date/time: 2026-03-01 18:05 (approximate); ', ''),
    REPORT.incidentDescription ?? '',
  ],
  [
    'only a separator left of a part',
    {},
    (text) => text.replace(/When and where:.*/, ';'),
    REPORT.incidentDescription ?? '',
  ],
])('a statement with %s, also when it is saved again', (_, fields, edit, expected) => {
  const first = save({ ...REPORT, ...fields }, edit);
  expect(sent(moved(first))).toBe(expected);
  // Saving again without a change must neither turn compiled parts into own words nor lose the own
  // words.
  const second = save(first, (text) => text);
  expect(sent(moved(second))).toBe(expected);
});

/**
 * Words that are easily taken for compiled ones: separators, a heading, a piece of the place.
 * "Kencom" alone may go out, so the checks below look for "Kencom stage".
 */
const ADDED = [
  'I ran',
  'a; b',
  'Kencom',
  'When and where: at noon',
  'street | upstairs',
  'He said "stop" ;)',
  'one\n\ntwo',
];
/**
 * Inserting adds spaces, so spacing is left out of the comparison, and letter case with it.
 */
const signs = (text: string) => text.replace(/\s+/g, '').toLowerCase();

test('no added word is lost, wherever it stands, and the old place leaves no more than the present one', () => {
  const additions = fc.array(fc.tuple(fc.nat(1200), fc.constantFrom(...ADDED)), { minLength: 1, maxLength: 4 });
  fc.assert(
    fc.property(additions, fc.boolean(), fc.boolean(), (added, isClean, hasNotes) => {
      // The numbers make each addition unique: when "Kencom" is drawn twice, both "<0 Kencom 0>"
      // and "<1 Kencom 1>" must be found.
      const texts = added.map(([at, words], index) => ({ at, text: `<${index} ${words} ${index}>` }));
      const insert = (text: string) => {
        // Cuts around separators, which stay, and at a space after a small letter, which the join
        // puts back: "a; b" gives "a", ";" and " b".
        const parts = text.split(/(?<=[;|:\n])|(?=[;|\n])|(?<=[a-z]) /);
        // The remainder turns any drawn number into a place that exists: 1200 with 70 parts gives
        // index 10, behind the eleventh part.
        const places = parts.map(
          (part, index) =>
            part + texts.flatMap(({ at, text: words }) => (at % parts.length === index ? [words] : [])).join(''),
        );
        return places.join(' ');
      };
      let draft = save({ ...REPORT, ...(hasNotes && { textEvidence: NOTES }) }, insert);
      if (isClean) draft = save(draft, cleanStatementFormat);
      const now = moved(draft);
      for (const { text } of texts) expect(signs(sent(now))).toContain(signs(text));
      // Words set inside an old part can keep that part in the statement, as the table shows, so
      // the old place is ruled out under heavy redaction.
      const escalationData = { redactionLevel: 'heavy' } as const;
      expect(sent({ ...now, escalationData })).not.toMatch(/Kencom stage|Moi Avenue/i);
      // Without its time, whose seconds may be 36.8, too.
      const partner = { ...buildDorvaPacket(now, { pathway: 'escalate' }), generatedAt: '' };
      // The old longitude begins with 36.8; it is looked for in the whole packet, not just in the
      // statement.
      expect(JSON.stringify(partner)).not.toContain('36.8');
    }),
    { numRuns: 1000 },
  );
});

test('of the old report nothing goes out beside new paragraphs', () => {
  const added = fc.array(fc.tuple(fc.nat(30), fc.constantFrom(...ADDED)), { maxLength: 4 });
  fc.assert(
    fc.property(added, (paragraphs) => {
      const insert = (text: string) => {
        const parts = text.split('\n\n');
        // One more place than there are parts, so that a paragraph can also land at the very end.
        // The list grows with each insertion, and the remainder with it.
        for (const [at, words] of paragraphs) parts.splice(at % (parts.length + 1), 0, words);
        return parts.join('\n\n');
      };
      const statement = sent(moved(save(REPORT, insert)));
      expect(statement).not.toMatch(/Kencom stage|Moi Avenue|Jasmine|KDD|voice|36\.8|approximate|afraid/);
    }),
    { numRuns: 300 },
  );
});
