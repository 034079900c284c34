/*
 * Pins down what an escalation packet tells at each redaction level, and how much less a partner
 * gets. The first tests take one part each: contact, time, place, statement, evidence and tags.
 * The last one mixes generated names, numbers and places into the free texts and searches the
 * finished packets for them. Small builders make drafts and files with fixed defaults, so each
 * test shows only the fields it is about.
 */
import fc from 'fast-check';
import type { EvidenceMediaFile, ReportDraft } from '~/features/drafts/record/draftRecord';
import { buildDorvaPacket, buildEscalationPacket } from './escalationPacket';

const NOW = new Date('2026-12-22T10:00:00Z');
const draft = (fields: Partial<ReportDraft> = {}): ReportDraft => ({
  id: 'd1',
  createdAt: NOW,
  updatedAt: NOW,
  ...fields,
});
/**
 * Fields given by a test come last and replace whole values: a test that passes its own
 * escalationData must repeat the level, or it isn't "heavy" any more.
 */
const heavy = (fields: Partial<ReportDraft> = {}) => draft({ escalationData: { redactionLevel: 'heavy' }, ...fields });
/**
 * The file name holds a person's name and the checksum is a short known text, so that tests can
 * look for either in the packet.
 */
const file = (fields: Partial<EvidenceMediaFile> = {}): EvidenceMediaFile => ({
  id: 'e1',
  type: 'photo',
  uri: '',
  fileName: 'Jane Doe.jpg',
  size: 5,
  timestamp: NOW,
  checksum: 'abc',
  ...fields,
});

test('a report that says nothing gives a packet that says so', () => {
  // Without escalationData the level is "light", which still redacts names and contact values. The
  // whole packet is compared, so a new field with a value has to be added here.
  expect(buildEscalationPacket(draft(), { generatedAt: NOW })).toEqual({
    version: '1.0',
    generatedAt: '2026-12-22T10:00:00.000Z',
    pathway: 'escalate',
    redactionLevel: 'light',
    contact: { preference: 'none', label: 'No follow-up contact requested' },
    content: {
      timeRange: 'Not provided',
      location: 'Not provided',
      incidentDescription: 'No incident description recorded in this draft.',
      statement: 'No statement text recorded in this draft.',
      tags: [],
      patterns: [],
      transportIdentifiers: [],
    },
    evidenceManifest: [],
    redaction: {
      appliedLabels: ['Packet text redacted for names and contact values'],
      textFields: ['incident description', 'statement', 'witness details', 'evidence descriptions'],
      evidenceMetadata: 'Text metadata redacted for names and contact values',
      mediaProcessing: [],
    },
  });
});

test.each([
  [
    { contactPreference: 'alias', alias: ' Rose ' },
    { preference: 'alias', alias: 'Rose', label: 'Alias: Rose' },
  ],
  [
    { contactPreference: 'alias', alias: ' ' },
    { preference: 'alias', label: 'Alias requested but not provided' },
  ],
  [{ alias: 'Rose' }, { preference: 'none', label: 'No follow-up contact requested' }],
] as const)('a contact of %j', (escalationData, contact) => {
  // The alias is trimmed, and one of blanks counts as not given. An alias without the preference
  // for it isn't used at all.
  expect(buildEscalationPacket(draft({ escalationData })).contact).toEqual(contact);
});

test('a call that is wanted is told, unless an alias is, and only as long as it is wanted', () => {
  // The given callback fields are laid over a wanted call, so the last case is one that was
  // requested and then withdrawn.
  const contactOf = (callback: object, escalationData?: ReportDraft['escalationData']) => {
    const partnerSharing = { partnerStableId: 'p', requested: true, callback: { requested: true, ...callback } };
    return buildDorvaPacket(draft({ partnerSharing, escalationData }), { pathway: 'escalate' }).contact;
  };
  // Only the label tells of the call; the preference stays "none", because no alias was chosen.
  expect(contactOf({})).toEqual({ preference: 'none', label: 'Follow-up call requested' });
  expect(contactOf({}, { contactPreference: 'alias', alias: 'Rose' }).label).toBe('Alias: Rose');
  expect(contactOf({ withdrawnAt: NOW.toISOString() }).label).toBe('No follow-up contact requested');
});

// "--:--" stands for a time that wasn't given and is left out. Without a date nothing is told, not
// even the accuracy.
test.each([
  [{ date: '2024-03-05', time: '--:--', accuracy: 'approximate' }, '2024-03-05 (approximate)'],
  [{ date: '2024-03-05', time: '18:05', accuracy: 'exact' }, '2024-03-05 18:05 (exact)'],
  [{ date: '', time: '--:--', accuracy: 'exact' }, 'Not provided'],
] as const)('a time of %j', (datetime, timeRange) => {
  expect(buildEscalationPacket(draft({ datetime })).content.timeRange).toBe(timeRange);
});

const place = {
  description: 'Kencom stage',
  type: 'stage_or_stop',
  coordinates: { latitude: -1.286389, longitude: 36.817223 },
};

test('the place is told as exactly as the level allows, and to a partner never as a position', () => {
  const location = (packet: { content: { location: string } }) => packet.content.location;
  // At "light" the description, the type as stored and the position are joined; at "heavy" only
  // the type is left, written as words.
  expect(location(buildEscalationPacket(draft({ location: place })))).toBe(
    'Kencom stage | stage_or_stop | Coordinates: -1.286389, 36.817223',
  );
  expect(location(buildEscalationPacket(heavy({ location: place })))).toBe(
    'Stage Or Stop location, exact details redacted',
  );
  // Without a type there is nothing harmless left to say, so a fixed sentence takes its place.
  expect(location(buildEscalationPacket(heavy({ location: { address: 'x' } })))).toBe('Exact location redacted');
  // This draft is at "light", so the position is missing because of the receiver and not because
  // of the level.
  expect(location(buildDorvaPacket(draft({ location: place }), { pathway: 'escalate' }))).toBe(
    'Kencom stage | stage_or_stop',
  );
});

test('a saved statement gives only its own words, and to a partner no position', () => {
  // The first line is nothing but a position and goes completely for a partner; the one inside the
  // sentence is replaced by a mark, so the sentence stays readable.
  const own = 'Coordinates: 1, 2\nHe followed me to -1.286389,36.817223.';
  const text = 'When and where: Location: Kencom stage | Coordinates: -1.286389, 36.817223; Impact: fear';
  // Four parts in one text: notes, a copy of the incident description, the compiled part and the
  // person's own words. Only the first and the last belong in the statement, as the others are
  // already told elsewhere in the draft.
  const textEvidence = `My notes\n\nIncident description: He shouted\n\n${text}\n\n${own}`;
  const escalationData = { redactionLevel: 'none' } as const;
  const told = draft({ textEvidence, incidentDescription: 'He shouted', compiledParts: [{ text }], escalationData });
  const partner = buildDorvaPacket(told, { pathway: 'escalate' });
  expect(partner.content.statement).toBe('My notes\n\nHe followed me to [redacted location].');
  expect(buildEscalationPacket(told).content.statement).toBe(`My notes\n\n${own}`);
  // Begins with the same words as the compiled part, but the draft has no compiledParts. The
  // opening alone must not get a person's own text removed.
  const typed = draft({ textEvidence: `When and where: on Monday\n${own}`, escalationData });
  expect(buildEscalationPacket(typed).content.statement).toBe(typed.textEvidence);
});

test('only real places are looked for in the texts', () => {
  // Three traps: "brother" contains the type "other", the place is written in capitals with two
  // spaces, and the placeholder address also occurs in the text. Only the place may be replaced.
  const incidentDescription = 'My brother saw it at KENCOM  STAGE. Location not available.';
  const location = { description: 'Kencom stage', type: 'other', address: 'Location not available' };
  const { content } = buildEscalationPacket(heavy({ incidentDescription, location }));
  expect(content.incidentDescription).toBe('My brother saw it at [redacted location]. Location not available.');
  // A placeholder that merely says a location was captured is no place, and is told as not
  // provided.
  const unknown = draft({ location: { address: 'Location captured' } });
  expect(buildEscalationPacket(unknown).content.location).toBe('Not provided');
});

test('at "heavy" no part of the address tells the place either', () => {
  // Each part between the commas is looked for alone and in any case, with letters beyond ASCII
  // too. The bare number 100 is left out, or the sum of money in the text would be lost.
  const location = { address: 'Kencom, Moi Avenue, Kĩambũ, 100' };
  const incidentDescription = 'I got in at kencom for 100 bob, near Moi avenue in Kĩambũ.';
  const { content } = buildEscalationPacket(heavy({ incidentDescription, location }));
  expect(content.incidentDescription).toBe(
    'I got in at [redacted location] for 100 bob, near [redacted location] in [redacted location].',
  );
});

test('evidence is listed without what could tell more', () => {
  const mediaFiles = [file(), file({ type: 'audio', transcript: ' He is Tom Otieno ', description: ' ' })];
  const list = (report: ReportDraft) => buildEscalationPacket(report).evidenceManifest;
  // At "heavy" the ids are made from type and position in the whole list, so the second file is
  // audio-2 although it is the first recording.
  expect(list(heavy({ mediaFiles }))).toMatchObject([
    { id: 'photo-1', label: 'Photo evidence 1', sizeBytes: 5, capturedAt: NOW.toISOString() },
    { id: 'audio-2', label: 'Audio evidence 2', transcript: 'He is [redacted name]' },
  ]);
  // toMatchObject ignores extra fields, so the missing checksum needs a check of its own over the
  // whole list.
  expect(JSON.stringify(list(heavy({ mediaFiles })))).not.toContain('abc');
  expect(list(draft({ mediaFiles }))[0]).toMatchObject({ id: 'e1', label: '[redacted name].jpg', checksum: 'abc' });
  // A description of blanks leaves no key behind, rather than an empty text.
  expect(list(draft({ mediaFiles }))[1]).not.toHaveProperty('description');
});

test('a file name that the app made stays whole, whatever digits stand in it', () => {
  // Has long runs of digits that a search for phone numbers could take for one.
  const id = '502750b7-1234-4567-8901-23456789abcd';
  const labelOf = (fileName: string) =>
    buildEscalationPacket(draft({ mediaFiles: [file({ id, fileName })] })).evidenceManifest[0]?.label;
  expect(labelOf(`evidence-${id}.jpeg`)).toBe(`evidence-${id}.jpeg`);
  // Without the file's own id in it the name is treated as text, and the number is replaced.
  expect(labelOf('evidence-0722111222.jpeg')).toBe('evidence-[redacted contact].jpeg');
  // Containing the id isn't enough: a number in place of the ending, or words after the id, must
  // still be redacted.
  expect(labelOf(`evidence-${id}.0722111222`)).not.toContain('0722111222');
  expect(labelOf(`evidence-${id} Jane Doe.jpeg`)).not.toContain('Jane');
});

test('own tags are redacted like text, and each is told once', () => {
  // The second custom tag becomes the same label as the stored verbal_harassment, so it is dropped
  // as a repeat.
  const tags = { selectedTags: ['groping', 'verbal_harassment'], customTags: ['by Tom Otieno', 'verbal harassment'] };
  expect(buildEscalationPacket(draft(tags)).content.tags).toEqual([
    'Groping',
    'Verbal Harassment',
    'By [redacted name]',
  ]);
});

test('a referral without its brief tells a partner nothing of the report', () => {
  // The description, file and witness are there so that the packet has something to hold back.
  const report = draft({ incidentDescription: 'secret', mediaFiles: [file()], includeBrief: false, witnesses: true });
  const packet = buildDorvaPacket(report, { pathway: 'referral' });
  expect(packet.content).toEqual({
    timeRange: 'Not shared',
    location: 'Not shared',
    incidentDescription: 'Details not shared',
    statement: 'Details not shared',
    tags: [],
    patterns: [],
    transportIdentifiers: [],
  });
  expect(packet.evidenceManifest).toEqual([]);
  // The same report on the other pathway tells its description, so includeBrief counts only for a
  // referral.
  expect(buildDorvaPacket(report, { pathway: 'escalate' }).content.incidentDescription).toBe('secret');
});

const from = (...options: string[]) => fc.constantFrom(...options);
/**
 * Filled up with zeros on the left, so 7 becomes "007" and the length is always the one asked for.
 */
const digits = (length: number) =>
  fc.integer({ min: 0, max: 10 ** length - 1 }).map((n) => String(n).padStart(length, '0'));
/**
 * Whole numbers divided by a million give at most six decimals and never the exponent form, so a
 * position is written in plain digits.
 */
const position = fc.record({
  latitude: fc.integer({ min: -4_000_000, max: 4_000_000 }).map((n) => n / 1_000_000),
  longitude: fc.integer({ min: 34_000_001, max: 41_999_999 }).map((n) => n / 1_000_000),
});
/**
 * One set of secrets for a report, in the many ways people write them: "0712-345 678" or an
 * opening bracket before a phone number, plates with and without a space. Some places hold
 * brackets and dots, which mean something else in a regular expression unless they are escaped.
 */
const secrets = fc.record({
  name: fc
    .tuple(from('Jane', 'Peter', 'Akinyi', 'Mary'), from('Otieno', 'Wanjiku', "Ng'ang'a", 'Mwangi Kamau'))
    .map((words) => words.join(' ')),
  plate: fc.tuple(from('KBZ', 'KMFB', 'kca'), from('', ' '), digits(3), from('A', 'z')).map((parts) => parts.join('')),
  phone: fc
    .tuple(
      from('07', '+2547', '254 7', '(07'),
      digits(2),
      from(' ', '-', '.', ''),
      digits(3),
      from(' ', '-', ''),
      digits(3),
    )
    .map((parts) => parts.join('')),
  email: fc.tuple(from('jane', 'p.otieno+1', 'MARY'), from('@mail.org', '@post.co.ke')).map((parts) => parts.join('')),
  place: fc
    .tuple(
      from('Kencom', 'Tom Mboya Street', 'Odeon (upper gate)', 'stage 4'),
      from('', ' near Archives', ', shop no. 7'),
    )
    .map((parts) => parts.join('')),
  address: from('Moi Avenue 12', 'Ngara road', 'River Road, Nairobi', 'plot 5'),
  position,
});
/**
 * Ordinary words that are easily confused with secrets: capitals at the start of a sentence, a
 * short number, and "brother" with "other" inside. They stand right beside the secrets, where they
 * could disturb the search for them.
 */
const filler = from(
  'he shouted at me',
  'Then',
  'my brother saw it',
  'the tout of',
  '1195',
  'On Monday',
  'kwa stage',
  'and',
);
const gap = from(' ', ', ', '. ', '\n', ' | ');

/** Texts in which every secret stands once or more, in any order, between ordinary words. */
const reports = secrets.chain((secret) => {
  const { latitude, longitude } = secret.position;
  const coordinates = `Coordinates: ${latitude}, ${longitude}`;
  const { name, plate, phone, email, place: description, address } = secret;
  // The place also comes in capitals, and the position on a line of its own, as a labelled line.
  const told = [name, plate, phone, email, description, address, description.toUpperCase(), `\n${coordinates}\n`];
  // Takes three to eight of the eight parts in random order. The fillers are always eight, so each
  // part has one after it, whatever number was drawn.
  const text = fc
    .tuple(
      fc.shuffledSubarray(told, { minLength: 3 }),
      fc.array(fc.tuple(gap, filler, gap), { minLength: 8, maxLength: 8 }),
    )
    .map(([parts, between]) => parts.map((part, index) => part + between[index]?.join('')).join(''));
  // Seven separate texts, one for each free field below, so that each field gets its own mixture
  // of the same secrets.
  const texts = fc.tuple(text, text, text, text, text, text, text);
  return texts.map(([incidentDescription, textEvidence, impactSummary, witnessDetails, note, transcript, tag]) => ({
    hidden: [name, plate, phone, email, description, address, `${latitude}, ${longitude}`],
    report: heavy({
      incidentDescription,
      textEvidence,
      impactSummary,
      witnesses: true,
      witnessDetails,
      customTags: [tag],
      location: { description, address, type: 'other', coordinates: secret.position },
      escalationData: { redactionLevel: 'heavy', vehiclePlate: plate, saccoOperator: `${name} of ${address}` },
      mediaFiles: [file({ fileName: `${name} ${phone}.jpg`, description: note, transcript })],
    }),
  }));
});

test('no name, number, plate, place or position leaves at "heavy"', () => {
  fc.assert(
    fc.property(reports, ({ hidden, report }) => {
      // Both receivers are tried with the same report, as the packet for a partner is built by a
      // function of its own.
      for (const packet of [buildEscalationPacket(report), buildDorvaPacket(report, { pathway: 'escalate' })]) {
        // Searching the written form covers each field of the packet, including ones added later;
        // lower case on both sides finds the capital spellings too.
        const texts = JSON.stringify(packet, null, 1).toLowerCase();
        for (const secret of hidden) {
          // Written as JSON and stripped of its quotes, the secret gets the same escapes as the
          // packet; otherwise one with an escaped character could be missed.
          const written = JSON.stringify(secret).slice(1, -1).toLowerCase();
          if (texts.includes(written)) throw new Error(`${secret} stands in ${texts}`);
        }
      }
    }),
    { numRuns: 500 },
  );
});
