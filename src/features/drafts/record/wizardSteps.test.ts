/*
 * Checks the step functions against small drafts in which only the fields that matter are filled
 * in. The helpers build those drafts and shorten a progress snapshot to one letter for each
 * visible step, so a whole expected wizard fits in a table row. The tests then cover progress,
 * skipping evidence, resuming, and which drafts are listed and in what order.
 */
import type { ReportDraft } from './draftRecord';
import {
  getEditableReportDrafts,
  getOptionalReportStepSkipTarget,
  getReportWizardProgress,
  getReportWizardResumeTarget,
  isUntouchedReferral,
  openDraftResume,
} from './wizardSteps';

/**
 * The default `updatedAt` of each draft, so a draft without its own date sorts as newer than one
 * from `new Date(5)`.
 */
const at = new Date('2026-12-01T08:00:00Z');
const draft = (fields: Partial<ReportDraft> = {}): ReportDraft => ({
  id: 'a',
  createdAt: at,
  updatedAt: at,
  ...fields,
});
const told = draft({ patterns: ['stalking'] });
/**
 * Has no location or time; "where and when" counts as done only because `completedSteps` names it.
 */
const placed = draft({ ...told, completedSteps: ['WhatHappened', 'WhereWhen'] });

/** "c" current, "x" complete, "s" skipped, "-" upcoming. */
const read = (snapshot: ReturnType<typeof getReportWizardProgress>) =>
  snapshot.steps.map(({ status }) => ({ current: 'c', complete: 'x', skipped: 's', upcoming: '-' })[status]).join('');

// The columns are name, draft, open route, expected letters, percentage and next route. Skipped
// steps count towards the percentage: "xxsc" has three of four done, so 75. In the overview row
// the open screen belongs to the last visible step, so that one is current while evidence is still
// upcoming.
test.each<[string, ReportDraft | null, string | undefined, string, number, string | undefined]>([
  ['a new report', null, 'WhatHappened', 'c---', 0, undefined],
  ['no report', null, undefined, '----', 0, undefined],
  ['a first answer', draft({ ...told, currentStep: 'WhereWhen' }), undefined, 'xc--', 25, 'WhereWhen'],
  [
    'a place without a time',
    draft({ ...told, location: { address: 'Stage 5' } }),
    'WhereWhen',
    'xc--',
    25,
    'WhereWhen',
  ],
  [
    'a hidden recording that found no place',
    draft({
      ...told,
      location: { address: 'Location not available' },
      datetime: { date: '2026-12-01', time: '08:00', accuracy: 'exact' },
    }),
    undefined,
    'x---',
    25,
    'WhereWhen',
  ],
  [
    'evidence passed over',
    draft({ ...placed, completedSteps: ['WhatHappened', 'WhereWhen', 'EvidenceDetail'], currentStep: 'ConsentGate' }),
    undefined,
    'xxsc',
    75,
    'ConsentGate',
  ],
  ['the overview', placed, 'DraftOverview', 'xx-c', 50, 'EvidenceDetail'],
  ['a sent report', draft({ status: 'submitted' }), 'WhatHappened', 'xxxx', 100, undefined],
])('progress of %s', (_, report, route, steps, percentage, next) => {
  const snapshot = getReportWizardProgress(report, route);
  expect(read(snapshot)).toBe(steps);
  expect(snapshot).toMatchObject({ percentage, isComplete: percentage === 100 });
  expect(snapshot.nextStep?.route).toBe(next);
});

test('evidence can be skipped once the steps before it are told', () => {
  expect(getOptionalReportStepSkipTarget(told, 'EvidenceDetail')).toBeUndefined();
  // Everything before this step is told, but the step itself is not optional.
  expect(getOptionalReportStepSkipTarget(placed, 'WhereWhen')).toBeUndefined();
  expect(getOptionalReportStepSkipTarget(placed, 'EvidenceDetail')).toEqual({
    target: { route: 'ConsentGate', params: { draftId: 'a' } },
    stepsToComplete: ['EvidenceDetail'],
  });
});

test('a draft opens where it goes on, a finished one among the cases', () => {
  expect(getReportWizardResumeTarget(draft({ status: 'closed' })).route).toBe('DraftOverview');
  const navigation = { navigate: jest.fn() };
  openDraftResume(navigation, draft({ currentStep: 'completed' }));
  expect(navigation.navigate).toHaveBeenCalledWith('Cases');
});

test('only what can still be written is listed, newest first', () => {
  const drafts = [
    draft({ id: 'old', updatedAt: new Date(5) }),
    draft({ id: 'broken', updatedAt: new Date(Number.NaN) }),
    draft({ id: 'archived', status: 'archived' }),
    draft({ id: 'sent', status: 'queued' }),
    draft({ id: 'new' }),
  ];
  // The invalid date of "broken" sorts as time 0, just behind "old" with 5.
  expect(getEditableReportDrafts(drafts).map(({ id }) => id)).toEqual(['new', 'old', 'broken']);
});

test('a look at the help listings is no report until something is chosen there', () => {
  // The empty `mediaFiles` list must not make this draft count as begun.
  const looked = draft({ status: 'draft', selectedPathway: 'referral', currentStep: 'ReferralPicker', mediaFiles: [] });
  expect(getEditableReportDrafts([looked, told])).toEqual([told]);
  for (const chosen of [{ selectedProvider: 'p1' }, { fallbackNumber: '1195' }, { textEvidence: 'He' }]) {
    expect(isUntouchedReferral({ ...looked, ...chosen })).toBe(false);
  }
});
