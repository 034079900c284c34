/*
 * Pins how each status follows from a step's place before, at or after the current one, with the
 * first step current when the id is unknown or missing.
 */
import { stepStatuses } from './stepStatuses';

const steps = ['a', 'b', 'c'].map((id) => ({ id, label: id }));

test.each([
  ['b', ['complete', 'current', 'upcoming']],
  ['unknown', ['current', 'upcoming', 'upcoming']],
  [undefined, ['current', 'upcoming', 'upcoming']],
])('with %s as the current step', (currentStepId, statuses) => {
  expect(stepStatuses(steps, currentStepId)).toEqual(statuses);
});

test('a status of its own wins', () => {
  // By position, a would be complete.
  const failed = steps.map((step) => (step.id === 'a' ? { ...step, status: 'error' as const } : step));
  expect(stepStatuses(failed, 'c')).toEqual(['error', 'complete', 'current']);
});
