/*
 * Checks that reportFacts drops what a form stored by itself and keeps what the person answered.
 * Each row lays its fields over the same untouched form, so whatever is expected beyond "answered"
 * must come from that row or be released by it. The last test covers noteAnswered, which writes
 * the list that reportFacts relies on.
 */
import type { ReportDraft } from './draftRecord';
import { noteAnswered, reportFacts } from './reportFacts';

const datetime = { date: '2026-12-22', time: '18:05', accuracy: 'approximate' } as const;
/** What the forms store of somebody who only looked at their questions. */
const looked: Partial<ReportDraft> = {
  impactLevel: 'medium',
  witnesses: false,
  witnessDetails: 'A woman in red',
  immediateHelp: false,
  isOngoing: false,
  datetime,
  followUpAnswers: { coreContext: '' },
};

// The middle object is added to the untouched form, and the last one is all that may remain. With
// only "date" answered, the time turns into an empty string and the accuracy goes. Without an
// "answered" list, "medium" is dropped but the whole datetime stays. The false of isOngoing
// survives only beside a definite duration, so "unsure" or a repeated pattern removes it.
test.each<[string, Partial<ReportDraft>, Partial<ReportDraft>]>([
  ['nothing was answered', { answered: [] }, {}],
  ['only the day was changed', { answered: ['date'] }, { datetime: { date: datetime.date, time: '' } }],
  ['the level was pressed', { answered: ['impactLevel'] }, { impactLevel: 'medium' }],
  ['the tick stands', { answered: [], witnesses: true }, { witnesses: true, witnessDetails: 'A woman in red' }],
  ['a duration was chosen', { answered: [], duration: 'seconds' }, { duration: 'seconds', isOngoing: false }],
  ['nobody knows how long it took', { answered: [], duration: 'unsure' }, { duration: 'unsure' }],
  [
    'it happened again and again',
    { answered: [], duration: 'seconds', followUpAnswers: { coreContext: 'passengers_nearby, repeated_pattern' } },
    { duration: 'seconds', followUpAnswers: { coreContext: 'passengers_nearby, repeated_pattern' } },
  ],
  [
    'they wrote on below the note of a hidden recording',
    { answered: [], textEvidence: 'Auto-recorded via stealth mode\n\nHe shouted. ' },
    { textEvidence: 'He shouted.' },
  ],
  ['it comes from an older version', {}, { datetime }],
  ['an older one has another level', { impactLevel: 'high' }, { datetime, impactLevel: 'high' }],
])('a report says only what its person said: %s', (_, given, said) => {
  // The trip through JSON removes the keys that reportFacts sets to undefined. The "answered" list
  // itself is passed on, so it is expected wherever the row gives one.
  expect(JSON.parse(JSON.stringify(reportFacts({ ...looked, ...given })))).toEqual({
    ...(given.answered && { answered: given.answered }),
    ...said,
  });
});

test('a form notes its own answers, and leaves those of others', () => {
  // The form names date and time as its own: false takes the date out and true adds the time. It
  // doesn't name impactLevel, so that stays. The result is sorted, which makes its order
  // independent of who noted first.
  expect(noteAnswered({ answered: ['date', 'impactLevel'] }, { date: false, time: true })).toEqual([
    'impactLevel',
    'time',
  ]);
});
