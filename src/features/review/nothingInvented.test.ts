// Fills in reports at random, as the forms do it, and reads every text that is made from them.
import fc from 'fast-check';
import type { CaseRecord } from '~/features/cases/caseRecords';
import { readCaseValues } from '~/features/cases/detail/caseValues';
import { buildLocalCaseRecordFromDraft } from '~/features/cases/localCase';
import { buildCaseSummary, type ReferralWorkflow } from '~/features/cases/sending/caseWorkflow';
import type { EvidenceMediaFile, ReportDraft, ReportPathway } from '~/features/drafts/record/draftRecord';
import {
  buildWhatHappenedFields,
  CONTEXT_TAGS,
  IMPACT_LEVELS,
  INCIDENT_PATTERNS,
  readWhatHappenedForm,
} from '~/features/report/whatHappenedForm';
import {
  buildLocationPatch,
  buildTimePatch,
  DURATIONS,
  EMPTY_PLACE,
  LOCATION_TYPES,
  startingTime,
  TIME_ACCURACIES,
} from '~/features/report/whereWhenForm';
import { buildDorvaPacket, buildEscalationPacket } from '~/features/support/packet/escalationPacket';
import { CASE_REPORT_COPY as COPY } from '~/i18n/casesCopy';
import { CONSENT_FACT_COPY } from '~/i18n/consentCopy';
import { REPORT_WORDS } from '~/i18n/reportWordsCopy';
import { buildConsentSummary } from './consent/consentSummary';
import { buildStatementReviewFromDraft, compiledPartsOf } from './statement/statementCompiler';
import { buildStatementExportHtml } from './statement/statementPage';
import { buildStatementExportPayload } from './statement/statementPayload';

/** The forms begin with this moment, and nobody told it. */
const FORM_OPENED = new Date('2031-05-06T07:08:00');
/**
 * Differs from `FORM_OPENED`, so a `2031` or `07:08` in a text gives away the form's starting time
 * and not a stored timestamp.
 */
const TODAY = new Date('2026-12-23T10:00:00');
/**
 * Its first groups fit the second pattern in `CODES`, so the id is noticed on a screen with its
 * hyphens or without them.
 */
const ID = '3f2504e0-4f89-41d3-9a0c-0305e82c3301';

const maybe = <Value>(value: fc.Arbitrary<Value>) => fc.option(value, { nil: undefined });
/**
 * The array is copied because `subarray` wants a mutable one. The result keeps the order of the
 * list and may be empty.
 */
const some = <Value>(values: readonly Value[]) => fc.subarray([...values]);
/**
 * Either this one text or nothing. As the text is fixed, the test can search for it word for word.
 */
const typed = (text: string) => maybe(fc.constant(text));

/** What a person answered; everything else was only looked at, or taken back. */
const answers = fc.record({
  hasOpened: fc.record({ details: fc.boolean(), place: fc.boolean(), time: fc.boolean() }),
  patterns: some(INCIDENT_PATTERNS),
  description: typed('he grabbed my bag'),
  impactLevel: maybe(fc.constantFrom(...IMPACT_LEVELS)),
  impact: typed('afraid of the ride home'),
  witnesses: fc.boolean(),
  witnessNote: typed('the woman in red'),
  details: some(CONTEXT_TAGS),
  needsHelp: fc.boolean(),
  placeMode: fc.constantFrom('general', 'manual', 'current'),
  placeType: maybe(fc.constantFrom(...LOCATION_TYPES)),
  placeName: typed('kencom stage'),
  exactPlace: typed('behind the blue kiosk'),
  date: typed('2019-03-05'),
  time: typed('18:45'),
  accuracy: maybe(fc.constantFrom(...TIME_ACCURACIES)),
  duration: maybe(fc.constantFrom(...DURATIONS)),
  notes: typed('my notes of that evening'),
  customTags: some(['night bus', 'route_46']),
  files: some(['own', 'named', 'hidden']),
  redactionLevel: fc.constantFrom('none', 'light', 'heavy'),
  wantsContact: fc.boolean(),
  alias: typed('jasmine'),
  plate: typed('KDD 123A'),
  includeBrief: fc.boolean(),
  /** The statement was saved once, and the report changed afterwards. */
  hasOldStatement: fc.boolean(),
});
type Answers = typeof answers extends fc.Arbitrary<infer Value> ? Value : never;

/**
 * Two of the names are built from the report's id, one of them without hyphens, and only
 * `seat.jpg` stands for a name worth showing. `...file` comes last, so the recording's `audio`
 * replaces the default `photo`.
 */
const FILES: Record<string, EvidenceMediaFile> = Object.fromEntries(
  [
    { id: 'own', fileName: `evidence-${ID}.jpg`, captureSource: 'camera' as const },
    { id: 'named', fileName: 'seat.jpg', captureSource: 'media_library' as const },
    {
      id: 'hidden',
      fileName: `evidence-${ID.replaceAll('-', '')}.m4a`,
      type: 'audio' as const,
      captureSource: 'stealth_auto' as const,
      description: 'Auto-recorded via stealth mode',
    },
  ].map((file) => [file.id, { type: 'photo', uri: 'x', size: 5, timestamp: TODAY, checksum: 'fingerprint', ...file }]),
);

/**
 * Runs the answers through the forms' own builders, each adding to the draft before it. A page
 * that wasn't opened adds nothing although `told` still holds its answers, so expectations about
 * those pages have to ask `hasOpened` too.
 */
function fillIn(told: Answers): ReportDraft {
  // Patterns are set without opening a page, so their facts below don't depend on `hasOpened`.
  let draft: ReportDraft = { id: ID, createdAt: TODAY, updatedAt: TODAY, patterns: told.patterns };
  if (told.hasOpened.details) {
    const form = {
      ...readWhatHappenedForm(draft),
      description: told.description ?? '',
      impact: told.impact ?? '',
      contextTags: told.details,
      witnesses: told.witnesses,
      witnessDetails: told.witnessNote ?? '',
      immediateHelp: told.needsHelp,
      // What nobody answered stays as the form begins.
      ...(told.impactLevel && { severity: told.impactLevel, isSeverityGiven: true }),
    };
    draft = { ...draft, ...buildWhatHappenedFields(form, draft) };
  }
  if (told.hasOpened.place) {
    // The position and the placeholder address are there in every mode, and so is the exact place
    // if it was typed. It is left to `buildLocationPatch` to keep what the mode calls for.
    const place = {
      ...EMPTY_PLACE,
      locationMode: told.placeMode,
      customLocation: told.exactPlace ?? '',
      locationName: told.placeName ?? '',
      // Stored where the phone found a position and no address.
      address: 'Current device location',
      locationContext: told.placeType ?? '',
      coordinates: { latitude: -1.28638, longitude: 36.81722 },
    } as const;
    draft = { ...draft, ...buildLocationPatch(place) };
  }
  if (told.hasOpened.time) {
    // An unanswered date or time stays at the form's starting moment, and `given` alone tells it
    // from an answer. If that were ignored, `2031` would turn up in the texts and fail the test.
    const start = startingTime(FORM_OPENED);
    const time = {
      ...start,
      incidentDate: told.date ?? start.incidentDate,
      incidentTime: told.time ?? start.incidentTime,
      duration: told.duration ?? '',
      timeAccuracy: told.accuracy ?? start.timeAccuracy,
      given: { date: Boolean(told.date), time: Boolean(told.time), accuracy: Boolean(told.accuracy) },
    } as const;
    draft = { ...draft, ...buildTimePatch(time, draft) };
  }
  // These answers are set without a form builder. The provider is there in each report, and
  // `clinic_nbo_1` fits the first pattern in `CODES`, so showing its raw id on one of the person's
  // own screens fails the test.
  draft = {
    ...draft,
    customTags: told.customTags,
    mediaFiles: told.files.flatMap((id) => FILES[id] ?? []),
    textEvidence: told.notes,
    escalationData: {
      redactionLevel: told.redactionLevel,
      contactPreference: told.wantsContact ? 'alias' : 'none',
      alias: told.alias,
      vehiclePlate: told.plate,
    },
    includeBrief: told.includeBrief,
    selectedProvider: 'clinic_nbo_1',
    selectedChannel: 'call',
  };
  if (!told.hasOldStatement) return draft;
  // The old place and the old alias occur in no other answer, so whatever survives from the
  // outdated statement can be recognised in the newer texts.
  const before = { ...draft, location: { description: 'the old place' }, answered: [] };
  const escalationData = { alias: 'oldalias', contactPreference: 'alias' } as const;
  const old: ReportDraft = { ...before, escalationData, selectedPathway: 'escalate' };
  // The old statement takes the place of the notes, but it was made from a draft that held them.
  // That is why the notes are still expected in the texts afterwards.
  const textEvidence = buildStatementReviewFromDraft(old)?.content;
  return { ...draft, textEvidence, compiledParts: compiledPartsOf(old) };
}

/** What programs read, not people: ids, kinds and versions. */
const FOR_PROGRAMS = [
  'id',
  'schema',
  'version',
  'status',
  'currentStep',
  'mimeType',
  'checksum',
  'generatedAt',
  'createdAt',
  'updatedAt',
  'capturedAt',
  'pathway',
  'redactionLevel',
  'preference',
  'icon',
  'route',
  'actionRoute',
  'sends',
  'code',
  'source',
  'place',
  'localMediaFiles',
];

/**
 * Only strings are collected; numbers, booleans and dates yield nothing. A key on the list is
 * skipped at any depth with everything beneath it, while the items of an array are read, as their
 * keys are just indexes.
 */
function textsIn(value: unknown): string[] {
  if (typeof value === 'string') return [value];
  if (typeof value !== 'object' || value === null) return [];
  return Object.entries(value).flatMap(([key, inner]) => (FOR_PROGRAMS.includes(key) ? [] : textsIn(inner)));
}
/**
 * The line breaks keep a search from matching across the end of one text and the start of the
 * next.
 */
const read = (value: unknown) => textsIn(value).join('\n');

/** With the names that the case's cards give to the answers that have no words of their own. */
function readCase(record: CaseRecord, draft: ReportDraft | null): string {
  const values = readCaseValues(record, [], draft);
  const { impactLevel, immediateHelp } = values;
  return [read(values), impactLevel && COPY.impactLevel, immediateHelp && COPY.helpYes].filter(Boolean).join('\n');
}

/**
 * Sorts the texts by how they are judged: `own` is what the person sees on their own phone,
 * `compiled` is the statement in its forms, and `packets` is what others get. The groups matter
 * below, where `where in packets` and `where in own` choose the rules.
 */
function readAll(draft: ReportDraft) {
  const review = (pathway: ReportPathway) =>
    read(buildConsentSummary({ draft, pathway, isOnline: true, isSendingOn: true }).checklistItems);
  const statement = buildStatementReviewFromDraft(draft);
  const file = statement && buildStatementExportPayload(draft);
  // Read below without a draft, so the words have to come from the record and its summary alone.
  const sent = { ...buildLocalCaseRecordFromDraft(draft), id: 'c'.repeat(8), pathway: 'escalate' };
  const summary = { schemaVersion: '1.0', workflow: buildCaseSummary(draft, 'escalate') };
  const own = {
    review: review('save-private'),
    case: readCase(buildLocalCaseRecordFromDraft(draft), draft),
  };
  // Without a statement there is nothing to compile, and the loops below skip this group. In the
  // page, styles are dropped whole and each tag becomes a line break, so the texts of neighbouring
  // elements don't run together.
  const compiled: Record<string, string> = file
    ? {
        statement: statement.content,
        file: read({ ...file, privacySettings: null }),
        page: buildStatementExportHtml(file)
          .replace(/<style>.*?<\/style>/s, '')
          .replace(/<[^>]+>/g, '\n'),
      }
    : {};
  // The review for `escalate` stands here and not under `own`, so what must be hidden from a
  // packet must be hidden in its review too.
  const packets = {
    packet: read(buildEscalationPacket(draft)),
    partner: read(buildDorvaPacket(draft, { pathway: 'escalate' })),
    'review of the packet': review('escalate'),
    'case on another phone': readCase({ ...sent, summary }, null),
  };
  return { own, compiled, packets };
}

/** The review has words of its own for some choices, and writes out the others. */
const reviewWords = (kind: 'patterns' | 'locationTypes', code: string) =>
  (CONSENT_FACT_COPY[kind] as Record<string, string>)[code] ?? code;

/** What packets and statements keep of a choice, whether as a code or as a label. */
const packedWords = (text: string) => text.replaceAll('_', ' ').toLowerCase();

/** `orWords`: what a screen makes of the code that was sent. */
type Fact = { words: string; orWords?: string; isTold: boolean; isPacked?: boolean };

/** The words of a choice, and whether they were chosen. */
const choices = (kind: keyof typeof REPORT_WORDS, codes: readonly string[], chosen: readonly string[]) =>
  codes.map((code) => ({
    words: (REPORT_WORDS[kind] as Record<string, string>)[code] ?? code,
    isTold: chosen.includes(code),
  }));

/**
 * `repeated_pattern` fits the first pattern, and `3f2504e0-4f89` the second. The custom tag
 * `route_46` fits the first as well, so the person's own screens mustn't show it with its
 * underscore.
 */
const CODES = [/\b[a-z\d]+_[a-z\d_]+\b/i, /[0-9a-f]{8}-?[0-9a-f]{4}/i, /evidence-\w/, /coreContext/];
/**
 * Traces of a missing value, a failed number or an object that was pasted into a text.
 */
const FAULTS = /undefined|null|NaN|\[object/;

test('nothing is told that nobody said, nor in codes', () => {
  fc.assert(
    fc.property(answers, (told) => {
      const draft = fillIn(told);
      const { own, compiled, packets } = readAll(draft);
      const { details, place, time } = told.hasOpened;
      // An accuracy alone describes nothing, so `pproximate` is expected only beside a date or a
      // time.
      const isTimeTold = time && Boolean(told.date ?? told.time);
      // The exact place counts in manual mode only; typed in another mode, it must not appear.
      const isExact = place && told.placeMode === 'manual';
      const chosenDetails: readonly string[] = details ? told.details : [];
      const chosenPlace = place && told.placeType ? [told.placeType] : [];
      const needsHelp = details && told.needsHelp;
      // Three lists follow, because the case screen, the review and the packets word the same
      // choices differently. Each holds the choices that weren't made as well, so an invented one
      // is found too.
      const shown: Fact[] = [
        { words: 'need immediate support', isTold: needsHelp },
        ...choices('pattern', INCIDENT_PATTERNS, told.patterns),
        ...choices('detail', CONTEXT_TAGS, chosenDetails),
        ...choices('place', LOCATION_TYPES, chosenPlace),
      ];
      const chosen: readonly string[] = [...told.patterns, ...chosenPlace];
      const reviewed: Fact[] = [
        { words: 'need immediate support', isTold: needsHelp },
        ...INCIDENT_PATTERNS.map((code) => ({
          words: reviewWords('patterns', code),
          isTold: told.patterns.includes(code),
        })),
        ...LOCATION_TYPES.map((code) => ({
          words: reviewWords('locationTypes', code),
          isTold: chosenPlace.includes(code),
        })),
        ...choices('detail', CONTEXT_TAGS, chosenDetails),
      ];
      // The codes themselves are searched for, with the screen's words as a second chance. Details
      // and immediate help may be missing from a packet, but they may not stand there untold.
      const packed: Fact[] = [
        { words: 'Immediate help requested', isTold: needsHelp, isPacked: false },
        ...[...INCIDENT_PATTERNS, ...LOCATION_TYPES].map((code) => ({
          words: code,
          orWords: (REPORT_WORDS.place as Record<string, string>)[code] ?? code,
          isTold: chosen.includes(code),
        })),
        ...CONTEXT_TAGS.map((code) => ({ words: code, isTold: chosenDetails.includes(code), isPacked: false })),
      ];
      // Searched for in each text. The entries that are `false` outright are starting values and
      // internal words that nobody told. `pproximate` lacks its first letter so that the exact
      // search finds it with a capital or without.
      const facts: Fact[] = [
        { words: 'Impact level', isTold: details && told.impactLevel !== undefined, isPacked: false },
        { words: 'he grabbed my bag', isTold: details && told.description !== undefined },
        { words: 'afraid of the ride home', isTold: details && told.impact !== undefined },
        { words: 'the woman in red', isTold: details && told.witnesses && told.witnessNote !== undefined },
        {
          words: 'kencom stage',
          isTold: place && told.placeName !== undefined,
          isPacked: told.redactionLevel !== 'heavy',
        },
        {
          words: 'behind the blue kiosk',
          isTold: isExact && told.exactPlace !== undefined,
          isPacked: told.redactionLevel !== 'heavy',
        },
        { words: '2019', isTold: time && told.date !== undefined },
        { words: 'pproximate', isTold: isTimeTold && told.accuracy === 'approximate' },
        { words: 'night bus', isTold: told.customTags.includes('night bus') },
        { words: 'my notes of that evening', isTold: told.notes !== undefined },
        { words: '2031', isTold: false },
        { words: '07:08', isTold: false },
        { words: '7:08 AM', isTold: false },
        { words: 'General area', isTold: false },
        { words: 'Current device location', isTold: false },
        { words: 'stealth', isTold: false },
      ];
      // A throw fails the property, and fast-check then looks for a smaller report that still
      // fails, so the message should carry the whole text.
      const complain = (what: string, where: string, text: string) => {
        throw new Error(`${what} in ${where}:\n${text}`);
      };
      for (const [where, text] of Object.entries({ ...own, ...compiled, ...packets })) {
        // The statement itself stays as it was saved.
        const isOld = told.hasOldStatement && where in compiled;
        const isOwn = where in own;
        const choicesIn = where === 'review' ? reviewed : isOwn ? shown : packed;
        for (const { words, orWords = words, isTold, isPacked = true } of [...facts, ...choicesIn]) {
          // The person's own case must hold the words exactly. Elsewhere case and underscores
          // don't count, so `repeated_pattern` is also found as `Repeated pattern`.
          const isThere =
            isOwn && where !== 'review'
              ? text.includes(words)
              : [words, orWords].some((each) => packedWords(text).includes(packedWords(each)));
          if (isThere && !isTold && !isOld) complain(`"${words}" was not told, but stands`, where, text);
          // Something told may be missing only from a packet, and only where `isPacked` is false.
          // With heavy redaction that covers the place names, which the list of hidden words
          // further down then forbids.
          if (!isThere && isTold && (isPacked || !(where in packets)) && !isOld)
            complain(`"${words}" is missing`, where, text);
        }
        // A saved statement holds the notes as it showed them.
        for (const code of isOwn && !told.hasOldStatement ? [...CODES, FAULTS] : [FAULTS])
          if (code.test(text)) complain(`${code.exec(text)} stands`, where, text);
      }
      // The compiled texts are left out, since a statement saved earlier may still name the old
      // place and alias.
      for (const [where, text] of Object.entries({ ...own, ...packets })) {
        for (const words of ['the old place', 'oldalias'])
          if (text.includes(words)) complain(`"${words}" stands`, where, text);
      }
      for (const [where, text] of Object.entries(packets)) {
        // Fragments are enough here: `kencom` catches `kencom stage`, and `-1.28` catches the
        // latitude however it was rounded after that. The partner's packet must lack the position
        // at every level of redaction, the others only at `heavy`.
        const hidden = [
          ...(told.wantsContact ? [] : ['jasmine']),
          ...(told.redactionLevel === 'heavy' ? ['kencom', 'kiosk', '123A', 'seat.jpg', '-1.28'] : []),
          ...(where === 'partner' ? ['-1.28'] : []),
        ];
        for (const words of hidden)
          if (text.includes(words)) complain(`"${words}" was to be hidden, but stands`, where, text);
      }

      const { includeBrief, patterns, customTags, duration } = told;
      if (!includeBrief) {
        // Without the brief, `isTold` no longer matters: neither what was answered nor what wasn't
        // may stand in the referral.
        const packet = read(buildDorvaPacket(draft, { pathway: 'referral' }));
        for (const { words } of [...facts, ...shown])
          if (packet.includes(words)) complain(`"${words}" was kept out, but stands`, 'a referral', packet);
      } else {
        const { supportBrief } = buildCaseSummary(draft, 'referral') as ReferralWorkflow;
        const { included, selectedFields, ...brief } = supportBrief;
        // `ongoing` gives `isOngoing: true` even for a repeated pattern. Any other known length
        // gives `false`, but only if the pattern isn't repeated; otherwise the field is left out,
        // as it is for `unsure`.
        const isRepeated = chosenDetails.includes('repeated_pattern');
        const isLengthTold = time && duration !== undefined && duration !== 'unsure';
        // Programs read it, so it holds codes.
        const expected = {
          ...(patterns.length + customTags.length > 0 && { incidentCategories: [...patterns, ...customTags] }),
          ...(time &&
            told.date && {
              timeContext: { date: told.date, ...(told.accuracy && { accuracy: draft.datetime?.accuracy }) },
            }),
          ...(place && told.placeType && { locationType: told.placeType }),
          ...(isLengthTold && (duration === 'ongoing' || !isRepeated) && { isOngoing: duration === 'ongoing' }),
        };
        // The round trip through JSON drops keys that are `undefined` and turns dates into text,
        // so the comparison sees what a program would receive.
        expect(JSON.parse(JSON.stringify(brief))).toEqual(expected);
        // `selectedFields` must be as long as the brief has fields, and an empty brief must not
        // call itself included.
        const count = Object.keys(expected).length;
        expect({ included, fields: selectedFields.length }).toEqual({ included: count > 0, fields: count });
      }
    }),
    { numRuns: 300 },
  );
});
