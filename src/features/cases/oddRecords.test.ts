/*
 * Pushes random and damaged data through the reading path of the app and checks that what a screen
 * would show is text. Drafts go through hydrateDraft and server rows through readRows; both then
 * run through the list model, its filter and sort, and the values and timeline of a single case.
 * The two property tests run 300 times each with generated input. The fixed examples after them
 * settle which source wins when a sent summary and the report on the phone differ.
 */
import fc from 'fast-check';
import { hydrateDraft } from '~/features/drafts/store/draftCodec';
import { CASE_TEXTS } from '~/i18n/casesCopy';
import { caseRow, readRows } from './caseRecords';
import { buildCaseTimeline } from './detail/caseTimeline';
import { readCaseValues } from './detail/caseValues';
import { buildCaseCollection } from './list/caseListModel';
import { filterCases, sortCases } from './list/caseTrackerView';
import { buildDraftTimelineItems, buildLocalCaseRecordFromDraft } from './localCase';
import { normalizeCaseSummaryPayload } from './readCaseSummary';

/**
 * Random values only do harm where the readers look, so the generated keys are drawn from these
 * names instead of from arbitrary strings.
 */
const FIELDS = [
  ['pathway', 'selectedProvider', 'selectedChannel', 'supportBriefIncluded', 'incidentDescription', 'textEvidence'],
  ['location', 'datetime', 'tags', 'patterns', 'impactSummary', 'witnessDetails', 'isOngoing', 'mediaCount'],
  ['witnesses', 'impactLevel', 'immediateHelp', 'followUpAnswers', 'duration', 'referralSelection'],
  ['anonymousMapSignal'],
].flat();
const anything = fc.anything();
/**
 * Three depths of damage: any value in place of the summary, known fields with wrong contents, and
 * a well-formed workflow whose inner parts are random. Without the last one, random input would
 * hardly ever get as far as the packet.
 */
const oddSummary = fc.oneof(
  anything,
  fc.dictionary(fc.constantFrom(...FIELDS), anything),
  fc.record({
    schemaVersion: fc.constant('1.0'),
    workflow: fc.record({
      workflowType: fc.constantFrom('referral', 'submitted-case'),
      supportBrief: anything,
      submission: fc.record({ packet: fc.record({ content: anything, evidenceManifest: anything }) }),
    }),
  }),
);

const REPORT_FIELDS = [
  ['status', 'currentStep', 'completedSteps', 'selectedPathway', 'incidentDescription', 'textEvidence', 'location'],
  ['datetime', 'selectedTags', 'acceptedSuggestions', 'patterns', 'partnerSharing', 'pathwayConsent'],
  ['caseId', 'earlierCases', 'followUpAnswers', 'referralSelection', 'impactSummary', 'escalationData'],
].flat();

test('whatever a restored report holds, the list and its own page can show it', () => {
  // A stored report can hold only what JSON can express, so jsonValue is enough here. The case
  // test below uses fc.anything, which also yields undefined and NaN.
  fc.assert(
    fc.property(fc.dictionary(fc.constantFrom(...REPORT_FIELDS), fc.jsonValue()), (fields) => {
      const draft = hydrateDraft({ ...fields, id: 'd', createdAt: 0, updatedAt: 0 });
      const items = sortCases(filterCases(buildCaseCollection([draft], []).all, ''), 'pathway');
      const shown = items.flatMap(({ title, location, tags }) => [title, location, ...tags]);
      const { title } = readCaseValues(buildLocalCaseRecordFromDraft(draft), [], draft);
      for (const item of buildDraftTimelineItems(draft)) shown.push(item.title, item.body);
      // Filtering for what is not text, and comparing with an empty list, makes a failure print
      // the offending values. A title may be null, so it is replaced before the check.
      expect([...shown, title ?? ''].filter((text) => typeof text !== 'string')).toEqual([]);
    }),
    { numRuns: 300 },
  );
});

test('whatever a case holds, the list and its own page can show it', () => {
  fc.assert(
    fc.property(oddSummary, anything, (summary, odd) => {
      const records = readRows(caseRow, [{ id: 'c', summary, pathway: odd, status: odd, created_at: odd }]);
      const [item] = sortCases(filterCases(buildCaseCollection([], records).all, ''), 'pathway');
      const [record] = records;
      // A case that the list or the row reader drops because of its odd contents is a failure too,
      // not a run to pass over.
      if (!item || !record) throw new Error('the case is missing');
      const { title, pathway } = readCaseValues(record, [], null);
      const timeline = buildCaseTimeline({
        record,
        summary: normalizeCaseSummaryPayload(summary),
        attachments: [],
        events: [],
        info: [],
        localRecord: null,
        queue: [],
        syncStatus: 'idle',
      });
      // An empty timeline gives undefined here and so fails the check: there has to be at least
      // one entry with a text.
      const shown = [item.title, item.location, ...item.tags, title ?? '', pathway, timeline[0]?.body];
      expect(shown.filter((text) => typeof text !== 'string')).toEqual([]);
    }),
    { numRuns: 300 },
  );
});

test('a sent case tells what KoraLune received, and only then what the report on this phone says', () => {
  // Both fields carry a text of their own, though it only says that nothing was shared. That still
  // counts as received, so 'He hit me' from the draft must not replace it.
  const summary = { incidentDescription: 'Details not shared', datetime: { date: 'Not shared' } };
  const [record] = readRows(caseRow, [{ id: 'c', summary, created_at: 0 }]);
  if (!record) throw new Error('the case is missing');
  const customTags = ['by Tom'];
  const own = {
    customTags,
    incidentDescription: 'He hit me',
    impactSummary: 'My arm hurts',
    location: { address: 'Kencom' },
  };
  const draft = hydrateDraft({ id: 'd', createdAt: 0, updatedAt: 0, ...own });
  const received = { captured: 'Not shared', description: 'Details not shared', title: null, isOwnReport: false };
  expect(readCaseValues(record, [], null)).toMatchObject({ ...received, locationText: CASE_TEXTS.noLocation });
  // The summary has neither a place nor an impact, so these two come from the draft. Its custom
  // tag does not: the labels stay empty.
  const withOwn = { ...received, labels: [], locationText: 'Kencom', impactSummary: 'My arm hurts' };
  expect(readCaseValues(record, [], draft)).toMatchObject(withOwn);
  // With an empty summary there is no received description, so the draft supplies it and
  // isOwnReport turns true.
  const brief = { ...record, summary: {} };
  expect(readCaseValues(brief, [], draft)).toMatchObject({ description: 'He hit me', title: null, isOwnReport: true });
});

// Only a stated short duration makes it a single event. A repeated pattern among the follow-up
// answers overrules 'minutes', and isOngoing being false is not enough by itself.
test.each([
  [{ duration: 'minutes' }, true],
  [{ duration: 'minutes', followUpAnswers: { coreContext: 'vehicle_or_route,repeated_pattern' } }, false],
  [{ duration: 'ongoing', isOngoing: true }, false],
  [{ duration: 'unsure', isOngoing: false }, false],
  [{ isOngoing: false }, false],
])('a report with %j happened once, as its person said: %s', (fields, isSingle) => {
  const draft = hydrateDraft({ id: 'd', createdAt: 0, updatedAt: 0, ...fields });
  expect(readCaseValues(buildLocalCaseRecordFromDraft(draft), [], draft).isSingle).toBe(isSingle);
});

test('what happened is not told a second time as notes, though it was sent without its names', () => {
  const words = 'He shouted, said [redacted name].';
  const summary = { incidentDescription: words, textEvidence: words };
  const [record] = readRows(caseRow, [{ id: 'c', summary, created_at: 0 }]);
  // The draft still has the name that the sent text lacks, so comparing the draft's words with the
  // sent notes would find a difference. The notes must be recognised as a repetition with the
  // draft and without it.
  const draft = hydrateDraft({ id: 'd', createdAt: 0, updatedAt: 0, incidentDescription: 'He shouted, said Mary.' });
  if (!record) throw new Error('The case could not be read');
  for (const own of [draft, null]) expect(readCaseValues(record, [], own).statement).toBeNull();
});
