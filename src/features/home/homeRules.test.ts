/*
 * Checks the pure rules behind Home by comparing their results with the real copy, so a change of
 * wording in HOME_COPY can fail these tests too.
 */
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { getReportWizardProgress } from '~/features/drafts/record/wizardSteps';
import { draftStatusLine, greetingAt, homeLayout, providerPreviewLine, searchTarget } from './homeRules';

// The hours lie on both sides of the limits: 11 and 12, 16 and 17.
test('greets by the hour', () => {
  expect([0, 11, 12, 16, 17, 23].map(greetingAt)).toEqual([
    'Good morning',
    'Good morning',
    'Good afternoon',
    'Good afternoon',
    'Good evening',
    'Good evening',
  ]);
});

// Keywords match inside words: "briefcase" contains "case" and "kuripoti" contains "ripoti". Where
// two groups match, the earlier one wins.
test.each([
  ['  REPORT ', 'report'],
  ['draft report', 'cases'],
  ['report my rights', 'tips'],
  ['briefcase', 'cases'],
  ['help', 'support'],
  ['naomba msaada', 'support'],
  ['Nisaidie', 'support'],
  ['kuripoti', 'report'],
  ['video', 'learn'],
  ['   ', 'empty'],
  ['matatu', 'none'],
])('searching for "%s" leads to %s', (text, target) => {
  expect(searchTarget(text)).toBe(target);
});

test('tells how far the latest draft has come', () => {
  // Months count from 0, so 11 is December.
  const draft = { id: 'a', patterns: ['stalking'], updatedAt: new Date(2026, 11, 5, 12) } as ReportDraft;
  // An invalid date gives NaN as its time, which leads to the text without a date.
  const broken = { ...draft, updatedAt: new Date('never') };
  expect(draftStatusLine(draft, getReportWizardProgress(draft))).toBe('1/4 steps - Updated Dec 5');
  expect(draftStatusLine(broken, getReportWizardProgress(broken))).toBe('1/4 steps - Saved locally');
  expect(draftStatusLine(null, null)).toBe('Saved on this device');
});

test('previews three providers', () => {
  expect(providerPreviewLine(['A', 'B', 'C'])).toBe('A / B / C');
  expect(providerPreviewLine(['A', 'B', 'C', 'D'])).toBe('A / B / C / more in provider picker');
});

// At 340 points, type of 1.3 is enough to stack; at 500 it takes 1.6.
test.each([
  [340, 1, false, true, false],
  [340, 1.3, false, true, true],
  [500, 1.6, false, true, true],
  [400, 1, true, false, false],
])('at %i points and type %f', (width, fontScale, isWide, isCompact, isStacked) => {
  expect(homeLayout({ width, fontScale })).toEqual({ isWide, isCompact, isStacked });
});
