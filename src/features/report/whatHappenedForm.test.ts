/*
 * Checks on plain objects that a stored draft survives being read into the form and written back,
 * and that prompts are sorted and limited.
 */
import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { buildWhatHappenedPatch, followUpPrompts, readWhatHappenedForm, toggleId } from './whatHappenedForm';

/**
 * Months count from zero, so this is 5 March.
 */
const at = new Date(2026, 2, 5);

test('what an older or newer version stored comes back as it was', () => {
  const draft: ReportDraft = {
    id: 'd1',
    createdAt: at,
    updatedAt: at,
    patterns: ['stalking', 'not_known_here'],
    followUpAnswers: { coreContext: ' repeated_pattern, ,vehicle_or_route', vehicle: 'KDA 123' },
    completedSteps: ['EvidenceDetail'],
  };
  // The blank entry between the commas is dropped and the others are trimmed. 'not_known_here'
  // must survive although it is no known pattern, and `vehicle` although the form has no field for
  // it.
  const form = readWhatHappenedForm(draft);
  expect(form).toMatchObject({ contextTags: ['repeated_pattern', 'vehicle_or_route'], severity: 'medium' });
  expect(buildWhatHappenedPatch(form, draft)).toMatchObject({
    patterns: ['stalking', 'not_known_here'],
    followUpAnswers: { coreContext: 'repeated_pattern,vehicle_or_route', vehicle: 'KDA 123' },
    completedSteps: ['EvidenceDetail', 'WhatHappened'],
    currentStep: 'WhereWhen',
  });
});

test('prompts follow the order on screen, not the order of choosing, and stay few', () => {
  // 'other' is chosen first, yet its prompts don't lead. The four expected ones are also the
  // limit, `MOST_PROMPTS`.
  const patterns = toggleId(toggleId(toggleId([], 'other'), 'stalking'), 'verbal_harassment');
  expect(patterns).toEqual(['other', 'stalking', 'verbal_harassment']);
  expect(followUpPrompts(patterns)).toEqual([
    'What words or gestures do you remember?',
    'Was anyone else close enough to hear?',
    'How often has this happened?',
    'Did they follow you after the ride or stop?',
  ]);
});
